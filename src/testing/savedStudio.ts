// The Studio without its looks: a deck that is open, edited, stored and synchronised as in the window.

import { listDecks, loadDeckRecord } from "../deck/storage/deckStorage";
import { firstDeck, startDeckLifecycle } from "../studio/shell/deckLifecycle";
import { startDeckSync } from "../studio/start/deckSync";
import { StudioController } from "../studio/studioController";

export interface SavedStudio {
  /** Adds a text to the open deck's first slide. */
  write(text: string): void;
  /** The texts of each stored deck, by id. */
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

globalThis.savedStudio = {
  write(text) {
    const slideId = controller.deck.slides[0]!.id;
    const element = { kind: "text", role: "body", x: 0, y: 0, w: 100, h: 20, text, style: {} } as const;
    controller.apply([{ op: "addElement", slideId, element }]);
  },
  decks: () =>
    Object.fromEntries(
      listDecks().map(({ id, title }) => {
        const elements = loadDeckRecord(id)?.deck.slides.flatMap((slide) => slide.elements) ?? [];
        return [id, { title, texts: elements.flatMap((each) => (each.kind === "text" ? [each.text] : [])) }];
      }),
    ),
  open: lifecycle.openStoredDeck,
};
