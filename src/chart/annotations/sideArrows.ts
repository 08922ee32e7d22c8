import type { Rect } from "../../base/rect";
import { valueAxisMax } from "../../kernel/values/valueExtent";
import { shownPixel } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { ARROW_ROOM_PX, annotationLabelRect, isLabelShown, labelPoint } from "./annotationParts";
import type { Arrow } from "./arrows";

/** Distance from the bars and their labels to the first lane, and between lanes. */
const LANE_PX = 32;
/** Kept clear around labels. */
const LABEL_CLEARANCE_PX = 4;

/** 1 where the values of a horizontal chart grow to the right, -1 where they grow to the left. */
export const outwardSign = ({ orientation }: ChartScales) => (orientation === "left" ? -1 : 1);

/**
 * The x at which each arrow of a horizontal chart runs down beside the bars. All arrows of a lane run in one
 * line: beyond the longest bar, the labels in their rows and the boxes in `taken`.
 */
export function placeBesideBars(
  { table, spec }: RenderModel,
  scales: ChartScales,
  arrows: readonly Arrow[],
  lanes: ReadonlyMap<number, number>,
  labelRects: readonly Rect[],
  taken: readonly Rect[],
): number[] {
  const sign = outwardSign(scales);
  const barsEnd = sign * shownPixel(scales, 0, valueAxisMax(table, spec));
  /** How far out the boxes in these rows reach, with the room kept around them. */
  const reachIn = (rects: readonly Rect[], { y, height }: Rect) =>
    rects
      .filter((rect) => rect.y < y + height && rect.y + rect.height > y)
      .map(({ x, width }) => (sign > 0 ? x + width : -x) + LABEL_CLEARANCE_PX);

  const places: number[] = [];
  let obstacles = taken;
  const laneCount = Math.max(0, ...lanes.values()) + 1;
  for (let lane = 0; lane < laneCount; lane++) {
    const positions = [...arrows.keys()].filter((position) => lanes.get(arrows[position].index) === lane);
    const outward = Math.max(
      ...positions.flatMap((position) => {
        const { from, to } = arrows[position];
        const { line, label } = boxesAt(0, arrows[position]);
        const inner = Math.max(sign * from.x, sign * to.x, barsEnd, ...reachIn(labelRects, line));
        const reaches = [inner + LANE_PX * (1 + lane), ...reachIn(obstacles, line)];
        if (!label) return reaches;
        const around = [inner + ARROW_ROOM_PX, ...reachIn([...labelRects, ...obstacles], label)];
        return [...reaches, ...around.map((reach) => reach + label.width / 2)];
      }),
    );
    for (const position of positions) {
      places[position] = sign * (outward + (arrows[position].annotation.offsetPx ?? 0));
    }
    const placed = positions.map((position) => boxesAt(places[position], arrows[position]));
    obstacles = [...obstacles, ...placed.flatMap(({ line, label }) => (label ? [line, label] : [line]))];
  }
  return places;
}

/** The boxes of an arrow's line and label when it runs down at x. */
function boxesAt(x: number, { from, to, text, annotation }: Arrow): { line: Rect; label?: Rect } {
  const { label, labelAt } = annotation;
  const span = { start: { x, y: from.y }, end: { x, y: to.y } };
  const line = { x, y: Math.min(from.y, to.y), width: 0, height: Math.abs(to.y - from.y) };
  if (!isLabelShown(text, label)) return { line };
  return { line, label: annotationLabelRect({ ...labelPoint(span, labelAt), text, label }) };
}
