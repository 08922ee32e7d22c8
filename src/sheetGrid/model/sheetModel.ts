// The content of a spreadsheet without its drawing: cells, sizes of rows and columns, and undo. Every change goes
// through `SheetModel`, which records how to take it back.

import { followLines } from "../formulas/references";
import type {
  CellPos,
  CellRect,
  CellStyle,
  GridContent,
  GridData,
  LineKind,
  ReadOptions,
  ReservedLine,
} from "../gridTypes";
import { CellStore, type DataBounds, displayedText, type PlacedCell, type SheetCell } from "./cellStore";
import { ChangeHistory } from "./changeHistory";
import { LineKeys } from "./lineKeys";
import { recalculate } from "./recalculate";
import { SizeAxis } from "./sizeAxis";

export interface SheetModelOptions {
  maxRows: number;
  maxCols: number;
  defaultRowHeight: number;
  defaultColWidth: number;
}

/**
 * The texts of a sheet with their undo history, and the sizes of its rows and columns, which have none.
 * It never recalculates by itself.
 */
export class SheetModel {
  readonly maxRows: number;
  readonly maxCols: number;
  readonly rows: SizeAxis;
  readonly cols: SizeAxis;
  readonly #cells = new CellStore();
  #keys = { rows: new LineKeys(), cols: new LineKeys() };
  #history = new ChangeHistory();

  constructor({ maxRows, maxCols, defaultRowHeight, defaultColWidth }: SheetModelOptions) {
    this.maxRows = maxRows;
    this.maxCols = maxCols;
    this.rows = new SizeAxis(defaultRowHeight);
    this.cols = new SizeAxis(defaultColWidth);
  }

  getCell(r: number, c: number): Readonly<SheetCell> | undefined {
    return this.#cells.get(r, c);
  }

  /** The stored cells, of the whole sheet unless a rectangle is given. */
  storedCells(rect?: CellRect): PlacedCell[] {
    return rect ? this.#cells.within(rect) : this.#cells.all();
  }

  setRaw(r: number, c: number, raw: string): void {
    this.#applyCellChange(r, c, { raw, computed: undefined });
  }

  setCellStyle(r: number, c: number, style: CellStyle | undefined): void {
    this.#applyCellChange(r, c, { style });
  }

  setLocked(r: number, c: number, locked: boolean): void {
    this.#applyCellChange(r, c, { locked });
  }

  /** The changes made by `change` are one undo step. */
  batch(change: () => void): void {
    const history = this.#history;
    history.beginBatch();
    try {
      change();
    } finally {
      history.endBatch();
    }
  }

  /** Returns false when there was nothing to undo. */
  undo(): boolean {
    return this.#history.undo();
  }

  redo(): boolean {
    return this.#history.redo();
  }

  dataBounds(): DataBounds {
    return this.#cells.bounds();
  }

  /** The displayed texts, as a rectangle from A1 to the last row and column in use. */
  getData(options?: ReadOptions): GridData {
    return this.getContent(options).data;
  }

  /** The displayed texts with the keys of their lines. */
  getContent({ maxGap = Number.POSITIVE_INFINITY }: ReadOptions = {}): GridContent {
    const cells = this.#cells.all();
    const rows = closeGaps(new Set(cells.map(({ r }) => r)), maxGap);
    const cols = closeGaps(new Set(cells.map(({ c }) => c)), maxGap);
    const data = rows.lines.map(() => new Array<string>(cols.lines.length).fill(""));
    for (const { r, c, cell } of cells) data[rows.places[r]][cols.places[c]] = displayedText(cell);
    return {
      data,
      rows: rows.lines.map((line) => this.#keys.rows.at(line)),
      cols: cols.lines.map((line) => this.#keys.cols.at(line)),
    };
  }

  /** The result of `getContent` if this text were in the cell. */
  contentWith({ r, c }: CellPos, raw: string, options?: ReadOptions): GridContent {
    const before = this.#cells.get(r, c);
    const replace = (cell: SheetCell | undefined) => {
      this.#cells.set(r, c, cell);
      this.recalcFormulas();
    };
    replace({ ...before, raw, computed: undefined });
    const content = this.getContent(options);
    replace(before);
    return content;
  }

  /** Replaces the content and forgets the history. Sizes stay. */
  setData(data: GridData): void {
    this.#cells.replaceAll(
      data.flatMap((row, r) => row.flatMap((raw, c) => (raw ? { r, c, cell: { raw } } : []))),
    );
    this.#history = new ChangeHistory();
    this.#keys = { rows: new LineKeys(), cols: new LineKeys() };
  }

  /**
   * Formulas become their results, as their references would point at the wrong cells. Styles and locks stay put, and
   * so does the reserved line, which is emptied.
   */
  transpose(reserved?: ReservedLine): void {
    const filled = this.#cells.all().filter(({ cell }) => cell.raw !== "");
    const without = (kind: LineKind, line: number) =>
      line - (reserved?.kind === kind && line > reserved.at ? 1 : 0);
    const withLine = (kind: LineKind, line: number) =>
      line + (reserved?.kind === kind && line >= reserved.at ? 1 : 0);
    this.batch(() => {
      for (const { r, c } of filled) this.setRaw(r, c, "");
      for (const { r, c, cell } of filled) {
        if ((reserved?.kind === "rows" ? r : c) === reserved?.at) continue;
        this.setRaw(
          withLine("rows", without("cols", c)),
          withLine("cols", without("rows", r)),
          displayedText(cell),
        );
      }
    });
  }

  /** Swaps rows and columns, with their keys. `onFlip` is called, too, each time that this is done, undone or redone. */
  flip(onFlip: () => void): void {
    const flip = () => {
      this.#keys = { rows: this.#keys.cols, cols: this.#keys.rows };
      onFlip();
    };
    flip();
    this.batch(() => {
      this.#history.pushChange({ redo: flip, undo: flip });
      this.transpose();
    });
  }

  recalcFormulas(): void {
    recalculate(this.#cells);
  }

  /** Inserts no more lines than fit without pushing a cell off the sheet. */
  insertLines(kind: LineKind, at: number, wanted: number): void {
    const used = this.dataBounds()[kind];
    const count = Math.min(wanted, (kind === "rows" ? this.maxRows : this.maxCols) - Math.max(used, at));
    if (count <= 0) return;
    const keys = this.#keys[kind].create(count);
    const redo = () => this.#rawInsert(kind, at, count, keys);
    redo();
    this.batch(() => {
      this.#history.pushChange({ redo, undo: () => this.#rawDelete(kind, at, count) });
      this.#moveReferences(kind, at, count);
    });
  }

  deleteLines(kind: LineKind, at: number, count: number): void {
    const redo = () => this.#rawDelete(kind, at, count);
    const { cells, sizes, keys } = redo();
    const undo = () => {
      this.#rawInsert(kind, at, count, keys);
      for (const { index, size } of sizes) this[kind].setSize(index, size);
      for (const { r, c, cell } of cells) this.#cells.set(r, c, cell);
    };
    this.batch(() => {
      this.#history.pushChange({ redo, undo });
      this.#moveReferences(kind, at, -count);
    });
  }

  #moveReferences(kind: LineKind, at: number, count: number): void {
    for (const { r, c, cell } of this.#cells.all()) {
      const raw = followLines(cell.raw, kind === "rows" ? "row" : "col", at, count);
      if (raw !== cell.raw) this.setRaw(r, c, raw);
    }
  }

  /** Cells are replaced, never changed in place, so the history can keep them as they are. */
  #applyCellChange(r: number, c: number, change: Partial<SheetCell>): void {
    const before = this.#cells.get(r, c);
    const cell = { raw: "", ...before, ...change };
    const after = cell.raw !== "" || cell.style || cell.locked ? cell : undefined;
    const redo = () => this.#cells.set(r, c, after);
    redo();
    this.#history.pushChange({ redo, undo: () => this.#cells.set(r, c, before) });
  }

  #rawInsert(kind: LineKind, at: number, count: number, keys: readonly number[]): void {
    this.#cells.replaceAll(shifted(this.#cells.all(), kind, at, count));
    this[kind].shiftInsert(at, count);
    this.#keys[kind].insert(at, keys);
  }

  /** Returns what it removed. */
  #rawDelete(kind: LineKind, at: number, count: number) {
    const isDoomed = (cell: PlacedCell) => lineOf(cell, kind) >= at && lineOf(cell, kind) < at + count;
    const cells = this.#cells.all();
    const kept = cells.filter((cell) => !isDoomed(cell));
    this.#cells.replaceAll(shifted(kept, kind, at, -count));
    return {
      cells: cells.filter(isDoomed),
      sizes: this[kind].shiftDelete(at, count),
      keys: this.#keys[kind].remove(at, count),
    };
  }
}

const lineOf = ({ r, c }: PlacedCell, kind: LineKind) => (kind === "rows" ? r : c);

function shifted(cells: readonly PlacedCell[], kind: LineKind, from: number, by: number): PlacedCell[] {
  return cells.map((placed) => {
    if (lineOf(placed, kind) < from) return placed;
    return kind === "rows" ? { ...placed, r: placed.r + by } : { ...placed, c: placed.c + by };
  });
}

/** The lines in use, each with no more than `maxGap` empty ones before it, and the place of each among them. */
function closeGaps(used: ReadonlySet<number>, maxGap: number) {
  const places: Record<number, number> = {};
  const lines: number[] = [];
  let previous = -1;
  for (const line of [...used].sort((a, b) => a - b)) {
    for (let gap = Math.max(previous + 1, line - maxGap); gap < line; gap++) lines.push(gap);
    places[line] = lines.length;
    lines.push(line);
    previous = line;
  }
  return { places, lines };
}
