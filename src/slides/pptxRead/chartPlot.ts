import type { ChartInputType } from "../../chartInput/chartInputTypes";
import type { Theme } from "../../deck/model/schemas";
import { type XmlNode, xmlAttr, xmlChild, xmlChildren, xmlLocalName } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import { displayMagnitude, isReversedAxis, ownFormatCode } from "./chartAxes";
import { showsSomeLabel, showsSums } from "./chartLabels";
import { type FileSeries, readSeries } from "./chartSeries";
import {
  type ChartContext,
  type ChartSurroundings,
  chartValue,
  readCategories,
  readChartFlag,
  readTextStyle,
} from "./chartValues";
import { readDataLabels } from "./dataLabels";

type PlotKind = "bar" | "line" | "ring";

/** The data of a chart part, in the order in which a chart document has it. */
export interface ChartPlot {
  type: ChartInputType;
  /** The whole chart, and in it the plot that decides about its type. */
  chart: XmlElement;
  element: XmlElement;
  context: ChartContext;
  isHorizontal: boolean;
  categories: string[];
  /** Bars before lines, in the order of the file. Only of lying clusters the upper one is the first. */
  series: FileSeries[];
  /** The series whose labels say how high the stacks are. It isn't among the others. */
  totals?: FileSeries;
  /** Maps a category of the file to its place in `categories`. */
  position: (index: number) => number;
  /** The height of the stack at a category of the file. */
  sumAt: (index: number) => number;
}

/** The size of texts that have none in the file. */
const USUAL_FONT_SIZE = 10;

const PLOT_KINDS: Readonly<Record<string, PlotKind>> = {
  barChart: "bar",
  bar3DChart: "bar",
  lineChart: "line",
  line3DChart: "line",
  pieChart: "ring",
  pie3DChart: "ring",
  doughnutChart: "ring",
  doughnut3DChart: "ring",
};
/** Plots that may lie over another; all of them are drawn as lines. */
const OVERLAY_PLOTS = ["lineChart", "line3DChart", "areaChart"];

/** The `chart` element of a chart part. */
export function chartElement(chartPart: XmlNode): XmlElement | null {
  return xmlChild(chartPart, "chart");
}

/** Nothing for kinds of charts that aren't read. */
export function readPlot(
  chartPart: XmlNode,
  theme: Theme,
  surroundings: ChartSurroundings,
): ChartPlot | undefined {
  const chart = chartElement(chartPart);
  const area = xmlChild(chart, "plotArea");
  const { main: element, all: plots } = findPlots(area);
  if (!chart || !element || xmlChildren(element, "ser").length === 0) return undefined;
  const kind = kindOf(element);
  const usual = readTextStyle(chart.parentElement, surroundings);
  const text = { fontSize: USUAL_FONT_SIZE * surroundings.pointFactor, ...usual };
  const context: ChartContext = { ...surroundings, text, isRing: kind === "ring" };

  const all = readAllSeries(plots, element, context, theme);
  const grouping = chartValue(element, "grouping");
  const isStacked = kind === "bar" && (grouping === "stacked" || grouping === "percentStacked");
  const isHorizontal = kind === "bar" && chartValue(element, "barDir") === "bar";
  const totals = isStacked && grouping === "stacked" ? findTotals(all) : undefined;
  const series = all.filter((each) => each !== totals);
  const sumAt = (index: number) => sumOfBars(series, index);
  const named = plots.flatMap((plot) => xmlChildren(plot, "ser")).map((each) => xmlChild(each, "cat"));
  const names = readCategories(
    named.find((categories) => categories !== null),
    ownFormatCode(categoryAxis(area)),
  );
  const count = Math.max(names.length, ...series.map(({ values }) => values.length));

  // Lying bars begin at the bottom of the page, unless their axis is turned round.
  const isReversed = kind !== "ring" && isHorizontal !== isReversedAxis(categoryAxis(area));
  const position = (index: number) => (isReversed ? count - 1 - index : index);
  const bars = series.filter(({ isLine }) => !isLine);
  const isLastFirst = !isStacked && isHorizontal && isReversed;
  return {
    type: chartType(kind, grouping, series),
    chart,
    element,
    context,
    isHorizontal,
    categories: Array.from({ length: count }, (_, i) => names[position(i)] ?? String(position(i) + 1)),
    series: [...(isLastFirst ? bars.reverse() : bars), ...series.filter(({ isLine }) => isLine)],
    totals,
    position,
    sumAt,
  };
}

export function categoryAxis(area: XmlNode): XmlElement | null {
  return xmlChild(area, "catAx") ?? xmlChild(area, "dateAx");
}

export function axisIds(plot: XmlElement): string[] {
  return xmlChildren(plot, "axId").map((axis) => xmlAttr(axis, "val") ?? "");
}

function kindOf(plot: XmlElement): PlotKind | undefined {
  const name = xmlLocalName(plot);
  return Object.hasOwn(PLOT_KINDS, name) ? PLOT_KINDS[name] : undefined;
}

const isBarPlot = (plot: XmlElement) => kindOf(plot) === "bar";
export const isRingPlot = (plot: XmlElement) => kindOf(plot) === "ring";

/** The plot that decides about the chart's type, and all those that are read. Bars have lines over them. */
export function findPlots(area: XmlNode): { main?: XmlElement; all: XmlElement[] } {
  const plots = xmlChildren(area);
  const main = plots.find(isBarPlot) ?? plots.find((plot) => kindOf(plot) !== undefined);
  if (!main) return { all: [] };
  const isOver = (plot: XmlElement) =>
    !isRingPlot(main) && (kindOf(plot) === kindOf(main) || OVERLAY_PLOTS.includes(xmlLocalName(plot)));
  return { main, all: plots.filter((plot) => plot === main || isOver(plot)) };
}

function readAllSeries(
  plots: readonly XmlElement[],
  main: XmlElement,
  context: ChartContext,
  theme: Theme,
): FileSeries[] {
  const kind = kindOf(main);
  const mainAxes = axisIds(main);
  const seriesCount = plots.reduce((count, plot) => count + xmlChildren(plot, "ser").length, 0);
  let order = 0;
  const series = plots.flatMap((plot) => {
    const isLine = kindOf(plot) !== "bar" && kind !== "ring";
    const varies = readChartFlag(plot, "varyColors");
    const valueAxis = xmlChildren(plot.parentElement, "valAx").find((axis) =>
      axisIds(plot).includes(chartValue(axis, "axId") ?? ""),
    );
    const place = {
      isLine,
      magnitude: displayMagnitude(valueAxis),
      isSecondary: isLine && !axisIds(plot).every((id) => mainAxes.includes(id)),
      hasMarkers: readChartFlag(plot, "marker") === true,
      variesColors: kind === "ring" ? varies !== false : varies === true && !isLine && seriesCount === 1,
      labels: readDataLabels(xmlChild(plot, "dLbls"), undefined, context),
    };
    return xmlChildren(plot, "ser").map((each, i) =>
      readSeries(each, { ...place, order: order++, number: i + 1 }, context, theme),
    );
  });
  // Further series of a ring would be rings around it.
  return kind === "ring" ? series.slice(0, 1) : series;
}

function chartType(
  kind: PlotKind | undefined,
  grouping: string | undefined,
  series: readonly FileSeries[],
): ChartInputType {
  if (kind === "ring") return "donut";
  // Only bar charts have a second value axis; all of their series may be lines.
  if (kind === "line") return series.some(({ isSecondary }) => isSecondary) ? "clusteredBar" : "line";
  if (grouping === "percentStacked") return "stackedBar100";
  // A cluster keeps a place free for each line, which would push a single bar aside.
  const isBarUnderLines = series.length > 1 && series.filter(({ isLine }) => !isLine).length === 1;
  return grouping === "stacked" || isBarUnderLines ? "stackedBar" : "clusteredBar";
}

/**
 * Stacks have no totals in PowerPoint, so people lay an invisible series with labels over them. An invisible line may
 * as well carry other figures.
 */
function findTotals(series: readonly FileSeries[]): FileSeries | undefined {
  const bars = series.filter(({ isLine }) => !isLine);
  const [last] = bars.slice(1).slice(-1);
  if (last?.isHidden && showsSomeLabel(last)) return last;
  const sumAt = (index: number) => sumOfBars(bars, index);
  return series.find(
    (each) => each.isLine && each.isHidden && showsSomeLabel(each) && showsSums(each, { sumAt }),
  );
}

function sumOfBars(series: readonly FileSeries[], index: number): number {
  return series.reduce((sum, { isLine, values }) => sum + (isLine ? 0 : (values[index] ?? 0)), 0);
}
