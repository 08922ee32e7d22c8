// The interface of the Studio to the chat, the agent integration and the desktop page.

import type { DeckFlowAction, FlowRun, SlideIssue } from "../../composition/flow/flowTypes";
import type { OpenDeck } from "../../deck/deckStore";
import type { Deck } from "../../deck/model/schemas";
import type { ProfileBuilder } from "../../deck/profile";
import type { ToastAction } from "../../ui/messages/toast";

/** A prompt handed to the chat; `send` starts it at once. */
export interface ChatDraft {
  draft: string;
  send?: boolean;
  origin?: "home";
}

/** Creates a Google Slides presentation from a deck. */
export type SlidesExporter = (deck: Deck) => Promise<{ url: string } | undefined>;
export type RelaySetupMount = (container: HTMLElement) => { dispose(): void };
export const EXPORT_TARGETS = ["pptx", "slides", "pdf"] as const;
export type ExportTarget = (typeof EXPORT_TARGETS)[number];

export interface StudioApi {
  /** Another store after another deck was opened. */
  readonly store: OpenDeck;
  readonly chatSlot: HTMLElement;
  currentSlideId(): string | null;
  selectedElementIds(): string[];
  setCurrentSlide(slideId: string): void;
  /** A PNG data URL at pixel ratio 2; rejects when the deck has no such slide. */
  renderSlidePng(slideId: string): Promise<string>;
  setSlideBusy(slideId: string, on: boolean, label?: string): void;
  setSlideIssue(slideId: string, issue: SlideIssue | null): void;
  setFlowRun(run: FlowRun | null): void;
  openDeckFlow(brief?: string): void;
  openChartEditor(elementId: string): void;
  isEditing(): boolean;
  /** Writes whatever is being edited into the deck, before an agent reads it. */
  endEditing(): Promise<void>;
  /** Keeps the deck as it is now, under a name. */
  noteVersion(label: string): void;
  /** Each `on…` returns a function that removes the listener. */
  onAskAi(listener: (draft: ChatDraft) => void): () => void;
  onFlowStop(listener: () => void): () => void;
  toast(message: string, action?: ToastAction): void;
  /** An agent counts as connected while somebody listens here. */
  onFlowAction(listener: (action: DeckFlowAction) => void): () => void;
  openRelaySetup(): void;
  setSlidesExporter(exporter: SlidesExporter | null): void;
  exportDeck(target: ExportTarget): Promise<void>;
  onStoreChange(listener: (store: OpenDeck) => void): () => void;
  setRelaySetupMount(mount: RelaySetupMount): void;
  setProfileBuilder(build: ProfileBuilder | null): void;
  dispose(): void;
}
