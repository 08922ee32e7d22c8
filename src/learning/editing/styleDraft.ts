import { type Debounced, debounce } from "../../base/debounce";
import { mergeEdits } from "../../base/mergeEdits";
import { plainCopy, samePlain } from "../../base/plainCopy";
import type { StyleStore } from "../../deck/storage/styleStore";
import type { Style } from "../../deck/style/styleSchema";

/** Someone who types without a pause is saved as well. */
const LONGEST_WAIT_MS = 800;

/**
 * A style as a page edits it. Only what the page changed is stored, over the version that the store holds by then,
 * so that an analysis or another device loses nothing to it.
 */
export class StyleDraft {
  /** Change it in place, then call `save`. It is the same object for the draft's whole life. */
  readonly style: Style;
  /** Stores the edits after a pause, or while the user goes on typing. A failure is logged, and the next save tries again. */
  readonly save: Debounced;
  readonly #store: StyleStore;
  /** `style` without the edits that aren't stored yet. */
  #base: Style;
  #saving = Promise.resolve();
  #isClosed = false;

  constructor(store: StyleStore, stored: Style, saveDelayMs?: number) {
    this.#store = store;
    this.#base = plainCopy(stored);
    this.style = plainCopy(stored);
    this.save = debounce(
      () => {
        this.saveNow().catch((error) => console.error("[styles] the changes can't be stored:", error));
      },
      saveDelayMs,
      LONGEST_WAIT_MS,
    );
  }

  /** Rejects when the edits can't be stored. A style that was deleted is never stored again. */
  saveNow(): Promise<void> {
    const write = () => this.#write();
    const written = this.#saving.then(write);
    // The failure is reported to the caller; later saves only wait for this one.
    this.#saving = written.catch(() => undefined);
    return written;
  }

  /** Runs a pending save at once, and settles when all saves have ended. */
  flush(): Promise<void> {
    this.save.flush();
    return this.#saving;
  }

  /** Takes over what was stored from elsewhere. Controls that are bound to parts of the style must be built anew. */
  catchUp(): void {
    const stored = this.#store.peek(this.style.id);
    if (!stored) return;
    const merged = mergeEdits(this.#base, this.style, stored);
    this.#base = plainCopy(stored);
    for (const key of Object.keys(this.style)) if (!(key in merged)) Reflect.deleteProperty(this.style, key);
    Object.assign(this.style, merged);
  }

  /** Stores what is pending and nothing after that. */
  close(): Promise<void> {
    this.#saving = this.flush().then(() => {
      this.#isClosed = true;
    });
    return this.#saving;
  }

  async #write(): Promise<void> {
    if (this.#isClosed || samePlain(this.#base, this.style)) return;
    const [base, edited] = [this.#base, plainCopy(this.style)];
    const updatedAt = new Date().toISOString();
    await this.#store.update(edited.id, (stored) => ({ ...mergeEdits(base, edited, stored), updatedAt }));
    this.#base = edited;
  }
}
