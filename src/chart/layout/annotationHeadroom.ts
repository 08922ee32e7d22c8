import { type ChartSpec, chartOrientation, takesAnnotations } from "../../kernel/model/chartModel";
import { arrowsReach } from "../annotations/arrowLayouts";
import type { ChartScales, RenderModel } from "./renderModel";

/** Annotations may reach this far over the room kept for them. */
const TOLERANCE_PX = 0.5;

/** The side of the plot to which the bars grow, and where arrows stand beyond them. */
export const outwardSide = (spec: ChartSpec) =>
  (({ bottom: "top", top: "bottom", left: "left", right: "right" }) as const)[chartOrientation(spec)];

/** Deltas and growth rates, which stand beyond the bars. */
export const hasArrows = (spec: ChartSpec) =>
  takesAnnotations(spec) &&
  (spec.annotations?.some(({ type }) => type === "delta" || type === "cagr") ?? false);

/**
 * Returns the room beyond the bars that delta and CAGR arrows need, at most `maxPx`. The bars shrink with the room
 * that is kept free, which changes the need again: so the room is searched for. `scalesAt` lays the chart out with a
 * given room.
 */
export function annotationHeadroom(
  model: RenderModel,
  maxPx: number,
  scalesAt: (headroomPx: number) => ChartScales,
): number {
  if (!hasArrows(model.spec)) return 0;
  return leastHeadroom(maxPx, (headroomPx) => arrowsReach(model, scalesAt(headroomPx)) - headroomPx);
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
