// The interface of the deck flow to the window around it.

import type { ProviderId, RunConnection } from "../../agent/protocol";
import type { ChatPanelHandle } from "../../chat/panel/chatPanelTypes";
import type { OpenDeck } from "../../deck/deckStore";
import type { Style } from "../../deck/style/styleSchema";
import type { IconIndexEntry } from "../../slides/icons/iconIds";
import type { ToastAction } from "../../ui/messages/toast";
import type { Judge } from "../judge/judgeTypes";

export type DeckFlowAction = "storyline" | "outline" | "wireframe" | "generate" | "iterate";

/** The step of the deck flow that is under way. */
export interface FlowRun {
  action: DeckFlowAction;
  label: string;
  done?: number;
  total?: number;
}

/** A problem shown on a slide's card. */
export interface SlideIssue {
  label: string;
  detail: string;
  retry: () => void;
}

export interface FlowHost {
  /** Another store after another deck was opened. */
  readonly store: OpenDeck;
  /** Returns what unsubscribes. */
  onStoreChange(listener: () => void): () => void;
  /** Keeps the deck as it is now, under a name. */
  noteVersion(label: string): void;
  currentSlideId(): string | null;
  setFlowRun(run: FlowRun | null): void;
  setSlideBusy(slideId: string, isBusy: boolean, label?: string): void;
  setSlideIssue(slideId: string, issue: SlideIssue | null): void;
  toast(message: string, action?: ToastAction): void;
  openRelaySetup?(): void;
}

export interface FlowProgress {
  done: number;
  /** 0 if the length of the work isn't known. */
  total: number;
  label?: string;
}

export interface FlowFailure {
  message: string;
  retry(): void;
}

/** The result of a generation that left slides unbuilt. */
export interface FlowSummary {
  built: number;
  total: number;
  failed: number;
  /** Why the queue stopped, if it did. */
  reason?: string;
  retry(): void;
}

/** Shows one thing at a time; null hides it. Without `failure` and `summary` the flow uses toasts. */
export interface FlowUi {
  progress(progress: FlowProgress | null): void;
  failure?(failure: FlowFailure | null): void;
  summary?(summary: FlowSummary | null): void;
  confirmGenerate(request: { slides: number; provider: string }): Promise<boolean>;
}

export interface DeckFlowOptions {
  host: FlowHost;
  connection: RunConnection;
  /** Steps that concern the whole deck run there, where the user sees them. */
  chat?: Pick<ChatPanelHandle, "send" | "stop">;
  ui: FlowUi;
  /** Goes into the context of each run. */
  profile?(): unknown;
  style?(): Promise<Style | undefined>;
  judge?(): Judge;
  /** Overrides the connection's preferred provider. */
  provider?: ProviderId;
  /** A further line for every prompt. */
  promptSuffix?(step: DeckFlowAction, slideId?: string): string | undefined;
  iconIndex?(): Promise<readonly IconIndexEntry[]>;
}
