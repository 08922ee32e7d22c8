// The colours that the chart editor offers for every colour of a chart.
import { colorText, parseColor } from "../../base/color";
import { type ColorValue, type FillPatternKind, PICKED_BLACK } from "../../kernel/model/styles";
import {
  ACCENT_SLOTS,
  completeThemeColors,
  normalizeThemeColors,
  type ThemeColors,
} from "../../kernel/model/themeAccents";

/** One choice of a property's list. */
export interface OptionChoice<Value = unknown> {
  label: string;
  value: Value;
  description?: string;
  swatch?:
    | { type: "color"; color: string }
    | { type: "pattern"; pattern: FillPatternKind; color: string }
    | { type: "line"; color: string; width: number; dash?: number[] };
  /** The editor opens the picker or writes the pattern in place of the value. */
  action?: "color-picker" | `pattern:${FillPatternKind}`;
}

/** The colour as a chart stores it when its user has picked it. */
export function storedPick<Color>(color: Color): Color | typeof PICKED_BLACK {
  const rgba = typeof color === "string" ? parseColor(color) : null;
  return rgba && colorText(rgba) === "#000000" ? PICKED_BLACK : color;
}

/** Stands in choices whose value is never written. */
const COLOR_PICKER_SENTINEL = "__qd_color_picker__";

export const PRESET_COLORS = [
  { label: "Red", color: "#ef4444" },
  { label: "Green", color: "#22c55e" },
  { label: "Black", color: "rgba(0,0,0,1)" },
  { label: "Muted", color: "rgba(0,0,0,0.65)" },
  { label: "Neutral", color: "#6b7280" },
  { label: "White", color: "#ffffff" },
  { label: "Transparent", color: "transparent" },
] as const;

export interface PatternFill {
  type: FillPatternKind;
  label: string;
}

export const PATTERN_FILLS: readonly PatternFill[] = [
  { type: "diagonal", label: "Diagonal" },
  { type: "antidiagonal", label: "Diagonal (reverse)" },
  { type: "dots", label: "Dotted" },
  { type: "horizontal", label: "Horizontal lines" },
  { type: "vertical", label: "Vertical lines" },
];

/** Colour of the lines on pattern swatches. */
export const PATTERN_INK = "#334155";

let themeColors: ThemeColors = {};

/** The theme of the document whose chart is being edited. */
export function setEditorThemeColors(colors: ThemeColors): void {
  themeColors = normalizeThemeColors(colors);
}

/** The ten theme colours, in the order of their slots. */
export function editorAccentColors(): string[] {
  const colors = completeThemeColors(themeColors);
  return ACCENT_SLOTS.map(({ id }) => colors[id]);
}

/** With `slots`, theme colours are stored as references that follow the theme. */
export function colorOptions({ patterns = false, slots = false } = {}): OptionChoice<ColorValue>[] {
  const accents = editorAccentColors().map((color, i): OptionChoice<ColorValue> => {
    const value = slots ? { accent: i + 1 } : color;
    return { label: ACCENT_SLOTS[i].label, value, swatch: { type: "color", color } };
  });
  const presets = PRESET_COLORS.map(({ label, color }): OptionChoice<ColorValue> => {
    return { label, value: color, swatch: { type: "color", color } };
  });
  const picker: OptionChoice<ColorValue> = {
    label: "Pick Color...",
    description: "Choose a custom color",
    value: COLOR_PICKER_SENTINEL,
    action: "color-picker",
  };
  const fills = PATTERN_FILLS.map(({ type, label }): OptionChoice<ColorValue> => {
    const swatch = { type: "pattern", pattern: type, color: PATTERN_INK } as const;
    return {
      label,
      description: "Pattern fill",
      value: COLOR_PICKER_SENTINEL,
      swatch,
      action: `pattern:${type}`,
    };
  });
  return [...accents, ...presets, picker, ...(patterns ? fills : [])];
}
