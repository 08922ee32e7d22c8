// Measures of colours. All but `hexColor` take "#rrggbb".

import { contrastRatio, looksAlike, relativeLuminance, rgbOf } from "../../base/color";
import { rgbToHsl } from "../../base/colorMeasures";

/** Colours closer than this in red, green and blue count as one. */
const SAME_COLOR_DISTANCE = 45;
const SAME_HUE = 0.01;
/** Colours with at least this saturation aren't greys. */
export const COLORFUL = 0.25;
const LEAST_SHAPE_CONTRAST = 1.3;
const DARK_LUMINANCE = 0.18;
export const MOST_SERIES_COLORS = 6;

/** The colour in lower case when it is written as "#rrggbb". Others, translucent ones too, aren't measured. */
export function hexColor(color: string | undefined): string | undefined {
  return color !== undefined && /^#[0-9a-f]{6}$/i.test(color) ? color.toLowerCase() : undefined;
}

export function lightness(color: string): number {
  return hslOf(color)[2];
}

export function saturation(color: string): number {
  return hslOf(color)[1];
}

/** Whether a colour is one that charts use for series and points in the background. */
export function isPaleGrey(color: string, lighterThan = 0.5): boolean {
  return saturation(color) < 0.15 && lightness(color) > lighterThan;
}

/** Lightness alone misses strong colours: yellow is hardly lighter than the dark blue on which it shines. */
export function isReadableOn(color: string, background: string): boolean {
  return Math.abs(lightness(color) - lightness(background)) > 0.35 || contrastRatio(color, background) >= 4.5;
}

/** Whether shapes of this colour are seen on the background. White on beige or navy on blue are only shades of it. */
export function standsOutFrom(background: string, color: string): boolean {
  const ground = relativeLuminance(background);
  const isDarker = relativeLuminance(color) < ground;
  const isShade = ground < DARK_LUMINANCE ? isDarker : !isDarker;
  return !isShade && contrastRatio(color, background) >= LEAST_SHAPE_CONTRAST;
}

/** PowerPoint offers each colour of a palette in lighter and darker shades, which have its hue. */
export function isShadeOf(shade: string, color: string): boolean {
  const distance = Math.abs(hslOf(shade)[0] - hslOf(color)[0]);
  return (
    countAsOne(shade, color) || (saturation(color) >= COLORFUL && Math.min(distance, 1 - distance) < SAME_HUE)
  );
}

export function countAsOne(a: string, b: string): boolean {
  return looksAlike(a, b, SAME_COLOR_DISTANCE);
}

/** The first colours that differ visibly from those before them, as many as a chart's series need. */
export function distinctColors(colors: Iterable<string>): string[] {
  const taken: string[] = [];
  for (const color of colors) {
    if (taken.length < MOST_SERIES_COLORS && !taken.some((other) => countAsOne(color, other)))
      taken.push(color);
  }
  return taken;
}

function hslOf(color: string) {
  return rgbToHsl(...(rgbOf(color) ?? [0, 0, 0]));
}
