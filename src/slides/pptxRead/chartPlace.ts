// Where a chart stands whose plot was placed by hand in the file. Arrows and lines that people draw on a chart point at
// figures in its plot: the frame follows the plot here, not the plot the frame.
import { type ChartElement, type Frame, SLIDE_HEIGHT, SLIDE_WIDTH } from "../../deck/model/schemas";
import { isHorizontalSpec, isLineSpec } from "../../kernel/model/chartModel";
import { roundTo } from "../../kernel/model/numberFormat";
import { type XmlNode, xmlChild, xmlChildren } from "../geometry/ooxmlXml";
import { openFittedChartHost } from "../render/chartHost";
import { type AxisRange, writtenRange } from "./axisRange";
import { chartElement } from "./chartPlot";
import { chartNumber, chartValue } from "./chartValues";

/** How much room the texts around a plot take depends a little on the size of the chart. */
const MAX_DRAWINGS = 5;
const CLOSE_PX = 0.5;

/** The same chart with its plot where the file has it; unchanged if the file leaves that to the program. */
export function withPlacedPlot(chart: ChartElement, chartPart: XmlNode): ChartElement {
  const area = xmlChild(chartElement(chartPart), "plotArea");
  const written = writtenPlot(area, chart);
  if (!written || chart.rotation) return chart;
  const inner = isLineSpec(chart.spec) ? withinPoints(written, area, chart.table.categories.length) : written;
  const range = writtenRange(area);
  let frame: Frame = chart;
  for (let drawing = 0; drawing < MAX_DRAWINGS; drawing++) {
    const host = openFittedChartHost({ ...chart, w: frame.w, h: frame.h }, { palette: [] });
    const bounds = host.chart.getContentBounds();
    const drawn = host.chart.getScales()?.plot;
    const domain = host.chart.getRenderModel()?.yDomain;
    host.dispose();
    if (!drawn || !domain) return chart;
    const plot = chart.spec.type === "donut" ? squareIn(inner) : partOfAxis(inner, chart, range, domain);
    const [missingWidth, missingHeight] = [
      plot.w - (drawn.right - drawn.left),
      plot.h - (drawn.bottom - drawn.top),
    ];
    frame = {
      x: roundTo(plot.x - (drawn.left - bounds.x), 1),
      y: roundTo(plot.y - (drawn.top - bounds.y), 1),
      w: Math.max(1, roundTo(bounds.width + missingWidth, 1)),
      h: Math.max(1, roundTo(bounds.height + missingHeight, 1)),
    };
    if (Math.max(Math.abs(missingWidth), Math.abs(missingHeight)) < CLOSE_PX) break;
  }
  return { ...chart, ...withinSlide(frame, chart) };
}

/** The texts around the plot may need more room than in the file: the plot leaves it to them at the slide's edges. */
function withinSlide({ x, y, w, h }: Frame, written: Frame): Frame {
  const left = Math.max(x, Math.min(0, written.x));
  const top = Math.max(y, Math.min(0, written.y));
  const right = Math.min(x + w, Math.max(SLIDE_WIDTH, written.x + written.w));
  const bottom = Math.min(y + h, Math.max(SLIDE_HEIGHT, written.y + written.h));
  return { x: left, y: top, w: roundTo(right - left, 1), h: roundTo(bottom - top, 1) };
}

function writtenPlot(area: XmlNode, { x, y, w, h }: Frame): Frame | undefined {
  const layout = xmlChild(area, "layout", "manualLayout");
  const isInner = chartValue(layout, "layoutTarget") === "inner";
  const isFromEdge = ["xMode", "yMode"].every((mode) => chartValue(layout, mode) === "edge");
  const [left, top, width, height] = ["x", "y", "w", "h"].map((side) => chartNumber(layout, side) ?? 0);
  if (!isInner || !isFromEdge || width <= 0 || height <= 0) return undefined;
  return { x: x + left * w, y: y + top * h, w: width * w, h: height * h };
}

function squareIn({ x, y, w, h }: Frame): Frame {
  const side = Math.min(w, h);
  return { x: x + (w - side) / 2, y: y + (h - side) / 2, w: side, h: side };
}

/** Lines reach the edges of their plot here; in files they mostly begin and end half a category within. */
function withinPoints(plot: Frame, area: XmlNode, categories: number): Frame {
  const [axis] = xmlChildren(area, "valAx");
  if (chartValue(axis, "crossBetween") === "midCat" || categories < 2) return plot;
  const margin = plot.w / categories / 2;
  return { ...plot, x: plot.x + margin, w: plot.w - 2 * margin };
}

/** An axis without set ends may be shorter here than in the file, or longer. */
function partOfAxis(
  plot: Frame,
  { spec }: ChartElement,
  range: AxisRange | undefined,
  [low, high]: readonly [number, number],
): Frame {
  if (!range || range.high <= range.low) return plot;
  const share = (value: number) => (value - range.low) / (range.high - range.low);
  const [start, end] = [share(low), share(high)];
  return isHorizontalSpec(spec)
    ? { ...plot, x: plot.x + start * plot.w, w: (end - start) * plot.w }
    : { ...plot, y: plot.y + (1 - end) * plot.h, h: (end - start) * plot.h };
}
