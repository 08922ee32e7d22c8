// Runs on the account's team model, from inside the page: no relay and no command-line agent take part.

import { systemPrompt, userPrompt, withoutProfile } from "../../agent/prompts/systemPrompt";
import {
  type AgentSurface,
  type ConnectionEvent,
  isTextOnlyRun,
  type ModelChoice,
  type ProviderId,
  type ProviderInfo,
  RELAY_APP_ID,
  RELAY_FEATURES,
  RELAY_PROTOCOL_VERSION,
  type RelayStatus,
  type RunConnection,
  type RunEventBody,
  type RunHandle,
  type RunRequest,
} from "../../agent/protocol";
import { TeamThreads, teamTools, userContent } from "../../agent/team/messages";
import { RunFailure } from "../../agent/team/runFailure";
import { runTeamLoop } from "../../agent/team/teamLoop";
import { ADD_KEY_NOTE, teamModelChoices, teamModelsUrl } from "../../agent/team/teamModels";
import { toolsForSurface } from "../../agent/tools/catalogue";
import { type ActionResult, resultSummary, type ToolExecutor } from "../../agent/tools/toolTypes";
import { errorMessage } from "../../base/errorMessage";
import { Listeners } from "../../base/listeners";
import type { AppProfile } from "../../deck/profile";

export interface TeamConnectionOptions {
  surface: AgentSurface;
  label: string;
  /**
   * "team" when left out. It is the id in the status and in each run.started event.
   */
  provider?: Extract<ProviderId, "team" | "plovinta">;
  /** The model can only be used after the user has added a personal key at `keyUrl`. */
  needsKey?: boolean;
  /**
   * Offered as the provider's setup link while the key is missing, and passed on when the model
   * choices are built.
   */
  keyUrl?: string;
  /** The web service's messages endpoint. */
  url: string;
  /** Null when the user is signed out. */
  getToken(): Promise<string | null>;
  executor: ToolExecutor;
  /**
   * Asked at the start of each run, so a changed profile counts from the next run on.
   */
  profile?(): AppProfile | null;
  /** No model list is loaded. */
  fixedModel?: boolean;
  fetch?: typeof fetch;
}

const MODELS_TIMEOUT_MS = 8_000;

/**
 * Offers the same interface as a relay's connection, but does the work itself. startRun returns a
 * handle at once while the run goes on in the background and reports through events: run.started,
 * then texts and tool calls, then either run.done or run.error. Failures after the start therefore
 * arrive as events, not as rejections.
 */
export class TeamConnection implements RunConnection {
  readonly state = "ready";
  readonly pairCode = null;

  readonly #options: TeamConnectionOptions;
  readonly #provider: ProviderId;
  readonly #listeners = new Listeners<[ConnectionEvent]>("team connection");
  /**
   * The runs in progress by run id. Each run removes its own entry when it settles, whatever the
   * outcome.
   */
  readonly #runs = new Map<string, AbortController>();
  readonly #threads = new TeamThreads();
  /**
   * Begins with the option's value and is then corrected by the service's replies to the model
   * request.
   */
  #needsKey: boolean;
  /** Null until they are loaded. */
  #models: ModelChoice[] | null = null;
  /**
   * The load in progress, which simultaneous refreshes share; null between loads.
   */
  #modelsLoad: Promise<void> | null = null;
  /**
   * One count for all runs of this connection, so two runs at once never use the same number.
   */
  #seq = 0;

  constructor(options: TeamConnectionOptions) {
    this.#options = options;
    this.#provider = options.provider ?? "team";
    this.#needsKey = options.needsKey ?? false;
  }

  /**
   * Built anew on each read, so it shows the current key state and models; a status that was read
   * earlier doesn't follow them.
   */
  get status(): RelayStatus {
    return {
      app: RELAY_APP_ID,
      protocol: RELAY_PROTOCOL_VERSION,
      version: "cloud",
      providers: [this.#providerInfo()],
      defaultProvider: this.#provider,
      features: [...RELAY_FEATURES],
    };
  }

  /** There is nothing to connect to. */
  start(): Promise<void> {
    return Promise.resolve();
  }

  stop(): void {
    // Only aborts. Each run then emits its own "Cancelled" error and leaves the map by itself.
    for (const run of this.#runs.values()) run.abort();
  }

  async pair(): Promise<boolean> {
    return true;
  }

  async refreshStatus(force = false): Promise<void> {
    // A list is loaded until there is one. After that, force only matters while the key is
    // missing; with a key in place, a loaded list is not fetched again.
    const isWanted = this.#models === null || (force && this.#needsKey);
    if (this.#options.fixedModel || !isWanted) return;
    // A failed load is only logged, so a refresh doesn't reject for it. The models stay null, and
    // since the field is cleared afterwards, the next refresh tries again.
    this.#modelsLoad ??= this.#loadModels()
      .catch((error) => console.warn("[team connection] the models can't be listed:", error))
      .finally(() => {
        this.#modelsLoad = null;
      });
    await this.#modelsLoad;
  }

  async startRun(request: RunRequest): Promise<RunHandle> {
    if (!request.prompt?.trim()) throw new Error("prompt required");
    // An empty thread id counts as none and starts a new thread.
    const handle = { runId: crypto.randomUUID(), threadId: request.threadId || crypto.randomUUID() };
    const { runId } = handle;
    const abort = new AbortController();
    this.#runs.set(runId, abort);
    // Not awaited, but #run goes on synchronously up to its first await. It emits run.started
    // before the caller has the run id, so listeners must be added before startRun is called.
    void this.#run(handle, request, abort.signal)
      .catch((error) => this.#emit({ type: "run.error", runId, ...failureOf(error, abort.signal) }))
      .finally(() => this.#runs.delete(runId));
    return handle;
  }

  async cancel(runId: string): Promise<void> {
    // Does nothing for an unknown or finished run. For a running one, the error event follows once
    // the loop has stopped.
    this.#runs.get(runId)?.abort();
  }

  on(listener: (event: ConnectionEvent) => void): () => void {
    return this.#listeners.add(listener);
  }

  /** The state never changes. */
  onState(): () => void {
    return () => undefined;
  }

  #providerInfo(): ProviderInfo {
    const { label, keyUrl } = this.#options;
    const keyState = this.#needsKey
      ? { installed: false, loggedIn: null, note: ADD_KEY_NOTE, ...(keyUrl && { setupUrl: keyUrl }) }
      : { installed: true, loggedIn: true };
    // An empty list is left out like one that isn't loaded.
    const models = this.#models?.length ? { models: this.#models } : {};
    return { id: this.#provider, label, installCommand: "", docsUrl: "", ...keyState, ...models };
  }

  async #loadModels(): Promise<void> {
    // The option is renamed because a default of fetch = fetch would refer to the new variable
    // itself and throw. Here the default is the global function.
    const { url, keyUrl, getToken, fetch: send = fetch } = this.#options;
    const token = await getToken();
    // The models stay null when signed out, so a refresh after signing in loads them.
    if (!token) return;
    const response = await send(teamModelsUrl(url), {
      headers: { authorization: `Bearer ${token}` },
      signal: AbortSignal.timeout(MODELS_TIMEOUT_MS),
    });
    // A 409 means that the personal key is missing. Other failed replies leave the key state and
    // the models as they were.
    if (response.status === 409) this.#needsKey = true;
    if (!response.ok) return;
    this.#needsKey = false;
    this.#models = teamModelChoices(await response.json(), keyUrl);
  }

  async #run({ runId, threadId }: RunHandle, request: RunRequest, signal: AbortSignal): Promise<void> {
    const { surface, url, getToken, fetch } = this.#options;
    const { mode, model } = request;
    const isTextOnly = isTextOnlyRun(surface, request);
    const profile = this.#options.profile?.() ?? null;
    // A profile is put into the system prompt below, so it is taken out of the context. Otherwise
    // the messages kept in the thread would repeat it.
    const prompt = userPrompt(request.prompt, profile ? withoutProfile(request.context) : request.context);
    const messages = this.#threads.read(threadId);
    messages.push({ role: "user", content: userContent(prompt, isTextOnly ? [] : request.images) });

    this.#emit({ type: "run.started", runId, provider: this.#provider, model });
    const startedAt = Date.now();
    let ttftMs: number | undefined;
    const text = await runTeamLoop({
      url,
      getToken,
      fetch,
      signal,
      model,
      messages,
      purpose: isTextOnly ? "text" : "chat",
      system: systemPrompt(surface, mode, profile, isTextOnly),
      tools: isTextOnly ? [] : teamTools(toolsForSurface(surface)),
      onText: (text) => {
        // Only the first text sets this; it stays undefined when a run ends without any.
        ttftMs ??= Date.now() - startedAt;
        this.#emit({ type: "run.text", runId, text });
      },
      runTool: (callId, name, args) => this.#runTool(runId, callId, name, args),
    });
    // Reached only after the loop has succeeded, so a failed or cancelled prompt isn't added to
    // the thread. It comes before run.done, so that a listener which starts the next run at once
    // finds this one in the thread.
    this.#threads.keep(threadId, messages);
    this.#emit({ type: "run.done", runId, text, durationMs: Date.now() - startedAt, ttftMs });
  }

  async #runTool(runId: string, callId: string, name: string, args: unknown): Promise<ActionResult> {
    // Emitted before the executor is called, so listeners can show the tool while it works. The
    // result event carries the same callId to match the two.
    this.#emit({ type: "run.tool", runId, callId, name, args });
    const result = await this.#options.executor(name, args);
    this.#emit({ type: "run.tool_result", runId, callId, ok: result.ok, summary: resultSummary(result) });
    return result;
  }

  #emit(event: RunEventBody): void {
    // Incremented before use, so the first event has number 1.
    this.#listeners.emit({ ...event, seq: ++this.#seq });
  }
}

/**
 * The abort is checked first, because a cancelled request also fails with an error of its own,
 * which would hide that the user stopped it. A TypeError is how fetch reports a failed connection.
 * Other errors keep their message, and only a RunFailure adds a code.
 */
function failureOf(error: unknown, signal: AbortSignal): Pick<RunFailure, "message" | "code"> {
  if (signal.aborted) return { message: "Cancelled", code: "cancelled" };
  // For a broken connection, the browser's own message is only "network error".
  if (error instanceof TypeError) {
    console.warn("[team connection] a run broke off:", error);
    return { message: "The connection to the team model broke. Try again." };
  }
  return { message: errorMessage(error), code: error instanceof RunFailure ? error.code : undefined };
}
