// Rectangle arithmetic of the slide canvas, in points of the slide. Rotation plays no part in it.
import type { Point, Rect } from "../../base/rect";
import { type ResizeHandle, resizeRect } from "../../base/resizeRect";
import { boundingBox } from "../../deck/components/geometry";
import { type Frame, SLIDE_HEIGHT, SLIDE_MARGINS, SLIDE_WIDTH } from "../../deck/model/schemas";
import type { StudioTool } from "../viewState";

/** A line that something snapped to: vertical for "x", horizontal for "y". */
export interface Guide {
  axis: "x" | "y";
  at: number;
}

export type AlignOp = "left" | "center" | "right" | "top" | "middle" | "bottom" | "dist-h" | "dist-v";

const MIN_BOX_WIDTH = 24;
const MIN_BOX_HEIGHT = 16;

/** Rounds to one decimal, as all numbers that the canvas writes into a deck. */
export function roundTenth(value: number): number {
  return Math.round(value * 10) / 10;
}

export const rectOfFrame = ({ x, y, w, h }: Frame): Rect => ({ x, y, width: w, height: h });

export const frameOfRect = ({ x, y, width, height }: Rect): Frame => ({ x, y, w: width, h: height });

/** Boxes that only touch don't overlap. */
export function boxesOverlap(a: Frame, b: Frame): boolean {
  return a.x < b.x + b.w && a.x + a.w > b.x && a.y < b.y + b.h && a.y + a.h > b.y;
}

/** The box between two opposite corners, in whatever order they come. */
export function boxBetween(a: { x: number; y: number }, b: { x: number; y: number }): Frame {
  return { x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), w: Math.abs(a.x - b.x), h: Math.abs(a.y - b.y) };
}

/** The new place of a box when the frame around it and its neighbours is changed. */
export function mapBoxInFrame(box: Frame, from: Frame, to: Frame): Frame {
  const scaleX = from.w === 0 ? 1 : to.w / from.w;
  const scaleY = from.h === 0 ? 1 : to.h / from.h;
  return {
    x: to.x + (box.x - from.x) * scaleX,
    y: to.y + (box.y - from.y) * scaleY,
    w: Math.max(1, box.w * scaleX),
    h: Math.max(1, box.h * scaleY),
  };
}

/** The slide's edges, margins and centre, then the edges and centres of the other boxes. */
function snapLines(others: readonly Frame[]): { xs: number[]; ys: number[] } {
  const { left, right, top, bottom } = SLIDE_MARGINS;
  return {
    xs: [
      ...[0, left, SLIDE_WIDTH / 2, SLIDE_WIDTH - right, SLIDE_WIDTH],
      ...others.flatMap(({ x, w }) => [x, x + w / 2, x + w]),
    ],
    ys: [
      ...[0, top, SLIDE_HEIGHT / 2, SLIDE_HEIGHT - bottom, SLIDE_HEIGHT],
      ...others.flatMap(({ y, h }) => [y, y + h / 2, y + h]),
    ],
  };
}

/** The shortest way from one of the values to a line; of equal ones the first. */
export function nearestSnap(
  values: readonly number[],
  lines: readonly number[],
  tolerance: number,
): { delta: number; at: number } | undefined {
  let best: { delta: number; at: number } | undefined;
  for (const value of values) {
    for (const at of lines) {
      const delta = at - value;
      if (Math.abs(delta) > tolerance || (best && Math.abs(delta) >= Math.abs(best.delta))) continue;
      best = { delta, at };
    }
  }
  return best;
}

/** The additional distance on each axis by which a moved box snaps to a line. */
export function snapMove(
  { x, y, w, h }: Frame,
  others: readonly Frame[],
  tolerance: number,
): { dx: number; dy: number; guides: Guide[] } {
  const { xs, ys } = snapLines(others);
  const snapX = nearestSnap([x, x + w / 2, x + w], xs, tolerance);
  const snapY = nearestSnap([y, y + h / 2, y + h], ys, tolerance);
  const guides: Guide[] = [];
  if (snapX) guides.push({ axis: "x", at: snapX.at });
  if (snapY) guides.push({ axis: "y", at: snapY.at });
  return { dx: snapX?.delta ?? 0, dy: snapY?.delta ?? 0, guides };
}

/** The box with the edges that the handle moves brought to lines nearby. */
export function snapResize(
  box: Frame,
  handle: ResizeHandle,
  others: readonly Frame[],
  tolerance: number,
): { box: Frame; guides: Guide[] } {
  const { xs, ys } = snapLines(others);
  let { x, y, w, h } = box;
  const guides: Guide[] = [];
  const snap = (axis: Guide["axis"], value: number): number => {
    const hit = nearestSnap([value], axis === "x" ? xs : ys, tolerance);
    if (hit) guides.push({ axis, at: hit.at });
    return hit?.delta ?? 0;
  };
  if (handle.includes("e")) w += snap("x", x + w);
  if (handle.includes("w")) {
    const delta = snap("x", x);
    x += delta;
    w -= delta;
  }
  if (handle.includes("s")) h += snap("y", y + h);
  if (handle.includes("n")) {
    const delta = snap("y", y);
    y += delta;
    h -= delta;
  }
  return { box: { x, y, w, h }, guides };
}

/** `resizeRect` for a box of the slide. */
export function resizeBox(
  box: Frame,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  keepsAspect: boolean,
  minWidth = MIN_BOX_WIDTH,
  minHeight = MIN_BOX_HEIGHT,
): Frame {
  const min = { width: minWidth, height: minHeight };
  return frameOfRect(resizeRect(rectOfFrame(box), handle, { x: dx, y: dy }, keepsAspect, min));
}

/** One box lines up with the slide, several with the box around them all. */
export function alignBoxes(boxes: readonly Frame[], op: AlignOp): Frame[] {
  if (boxes.length === 0) return [];
  const frame = boxes.length === 1 ? { x: 0, y: 0, w: SLIDE_WIDTH, h: SLIDE_HEIGHT } : boundingBox(boxes);
  switch (op) {
    case "left":
      return boxes.map((box) => ({ ...box, x: frame.x }));
    case "center":
      return boxes.map((box) => ({ ...box, x: frame.x + (frame.w - box.w) / 2 }));
    case "right":
      return boxes.map((box) => ({ ...box, x: frame.x + frame.w - box.w }));
    case "top":
      return boxes.map((box) => ({ ...box, y: frame.y }));
    case "middle":
      return boxes.map((box) => ({ ...box, y: frame.y + (frame.h - box.h) / 2 }));
    case "bottom":
      return boxes.map((box) => ({ ...box, y: frame.y + frame.h - box.h }));
    case "dist-h":
      return distribute(boxes, frame, "x", "w");
    case "dist-v":
      return distribute(boxes, frame, "y", "h");
  }
}

/** Equal gaps between the boxes; the outermost stay. */
function distribute(boxes: readonly Frame[], frame: Frame, start: "x" | "y", size: "w" | "h"): Frame[] {
  const copies = boxes.map((box) => ({ ...box }));
  if (copies.length < 3) return copies;
  const filled = copies.reduce((sum, box) => sum + box[size], 0);
  const gap = (frame[size] - filled) / (copies.length - 1);
  let at = frame[start];
  for (const box of [...copies].sort((a, b) => a[start] - b[start])) {
    box[start] = at;
    at += box[size] + gap;
  }
  return copies;
}

/** The box that a tool draws between two points: a level line at the height of the press, or with Shift a square. */
export function constrainDrawBox(start: Point, current: Point, tool: StudioTool, isSquare: boolean): Frame {
  const box = boxBetween(start, current);
  if (tool === "line") return { x: box.x, y: start.y - 1, w: box.w, h: 2 };
  if (!isSquare) return box;
  const side = Math.max(box.w, box.h);
  return {
    x: current.x < start.x ? start.x - side : start.x,
    y: current.y < start.y ? start.y - side : start.y,
    w: side,
    h: side,
  };
}
