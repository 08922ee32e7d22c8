import type { GridSelection, MoveDir } from "../gridTypes";
import { ARROW_STEPS, type CellEditor } from "./cellEditor";
import {
  boundedSelection,
  clearSelectionContents,
  deleteLines,
  ensureActiveVisible,
  insertLines,
  moveOn,
  rawText,
  selectedRect,
  selectForTyping,
} from "./edits";
import type { GridState } from "./gridState";
import { A1, edgeJump, extend, fullColsOf, fullRowsOf, move, selectionAt } from "./selection";

/** The keys of the grid while no edit is open. */
export function listenToKeys(grid: GridState, editor: CellEditor): void {
  grid.elements.host.addEventListener(
    "keydown",
    (event) => {
      if (grid.editing || !grid.selection) return;
      if (handleKey(grid, editor, grid.selection, event)) event.preventDefault();
    },
    { signal: grid.signal },
  );
}

/** Returns false for a key that is left to the page. */
function handleKey(
  grid: GridState,
  editor: CellEditor,
  selection: GridSelection,
  event: KeyboardEvent,
): boolean {
  const { key, code, shiftKey, ctrlKey, metaKey } = event;
  const { model } = grid;
  // Windows reports AltGr, which types "€" and "@", as Ctrl with Alt.
  const isCommand = (metaKey || ctrlKey) && !event.getModifierState("AltGraph");
  const arrow = ARROW_STEPS[key];
  const select = (next: GridSelection) => {
    grid.selection = next;
    grid.redraw();
  };

  if (key === "Escape" && grid.clipMark) {
    grid.clipMark = undefined;
    grid.redraw();
  } else if (isCommand && key.toLowerCase() === "z") {
    if (shiftKey ? model.redo() : model.undo()) grid.changed();
  } else if (isCommand && key.toLowerCase() === "a") {
    select({ anchor: A1, active: { r: model.maxRows - 1, c: model.maxCols - 1 }, mode: "rows" });
  } else if (code === "Space" && !metaKey && shiftKey !== ctrlKey) {
    select({ ...selection, mode: shiftKey ? "rows" : "cols" });
  } else if (arrow) {
    grid.selection = (isCommand ? jumped : stepped)(grid, selection, arrow, shiftKey);
    ensureActiveVisible(grid);
    grid.redraw();
  } else if (key === "Tab" && (selection === grid.movedTo || selection === grid.pressed)) {
    moveOn(grid, selection, { dr: 0, dc: shiftKey ? -1 : 1 });
    grid.redraw();
  } else if (key === "Enter" && !isCommand && editor.isTypedOver && selection === grid.movedTo) {
    moveOn(grid, selection, { dr: shiftKey ? -1 : 1, dc: 0 });
    grid.redraw();
  } else if (isCommand && ["+", "=", "-", "_"].includes(key)) {
    changeLines(grid, selection, key === "+" || key === "=");
  } else if (key === "Delete" || key === "Backspace") {
    clearSelectionContents(grid);
  } else if (key === "F2" || (!isCommand && (key === "Enter" || [...key].length === 1))) {
    const { active } = selectForTyping(grid);
    ensureActiveVisible(grid);
    editor.open(active, { initial: key === "F2" || key === "Enter" ? undefined : key });
  } else {
    return false;
  }
  return true;
}

function stepped({ model }: GridState, selection: GridSelection, { dr, dc }: MoveDir, extendsRange: boolean) {
  return (extendsRange ? extend : move)(selection, dr, dc, model);
}

function jumped(grid: GridState, selection: GridSelection, { dr, dc }: MoveDir, extendsRange: boolean) {
  const isEmpty = (r: number, c: number) => rawText(grid, r, c) === "";
  const active = edgeJump(selection.active, dr, dc, isEmpty, grid.model.dataBounds());
  return extendsRange ? { ...selection, active } : selectionAt(active);
}

function changeLines(grid: GridState, { mode }: GridSelection, inserts: boolean): void {
  if (mode === "cells") return;
  const spanOf = mode === "rows" ? fullRowsOf : fullColsOf;
  if (inserts) insertLines(grid, mode, spanOf(boundedSelection(grid)));
  else deleteLines(grid, mode, spanOf(selectedRect(grid)));
}
