// The sides of a plot while one of its eight handles is dragged.

import type { Point, Rect } from "../../base/rect";
import { draggedSize, type ResizeHandle, withSize } from "../../base/resizeRect";
import type { PlotRect } from "../../chart/layout/renderModel";

export const plotBox = ({ left, top, right, bottom }: PlotRect): Rect => ({
  x: left,
  y: top,
  width: Math.max(0, right - left),
  height: Math.max(0, bottom - top),
});

/** Moves the sides that the handle names, up to `minSize` from their opposites. */
export function resizePlotRect(start: Rect, handle: ResizeHandle, delta: Point, minSize: number): Rect {
  const { width, height } = draggedSize(start, handle, delta);
  return withSize(start, handle, {
    width: movesSideways(handle) ? Math.max(minSize, width) : width,
    height: movesUpOrDown(handle) ? Math.max(minSize, height) : height,
  });
}

/** For doughnuts: a square with the length of the dragged side or, at a corner, of the longer one. */
export function squarePlotRect(start: Rect, { width, height }: Rect, handle: ResizeHandle): Rect {
  const side = Math.max(movesSideways(handle) ? width : 0, movesUpOrDown(handle) ? height : 0);
  return withSize(start, handle, { width: side, height: side });
}

export const movesSideways = (handle: ResizeHandle) => handle !== "n" && handle !== "s";

export const movesUpOrDown = (handle: ResizeHandle) => handle !== "e" && handle !== "w";
