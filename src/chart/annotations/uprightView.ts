import type { Point, Rect } from "../../base/rect";
import type { ChartScales } from "../layout/renderModel";

/**
 * A chart of vertical bars, seen so that the bars stand on their axis: what hangs from an axis at the top is
 * turned over. Arrows are laid out above the bars in this view, and then brought back.
 */
export interface UprightView {
  scales: ChartScales;
  /** Converts chart pixels to the view. */
  turnRect: (rect: Rect) => Rect;
  /** Converts the view to chart pixels. */
  toChart: (point: Point) => Point;
}

export function uprightView(scales: ChartScales): UprightView {
  if (scales.orientation !== "top") {
    return { scales, turnRect: (rect) => rect, toChart: (point) => point };
  }
  const { left, right, top, bottom } = scales.plot;
  return {
    scales: {
      ...scales,
      plot: { left, right, top: -bottom, bottom: -top },
      toPixel: (axis, value) => -scales.toPixel(axis, value),
    },
    turnRect: (rect) => ({ ...rect, y: -rect.y - rect.height }),
    toChart: ({ x, y }) => ({ x, y: -y }),
  };
}
