import { maxBy } from "../../base/lists";
import { seriesValuesHidden } from "../../kernel/model/chartModel";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import { lineHeightPx } from "../textDefaults";
import { labelFontSize, scaleByFontSize } from "./labelGeometry";
import { hasChosenPlace } from "./labelText";
import { type LineDot, lineDots, pointLabelFamily } from "./lineDots";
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
  const withValues = new Set(
    model.series
      .filter((each) => pointLabelFamily(model, each) && !seriesValuesHidden(model.spec, each.id))
      .map(({ id }) => id),
  );
  shownTotals(model).forEach((total, index) => {
    const end = total && !hasChosenPlace(total) && totalAnchor(model, scales, index);
    if (!end) return;
    const { direction } = end;
    const fontSize = labelFontSize(total.style);
    const gapPx = scaleByFontSize(fontSize, TOTAL_GAP_PX);
    const rowPx = lineHeightPx(fontSize);
    /** How far a point lies beyond the column. */
    const beyond = ({ y, height }: LineDot) => direction * (y + height / 2 - end.y);
    const reachPx = rowPx + 3 * gapPx;
    /** Also under the column's end, a value over the point would be in the total's way. */
    const innerReachPx = ({ seriesId }: LineDot) => (withValues.has(seriesId) ? reachPx : 2 * gapPx);
    const near = dots.filter(
      (dot) => dot.categoryIndex === index && beyond(dot) > -innerReachPx(dot) && beyond(dot) < reachPx,
    );
    const dot = maxBy(near, beyond);
    if (!dot) return;
    const totalPx = hasRoomInside(end, fontSize) ? 0 : rowPx;
    const valuePx = Math.max(gapPx + totalPx, beyond(dot) + 2 * gapPx);
    lines.set(index, { dot, valueY: end.y + direction * valuePx });
  });
  return lines;
});
