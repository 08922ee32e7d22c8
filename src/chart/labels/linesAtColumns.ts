import { maxBy } from "../../base/lists";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import { lineHeightPx } from "../textDefaults";
import { labelFontSize, scaleByFontSize } from "./labelGeometry";
import { hasChosenPlace } from "./labelText";
import { type LineDot, lineDots } from "./lineDots";
import { hasRoomInside, shownTotals, TOTAL_GAP_PX, totalAnchor } from "./totalPlacement";

/** A point of a line that lies where a stacked column ends. */
export interface LineAtColumn {
  dot: LineDot;
  /** Where the line's value begins, beyond the column. */
  valueY: number;
}

/**
 * The lines that pass the ends of stacked columns, by category. There the column's total stands on the inner side of the
 * line and the line's value on the outer one. The other way round, each would be read as the other's.
 */
export const linesAtColumns = memoByModel((model, scales): ReadonlyMap<number, LineAtColumn> => {
  const lines = new Map<number, LineAtColumn>();
  if (model.spec.type !== "stackedBar" || isHorizontalChart(scales)) return lines;
  const dots = lineDots(model, scales);
  if (dots.length === 0) return lines;
  const totals = shownTotals(model);
  const ends = totals.map((total, index) =>
    total && !hasChosenPlace(total) ? totalAnchor(model, scales, index) : undefined,
  );
  /** How far a point lies beyond its column. */
  const beyond = ({ y, height, categoryIndex }: LineDot) => {
    const end = ends[categoryIndex];
    return end ? end.direction * (y + height / 2 - end.y) : Number.NaN;
  };
  // Under all ends, a line is in no total's way.
  const passing = new Set(dots.filter((dot) => beyond(dot) > 0).map(({ seriesId }) => seriesId));
  ends.forEach((end, index) => {
    if (!end) return;
    const fontSize = labelFontSize(totals[index]?.style);
    const gapPx = scaleByFontSize(fontSize, TOTAL_GAP_PX);
    const rowPx = lineHeightPx(fontSize);
    const near = dots.filter(
      (dot) =>
        dot.categoryIndex === index &&
        passing.has(dot.seriesId) &&
        beyond(dot) > -2 * gapPx &&
        beyond(dot) < rowPx + 3 * gapPx,
    );
    const dot = maxBy(near, beyond);
    if (!dot) return;
    const totalPx = hasRoomInside(end, fontSize) ? 0 : rowPx;
    const valuePx = Math.max(gapPx + totalPx, beyond(dot) + 2 * gapPx);
    lines.set(index, { dot, valueY: end.y + end.direction * valuePx });
  });
  return lines;
});
