// The editors that are open in the Studio: a text or cell of the slide, a chart, a note, a field. Their content may not
// be in the deck yet. The controller's commands for the whole deck close them all first, and their content is recorded
// within a second, so that a crash loses none of it.
import { Listeners } from "../base/listeners";
import { applyOps, type DeckOp, DeckOpError } from "../deck/deckOps";
import type { Deck } from "../deck/model/schemas";

/** After this time at the latest, what is typed is written into the deck or noted beside it. */
export const DRAFT_MS = 1000;

export interface OpenEditor {
  /**
   * Writes the content into the deck as a separate undo step, and closes the editor. Returns false if the deck refuses
   * it: the editor then stays open. Returns a promise if pictures have to be drawn first; with `atOnce` they are left
   * out.
   */
  end(atOnce: boolean): boolean | Promise<boolean>;
  /**
   * The operations that would write the present content; the editor stays open. Absent for editors that write into the
   * deck while they are open.
   */
  held?(): readonly DeckOp[];
}

export class OpenEditors {
  readonly #open = new Set<OpenEditor>();
  readonly #closed = new Listeners("studio");

  /** Returns what takes the editor off the list; to be called before it writes to the deck. */
  add(editor: OpenEditor): () => void {
    this.#open.add(editor);
    return () => {
      // Later, when what the editor writes is in the deck.
      if (this.#open.delete(editor)) queueMicrotask(() => this.#closed.emit());
    };
  }

  get areOpen(): boolean {
    return this.#open.size > 0;
  }

  /** Calls back once an editor has closed, and has written its content or dropped it. */
  onClosed(listener: () => void): () => void {
    return this.#closed.add(listener);
  }

  /** The deck as it would be if all of them ended now; the same one while they hold nothing. */
  withTyping(deck: Deck): Deck {
    let typed = deck;
    for (const { held } of this.#open) {
      try {
        const ops = held?.() ?? [];
        if (ops.length > 0) typed = applyOps(typed, ops).deck;
      } catch (error) {
        // A refusal is reported to the user when the editor ends.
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
