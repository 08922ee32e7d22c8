import { samePlain } from "../../base/plainCopy";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { EditedDocument } from "./document";
import type { History } from "./editorCore";

const MAX_ENTRIES = 50;

/** Models in sheet order; the entry that is taken next comes last. */
export interface HistoryState {
  undo: ChartModel[];
  redo: ChartModel[];
  /** The chart from before all edits. */
  baseline: ChartModel;
}

/** Whole models, kept by reference: the document never changes one in place. */
export class EditHistory implements History {
  state: HistoryState;
  /** The document was changed by an undo or redo, and hasn't been drawn since. */
  isReturning = false;

  readonly #document: EditedDocument;
  readonly #onEntry: () => void;
  #recorded: ChartModel;

  constructor(document: EditedDocument, onEntry: () => void) {
    this.#document = document;
    this.#onEntry = onEntry;
    this.#recorded = document.sheet;
    this.state = { undo: [], redo: [], baseline: document.sheet };
  }

  get canUndo(): boolean {
    return this.state.undo.length > 0 || this.#isAhead;
  }

  get canRedo(): boolean {
    return this.state.redo.length > 0 && !this.#isAhead;
  }

  /** Also for the edits of a step that is still open. */
  get differsFromBaseline(): boolean {
    this.#document.settle();
    return !this.isBaseline(this.#document.sheet);
  }

  isBaseline(sheet: ChartModel): boolean {
    return samePlain(sheet, this.state.baseline);
  }

  /** Makes one entry of all that was edited since the last one, unless a step is open. */
  record() {
    if (this.#document.hasOpenStep) return;
    this.#document.settle();
    const before = this.#recorded;
    this.#recorded = this.#document.sheet;
    if (samePlain(before, this.#recorded)) return;
    this.state = { ...this.state, undo: [...this.state.undo, before].slice(-MAX_ENTRIES), redo: [] };
    this.#onEntry();
  }

  undo() {
    this.#step("undo", "redo");
  }

  redo() {
    this.#step("redo", "undo");
  }

  /** There are edits that have no entry yet. */
  get #isAhead(): boolean {
    return !samePlain(this.#recorded, this.#document.sheet);
  }

  #step(from: "undo" | "redo", to: "undo" | "redo") {
    this.#document.endPreview();
    this.#document.commitOpenSteps();
    this.record();
    const model = this.state[from].pop();
    if (!model) return;
    this.state[to].push(this.#recorded);
    this.#document.replace(model, { isUserEdit: false });
    this.#recorded = this.#document.sheet;
    this.isReturning = true;
  }
}
