// Measures and comparisons of opaque colours, given as channels. `color.ts` reads and writes colours as texts.

/** Channels from 0 to 255. */
export type Rgb = readonly [red: number, green: number, blue: number];

/** Relative luminance from 0 (black) to 1 (white), as contrast ratios use it. */
export function rgbLuminance(rgb: Rgb): number {
  const [red, green, blue] = rgb.map(linearChannel);
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** Between 1 for the same colour and 21 for black on white. */
export function rgbContrast(a: Rgb, b: Rgb): number {
  const [low, high] = [rgbLuminance(a), rgbLuminance(b)].sort((x, y) => x - y);
  return (high + 0.05) / (low + 0.05);
}

/** Weighted brightness from 0 to 1. Unlike luminance it follows the channels as they are written. */
export function rgbLuma([red, green, blue]: Rgb): number {
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255;
}

/** Distance of the channels: 0 for the same colour, 441 from black to white. */
export function rgbDistance(a: Rgb, b: Rgb): number {
  return Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
}

/** CIE76 ΔE: how different two colours look. Below 2 hardly anybody sees a difference. */
export function labDistance(a: Rgb, b: Rgb): number {
  const [first, second] = [toLab(a), toLab(b)];
  return Math.hypot(first[0] - second[0], first[1] - second[1], first[2] - second[2]);
}

/** Hue, saturation and luminance are shares of 1. */
export function rgbToHsl(red: number, green: number, blue: number): [number, number, number] {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const max = Math.max(r, g, b);
  const min = Math.min(r, g, b);
  const luminance = (max + min) / 2;
  const range = max - min;
  if (range === 0) return [0, 0, luminance];
  const saturation = range / (luminance > 0.5 ? 2 - max - min : max + min);
  const sixth =
    max === r ? (g - b) / range + (g < b ? 6 : 0) : max === g ? (b - r) / range + 2 : (r - g) / range + 4;
  return [sixth / 6, saturation, luminance];
}

/** Channels aren't rounded. Hues outside 0 to 1 wrap around. */
export function hslToRgb(hue: number, saturation: number, luminance: number): [number, number, number] {
  const reach = saturation * Math.min(luminance, 1 - luminance);
  const channel = (offset: number) => {
    const step = (((offset + hue * 12) % 12) + 12) % 12;
    return 255 * (luminance - reach * Math.max(-1, Math.min(step - 3, 9 - step, 1)));
  };
  return [channel(0), channel(8), channel(4)];
}

/** Converts an sRGB channel (0 to 255) to linear light (0 to 1). */
export function linearChannel(channel: number): number {
  const share = channel / 255;
  return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
}

/** Under the D65 white. */
function toLab(rgb: Rgb): [lightness: number, a: number, b: number] {
  const [red, green, blue] = rgb.map(linearChannel);
  const [x, y, z] = [
    (0.4124 * red + 0.3576 * green + 0.1805 * blue) / 0.95047,
    rgbLuminance(rgb),
    (0.0193 * red + 0.1192 * green + 0.9505 * blue) / 1.08883,
  ].map((t) => (t > 0.008856 ? Math.cbrt(t) : 7.787 * t + 16 / 116));
  return [116 * y - 16, 500 * (x - y), 200 * (y - z)];
}
