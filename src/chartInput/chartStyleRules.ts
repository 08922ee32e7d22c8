import { mixColor, rgbOf } from "../base/color";
import { rgbToHsl } from "../base/colorMeasures";
import type { ChartStyleRules } from "../deck/style/chartRules";
import { DEFAULT_ACCENT_COLOR } from "../kernel/factory/chartDefaults";
import type { ChartType, ColorValue, Table } from "../kernel/model/chartModel";
import { colorInRound } from "../kernel/model/palette";
import type { DataChartInput } from "./chartInputTypes";

const BARS: readonly ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar"];

/** Which rules of a style act on which chart types. */
const STYLED_TYPES = {
  /** `valueAxis` and `gridlines` say something. */
  valueAxis: [...BARS, "waterfall", "line", "scatter", "bubble"],
  /** Values stand on the marks, so the axis is shown on request only. */
  hiddenAxis: [...BARS, "waterfall", "mekko"],
  /** Growth of one series is that of its own values, not of where it lies in the stack. */
  ownSeriesGrowth: ["stackedBar", "stackedBar100", "waterfall"],
  totalsFacts: BARS,
  /** Labels and axes show shares. */
  keptFormat: ["stackedBar100", "mekko"],
  /** More than one series needs a legend. */
  legend: [...BARS, "line", "mekko", "scatter", "bubble"],
  /** One series takes the single colour. */
  oneColor: ["stackedBar", "clusteredBar", "waterfall", "line", "scatter"],
  paletteOrder: ["line", "scatter", "bubble"],
  /** Series stand on each other. */
  stackOrder: ["stackedBar", "stackedBar100", "mekko"],
  /** The value axis need not start at zero. */
  tightAxis: ["line", "scatter", "bubble"],
  barLabels: [...BARS, "waterfall"],
  namedSeries: [...BARS, "line", "mekko"],
  namedCategories: ["stackedBar", "clusteredBar", "donut"],
} as const satisfies Record<string, readonly ChartType[]>;

export function isStyledType(type: ChartType, rule: keyof typeof STYLED_TYPES): boolean {
  const types: readonly ChartType[] = STYLED_TYPES[rule];
  return types.includes(type);
}

/** Slots count from 0. Colours of the theme stay slots, so that charts follow it. */
function paletteSlot({ series, ownRamp }: ChartStyleRules, slot: number): ColorValue | undefined {
  if (!(slot in series)) return undefined;
  return ownRamp ? series[slot] : { accent: slot + 1 };
}

/** The palette in the order in which lines, points and plans use it: neighbours differ clearly. */
export function paletteOrder(rules: ChartStyleRules): ColorValue[] {
  const slots = rules.isRanked ? rules.series.keys() : [2, 1, 3, 5, 7, 9, 0, 4, 6, 8];
  return [...slots].flatMap((slot) => paletteSlot(rules, slot) ?? []);
}

/** The colour of a chart with one series. */
export function singleColor(rules: ChartStyleRules): ColorValue {
  return rules.singleColor ?? paletteSlot(rules, rules.isRanked ? 0 : 2) ?? DEFAULT_ACCENT_COLOR;
}

export function highlightColors({ highlight, ...rules }: ChartStyleRules): ColorValue[] {
  // Or several highlighted series would look alike.
  if (highlight) return [0, 1, 2, 3].map((round) => colorInRound(highlight, round));
  // Many themes have a grey among their accents, which wouldn't stand out among the others.
  const colors = rules.series.flatMap((color, slot) =>
    slot < 2 || isGrey(color) ? [] : (paletteSlot(rules, slot) ?? []),
  );
  return colors.length > 0 ? colors : [DEFAULT_ACCENT_COLOR];
}

const GREYEST_COLOR = 0.15;

function isGrey(color: string): boolean {
  const rgb = rgbOf(color);
  return rgb !== undefined && rgbToHsl(...rgb)[1] < GREYEST_COLOR;
}

/** Greys for what isn't highlighted. */
export function mutedRamp({ muted }: ChartStyleRules): string[] {
  if (!muted) return ["#CBD5E1", "#94A3B8", "#64748B", "#E2E8F0"];
  if (!isPlainHex(muted)) return [muted];
  const mixed = (color: string, share: number) => mixColor(muted, color, share).toLowerCase();
  return [muted, mixed("#ffffff", 0.4), mixed("#000000", 0.25), mixed("#ffffff", 0.65)];
}

/** The grey for series or categories named "other" or "rest". */
export function remainderColor(rules: ChartStyleRules): string {
  const ramp = mutedRamp(rules);
  return ramp[3] ?? ramp[0];
}

export function isPlainHex(color: string): boolean {
  return /^#[\da-f]{6}$/i.test(color);
}

/** The names of a series' points. Scatter and bubble tables have no categories of their own. */
export function categoryNames(table: Table, input: DataChartInput): string[] {
  return table.categories.length > 0 ? table.categories : input.table.categories;
}
