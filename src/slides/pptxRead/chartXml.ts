import { chartArgsToModel } from "../../chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { placeLegend } from "../../chartInput/legendRules";
import type { Theme } from "../../deck/model/schemas";
import { chartPaletteFromTheme } from "../../deck/style/chartRules";
import {
  type AxisSpec,
  type ChartModel,
  type ChartSpec,
  type Label,
  type LegendPosition,
  type NumberFormat,
  pointKey,
} from "../../kernel/model/chartModel";
import { roundTo } from "../../kernel/model/numberFormat";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import { patchPointSpec, patchSeriesSpec, withoutUnset } from "../../kernel/model/specOverrides";
import { type XmlNode, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { limitSteps } from "./axisRange";
import { mergeAxis, readCategoryAxis, readValueAxis } from "./chartAxes";
import {
  applySeriesLabels,
  applySliceLabels,
  applyTotalLabels,
  type LabelPlan,
  showsSomeLabel,
} from "./chartLabels";
import { axisIds, type ChartPlot, categoryAxis, chartElement, readPlot } from "./chartPlot";
import type { FileSeries } from "./chartSeries";
import {
  type ChartSurroundings,
  chartNumber,
  chartValue,
  readCachedPoints,
  readChartFlag,
  readRichText,
  readTextStyle,
  readTitleStyle,
} from "./chartValues";
import { areDragged } from "./dataLabels";
import { GENERAL_FORMAT, numberFormatFromCode } from "./formatCodes";

/**
 * The chart of a PowerPoint chart part, for a frame of this size in points. Nothing for kinds of charts that
 * aren't read; throws where the data makes no chart. `theme` is that of the slide.
 */
export function chartFromXml(
  chartPart: XmlNode,
  theme: Theme,
  frame: { w: number; h: number },
  surroundings: ChartSurroundings,
): ChartModel | undefined {
  const plot = readPlot(chartPart, theme, surroundings);
  if (!plot) return undefined;
  const model = newChart(plot, theme);
  const { table, spec } = model;
  spec.size = { widthPx: frame.w, heightPx: frame.h };
  if (plot.type === "donut") {
    applyRing(model, plot);
  } else {
    const series = plot.series.map((each, row) => ({ ...each, id: table.series[row].id }));
    applySeries(spec, plot, series);
    applyBars(spec, plot);
    applyLabels(spec, plot, series);
    applyAxes(spec, plot);
  }
  applyLegend(model, plot);
  applyUsualSize(spec, plot.context.text.fontSize);
  limitSteps(model, xmlChild(plot.chart, "plotArea"), frame);
  return model;
}

/** The title of a chart part, also of one that `chartFromXml` doesn't read; an empty text without one. */
export function chartTitleFromXml(chartPart: XmlNode): string {
  return readTitleText(xmlChild(chartElement(chartPart), "title", "tx"));
}

type NamedSeries = FileSeries & { id: string };

/** Texts that the file doesn't show may be shown later, and then have the size of the others. */
function applyUsualSize(spec: ChartSpec, fontSize: number | undefined): void {
  const sized = <L extends Label>(label: L | undefined) => ({
    ...label,
    style: { fontSize, ...label?.style },
  });
  const { totals, segments, points, categories } = spec.labels ?? {};
  spec.labels = {
    ...spec.labels,
    totals: sized(totals),
    segments: sized(segments),
    points: sized(points),
    categories: sized(categories),
  };
  if (spec.legend) spec.legend = { ...spec.legend, label: sized(spec.legend.label) };
}

/** Far more than a slide can show. A damaged file could ask for any number. */
const MAX_CELLS = 200_000;

/** The data as an agent would send it, made into a chart. The look is read afterwards. */
function newChart(plot: ChartPlot, theme: Theme): ChartModel {
  const { type, categories, series, position, isHorizontal, chart, context } = plot;
  if (categories.length * series.length > MAX_CELLS)
    throw new Error("The chart has too many points to draw.");
  const rows = series.map(({ values }) => categories.map((_, i) => values[position(i)]));
  const input = parseCreateChartInput({
    chart_type: type,
    table: {
      categories,
      series: series.map(({ name }) => ({ name })),
      values: rows.map((row) => row.map((value) => value ?? 0)),
    },
    orientation: isHorizontal ? "horizontal" : "vertical",
    title: titleText(plot),
    sort: "none",
    // Hidden, so that the labels don't affect the rest of the chart; they are read later.
    value_labels: false,
  });
  const { table, spec } = chartArgsToModel(input, chartPaletteFromTheme(theme));
  if (spec.title) {
    const { fontSize, color } = readTitleStyle(xmlChild(chart, "title"), context);
    const usual = 1.2 * (context.text.fontSize ?? 0);
    spec.title = { ...spec.title, fontSize: fontSize ?? usual, align: "center", ...(color && { color }) };
  }
  const formats = cellFormats(plot);
  if (formats.some((row) => row.some((format) => format !== null))) {
    table.formats = type === "donut" ? formats[0].map((format) => [format]) : formats;
  }
  if (type === "donut") {
    table.categories = [series[0].name];
  } else {
    table.values = rows.map((row) => row.map((value) => value ?? ""));
    if (chartValue(chart, "dispBlanksAs") === "gap") spec.lineGaps = "break";
  }
  return { table, spec };
}

/** How the numbers of each series were typed into the workbook. */
function cellFormats({ series, categories, position }: ChartPlot): (NumberFormat | null)[][] {
  return series.map(({ values, formatCodes }) =>
    categories.map((_, i) => numberFormatFromCode(formatCodes[position(i)], values[position(i)]) ?? null),
  );
}

/** A title that was neither written nor deleted shows the name of the only series. */
function titleText({ chart, series }: ChartPlot): string | undefined {
  const title = xmlChild(chart, "title");
  if (!title) return undefined;
  const words = xmlChild(title, "tx");
  if (words) return readTitleText(words) || undefined;
  return series.length === 1 ? series[0].name : undefined;
}

/** The words may also come from a cell. */
function readTitleText(words: XmlNode): string {
  return readRichText(words) || readCachedPoints(words).join(" ").trim();
}

function applySeries(spec: ChartSpec, { type, position }: ChartPlot, series: readonly NamedSeries[]): void {
  for (const { id, look, points, isLine, isSecondary } of series) {
    const isOverBars = isLine && type !== "line";
    patchSeriesSpec(spec, id, {
      ...look,
      ...(isOverBars && { shape: "line", axis: isSecondary ? "y2" : undefined }),
    });
    for (const [index, { exploded: _, ...point }] of points) {
      patchPointSpec(spec, pointKey(id, position(index)), point);
    }
  }
}

function applyBars(spec: ChartSpec, { type, element }: ChartPlot): void {
  if (type === "line") return;
  const gapWidth = chartNumber(element, "gapWidth");
  const overlap = chartNumber(element, "overlap");
  spec.bars = {
    ...spec.bars,
    ...(gapWidth !== undefined && { gapWidth: Math.round(gapWidth) }),
    ...(type === "clusteredBar" && overlap !== undefined && { seriesGap: Math.max(0, -overlap) }),
  };
  if (type !== "clusteredBar") spec.stackOrder = "firstAtBottom";
}

function applyLabels(spec: ChartSpec, plot: ChartPlot, series: readonly NamedSeries[]): void {
  const bars = series.filter(({ isLine }) => !isLine);
  const plan = labelPlan(plot);
  const isStack = spec.type === "stackedBar" || spec.type === "stackedBar100";
  const [only] = bars;
  if (isStack && bars.length === 1 && areDragged(only.labels) && showsSomeLabel(only)) {
    applyTotalLabels(spec, only, plan);
    spec.labels = { ...spec.labels, segments: { ...spec.labels?.segments, visible: false } };
  } else {
    applySeriesLabels(spec, "segments", bars, plan);
    if (plot.totals) applyTotalLabels(spec, plot.totals, plan);
    else if (spec.labels?.totals) spec.labels.totals = { ...spec.labels.totals, visible: false };
  }
  applySeriesLabels(
    spec,
    "points",
    series.filter(({ isLine }) => isLine),
    plan,
  );
}

function labelPlan({ element, position, sumAt, context }: ChartPlot): LabelPlan {
  const isClustered = chartValue(element, "grouping") === "clustered";
  return { position, sumAt, text: context.text, usualPos: isClustered ? "outEnd" : undefined };
}

function applyAxes(spec: ChartSpec, { chart, element, context, series }: ChartPlot): void {
  const area = xmlChild(chart, "plotArea");
  const ofCategories = categoryAxis(area);
  const ofValues = xmlChildren(area, "valAx");
  const mainIds = axisIds(element);
  const isMain = (axis: XmlElement) => mainIds.includes(chartValue(axis, "axId") ?? "");
  const first = ofValues.find(isMain) ?? ofValues[0];
  const second = series.some(({ isSecondary }) => isSecondary)
    ? ofValues.find((axis) => !isMain(axis))
    : undefined;
  const codeOf = (isOnSecond: boolean) =>
    series.find(({ isSecondary }) => isSecondary === isOnSecond)?.formatCodes[0];

  if (ofCategories) mergeAxis(spec, "x", readCategoryAxis(ofCategories, context));
  if (first) {
    dropFittedRange(spec, series);
    const code = codeOf(false);
    const axis = readValueAxis(first, context, spec.type === "stackedBar100" ? "0%" : code);
    // Lines keep their own values, of which the file's axis shows shares.
    if (spec.type === "line" && chartValue(element, "grouping") === "percentStacked") {
      axis.labels = { ...axis.labels, format: numberFormatFromCode(code) ?? GENERAL_FORMAT };
    }
    mergeAxis(spec, "y", spec.type === "stackedBar100" ? inPercent(axis) : axis);
  }
  if (second) mergeAxis(spec, "y2", readValueAxis(second, context, codeOf(true)));
}

/** Files count this axis in shares of one. */
function inPercent({ min, max, ticks, ...axis }: AxisSpec): AxisSpec {
  const percent = (share: number | undefined) => share && roundTo(100 * share, 2);
  return withoutUnset({
    ...axis,
    min: percent(min),
    max: percent(max),
    ticks: withoutUnset({ ...ticks, step: percent(ticks?.step) }),
  });
}

/** An automatic axis starts at zero, unless the values lie closer together than this share of the largest. */
const CLOSE_SHARE = 1 / 6;

function dropFittedRange(spec: ChartSpec, series: readonly FileSeries[]): void {
  const values = series.flatMap((each) => each.values).filter((value) => value !== undefined);
  const low = values.reduce((least, value) => Math.min(least, value), Number.POSITIVE_INFINITY);
  const high = values.reduce((most, value) => Math.max(most, value), Number.NEGATIVE_INFINITY);
  if (!spec.axes?.y || high - low < CLOSE_SHARE * high) return;
  const { min: _min, max: _max, ticks: _ticks, ...axis } = spec.axes.y;
  spec.axes = { ...spec.axes, y: axis };
}

function applyRing({ table, spec }: ChartModel, plot: ChartPlot): void {
  const [series] = plot.series;
  const { look, points, values } = series;
  const slices = table.series.map(({ id }) => id);
  slices.forEach((id, i) => {
    const { fill, exploded, ...point } = points.get(i) ?? {};
    patchSeriesSpec(spec, id, withoutUnset({ ...look, ...point, color: fill ?? look.color }));
    if (exploded) patchPointSpec(spec, pointKey(id, 0), { exploded });
  });
  const angle = chartNumber(plot.element, "firstSliceAng");
  spec.donut = {
    ...spec.donut,
    holePercent: chartNumber(plot.element, "holeSize") ?? 0,
    ...(angle && slices.length > 0 && { rotation: { seriesId: slices[0], edge: "start", angle } }),
  };
  const total = values.reduce<number>((sum, value = 0) => sum + value, 0);
  applySliceLabels(spec, slices, series, { ...labelPlan(plot), sumAt: () => total });
}

const LEGEND_PLACES: Readonly<Record<string, LegendPosition>> = { t: "tc", b: "bc", l: "lt" };

function applyLegend({ table, spec }: ChartModel, { chart, context, type, series }: ChartPlot): void {
  const legend = xmlChild(chart, "legend");
  const isShown = legend !== null && readChartFlag(legend, "delete") !== true;
  placeLegend(
    spec,
    table,
    isShown ? (LEGEND_PLACES[chartValue(legend, "legendPos") ?? "r"] ?? "rt") : undefined,
  );
  if (!isShown) return;
  const style = { ...context.text, ...readTextStyle(legend, context) };
  spec.legend = { ...spec.legend, label: { ...spec.legend?.label, visible: true, style } };
  for (const entry of xmlChildren(legend, "legendEntry")) {
    if (readChartFlag(entry, "delete") !== true) continue;
    const order = chartNumber(entry, "idx");
    const row = type === "donut" ? order : series.findIndex((each) => each.order === order);
    const dropped = row === undefined ? undefined : table.series[row];
    if (dropped) setSeriesLabelPlace(spec, [dropped.id], "hidden");
  }
}
