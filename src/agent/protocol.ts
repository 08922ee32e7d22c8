// The protocol between pages and the relay. This folder holds everything that is sent to agents: protocol, tool
// catalogues, prompts and the team model's loop. It runs both in pages and in Node.

/** Probed, and bound, in this order. */
export const RELAY_PORTS: readonly number[] = [47821, 47822, 47823];
export const RELAY_APP_ID = "plovinta-relay";
export const RELAY_PROTOCOL_VERSION = 2;
export const RELAY_FEATURES: readonly string[] = ["fixSlide"];
export const MAX_CHAT_IMAGES = 4;
export const CHAT_IMAGE_MIMES = ["image/png", "image/jpeg", "image/webp", "image/gif"] as const;
/** In characters of base64 text. */
export const MAX_IMAGE_B64 = 5 * 1024 * 1024;

export const AGENT_SURFACES = ["studio", "slides", "docs", "sheets"] as const;
export const RUN_MODES = ["chat", "write", "build"] as const;
/** "plovinta" is the product's own hosted assistant, which the relay doesn't run. */
export const PROVIDER_IDS = ["claude", "codex", "team", "plovinta", "mock"] as const;

/** The kind of client, which decides the tool list and the prompt. */
export type AgentSurface = (typeof AGENT_SURFACES)[number];
export type RunMode = (typeof RUN_MODES)[number];
export type ProviderId = (typeof PROVIDER_IDS)[number];
/** The command-line agents on the user's machine. */
export type LocalProviderId = Extract<ProviderId, "claude" | "codex">;

export interface ModelChoice {
  /** Empty for the provider's default. */
  id: string;
  label: string;
  group?: string;
  /** Shown after the label. */
  suffix?: string;
  /** The entry is no model: it leads to the page where a key is added. */
  setupUrl?: string;
}

export interface ProviderInfo {
  id: ProviderId;
  label: string;
  installed: boolean;
  /** Null when it isn't known. */
  loggedIn: boolean | null;
  installCommand: string;
  docsUrl: string;
  path?: string;
  version?: string;
  /** The company gateway through which the agent reaches its model. */
  gateway?: { label: string };
  /** The model runs in the web service. */
  remote?: boolean;
  models?: ModelChoice[];
  /** Why the provider can't be used, such as "Add your key". */
  note?: string;
  setupUrl?: string;
}

export interface RelayStatus {
  app: string;
  protocol: number;
  version: string;
  providers: ProviderInfo[];
  defaultProvider: ProviderId | null;
  features: string[];
}

export interface ChatImage {
  mimeType: (typeof CHAT_IMAGE_MIMES)[number];
  /** Base64 without the "data:" prefix. */
  data: string;
}

/** The body of POST /v1/runs is this with the `clientId`. */
export interface RunRequest {
  prompt: string;
  mode: RunMode;
  provider?: ProviderId;
  model?: string;
  /** Continues that conversation. */
  threadId?: string;
  /** A description of what the user is looking at; any JSON value. */
  context?: unknown;
  images?: ChatImage[];
  /** In mode "write": no tools and no images. */
  textOnly?: boolean;
  /** The user's token for the web service, for a run on the team model. */
  authToken?: string;
}

export interface RunHandle {
  runId: string;
  threadId: string;
}

export type RunErrorCode = "not_installed" | "usage_limit" | "auth" | "cancelled";

/** A run's event before it is numbered. Each run ends with exactly one "run.done" or "run.error". */
export type RunEventBody = { runId: string } & (
  | { type: "run.started"; provider: ProviderId; model?: string }
  | { type: "run.text"; text: string }
  | { type: "run.tool"; callId: string; name: string; args: unknown }
  | { type: "run.tool_result"; callId: string; ok: boolean; summary: string }
  | { type: "run.done"; text: string; durationMs: number; costUsd?: number; ttftMs?: number }
  | { type: "run.error"; message: string; code?: RunErrorCode; resetsAt?: number }
);
export type RunEvent = RunEventBody & { seq: number };

export type RelayEventBody =
  | RunEventBody
  | { type: "pairing"; pairing: PendingPairing }
  /** A tool call for the client to perform; `runId` is none of its own for a dispatch. */
  | { type: "action"; runId: string; actionId: string; tool: string; args: unknown };
export type RelayEvent = RelayEventBody & { seq: number };

/**
 * The events that a connection passes to its listeners. Pairings are reported only to the holder of the owner token.
 */
export type ConnectionEvent = Exclude<RelayEvent, { type: "action" }>;

export interface PollReply {
  events: RelayEvent[];
  next: number;
}

export interface TeamEndpoint {
  label: string;
  /** Each member adds a key of their own, at `keyUrl`. */
  needsKey?: true;
  keyUrl?: string;
}

export interface ClientRegistration {
  surface: AgentSurface;
  label?: string;
  /** Services that the client provides to others through dispatch, such as "slides.exportDeck". */
  capabilities?: readonly string[];
  /** Null when the account offers no team model; absent reports nothing. */
  team?: TeamEndpoint | null;
  userId?: string;
}

export interface PairingRequest {
  surface: AgentSurface;
  clientName?: string;
}

export interface PendingPairing {
  pairingId: string;
  /** Four digits, shown on both sides. */
  code: string;
  clientName: string;
  surface: AgentSurface;
  /** The request's Origin header, or "local". */
  origin: string;
  createdAt: string;
}

export type PairingState = "pending" | "approved" | "denied" | "expired";

export interface PairingStatus {
  status: PairingState;
  /** Present only after approval. */
  token?: string;
}

/** A client's request for a capability of another; the answer is an `ActionResult`. */
export interface DispatchRequest {
  capability: string;
  tool: string;
  args?: unknown;
}

export interface ProviderIssue {
  code: Extract<RunErrorCode, "usage_limit" | "auth">;
  message: string;
  /** When a usage limit ends, in ms since 1970. */
  resetsAt?: number;
}

export interface RunSummary {
  id: string;
  surface: AgentSurface;
  clientLabel: string;
  provider: ProviderId | null;
  startedAt: number;
  activity: string;
  ttftMs?: number;
}

export interface RelaySnapshot {
  port: number;
  providers: ProviderInfo[];
  defaultProvider: ProviderId | null;
  keepWarm: boolean;
  clients: { id: string; surface: AgentSurface; label: string }[];
  runs: RunSummary[];
  pairings: PendingPairing[];
  profileName: string | null;
  issues: Partial<Record<ProviderId, ProviderIssue>>;
}

export interface RelaySettings {
  defaultProvider?: ProviderId | null;
  keepWarm?: boolean;
}

export interface SetupJob {
  provider: LocalProviderId;
  phase: "idle" | "installing" | "signing-in" | "done" | "failed";
  /** The latest line of output, while installing. */
  line?: string;
  error?: string;
}

export interface GatewaySettings {
  baseUrl: string;
  apiKey: string;
  model?: string;
}

export type ConnectionState = "searching" | "unpaired" | "pairing" | "ready" | "offline";

/** A page's way to agents: the relay, the team model, or a router over both. */
export interface RunConnection {
  readonly state: ConnectionState;
  readonly status: RelayStatus | null;
  /** The code of the pairing that waits for approval. */
  readonly pairCode: string | null;
  /** Resolves when the attempt has settled, whatever state it ends in. */
  start(): Promise<void>;
  stop(): void;
  /** Waits for the user's decision; true when the connection ends ready. */
  pair(): Promise<boolean>;
  /** With `force` the agents are detected anew. Never rejects. */
  refreshStatus(force?: boolean): Promise<void>;
  /** Rejects with a sentence for the user. The run's first events may arrive before this resolves. */
  startRun(request: RunRequest): Promise<RunHandle>;
  /** Never rejects. */
  cancel(runId: string): Promise<void>;
  /** Returns the function that unsubscribes, as does `onState`. */
  on(listener: (event: ConnectionEvent) => void): () => void;
  onState(listener: (state: ConnectionState) => void): () => void;
  /** The status has changed, whoever asked for the new one. */
  onStatus?(listener: () => void): () => void;
}

export function providerLabel({ label, gateway }: ProviderInfo): string {
  return gateway ? `${label} · ${gateway.label}` : label;
}

/** A sign-in that can't be checked counts as given. */
export function isProviderReady(provider: ProviderInfo | undefined): boolean {
  return provider?.installed === true && provider.loggedIn !== false;
}

export function isLocalProvider(id: unknown): id is LocalProviderId {
  return id === "claude" || id === "codex";
}

/** A text-only run gets neither tools nor images. */
export function isTextOnlyRun(
  surface: AgentSurface,
  request: Pick<RunRequest, "mode" | "textOnly">,
): boolean {
  return (
    request.mode === "write" && (request.textOnly === true || surface === "slides" || surface === "docs")
  );
}
