// What is being edited in the Studio and isn't in the deck yet: a text or cell of the slide, a chart, a note, a field.
// Every editor is on this list while it's open. The controller's commands on the whole deck end them all first.

/** How often a text that is being typed is written into the deck. */
export const DRAFT_MS = 1000;

export interface OpenEditor {
  /**
   * Writes what was typed into the deck, as a step of its own, and closes the editor. False when the deck refuses it:
   * the editor then stays open. A promise stands for pictures that have to be drawn; `atOnce` does without them.
   */
  end(atOnce: boolean): boolean | Promise<boolean>;
}

export class OpenEditors {
  readonly #open = new Set<OpenEditor>();

  /** Returns what takes the editor off the list; to be called before it writes to the deck. */
  add(editor: OpenEditor): () => void {
    this.#open.add(editor);
    return () => this.#open.delete(editor);
  }

  /** False when one of them stays open. */
  end(atOnce = false): boolean | Promise<boolean> {
    const ended = [...this.#open].map((editor) => editor.end(atOnce));
    if (ended.every((isEnded) => isEnded === true)) return true;
    return Promise.all(ended).then((all) => all.every((isEnded) => isEnded));
  }
}
