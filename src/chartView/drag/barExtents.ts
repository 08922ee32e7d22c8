import { ownBox } from "../../chart/draw/contentBounds";
import { parseGraphicId } from "../../chart/graphicId";
import type { ChartViewState } from "../chartViewState";

/** Pixels along the value axis. */
export interface BarGroupExtent {
  min: number;
  max: number;
}

/** How far the drawn bars of each category reach. Lines over the bars don't count. */
export function barGroupExtents(view: ChartViewState, isHorizontal: boolean): Map<number, BarGroupExtent> {
  const extents = new Map<number, BarGroupExtent>();
  for (const [id, [element]] of view.graphicElements) {
    const part = parseGraphicId(id);
    if (part?.kind !== "mark" || (part.mark !== "bar" && part.mark !== "waterfall")) continue;
    const box = ownBox(element);
    if (!box || (box.width <= 0 && box.height <= 0)) continue;
    const [min, max] = isHorizontal ? [box.x, box.x + box.width] : [box.y, box.y + box.height];
    const known = extents.get(part.index) ?? { min, max };
    extents.set(part.index, { min: Math.min(min, known.min), max: Math.max(max, known.max) });
  }
  return extents;
}
