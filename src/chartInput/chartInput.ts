// Charts described in few words, as agents, slide templates and the PowerPoint import send them. This file checks the
// arguments, `chartArgsToModel.ts` makes a chart of them, and `modelToChartArgs.ts` describes a chart again, to update
// it.
// A new argument needs its type in `chartInputTypes.ts`, its description for agents in `chartInputSchema.ts`, its
// check here, its effect in `chartArgsToModel.ts`, and `modelToChartArgs.ts` where it can be read off a chart.

import { withoutUnset } from "../kernel/model/specOverrides";
import {
  CHART_INPUT_TYPES,
  type ChartInput,
  type ChartInputData,
  type ChartInputTable,
  type ChartInputType,
  type CustomChartInput,
  type DataChartInput,
  type GanttChartInput,
  type HighlightInput,
  LINE_SERIES_TYPES,
  type NativeChartInput,
} from "./chartInputTypes";
import { validateDisplayOptions } from "./displayOptions";
import { type Fields, fail, isObjectLike, isTextList, optionalBoolean, optionalText } from "./inputChecks";
import { parseAnnotations } from "./parseAnnotations";
import { parseGanttInput } from "./parseGantt";
import { parseRecordsInput } from "./parseRecords";
import { parseTableInput } from "./parseTable";

/**
 * Checks the arguments of one chart and returns those that it knows. Throws a sentence that tells the sender what to
 * change. Agents correct their calls by it, so the order of the checks matters. `charted` is data that was read off a
 * chart: it isn't checked again, and may have empty cells.
 */
export function parseCreateChartInput(args: unknown, charted?: ChartInputData): ChartInput {
  if (!isObjectLike(args)) fail("Arguments must be an object");
  // Type and data come first, as the checks below need both. A faulty table is thus reported
  // before any faulty option, and a wrong orientation before wrong annotations.
  const data = parseData(args, charted);
  const { orientation, annotations } = args;
  if (orientation !== undefined && orientation !== "vertical" && orientation !== "horizontal") {
    fail('orientation must be "vertical" or "horizontal"');
  }
  if (annotations !== undefined && !Array.isArray(annotations)) fail("annotations must be an array");
  const captions = parseTexts(args, ["title", "subtitle", "footnote"]);
  // Units and axis titles are checked for custom charts as well, although their result doesn't
  // include them.
  const units = parseTexts(args, ["unit", "x_unit", "size_unit"]);
  const axisTitles = parseTexts(args, ["x_axis_title", "y_axis_title"]);
  if (data.chart_type === "custom") {
    // A label of nothing but spaces counts as not given.
    const label = optionalText(args.label, "label")?.trim() || undefined;
    return withoutUnset<CustomChartInput>({
      ...data,
      vega_lite: parseVegaLite(args.vega_lite),
      label,
      ...captions,
    });
  }

  const { table } = data;
  const { sort } = args;
  if (sort !== undefined && sort !== "value" && sort !== "none") fail('sort must be "value" or "none"');
  // An absent highlight skips the check, so a plan without a table is refused only if it asks for
  // one.
  const highlight = args.highlight === undefined ? undefined : parseHighlight(args.highlight, table);
  const line_series = parseLineSeries(args.line_series, data.chart_type, table);
  const value_axis = optionalBoolean(args.value_axis, "value_axis");
  const gridlines = optionalBoolean(args.gridlines, "gridlines");
  const secondary = optionalBoolean(args.secondary_axis, "secondary_axis");
  const center_label =
    args.center_label === undefined ? undefined : parseCenterLabel(args.center_label, data.chart_type);
  // The fields are evaluated from top to bottom, so faulty annotations are reported before faulty
  // display options, and both after the checks above. An empty axis title is dropped, whereas an
  // empty caption is kept. `secondary_axis` must be a boolean in any case, but only counts
  // together with line series.
  const options: NativeChartInput = {
    ...captions,
    orientation,
    annotations: annotations && parseAnnotations(annotations, data.chart_type),
    ...units,
    x_axis_title: axisTitles.x_axis_title || undefined,
    y_axis_title: axisTitles.y_axis_title || undefined,
    highlight,
    line_series,
    secondary_axis: line_series && secondary,
    center_label,
    value_axis,
    gridlines,
    sort,
    ...validateDisplayOptions(args),
  };
  return { ...data, ...withoutUnset(options) };
}

/**
 * Each member is tied to its `chart_type`, so comparing that field tells the compiler which data
 * is there.
 */
type ChartData =
  | Pick<DataChartInput, "chart_type" | "table">
  | Pick<GanttChartInput, "chart_type" | "table" | "gantt">
  | Pick<CustomChartInput, "chart_type" | "table" | "records">;

/** The type and the data that it needs. */
function parseData(args: Fields, charted?: ChartInputData): ChartData {
  // The type has to match exactly. `fail` throws, so after this line `chart_type` is one of the
  // known types.
  const chart_type =
    CHART_INPUT_TYPES.find((type) => type === args.chart_type) ??
    fail(`chart_type must be one of: ${CHART_INPUT_TYPES.join(", ")}`);
  // Records on any other type are ignored, not refused.
  const hasRecords = chart_type === "custom" && args.records !== undefined;
  const records = hasRecords ? checked(args.records, charted?.records, parseRecordsInput) : undefined;
  // Once there is charted data, gaps are allowed in a table that differs from the charted one too,
  // for instance after an edit.
  const takesGaps = charted !== undefined;
  // Records take precedence: a table sent along with them isn't even parsed.
  const table = records
    ? undefined
    : checked(args.table, charted?.table, (given) => parseTableInput(given, chart_type, takesGaps));
  // Parsed for every type, before its use is questioned: on a bar chart an empty `gantt` is
  // refused for its missing activities, a valid one for the chart type.
  const gantt = checked(args.gantt, charted?.gantt, parseGanttInput);
  if (chart_type === "gantt") {
    // A plan may have both, and then both are kept.
    if (!gantt && !table) fail('chart_type "gantt" requires either `gantt` or `table`');
    return withoutUnset({ chart_type, gantt, table });
  }
  if (chart_type === "custom") {
    if (!records && !table) {
      fail(
        'chart_type "custom" requires `records` (record-shaped data) or `table` (long form: category, series, value)',
      );
    }
    return withoutUnset({ chart_type, records, table });
  }
  // Reached only if no table was given, since a malformed one has already thrown in
  // `parseTableInput`.
  if (!table) fail("table is required");
  if (gantt) fail('gantt is only valid for chart_type "gantt"');
  return { chart_type, table };
}

function checked<T>(given: unknown, charted: T | undefined, parse: (given: unknown) => T): T | undefined {
  if (given === undefined) return undefined;
  // Compares identity, not content: only the very object read off the chart skips the parser, and
  // an equal copy is checked like any other input.
  return given === charted ? charted : parse(given);
}

function parseTexts<K extends string>(args: Fields, names: readonly K[]): Partial<Record<K, string>> {
  const texts: Partial<Record<K, string>> = {};
  for (const name of names) {
    const text = optionalText(args[name], name);
    // Empty texts are kept; only missing ones are left out.
    if (text !== undefined) texts[name] = text;
  }
  return texts;
}

function parseVegaLite(value: unknown): unknown {
  if (value === undefined) {
    fail('chart_type "custom" requires `vega_lite`: a Vega-Lite v5 spec as a JSON string or object');
  }
  // An object is returned as it is, without a copy. Only text is parsed, so the one fault found
  // here is broken JSON.
  if (typeof value !== "string") return value;
  try {
    return JSON.parse(value);
  } catch (error) {
    return fail(`vega_lite is not valid JSON: ${error instanceof Error ? error.message : error}`);
  }
}

function parseHighlight(highlight: unknown, table?: ChartInputTable): HighlightInput | undefined {
  // A plan described by `gantt` alone gets this far without a table, and then there are no names
  // to check against.
  if (!table) fail("highlight requires table");
  if (!isObjectLike(highlight)) fail("highlight must be an object");
  const series = knownNames(
    highlight.series,
    table.series.map(({ name }) => name),
    "highlight.series",
  );
  const categories = knownNames(highlight.categories, table.categories, "highlight.categories");
  // A highlight that names neither series nor categories, such as {}, counts as not given.
  return series || categories ? withoutUnset<HighlightInput>({ series, categories }) : undefined;
}

function knownNames(names: unknown, known: readonly string[], path: string): string[] | undefined {
  if (names === undefined) return undefined;
  if (!isTextList(names)) fail(`${path} must be an array of names`);
  // Names must match exactly, including case. Only the first unknown one is reported.
  const unknown = names.find((name) => !known.includes(name));
  if (unknown !== undefined) fail(`${path}: unknown name "${unknown}"`);
  // A copy, so a later change to the arguments doesn't reach the checked input.
  return [...names];
}

function parseLineSeries(
  names: unknown,
  chartType: ChartInputType,
  table?: ChartInputTable,
): string[] | undefined {
  // An empty list is accepted for every chart type, because this line comes before the check of
  // the type.
  if (names === undefined || (Array.isArray(names) && names.length === 0)) return undefined;
  if (!isTextList(names)) fail("line_series must be an array of series names");
  if (!table || !LINE_SERIES_TYPES.includes(chartType)) {
    fail("line_series only applies to stackedBar, stackedBar100 and clusteredBar");
  }
  const unknown = names.find((name) => !table.series.some((series) => series.name === name));
  if (unknown !== undefined) fail(`line_series: unknown series "${unknown}"`);
  // With two series one may be a line; naming both is refused, as no bar would be left.
  if (names.length >= table.series.length) fail("line_series: at least one series must stay a bar");
  return [...names];
}

function parseCenterLabel(label: unknown, chartType: ChartInputType): NativeChartInput["center_label"] {
  // Anything but an object is treated as an empty one, so it fails below with the same sentence as
  // a missing value.
  const { value, caption }: Fields = isObjectLike(label) ? label : {};
  if (typeof value !== "string" || (caption !== undefined && typeof caption !== "string")) {
    fail("center_label must be {value: string, caption?: string}");
  }
  // The form is checked before the type, so a malformed label on a bar chart is refused for its
  // form.
  if (chartType !== "donut") fail("center_label is only valid for chart_type donut");
  // An empty caption is dropped, while an empty value is kept.
  return caption ? { value, caption } : { value };
}
