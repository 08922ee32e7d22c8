// From a brief to a deck in five steps, each started by the user: storyline, outline, wireframe, generation, notes.
// The agent does most of the work through the Studio's tools. A step is a function of a `FlowJob`: it writes the
// prompts, lays slides out from the company's templates where that needs no agent, and checks what comes back.

import type { RunConnection } from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { preferredProvider } from "../../chat/panel/agentChoice";
import { applyNotes } from "./applyNotes";
import { buildWireframe } from "./buildWireframe";
import { type FlowControl, FlowJob, NO_AGENT_MESSAGE } from "./flowJob";
import type { DeckFlowAction, DeckFlowOptions } from "./flowTypes";
import { generateDeck, restoreInterrupted } from "./generateSlides";
import { writeOutline, writeStoryline } from "./planningSteps";

export interface DeckFlow {
  /** Resolves when the step has ended, and never rejects. One step runs at a time. */
  handle(action: DeckFlowAction): Promise<void>;
  /** Cancels the step's runs and the chat's. */
  cancelAll(): void;
  dispose(): void;
}

const STEPS: Record<DeckFlowAction, (job: FlowJob) => Promise<void>> = {
  storyline: writeStoryline,
  outline: writeOutline,
  wireframe: buildWireframe,
  generate: generateDeck,
  iterate: applyNotes,
};

/** Opening another deck stops the flow and the chat's run. */
export function createDeckFlow(options: DeckFlowOptions): DeckFlow {
  const { host, connection, chat, ui } = options;
  let running: FlowJob | undefined;
  const handle = (action: DeckFlowAction) => start(action, STEPS[action]);
  const control: FlowControl = { failedSlideIds: new Set(), start, handle };

  async function start(action: DeckFlowAction, work: (job: FlowJob) => Promise<void>) {
    const { store } = host;
    await agentsKnown(connection);
    if (host.store !== store) return;
    if (running) return host.toast("The agent is already working");
    if (connection.state !== "ready") {
      const setUp = host.openRelaySetup && { label: "Set up", run: () => host.openRelaySetup?.() };
      return host.toast(NO_AGENT_MESSAGE, setUp);
    }
    const job = new FlowJob(action, options, control);
    running = job;
    try {
      await work(job);
    } catch (error) {
      console.error(`[deck flow] ${action} failed:`, error);
      job.toast(errorMessage(error));
    } finally {
      if (running === job) running = undefined;
    }
  }

  function cancelAll() {
    running?.stop();
    chat?.stop();
  }

  const leaveHost = host.onStoreChange(() => {
    cancelAll();
    running = undefined;
    control.failedSlideIds.clear();
    ui.progress(null);
    ui.failure?.(null);
    ui.summary?.(null);
    restoreInterrupted(host.store);
  });
  restoreInterrupted(host.store);

  return {
    handle,
    cancelAll,
    dispose() {
      running?.stop();
      leaveHost();
    },
  };
}

/** In the first seconds of a window, its agents are still being looked for. */
async function agentsKnown(connection: RunConnection): Promise<void> {
  if (connection.state === "searching") {
    await new Promise<void>((resolve) => {
      const leave = connection.onState((state) => {
        if (state === "searching") return;
        leave();
        resolve();
      });
    });
  }
  if (connection.state === "ready" && !preferredProvider(connection)) await connection.refreshStatus(true);
}
