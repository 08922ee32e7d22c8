import { area, line } from "d3-shape";
import { clamp } from "../../base/clamp";
import { withAlpha } from "../../base/color";
import type { Point } from "../../base/rect";
import { pointKey } from "../../kernel/model/chartModel";
import { resolveColor } from "../../kernel/model/palette";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { joinByKey } from "../draw/transitions";
import { isHorizontalChart, pointAcrossAxes, shownPixel } from "../layout/barGeometry";
import type { ChartScales, PlotRect, RenderModel, RenderSeries } from "../layout/renderModel";
import {
  type AreaMark,
  areaAttributes,
  type LineMark,
  type LineMarker,
  lineAttributes,
  lineHitAttributes,
  lineMarkerAttributes,
} from "./markAttrs";

export const AREA_OPACITY = 0.25;
/** Width of the unseen line that takes the pointer. */
const HIT_WIDTH_PX = 12;

/** Draws the series that are lines, above all bars, and their areas beneath everything. */
export function paintLines(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  const areas = ensureLayerGroup(marks, "pv-areas").lower();
  joinByKey(areas, "path.pv-area", lineAreas(model, scales), areaAttributes);

  const paths = linePaths(model, scales);
  const unfilled = { fill: "none", "stroke-linejoin": "round", "stroke-linecap": "round" };
  const drawn = [
    joinByKey(marks, "path.pv-line", paths, (path) => ({ ...lineAttributes(path), ...unfilled })),
    joinByKey(marks, "path.pv-ghost-hit.pv-line-hit", paths, (path) => ({
      ...lineHitAttributes(path),
      fill: "none",
      stroke: "transparent",
      "stroke-width": HIT_WIDTH_PX,
    })),
    joinByKey(marks, "path.pv-line-pt", lineMarkers(model, scales), (marker) => ({
      ...lineMarkerAttributes(marker, model.spec.markerRadius),
      stroke: model.ground,
      "stroke-width": 1,
    })),
  ].flatMap((selection): SVGElement[] => selection.nodes());
  keepOnTop(marks, drawn);
}

interface LinePath extends LineMark {
  key: string;
}

export function linePaths(model: RenderModel, scales: ChartScales): LinePath[] {
  return lineSeries(model).map((series) => {
    const path = line<LinePoint>(
      ({ x }) => x,
      ({ y }) => y,
    ).defined(({ isDrawn }) => isDrawn);
    const outline = model.spec.series?.[series.id]?.outline;
    return { key: series.id, series, outline, d: path(shownLinePoints(model, scales, series)) ?? "" };
  });
}

/** One marker per value, also for series whose markers are hidden. */
export function lineMarkers(model: RenderModel, scales: ChartScales): LineMarker[] {
  return lineSeries(model).flatMap((series) => {
    const shape = model.spec.series?.[series.id]?.marker ?? "none";
    return linePoints(model, scales, series)
      .filter((point) => point.isDrawn && isInPlot(point, scales.plot))
      .map(({ x, y, index }) => ({
        key: pointKey(series.id, index),
        cx: x,
        cy: y,
        color: series.color,
        shape,
      }));
  });
}

interface LineArea extends AreaMark {
  key: string;
}

/**
 * The area between each line and zero, or the edge of the plot that is nearest to zero. The largest area comes first.
 */
export function lineAreas(model: RenderModel, scales: ChartScales): LineArea[] {
  const { spec, palette } = model;
  if (spec.lineFill !== true) return [];
  const { plot } = scales;
  return lineSeries(model)
    .toSorted((a, b) => absoluteSum(b) - absoluteSum(a))
    .map((series) => {
      const path = area<LinePoint>().defined(({ isDrawn }) => isDrawn);
      const base = shownPixel(scales, series.yAxis, 0);
      const across = ({ x }: LinePoint) => clamp(x, plot.left, plot.right);
      const down = ({ y }: LinePoint) => clamp(y, plot.top, plot.bottom);
      if (isHorizontalChart(scales)) path.x0(base).x1(across).y(down);
      else path.x(across).y0(base).y1(down);
      const fill = resolveColor(spec.series?.[series.id]?.areaFill, palette);
      return {
        key: series.id,
        series,
        fill: fill ?? withAlpha(series.color, AREA_OPACITY),
        d: path(withCrossings(linePoints(model, scales, series), plot)) ?? "",
      };
    });
}

export interface LinePoint extends Point {
  /** The category. */
  index: number;
  /** False where the line has a gap. */
  isDrawn: boolean;
}

/** The points that a line runs through. Empty cells are among them only where they break the line. */
export function linePoints(
  { spec, categories }: RenderModel,
  scales: ChartScales,
  { values, yAxis }: RenderSeries,
): LinePoint[] {
  return categories.flatMap((_, index) => {
    const value = values[index] ?? Number.NaN;
    if (spec.lineGaps !== "break" && !Number.isFinite(value)) return [];
    const point = pointAcrossAxes(scales, scales.xCat(index), scales.toPixel(yAxis, value));
    const isDrawn = Number.isFinite(point.x) && Number.isFinite(point.y);
    return [{ ...point, index, isDrawn }];
  });
}

/** The visible points of a line. Where it crosses an edge of the plot, a point is added and a gap begins or ends. */
export function shownLinePoints(model: RenderModel, scales: ChartScales, series: RenderSeries): LinePoint[] {
  const { plot } = scales;
  return withCrossings(linePoints(model, scales, series), plot).map((point) =>
    isInPlot(point, plot) ? point : { ...point, isDrawn: false },
  );
}

/** Points may lie this far beyond the edge that they belong to. */
const EDGE_TOLERANCE_PX = 0.5;

const isInPlot = ({ x, y }: Point, { left, right, top, bottom }: PlotRect) =>
  x >= left - EDGE_TOLERANCE_PX &&
  x <= right + EDGE_TOLERANCE_PX &&
  y >= top - EDGE_TOLERANCE_PX &&
  y <= bottom + EDGE_TOLERANCE_PX;

function withCrossings(points: readonly LinePoint[], plot: PlotRect): readonly LinePoint[] {
  if (points.every((point) => !point.isDrawn || isInPlot(point, plot))) return points;
  return points.flatMap((to, i) => {
    const from = points[i - 1];
    return from?.isDrawn && to.isDrawn ? [...edgeCrossings(from, to, plot), to] : [to];
  });
}

/** The points between two others at which the line leaves or enters the plot, or would if it were longer. */
function edgeCrossings(from: LinePoint, to: LinePoint, { left, right, top, bottom }: PlotRect): LinePoint[] {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const shares = [(left - from.x) / dx, (right - from.x) / dx, (top - from.y) / dy, (bottom - from.y) / dy];
  return shares
    .filter((share) => share > 0 && share < 1)
    .sort((a, b) => a - b)
    .map((share) => ({ ...from, x: from.x + share * dx, y: from.y + share * dy }));
}

const lineSeries = ({ spec, series }: RenderModel) =>
  spec.type === "scatter" ? [] : series.filter(({ shape }) => shape === "line");

const absoluteSum = ({ values }: RenderSeries) =>
  values.reduce((sum, value) => (Number.isFinite(value) ? sum + Math.abs(value) : sum), 0);

/** Marks that are new in the chart are appended, so bars may have come to lie over the lines. */
function keepOnTop(marks: ChartLayer, elements: readonly SVGElement[]) {
  const layer = marks.node();
  if (!layer) return;
  const last = Array.from(layer.children).slice(layer.children.length - elements.length);
  if (elements.some((element, index) => element !== last[index])) layer.append(...elements);
}
