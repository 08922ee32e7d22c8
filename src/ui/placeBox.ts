import type { Rect } from "../base/rect";

/** Gives a positioned element its place and size, in pixels. */
export function placeBox({ style }: HTMLElement, { x, y, width, height }: Rect): void {
  Object.assign(style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
}
