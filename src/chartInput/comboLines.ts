import { sumOf } from "../base/lists";
import type { ChartStyleRules } from "../deck/style/chartRules";
import { type ChartSpec, cellNumber, isNumericCell, type Table } from "../kernel/model/chartModel";
import { resolveColor, seriesColor } from "../kernel/model/palette";
import { patchSeriesSpec } from "../kernel/model/specOverrides";
import type { DataChartInput } from "./chartInputTypes";
import { paletteOrder } from "./chartStyleRules";
import { numberPatternFor, valueFormat } from "./numberPatterns";
import { hideAxis } from "./valueAxisRules";

const LINE_WIDTH = 2;
/** Bars fill the plot up to here, and lines run above them. */
const BAR_SHARE = 0.55;
const LINES_FROM = 0.7;
const LINES_SHARE = 0.24;

/** Changes the spec in place: the series that the input names become lines over the bars. */
export function applyComboLines(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  rules: ChartStyleRules,
): void {
  const names = input.line_series ?? [];
  const isLine = ({ name }: Table["series"][number]) => names.includes(name);
  const lines = table.series.filter(isLine);
  if (lines.length === 0) return;
  const bars = table.series.filter((series) => !isLine(series));
  const hasOwnAxis = input.secondary_axis !== false;

  const barColors = bars.map(({ id }) => seriesColor(spec, table, id, rules.series)?.toLowerCase());
  const candidates = [rules.lineColor, rules.highlight, ...paletteOrder(rules)].filter(
    (color) => color && !barColors.includes(resolveColor(color, rules.series)?.toLowerCase()),
  );
  lines.forEach(({ id }, i) => {
    patchSeriesSpec(spec, id, {
      shape: "line",
      axis: hasOwnAxis ? "y2" : undefined,
      color: candidates[i % candidates.length],
      outline: { ...spec.series?.[id]?.outline, width: LINE_WIDTH },
    });
  });
  if (bars.length === 1 && rules.singleColor) patchSeriesSpec(spec, bars[0].id, { color: rules.singleColor });
  if (hasOwnAxis && !rules.valueAxis) hideAxis(spec, "y2");

  const valuesOf = (series: Table["series"]) =>
    series.map(({ id }) => table.values[table.series.findIndex((each) => each.id === id)] ?? []);
  const lineValues = valuesOf(lines).flat().filter(isNumericCell).map(Number);
  if (rules.valueLabels !== false && spec.labels) {
    const { pattern } = numberPatternFor(lineValues, undefined, rules.numberFormat);
    const format = valueFormat(pattern, rules.numberFormat);
    spec.labels = { ...spec.labels, points: { ...spec.labels.points, visible: true, format } };
  }
  // Ends that only keep marks apart would give an axis that people read odd numbers.
  if (hasOwnAxis && !rules.valueAxis) partAxes(spec, valuesOf(bars), lineValues);
}

/** Notes on reference lines above the end of the bars' axis, which all of them belong to. */
export function unseenTargets({ annotations = [], axes }: ChartSpec): string[] {
  const end = axes?.y2 && axes.y?.max;
  return annotations.flatMap((each) =>
    each.type === "refLine" && end !== undefined && each.y > end
      ? `refLine ${each.y} lies above the bars' axis and isn't seen; a target for a line is one more of line_series`
      : [],
  );
}

/** Scales both value axes so that lines and bars keep out of each other's way. */
function partAxes(spec: ChartSpec, bars: Table["values"], lineValues: readonly number[]): void {
  if (lineValues.length === 0) return;
  const low = Math.min(...lineValues);
  const high = Math.max(...lineValues);
  const setRange = (axis: "y" | "y2", range: { min?: number; max: number }) => {
    spec.axes = { ...spec.axes, [axis]: { ...spec.axes?.[axis], ...range } };
  };
  if (spec.type === "stackedBar100") {
    if (high > 0 && low >= 0) setRange("y2", { min: 0, max: roundCeiling(1.05 * high) });
    return;
  }
  const columns = (bars[0] ?? []).map((_, i) => bars.map((row) => cellNumber(row[i])));
  const reach = (sign: 1 | -1) => {
    const sizes = columns.map((cells) => cells.map((cell) => Math.max(0, sign * cell)));
    return Math.max(
      0,
      ...sizes.map((cells) => (spec.type === "stackedBar" ? sumOf(cells) : Math.max(...cells))),
    );
  };
  const [top, depth] = [reach(1), reach(-1)];
  const max = (top + depth) / BAR_SHARE - depth;
  // Below losses, an axis without a given end leaves room for their labels.
  if (max > 0) setRange("y", depth > 0 ? { max } : { min: 0, max });
  const span = (high - low || Math.abs(high) * 0.1 || 1) / LINES_SHARE;
  setRange("y2", { min: low - LINES_FROM * span, max: low + (1 - LINES_FROM) * span });
}

/** The next of 1, 2, 2.5, 5 and 10 times a power of ten. */
function roundCeiling(value: number): number {
  const power = 10 ** Math.floor(Math.log10(value));
  return [1, 2, 2.5, 5, 10].map((factor) => factor * power).find((round) => round >= value) ?? 10 * power;
}
