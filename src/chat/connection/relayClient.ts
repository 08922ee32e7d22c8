// The page's side of the relay: finds it, pairs, registers, polls its events and performs its tool calls.
// Nothing is aborted: `start` and `stop` raise the generation, and older chains end at their next check.

import {
  type AgentSurface,
  type ClientRegistration,
  type ConnectionEvent,
  type ConnectionState,
  type DispatchRequest,
  type PairingRequest,
  RELAY_PORTS,
  type RelayEvent,
  type RelayStatus,
  type RunConnection,
  type RunHandle,
  type RunRequest,
  type TeamEndpoint,
} from "../../agent/protocol";
import type { ActionResult, ToolExecutor } from "../../agent/tools/toolTypes";
import { errorMessage } from "../../base/errorMessage";
import { Listeners } from "../../base/listeners";
import type { AppProfile } from "../../deck/profile";
import { OwnRuns } from "./ownRuns";
import { isActionResult, isPollReply, parseRelayStatus, replyText } from "./relayReplies";
import { type RelayReply, type RelayRequest, relayRequest } from "./relayRequest";
import type { RelayTokenStore } from "./relayTokenStore";

export interface RelayClientOptions {
  surface: AgentSurface;
  /** The name the user sees in a pairing request. */
  label: string;
  tokenStore: RelayTokenStore;
  /** Performs the tool calls of this client's own runs. */
  executor: ToolExecutor;
  /** Performs what other clients dispatch to this one. */
  capabilityExecutor?: ToolExecutor;
  capabilities?: readonly string[];
  /** A function is asked before each discovery, and before the token store is read. It must not reject. */
  ports?: readonly number[] | (() => Promise<readonly number[]>);
  /** Starts offline, waits long for a probe and never probes again by itself. */
  lazy?: boolean;
  /** Null reports that the account has no team model; absent reports nothing. */
  team?: TeamEndpoint | null;
  transport?: typeof relayRequest;
  /**
   * A shorter way for the results of tool calls, of which each would need a preflight request of its own. What it
   * doesn't take is posted.
   */
  answerAction?: (actionId: string, result: ActionResult) => Promise<boolean>;
}

export const CONNECTION_LOST_MESSAGE = "Lost the connection to Plovinta Desktop.";

const PROBE_TIMEOUT_MS = 500;
const LAZY_PROBE_TIMEOUT_MS = 60_000;
const REPROBE_DELAY_MS = 10_000;
/** The relay holds a poll for at most 25 s. */
const LONG_POLL_TIMEOUT_MS = 35_000;
const MAX_POLL_FAILURES = 3;
const REFRESH_TIMEOUT_MS = 4 * PROBE_TIMEOUT_MS;
const FORCED_REFRESH_TIMEOUT_MS = 20_000;
const DISPATCH_TIMEOUT_MS = 120_000;
const UNREGISTER_TIMEOUT_MS = 2_000;

export class RelayClient implements RunConnection {
  port: number | null = null;
  /** The relays that answered the last discovery, by port, in the order of the port list. */
  relays = new Map<number, RelayStatus>();
  pairCode: string | null = null;
  /** The last pairing request expired unanswered. */
  pairExpired = false;
  /** Pairing requests since the last approval. */
  pairAttempts = 0;

  readonly #options: RelayClientOptions;
  readonly #transport: typeof relayRequest;
  readonly #eventListeners = new Listeners<[ConnectionEvent]>("relay client");
  readonly #stateListeners = new Listeners<[ConnectionState]>("relay client");
  readonly #statusListeners = new Listeners("relay client");
  readonly #ownRuns = new OwnRuns();
  #state: ConnectionState;
  #status: RelayStatus | null = null;
  #token: string | null = null;
  #clientId: string | null = null;
  /** The sequence number of the last event read. */
  #since = 0;
  #generation = 0;
  #reprobeTimer: ReturnType<typeof setTimeout> | undefined;
  #pairing: Promise<boolean> | null = null;
  #pairingGeneration = 0;

  constructor(options: RelayClientOptions) {
    this.#options = options;
    this.#transport = options.transport ?? relayRequest;
    this.#state = options.lazy ? "offline" : "searching";
    if (!options.transport) globalThis.addEventListener?.("pagehide", () => this.unregister());
  }

  get state(): ConnectionState {
    return this.#state;
  }

  get status(): RelayStatus | null {
    return this.#status;
  }

  /** Call it after another request has returned a newer status. */
  set status(status: RelayStatus | null) {
    const hasChanged = JSON.stringify(status) !== JSON.stringify(this.#status);
    this.#status = status;
    if (hasChanged) this.#statusListeners.emit();
  }

  async start(): Promise<void> {
    if (this.#pairing && this.#state === "pairing") return;
    this.stop();
    const generation = this.#generation;
    this.#setState("searching");
    const relays = await this.#discover();
    if (generation !== this.#generation) return;
    this.relays = relays;
    const [first] = relays;
    if (!first) return this.#goOffline();
    [this.port, this.status] = first;
    const token = await this.#options.tokenStore.get();
    if (generation !== this.#generation) return;
    this.#token = token;
    if (token) await this.#register(generation);
    else this.#setState("unpaired");
  }

  stop(): void {
    this.unregister();
    this.#generation++;
    clearTimeout(this.#reprobeTimer);
    this.#clientId = null;
  }

  /** Leaves the relay at once, even while the page closes. */
  unregister(): void {
    if (this.#options.transport || !this.#clientId || !this.#token) return;
    void this.#tryCall({
      method: "DELETE",
      path: `/v1/clients/${this.#clientId}`,
      timeoutMs: UNREGISTER_TIMEOUT_MS,
      keepalive: true,
    });
  }

  pair(): Promise<boolean> {
    if (this.#pairing) return this.#pairing;
    const pairing = this.#requestPairing().finally(() => {
      if (this.#pairing === pairing) this.#pairing = null;
    });
    this.#pairing = pairing;
    return pairing;
  }

  cancelPair(): void {
    if (!this.#pairing) return;
    this.#pairingGeneration++;
    this.#pairing = null;
    this.pairCode = null;
    this.#setState("unpaired");
  }

  async refreshStatus(force = false): Promise<void> {
    const reply = await this.#tryCall({
      method: "GET",
      path: force ? "/v1/status?refresh=1" : "/v1/status",
      timeoutMs: force ? FORCED_REFRESH_TIMEOUT_MS : REFRESH_TIMEOUT_MS,
    });
    this.status = (reply && parseRelayStatus(reply)) ?? this.status;
  }

  async startRun(request: RunRequest): Promise<RunHandle> {
    const clientId = this.#clientId;
    if (!clientId) throw new Error("Not connected to the relay");
    return this.#ownRuns.track(async () => {
      const reply = await this.#tryCall({ method: "POST", path: "/v1/runs", body: { ...request, clientId } });
      // The events of a run that was started under an earlier registration would never arrive.
      if (!reply || clientId !== this.#clientId) throw new Error(CONNECTION_LOST_MESSAGE);
      const [runId, threadId] = [replyText(reply, "runId"), replyText(reply, "threadId")];
      if (reply.status === 200 && runId && threadId) return { runId, threadId };
      throw new Error(replyText(reply, "error") ?? `Run failed (${reply.status})`);
    });
  }

  async cancel(runId: string): Promise<void> {
    this.#ownRuns.cancel(runId);
    await this.#tryCall({ method: "POST", path: `/v1/runs/${runId}/cancel`, body: {} });
  }

  /** False when it isn't accepted: only the holder of the owner token may set the profile. */
  async putProfile(profile: AppProfile): Promise<boolean> {
    return (await this.#tryCall({ method: "PUT", path: "/v1/profile", body: profile }))?.status === 200;
  }

  /** Never rejects. The relay itself waits up to 5 minutes, which a long export may ask for. */
  async dispatch(request: DispatchRequest, timeoutMs = DISPATCH_TIMEOUT_MS): Promise<ActionResult> {
    try {
      const reply = await this.#call({ method: "POST", path: "/v1/dispatch", body: request, timeoutMs });
      if (isActionResult(reply.json)) return reply.json;
      return { ok: false, error: replyText(reply, "error") ?? `Dispatch failed (${reply.status})` };
    } catch (error) {
      return { ok: false, error: errorMessage(error) };
    }
  }

  on(listener: (event: ConnectionEvent) => void): () => void {
    return this.#eventListeners.add(listener);
  }

  onState(listener: (state: ConnectionState) => void): () => void {
    return this.#stateListeners.add(listener);
  }

  onStatus(listener: () => void): () => void {
    return this.#statusListeners.add(listener);
  }

  /** Probes carry no token, as any program may listen on these ports. */
  async #discover(): Promise<Map<number, RelayStatus>> {
    const { ports = RELAY_PORTS, lazy } = this.#options;
    const timeoutMs = lazy ? LAZY_PROBE_TIMEOUT_MS : PROBE_TIMEOUT_MS;
    const probes = (typeof ports === "function" ? await ports() : ports).map(async (port) => {
      const status = await this.#transport({ method: "GET", path: "/v1/status", port, timeoutMs }).then(
        parseRelayStatus,
        () => null,
      );
      return status ? [[port, status] as const] : [];
    });
    return new Map((await Promise.all(probes)).flat());
  }

  #goOffline(): void {
    const generation = this.#generation;
    this.#clientId = null;
    this.port = null;
    this.#setState("offline");
    if (this.#options.lazy || generation !== this.#generation) return;
    clearTimeout(this.#reprobeTimer);
    this.#reprobeTimer = setTimeout(() => void this.start(), REPROBE_DELAY_MS);
  }

  async #register(generation: number): Promise<void> {
    const { surface, label, capabilities = [], team } = this.#options;
    const body: ClientRegistration = { surface, label, capabilities, team };
    const request = { method: "POST", path: "/v1/clients", body };
    let reply = await this.#tryCall(request);
    // The token may belong to another of the relays that answered.
    for (const [port, status] of this.relays) {
      if (reply?.status !== 401 || generation !== this.#generation) break;
      const other = port === this.port ? null : await this.#tryCall({ ...request, port });
      if (other && other.status !== 401 && generation === this.#generation)
        [reply, this.port, this.status] = [other, port, status];
    }
    if (generation !== this.#generation) return;
    if (reply?.status === 401) return this.#dropToken(generation);
    const clientId = reply?.status === 200 && replyText(reply, "clientId");
    if (!clientId) return this.#goOffline();
    this.#clientId = clientId;
    this.#since = 0;
    this.#setState("ready");
    void this.#poll(generation, clientId);
  }

  async #dropToken(generation: number): Promise<void> {
    this.#token = null;
    this.#clientId = null;
    await this.#options.tokenStore.set(null);
    if (generation === this.#generation) this.#setState("unpaired");
  }

  async #poll(generation: number, clientId: string): Promise<void> {
    const isCurrent = () => generation === this.#generation && clientId === this.#clientId;
    for (let failures = 0; isCurrent(); ) {
      const path = `/v1/clients/${clientId}/poll?since=${this.#since}`;
      const reply = await this.#tryCall({ method: "GET", path, timeoutMs: LONG_POLL_TIMEOUT_MS });
      if (!isCurrent()) return;
      if (reply?.status === 401 || reply?.status === 404) {
        // The relay has forgotten this client, and its runs with it.
        this.#clientId = null;
        this.#failOwnRuns();
        return this.#register(generation);
      }
      if (reply?.status === 200 && isPollReply(reply.json)) {
        failures = 0;
        this.#since = reply.json.next;
        for (const event of reply.json.events) this.#handle(event);
      } else if (++failures >= MAX_POLL_FAILURES) return this.#goOffline();
      else await new Promise((resume) => setTimeout(resume, Math.min(500 * 2 ** failures, 4_000)));
    }
  }

  #handle(event: RelayEvent): void {
    // Not awaited: polling continues while a tool works.
    if (event.type === "action") void this.#perform(event);
    else this.#eventListeners.emit(event);
    if (event.type === "run.done" || event.type === "run.error") this.#ownRuns.end(event.runId);
  }

  async #perform({ runId, actionId, tool, args }: Extract<RelayEvent, { type: "action" }>): Promise<void> {
    const { executor, capabilityExecutor = executor } = this.#options;
    let result: ActionResult;
    try {
      // A call that was on its way would change a document that the user has moved on from.
      if (this.#ownRuns.isCancelled(runId)) throw new Error("The user has stopped this run.");
      result = await (this.#ownRuns.mayOwn(runId) ? executor : capabilityExecutor)(tool, args);
    } catch (error) {
      result = { ok: false, error: errorMessage(error) };
    }
    if (await this.#options.answerAction?.(actionId, result).catch(() => false)) return;
    // If this fails, the relay reports a time-out to the agent.
    await this.#tryCall({ method: "POST", path: `/v1/actions/${actionId}`, body: result });
  }

  async #requestPairing(): Promise<boolean> {
    if (this.port === null) await this.start();
    if (this.port === null || this.#state === "ready") return this.#state === "ready";
    const generation = this.#generation;
    const pairingGeneration = ++this.#pairingGeneration;
    const isAlive = () => generation === this.#generation && pairingGeneration === this.#pairingGeneration;
    this.pairExpired = false;
    this.pairAttempts++;
    try {
      const token = await this.#awaitApproval(isAlive);
      if (!isAlive()) return false;
      this.pairCode = null;
      if (token) await this.#acceptToken(token, generation);
      else this.#setState("unpaired");
      return this.state === "ready";
    } catch {
      if (isAlive()) this.#goOffline();
      return false;
    } finally {
      if (pairingGeneration === this.#pairingGeneration) this.pairCode = null;
    }
  }

  /** Returns the token, or null when the pairing isn't approved. */
  async #awaitApproval(isAlive: () => boolean): Promise<string | null> {
    const { label: clientName, surface } = this.#options;
    const body: PairingRequest = { clientName, surface };
    const request = await this.#call({ method: "POST", path: "/v1/pair", body });
    if (request.status !== 200 || !isAlive()) return null;
    this.pairCode = replyText(request, "code");
    this.#setState("pairing");
    const path = `/v1/pair/${replyText(request, "pairingId")}`;
    while (isAlive()) {
      const reply = await this.#call({ method: "GET", path, timeoutMs: LONG_POLL_TIMEOUT_MS });
      const status = reply.status === 200 && replyText(reply, "status");
      if (status === "expired" && isAlive()) this.pairExpired = true;
      if (status !== "pending") return status === "approved" ? replyText(reply, "token") : null;
    }
    return null;
  }

  async #acceptToken(token: string, generation: number): Promise<void> {
    this.#token = token;
    this.pairAttempts = 0;
    await this.#options.tokenStore.set(token);
    if (generation === this.#generation) await this.#register(generation);
  }

  #setState(state: ConnectionState): void {
    const before = this.#state;
    if (state === before) return;
    this.#state = state;
    if (before === "ready") this.#failOwnRuns();
    this.#stateListeners.emit(state);
  }

  #failOwnRuns(): void {
    for (const runId of this.#ownRuns.ids())
      this.#handle({ type: "run.error", runId, message: CONNECTION_LOST_MESSAGE, seq: this.#since });
  }

  async #call(request: Omit<RelayRequest, "port"> & { port?: number }): Promise<RelayReply> {
    const port = request.port ?? this.port;
    if (port === null) throw new Error("No relay port");
    return this.#transport({ ...request, port, token: this.#token ?? undefined });
  }

  /** Null when no reply came. */
  #tryCall(request: Omit<RelayRequest, "port"> & { port?: number }): Promise<RelayReply | null> {
    return this.#call(request).catch(() => null);
  }
}
