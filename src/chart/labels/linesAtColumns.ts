import { maxBy } from "../../base/lists";
import { isOnLine, showsAnnotation } from "../../kernel/values/anchorValues";
import { isHorizontalChart } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { RenderModel } from "../layout/renderModel";
import { lineHeightPx } from "../textDefaults";
import { labelFontSize, scaleByFontSize } from "./labelGeometry";
import { hasChosenPlace } from "./labelText";
import { type PointItem, pointItems } from "./pointItems";
import { hasRoomInside, shownTotals, TOTAL_GAP_PX, totalAnchor } from "./totalPlacement";

/** A value of a line whose point lies where a stacked column ends. */
export interface LineAtColumn {
  item: PointItem;
  /** Where the line's value begins, beyond the column. */
  valueY: number;
}

/**
 * The lines that pass the ends of stacked columns, by category. There the column's total stands on the inner side of the
 * line and the line's value on the outer one. The other way round, each would be read as the other's. An arrow between
 * columns needs all totals at their usual places: it ends at the outer labels, and these are what it is read to compare.
 */
export const linesAtColumns = memoByModel((model, scales): ReadonlyMap<number, LineAtColumn> => {
  const lines = new Map<number, LineAtColumn>();
  if (model.spec.type !== "stackedBar" || isHorizontalChart(scales) || comparesTotals(model)) return lines;
  const items = pointItems(model, scales);
  if (items.length === 0) return lines;
  const totals = shownTotals(model);
  const ends = totals.map((total, index) =>
    total && !hasChosenPlace(total) ? totalAnchor(model, scales, index) : undefined,
  );
  /** How far a point lies beyond its column. */
  const beyond = ({ point, categoryIndex }: PointItem) => {
    const end = ends[categoryIndex];
    return end ? end.direction * (point.y - end.y) : Number.NaN;
  };
  // Under all ends, a line is in no total's way.
  const passing = new Set(items.filter((item) => beyond(item) > 0).map(({ series }) => series));
  ends.forEach((end, index) => {
    if (!end) return;
    const fontSize = labelFontSize(totals[index]?.style);
    const gapPx = scaleByFontSize(fontSize, TOTAL_GAP_PX);
    const rowPx = lineHeightPx(fontSize);
    const near = items.filter(
      (item) =>
        item.categoryIndex === index &&
        passing.has(item.series) &&
        beyond(item) > -2 * gapPx &&
        beyond(item) < rowPx + 3 * gapPx,
    );
    const item = maxBy(near, beyond);
    if (!item) return;
    const totalPx = hasRoomInside(end, fontSize) ? 0 : rowPx;
    const valuePx = Math.max(gapPx + totalPx, beyond(item) + 2 * gapPx);
    lines.set(index, { item, valueY: end.y + end.direction * valuePx });
  });
  return lines;
});

/** Whether a growth arrow starts or ends at a column. */
const comparesTotals = ({ table, spec }: RenderModel) =>
  spec.annotations?.some(
    (annotation) =>
      (annotation.type === "delta" || annotation.type === "cagr") &&
      !(isOnLine(spec, annotation.from) && isOnLine(spec, annotation.to)) &&
      showsAnnotation(table, spec, annotation),
  ) ?? false;
