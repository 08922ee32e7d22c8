import type { Cell, SheetLayout, TableSeries } from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { type KnownTable, placesOf, type TableKeys } from "./tableKeys";

/** The table that was read from a sheet, with what a sheet of this layout doesn't show of the stored one. */
export function withUnshownData(stored: KnownTable, read: KnownTable, layout?: SheetLayout): KnownTable {
  const [table, keys] = read;
  if (layout === "total") return read;
  if (layout === undefined) return [{ ...table, ...withoutUnset({ totals: totalsOf(stored, keys) }) }, keys];
  const { corner, sheetFlipped, totals } = stored[0];
  const shown = { ...withoutUnset({ corner, sheetFlipped, totals }), ...table };
  if (layout === "slices") return withLaterColumns(stored, [shown, keys]);
  return layout === "points" ? [{ ...shown, series: withSizes(stored, read) }, keys] : [shown, keys];
}

function totalsOf([{ totals }, { categories }]: KnownTable, keys: TableKeys): Cell[] | undefined {
  const oldColumns = placesOf(categories);
  return totals && keys.categories.map((key) => totals[oldColumns.get(key) ?? -1] ?? "");
}

/** A ring shows the first column alone, and its name only when it is pasted. */
function withLaterColumns([stored, known]: KnownTable, [table, keys]: KnownTable): KnownTable {
  const [name, ...laterNames] = stored.categories;
  // A lone slice under a name would be read as a series with that category.
  const isNamed = table.series.length > 1 || laterNames.length > 0;
  const categories = [isNamed ? table.categories[0] || name : "", ...laterNames];
  const places = placesOf(known.series);
  const oldRows = keys.series.map((key) => places.get(key) ?? -1);
  const cells = <T>(first: readonly T[] | undefined, old: readonly T[] | undefined, empty: T) =>
    categories.map((_, column) => (column === 0 ? first : old)?.[column] ?? empty);
  const values = table.values.map((first, row) => cells<Cell>(first, stored.values[oldRows[row]], ""));
  const formats = table.values.map((_, row) =>
    cells(table.formats?.[row], stored.formats?.[oldRows[row]], null),
  );
  const hasFormats = formats.some((row) => row.some(Boolean));
  return [
    { ...table, categories, values, ...(hasFormats && { formats }) },
    { ...keys, categories: known.categories },
  ];
}

/** Sizes belong to bubbles, and a scatter chart may become one again. */
function withSizes([stored, known]: KnownTable, [{ series }, keys]: KnownTable): TableSeries[] {
  const sizes = new Map(
    known.points?.flatMap((points, row) => points.map((key, i) => [key, stored.series[row].sizes?.[i]])),
  );
  return series.map((each, row) => {
    const own = keys.points?.[row]?.map((key): Cell => sizes.get(key) ?? "") ?? [];
    return own.some((size) => size !== "") ? { ...each, sizes: own } : each;
  });
}
