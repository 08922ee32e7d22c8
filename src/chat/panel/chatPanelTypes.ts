import type {
  AgentSurface,
  ConnectionState,
  RunConnection,
  RunErrorCode,
  RunMode,
} from "../../agent/protocol";
import type { UnsentText } from "../../platform/unsentText";
import type { AgentPrefs } from "./agentChoice";
import type { ChatStorage } from "./chatHistory";
import type { ChatAttachment } from "./chatImages";

export interface ChatPanelOptions {
  /** A connection over several services also has the state of its relay. */
  connection: RunConnection & { readonly relayState?: ConnectionState };
  surface: AgentSurface;
  /** "column", the default, fills its container; "floating" lies over the page and minimises to a pill. */
  variant?: "column" | "floating";
  /** Hides head, scopes and composer: the host drives the panel through its handle. */
  embedded?: boolean;
  placeholder?: string;
  /** Each has chats of its own; the first is selected. */
  scopes?: readonly ChatScope[];
  quickActions?: readonly QuickAction[];
  /** Runs of other modes show no Stop button. */
  stopModes?: readonly RunMode[];
  /** Asked again by `refresh`, `focus` and `send`. */
  documentId?(): string | null | undefined;
  storage?: ChatStorage;
  /** Keeps the message that is being written about a document; without it, the message goes with the panel. */
  unsent?(documentId: string): UnsentText;
  prefs?: AgentPrefs;
  /** A description of what the user is looking at, or a promise of it. The panel adds the `scope`. */
  getContext?(): unknown;
  onRunEnd?(mode: RunMode, prompt: string, outcome: SendOutcome): void;
  /** Replaces what the Connect button does. */
  onConnect?(): unknown;
  lock?: ChatLock | null;
  /** The page where the desktop application is set up, for hosts outside it. */
  setupAppUrl?: string;
  /** Download page of the desktop application. */
  installGuideUrl?: string;
  /** The rectangle to which a floating panel shrinks, in place of its pill. */
  anchorRect?(): DOMRectReadOnly | null | undefined;
  /** Gives a column its Minimise button. */
  onMinimise?(): void;
}

export interface ChatScope {
  id: string;
  label: string;
}

export interface QuickAction {
  label: string;
  prompt: string;
  mode: RunMode;
}

/** Stands in place of the conversation until the host lifts it. */
export interface ChatLock {
  text: string;
  actions: readonly { label: string; primary?: boolean; run(): unknown }[];
}

export interface ApprovalRequest<Result> {
  text: string;
  /** The labels of the two buttons. */
  allow: string;
  decline: string;
  timeoutMs?: number;
  onAllow(): Promise<Result>;
}

/** The message that the user sent, kept to restore it after a failure. */
export interface SentMessage {
  prompt: string;
  mode: RunMode;
  attachments: readonly ChatAttachment[];
}

/** The result of sending a message. "unsent": it was empty, a run was in progress, or no agent was available. */
export type SendOutcome =
  { status: "unsent" | "finished" | "stopped" } | { status: "failed"; error: string; code?: RunErrorCode };

export interface ChatPanelHandle {
  readonly el: HTMLElement;
  /** The provider and model picker, which a host may move into its own header. */
  readonly picker: HTMLElement;
  /** Resolves when the run has ended. The log shows `displayText` in place of the prompt. */
  send(
    prompt: string,
    mode?: RunMode,
    displayText?: string,
    attachments?: readonly ChatAttachment[],
  ): Promise<SendOutcome>;
  canSend(): boolean;
  /** With `send`, the draft is sent as soon as possible, unless the user has changed it. */
  setDraft(text: string, send?: boolean): void;
  stop(): void;
  newChat(): void;
  /** Shows another document's chats when its id has changed. Does nothing while a run is in flight. */
  refresh(): void;
  focus(): void;
  minimise(): void;
  connect(): Promise<void>;
  setLock(lock: ChatLock | null): void;
  /** Resolves with the value of `onAllow`, or with false if the user declines or doesn't react in time. */
  requestApproval<Result>(request: ApprovalRequest<Result>): Promise<Result | false>;
  /** A run in flight isn't cancelled. */
  dispose(): void;
}
