// What is being edited in the Studio and isn't in the deck yet: a text or cell of the slide, a chart, a note, a field.
// Every editor is on this list while it's open. The controller's commands on the whole deck end them all first, and
// what they hold is noted every second, so that a crash loses none of it.
import { applyOps, type DeckOp, DeckOpError } from "../deck/deckOps";
import type { Deck } from "../deck/model/schemas";

/** How often a text that is being typed is written into the deck, or noted beside it. */
export const DRAFT_MS = 1000;

export interface OpenEditor {
  /**
   * Writes what was typed into the deck, as a step of its own, and closes the editor. False when the deck refuses it:
   * the editor then stays open. A promise stands for pictures that have to be drawn; `atOnce` does without them.
   */
  end(atOnce: boolean): boolean | Promise<boolean>;
  /**
   * The operations by which the deck would get what was typed; the editor goes on. Left out by editors that write into
   * the deck while they're open.
   */
  held?(): readonly DeckOp[];
}

export class OpenEditors {
  readonly #open = new Set<OpenEditor>();

  /** Returns what takes the editor off the list; to be called before it writes to the deck. */
  add(editor: OpenEditor): () => void {
    this.#open.add(editor);
    return () => this.#open.delete(editor);
  }

  /** The deck as it would be if all of them ended now; the same one while they hold nothing. */
  withTyping(deck: Deck): Deck {
    let typed = deck;
    for (const { held } of this.#open) {
      try {
        const ops = held?.() ?? [];
        if (ops.length > 0) typed = applyOps(typed, ops).deck;
      } catch (error) {
        // What the deck refuses, the user is told when the editor ends.
        if (!(error instanceof DeckOpError))
          console.error("[studio] an editor's content can't be noted:", error);
      }
    }
    return typed;
  }

  /** False when one of them stays open. */
  end(atOnce = false): boolean | Promise<boolean> {
    const ended = [...this.#open].map((editor) => editor.end(atOnce));
    if (ended.every((isEnded) => isEnded === true)) return true;
    return Promise.all(ended).then((all) => all.every((isEnded) => isEnded));
  }
}
