// Combines the relay and the team model in one connection: each run goes to the one that has its provider.

import {
  type ConnectionEvent,
  type ConnectionState,
  isLocalProvider,
  isProviderReady,
  PROVIDER_IDS,
  type ProviderId,
  type ProviderInfo,
  type RelayStatus,
  type RunConnection,
  type RunHandle,
  type RunRequest,
} from "../../agent/protocol";

/** A connection that runs in the page, and so always has a status. */
export type CloudConnection = RunConnection & { readonly status: RelayStatus };

export interface AgentConnectionParts {
  relay: RunConnection;
  /** The first one gives the state and the status. */
  clouds: readonly [CloudConnection, ...CloudConnection[]];
  /** The provider that the user has saved. */
  choice(): string | null | undefined;
}

const CLOUD_ORDER = ["team", "plovinta"] as const;
const NOT_CONNECTED = {
  installed: false,
  loggedIn: null,
  installCommand: "",
  docsUrl: "",
  note: "Not connected",
};
/** Listed while the relay is away, so that the user can still choose one and be led to connect. */
const PLACEHOLDERS: readonly ProviderInfo[] = [
  { id: "claude", label: "Claude Code", ...NOT_CONNECTED },
  { id: "codex", label: "Codex", ...NOT_CONNECTED },
];

export class AgentConnection implements RunConnection {
  readonly #parts: AgentConnectionParts;
  readonly #all: readonly RunConnection[];
  /** The connection of each run, by run id. */
  readonly #owners = new Map<string, RunConnection>();

  constructor(parts: AgentConnectionParts) {
    this.#parts = parts;
    this.#all = [parts.relay, ...parts.clouds];
  }

  get state(): ConnectionState {
    return this.relayState === "ready" ? "ready" : this.#parts.clouds[0].state;
  }

  get relayState(): ConnectionState {
    return this.#parts.relay.state;
  }

  /** The user has chosen a local agent, and the relay that would run it is away. */
  get blocked(): boolean {
    return this.savedLocal() && this.relayState !== "ready";
  }

  get pairCode(): string | null {
    return this.#parts.relay.pairCode;
  }

  get status(): RelayStatus {
    const { clouds } = this.#parts;
    const relay = this.relayState === "ready" ? this.#parts.relay.status : null;
    const cloud = clouds[0].status;
    const inPage = clouds.flatMap(({ status }) => status.providers);
    return {
      ...cloud,
      providers: [
        ...inPage.filter(({ id }) => id === "plovinta"),
        ...(relay?.providers.filter(({ id }) => id !== "team") ?? PLACEHOLDERS),
        ...inPage.filter(({ id }) => id !== "plovinta"),
      ],
      defaultProvider: relay?.defaultProvider ?? firstUsable(inPage, CLOUD_ORDER) ?? inPage[0].id,
      protocol: (relay ?? cloud).protocol,
      features: (relay ?? cloud).features,
    };
  }

  savedLocal(): boolean {
    return isLocalProvider(this.#parts.choice());
  }

  /** The provider of a run that names none. */
  pick(): ProviderId {
    const { providers, defaultProvider } = this.status;
    const choice = this.#parts.choice();
    const saved = PROVIDER_IDS.find((id) => id === choice);
    if (saved && this.blocked) return saved;
    return firstUsable(providers, [saved, defaultProvider, ...CLOUD_ORDER]) ?? "team";
  }

  async start(): Promise<void> {
    await Promise.all(this.#all.map((connection) => connection.start()));
  }

  stop(): void {
    for (const connection of this.#all) connection.stop();
  }

  pair(): Promise<boolean> {
    return this.#parts.relay.pair();
  }

  async refreshStatus(force?: boolean): Promise<void> {
    await Promise.all(this.#all.map((connection) => connection.refreshStatus(force)));
  }

  async startRun(request: RunRequest): Promise<RunHandle> {
    const { relay, clouds } = this.#parts;
    const provider = request.provider ?? this.pick();
    const owner = clouds.find(({ status }) => status.providers.some(({ id }) => id === provider)) ?? relay;
    const handle = await owner.startRun({ ...request, provider });
    this.#owners.set(handle.runId, owner);
    return handle;
  }

  cancel(runId: string): Promise<void> {
    return (this.#owners.get(runId) ?? this.#parts.relay).cancel(runId);
  }

  on(listener: (event: ConnectionEvent) => void): () => void {
    return this.#subscribeAll((connection) => connection.on(listener));
  }

  onState(listener: (state: ConnectionState) => void): () => void {
    return this.#subscribeAll((connection) => connection.onState(() => listener(this.state)));
  }

  onStatus(listener: () => void): () => void {
    return this.#subscribeAll((connection) => connection.onStatus?.(listener));
  }

  #subscribeAll(subscribe: (connection: RunConnection) => (() => void) | undefined): () => void {
    const subscriptions = this.#all.map(subscribe);
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe?.();
    };
  }
}

function firstUsable(
  providers: readonly ProviderInfo[],
  ids: readonly (ProviderId | null | undefined)[],
): ProviderId | undefined {
  return ids.map((wanted) => providers.find(({ id }) => id === wanted)).find(isProviderReady)?.id;
}
