import { clamp } from "../../base/clamp";
import type { Point, Rect } from "../../base/rect";
import { barRatios } from "../../kernel/values/barRatios";
import type { ChartScales, RenderModel, ValueAxisIndex } from "./renderModel";

/** Categories run down the page and values across it. */
export function isHorizontalChart({ orientation }: ChartScales): boolean {
  return orientation === "left" || orientation === "right";
}

/** The point at a position on the category axis and one on the value axis. */
export function pointAcrossAxes(scales: ChartScales, categoryPx: number, valuePx: number): Point {
  return isHorizontalChart(scales) ? { x: valuePx, y: categoryPx } : { x: categoryPx, y: valuePx };
}

/** Where a value stands on its axis; values beyond the ends of the axis stand at them. */
export function shownPixel(scales: ChartScales, axis: ValueAxisIndex, value: number): number {
  const { left, right, top, bottom } = scales.plot;
  const px = scales.toPixel(axis, value);
  return isHorizontalChart(scales) ? clamp(px, left, right) : clamp(px, top, bottom);
}

/** Thickness of all bars at one category with the gaps between them. */
export function barGroupWidth(model: RenderModel, scales: ChartScales): number {
  if (model.spec.type === "clusteredBar") return clusterWidths(model, scales).cluster;
  return Math.max(0, barRatios(model.spec, model.series.length).singleBarRatio * scales.xCatBandwidth());
}

/**
 * The visible part of a bar around `centre` on the category axis, between two values; undefined if one of them has no
 * position. A bar outside the axis' range has no length.
 */
export function barRect(
  scales: ChartScales,
  axis: ValueAxisIndex,
  centre: number,
  thickness: number,
  from: number,
  to: number,
): Rect | undefined {
  const a = shownPixel(scales, axis, from);
  const b = shownPixel(scales, axis, to);
  if (![a, b, centre, thickness].every(Number.isFinite)) return undefined;
  const start = Math.min(a, b);
  const length = Math.abs(b - a);
  return isHorizontalChart(scales)
    ? { x: start, y: centre - thickness / 2, width: length, height: thickness }
    : { x: centre - thickness / 2, y: start, width: thickness, height: length };
}

/** False for a bar of which the plot shows nothing. */
export const hasArea = ({ width, height }: Rect) => width > 0 && height > 0;

/** Height of the 100 % line of a chart in percent; nothing without categories, or where the axis ends before it. */
export function hundredPercentY({ categories }: RenderModel, scales: ChartScales): number | undefined {
  const y = scales.toPixel(0, 100);
  return categories.length > 0 && y >= scales.plot.top - 0.5 ? y : undefined;
}

/** The bar of one series in a cluster; series drawn as lines leave their slot empty. */
export function clusteredBarRect(
  model: RenderModel,
  scales: ChartScales,
  seriesIndex: number,
  categoryIndex: number,
): Rect | undefined {
  const series = model.series[seriesIndex];
  const centre = clusterBarCentre(model, scales, seriesIndex, categoryIndex);
  const { bar } = clusterWidths(model, scales);
  return barRect(scales, series.yAxis, centre, bar, 0, series.values[categoryIndex] ?? 0);
}

/** Where the bar of a series stands on the category axis. */
export function clusterBarCentre(
  model: RenderModel,
  scales: ChartScales,
  seriesIndex: number,
  categoryIndex: number,
): number {
  const { bar, gap, cluster } = clusterWidths(model, scales);
  return scales.xCat(categoryIndex) - cluster / 2 + seriesIndex * (bar + gap) + bar / 2;
}

/** Thickness of one bar, the gaps beside it and the whole cluster. */
export function clusterWidths({ spec, series }: RenderModel, scales: ChartScales) {
  const { clusterBarRatio, seriesGapRatio } = barRatios(spec, series.length);
  const bar = Math.max(0, clusterBarRatio * scales.xCatBandwidth());
  const gap = seriesGapRatio * bar;
  return { bar, gap, cluster: series.length * bar + Math.max(0, series.length - 1) * gap };
}
