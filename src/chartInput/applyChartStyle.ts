import { BRIDGE_TOTAL } from "../chart/inks";
import type { ChartStyleRules } from "../deck/style/chartRules";
import {
  type AxisSpec,
  type ChartSpec,
  isHorizontalSpec,
  isNumericCell,
  type LabelFamily,
  type NumberFormat,
  pointKey,
  type Table,
} from "../kernel/model/chartModel";
import { PERCENT_FORMAT } from "../kernel/model/numberFormat";
import { patchPointSpec } from "../kernel/model/specOverrides";
import { isScatterLike, pointXValues } from "../kernel/values/pointTable";
import type { StyleReport } from "./chartArgsResult";
import type { DataChartInput } from "./chartInputTypes";
import { isStyledType } from "./chartStyleRules";
import { applyComboLines, unseenTargets } from "./comboLines";
import { totalsFacts } from "./dataFacts";
import { applyDisplayOverrides } from "./displayOverrides";
import { finishGrowthAnnotations } from "./growthAnnotations";
import { placeLegend } from "./legendRules";
import { numberPatternFor, patternFormat, valueFormat, withoutPercent } from "./numberPatterns";
import { applyHighlight, applyNamedColors, applySeriesColors, muteRemainder } from "./seriesColors";
import { applyGridlines, fitValueAxis, hideAxis } from "./valueAxisRules";

const MAX_FACTS = 12;
const LEGEND_PLACES = { right: "rt", top: "tc", bottom: "bc" } as const;

/**
 * Changes the spec of a new chart in place: its parts, number formats and emphasised colours. `table` is the chart's
 * own; for a donut, the form with one series.
 */
export function applyChartStyle(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  style: ChartStyleRules,
  deriveCaptions = true,
): StyleReport {
  const notes: string[] = [];
  const rules = rulesFor(input, style, notes);
  const isHidden = isStyledType(spec.type, "hiddenAxis") ? !rules.valueAxis : rules.valueAxis === false;
  if (isHidden) hideAxis(spec, "y");
  applyLegend(spec, table, input, rules);
  applySeriesColors(spec, table, input, rules);

  const values = plottedValues(table, input);
  const xValues = pointXValues(table);
  const patternFor = (use: "figures" | "ticks") =>
    numberPatternFor([...xValues, ...values], input.unit, rules.numberFormat, use);
  const { pattern, note } = patternFor("figures");
  const { pattern: tickPattern } = patternFor("ticks");
  if (note) notes.push(note);
  if (spec.type === "donut") showLabels(spec, "segments", true);
  const format = valueFormat(pattern, rules.numberFormat);
  if (spec.type === "mekko") {
    showLabels(spec, "totals", true);
    spec.formats = { ...spec.formats, value: format };
  }
  if (spec.type === "stackedBar100" && input.unit === "%") {
    // Every column of shares adds up to 100.
    showLabels(spec, "totals", false);
    const { decimals } = format;
    spec.formats = {
      ...spec.formats,
      value: format,
      share: { ...PERCENT_FORMAT, ...(decimals && { decimals }) },
    };
  }
  if (!isStyledType(spec.type, "keptFormat")) applyValueFormat(spec, format, patternFormat(tickPattern));
  if (isScatterLike(spec.type)) applyPointAxisFormats(spec, input, tickPattern);

  const growth = finishGrowthAnnotations(spec, table, input, pattern, rules);
  notes.push(...growth.notes);
  if (isStyledType(spec.type, "tightAxis")) {
    // A target far from the data must stay on the chart.
    const lines = spec.annotations?.flatMap((annotation) =>
      annotation.type === "refLine" ? [annotation.y] : [],
    );
    fitValueAxis(spec, [...values, ...(lines ?? [])], tickPattern);
  }
  if (spec.type === "bubble") applyBubbleRules(spec, table, input, deriveCaptions);
  if (spec.type === "waterfall" && table.series.length === 1) applyWaterfallRules(spec, table, rules, format);
  notes.push(...applyHighlight(spec, table, input, rules));
  muteRemainder(spec, table, input, rules);
  if (rules.valueLabels === false) for (const family of LABEL_FAMILIES) showLabels(spec, family, false);
  applyGridlines(spec, rules);
  if (isStyledType(spec.type, "barLabels")) applyBarRules(spec, rules);
  applyComboLines(spec, table, input, rules);
  notes.push(...unseenTargets(spec));
  applyNamedColors(spec, table, input, rules);
  notes.push(...applyDisplayOverrides(spec, table, input));
  return { notes, facts: [...totalsFacts(spec, table, input, pattern), ...growth.facts].slice(0, MAX_FACTS) };
}

const LABEL_FAMILIES: readonly LabelFamily[] = ["totals", "segments", "points"];

/** The rules of the style, overridden by what the input asks for. */
function rulesFor(input: DataChartInput, style: ChartStyleRules, notes: string[]): ChartStyleRules {
  const { chart_type: type, value_axis, gridlines } = input;
  if (isStyledType(type, "valueAxis") || (value_axis === undefined && gridlines === undefined)) {
    return { ...style, valueAxis: value_axis ?? style.valueAxis, gridlines: gridlines ?? style.gridlines };
  }
  notes.push(`value_axis and gridlines do not apply to a ${type} chart; ignored`);
  return { ...style, valueAxis: undefined, gridlines: undefined };
}

function applyLegend(spec: ChartSpec, table: Table, input: DataChartInput, rules: ChartStyleRules): void {
  const { legend = "right" } = rules;
  const needsLegend = spec.type === "donut" || (table.series.length > 1 && isStyledType(spec.type, "legend"));
  const showsSegments =
    (input.value_labels ?? rules.valueLabels) !== false && rules.labelPosition !== "outside" && !rules.totals;
  const isNamedInPlace = showsSegments && isSparseStack(spec, table);
  const isShown = needsLegend && legend !== "none" && !isNamedInPlace;
  placeLegend(spec, table, isShown ? LEGEND_PLACES[legend] : undefined);
  if (isNamedInPlace) nameSegments(spec);
}

/** Many series with one segment each. */
function isSparseStack({ type }: ChartSpec, { series, categories, values }: Table): boolean {
  if (type !== "stackedBar" && type !== "stackedBar100") return false;
  if (series.length < 4 || categories.length < 2) return false;
  return values.every((row) => row.filter((cell) => isNumericCell(cell) && Number(cell) !== 0).length <= 1);
}

/** Puts the name of its series on every segment. A total would stand in for the label. */
function nameSegments(spec: ChartSpec): void {
  const { segments } = spec.labels ?? {};
  spec.labels = { ...spec.labels, segments: { ...segments, visible: true, showSeriesName: true } };
  showLabels(spec, "totals", false);
}

/** The numbers that the value axis measures, without those of lines over bars. */
function plottedValues({ series, values }: Table, { line_series = [] }: DataChartInput): number[] {
  return values
    .filter((_, row) => !line_series.includes(series[row]?.name))
    .flat()
    .filter(isNumericCell)
    .map(Number);
}

/** A family of labels that the chart has; others stay out. */
function showLabels(spec: ChartSpec, family: LabelFamily, visible: boolean): void {
  const label = spec.labels?.[family];
  if (label) spec.labels = { ...spec.labels, [family]: { ...label, visible } };
}

function applyValueFormat(spec: ChartSpec, format: NumberFormat, axisFormat: NumberFormat): void {
  const value: NumberFormat = spec.type === "waterfall" ? { ...format, sign: "negative" } : format;
  spec.formats = { ...spec.formats, value, ...(spec.type === "donut" && { share: format }) };
  for (const family of LABEL_FAMILIES) {
    const label = spec.labels?.[family];
    if (label?.format) spec.labels = { ...spec.labels, [family]: { ...label, format } };
  }
  for (const name of ["x", "y", "y2"] as const) {
    const axis = spec.axes?.[name];
    if (axis?.labels?.format) {
      spec.axes = { ...spec.axes, [name]: { ...axis, labels: { ...axis.labels, format: axisFormat } } };
    }
  }
}

/** Gives the axes of point charts their formats; new ones have none. */
function applyPointAxisFormats(spec: ChartSpec, { x_unit }: DataChartInput, pattern: string): void {
  const { x, y } = spec.axes ?? {};
  const withFormat = (axis: AxisSpec | undefined, digits: string): AxisSpec => ({
    ...axis,
    labels: { ...axis?.labels, format: patternFormat(digits) },
  });
  spec.axes = { ...spec.axes, y: withFormat(y, pattern) };
  if (x_unit === "%") spec.axes.x = withFormat(x, `${withoutPercent(pattern)}%`);
}

function applyBubbleRules(
  spec: ChartSpec,
  table: Table,
  input: DataChartInput,
  deriveCaptions: boolean,
): void {
  placeLegend(spec, table, undefined);
  if (deriveCaptions && !spec.subtitle?.text) {
    const [x, y, size] = input.table.series.map(({ name }) => name);
    const withUnit = (name: string, unit: string | undefined) => (unit ? `${name}, ${unit}` : name);
    const parts = [
      `x: ${withUnit(x, input.x_unit)}`,
      `y: ${withUnit(y ?? "y", input.unit)}`,
      `size: ${withUnit(size ?? "size", input.size_unit)}`,
    ];
    spec.subtitle = { ...spec.subtitle, text: parts.join("  ·  ") };
  }
}

/** The first bar and the totals stand on the axis and show how much there is; the steps show what changes. */
function applyWaterfallRules(
  spec: ChartSpec,
  table: Table,
  rules: ChartStyleRules,
  valueFormat: NumberFormat,
): void {
  const fill = rules.singleColor ?? BRIDGE_TOTAL;
  const steps = table.values[0].flatMap((cell, i) => (i > 0 && typeof cell === "number" ? [i] : []));
  for (const i of table.categories.keys()) {
    if (!steps.includes(i)) patchPointSpec(spec, pointKey(table.series[0].id, i), { fill });
  }
  const { totals, segments } = spec.labels ?? {};
  const format: NumberFormat = { ...valueFormat, sign: "always" };
  spec.labels = {
    ...spec.labels,
    ...(totals && { totals: { ...totals, exclude: { ...totals.exclude, categories: steps } } }),
    ...(segments && { segments: { ...segments, format } }),
  };
}

function applyBarRules(spec: ChartSpec, rules: ChartStyleRules): void {
  const { labelPosition, totals, valueAxis, gapWidth, categoryAxisLine } = rules;
  const showsValues = rules.valueLabels !== false;
  const isStack = spec.type === "stackedBar" || spec.type === "stackedBar100";
  const { segments } = spec.labels ?? {};
  if (showsValues && segments && labelPosition === "inside") {
    spec.labels = { ...spec.labels, segments: { ...segments, position: "middle" } };
  }
  if (showsValues && labelPosition === "outside") {
    if (isStack) showLabels(spec, "segments", false);
    if (spec.type === "stackedBar") showLabels(spec, "totals", true);
    if (spec.type === "clusteredBar" && segments) {
      const position = isHorizontalSpec(spec) ? "right" : "above";
      spec.labels = { ...spec.labels, segments: { ...segments, position } };
    }
  }
  if (totals !== undefined && spec.type === "stackedBar") showLabels(spec, "totals", totals && showsValues);
  const { x, y } = spec.axes ?? {};
  if (valueAxis) {
    const shares = spec.type === "stackedBar100" && { format: PERCENT_FORMAT };
    spec.axes = { ...spec.axes, y: { ...y, labels: { ...shares, ...y?.labels, visible: true } } };
  }
  if (gapWidth !== undefined) spec.bars = { ...spec.bars, gapWidth: Math.round(gapWidth) };
  if (categoryAxisLine !== undefined) {
    spec.axes = { ...spec.axes, x: { ...x, line: { ...x?.line, visible: categoryAxisLine } } };
  }
}
