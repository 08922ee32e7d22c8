// The Studio without its looks: a deck that is open, edited, stored and synchronised as in the window.

import type { SlideElement } from "../deck/model/schemas";
import { listDecks, loadDeckRecord } from "../deck/storage/deckStorage";
import { firstDeck, startDeckLifecycle } from "../studio/decks/deckLifecycle";
import { startDeckSync } from "../studio/start/deckSync";
import { StudioController } from "../studio/studioController";

export interface SavedStudio {
  /** Adds a text to the open deck's first slide. */
  write(text: string): void;
  /** The same as a picture, which storage keeps apart from the deck. */
  draw(text: string): void;
  /** The texts written and drawn in each stored deck, by its id. */
  decks(): Record<string, { title: string; texts: string[] }>;
  open(deckId: string): boolean;
}

declare global {
  var savedStudio: SavedStudio | undefined;
}

await startDeckSync();
const first = firstDeck();
const controller = new StudioController(document.body, first.store, first.maxPhase);
const lifecycle = startDeckLifecycle(controller, first, {
  startTextEdit: () => undefined,
  openProfile: () => undefined,
});

const PICTURE = "data:image/svg+xml;base64,";
/** Longer than what stays in the deck. */
const PICTURE_LENGTH = 3000;

function add(element: { kind: "text"; text: string } | { kind: "image"; src: string }) {
  const frame = { x: 0, y: 0, w: 100, h: 20 };
  const slideId = controller.deck.slides[0]!.id;
  const whole =
    element.kind === "text"
      ? { ...frame, ...element, role: "body" as const, style: {} }
      : { ...frame, ...element, fit: "cover" as const };
  controller.apply([{ op: "addElement", slideId, element: whole }]);
}

function textOf(element: SlideElement): string[] {
  if (element.kind === "text") return [element.text];
  if (element.kind !== "image") return [];
  return [element.src.startsWith(PICTURE) ? atob(element.src.slice(PICTURE.length)).trim() : element.src];
}

globalThis.savedStudio = {
  write: (text) => add({ kind: "text", text }),
  draw: (text) => add({ kind: "image", src: PICTURE + btoa(text.padEnd(PICTURE_LENGTH)) }),
  decks: () =>
    Object.fromEntries(
      listDecks().map(({ id, title }) => {
        const elements = loadDeckRecord(id)?.deck.slides.flatMap((slide) => slide.elements) ?? [];
        return [id, { title, texts: elements.flatMap(textOf) }];
      }),
    ),
  open: lifecycle.openStoredDeck,
};
