// The spreadsheet widget. Its features (keys, presses, the cell editor, fill, clipboard, menus) share one
// `GridState`: they change it and ask for a redraw, which draws the cells near the visible area and no others.
import { samePlain } from "../../base/plainCopy";
import { everyCell } from "../formulas/evaluate";
import { parseRange, toA1 } from "../formulas/references";
import type { GridData, SheetGridHandle, SheetGridOptions } from "../gridTypes";
import { SheetModel } from "../model/sheetModel";
import { CellEditor } from "./cellEditor";
import { listenToClipboard } from "./clipboard";
import { createGridPainter } from "./drawGrid";
import {
  adaptedText,
  ensureActiveVisible,
  flipGrid,
  growAllRows,
  isLockedCell,
  rawText,
  selectedRect,
  selectForTyping,
} from "./edits";
import {
  AxisView,
  HEADER_HEIGHT,
  MIN_COL_WIDTH,
  MIN_ROW_HEIGHT,
  OVERSCAN,
  ROW_HEADER_WIDTH,
} from "./geometry";
import { buildGridElements } from "./gridElements";
import type { GridState } from "./gridState";
import { listenToKeys } from "./keys";
import { mountGridMenu } from "./menus";
import { listenToPresses } from "./presses";
import { A1, samePos, selectionAt } from "./selection";
import { injectSheetGridStyles } from "./sheetGridStyles";

/** The caller gives the host its size. */
export function createSheetGrid(host: HTMLElement, options: SheetGridOptions = {}): SheetGridHandle {
  injectSheetGridStyles();
  const lifetime = new AbortController();
  const grid = createGridState(host, options, lifetime.signal);
  const { model } = grid;
  const editor = new CellEditor(grid);
  listenToPresses(grid, editor);
  listenToKeys(grid, editor);
  listenToClipboard(grid);
  mountGridMenu(grid);
  listenToHost(grid);

  const setData = (data: GridData) => {
    model.setData(data);
    model.recalcFormulas();
    growAllRows(grid);
    grid.redraw();
  };
  const changeRange = (text: string, change: (r: number, c: number) => void) => {
    const [from, to = from] = text.split(":");
    const range = parseRange(`${from}:${to}`);
    for (const { row, col } of range ? everyCell(range) : []) change(row, col);
    grid.redraw();
  };
  setData(options.data ?? []);

  return {
    getData: (readOptions) => model.getData(readOptions),
    getContent: (readOptions) => model.getContent(readOptions),
    getTypedContent(readOptions) {
      const typed = editor.typed();
      return typed && model.contentWith(typed.cell, adaptedText(grid, typed.cell, typed.text), readOptions);
    },
    setData,
    setStyle: (range, style) => changeRange(range, (r, c) => model.setCellStyle(r, c, style)),
    setLocked: (range, locked) => changeRange(range, (r, c) => model.setLocked(r, c, locked)),
    setFrozen(rows, cols) {
      const frozen = frozenCounts(rows, cols);
      if (samePlain(frozen, grid.frozen)) return;
      grid.frozen = frozen;
      grid.redraw();
    },
    flip: (onFlip) => flipGrid(grid, onFlip),
    setColWidth(c, widthPx) {
      model.cols.setSize(c, Math.max(MIN_COL_WIDTH, widthPx));
      grid.redraw();
    },
    setRowHeight(r, heightPx) {
      model.rows.setSize(r, Math.max(MIN_ROW_HEIGHT, heightPx));
      grid.redraw();
    },
    getSelection: () => grid.selection && { rect: selectedRect(grid), mode: grid.selection.mode },
    selectCell(r, c) {
      grid.selection = selectionAt({ r, c });
      ensureActiveVisible(grid);
      grid.redraw();
    },
    beginEdit() {
      const { active } = selectForTyping(grid);
      if (samePos(active, grid.editing)) return;
      editor.commit();
      editor.open(active, { focusInput: false });
    },
    setEditValue: (value) => editor.setValue(value),
    commitEdit: (moveDir) => editor.commit(moveDir),
    cancelEdit: () => editor.cancel(),
    revertChange() {
      model.undo();
      model.recalcFormulas();
      grid.redraw();
    },
    destroy() {
      lifetime.abort();
      host.replaceChildren();
      host.classList.remove("pv-sheetgrid");
    },
  };
}

function createGridState(host: HTMLElement, options: SheetGridOptions, signal: AbortSignal): GridState {
  const { maxRows = 1_048_576, maxCols = 16_384, defaultRowHeight = 26, defaultColWidth = 100 } = options;
  const model = new SheetModel({ maxRows, maxCols, defaultRowHeight, defaultColWidth });
  const elements = buildGridElements(host);
  const paint = createGridPainter(elements);
  const { scroll } = elements;

  const grid: GridState = {
    options,
    model,
    elements,
    signal,
    frozen: frozenCounts(options.frozenRows ?? 0, options.frozenCols ?? 0),
    overscan: OVERSCAN,
    firstCol: 0,
    geometry: () => ({
      x: new AxisView({
        sizes: model.cols,
        count: maxCols,
        frozen: grid.frozen.cols,
        headerPx: ROW_HEADER_WIDTH,
        scrollPx: scroll.scrollLeft,
        hostPx: host.clientWidth - (scroll.offsetWidth - scroll.clientWidth),
        overscan: grid.overscan,
      }),
      y: new AxisView({
        sizes: model.rows,
        count: maxRows,
        frozen: grid.frozen.rows,
        headerPx: HEADER_HEIGHT,
        scrollPx: scroll.scrollTop,
        hostPx: host.clientHeight - (scroll.offsetHeight - scroll.clientHeight),
        overscan: grid.overscan,
      }),
    }),
    redraw() {
      if (signal.aborted) return;
      paint(grid);
      if (grid.editing) return;
      const { r, c } = grid.selection?.active ?? A1;
      const info = { address: toA1(r, c), raw: rawText(grid, r, c), locked: isLockedCell(grid, r, c) };
      options.onActiveCellChange?.(info);
    },
    changed() {
      model.recalcFormulas();
      options.onChange?.();
      grid.redraw();
    },
  };
  return grid;
}

/** Focus, scrolling and the host's size. */
function listenToHost(grid: GridState): void {
  const { signal, redraw } = grid;
  const { host, scroll } = grid.elements;
  const takeFocus = () => {
    grid.selection ??= selectionAt(A1);
    redraw();
  };
  const scrollFromOutside = (event: WheelEvent) => {
    if (event.composedPath().includes(scroll)) return;
    event.preventDefault();
    scroll.scrollBy(event.deltaX, event.deltaY);
  };
  host.addEventListener("focus", takeFocus, { signal });
  host.addEventListener("wheel", scrollFromOutside, { signal, passive: false });
  // A press on a scroll bar would leave the focus on the scroll layer.
  scroll.addEventListener("focus", () => host.focus({ preventScroll: true }), { signal });
  followScroll(grid);
  const observer = new ResizeObserver(redraw);
  observer.observe(host);
  signal.addEventListener("abort", () => observer.disconnect());
}

const REST_MS = 80;

/** After a jump every cell is a new one: those that can't be seen yet are drawn when the scrolling rests. */
function followScroll(grid: GridState): void {
  const { scroll } = grid.elements;
  let [left, top] = [0, 0];
  let restTimer: number | undefined;
  const draw = (overscan: number) => {
    grid.overscan = overscan;
    grid.redraw();
  };
  // The browser sends one scroll event per frame, just before it paints.
  scroll.addEventListener(
    "scroll",
    () => {
      const [x, y] = [Math.abs(scroll.scrollLeft - left), Math.abs(scroll.scrollTop - top)];
      [left, top] = [scroll.scrollLeft, scroll.scrollTop];
      clearTimeout(restTimer);
      const isJump = x > scroll.clientWidth || y > scroll.clientHeight;
      draw(isJump ? 0 : OVERSCAN);
      if (isJump) restTimer = window.setTimeout(() => draw(OVERSCAN), REST_MS);
    },
    { signal: grid.signal },
  );
  grid.signal.addEventListener("abort", () => clearTimeout(restTimer));
}

const frozenCounts = (rows: number, cols: number) => ({
  rows: Math.max(0, Math.floor(rows)),
  cols: Math.max(0, Math.floor(cols)),
});
