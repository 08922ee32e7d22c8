import type { Frame, SlideElement } from "../model/schemas";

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

/** Line by line, from left to right; a few points of difference don't make another line. */
export function inReadingOrder<T extends Frame>(elements: readonly T[]): T[] {
  return [...elements].sort((a, b) => (Math.abs(a.y - b.y) > 6 ? a.y - b.y : a.x - b.x));
}

/** `share` of the larger one is tolerated, and `floor` points in any case. */
export function isNear(a: number, b: number, share: number, floor: number): boolean {
  return Math.abs(a - b) <= Math.max(floor, share * Math.max(Math.abs(a), Math.abs(b)));
}
