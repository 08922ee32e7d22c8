// Colours as the checks compare them: by how different they look, not by how they are written.

import { colorText, rgbOf } from "../../base/color";
import { labDistance, type Rgb } from "../../base/colorMeasures";
import { maxBy } from "../../base/lists";

/** Distances are CIE76 ΔE. */
const SAME_COLOR_DISTANCE = 5;
const IN_PALETTE_DISTANCE = 8;
/** The channels of a grey lie at most this far apart. */
const NEUTRAL_SPREAD = 14;

/** Theme tokens and other names than white and black don't read, nor do decimals. */
const READABLE =
  /^(?:white|black|#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})|rgba?\(\s*\d+[\s,]+\d+[\s,]+\d+(?![\d.%]).*\))$/i;

/** The channels without their alpha. */
export function colorToRgb(text: string): Rgb | undefined {
  return READABLE.test(text.trim()) ? rgbOf(text) : undefined;
}

export function isSameColor(a: string, b: string): boolean {
  const [first, second] = [colorToRgb(a), colorToRgb(b)];
  if (first && second) return labDistance(first, second) <= SAME_COLOR_DISTANCE;
  return a.trim().toLowerCase() === b.trim().toLowerCase();
}

/** The palette's nearest colour, as translucent as the given one; undefined for a colour that may stay. */
export function paletteReplacement(color: string, palette: readonly Rgb[]): string | undefined {
  const rgb = colorToRgb(color);
  if (!rgb || Math.max(...rgb) - Math.min(...rgb) <= NEUTRAL_SPREAD) return undefined;
  const nearest = maxBy(palette, (candidate) => -labDistance(rgb, candidate));
  if (!nearest || labDistance(rgb, nearest) <= IN_PALETTE_DISTANCE) return undefined;
  const alpha = rgbaAlpha(color) ?? hexAlpha(color) ?? 1;
  if (alpha < 1) return `rgba(${nearest.join(", ")}, ${Number(alpha.toFixed(2))})`;
  return opaqueColor(nearest);
}

export function opaqueColor([red, green, blue]: Rgb): string {
  return colorText({ red, green, blue, alpha: 1 }).toLowerCase();
}

/** The fourth number of an rgba() colour. */
export function rgbaAlpha(color: string): number | undefined {
  const match = /^rgba\(\s*\d+[\s,]+\d+[\s,]+\d+[\s,/]+([\d.]+)(%?)/i.exec(color.trim());
  return match ? Number(match[1]) / (match[2] ? 100 : 1) : undefined;
}

function hexAlpha(color: string): number | undefined {
  const match = /^#[\da-f]{6}([\da-f]{2})$/i.exec(color.trim());
  return match ? Number.parseInt(match[1], 16) / 255 : undefined;
}
