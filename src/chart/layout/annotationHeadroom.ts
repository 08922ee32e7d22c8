import { isHorizontalSpec } from "../../kernel/model/chartModel";
import type { ChartScales, RenderModel } from "./renderModel";

/** Annotations may reach this far over the room kept for them. */
const TOLERANCE_PX = 0.5;

/**
 * Height over the plot that delta and CAGR arrows need, at most `maxPx`. They stand above the bars, and the
 * bars move with the height kept free: so it is searched for. `scalesAt` lays the chart out with a headroom.
 */
export function annotationHeadroom(
  model: RenderModel,
  maxPx: number,
  scalesAt: (headroomPx: number) => ChartScales,
): number {
  const { spec } = model;
  const hasArrows = spec.annotations?.some(({ type }) => type === "delta" || type === "cagr");
  const hasBars = spec.type !== "donut" && spec.type !== "custom";
  if (!hasArrows || !hasBars || isHorizontalSpec(spec)) return 0;
  return leastHeadroom(maxPx, (headroomPx) => {
    const scales = scalesAt(headroomPx);
    return scales.plot.top - headroomPx - annotationsTop(model, scales);
  });
}

/**
 * The least whole headroom at which no more than the tolerance overflows. Each look costs a layout of all
 * annotations, and the overflow shrinks almost in proportion: a straight line mostly finds the place at once.
 */
export function leastHeadroom(maxPx: number, overflowAt: (headroomPx: number) => number): number {
  let low = { px: 0, overflow: overflowAt(0) - TOLERANCE_PX };
  if (!(low.overflow > 0)) return 0;
  const limitPx = Math.ceil(Math.max(1, maxPx));
  let high = { px: limitPx, overflow: overflowAt(limitPx) - TOLERANCE_PX };
  if (high.overflow > 0) return limitPx;

  for (let look = 0; high.px - low.px > 1; look++) {
    const share = look < 4 ? low.overflow / (low.overflow - high.overflow) : 0.5;
    const guessPx = Math.ceil(low.px + share * (high.px - low.px));
    const px = Math.min(high.px - 1, Math.max(low.px + 1, guessPx));
    const found = { px, overflow: overflowAt(px) - TOLERANCE_PX };
    if (found.overflow > 0) low = found;
    else high = found;
  }
  return high.px;
}

/** Tells the least y that one kind of annotation reaches where it is drawn; Infinity when there is none. */
export type AnnotationReach = (model: RenderModel, scales: ChartScales) => number;

/** Every kind of annotation that stands above the bars, and so needs room over the plot. */
const ANNOTATION_REACHES: readonly AnnotationReach[] = [];

function annotationsTop(model: RenderModel, scales: ChartScales): number {
  return Math.min(...ANNOTATION_REACHES.map((reach) => reach(model, scales)));
}
