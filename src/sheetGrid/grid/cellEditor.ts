import { closeUnbalancedParens, isFormula } from "../formulas/parse";
import { isPointPosition, refAtCaret, toA1 } from "../formulas/references";
import type { CellPos, MoveDir } from "../gridTypes";
import { growRowForCell, isLockedCell, moveOn, rawText, writeTyped } from "./edits";
import { cellScreenRect } from "./geometry";
import type { GridState } from "./gridState";
import { clampPos, rectBetween, samePos } from "./selection";

export const ARROW_STEPS: Readonly<Record<string, MoveDir | undefined>> = {
  ArrowUp: { dr: -1, dc: 0 },
  ArrowDown: { dr: 1, dc: 0 },
  ArrowLeft: { dr: 0, dc: -1 },
  ArrowRight: { dr: 0, dc: 1 },
};

interface OpenOptions {
  /** Takes the place of the cell's text. */
  initial?: string;
  focusInput?: boolean;
  /** Puts the caret at this x of the host, not at the end. */
  caretX?: number;
}

/** The text field that lies over the cell being edited, and the pointing of references into its formula. */
export class CellEditor {
  readonly #grid: GridState;
  readonly #input: HTMLTextAreaElement;
  #textAtOpening = "";
  /** The text is typed in place of the cell's former one: arrow keys complete it, and don't move its caret. */
  isTypedOver = false;

  constructor(grid: GridState) {
    const { signal, elements, model } = grid;
    this.#grid = grid;
    this.#input = elements.editor;
    this.#input.style.lineHeight = `${model.rows.defaultSize - 4}px`;
    this.#input.addEventListener("keydown", (event) => this.#onKeyDown(event), { signal });
    this.#input.addEventListener("blur", () => this.commit(), { signal });
    this.#input.addEventListener("input", () => this.#onInput(), { signal });
    this.#input.addEventListener("pointerdown", () => this.#keepArrowsForCaret(), { signal });
  }

  /** A locked cell opens nothing. */
  open(cell: CellPos, { initial, focusInput = true, caretX }: OpenOptions = {}): void {
    const [grid, input] = [this.#grid, this.#input];
    if (isLockedCell(grid, cell.r, cell.c)) return;
    grid.editing = cell;
    grid.pointed = undefined;
    // Read back from the field, which normalises line breaks.
    input.value = rawText(grid, cell.r, cell.c);
    this.#textAtOpening = input.value;
    this.isTypedOver = initial !== undefined;
    if (initial !== undefined) input.value = initial;
    grid.redraw();
    if (focusInput) {
      input.focus({ preventScroll: true });
      const caret = caretX === undefined ? input.value.length : this.#caretIndexAt(cell, caretX);
      input.setSelectionRange(caret, caret);
    }
    grid.options.onEditInput?.(input.value);
  }

  setValue(value: string): void {
    if (!this.#grid.editing) return;
    this.#input.value = value;
    this.#growRow();
  }

  /** The text that `commit` would write now; undefined if it hasn't changed. */
  typed(): { cell: CellPos; text: string } | undefined {
    const cell = this.#grid.editing;
    const text = closeUnbalancedParens(this.#input.value);
    return cell && text !== this.#textAtOpening ? { cell, text } : undefined;
  }

  commit(moveDir?: MoveDir): void {
    const grid = this.#grid;
    if (!grid.editing) return;
    const typed = this.typed();
    // An edit that ends because the focus went elsewhere doesn't fetch it back.
    this.#close(moveDir !== undefined || document.activeElement === this.#input);
    if (moveDir && grid.selection) moveOn(grid, grid.selection, moveDir);
    if (typed) writeTyped(grid, typed.cell, typed.text);
    else grid.redraw();
  }

  cancel(): void {
    this.#close(true);
    this.#grid.redraw();
  }

  /** Whether a press on a cell puts its reference into the formula. */
  isAtPointPosition(): boolean {
    const { value, selectionStart } = this.#input;
    return this.#grid.editing !== undefined && isFormula(value) && isPointPosition(value, selectionStart);
  }

  /** Writes the reference to these cells at the caret, in place of one that ends there. */
  point(anchor: CellPos, active: CellPos): void {
    const input = this.#input;
    const { r0, c0, r1, c1 } = rectBetween(anchor, active);
    const reference = samePos(anchor, active) ? toA1(r0, c0) : `${toA1(r0, c0)}:${toA1(r1, c1)}`;
    const start = refAtCaret(input.value, input.selectionStart)?.start ?? input.selectionStart;
    input.setRangeText(reference, start, input.selectionStart, "end");
    if (input.selectionStart === input.value.length) input.scrollLeft = input.scrollWidth;
    this.#grid.pointed = { anchor, active };
    this.#onInput();
    this.#grid.redraw();
  }

  #close(focusesGrid: boolean): void {
    this.#grid.editing = undefined;
    this.#grid.pointed = undefined;
    this.#input.value = "";
    if (focusesGrid) this.#grid.elements.host.focus({ preventScroll: true });
  }

  #onKeyDown(event: KeyboardEvent): void {
    if (event.isComposing || !this.#handleKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  #handleKey({ key, shiftKey, altKey, metaKey, ctrlKey }: KeyboardEvent): boolean {
    const input = this.#input;
    const arrow = ARROW_STEPS[key];
    const step = shiftKey ? -1 : 1;
    if (arrow) {
      const isPlain = !(shiftKey || altKey || metaKey || ctrlKey);
      return this.#pointByKey(arrow, shiftKey) || (isPlain && this.#leaveByKey(arrow));
    }
    if (key === "Enter" && (altKey || metaKey || ctrlKey)) {
      input.setRangeText("\n", input.selectionStart, input.selectionEnd, "end");
      this.#onInput();
    } else if (key === "Enter") this.commit({ dr: step, dc: 0 });
    else if (key === "Tab") this.commit({ dr: 0, dc: step });
    else if (key === "Escape") this.cancel();
    else if (key === "F2") this.#keepArrowsForCaret();
    else return false;
    return true;
  }

  #keepArrowsForCaret(): void {
    this.isTypedOver = false;
  }

  /** After a reference was chosen by pointing, arrow keys continue to move it until the edit ends. */
  #pointByKey({ dr, dc }: MoveDir, extendsRange: boolean): boolean {
    const { editing, pointed, model } = this.#grid;
    const isPointing = pointed ? isFormula(this.#input.value) : this.isAtPointPosition();
    if (!editing || !isPointing) return false;
    const base = pointed?.active ?? editing;
    const next = clampPos({ r: base.r + dr, c: base.c + dc }, model);
    this.point(extendsRange ? (pointed?.anchor ?? base) : next, next);
    return true;
  }

  /**
   * What was typed in place of a cell's text is complete with an arrow key that leads to another cell. In other texts,
   * those of several lines, and once the caret was put elsewhere, arrows move the caret.
   */
  #leaveByKey({ dr, dc }: MoveDir): boolean {
    const { editing, model } = this.#grid;
    const { value, selectionStart } = this.#input;
    if (!editing || isFormula(value)) return false;
    const isAtEdge = samePos(editing, clampPos({ r: editing.r + dr, c: editing.c + dc }, model));
    if (isAtEdge || selectionStart < value.length || value.includes("\n")) this.#keepArrowsForCaret();
    if (!this.isTypedOver) return false;
    this.#grid.movedTo = undefined;
    this.commit({ dr, dc });
    // A row of Tabs begins anew where the arrow leads.
    this.#grid.firstCol = this.#grid.selection?.anchor.c ?? 0;
    return true;
  }

  #onInput(): void {
    this.#growRow();
    this.#grid.options.onEditInput?.(this.#input.value);
  }

  #growRow(): void {
    const grid = this.#grid;
    if (grid.editing && growRowForCell(grid, grid.editing.r, this.#input.value)) grid.redraw();
  }

  /** The gap between letters that is closest to an x of the host. */
  #caretIndexAt(cell: CellPos, x: number): number {
    const { value } = this.#input;
    const rect = cellScreenRect(this.#grid.geometry(), cell);
    const context = new OffscreenCanvas(1, 1).getContext("2d");
    if (!rect || !context) return value.length;
    const style = getComputedStyle(this.#input);
    context.font = `${style.fontWeight} ${style.fontSize} ${style.fontFamily}`;
    context.letterSpacing = style.letterSpacing;
    const offset = x - rect.x - Number.parseFloat(style.paddingLeft) - this.#input.clientLeft;
    let previousWidth = 0;
    for (let index = 0; index < value.length; index++) {
      const { width } = context.measureText(value.slice(0, index + 1));
      if (offset <= (previousWidth + width) / 2) return index;
      previousWidth = width;
    }
    return value.length;
  }
}
