import { pointKey, pointKeyIndex, pointKeySeriesId, type Table } from "../../kernel/model/chartModel";
import { hasPointX } from "../../kernel/values/pointTable";
import type { TableMoves } from "../../kernel/values/tableMoves";

/**
 * Keys of a table's parts. They stay the same while its sheet is open, even if parts are renamed or moved. Once the
 * sheet is transposed, the row that was column 2 has the key ~2.
 */
export interface TableKeys {
  categories: readonly number[];
  series: readonly number[];
  /** Keys of the points of each series, in point tables. */
  points?: readonly (readonly number[])[];
}

export type KnownTable = readonly [Table, TableKeys];

/** The keys of a table when its sheet is opened. */
export function firstKeys(table: Table): TableKeys {
  let count = 0;
  return {
    categories: [...table.categories.keys()],
    series: [...table.series.keys()],
    ...(hasPointX(table) && {
      points: table.series.map((_, row) => Array.from({ length: pointCount(table, row) }, () => count++)),
    }),
  };
}

/** The rows that the points of a series take in a sheet. */
export function pointCount({ series, values }: Table, row: number): number {
  const { x, pointLabels, sizes } = series[row];
  return Math.max(1, ...[values[row], x, pointLabels, sizes].map((list) => list?.length ?? 0));
}

/**
 * Maps the parts of one table to those of another with the same keys. The slices of a ring become the categories of
 * other chart types.
 */
export function movesBetween(
  [before, oldKeys]: KnownTable,
  [after, newKeys]: KnownTable,
  isRing = false,
): TableMoves {
  const categories = placesOf(newKeys.categories);
  const rows = placesOf(newKeys.series);
  const oldRows = new Map(before.series.map(({ id }, row) => [id, row]));
  const points = new Map(
    newKeys.points?.flatMap((keys, row) =>
      keys.map((key, index) => [key, pointKey(after.series[row].id, index)] as const),
    ),
  );
  const row = (index: number) => rows.get(oldKeys.series[index]);
  // Point tables have no categories: other charts of this data name theirs after the points of the first series.
  const categoryOfPoint = (index: number) => {
    const point = row(0) === undefined ? undefined : oldKeys.points?.[0][index];
    if (point === undefined) return index;
    const key = points.get(point);
    return key === undefined ? undefined : pointKeyIndex(key);
  };
  const category = (index: number) => {
    if (oldKeys.points) return categoryOfPoint(index);
    return isRing ? row(index) : categories.get(oldKeys.categories[index]);
  };
  const series = (id: string) => after.series[row(oldRows.get(id) ?? -1) ?? -1]?.id;
  const pointAt = (newRow: number | undefined, index: number | undefined) =>
    newRow === undefined || index === undefined ? undefined : pointKey(after.series[newRow].id, index);
  const known = new Set(oldKeys.categories);
  const hasGone = oldKeys.categories.some((key) => !categories.has(key));
  const hasCome = newKeys.categories.some((key) => key >= 0 && !known.has(key));
  const rolled = { from: before.categories.length - 1, to: after.categories.length - 1 };
  return {
    category,
    row,
    series,
    names: [before.categories, after.categories],
    ...(hasGone && hasCome && { rolled }),
    point(key) {
      const [oldRow, index] = [oldRows.get(pointKeySeriesId(key)) ?? -1, pointKeyIndex(key)];
      if (oldKeys.points) return points.get(oldKeys.points[oldRow]?.[index]);
      return (
        pointAt(row(oldRow), isRing ? index : category(index)) ??
        pointAt(rows.get(~oldKeys.categories[index]), categories.get(~oldKeys.series[oldRow]))
      );
    },
  };
}

export const placesOf = (keys: readonly number[]) => new Map(keys.map((key, index) => [key, index]));
