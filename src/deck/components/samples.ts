// Elements for tests of components.
import type { IconElement, ShapeElement, TextElement } from "../model/schemas";

/**
 * `more` is spread last, so it overrides any default, even the id or frame: `{ strokeWidth: 0 }`
 * replaces the 1.
 */
export function shape(
  id: string,
  x: number,
  y: number,
  w: number,
  h: number,
  more: Partial<ShapeElement> = {},
): ShapeElement {
  return {
    id,
    kind: "shape",
    shape: "rect",
    x,
    y,
    w,
    h,
    fill: "#ffffff",
    stroke: "#000000",
    strokeWidth: 1,
    ...more,
  };
}

export function text(
  id: string,
  x: number,
  y: number,
  w: number,
  h: number,
  words: string,
  more: Partial<TextElement> = {},
): TextElement {
  // A `style` in `more` replaces the empty one whole; the two aren't merged.
  return { id, kind: "text", role: "body", x, y, w, h, text: words, style: {}, ...more };
}

/**
 * `side` serves as both width and height, so the frame is square.
 */
export function icon(id: string, x: number, y: number, side: number, color: string): IconElement {
  return { id, kind: "icon", x, y, w: side, h: side, iconId: "tb:check", color };
}
