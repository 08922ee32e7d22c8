import { growRect, type Point, type Rect } from "../../base/rect";
import { type PointKey, pointKey } from "../../kernel/model/chartModel";
import { pointAcrossAxes } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { shownLinePoints } from "../marks/lines";
import { type LineBox, lineBox } from "./crossingLines";

const DOT_HALF_PX = 4;

/** The room of a point on a line, whether it has a marker or not. */
export interface LineDot extends Rect {
  key: PointKey;
  seriesId: string;
  color: string;
}

/** The points of all lines, which labels keep off. */
export const lineDots = memoByModel((model, scales): LineDot[] =>
  model.series
    .filter(({ shape }) => shape === "line")
    .flatMap((series) =>
      model.categories.flatMap((_, index) => {
        const point = visibleLinePoint(model, scales, series, index);
        if (!point) return [];
        const dot = growRect({ ...point, width: 0, height: 0 }, DOT_HALF_PX);
        return [{ ...dot, key: pointKey(series.id, index), seriesId: series.id, color: series.color }];
      }),
    ),
);

/** Each line from one point to the next. */
export const linePieces = (model: RenderModel, scales: ChartScales): LineBox[] =>
  model.series
    .filter(({ shape }) => shape === "line")
    .flatMap((series) => {
      const points = shownLinePoints(model, scales, series);
      return points.slice(1).flatMap((to, index) => {
        const from = points[index];
        if (!from.isDrawn || !to.isDrawn) return [];
        return [lineBox({ x1: from.x, y1: from.y, x2: to.x, y2: to.y, width: 1 })];
      });
    });

/** Nothing for an empty cell, and where the axes don't reach. */
export function visibleLinePoint(
  model: RenderModel,
  scales: ChartScales,
  { values, yAxis }: RenderSeries,
  index: number,
): Point | undefined {
  const value = values[index];
  const [low, high] = (yAxis === 1 && model.yRightDomain) || model.yDomain;
  if (!(value >= low && value <= high) || !scales.xInPlot(index)) return undefined;
  const point = pointAcrossAxes(scales, scales.xCat(index), scales.toPixel(yAxis, value));
  return Number.isFinite(point.x) && Number.isFinite(point.y) ? point : undefined;
}
