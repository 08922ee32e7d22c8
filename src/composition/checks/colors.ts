// Colours as the checks compare them: by how different they look, not by how they are written.

import { maxBy } from "../../base/lists";

/** Channels from 0 to 255. */
export type Rgb = readonly [red: number, green: number, blue: number];

type Lab = readonly [lightness: number, a: number, b: number];

/** Distances are CIE76 ΔE. */
const SAME_COLOR_DISTANCE = 5;
const IN_PALETTE_DISTANCE = 8;
/** The channels of a grey lie at most this far apart. */
const NEUTRAL_SPREAD = 14;

/** Reads hexadecimal and rgb() colours, white and black, without their alpha. Theme tokens and other names don't read. */
export function colorToRgb(text: string): Rgb | undefined {
  const color = text.trim().toLowerCase();
  if (color === "white") return [255, 255, 255];
  if (color === "black") return [0, 0, 0];
  if (/^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/.test(color)) {
    const digits = color.length === 4 ? color.slice(1).replace(/./g, "$&$&") : color.slice(1);
    const channel = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16);
    return [channel(0), channel(2), channel(4)];
  }
  const match = /^rgba?\(\s*(\d+)[\s,]+(\d+)[\s,]+(\d+)(?![\d.%])/.exec(color);
  return match ? [Number(match[1]), Number(match[2]), Number(match[3])] : undefined;
}

export function isSameColor(a: string, b: string): boolean {
  const [first, second] = [colorToRgb(a), colorToRgb(b)];
  if (first && second) return colorDistance(first, second) <= SAME_COLOR_DISTANCE;
  return a.trim().toLowerCase() === b.trim().toLowerCase();
}

/** The palette's nearest colour, as translucent as the given one; undefined for a colour that may stay. */
export function paletteReplacement(color: string, palette: readonly Rgb[]): string | undefined {
  const rgb = colorToRgb(color);
  if (!rgb || Math.max(...rgb) - Math.min(...rgb) <= NEUTRAL_SPREAD) return undefined;
  const nearest = maxBy(palette, (candidate) => -colorDistance(rgb, candidate));
  if (!nearest || colorDistance(rgb, nearest) <= IN_PALETTE_DISTANCE) return undefined;
  const alpha = rgbaAlpha(color) ?? hexAlpha(color) ?? 1;
  if (alpha < 1) return `rgba(${nearest.join(", ")}, ${Number(alpha.toFixed(2))})`;
  return `#${nearest.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
}

/** The fourth number of an rgba() colour. */
export function rgbaAlpha(color: string): number | undefined {
  const match = /^rgba\(\s*\d+[\s,]+\d+[\s,]+\d+[\s,/]+([\d.]+)(%?)/i.exec(color.trim());
  return match ? Number(match[1]) / (match[2] ? 100 : 1) : undefined;
}

/** From 1 to 21, as WCAG 2.0 defines it. */
export function rgbContrast(a: Rgb, b: Rgb): number {
  const [first, second] = [luminance(a) + 0.05, luminance(b) + 0.05];
  return Math.max(first, second) / Math.min(first, second);
}

function hexAlpha(color: string): number | undefined {
  const match = /^#[\da-f]{6}([\da-f]{2})$/i.exec(color.trim());
  return match ? Number.parseInt(match[1], 16) / 255 : undefined;
}

function colorDistance(a: Rgb, b: Rgb): number {
  const [first, second] = [toLab(a), toLab(b)];
  return Math.hypot(first[0] - second[0], first[1] - second[1], first[2] - second[2]);
}

/** Under the D65 white. */
function toLab(rgb: Rgb): Lab {
  const [red, green, blue] = rgb.map(linearChannel);
  const [x, y, z] = [
    (0.4124 * red + 0.3576 * green + 0.1805 * blue) / 0.95047,
    luminance(rgb),
    (0.0193 * red + 0.1192 * green + 0.9505 * blue) / 1.08883,
  ].map((t) => (t > 0.008856 ? Math.cbrt(t) : 7.787 * t + 16 / 116));
  return [116 * y - 16, 500 * (x - y), 200 * (y - z)];
}

function luminance(rgb: Rgb): number {
  const [red, green, blue] = rgb.map(linearChannel);
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function linearChannel(channel: number): number {
  const share = channel / 255;
  return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
}
