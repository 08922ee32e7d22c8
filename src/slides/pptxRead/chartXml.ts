import { chartArgsToModel } from "../../chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { placeLegend } from "../../chartInput/legendRules";
import type { Theme } from "../../deck/model/schemas";
import { chartPaletteFromTheme } from "../../deck/style/chartRules";
import {
  type ChartModel,
  type ChartSpec,
  type LegendPosition,
  pointKey,
} from "../../kernel/model/chartModel";
import { PERCENT_FORMAT } from "../../kernel/model/numberFormat";
import { setSeriesLabelPlace } from "../../kernel/model/seriesSettings";
import { patchPointSpec, patchSeriesSpec, withoutUnset } from "../../kernel/model/specOverrides";
import { type XmlNode, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { mergeAxis, readChartAxis } from "./chartAxes";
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
  chartNumber,
  chartValue,
  readChartFlag,
  readRichText,
  readTextStyle,
  readTitleStyle,
} from "./chartValues";
import type { OoxmlPalette } from "./colors";

/**
 * The chart of a PowerPoint chart part, for a frame of this size in points. Nothing for kinds of charts that
 * aren't read; throws where the data makes no chart. `pointFactor`: stage points in a point of the file.
 */
export function chartFromXml(
  chartPart: XmlNode,
  palette: OoxmlPalette,
  theme: Theme,
  frame: { w: number; h: number },
  pointFactor = 1,
): ChartModel | undefined {
  const plot = readPlot(chartPart, palette, theme, pointFactor);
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
  return model;
}

/** The title of a chart part, also of one that `chartFromXml` doesn't read; an empty text without one. */
export function chartTitleFromXml(chartPart: XmlNode): string {
  return readRichText(xmlChild(chartElement(chartPart), "title", "tx"));
}

type NamedSeries = FileSeries & { id: string };

/** Far more than a slide can show. A few bytes of a broken file can ask for any number. */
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
    // Labels that nobody sees yet don't change anything else.
    value_labels: false,
  });
  const { table, spec } = chartArgsToModel(input, chartPaletteFromTheme(theme));
  if (spec.title) {
    const { fontSize, color } = readTitleStyle(xmlChild(chart, "title"), context);
    const usual = 1.2 * (context.text.fontSize ?? 0);
    spec.title = { ...spec.title, fontSize: fontSize ?? usual, align: "center", ...(color && { color }) };
  }
  if (type !== "donut") {
    table.values = rows.map((row) => row.map((value) => value ?? ""));
    if (chartValue(chart, "dispBlanksAs") === "gap") spec.lineGaps = "break";
  }
  return { table, spec };
}

/** A title without words says the name of the only series. */
function titleText({ chart, series }: ChartPlot): string | undefined {
  const title = xmlChild(chart, "title");
  if (!title) return undefined;
  return readRichText(xmlChild(title, "tx")) || (series.length === 1 ? series[0].name : undefined);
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

function applyBars(spec: ChartSpec, { type, element, isHorizontal }: ChartPlot): void {
  if (type === "line") return;
  const gapWidth = chartNumber(element, "gapWidth");
  const overlap = chartNumber(element, "overlap");
  spec.bars = {
    ...spec.bars,
    ...(gapWidth !== undefined && { gapWidth: Math.round(gapWidth) }),
    ...(type === "clusteredBar" && overlap !== undefined && { seriesGap: Math.max(0, -overlap) }),
  };
  if (isHorizontal && type !== "clusteredBar") spec.stackOrder = "firstAtBottom";
}

function applyLabels(spec: ChartSpec, plot: ChartPlot, series: readonly NamedSeries[]): void {
  const bars = series.filter(({ isLine }) => !isLine);
  const plan = labelPlan(plot);
  const isStack = spec.type === "stackedBar" || spec.type === "stackedBar100";
  const [only] = bars;
  if (isStack && bars.length === 1 && only.labels.moved && showsSomeLabel(only, plan.count)) {
    applyTotalLabels(spec, only, plan);
    spec.labels = { ...spec.labels, segments: { ...spec.labels?.segments, visible: false } };
  } else {
    applySeriesLabels(spec, "segments", bars, plan);
    if (plot.totals) applyTotalLabels(spec, { ...plot.totals, isHidden: false }, plan);
    else if (spec.labels?.totals) spec.labels.totals = { ...spec.labels.totals, visible: false };
  }
  applySeriesLabels(
    spec,
    "points",
    series.filter(({ isLine }) => isLine),
    plan,
  );
}

function labelPlan({ categories, position, sourceFormat, context }: ChartPlot): LabelPlan {
  return { count: categories.length, position, sourceFormat, text: context.text };
}

function applyAxes(spec: ChartSpec, { chart, element, context, series, sourceFormat }: ChartPlot): void {
  const area = xmlChild(chart, "plotArea");
  const ofCategories = categoryAxis(area);
  const ofValues = xmlChildren(area, "valAx");
  const mainIds = axisIds(element);
  const isMain = (axis: XmlElement) => mainIds.includes(chartValue(axis, "axId") ?? "");
  const first = ofValues.find(isMain) ?? ofValues[0];
  const second = series.some(({ isSecondary }) => isSecondary)
    ? ofValues.find((axis) => !isMain(axis))
    : undefined;
  const format = spec.type === "stackedBar100" ? PERCENT_FORMAT : sourceFormat;

  if (ofCategories) {
    const { min: _min, max: _max, ...axis } = readChartAxis(ofCategories, context);
    mergeAxis(spec, "x", axis);
  }
  if (first) {
    dropFittedRange(spec, series);
    const axis = readChartAxis(first, context, format);
    // Lines keep their own values, of which the file's axis shows shares.
    if (spec.type === "line" && chartValue(element, "grouping") === "percentStacked") {
      axis.labels = { ...axis.labels, format: sourceFormat };
    }
    mergeAxis(spec, "y", axis);
  }
  if (second) mergeAxis(spec, "y2", readChartAxis(second, context));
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
  const [{ look, points, labels }] = plot.series;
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
  applySliceLabels(spec, slices, labels, labelPlan(plot));
}

const LEGEND_PLACES: Readonly<Record<string, LegendPosition>> = { t: "tc", b: "bc", l: "lt" };

function applyLegend({ table, spec }: ChartModel, { chart, context, type, series }: ChartPlot): void {
  const legend = xmlChild(chart, "legend");
  const isShown = legend !== null && readChartFlag(legend, "delete") !== true;
  const namesSlices = type === "donut" && !isShown && series[0].labels.categoryName;
  placeLegend(
    spec,
    table,
    isShown ? (LEGEND_PLACES[chartValue(legend, "legendPos") ?? "r"] ?? "rt") : undefined,
  );
  if (namesSlices) {
    setSeriesLabelPlace(
      spec,
      table.series.map(({ id }) => id),
      "start",
    );
  }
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
