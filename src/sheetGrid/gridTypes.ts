// The datasheet. `grid/` is a spreadsheet that knows nothing of charts, `model/` its content and `formulas/` their
// results; `chartTable/` turns a chart's table into cells and back. This file has the types they share.

/** Rows of cell texts. Rows may differ in length; an empty text is an empty cell. */
export type GridData = string[][];

/** The texts of a sheet, and the keys of its rows and columns, which are valid until it gets other data. */
export interface GridContent {
  data: GridData;
  rows: readonly number[];
  cols: readonly number[];
}

export interface CellStyle {
  /** Any CSS colour. */
  bg?: string;
  color?: string;
  fontWeight?: string;
  /** The labels of a split corner header, shown while the cell is empty. */
  diagonal?: readonly [lower: string, upper: string];
}

/** Row and column, from 0. */
export interface CellPos {
  readonly r: number;
  readonly c: number;
}

/** Inclusive, with `r0 <= r1` and `c0 <= c1`. */
export interface CellRect {
  readonly r0: number;
  readonly c0: number;
  readonly r1: number;
  readonly c1: number;
}

export interface CellText extends CellPos {
  readonly text: string;
}

/** Which lines of a sheet an operation is about. */
export type LineKind = "rows" | "cols";

/** One line that belongs to the sheet and not to the data in it. */
export interface ReservedLine {
  readonly kind: LineKind;
  readonly at: number;
}

export type SelectionMode = "cells" | "rows" | "cols";

export interface GridSelection {
  /** The fixed end. */
  readonly anchor: CellPos;
  /** The moving end, and the cell that is edited. */
  readonly active: CellPos;
  readonly mode: SelectionMode;
}

export interface ActiveCellInfo {
  /** Such as "B2". */
  address: string;
  /** As typed: a formula, not its result. */
  raw: string;
  locked: boolean;
}

export interface MoveDir {
  readonly dr: number;
  readonly dc: number;
}

export interface SheetGridOptions {
  maxRows?: number;
  maxCols?: number;
  defaultRowHeight?: number;
  defaultColWidth?: number;
  data?: GridData;
  frozenRows?: number;
  frozenCols?: number;
  /** Receives the context menu, for a grid inside a layer that lies above the page's menus. */
  menuHost?: Element;
  /** Asked each time the cell is drawn; the cell's own style lies over it. */
  getCellStyle?(r: number, c: number): CellStyle | undefined;
  isLocked?(r: number, c: number): boolean;
  /** After each change that the user makes to the content, and after resizing a row or column. */
  onChange?(): void;
  /** The text of the in-cell editor, when it opens and as the user changes it there. */
  onEditInput?(value: string): void;
  /** After every redraw while no edit is open. */
  onActiveCellChange?(info: ActiveCellInfo): void;
  /** Returns true when the host has handled the press. */
  onCellPress?(r: number, c: number): boolean;
  /** Stays where it is, and empty, when the sheet is transposed. Whoever types a row passes over such a column. */
  reservedLine?(): ReservedLine | undefined;
  /** The texts to write for a pasted block, from the same cell on. Cells without one stay as they are. */
  adaptPaste?(block: GridData, at: CellPos): (string | undefined)[][];
  /** The text to write for one that was typed over another. */
  adaptTyped?(cell: CellPos, text: string, before: string): string;
  /**
   * Texts to keep when these lines are deleted: they move to the cells returned, whose positions count before the
   * deletion.
   */
  textsToKeep?(kind: LineKind, at: number, count: number): CellText[];
}

export interface ReadOptions {
  /** Longer runs of empty rows or columns are shortened to this many, so that a stray cell far out costs nothing. */
  maxGap?: number;
}

export interface SheetGridHandle {
  /** The displayed texts: results, not formulas. */
  getData(options?: ReadOptions): GridData;
  getContent(options?: ReadOptions): GridContent;
  /** The content with the cell that is being typed, which stays open; nothing while there is none. */
  getTypedContent(options?: ReadOptions): GridContent | undefined;
  /** Replaces every cell and the undo history, without calling `onChange`. */
  setData(data: GridData): void;
  /** `range` is a cell or two corners: "B2", "B2:D5". */
  setStyle(range: string, style: CellStyle): void;
  setLocked(range: string, locked: boolean): void;
  setFrozen(rows: number, cols: number): void;
  /** Swaps rows and columns. `onFlip` is called each time that this is done, undone or redone. */
  flip(onFlip: () => void): void;
  setColWidth(c: number, widthPx: number): void;
  setRowHeight(r: number, heightPx: number): void;
  getSelection(): { rect: CellRect; mode: SelectionMode } | undefined;
  selectCell(r: number, c: number): void;
  /** Opens the editor on the active cell and leaves the focus where it is. */
  beginEdit(): void;
  setEditValue(value: string): void;
  commitEdit(moveDir?: MoveDir): void;
  cancelEdit(): void;
  /** Takes back the last change, for a host that refuses it. Doesn't call `onChange`. */
  revertChange(): void;
  destroy(): void;
}
