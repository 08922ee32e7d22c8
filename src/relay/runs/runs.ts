// A run's way: choose the provider, wait for a slot, call the provider, and end with exactly one last event.
import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { systemPrompt, withoutProfile } from "../../agent/prompts/systemPrompt";
import {
  isTextOnlyRun,
  PROVIDER_IDS,
  type ProviderId,
  type ProviderIssue,
  type RelaySnapshot,
  type RunHandle,
  type RunSummary,
} from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { classifyError } from "../agents/classifyError";
import { oneOf } from "../outsideData";
import type { Client } from "../server/clients";
import type { HostNotices } from "../server/relayOptions";
import type { RelayState } from "../server/stateFile";
import type { TeamModel } from "../server/teamEndpoint";
import { cliEnv } from "../setup/agentEnvironment";
import type { Actions } from "./actions";
import type { AgentProvider, ProviderContext, ProviderEmit, ProviderResult } from "./providerContract";
import { type LastEvent, Run } from "./run";
import type { AcceptedRequest } from "./runRequest";
import { RunSlots } from "./runSlots";

/** Counted from the moment the run holds a slot. */
const RUN_TIMEOUT_MS = 15 * 60_000;
/**
 * When the 501st thread is entered, #enterThread drops the one that was entered first, and with it
 * the session id that its next message would have resumed.
 */
const MAX_THREADS = 500;
/** How Claude Code refuses to continue a session that it no longer has. */
const LOST_SESSION = /No conversation found/i;
/** Long enough for an agent that has to be ended by force. */
const CLOSE_WAIT_MS = 3500;
/**
 * The pause between two looks of close, which therefore pauses at most 3500 / 50 = 70 times.
 */
const CLOSE_LOOK_MS = 50;

export interface RunsOptions {
  providers: Partial<Record<ProviderId, AgentProvider>>;
  state: RelayState;
  team: TeamModel;
  actions: Actions;
  notices: HostNotices;
  workDir: string;
  port(): number;
  defaultProvider(): Promise<ProviderId | null>;
}

/**
 * Later runs of a thread on the same provider get this same object, so a session id that one run
 * reports is there for the next one to resume.
 */
interface ThreadRecord {
  provider: ProviderId;
  sessionId?: string;
}

export class Runs {
  readonly #active = new Map<string, Run>();
  readonly #slots = new RunSlots();
  /**
   * Keeps the order in which threads were first entered; #enterThread relies on it to find the
   * oldest.
   */
  readonly #threads = new Map<string, ThreadRecord>();
  /** A provider's issue stays until one of its runs succeeds. */
  readonly #issues = new Map<ProviderId, ProviderIssue>();
  #isClosed = false;

  constructor(private readonly options: RunsOptions) {}

  get(runId: string): Run | undefined {
    return this.#active.get(runId);
  }

  summaries(): RunSummary[] {
    return [...this.#active.values()].map((run) => run.summary());
  }

  /**
   * An issue without a reset time counts as never resetting, so it is listed until a run succeeds.
   * One whose time has passed is left out, though it stays in the map until a success removes it
   * or a newer issue replaces it.
   */
  standingIssues(): RelaySnapshot["issues"] {
    return Object.fromEntries(
      [...this.#issues].filter(([, { resetsAt = Infinity }]) => resetsAt > Date.now()),
    );
  }

  /** Returns at once. Everything else is sent to the client as events. */
  startRun(client: Client, request: AcceptedRequest): RunHandle {
    const { team, notices } = this.options;
    const run = new Run(client, request.threadId ?? randomUUID(), notices.onChange);
    if (request.authToken) team.recentAuthToken = request.authToken;
    // A run that starts after close still goes through #execute, so that its client gets a last
    // event.
    if (this.#isClosed) run.cancel();
    this.#active.set(run.id, run);
    notices.onChange();
    void this.#execute(run, request);
    return { runId: run.id, threadId: run.threadId };
  }

  /** Cancels every run, also those still to come, and gives their agents a moment to end. */
  async close(): Promise<void> {
    // Set before the loop, so that a run started during the wait below is cancelled by startRun.
    this.#isClosed = true;
    for (const run of this.#active.values()) run.cancel();
    // Runs leave the map in #execute, once their provider has settled. When the time is up, close
    // returns even if some are left.
    for (let waited = 0; this.#active.size > 0 && waited < CLOSE_WAIT_MS; waited += CLOSE_LOOK_MS)
      await wait(CLOSE_LOOK_MS);
  }

  /**
   * Turns whatever #answer does into one result: a throw at any step, from saving the state to the
   * provider call, becomes an error result, and #lastEvent makes the closing event from it.
   */
  async #execute(run: Run, request: AcceptedRequest) {
    const { notices } = this.options;
    const result = await this.#answer(run, request).catch((error) => ({
      text: "",
      error: errorMessage(error),
    }));
    const last = this.#lastEvent(run, result);
    run.end(last);
    this.#active.delete(run.id);
    // Without a provider, #answer failed before it sent relay_run_started, so no end is reported
    // either.
    if (run.provider) {
      const ending = { outcome: outcomeOf(last), duration_ms: Date.now() - run.startedAt };
      notices.onEvent("relay_run_finished", { ...analyticsOf(run, run.provider, request), ...ending });
    }
    notices.onChange();
  }

  async #answer(run: Run, request: AcceptedRequest): Promise<ProviderResult> {
    const { state, notices } = this.options;
    const { model = "" } = request;
    // Saves only when the model has changed. A failed save ends the run before a provider is
    // chosen.
    if (isTextOnlyRun(run.client.surface, request) && model !== state.textModel) {
      state.textModel = model;
      await state.save();
    }
    const [id, provider] = this.#findProvider(request.provider ?? (await this.options.defaultProvider()));
    run.provider = id;
    const thread = this.#enterThread(run.threadId, id);
    run.emit({ type: "run.started", provider: id, model: request.model });
    notices.onEvent("relay_run_started", analyticsOf(run, id, request));

    // Only tells the user about the wait; the waiting itself happens in use.
    if (this.#slots.isFull) {
      run.setActivity("Queued");
      run.emit({ type: "run.text", text: "Queued, waiting for a free agent slot.\n\n" });
    }
    return this.#slots.use(run.signal, async () => {
      // The run may have been stopped while it was queued; then the provider isn't called.
      run.signal.throwIfAborted();
      const timer = setTimeout(() => run.timeOut(), RUN_TIMEOUT_MS);
      try {
        run.noteProviderCall();
        // Builds the context anew at each call. The second attempt depends on this, as it must see
        // that the session id has been cleared.
        const ask = () => provider(this.#contextOf(run, request, thread), emitOf(run, thread));
        // Read before the call, because the provider can report a session during it and so set the
        // id on the same record.
        const isResumed = thread.sessionId !== undefined;
        const result = await ask();
        // Asks a second time only if an old session was to be resumed, the run wasn't stopped and
        // the error says that the session is gone. A first message that fails is returned as it
        // is.
        if (!isResumed || run.signal.aborted || !LOST_SESSION.test(result.error ?? "")) return result;
        thread.sessionId = undefined;
        // The await keeps the call inside this try. Without it the timer would be cleared before
        // the answer came, and a rejection would skip the catch. Both attempts share the one time
        // limit.
        return await ask();
      } catch (error) {
        // An agent that has lost the session would fail at every further message.
        if (!run.signal.aborted) thread.sessionId = undefined;
        throw error;
      } finally {
        clearTimeout(timer);
      }
    });
  }

  /**
   * An unknown name and a known one without a configured provider end in the same error.
   */
  #findProvider(name: string | null): [ProviderId, AgentProvider] {
    if (!name) throw new Error("No agent found. Install Claude Code or Codex, sign in, and try again.");
    if (name === "plovinta") throw new Error("Plovinta AI runs in the extension, not in Plovinta Desktop.");
    const id = oneOf(PROVIDER_IDS, name);
    const provider = id && this.options.providers[id];
    if (!provider) throw new Error("Plovinta Desktop doesn't know this agent. Choose another one.");
    return [id, provider];
  }

  /** A thread that changes its provider starts a fresh session. */
  #enterThread(threadId: string, provider: ProviderId): ThreadRecord {
    // Returning the known record itself keeps its session. Setting a key again doesn't move it in
    // the map, so a thread that changes its provider keeps its age.
    const known = this.#threads.get(threadId);
    if (known?.provider === provider) return known;
    const thread = { provider };
    this.#threads.set(threadId, thread);
    const [oldest] = this.#threads.keys();
    if (this.#threads.size > MAX_THREADS) this.#threads.delete(oldest);
    return thread;
  }

  #contextOf(run: Run, request: AcceptedRequest, { sessionId }: ThreadRecord): ProviderContext {
    const { state, team, actions, workDir } = this.options;
    const { surface } = run.client;
    const { mode, prompt, model, context } = request;
    const textOnly = isTextOnlyRun(surface, request);
    const port = this.options.port();
    return {
      runId: run.id,
      surface,
      mode,
      prompt,
      context: state.profile ? withoutProfile(context) : context,
      images: textOnly ? [] : request.images,
      system: systemPrompt(surface, mode, state.profile, textOnly),
      model,
      sessionId,
      port,
      mcpUrl: `http://127.0.0.1:${port}/mcp/${run.id}`,
      runToken: run.token,
      workDir,
      env: cliEnv(),
      signal: run.signal,
      textOnly,
      keepWarm: state.keepWarm,
      callTool: (name, args) => actions.callTool(run, name, args),
      // Looked up when the provider asks, not when the context is built; the request's own token
      // goes first.
      authToken: async () => request.authToken ?? team.appToken(),
    };
  }

  /**
   * The order of the checks matters. A stopped run is reported as stopped whatever its provider
   * returned, and an error that already has a code is passed on without being classified or kept
   * as an issue.
   */
  #lastEvent(run: Run, { text, costUsd, durationMs, error, code }: ProviderResult): LastEvent {
    if (run.stoppedBy === "cancel") return { type: "run.error", message: "Cancelled", code: "cancelled" };
    if (run.stoppedBy === "timeout") return { type: "run.error", message: "Timed out after 15 minutes" };
    const provider = run.provider ?? "claude";
    if (error === undefined) {
      this.#issues.delete(provider);
      const { ttftMs, startedAt } = run;
      return { type: "run.done", text, costUsd, durationMs: durationMs ?? Date.now() - startedAt, ttftMs };
    }
    if (code) return { type: "run.error", message: error, code };
    const failure = classifyError(error, provider);
    // These two would also meet the provider's next run, so they are kept for standingIssues.
    // Other failures are told only to this run's client.
    if (failure.code === "usage_limit" || failure.code === "auth")
      this.#issues.set(provider, { ...failure, code: failure.code });
    return { type: "run.error", ...failure };
  }
}

/**
 * Connects a provider's callbacks to the run, except for session, which writes to the thread and
 * so outlives the run.
 */
function emitOf(run: Run, thread: ThreadRecord): ProviderEmit {
  return {
    text: (text) => run.emitText(text),
    tool: (callId, name, args) => run.emitTool(callId, name, args),
    toolResult: (callId, ok, summary) => run.emit({ type: "run.tool_result", callId, ok, summary }),
    session: (id) => (thread.sessionId = id),
  };
}

function analyticsOf(run: Run, provider: ProviderId, { mode }: AcceptedRequest) {
  return { provider, mode, client_surface: run.client.surface };
}

/**
 * A timeout has no code and counts as "error", and so does a failure with the code "auth".
 */
function outcomeOf(last: LastEvent): string {
  if (last.type === "run.done") return "ok";
  return last.code === "cancelled" || last.code === "usage_limit" ? last.code : "error";
}
