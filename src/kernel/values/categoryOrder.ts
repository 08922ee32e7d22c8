import {
  type CategoryOrder,
  type Cell,
  type ChartModel,
  type ChartSpec,
  type ChartType,
  cellNumber,
  pointKey,
  pointKeyIndex,
  pointKeySeriesId,
  type Table,
} from "../model/chartModel";
import { isAccentRef } from "../model/palette";
import { patchSeriesSpec, setOrRemove } from "../model/specOverrides";
import { followTable } from "./tableMoves";

/** Old indexes in their new order. */
export type Permutation = readonly number[];

/** Donuts order their slices, the others their categories. */
const CATEGORY_ORDER_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "line",
  "mekko",
  "donut",
];

export function supportsCategoryOrder(type: ChartType): boolean {
  return CATEGORY_ORDER_TYPES.includes(type);
}

export function orderableCount({ table, spec }: ChartModel): number {
  return spec.type === "donut" ? table.series.length : table.categories.length;
}

/** The order in which the chart shows what the sheet holds; nothing when it is the sheet's own. */
export function categoryOrderPermutation(table: Table, spec: ChartSpec): Permutation | undefined {
  const { categoryOrder } = spec;
  if (!supportsCategoryOrder(spec.type) || !categoryOrder || categoryOrder === "sheet") return undefined;
  const sheetOrder = Array.from({ length: orderableCount({ table, spec }) }, (_, index) => index);
  const order =
    categoryOrder === "reverse"
      ? sheetOrder.toReversed()
      : sortedByTotal(table, spec, sheetOrder, categoryOrder === "descending" ? -1 : 1);
  return order.every((old, index) => old === index) ? undefined : order;
}

function sortedByTotal(table: Table, spec: ChartSpec, indexes: number[], direction: 1 | -1): number[] {
  const keys = indexes.map((index) =>
    spec.type === "donut"
      ? cellNumber(table.values[index]?.[0])
      : table.values.reduce((sum, cells) => sum + cellNumber(cells[index]), 0),
  );
  return indexes.toSorted((a, b) => direction * (keys[a] - keys[b]));
}

/** The model in another order, with every setting that belongs to a category. */
export function applyCategoryOrder(model: ChartModel, permutation?: Permutation): ChartModel {
  if (!permutation) return model;
  const { table, spec } = model;
  const inOrder = <T>(items: readonly T[]) => permutation.map((old) => items[old]);
  if (spec.type === "donut") {
    const { formats } = table;
    const ordered: Table = { ...table, series: inOrder(table.series), values: inOrder(table.values) };
    if (formats) ordered.formats = inOrder(formats);
    return { ...model, table: ordered };
  }
  const ordered: Table = {
    ...table,
    categories: inOrder(table.categories),
    values: table.values.map((cells) => inOrder(cells).map((cell): Cell => cell ?? "")),
  };
  if (table.formats)
    ordered.formats = table.formats.map((row) => permutation.map((old) => row?.[old] ?? null));
  if (table.totals) ordered.totals = inOrder(table.totals);
  return { ...model, table: ordered, spec: remapCategoryIndexes(spec, permutation) };
}

/** The model back in the order of the sheet. */
export function reorderCategories(model: ChartModel, permutation?: Permutation): ChartModel {
  return permutation ? applyCategoryOrder(model, inverseOf(permutation)) : model;
}

/** A copy of the spec in which every setting has followed its category. */
function remapCategoryIndexes(spec: ChartSpec, permutation: Permutation): ChartSpec {
  const inverse = inverseOf(permutation);
  const category = (old: number) => inverse[old] ?? old;
  return followTable(spec, {
    category,
    series: (id) => id,
    row: (index) => index,
    point: (key) => pointKey(pointKeySeriesId(key), category(pointKeyIndex(key))),
  });
}

/** Swaps two categories for good, which ends automatic sorting; nothing when there is no such place. */
export function moveCategory(model: ChartModel, index: number, offset: number): ChartModel | undefined {
  const { categories } = model.table;
  const target = index + offset;
  if (model.spec.type === "donut" || !(index in categories) || !(target in categories)) return undefined;
  const order = categories.map((_, i) => i);
  [order[index], order[target]] = [target, index];
  const moved = applyCategoryOrder(model, order);
  delete moved.spec.categoryOrder;
  return moved;
}

/**
 * Changes the spec in place. In a donut the palette colours stay where they are on the ring, while colours
 * chosen for a slice go with it.
 */
export function setCategoryOrder(table: Table, spec: ChartSpec, order?: CategoryOrder): void {
  const shownOrder = () => categoryOrderPermutation(table, spec) ?? table.series.map((_, index) => index);
  const before = shownOrder();
  setOrRemove(spec, "categoryOrder", order === "sheet" ? undefined : order);
  if (spec.type !== "donut") return;
  const colorOf = (index: number) => spec.series?.[table.series[index].id]?.color;
  const ringColors = before.map(colorOf);
  shownOrder().forEach((slice, position) => {
    const own = colorOf(slice);
    if (own !== undefined && !isAccentRef(own)) return;
    const ringColor = ringColors[position];
    patchSeriesSpec(spec, table.series[slice].id, { color: isAccentRef(ringColor) ? ringColor : undefined });
  });
}

function inverseOf(permutation: Permutation): number[] {
  const inverse: number[] = [];
  permutation.forEach((old, index) => {
    inverse[old] = index;
  });
  return inverse;
}
