/*
 * Turns the columns of a mekko chart into stacked segments and paints them as paths in one group
 * of the marks layer. Column places and totals come from the layout, and each segment's share of
 * its column's total becomes its share of the plot height. The segments are memoised by model, so
 * painting can ask for them anew without stacking again.
 */
import { stackOrderIndexes } from "../../kernel/values/stacks";
import { type ChartLayer, ensureLayerGroup } from "../draw/layers";
import { joinByKey } from "../draw/transitions";
import { type MekkoColumn, mekkoColumns } from "../layout/mekkoColumns";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type BarMark, barAttributes, barMark } from "./barMark";
import { edgeOutline } from "./markPaint";

/** Left free on each side of a column. */
const COLUMN_INSET_PX = 1;

export function paintMekko(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  const group = ensureLayerGroup(marks, "pv-mekko-bars").lower();
  joinByKey(group, "path.pv-mekko-segment", mekkoSegments(model, scales), (segment) => ({
    ...barAttributes(marks, segment, edgeOutline(model)),
    "shape-rendering": segment.radius > 0 ? "geometricPrecision" : "crispEdges",
  }));
}

/** The segments of all columns, from the bottom of each upward. Vertically they end on whole pixels. */
export const mekkoSegments = memoByModel((model, scales): BarMark[] =>
  mekkoColumns(model, scales).flatMap((column, index) =>
    column.total > 0 && column.width > 0 ? columnSegments(model, scales, column, index) : [],
  ),
);

/** Negative values take no part. */
function columnSegments(model: RenderModel, { plot }: ChartScales, column: MekkoColumn, index: number) {
  const { spec, series } = model;
  const stack = stackOrderIndexes(spec, series.length)
    .map((row) => series[row])
    .filter(({ values }) => values[index] > 0 && Number.isFinite(values[index]));
  const height = plot.bottom - plot.top;
  const gapCount = stack.length - 1;
  // Caps the gaps so that together they leave at least 1 px of the height: 5 segments on 101 px
  // get at most 25 px each. A lone segment divides by zero here, but then no gap is used.
  const gap = Math.min(Math.max(0, spec.mekko?.rowGapPx ?? 0), Math.max(0, height - 1) / gapCount);
  const inset = Math.min(COLUMN_INSET_PX, column.width / 2);

  // Stays unrounded from segment to segment, so that rounding errors don't add up. Three equal
  // values on 100 px end at 67, 33 and 0, with heights of 33, 34 and 33.
  let foot = plot.bottom;
  return stack.map((each, position): BarMark => {
    const top = foot - (each.values[index] / column.total) * height;
    const y = Math.round(position < gapCount ? top + gap / 2 : top);
    const rect = {
      x: column.x + inset,
      y,
      width: column.width - 2 * inset,
      height: Math.max(0, Math.round(position > 0 ? foot - gap / 2 : foot) - y),
    };
    foot = top;
    const segment = barMark(model, each, index, rect, "all");
    return { ...segment, outline: { ...edgeOutline(model), ...segment.outline } };
  });
}
