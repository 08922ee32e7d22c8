// Changes of the content that keys, menus, the editor and the clipboard share.
import type { CellPos, CellRect, GridSelection, LineKind, MoveDir } from "../gridTypes";
import type { EditedSheet, GridState } from "./gridState";
import { A1, boundedRect, type LineSpan, move, rectOf, selectionAt } from "./selection";

export const rawText = ({ model }: EditedSheet, r: number, c: number): string =>
  model.getCell(r, c)?.raw ?? "";

export const isLockedCell = ({ model, options }: EditedSheet, r: number, c: number): boolean =>
  model.getCell(r, c)?.locked === true || options.isLocked?.(r, c) === true;

export const selectedRect = ({ selection = selectionAt(A1), model }: EditedSheet): CellRect =>
  rectOf(selection, model);

/** The selection as far as it is worth walking. */
export const boundedSelection = (grid: EditedSheet): CellRect =>
  boundedRect(grid.selection ?? selectionAt(A1), selectedRect(grid), grid.model.dataBounds());

/** Locked cells are skipped. */
export function writeCell(grid: EditedSheet, r: number, c: number, raw: string): void {
  if (raw !== rawText(grid, r, c) && !isLockedCell(grid, r, c)) grid.model.setRaw(r, c, raw);
}

/** The text to write for what was typed into a cell. */
export const adaptedText = (grid: EditedSheet, cell: CellPos, typed: string): string =>
  grid.options.adaptTyped?.(cell, typed, rawText(grid, cell.r, cell.c)) ?? typed;

/** Writes what was typed into a cell. */
export function writeTyped(grid: EditedSheet, cell: CellPos, text: string): void {
  grid.model.setRaw(cell.r, cell.c, adaptedText(grid, cell, text));
  growRowForCell(grid, cell.r, text);
  grid.changed();
}

/** Makes room for the lines of a text; rows never shrink. Returns whether the row grew. */
export function growRowForCell({ model: { rows } }: EditedSheet, r: number, text: string): boolean {
  if (!text.includes("\n")) return false;
  const needed = text.split("\n").length * rows.defaultSize;
  const grows = rows.size(r) < needed;
  if (grows) rows.setSize(r, needed);
  return grows;
}

export function growAllRows(grid: EditedSheet): void {
  for (const { r, cell } of grid.model.storedCells()) growRowForCell(grid, r, cell.raw);
}

export function clearSelectionContents(grid: EditedSheet): void {
  grid.model.batch(() => {
    for (const { r, c } of grid.model.storedCells(selectedRect(grid))) writeCell(grid, r, c, "");
  });
  grid.changed();
}

export function insertLines(grid: EditedSheet, kind: LineKind, { at, count }: LineSpan): void {
  grid.model.insertLines(kind, at, count);
  moveClipMark(grid, kind, at, count);
  grid.changed();
}

export function deleteLines(grid: EditedSheet, kind: LineKind, { at, count }: LineSpan): void {
  const { model, options } = grid;
  model.batch(() => {
    for (const { r, c, text } of options.textsToKeep?.(kind, at, count) ?? []) writeCell(grid, r, c, text);
    model.deleteLines(kind, at, count);
  });
  moveClipMark(grid, kind, at + count, -count);
  grid.changed();
}

/** The marquee stays around its cells when all of them move, so that a cut still empties them. */
function moveClipMark(grid: EditedSheet, kind: LineKind, firstMoved: number, by: number): void {
  const { clipMark: mark } = grid;
  if (!mark) return;
  const { r0, c0, r1, c1 } = mark.rect;
  if ((kind === "rows" ? r0 : c0) < firstMoved) return;
  const rect = kind === "rows" ? { r0: r0 + by, c0, r1: r1 + by, c1 } : { r0, c0: c0 + by, r1, c1: c1 + by };
  grid.clipMark = { ...mark, rect };
}

export function transposeSheet(grid: EditedSheet): void {
  grid.model.transpose(grid.options.reservedLine?.());
  growAllRows(grid);
  grid.changed();
}

/** Swaps rows and columns as `SheetModel.flip` does. */
export function flipGrid(grid: EditedSheet, onFlip: () => void): void {
  grid.model.flip(onFlip);
  growAllRows(grid);
  grid.changed();
}

/** Typing goes into the first of whole rows or columns: after Cmd+A, the active cell is the last of the sheet. */
export function selectForTyping(grid: GridState): GridSelection {
  const selection = grid.selection ?? selectionAt(A1);
  grid.selection = selection.mode === "cells" ? selection : selectionAt(selection.anchor);
  return grid.selection;
}

/** Goes on to the next cell, as from an edit. The next row begins where the last one did. */
export function moveOn(grid: GridState, selection: GridSelection, { dr, dc }: MoveDir): void {
  const { c } = selection.anchor;
  if (selection !== grid.movedTo || c < grid.firstCol) grid.firstCol = c;
  const reserved = grid.options.reservedLine?.();
  const passes = dc !== 0 && reserved?.kind === "cols" && reserved.at === c + dc;
  grid.selection = move(selection, dr, passes ? 2 * dc : dc || grid.firstCol - c, grid.model);
  grid.movedTo = grid.selection;
  ensureActiveVisible(grid);
}

export function ensureActiveVisible(grid: GridState): void {
  if (!grid.selection) return;
  const { x, y } = grid.geometry();
  const { r, c } = grid.selection.active;
  grid.elements.scroll.scrollBy(x.scrollNeeded(c), y.scrollNeeded(r));
}
