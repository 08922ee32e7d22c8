// Learns the common look of a company's bar charts.

import { clamp } from "../../base/clamp";
import { plainCopy } from "../../base/plainCopy";
import { countNoun } from "../../base/words";
import { center } from "../../deck/components/geometry";
import type { ChartElement, Slide, TextElement } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import type { ElementStyles } from "../../deck/style/styleSchema";
import type { ChartModel, ChartType } from "../../kernel/model/chartModel";
import { legendPosition } from "../../kernel/model/legendGroups";
import type { Palette } from "../../kernel/model/palette";
import { seriesLabelPlace } from "../../kernel/model/seriesSettings";
import { lowerMedian, majority, mostCommon, shareWhere, wholeMedian } from "../statistics";
import {
  mutesOthers,
  readNamedColors,
  readSeriesColors,
  readSingleAndLineColors,
  visibleSeries,
} from "./chartColors";
import { MOST_SERIES_COLORS } from "./colorTraits";

type ChartLook = ElementStyles["chart"];
/** Each field may be missing from the measurements. */
type Measured<T> = { [Field in keyof T]?: T[Field] | undefined };

interface BarLabels {
  labels: boolean;
  position?: ChartLook["labelPosition"];
  totals?: boolean | undefined;
  fontSize?: number | undefined;
}

const BAR_TYPES: readonly ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar"];
const NUMBER_TEXT = /^[\s([+\-−–]*\d[\d.,\s]*%?\)?x?$/;
/** How far above its chart a total may be written, in points. */
const TOTALS_REACH = 14;
/** The most that a style's number format holds. */
const MOST_DECIMALS = 4;

/** The look has only the fields that were found. The notes are for the run's log. */
export function readChartLook(
  slides: readonly Slide[],
  palette: Palette,
): { chart: Measured<ChartLook>; notes: string[] } {
  const found = slides.flatMap(({ elements }) =>
    elementsOfKind(elements, "chart").map((chart) => ({ chart, elements })),
  );
  const bars = found.filter(({ chart }) => BAR_TYPES.includes(chart.spec.type));
  const charts = bars.map(({ chart }) => chart);
  const donuts = found.map(({ chart }) => chart).filter(({ spec }) => spec.type === "donut");
  const namedColors = readNamedColors([...charts, ...donuts], palette);
  const namedCount = Object.keys(namedColors).length;
  const { colors, muted } = readSeriesColors(
    bars.length > 0 ? charts : found.map(({ chart }) => chart),
    palette,
  );
  const common = plainCopy({
    fontSize: wholeMedian(
      found.map(({ chart }) => chart.spec.labels?.categories?.style?.fontSize),
      5,
      40,
    ),
    namedColors: namedCount > 0 ? namedColors : undefined,
    seriesColors: colors.length >= 2 ? colors.slice(0, MOST_SERIES_COLORS) : undefined,
  });
  if (bars.length === 0) return { chart: common, notes: [] };

  const look = plainCopy({
    ...labelLook(
      bars.map(({ chart, elements }) => readBarLabels(chart, elementsOfKind(elements, "text"), palette)),
    ),
    ...layoutLook(charts),
    muteOthers:
      charts.length >= 2 ? shareWhere(charts, (chart) => mutesOthers(chart, palette)) >= 0.25 : undefined,
    mutedColor: muted,
    ...readSingleAndLineColors(charts, palette),
  });
  const facts = [
    `${charts.length} bar charts read`,
    ...Object.entries(look).map(
      ([field, value]) => `${field} ${typeof value === "object" ? JSON.stringify(value) : value}`,
    ),
    ...(namedCount > 0 ? [countNoun(namedCount, "named colour")] : []),
  ];
  return {
    chart: { ...common, ...look },
    notes: [`charts: ${facts.join(", ")}`],
  };
}

/** A chart's own value labels or, where it has none, the figures that were typed into text boxes over it. */
function readBarLabels(chart: ChartElement, texts: readonly TextElement[], palette: Palette): BarLabels {
  const seriesCount = visibleSeries(chart, palette).length;
  const isStack = seriesCount > 1;
  const { segments, totals } = chart.spec.labels ?? {};
  if (segments?.visible) {
    return {
      labels: true,
      position: segments.position === "middle" || isStack ? "inside" : undefined,
      totals: isStack ? totals?.visible === true : undefined,
      fontSize: segments.style?.fontSize,
    };
  }
  if (totals?.visible) {
    return {
      labels: true,
      position: "outside",
      totals: isStack || undefined,
      fontSize: totals.style?.fontSize,
    };
  }

  const figures = texts.filter(
    (text) => liesOver(text, chart) && NUMBER_TEXT.test(elementPlainText(text).trim()),
  );
  const mostCategories = 0.6 * chart.table.categories.length;
  const labels = figures.length >= Math.max(2, mostCategories);
  return {
    labels,
    ...(labels &&
      isStack && { position: "inside", totals: figures.length >= mostCategories * (seriesCount + 1) }),
    fontSize: lowerMedian(figures.map(({ style }) => style.fontSize)),
  };
}

/** Nothing where texts beside the chart name its series. Other charts don't have these texts, and need a legend. */
function chartLegendPlace({ table, spec }: ChartModel): ChartLook["legend"] | undefined {
  if (table.series.every(({ id }) => seriesLabelPlace(spec, id) === "hidden")) return undefined;
  const position = legendPosition(spec) ?? "rt";
  if (position.startsWith("t")) return "top";
  return position.startsWith("b") ? "bottom" : "right";
}

function chartNumberFormat(charts: readonly ChartModel[]): ChartLook["numberFormat"] {
  const formats = charts
    .flatMap(({ spec: { labels, formats } }) => [
      labels?.segments?.format ?? formats?.value,
      labels?.totals?.format ?? formats?.total,
    ])
    .filter((format) => typeof format === "object");
  if (formats.length === 0) return undefined;
  const decimals = clamp(mostCommon(formats.map((format) => format.decimals ?? 0)) ?? 0, 0, MOST_DECIMALS);
  return {
    thousands: shareWhere(formats, ({ grouping }) => grouping !== false) >= 0.5,
    ...(decimals > 0 && { decimals }),
  };
}

function labelLook(charts: readonly BarLabels[]): Measured<ChartLook> {
  if (!majority(charts.map(({ labels }) => labels))) return { valueLabels: false };
  return {
    valueLabels: true,
    labelPosition: mostCommon(charts.map(({ position }) => position)),
    totals: majority(charts.map(({ totals }) => totals)),
    fontSize: wholeMedian(
      charts.map(({ fontSize }) => fontSize),
      5,
      40,
    ),
  };
}

function layoutLook(charts: readonly ChartModel[]): Measured<ChartLook> {
  const axes = charts.map(({ spec }) => spec.axes ?? {});
  return {
    gapWidth: wholeMedian(
      charts.map(({ spec }) => spec.bars?.gapWidth),
      0,
      500,
    ),
    valueAxis: majority(axes.map(({ y }) => y?.labels?.visible === true)),
    categoryAxisLine: majority(axes.map(({ x }) => x?.line?.visible !== false)),
    gridlines: majority(axes.map(({ y }) => y?.grid?.visible === true)),
    legend: mostCommon(charts.filter(({ table }) => table.series.length > 1).map(chartLegendPlace)),
    numberFormat: chartNumberFormat(charts),
  };
}

function liesOver(text: TextElement, chart: ChartElement): boolean {
  const { x, y } = center(text);
  return x >= chart.x && x <= chart.x + chart.w && y >= chart.y - TOTALS_REACH && y <= chart.y + chart.h;
}
