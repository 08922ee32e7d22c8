/*
 * Converts colours between text, RGB and the HSV form that the picker edits. Text comes in through
 * `hsvOf` and goes back through `hsvToRgb` and then `rgbToHex`; alpha passes through the HSV steps
 * unchanged.
 */
import { colorText, parseColor, type Rgba } from "../../base/color";

/** Hue 0..360, the others 0..1. The hue is kept even if saturation or value is 0. */
export interface Hsva {
  hue: number;
  saturation: number;
  value: number;
  alpha: number;
}

export function rgbToHsv({ red, green, blue, alpha }: Rgba): Hsva {
  const value = Math.max(red, green, blue);
  const range = value - Math.min(red, green, blue);
  let sextant = 0;
  if (range > 0) {
    // Adding 6 before the remainder keeps the hue positive: red 255 with blue 128 gives 5.5
    // sextants, about 330°, not -30°.
    if (value === red) sextant = ((green - blue) / range + 6) % 6;
    else if (value === green) sextant = (blue - red) / range + 2;
    else sextant = (red - green) / range + 4;
  }
  // `value &&` gives black a saturation of 0 instead of 0 / 0.
  return { hue: sextant * 60, saturation: value && range / value, value: value / 255, alpha };
}

export function hsvToRgb({ hue, saturation, value, alpha }: Hsva): Rgba {
  const channel = (offset: number) => {
    const sextant = (offset + hue / 60) % 6;
    // 0 leaves the channel at full value, 1 lowers it fully. At hue 120 green has sextant 5, so 0;
    // red has 1, so 1.
    const share = Math.max(0, Math.min(sextant, 4 - sextant, 1));
    return Math.round(255 * value * (1 - saturation * share));
  };
  return { red: channel(5), green: channel(3), blue: channel(1), alpha };
}

/** "#RRGGBB", with two more digits where the colour is translucent. */
export function rgbToHex(rgba: Rgba): string {
  const opaque = colorText({ ...rgba, alpha: 1 });
  if (rgba.alpha >= 0.999) return opaque;
  return (
    opaque +
    Math.round(rgba.alpha * 255)
      .toString(16)
      .padStart(2, "0")
      .toUpperCase()
  );
}

/** Upper case; nothing for what isn't "#" with 3, 6 or 8 digits. */
export function normalizeHex(text: string): string | undefined {
  const hex = text.trim().toUpperCase();
  return /^#(?:[\dA-F]{3}|[\dA-F]{6}|[\dA-F]{8})$/.test(hex) ? hex : undefined;
}

export function hsvOf(color: string): Hsva | undefined {
  const rgba = parseColor(color);
  return rgba ? rgbToHsv(rgba) : undefined;
}
