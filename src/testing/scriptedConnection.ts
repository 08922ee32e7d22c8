// An agent connection that a test, benchmark or gallery page plays by hand.

import {
  type ConnectionEvent,
  type ConnectionState,
  type ProviderId,
  type ProviderInfo,
  RELAY_APP_ID,
  RELAY_PROTOCOL_VERSION,
  type RelayStatus,
  type RunConnection,
  type RunEventBody,
  type RunHandle,
  type RunRequest,
} from "../agent/protocol";
import { Listeners } from "../base/listeners";

/**
 * The conditional makes Omit apply to each member of the union in turn. Omit on the union itself
 * would keep only the fields that all events share.
 */
type WithoutRunId<Event> = Event extends unknown ? Omit<Event, "runId"> : never;
export type ScriptedEvent = WithoutRunId<RunEventBody>;

const LABELS = {
  claude: "Claude Code",
  codex: "Codex",
  team: "Team model",
  plovinta: "Plovinta AI",
  mock: "Mock agent",
};

/** Ready, unless the changes say otherwise. */
export function providerRow(id: ProviderId, changes: Partial<ProviderInfo> = {}): ProviderInfo {
  // The changes are spread last, so they win over the defaults.
  return {
    id,
    label: LABELS[id],
    installed: true,
    loggedIn: true,
    installCommand: "",
    docsUrl: "",
    ...changes,
  };
}

export function statusOf(...providers: ProviderInfo[]): RelayStatus {
  return {
    app: RELAY_APP_ID,
    protocol: RELAY_PROTOCOL_VERSION,
    version: "dev",
    providers,
    defaultProvider: null,
    features: [],
  };
}

/** A connection whose runs have the ids "run-1", "run-2" and so on. */
export class ScriptedConnection implements RunConnection {
  /**
   * Ready from the beginning, so a test needn't call `start` first.
   */
  state: ConnectionState = "ready";
  status: RelayStatus;
  pairCode: string | null = null;
  /**
   * Its length is also the number of the latest run.
   */
  readonly requests: RunRequest[] = [];
  readonly cancelled: string[] = [];
  forcedRefreshes = 0;
  /** Awaited before `startRun` resolves: it may emit early events, delay the reply or reject. */
  beforeStart: ((request: RunRequest, runId: string) => unknown) | undefined;
  readonly eventListeners = new Listeners<[ConnectionEvent]>("scripted connection");
  readonly stateListeners = new Listeners<[ConnectionState]>("scripted connection");
  /**
   * One count for the events of all runs; the first event gets 1.
   */
  #seq = 0;

  constructor(providers: ProviderInfo[] = [providerRow("claude")]) {
    this.status = statusOf(...providers);
  }

  /** An event of the latest run, or of the given one. */
  emit(event: ScriptedEvent, runId = `run-${this.requests.length}`): void {
    // `runId` and `seq` come after the event's own fields, so they can't be overridden by it.
    // Before any run the default id is "run-0".
    this.eventListeners.emit({ ...event, runId, seq: ++this.#seq });
  }

  setState(state: ConnectionState): void {
    // Set before the listeners hear of it, so that one which reads `state` finds the new value.
    this.state = state;
    this.stateListeners.emit(state);
  }

  async start(): Promise<void> {
    this.setState("ready");
  }

  stop(): void {
    this.setState("offline");
  }

  async pair(): Promise<boolean> {
    this.setState("ready");
    return true;
  }

  /**
   * Only counts the forced calls: `status` stays as the test has set it, and no listener is told.
   */
  async refreshStatus(force?: boolean): Promise<void> {
    if (force) this.forcedRefreshes++;
  }

  async startRun(request: RunRequest): Promise<RunHandle> {
    // `push` returns the new length, so the first request gets 1. The number is kept across the
    // await, since another run may start meanwhile.
    const number = this.requests.push(request);
    await this.beforeStart?.(request, `run-${number}`);
    // A request that continues a thread keeps its id; another gets one from its run's number.
    return { runId: `run-${number}`, threadId: request.threadId ?? `thread-${number}` };
  }

  async cancel(runId: string): Promise<void> {
    this.cancelled.push(runId);
    // The run ends for the listeners before the promise of `cancel` resolves.
    this.emit({ type: "run.error", message: "Cancelled", code: "cancelled" }, runId);
  }

  on(listener: (event: ConnectionEvent) => void): () => void {
    return this.eventListeners.add(listener);
  }

  onState(listener: (state: ConnectionState) => void): () => void {
    return this.stateListeners.add(listener);
  }
}
