import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales } from "../layout/renderModel";
import { separateBoxes } from "./boxSeparation";
import { labelFontSize } from "./labelGeometry";
import { measureText, textRect } from "./labelPlacement";
import type { SegmentLabel } from "./segmentLabelParts";

/**
 * Separates the labels of one column that lie off their segments. Beyond an end of the column they are stacked in the
 * order of the segments; beside it they only keep a distance.
 */
export function partMovedLabels<Moved extends SegmentLabel>(
  labels: readonly Moved[],
  scales: ChartScales,
): Moved[] {
  const isHorizontal = isHorizontalChart(scales);
  const shifts = new Map<Moved, { x: number; y: number; isBehind: boolean }>();
  for (const position of ["above", "below", "left", "right"] as const) {
    const moved = labels.filter(({ label, place }) => place.isOutside && label.position === position);
    const isAtEnd = !isHorizontal && (position === "above" || position === "below");
    if (isAtEnd) {
      const direction = position === "above" ? -1 : 1;
      let shift = 0;
      for (const each of moved.toSorted((a, b) => direction * (b.bar.range.mid - a.bar.range.mid))) {
        shifts.set(each, { x: 0, y: shift, isBehind: shift !== 0 });
        shift += direction * sizeOf(each).height;
      }
      continue;
    }
    const axis = isHorizontal ? "x" : "y";
    const boxes = moved.map((each) => textRect(each.place, sizeOf(each)));
    separateBoxes(boxes, [], axis).forEach((shift, index) => {
      shifts.set(moved[index], { x: 0, y: 0, [axis]: shift, isBehind: false });
    });
  }
  return labels.map((each) => {
    const shift = shifts.get(each);
    if (!shift) return each;
    const { place } = each;
    // A line from behind another label would run through it.
    const leaderTo = shift.isBehind ? undefined : place.leaderTo;
    return { ...each, place: { ...place, x: place.x + shift.x, y: place.y + shift.y, leaderTo } };
  });
}

const sizeOf = ({ text, label }: SegmentLabel) => measureText(text, labelFontSize(label.style));
