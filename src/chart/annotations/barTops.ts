import type { Rect } from "../../base/rect";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { barGroupWidth, barRect, clusteredBarRect, shownPixel } from "../layout/barGeometry";
import { columnExtents } from "../layout/columnExtents";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";

/** Something that the arrows over a chart stay above, in an upright view. */
export interface BarTop {
  left: number;
  right: number;
  top: number;
  /** Labels only: they may stand on a bar or on each other. */
  bottom?: number;
}

/** Half the width that a point of a line takes. */
const POINT_HALF_PX = 2;
/** Distance between a bar or point and its label, or between two labels on each other, at most. */
const LABEL_STACK_GAP_PX = 8;

/** Bars, points of lines and data labels. */
export function barTopObstacles(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[],
): BarTop[] {
  const bars = barRects(model, scales).map(({ x, y, width }) => ({ left: x, right: x + width, top: y }));
  const points = model.series
    .filter(({ shape }) => shape === "line")
    .flatMap(({ values, yAxis }) =>
      values.flatMap((value, index) => {
        const x = scales.xCat(index);
        const top = shownPixel(scales, yAxis, value);
        return Number.isFinite(x) && Number.isFinite(top)
          ? [{ left: x - POINT_HALF_PX, right: x + POINT_HALF_PX, top }]
          : [];
      }),
    );
  return [...bars, ...points, ...labelRects.map(labelTop)];
}

export const rectTop = ({ x, y, width }: Rect): BarTop => ({ left: x, right: x + width, top: y });

const labelTop = ({ x, y, width, height }: Rect): BarTop => ({
  left: x,
  right: x + width,
  top: y,
  bottom: y + height,
});

/** The highest of all that stands between two places; Infinity where nothing does. */
export function highestTop(tops: readonly BarTop[], from: number, to: number): number {
  const [left, right] = from < to ? [from, to] : [to, from];
  return tops.reduce(
    (highest, each) => (each.right > left && each.left < right ? Math.min(highest, each.top) : highest),
    Number.POSITIVE_INFINITY,
  );
}

/** The upper edge of the labels that stand on a point, or the point itself. */
export function liftAboveLabels(x: number, y: number, tops: readonly BarTop[]): number {
  let highest = y;
  const labels = tops.filter(
    (each): each is Required<BarTop> => each.bottom !== undefined && each.left <= x && x <= each.right,
  );
  labels.sort((a, b) => b.bottom - a.bottom);
  for (const { top, bottom } of labels) {
    if (top < highest && bottom >= highest - LABEL_STACK_GAP_PX) highest = top;
  }
  return highest;
}

/** One per bar of a cluster, otherwise one per column. */
const barRects = memoByModel((model, scales): Rect[] => {
  const { table, spec, categories, series } = model;
  const thickness = barGroupWidth(model, scales);
  const columnRects = (levelsOf: (index: number) => readonly [number, number]) =>
    categories.flatMap((_, i) => barRect(scales, 0, scales.xCat(i), thickness, ...levelsOf(i)) ?? []);
  switch (spec.type) {
    case "clusteredBar":
      return series.flatMap(({ shape }, row) =>
        shape === "bar" ? categories.flatMap((_, i) => clusteredBarRect(model, scales, row, i) ?? []) : [],
      );
    case "stackedBar":
    case "stackedBar100":
      return columnRects((i) => columnExtents(model)[i]);
    case "waterfall": {
      const { top, bottom } = computeWaterfall(table, spec);
      return columnRects((i) => [bottom[i], top[i]]);
    }
    default:
      return [];
  }
});
