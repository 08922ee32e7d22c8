// The ten numbered theme colours that charts offer besides fixed ones.
import { DEFAULT_PALETTE, type Palette } from "./palette";

/** "#" and six or eight hexadecimal digits by slot id; a missing slot has its default colour. */
export type ThemeColors = Partial<Record<string, string>>;

export const ACCENT_SLOTS = DEFAULT_PALETTE.map((defaultColor, i) => ({
  id: `accent${i + 1}`,
  label: `Accent ${i + 1}`,
  defaultColor,
}));
const ACCENT_IDS = ACCENT_SLOTS.map(({ id }) => id);
const ACCENT_DEFAULTS: Readonly<Record<string, string>> = Object.fromEntries(
  ACCENT_SLOTS.map(({ id, defaultColor }) => [id, defaultColor]),
);

/** Upper case, or null for anything that isn't such a colour. */
export function normalizeThemeColor(value: unknown): string | null {
  const text = typeof value === "string" ? value.trim() : "";
  return /^#(?:[\da-f]{6}|[\da-f]{8})$/i.test(text) ? text.toUpperCase() : null;
}

/** The valid colours of a record from outside. */
export function normalizeThemeColors(value: unknown): ThemeColors {
  const entries = new Map(Object.entries(value ?? {}));
  const colors: ThemeColors = {};
  for (const id of ACCENT_IDS) {
    const color = normalizeThemeColor(entries.get(id));
    if (color) colors[id] = color;
  }
  return colors;
}

export function completeThemeColors(colors: ThemeColors = {}): Record<string, string> {
  return Object.fromEntries(ACCENT_IDS.map((id) => [id, colors[id] ?? ACCENT_DEFAULTS[id]]));
}

/** Fills the slots from a theme's series colours, which repeat when there are fewer than ten. */
export function themeColorsFromTheme({ series }: { series: Palette }): Record<string, string> {
  const colors = series.length > 0 ? series : DEFAULT_PALETTE;
  return Object.fromEntries(ACCENT_IDS.map((id, i) => [id, colors[i % colors.length]]));
}
