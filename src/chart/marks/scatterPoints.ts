import type { Point } from "../../base/rect";
import { type PointKey, pointKey } from "../../kernel/model/chartModel";
import { bubbleRadius, maxBubbleRadius, maxBubbleSize } from "../../kernel/values/pointTable";
import { memoByModel } from "../layout/memoByModel";
import type { RenderSeries } from "../layout/renderModel";
import { SCATTER_POINT_HALF_SIZE } from "./markAttrs";
import { type MarkPaint, markPaint } from "./markPaint";

/** A point of a scatter chart, or a bubble. */
export interface PlacedPoint extends Point, MarkPaint {
  key: PointKey;
  series: RenderSeries;
  index: number;
  /** 0 for a bubble without a size, which isn't drawn but may have a label. */
  radius: number;
}

/** How far beyond the edge of the plot a point may lie. */
const EDGE_TOLERANCE_PX = 0.5;

/** The points inside the plot. */
export const scatterPoints = memoByModel((model, scales): PlacedPoint[] => {
  const { left, right, top, bottom } = scales.plot;
  const largest = maxBubbleSize(model.series.map(({ sizes }) => sizes));
  const largestRadius = maxBubbleRadius(model.spec, right - left, bottom - top);
  const isInPlot = ({ x, y }: Point) =>
    x >= left - EDGE_TOLERANCE_PX &&
    x <= right + EDGE_TOLERANCE_PX &&
    y >= top - EDGE_TOLERANCE_PX &&
    y <= bottom + EDGE_TOLERANCE_PX;

  return model.series.flatMap((series) =>
    series.values.flatMap((value, index): PlacedPoint[] => {
      const point = {
        x: scales.xToPixel(series.x?.[index] ?? Number.NaN),
        y: scales.toPixel(series.yAxis, value),
      };
      if (!isInPlot(point)) return [];
      const radius =
        model.spec.type === "bubble"
          ? bubbleRadius(series.sizes?.[index], largest, largestRadius)
          : SCATTER_POINT_HALF_SIZE;
      const key = pointKey(series.id, index);
      return [{ ...point, ...markPaint(model, series, index, key), key, series, index, radius }];
    }),
  );
});
