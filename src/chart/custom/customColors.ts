import { mixColor, parseColor, relativeLuminance, rgbOf } from "../../base/color";
import { type Rgb, rgbDistance, rgbToHsl } from "../../base/colorMeasures";
import { DEFAULT_PALETTE, type Palette } from "../../kernel/model/palette";

/** Lighter colours are hard to see as thin lines and small points. */
const DARK_COLOR_LIMIT = 0.6;
/** Degrees around the colour wheel within which colours look like shades of one. */
const SAME_HUE = 25;
const LEAST_SATURATION = 0.35;

/**
 * Colours for categories: the palette's own that are visible on white, then ours, then its lighter ones. In each part
 * the darkest comes first, then always the one that differs most from those before it.
 */
export function categoricalPalette(palette: Palette): string[] {
  const own = spread([], palette.filter(isDarkEnough));
  return spread(spread(own, DEFAULT_PALETTE.filter(isDarkEnough)), palette);
}

/** Colours for amounts: shades of the main colour from light to dark, so that more is always darker. */
export function rampColors(palette: Palette): string[] {
  const main = vividColor(palette);
  const shades = [...new Set(palette)]
    .filter((color) => hueDistance(color, main) <= SAME_HUE && !isGrey(color))
    .sort(byDarkness);
  return shades.length > 2 ? shades.reverse() : [mixColor("#FFFFFF", main, 0.12), main];
}

/** The colour for marks that have only one. */
export function vividColor(palette: Palette): string {
  const vividness = (color: string) => {
    return Math.max(...channels(color)) - Math.min(...channels(color));
  };
  return palette.reduce((best, color) => (vividness(color) > vividness(best) ? color : best));
}

function isDarkEnough(color: string): boolean {
  return parseColor(color) !== null && relativeLuminance(color) <= DARK_COLOR_LIMIT;
}

function byDarkness(a: string, b: string): number {
  return relativeLuminance(a) - relativeLuminance(b);
}

function spread(taken: readonly string[], colors: Palette): string[] {
  const result = [...taken];
  const rest = colors.toSorted(byDarkness);
  const difference = (color: string) =>
    Math.min(...result.map((other) => rgbDistance(channels(color), channels(other))));
  while (rest.length > 0) {
    const next =
      result.length === 0 ? rest[0] : rest.reduce((a, b) => (difference(b) > difference(a) ? b : a));
    if (difference(next) === 0) break; // what is left repeats other colours
    result.push(next);
    rest.splice(rest.indexOf(next), 1);
  }
  return result;
}

function hueDistance(a: string, b: string): number {
  const apart = Math.abs(hue(a) - hue(b));
  return Math.min(apart, 360 - apart);
}

/** A bluish grey between two blues would read as an amount of its own. */
const isGrey = (color: string) => rgbToHsl(...channels(color))[1] < LEAST_SATURATION;

function hue(color: string): number {
  return 360 * rgbToHsl(...channels(color))[0];
}

function channels(color: string): Rgb {
  return rgbOf(color) ?? [128, 128, 128];
}
