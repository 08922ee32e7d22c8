import { memoByModel, memoByRenderModel } from "./memoByModel";
import type { RenderModel } from "./renderModel";

/** A category of a mekko chart: as wide as its share of all values. */
export interface MekkoColumn {
  x: number;
  width: number;
  total: number;
}

/** One column per category; none for other chart types. */
export const mekkoColumns = memoByModel((model, { plot }) =>
  model.spec.type === "mekko" ? mekkoColumnsBetween(model, plot.left, plot.right) : [],
);

export function mekkoColumnsBetween(model: RenderModel, left: number, right: number): readonly MekkoColumn[] {
  const totals = mekkoCategoryTotals(model);
  const sum = totals.reduce((a, b) => a + b, 0);
  const gap = Math.max(0, model.spec.mekko?.gapPx ?? 0);
  const room = Math.max(0, Math.max(0, right - left) - (totals.length - 1) * gap);
  let x = left;
  return totals.map((total) => {
    const column = { x, width: room * (sum > 0 ? total / sum : 1 / totals.length), total };
    x += column.width + gap;
    return column;
  });
}

/** The total of each category in a mekko chart, which leaves out negative values. */
export const mekkoCategoryTotals = memoByRenderModel(({ categories, series }): readonly number[] =>
  categories.map((_, index) =>
    series.reduce(
      (sum, { values }) => sum + (values[index] > 0 && Number.isFinite(values[index]) ? values[index] : 0),
      0,
    ),
  ),
);
