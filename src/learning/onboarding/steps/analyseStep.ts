/*
 * Runs the analysis step: one block of stage rows for each style that has something to analyse or
 * to show, with shared buttons above and below. Loading builds the blocks once; after that, each
 * change of the run queue or the agent connection calls update, which has every block draw itself
 * and return its standing. The buttons, the error line and the ids to queue are all derived from
 * those standings. The step's abort signal ends both subscriptions.
 */
import { isProviderReady } from "../../../agent/protocol";
import { sumOf } from "../../../base/lists";
import { agentConnection, onAgentConnectionChange } from "../../../composition/agents/agentRegistry";
import { styleName } from "../../../deck/style/styleName";
import type { Style } from "../../../deck/style/styleSchema";
import { element } from "../../../ui/element";
import { isUnfinished } from "../../pipeline/pipelineState";
import { loadOnboardingDecks } from "../../runs/onboardingDecks";
import { learningAgent } from "../../runs/pageRuns";
import {
  isJobActive,
  isStyleAnalysisActive,
  isStyleRunPaused,
  onStyleRunsChange,
  queueStyleRuns,
  setStyleRunPaused,
  styleRunJob,
} from "../../runs/styleRunQueue";
import { createStageRows, estimateText } from "../../widgets/analysisProgress";
import { pill, setPill } from "../../widgets/controls";
import { footerSpacer, loadSetupStyles, onboardingButton, stepBody, stepFooter } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";

/** The state of a style's analysis when its block was drawn. */
interface Standing {
  style: Style;
  /**
   * True for a pipeline that is done, isn't outdated by waiting decks and has no active job.
   */
  isFinished: boolean;
  hasFailed: boolean;
  error: string | undefined;
}

export function analyseStep(api: WizardApi): OnboardingScreen {
  const listening = new AbortController();
  const [estimate, agentPill] = [pill(), pill()];
  const pause = onboardingButton("Pause", "plain", () => setStyleRunPaused(!isStyleRunPaused()));
  // The ids are read at the click, so the queue gets those of the latest update.
  const start = onboardingButton("Analyse", "primary", () => queueStyleRuns(unfinishedIds, learningAgent));
  const leave = onboardingButton("Leave while it runs", "ghost", () => api.deps.exit());
  const review = onboardingButton("Review", "primary", () => api.go("review"));
  const blockList = element("div", "pvs-ob-blocks");
  const errorLine = element("p", "pvs-ln-error");
  let unfinishedIds: string[] = [];

  function update(blocks: readonly ReturnType<typeof createBlock>[], slides: number) {
    const isActive = isStyleAnalysisActive();
    const hasAgent = Boolean(learningAgent());
    setPill(estimate, estimateText(slides, hasAgent), "neutral");
    setPill(agentPill, hasAgent ? agentLabel() : "Without agent", hasAgent ? "primary" : "amber");

    const standings = blocks.map((block) => block.draw());
    unfinishedIds = standings.filter(({ isFinished }) => !isFinished).map(({ style }) => style.id);
    const hasFailed = standings.some((standing) => standing.hasFailed);
    const wasInterrupted = standings.some(({ style }) => isUnfinished(style.pipeline));
    start.textContent = hasFailed ? "Retry" : wasInterrupted ? "Resume" : "Analyse";
    // With blocks but nothing unfinished, there is nothing to start. Without blocks the button
    // stays in view while idle, but disabled.
    start.hidden = isActive || (blocks.length > 0 && unfinishedIds.length === 0);
    start.disabled = blocks.length === 0;
    const pauseLabel = isStyleRunPaused() ? "Resume" : "Pause";
    // Setting the text replaces the button's text node even when the words are the same, so it is
    // left alone while progress redraws the step.
    if (pause.textContent !== pauseLabel) pause.textContent = pauseLabel;
    pause.hidden = !isActive;
    leave.hidden = !isActive;
    review.disabled = unfinishedIds.length > 0;
    errorLine.hidden = !hasFailed || isActive;
    // A job can fail without its pipeline holding an error text, hence the general sentence.
    errorLine.textContent = standings.find(({ error }) => error)?.error ?? "The analysis stopped";
  }

  async function load() {
    const { styles } = await loadSetupStyles(api);
    const waiting = await Promise.all(styles.map(waitingSlides));
    // The step may be disposed while its decks load. An abort listener added after the abort never
    // fires, so the agent subscription below would never end.
    if (listening.signal.aborted) return;
    // A style gets a block if it has waiting slides, a stored pipeline or a job; the others are
    // left out.
    const blocks = styles.flatMap((style, i) =>
      waiting[i] > 0 || style.pipeline || styleRunJob(style.id) ? [createBlock(style, waiting[i] > 0)] : [],
    );
    // A finished analysis has cleared its decks.
    const slides =
      sumOf(waiting) || sumOf(styles.flatMap(({ sources }) => sources.map(({ slideCount }) => slideCount)));
    blockList.append(...blocks.map(({ el }) => el));
    // Without decks, the stages still show what an analysis would do.
    if (blocks.length === 0) blockList.append(element("div", "pvs-ob-idle", createStageRows().el));
    const redraw = () => update(blocks, slides);
    onStyleRunsChange(redraw, listening.signal);
    // Subscribing returns the function that unsubscribes, and that function becomes the abort
    // listener.
    listening.signal.addEventListener("abort", onAgentConnectionChange(redraw));
    redraw();
  }

  update([], 0);
  // Given no blocks, update enables "Review", so it is disabled again until load has made its own
  // update.
  review.disabled = true;
  void load();
  const head = element("div", "pvs-ob-head", estimate, agentPill, footerSpacer(), pause, start);
  const footer = stepFooter(() => api.go("decks"), leave, review);
  return { el: stepBody("Analyse", [head, blockList, errorLine], footer), dispose: () => listening.abort() };
}

/** A style with waiting decks isn't finished, even if an earlier analysis of it was. */
function createBlock(style: Style, hasWaitingDecks: boolean) {
  const stages = createStageRows();
  const lastLine = element("p", "pvs-ln-note pvs-ob-last");
  const el = element("section", "pvs-ob-block", element("h3", "", styleName(style)), stages.el, lastLine);
  el.dataset.style = style.id;
  let hasRun = false;

  function draw(): Standing {
    const job = styleRunJob(style.id);
    // Stays true once a job was seen active, because hasWaitingDecks is fixed when the block is
    // created and would otherwise outdate the new result as well.
    hasRun ||= isJobActive(job);
    const latest = (job?.style ?? style).pipeline;
    // Example: a style is done but has 12 new slides waiting. Its rows are drawn empty and it
    // counts as unfinished; after its job has been active, a pipeline that is done counts again.
    const isOutdated =
      latest?.status === "done" && (job?.status === "queued" || (hasWaitingDecks && !hasRun));
    const pipeline = isOutdated ? undefined : latest;
    stages.show(pipeline);
    const logLine = isStyleAnalysisActive() ? pipeline?.log.at(-1) : undefined;
    lastLine.textContent = job?.status === "queued" ? "Waiting" : (logLine ?? "");
    return {
      style,
      isFinished: pipeline?.status === "done" && !isJobActive(job),
      hasFailed: job?.status === "error" || pipeline?.status === "error",
      error: pipeline?.error,
    };
  }

  return { el, draw };
}

/**
 * Decks that could not be read count as 0 slides, so a style with only such decks has nothing
 * waiting.
 */
async function waitingSlides({ id }: Style): Promise<number> {
  return sumOf((await loadOnboardingDecks(id)).map(({ error, slides }) => (error ? 0 : slides)));
}

function agentLabel(): string {
  return agentConnection()?.status?.providers.find(isProviderReady)?.label ?? "Agent";
}
