// The properties of a single element from which chrome is recognised.

import { collapseSpaces } from "../../base/words";
import { frameArea } from "../../deck/components/geometry";
import { type Frame, SLIDE_HEIGHT, SLIDE_WIDTH, type SlideElement } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";

/** Positions and sizes that differ by no more points than this are the same. */
export const PLACE_TOLERANCE = 3;
/** Top of the footer band. */
export const FOOTER_TOP = 0.85 * SLIDE_HEIGHT;

/** Equal for elements of the same look. Those without one are never chrome. */
export function chromeSignature(element: SlideElement): string | undefined {
  switch (element.kind) {
    case "shape": {
      const { shape, fill, stroke, strokeWidth, dash = "", path = "", rotation = 0 } = element;
      return ["s", shape, fill, stroke, strokeWidth, dash, path.length, rotation].join("|");
    }
    case "text": {
      const { fontSize = 0, color = "", fontWeight = 400, align = "" } = element.style;
      return ["t", Math.round(fontSize), color, fontWeight, align].join("|");
    }
    case "image":
      return `i|${pictureKey(element.src)}`;
    case "icon":
      return `c|${element.iconId}|${element.color}`;
    case "placeholder":
      return element.layer === "master" ? `p|${element.intent}|${element.label}` : undefined;
    default:
      return undefined;
  }
}

/** Stands for a picture's source, which may be megabytes long. */
export function pictureKey(src: string): string {
  return `${src.length}:${src.slice(0, 80)}:${src.slice(-60)}`;
}

/** A text's size doesn't count, since it follows the words; nor does a footer's height on the slide. */
export function isSamePlace(a: SlideElement, b: SlideElement): boolean {
  const agree = (side: keyof Frame) => Math.abs(a[side] - b[side]) <= PLACE_TOLERANCE;
  if (!agree("x")) return false;
  if (a.kind === "text") return agree("y") || Math.min(a.y, b.y) >= FOOTER_TOP;
  return agree("y") && agree("w") && agree("h");
}

export function isFullSlide(frame: Frame): boolean {
  return frameArea(frame) >= 0.85 * SLIDE_WIDTH * SLIDE_HEIGHT;
}

export function isLogoSized({ w, h }: Frame): boolean {
  return w <= 220 && h <= 90;
}

export function isTextBearing(element: SlideElement): boolean {
  return element.kind === "text" || plainText(element) !== "";
}

export function isTitleText(element: SlideElement): boolean {
  return element.kind === "text" && element.role === "title";
}

/** The element's words on one line. */
export function plainText(element: SlideElement): string {
  return collapseSpaces(elementPlainText(element));
}

export function fontSizeOf(element: SlideElement): number {
  if (element.kind === "text") return element.style.fontSize ?? 12;
  return (element.kind === "shape" ? element.textStyle?.fontSize : undefined) ?? 12;
}
