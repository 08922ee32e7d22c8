/*
 * Turns the last two keys of a path, a map and an entry's key, into a readable title by looking up
 * ids and indexes in the chart's table. A path of another form gives undefined, so that the caller
 * can use its own label.
 */
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel } from "../../kernel/model/chartModel";
import { isScatterLike, pointLabelOrIndex } from "../../kernel/values/pointTable";

/** Names an entry of an override map after the series and category that it is for: "Services · 2024". */
export function overrideItemTitle({ table, spec }: ChartModel, path: ModelPath): string | undefined {
  const [map, key] = path.slice(-2);
  if (typeof key !== "string") return undefined;
  const seriesOf = (id: string) => table.series.find((series) => (series.id || series.name) === id);
  const seriesName = (id: string) => seriesOf(id)?.name ?? id;
  const titled = (name: string, index: number, seriesId = "") => {
    const series = isScatterLike(spec.type) ? seriesOf(seriesId) : undefined;
    return `${name} · ${series ? pointLabelOrIndex(series, index) : (table.categories[index] ?? `#${index + 1}`)}`;
  };

  if (map === "series") return seriesName(key);
  if (map === "cellStyles") {
    // The key "1:0" names the second series and the first category, as both numbers count from
    // zero.
    const [, row, column] = /^(\d+):(\d+)$/.exec(key) ?? [];
    return row && titled(table.series[Number(row)]?.name ?? `Row ${Number(row) + 1}`, Number(column));
  }
  if (map !== "items" && map !== "points") return undefined;
  // "segments:a:b:2" gives the kind "segments", the id "a:b" and the index 2: the id is matched
  // greedily and may hold colons. "totals::2" has no id and is titled "Total".
  const [, kind, id, index] = /^(?:(totals|segments|points):)?(.*):(\d+)$/s.exec(key) ?? [];
  if (index === undefined) return undefined;
  const unnamed = kind === "totals" ? "Total" : kind;
  return titled(id || !kind ? seriesName(id) : unnamed, Number(index), id);
}
