import { type Frame, SLIDE_HEIGHT, SLIDE_WIDTH, type SlideElement } from "../model/schemas";

export const SLIDE_AREA = SLIDE_WIDTH * SLIDE_HEIGHT;

const SAME_ROW = 6;

/** The smallest frame around all the others. */
export function boundingBox(frames: readonly Frame[]): Frame {
  const x = Math.min(...frames.map((frame) => frame.x));
  const y = Math.min(...frames.map((frame) => frame.y));
  return {
    x,
    y,
    w: Math.max(...frames.map((frame) => frame.x + frame.w)) - x,
    h: Math.max(...frames.map((frame) => frame.y + frame.h)) - y,
  };
}

export function center({ x, y, w, h }: Frame): { x: number; y: number } {
  return { x: x + w / 2, y: y + h / 2 };
}

/** A thin line that separates or joins things, drawn as a line or as a flat rectangle. */
export function isHairline(element: SlideElement): boolean {
  return (
    element.kind === "shape" &&
    (element.shape === "line" || element.shape === "rect") &&
    Math.min(element.w, element.h) <= 2.5
  );
}

/** Row by row, from left to right; a few points of difference don't make another row. */
export function inReadingOrder<T extends Frame>(elements: readonly T[]): T[] {
  const rows: T[][] = [];
  for (const element of [...elements].sort((a, b) => a.y - b.y)) {
    const row = rows.at(-1);
    if (row && element.y - row[0].y <= SAME_ROW) row.push(element);
    else rows.push([element]);
  }
  return rows.flatMap((row) => row.sort((a, b) => a.x - b.x));
}

/** `share` of the larger one is tolerated, and `floor` points in any case. */
export function isNear(a: number, b: number, share: number, floor: number): boolean {
  return Math.abs(a - b) <= Math.max(floor, share * Math.max(Math.abs(a), Math.abs(b)));
}

export function frameOf({ x, y, w, h }: Frame): Frame {
  return { x, y, w, h };
}

export function frameArea({ w, h }: Frame): number {
  return w * h;
}

/** The area that two frames have in common. */
export function sharedArea(a: Frame, b: Frame): number {
  const w = Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x);
  const h = Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y);
  return w > 0 && h > 0 ? w * h : 0;
}

/** Intersection over union: 1 for equal frames, 0 for frames that don't meet. */
export function frameOverlap(a: Frame, b: Frame): number {
  const shared = sharedArea(a, b);
  return shared > 0 ? shared / (frameArea(a) + frameArea(b) - shared) : 0;
}

/** Whether more than a point of a frame can be seen. Presentations often park things beside their slides. */
export function isOnSlide({ x, y, w, h }: Frame): boolean {
  return x + w > 1 && y + h > 1 && x < SLIDE_WIDTH - 1 && y < SLIDE_HEIGHT - 1;
}

/** Compares strictly by top edge, then by left edge. */
export function byTopThenLeft(a: Frame, b: Frame): number {
  return a.y - b.y || a.x - b.x;
}

/** Rounds a frame to whole points. */
export function roundedFrame({ x, y, w, h }: Frame): Frame {
  return { x: Math.round(x), y: Math.round(y), w: Math.round(w), h: Math.round(h) };
}
