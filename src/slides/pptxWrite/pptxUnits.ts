// The units and names that all parts of the PowerPoint writer use: the slide's points (72 to the inch), the package
// builder's inches, and the file's own units.

import { colorText, parseColor } from "../../base/color";
import { escapeXml } from "../../base/escapeXml";
import type { SlideElement } from "../../deck/model/schemas";
import { isWebFont } from "../fonts/fontNames";
import { EMU_PER_POINT } from "../geometry/ooxmlXml";

export interface PptxColor {
  /** Six upper-case digits. */
  color: string;
  /** In percent; absent for an opaque colour. */
  transparency?: number;
}

export interface PptxFrame {
  x: number;
  y: number;
  w: number;
  h: number;
  rotate?: number;
}

export function pointsToInches(points: number): number {
  return points / 72;
}

export function pointsToEmu(points: number): number {
  return Math.round(points * EMU_PER_POINT);
}

/** An element's position in inches. */
export function pptxFrame({ x, y, w, h, rotation }: Omit<SlideElement, "kind">): PptxFrame {
  const [left, top, width, height] = [x, y, w, h].map(pointsToInches);
  const frame = { x: left, y: top, w: width, h: height };
  // The file turns clockwise from 0 to 360.
  const rotate = rotation ? ((rotation % 360) + 360) % 360 : 0;
  return rotate ? { ...frame, rotate } : frame;
}

/** Undefined for what draws nothing or can't be read: the property it would feed is left out. */
export function toPptxColor(text: string | undefined): PptxColor | undefined {
  const rgba = text ? parseColor(text) : null;
  if (!rgba || rgba.alpha <= 0) return undefined;
  const color = colorText({ ...rgba, alpha: 1 }).slice(1);
  const transparency = Math.round((1 - rgba.alpha) * 100);
  return transparency > 0 ? { color, transparency } : { color };
}

/** A colour in the file's XML; a fully transparent one keeps its hue, for gradients that fade out. */
export function colorXml(text: string): string {
  const rgba = parseColor(text) ?? { red: 0, green: 0, blue: 0, alpha: 1 };
  const color = colorText({ ...rgba, alpha: 1 }).slice(1);
  if (rgba.alpha >= 1) return `<a:srgbClr val="${color}"/>`;
  return `<a:srgbClr val="${color}"><a:alpha val="${Math.round(rgba.alpha * 100) * 1000}"/></a:srgbClr>`;
}

const SERIF_FONT_PATTERN =
  /^(?:playfair display|merriweather|lora|pt serif|source serif|noto serif|libre baskerville|crimson|eb garamond|cormorant|dm serif)/i;

/**
 * The family to write into a file. Computers with PowerPoint lack web fonts: a usual one stands for them, so that
 * PowerPoint doesn't look for a substitute of its own. Any other family is the company's, or came with a file.
 */
export function exportFont(family: string): string {
  const name = family.trim();
  if (/\b(?:mono|code)\b/i.test(name)) return "Courier New";
  if (SERIF_FONT_PATTERN.test(name)) return "Georgia";
  return isWebFont(name) ? "Arial" : name;
}

/** The same for an attribute: the package builder writes names of fonts as they are. */
export function exportTypeface(family: string): string {
  return escapeXml(exportFont(family));
}
