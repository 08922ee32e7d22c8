import { createContextMenu, type MenuEntry } from "../../ui/popups/menu";
import type { CellPos, LineKind, SelectionMode } from "../gridTypes";
import { rectHolds } from "../model/cellStore";
import { markSelection } from "./clipboard";
import {
  boundedSelection,
  clearSelectionContents,
  deleteLines,
  insertLines,
  selectedRect,
  transposeSheet,
} from "./edits";
import { cellAt, classify } from "./geometry";
import { hostPoint } from "./gridElements";
import type { GridState } from "./gridState";
import { MODE_OF_REGION } from "./presses";
import { fullColsOf, fullRowsOf, type LineSpan, selectionAt } from "./selection";

const SEPARATOR: MenuEntry = { kind: "separator" };

const WORDS = {
  rows: { line: "row", before: "above", after: "below" },
  cols: { line: "column", before: "left", after: "right" },
} as const;

/** The context menus of cells and headers. */
export function mountGridMenu(grid: GridState): void {
  const { elements, signal } = grid;
  const menu = createContextMenu({
    returnFocus: elements.host,
    label: "Cell actions",
    className: "pv-sheetgrid-menu",
    host: grid.options.menuHost,
  });
  signal.addEventListener("abort", menu.destroy);
  elements.host.addEventListener(
    "contextmenu",
    (event) => {
      // The Menu key presses no button, and reports the middle of the grid.
      const selected = event.button < 0 && grid.selection;
      const point = hostPoint(elements, event);
      const region = classify(point);
      if (!region || region === "corner") return;
      event.preventDefault();
      elements.host.focus({ preventScroll: true });
      const [cell, mode] = selected
        ? [selected.active, selected.mode]
        : [cellAt(grid.geometry(), point), MODE_OF_REGION[region]];
      if (!isWithinSelection(grid, cell, mode)) {
        grid.selection = selectionAt(cell, mode);
        grid.redraw();
      }
      menu.openAt({ x: event.clientX, y: event.clientY }, [
        ...(mode === "cells" ? cellEntries(grid, cell) : headerEntries(grid, mode)),
        SEPARATOR,
        { label: "Transpose", onSelect: () => transposeSheet(grid) },
      ]);
    },
    { signal },
  );
}

function isWithinSelection(grid: GridState, { r, c }: CellPos, mode: SelectionMode): boolean {
  return (mode === "cells" || mode === grid.selection?.mode) && rectHolds(selectedRect(grid), r, c);
}

function cellEntries(grid: GridState, { r, c }: CellPos): MenuEntry[] {
  const copy = (cut: boolean) =>
    navigator.clipboard
      .writeText(markSelection(grid, cut))
      .catch((error) => console.debug("[datasheet] the clipboard was not written:", error));
  const lineEntries = (kind: LineKind, at: number) => [
    SEPARATOR,
    ...insertEntries(grid, kind, { at, count: 1 }),
    deleteEntry(grid, kind, { at, count: 1 }),
  ];
  return [
    { label: "Cut", onSelect: () => copy(true) },
    { label: "Copy", onSelect: () => copy(false) },
    { label: "Clear contents", onSelect: () => clearSelectionContents(grid) },
    ...lineEntries("rows", r),
    ...lineEntries("cols", c),
  ];
}

function headerEntries(grid: GridState, kind: LineKind): MenuEntry[] {
  const spanOf = kind === "rows" ? fullRowsOf : fullColsOf;
  const span = spanOf(selectedRect(grid));
  return [
    ...insertEntries(grid, kind, spanOf(boundedSelection(grid))),
    SEPARATOR,
    deleteEntry(grid, kind, span),
    { label: `Clear ${linesText(kind, span.count)}`, onSelect: () => clearSelectionContents(grid) },
  ];
}

function insertEntries(grid: GridState, kind: LineKind, { at, count }: LineSpan): MenuEntry[] {
  const entry = (side: string, first: number) => ({
    label: `Insert ${linesText(kind, count)} ${side}`,
    onSelect: () => insertLines(grid, kind, { at: first, count }),
  });
  return [entry(WORDS[kind].before, at), entry(WORDS[kind].after, at + count)];
}

function deleteEntry(grid: GridState, kind: LineKind, span: LineSpan): MenuEntry {
  return { label: `Delete ${linesText(kind, span.count)}`, onSelect: () => deleteLines(grid, kind, span) };
}

const linesText = (kind: LineKind, count: number) =>
  count > 1 ? `${count} ${WORDS[kind].line}s` : WORDS[kind].line;
