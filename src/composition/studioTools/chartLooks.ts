// The look of a chart by the names of its series, for the placeholder that represents it in a template.

import { plainCopy } from "../../base/plainCopy";
import type { PointLooks, SeriesPaint } from "../../chartInput/carriedLooks";
import type { SeriesLook } from "../../deck/model/schemas";
import { type ChartModel, pointKeySeriesId } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE, type Palette, resolveColor } from "../../kernel/model/palette";
import { withoutUnset } from "../../kernel/model/specOverrides";

/** A placeholder stores colours, so slots are looked up in `palette`. */
export function seriesLooksOf({ table, spec }: ChartModel, palette: Palette = DEFAULT_PALETTE): SeriesLook[] {
  return table.series.map(({ id, name }) => {
    const { color, outline, pattern } = spec.series?.[id] ?? {};
    return lookOf({ name, fill: color, outline, pattern }, palette);
  });
}

/** Undefined when no point has a look of its own. */
export function pointLooksOf(
  { table, spec }: ChartModel,
  palette: Palette = DEFAULT_PALETTE,
): PointLooks | undefined {
  const items = Object.entries(spec.points ?? {}).flatMap(([key, { fill, outline, pattern }]) => {
    const series = table.series.find(({ id }) => id === pointKeySeriesId(key));
    const category = /:(\d+)$/.exec(key)?.[1];
    if (!series || !category || !(fill || outline || pattern)) return [];
    return { ...lookOf({ name: series.name, fill, outline, pattern }, palette), category: Number(category) };
  });
  if (items.length === 0) return undefined;
  return { categories: [...table.categories], items: items.sort((a, b) => a.category - b.category) };
}

function lookOf(paint: SeriesPaint, palette: Palette): SeriesLook {
  return plainCopy(withoutUnset({ ...paint, fill: resolveColor(paint.fill, palette) }));
}
