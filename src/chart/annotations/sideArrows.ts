import { valueAxisMax } from "../../kernel/values/valueExtent";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { Rect } from "../rect";
import { annotationLabelRadii, annotationLabelRect, isLabelShown, labelPoint } from "./annotationParts";
import type { Arrow } from "./arrows";

/** From the bars and their labels to the first lane, and from lane to lane. */
const LANE_PX = 32;
/** Kept clear around labels. */
export const LABEL_CLEARANCE_PX = 4;

/** 1 where the values of a horizontal chart grow to the right, -1 where they grow to the left. */
export const outwardSign = ({ orientation }: ChartScales) => (orientation === "left" ? -1 : 1);

/**
 * The x at which each arrow of a horizontal chart runs down beside the bars: beyond the longest bar and all
 * labels in its rows, in the arrow's lane, and farther out where it would meet a box in `taken`. The arrows
 * themselves are added there.
 */
export function placeBesideBars(
  { table, spec }: RenderModel,
  scales: ChartScales,
  arrows: readonly Arrow[],
  lanes: ReadonlyMap<number, number>,
  labelRects: readonly Rect[],
  taken: Rect[],
): number[] {
  const sign = outwardSign(scales);
  const barsEnd = sign * scales.toPixel(0, valueAxisMax(table, spec));
  /** How far out the boxes in these rows reach, with the room kept around them. */
  const reachIn = (rects: readonly Rect[], top: number, bottom: number) =>
    rects
      .filter(({ y, height }) => y < bottom && y + height > top)
      .map(({ x, width }) => (sign > 0 ? x + width : -x) + LABEL_CLEARANCE_PX);

  const laneOf = (position: number) => lanes.get(arrows[position].index) ?? 0;
  const places: number[] = [];
  for (const position of [...arrows.keys()].sort((a, b) => laneOf(a) - laneOf(b))) {
    const { from, to, text, annotation } = arrows[position];
    const [top, bottom] = from.y < to.y ? [from.y, to.y] : [to.y, from.y];
    const inner = Math.max(sign * from.x, sign * to.x, barsEnd, ...reachIn(labelRects, top, bottom));
    let outward = Math.max(inner + LANE_PX * (1 + laneOf(position)), ...reachIn(taken, top, bottom));

    const { label, labelAt } = annotation;
    const { y } = labelPoint({ start: from, end: to }, labelAt);
    const hasLabel = isLabelShown(text, label);
    if (hasLabel) {
      const { rx, ry } = annotationLabelRadii({ text, label });
      const around = reachIn([...labelRects, ...taken], y - ry, y + ry);
      outward = Math.max(outward, ...around.map((reach) => reach + rx));
    }
    const x = sign * (outward + (annotation.offsetPx ?? 0));
    places[position] = x;
    taken.push({ x, y: top, width: 0, height: bottom - top });
    if (hasLabel) taken.push(annotationLabelRect({ x, y, text, label }));
  }
  return places;
}
