/** One change that has been made, with the ways back and forth. */
export interface ChangeRecord {
  undo(): void;
  redo(): void;
}

/** One undo step, in the order in which its changes were made. */
type ChangeBatch = ChangeRecord[];

const UNDO_CAP = 100;

export class ChangeHistory {
  #undoStack: ChangeBatch[] = [];
  #redoStack: ChangeBatch[] = [];
  #batchDepth = 0;
  #currentBatch: ChangeBatch = [];

  /** Batches nest; the outermost one makes the step. */
  beginBatch(): void {
    this.#batchDepth++;
  }

  endBatch(): void {
    if (this.#batchDepth === 0) return;
    this.#batchDepth--;
    if (this.#batchDepth > 0 || this.#currentBatch.length === 0) return;
    this.#undoStack = [...this.#undoStack, this.#currentBatch].slice(-UNDO_CAP);
    this.#currentBatch = [];
  }

  pushChange(record: ChangeRecord): void {
    this.#redoStack.length = 0;
    this.beginBatch();
    this.#currentBatch.push(record);
    this.endBatch();
  }

  undo(): boolean {
    const step = this.#undoStack.pop();
    if (!step) return false;
    for (const record of step.toReversed()) record.undo();
    this.#redoStack.push(step);
    return true;
  }

  redo(): boolean {
    const step = this.#redoStack.pop();
    if (!step) return false;
    for (const record of step) record.redo();
    this.#undoStack.push(step);
    return true;
  }
}
