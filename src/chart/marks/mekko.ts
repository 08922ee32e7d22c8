import { isZeroCell } from "../../kernel/model/chartModel";
import { stackOrderIndexes } from "../../kernel/values/stacks";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { joinByKey } from "../draw/transitions";
import { memoByModel } from "../labels/memoByModel";
import { type MekkoColumn, mekkoColumns } from "../layout/mekkoColumns";
import type { ChartScales, RenderModel, RenderSeries } from "../layout/renderModel";
import { type BarMark, barAttributes, barMark } from "./barMark";
import { DEFAULT_MARK_OUTLINE } from "./markPaint";

/** Left free on each side of a column. */
const COLUMN_INSET_PX = 1;

export function paintMekko(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  const group = ensureLayerGroup(marks, "pv-mekko-bars").lower();
  joinByKey(group, "path.pv-mekko-segment", mekkoSegments(model, scales), (segment) => ({
    ...barAttributes(marks, segment, DEFAULT_MARK_OUTLINE),
    "shape-rendering": segment.radius > 0 ? "geometricPrecision" : "crispEdges",
  }));
}

/** The segments of all columns, from the bottom of each upward. Vertically they end on whole pixels. */
export const mekkoSegments = memoByModel((model, scales): BarMark[] =>
  mekkoColumns(model, scales).flatMap((column, index) =>
    column.total > 0 && column.width > 0 ? columnSegments(model, scales, column, index) : [],
  ),
);

interface ColumnShare {
  series: RenderSeries;
  /** 0 for a typed zero, which keeps its gap between two segments. */
  share: number;
}

function columnSegments(model: RenderModel, { plot }: ChartScales, column: MekkoColumn, index: number) {
  const shares = columnShares(model, column, index);
  const height = plot.bottom - plot.top;
  const gapCount = Math.max(0, shares.length - 1);
  const gapsPx = Math.min(gapCount * Math.max(0, model.spec.mekko?.rowGapPx ?? 0), Math.max(0, height - 1));
  const halfGap = gapCount > 0 ? gapsPx / gapCount / 2 : 0;
  const inset = Math.min(COLUMN_INSET_PX, column.width / 2);

  let reached = 0;
  return shares.flatMap(({ series, share }, position): BarMark[] => {
    const foot = plot.bottom - reached * height - (position > 0 ? halfGap : 0);
    reached += share;
    if (share === 0) return [];
    const y = Math.round(plot.bottom - reached * height + (position < gapCount ? halfGap : 0));
    const rect = {
      x: column.x + inset,
      y,
      width: column.width - 2 * inset,
      height: Math.max(0, Math.round(foot) - y),
    };
    const segment = barMark(model, series, index, rect, "all");
    return [{ ...segment, outline: { ...DEFAULT_MARK_OUTLINE, ...segment.outline } }];
  });
}

/** From the first series with a share to the last, upward. Negative values take no part. */
function columnShares({ spec, table, series }: RenderModel, column: MekkoColumn, index: number) {
  const shares = stackOrderIndexes(spec, series.length).flatMap((row): ColumnShare[] => {
    const value = series[row].values[index] ?? 0;
    if (value > 0 && Number.isFinite(value)) return [{ series: series[row], share: value / column.total }];
    return isZeroCell(table.values[row]?.[index]) ? [{ series: series[row], share: 0 }] : [];
  });
  const hasShare = ({ share }: ColumnShare) => share > 0;
  return shares.slice(shares.findIndex(hasShare), shares.findLastIndex(hasShare) + 1);
}
