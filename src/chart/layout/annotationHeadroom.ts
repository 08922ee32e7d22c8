import { clamp } from "../../base/clamp";
import { type ChartSpec, chartOrientation } from "../../kernel/model/chartModel";
import { arrowsReach } from "../annotations/arrowLayouts";
import { hasArrows } from "../annotations/arrows";
import type { ChartScales, RenderModel } from "./renderModel";

/** Annotations may reach this far over the room kept for them. */
const TOLERANCE_PX = 0.5;

/** The side of the plot to which the bars grow, and where arrows stand beyond them. */
export const outwardSide = (spec: ChartSpec) =>
  (({ bottom: "top", top: "bottom", left: "left", right: "right" }) as const)[chartOrientation(spec)];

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
  if (!hasArrows(model)) return 0;
  return leastHeadroom(maxPx, (headroomPx) => arrowsReach(model, scalesAt(headroomPx)) - headroomPx);
}

/**
 * The least whole headroom at which no more than the tolerance overflows. Each look costs a layout of all annotations.
 * The overflow shrinks almost in proportion, by at most a pixel for each of headroom: two or three looks mostly do.
 */
export function leastHeadroom(maxPx: number, overflowAt: (headroomPx: number) => number): number {
  const lookAt = (px: number) => ({ px, overflow: overflowAt(px) - TOLERANCE_PX });
  let low = lookAt(0);
  if (!(low.overflow > 0)) return 0;
  const limitPx = Math.ceil(Math.max(1, maxPx));
  let highPx = limitPx + 1;
  let shrinkage = 1;
  for (let look = 0; highPx - low.px > 1; look++) {
    const guessPx = shrinkage > 0 ? Math.ceil(low.px + low.overflow / shrinkage) : limitPx;
    const px = look < 4 ? clamp(guessPx, low.px + 1, highPx - 1) : Math.floor((low.px + highPx) / 2);
    const found = lookAt(px);
    shrinkage = (low.overflow - found.overflow) / (px - low.px);
    if (found.overflow > 0) low = found;
    else if (found.overflow + shrinkage > 0) return px;
    else highPx = px;
  }
  return Math.min(highPx, limitPx);
}
