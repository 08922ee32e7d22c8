import type { Point } from "../../base/rect";
import { trackDrag } from "../../ui/trackDrag";
import type { CellPos, LineKind, SelectionMode } from "../gridTypes";
import type { CellEditor } from "./cellEditor";
import { isLockedCell } from "./edits";
import { dragFillHandle } from "./fill";
import { type AxisView, cellAt, classify, type GridRegion, MIN_COL_WIDTH, MIN_ROW_HEIGHT } from "./geometry";
import { hostPoint } from "./gridElements";
import type { GridState } from "./gridState";
import { A1, samePos, selectionAt } from "./selection";

const DOUBLE_CLICK_MS = 400;
const AUTOSCROLL_STEP_PX = 16;

export const MODE_OF_REGION: Readonly<Record<Exclude<GridRegion, "corner">, SelectionMode>> = {
  colHeader: "cols",
  rowHeader: "rows",
  cell: "cells",
};

export function listenToPresses(grid: GridState, editor: CellEditor): void {
  const { elements, signal } = grid;
  let lastPress: { cell: CellPos; time: number } | undefined;

  const isDoublePress = (cell: CellPos, time: number) => {
    const isDouble = lastPress && samePos(cell, lastPress.cell) && time - lastPress.time < DOUBLE_CLICK_MS;
    lastPress = isDouble ? undefined : { cell, time };
    return isDouble;
  };

  const pressSheet = (press: PointerEvent) => {
    const point = hostPoint(elements, press);
    const region = classify(point);
    if (!region || region === "corner") return;
    press.preventDefault();
    const cell = cellAt(grid.geometry(), point);
    if (region === "cell" && editor.isAtPointPosition()) return dragReference(grid, editor, press, cell);

    elements.host.focus({ preventScroll: true });
    if (region !== "cell") lastPress = undefined;
    else if (grid.options.onCellPress?.(cell.r, cell.c)) return;
    else if (isDoublePress(cell, press.timeStamp) && !isLockedCell(grid, cell.r, cell.c)) {
      grid.selection = selectionAt(cell);
      return editor.open(cell, { caretX: point.x });
    }
    const anchor = press.shiftKey ? (grid.selection?.anchor ?? A1) : cell;
    grid.selection = { anchor, active: cell, mode: MODE_OF_REGION[region] };
    grid.pressed = grid.selection;
    grid.redraw();
    dragSelection(grid, press);
  };

  elements.host.addEventListener(
    "pointerdown",
    (press) => {
      const { target } = press;
      if (!(target instanceof HTMLElement) || target === elements.editor) return;
      if (target.dataset.line) {
        const kind = target.matches(".pv-sheetgrid-col-resizer") ? "cols" : "rows";
        dragLineSize(grid, press, kind, Number(target.dataset.line));
      } else if (press.button === 0 && target === elements.fillHandle) {
        dragFillHandle(grid, press);
      } else if (target === elements.scroll && isOnScrollBar(target, press)) {
        // The bar still scrolls, but the focus stays: a formula can point at cells that are out of view.
        if (grid.editing) press.preventDefault();
      } else if (press.button === 0) {
        pressSheet(press);
      }
    },
    { signal },
  );
}

const isOnScrollBar = (scroll: HTMLElement, { offsetX, offsetY }: PointerEvent) =>
  offsetX >= scroll.clientWidth || offsetY >= scroll.clientHeight;

function dragReference(grid: GridState, editor: CellEditor, press: PointerEvent, anchor: CellPos): void {
  editor.point(anchor, anchor);
  trackDrag(press, {
    everyMove: true,
    signal: grid.signal,
    onMove: (event) => editor.point(anchor, cellAt(grid.geometry(), hostPoint(grid.elements, event))),
    onEnd: () => grid.elements.editor.focus({ preventScroll: true }),
  });
}

/** Beyond the scrolling pane, the pointer scrolls it and the selection follows. */
function dragSelection(grid: GridState, press: PointerEvent): void {
  let pointer: Point;
  let frame = 0;

  const applyDragPosition = () => {
    if (!grid.selection) return;
    const { active, mode } = grid.selection;
    const { r, c } = cellAt(grid.geometry(), pointer);
    const next = { r: mode === "cols" ? active.r : r, c: mode === "rows" ? active.c : c };
    if (samePos(next, active)) return;
    grid.selection = { ...grid.selection, active: next };
    grid.redraw();
  };
  const autoScroll = () => {
    const { x, y } = grid.geometry();
    const { anchor = A1, mode } = grid.selection ?? {};
    const dx = mode === "rows" ? 0 : autoScrollStep(x, pointer.x, anchor.c);
    const dy = mode === "cols" ? 0 : autoScrollStep(y, pointer.y, anchor.r);
    frame = dx || dy ? requestAnimationFrame(autoScroll) : 0;
    grid.elements.scroll.scrollBy(dx, dy);
    applyDragPosition();
  };
  trackDrag(press, {
    everyMove: true,
    signal: grid.signal,
    onMove(event) {
      pointer = hostPoint(grid.elements, event);
      applyDragPosition();
      frame ||= requestAnimationFrame(autoScroll);
    },
    onEnd: () => cancelAnimationFrame(frame),
  });
}

/** A drag that began in frozen lines and runs along them doesn't scroll the pane back. */
function autoScrollStep(axis: AxisView, px: number, anchor: number): number {
  if (px > axis.paneEnd) return AUTOSCROLL_STEP_PX;
  return px < axis.visibleFrom(anchor) ? -AUTOSCROLL_STEP_PX : 0;
}

function dragLineSize(grid: GridState, press: PointerEvent, kind: LineKind, line: number): void {
  press.preventDefault();
  const sizes = grid.model[kind];
  const startSize = sizes.size(line);
  const resize = (size: number) => {
    sizes.setSize(line, size);
    grid.redraw();
  };
  document.body.style.cursor = kind === "cols" ? "col-resize" : "row-resize";
  trackDrag(press, {
    everyMove: true,
    thresholdPx: 0,
    signal: grid.signal,
    onMove: (_, { x, y }) =>
      resize(
        Math.round(
          kind === "cols" ? Math.max(MIN_COL_WIDTH, startSize + x) : Math.max(MIN_ROW_HEIGHT, startSize + y),
        ),
      ),
    onEnd({ cancelled }) {
      document.body.style.cursor = "";
      if (cancelled) resize(startSize);
      else grid.options.onChange?.();
    },
  });
}
