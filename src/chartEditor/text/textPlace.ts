// Texts of a chart are typed where they are drawn: an HTML field takes the font, the place and the turn of the drawn
// text, which is hidden meanwhile. `captionEdits` does this for plain texts and `labelEdits` for labels with tokens.

import type { Point } from "../../base/rect";
import { DEFAULT_FONT_FAMILY } from "../../chart/textDefaults";

export type TextAlign = "left" | "center" | "right";

/** The edge of a text that stays where it is while lines are added. */
export type AnchorEdge = "top" | "middle" | "bottom";

export interface TextLook {
  /** In chart units. */
  fontSize: number;
  color: string;
  align?: TextAlign;
  fontWeight?: string | number;
  fontFamily?: string;
  background?: string;
}

/** A block of lines on the page. Its lengths are chart units, measured along the text. */
export interface TextPlace {
  /** The client point of the block's top, on the edge to which it is aligned. */
  origin: Point;
  /** Clockwise, in radians. */
  angle: number;
  /** Pixels for one chart unit. */
  scale: number;
  width: number;
  lineHeight: number;
  lineCount: number;
}

const SHARES: Record<TextAlign | AnchorEdge, number> = {
  left: 0,
  top: 0,
  center: 0.5,
  middle: 0.5,
  right: 1,
  bottom: 1,
};

/** The part of a text's width that lies before its aligned edge. */
export const alignShare = (align: TextAlign = "left") => SHARES[align];

/** The `font` shorthand of CSS and canvas, at the size on screen. */
export function screenFont({ fontSize, fontWeight, fontFamily }: TextLook, { scale }: TextPlace): string {
  return `${fontWeight ?? "normal"} ${fontSize * scale}px ${fontFamily ?? DEFAULT_FONT_FAMILY}`;
}

/** Lays a fixed field over the text. Its offsets are shares of its own size, so it grows away from both edges by itself. */
export function placeField(field: HTMLElement, look: TextLook, place: TextPlace, edge: AnchorEdge) {
  const { origin, angle, scale, lineHeight, lineCount } = place;
  const edgeOffsetPx = SHARES[edge] * lineCount * lineHeight * scale + baselineShiftPx(look, place);
  const along = `${-100 * alignShare(look.align)}%`;
  const across = `calc(${edgeOffsetPx}px - ${100 * SHARES[edge]}%)`;
  Object.assign(field.style, {
    left: "0",
    top: "0",
    transformOrigin: "0 0",
    transform: `translate(${origin.x}px, ${origin.y}px) rotate(${angle}rad) translate(${along}, ${across})`,
    font: screenFont(look, place),
    lineHeight: `${lineHeight * scale}px`,
    minHeight: `${lineHeight * scale}px`,
    letterSpacing: "normal",
    textAlign: look.align ?? "left",
    color: look.color,
    backgroundColor: look.background ?? "",
  });
}

/** Browsers round ascent, descent and leading to whole pixels, which would put a field's text up to a pixel off. */
function baselineShiftPx(look: TextLook, place: TextPlace): number {
  const lineHeightPx = place.lineHeight * place.scale;
  const drawn = measureIn(screenFont(look, { ...place, scale: 1 }), "");
  const typed = measureIn(screenFont(look, place), "");
  if (!drawn || !typed) return 0;
  const drawnBaseline =
    (lineHeightPx + (drawn.fontBoundingBoxAscent - drawn.fontBoundingBoxDescent) * place.scale) / 2;
  const leading = lineHeightPx - typed.fontBoundingBoxAscent - typed.fontBoundingBoxDescent;
  return drawnBaseline - Math.floor(leading / 2) - typed.fontBoundingBoxAscent;
}

let measuring: CanvasRenderingContext2D | null | undefined;

/** None where the page has no canvas. */
export function measureIn(font: string, text: string): TextMetrics | undefined {
  measuring ??= document.createElement("canvas").getContext("2d");
  if (measuring) measuring.font = font;
  return measuring?.measureText(text);
}

/** How far a client point lies from the origin in the direction of reading, in pixels. */
export function distanceAlong({ origin, angle }: TextPlace, { x, y }: Point): number {
  return (x - origin.x) * Math.cos(angle) + (y - origin.y) * Math.sin(angle);
}
