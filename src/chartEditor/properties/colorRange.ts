// Shading the selected marks from one colour to another.

import { mixColor } from "../../base/color";
import {
  type ChartModel,
  type PointKey,
  pointKey,
  pointKeyIndex,
  type Table,
} from "../../kernel/model/chartModel";
import { seriesShape } from "../../kernel/model/seriesSettings";
import type { SelectedPart } from "../core/editorCore";
import { writePath } from "./modelPaths";

export interface RampTarget {
  key: PointKey;
  /** NaN where the cell holds no number. */
  value: number;
}

/** The selected marks that show a single cell each, in the order of the selection. A line has one colour. */
export function rampTargets(
  { table: { series, values }, spec }: ChartModel,
  focused: readonly SelectedPart[],
): RampTarget[] {
  const targets = new Map<PointKey, RampTarget>();
  for (const { context } of focused) {
    const { selectionCategory, seriesIndex = -1, categoryIndex } = context;
    if (selectionCategory !== "shape" || !series[seriesIndex] || categoryIndex === undefined) continue;
    if (seriesShape(spec, series[seriesIndex].id) === "line") continue;
    const key = pointKey(series[seriesIndex].id, categoryIndex);
    const cell = values[seriesIndex]?.[categoryIndex];
    targets.set(key, { key, value: typeof cell === "number" ? cell : Number.NaN });
  }
  return [...targets.values()];
}

/** The categories of the lowest and the highest value; undefined if all values are equal. */
export function colorRangeEnds({ categories }: Table, targets: readonly RampTarget[]) {
  const sorted = targets.toSorted((a, b) => a.value - b.value);
  const [low, high] = [sorted[0], sorted[sorted.length - 1]];
  if (!(high?.value > low?.value) || targets.some(({ value }) => Number.isNaN(value))) return {};
  return { lowLabel: categories[pointKeyIndex(low.key)], highLabel: categories[pointKeyIndex(high.key)] };
}

/** Changes the draft in place. Marks are coloured by their values or, if these are all equal, by their order. */
export function applyColorRange(
  draft: ChartModel,
  targets: readonly RampTarget[],
  low: string,
  high: string,
) {
  if (targets.length < 2) return;
  const values = targets.map(({ value }) => value);
  const min = values.reduce((a, b) => Math.min(a, b));
  const span = values.reduce((a, b) => Math.max(a, b)) - min;
  targets.forEach(({ key, value }, place) => {
    const fraction = span > 0 ? (value - min) / span : place / (targets.length - 1);
    writePath(draft, ["spec", "points", key, "fill"], mixColor(low, high, fraction));
  });
}
