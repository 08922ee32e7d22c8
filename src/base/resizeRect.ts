// Resizing a box by one of its eight handles.
import type { Point, Rect, Size } from "./rect";

/** A handle moves the edges whose letters it has. */
export const RESIZE_HANDLES = ["nw", "n", "ne", "e", "se", "s", "sw", "w"] as const;
export type ResizeHandle = (typeof RESIZE_HANDLES)[number];

/**
 * A handle dragged past the opposite edge stops at the smallest size; it never turns the box over. A box that is
 * smaller already, such as a thin rule, keeps its size until it is made larger. Only corners keep the aspect.
 */
export function resizeRect(
  start: Rect,
  handle: ResizeHandle,
  delta: Point,
  keepsAspect: boolean,
  min: Size,
): Rect {
  const leastWidth = Math.min(min.width, start.width);
  const leastHeight = Math.min(min.height, start.height);
  let { width, height } = draggedSize(start, handle, delta);
  if (keepsAspect && handle.length === 2) {
    const ratio = start.width / start.height;
    // The larger relative change wins, also of a box that gets smaller.
    if (Math.abs(width / start.width - 1) < Math.abs(height / start.height - 1)) width = height * ratio;
    width = Math.max(width, leastWidth, leastHeight * ratio);
    height = width / ratio;
  } else {
    width = Math.max(width, leastWidth);
    height = Math.max(height, leastHeight);
  }
  return withSize(start, handle, { width, height });
}

/** The size that a handle's move asks for, without any limit. */
export const draggedSize = ({ width, height }: Size, handle: ResizeHandle, { x, y }: Point): Size => ({
  width: width + (handle.includes("w") ? -x : handle.includes("e") ? x : 0),
  height: height + (handle.includes("n") ? -y : handle.includes("s") ? y : 0),
});

/** The box at another size, with the side or corner opposite the handle in place. */
export const withSize = (start: Rect, handle: ResizeHandle, { width, height }: Size): Rect => ({
  x: handle.includes("w") ? start.x + start.width - width : start.x,
  y: handle.includes("n") ? start.y + start.height - height : start.y,
  width,
  height,
});

/**
 * Resizes a box that is drawn turned about its centre. `resize` gets the pointer's `delta` along the box's own
 * axes; the sides that it leaves alone stay where they are on screen.
 */
export function resizeTurnedRect(
  start: Rect,
  degrees: number,
  delta: Point,
  resize: (ownDelta: Point) => Rect,
): Rect {
  return keepTurnedPlace(start, resize(turnVector(delta, -degrees)), degrees);
}

/**
 * A turned box that changes from `before` to `after` gets another centre to turn about, which would shift all that
 * is in it on screen. Returns `after`, moved so that nothing shifts.
 */
export function keepTurnedPlace(before: Rect, after: Rect, degrees: number): Rect {
  const centreMove = {
    x: after.x + after.width / 2 - (before.x + before.width / 2),
    y: after.y + after.height / 2 - (before.y + before.height / 2),
  };
  const turned = turnVector(centreMove, degrees);
  return { ...after, x: after.x + (turned.x - centreMove.x), y: after.y + (turned.y - centreMove.y) };
}

/** Clockwise on screen. */
export function turnVector({ x, y }: Point, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}
