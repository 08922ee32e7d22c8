import { clamp } from "../../base/clamp";
import type { CellPos, CellRect, GridSelection, SelectionMode } from "../gridTypes";
import { cellCount, type DataBounds } from "../model/cellStore";

export interface SheetSize {
  readonly maxRows: number;
  readonly maxCols: number;
}

/** Whole rows or columns: the first one and their number. */
export interface LineSpan {
  at: number;
  count: number;
}

/** No operation writes or copies more empty cells than this. */
const MAX_UNBOUNDED_CELLS = 100_000;

export const A1: CellPos = { r: 0, c: 0 };

export const selectionAt = (cell: CellPos, mode: SelectionMode = "cells"): GridSelection => ({
  anchor: cell,
  active: cell,
  mode,
});

export const samePos = (a: CellPos, b: CellPos | undefined): boolean => a.r === b?.r && a.c === b.c;

export const clampPos = ({ r, c }: CellPos, { maxRows, maxCols }: SheetSize): CellPos => ({
  r: clamp(r, 0, maxRows - 1),
  c: clamp(c, 0, maxCols - 1),
});

export const rectBetween = (a: CellPos, b: CellPos): CellRect => ({
  r0: Math.min(a.r, b.r),
  c0: Math.min(a.c, b.c),
  r1: Math.max(a.r, b.r),
  c1: Math.max(a.c, b.c),
});

export function rectOf({ anchor, active, mode }: GridSelection, { maxRows, maxCols }: SheetSize): CellRect {
  const rect = rectBetween(anchor, active);
  if (mode === "rows") return { ...rect, c0: 0, c1: Math.max(0, maxCols - 1) };
  return mode === "cols" ? { ...rect, r0: 0, r1: Math.max(0, maxRows - 1) } : rect;
}

/** One cell, a step away from the anchor. */
export function move({ anchor }: GridSelection, dr: number, dc: number, size: SheetSize): GridSelection {
  return selectionAt(clampPos({ r: anchor.r + dr, c: anchor.c + dc }, size));
}

export function extend(selection: GridSelection, dr: number, dc: number, size: SheetSize): GridSelection {
  const { r, c } = selection.active;
  return { ...selection, active: clampPos({ r: r + dr, c: c + dc }, size) };
}

export const fullRowsOf = ({ r0, r1 }: CellRect): LineSpan => ({ at: r0, count: r1 - r0 + 1 });
export const fullColsOf = ({ c0, c1 }: CellRect): LineSpan => ({ at: c0, count: c1 - c0 + 1 });

/** The target of Cmd+arrow: the end of the block of filled cells, else the next block, else the data's edge. */
export function edgeJump(
  from: CellPos,
  dr: number,
  dc: number,
  isEmpty: (r: number, c: number) => boolean,
  { rows, cols }: DataBounds,
): CellPos {
  const clampToBounds = (cell: CellPos) => clampPos(cell, { maxRows: rows, maxCols: cols });
  const inBounds = (cell: CellPos) => samePos(cell, clampToBounds(cell));
  const after = ({ r, c }: CellPos) => ({ r: r + dr, c: c + dc });
  let cell = after(from);
  if (!inBounds(cell)) return clampToBounds(cell);
  const crossesGap = isEmpty(cell.r, cell.c);
  for (let next = after(cell); inBounds(next); next = after(cell)) {
    if (isEmpty(next.r, next.c) !== crossesGap) return crossesGap ? next : cell;
    cell = next;
  }
  return cell;
}

/** The part of a selection that copying, pasting over and inserting reach: whole rows and columns end with the data. */
export function boundedRect({ mode }: GridSelection, rect: CellRect, data: DataBounds): CellRect {
  const { r1, c1 } = endAtData(rect, data);
  const lines = { ...rect, ...(mode === "rows" && { c1 }), ...(mode === "cols" && { r1 }) };
  return boundIfVast(lines, data);
}

export const boundIfVast = (rect: CellRect, data: DataBounds): CellRect =>
  cellCount(rect) > MAX_UNBOUNDED_CELLS ? endAtData(rect, data) : rect;

const endAtData = ({ r0, c0, r1, c1 }: CellRect, { rows, cols }: DataBounds): CellRect => ({
  r0,
  c0,
  r1: clamp(rows - 1, r0, r1),
  c1: clamp(cols - 1, c0, c1),
});
