// Which deck is open in the Studio, and how it stays stored.

import type { Deck, DeckPhase } from "../../deck/model/schemas";
import type { DeckTemplate, Style } from "../../deck/style/styleSchema";
import type { DeckStore } from "../deckStore";
import type { StudioController } from "../studioController";

/** The deck that the page starts with. */
export interface FirstDeck {
  store: DeckStore;
  maxPhase?: DeckPhase;
  /** Neither given to the page nor stored. */
  isNew: boolean;
}

export interface LifecycleOptions {
  /** False keeps nothing: no deck is restored or saved, and changes from elsewhere are ignored. */
  storage?: boolean;
  /** Puts the caret into a text of the current slide. */
  startTextEdit(elementId: string): void;
  openProfile(): void;
}

/** Reads a .pptx file. Passed along, so that the reader is loaded with the first import. */
export type PresentationReader = (bytes: Uint8Array) => Promise<{ deck: Deck; warnings: string[] }>;

export interface DeckLifecycle {
  /** Tells that the open deck isn't stored, for as long as that lasts. For the top bar. */
  readonly saveMark: HTMLElement;
  saveNow(): Promise<void>;
  scheduleSave(): void;
  /** Opens the deck of the store in place of the present one, which is saved first. */
  switchTo(store: DeckStore, maxPhase?: DeckPhase): void;
  /** In the given style, else in the active one. */
  newDeck(style?: Style): void;
  newDeckFromTemplate(style: Style, template: DeckTemplate): void;
  /** False when it can't be read; the user is told. */
  openStoredDeck(id: string): boolean;
  importPresentation(read: PresentationReader): Promise<void>;
  /** Also for decks that aren't open. */
  renameDeck(id: string, title: string): void;
  /** To be called after the user has deleted a stored deck: the open one gives way to a new deck. */
  deckDeleted(id: string): void;
  applyStyle(style: Style): void;
  moveToPhase(phase: DeckPhase): void;
  /** Saves, and lets go of everything. */
  dispose(): void;
}

export type GetFirstDeck = (options: { deck?: Deck; storage?: boolean }) => FirstDeck;
export type StartDeckLifecycle = (
  controller: StudioController,
  first: FirstDeck,
  options: LifecycleOptions,
) => DeckLifecycle;
