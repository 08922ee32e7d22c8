import { hslToRgb, type Rgb, rgbDistance, rgbLuminance } from "./colorMeasures";
import { NAMED_COLOURS } from "./colorNames";

/** An sRGB colour: channels 0..255, opacity 0..1. */
export interface Rgba {
  red: number;
  green: number;
  blue: number;
  alpha: number;
}

const DARK_INK = "#111827";
/** Below this contrast, words can hardly be read. */
export const LEAST_CONTRAST = 3;
/** Words with less contrast can't be seen, whoever chose their colour. */
export const LOST_CONTRAST = 1.5;

/** White or the dark ink, whichever reads better on the fill. */
export function readableTextColor(fill: string): "#fff" | typeof DARK_INK {
  if (!parseColor(fill)) return DARK_INK;
  const luminance = relativeLuminance(fill);
  const onWhiteInk = 1.05 / (luminance + 0.05);
  const onDarkInk = (luminance + 0.05) / (relativeLuminance(DARK_INK) + 0.05);
  return onWhiteInk > onDarkInk ? "#fff" : DARK_INK;
}

/** The first of these inks that can be read on the fill; black or white where none can. */
export function readableInk(fill: string, inks: readonly string[]): string {
  const readable = inks.find((ink) => contrastRatio(ink, fill) >= LEAST_CONTRAST);
  return (
    readable ?? (contrastRatio("#000000", fill) >= contrastRatio("#ffffff", fill) ? "#000000" : "#ffffff")
  );
}

/** The colour the share `t` of the way from a to b. Where one can't be read, the nearer end as it is. */
export function mixColor(a: string, b: string, t: number): string {
  const from = parseColor(a);
  const to = parseColor(b);
  if (t <= 0) return a;
  if (t >= 1) return b;
  if (!from || !to) return t < 0.5 ? a : b;
  const between = (low: number, high: number) => low + (high - low) * t;
  return colorText({
    red: between(from.red, to.red),
    green: between(from.green, to.green),
    blue: between(from.blue, to.blue),
    alpha: between(from.alpha, to.alpha),
  });
}

/** Returns the colour with this opacity, or the text itself when it isn't a colour. */
export function withAlpha(color: string, opacity: number): string {
  const rgba = parseColor(color);
  if (!rgba) return color;
  const [red, green, blue] = [rgba.red, rgba.green, rgba.blue].map(Math.round);
  return `rgba(${red},${green},${blue},${opacity})`;
}

/** 0 (black) to 1 (white), as contrast ratios use it; a translucent colour counts as it looks on white. */
export function relativeLuminance(color: string): number {
  const rgba = parseColor(color);
  if (!rgba) return 0;
  const onWhite = (channel: number) => channel * rgba.alpha + 255 * (1 - rgba.alpha);
  return rgbLuminance([onWhite(rgba.red), onWhite(rgba.green), onWhite(rgba.blue)]);
}

/** Between 1 for the same colour and 21 for black on white. */
export function contrastRatio(a: string, b: string): number {
  const [low, high] = [relativeLuminance(a), relativeLuminance(b)].sort((x, y) => x - y);
  return (high + 0.05) / (low + 0.05);
}

/** The channels of a colour without its opacity. */
export function rgbOf(color: string): Rgb | undefined {
  const rgba = parseColor(color);
  return rgba ? [rgba.red, rgba.green, rgba.blue] : undefined;
}

/** Whether the channels of two colours lie closer together than the tolerance; never for one that can't be read. */
export function looksAlike(a: string, b: string, tolerance: number): boolean {
  const [first, second] = [rgbOf(a), rgbOf(b)];
  return first !== undefined && second !== undefined && rgbDistance(first, second) < tolerance;
}

/** "#RRGGBB", or the rgba form where the colour is translucent. */
export function colorText({ red, green, blue, alpha }: Rgba): string {
  const channels = [red, green, blue].map((channel) => Math.round(Math.min(255, Math.max(0, channel))));
  if (alpha < 1) return `rgba(${channels.join(",")},${Number(alpha.toFixed(3))})`;
  return `#${channels.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`.toUpperCase();
}

const parsed = new Map<string, Rgba | null>();

/** Reads hex, rgb, hsl and named colours. */
export function parseColor(color: string): Rgba | null {
  let result = parsed.get(color);
  if (result === undefined) {
    if (parsed.size > 2000) parsed.clear();
    const text = color.trim().toLowerCase();
    result = parseHex(text) ?? parseFunction(text) ?? parseName(text);
    parsed.set(color, result);
  }
  return result;
}

function parseHex(text: string): Rgba | null {
  if (!/^#(?:[0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})$/.test(text)) return null;
  const digits = text.length < 6 ? [...text.slice(1)].map((digit) => digit + digit).join("") : text.slice(1);
  const channel = (index: number) => Number.parseInt(digits.slice(index * 2, index * 2 + 2), 16);
  return {
    red: channel(0),
    green: channel(1),
    blue: channel(2),
    alpha: digits.length === 8 ? channel(3) / 255 : 1,
  };
}

/** Both the form with commas and the one with blanks and a slash. */
function parseFunction(text: string): Rgba | null {
  const [, name, body] = /^(rgb|hsl)a?\(([^()]*)\)$/.exec(text) ?? [];
  if (!name) return null;
  const parts = body.split(/[\s,/]+/).filter((part) => part !== "");
  if (parts.length < 3 || parts.length > 4) return null;
  const alpha = Math.min(1, Math.max(0, readPart(parts[3] ?? "1", 1)));
  const [first, second, third] =
    name === "rgb"
      ? parts.slice(0, 3).map((part) => Math.min(255, Math.max(0, readPart(part, 255))))
      : hslToRgb(Number.parseFloat(parts[0]) / 360, readPart(parts[1], 1), readPart(parts[2], 1));
  return [first, second, third, alpha].every(Number.isFinite)
    ? { red: first, green: second, blue: third, alpha }
    : null;
}

/** A number, or a percentage of the whole. */
function readPart(part: string, whole: number): number {
  return part.endsWith("%") ? (Number(part.slice(0, -1)) / 100) * whole : Number(part);
}

function parseName(text: string): Rgba | null {
  if (text === "transparent") return { red: 0, green: 0, blue: 0, alpha: 0 };
  return Object.hasOwn(NAMED_COLOURS, text) ? parseHex(`#${NAMED_COLOURS[text]}`) : null;
}
