// What a chart looks like, by the names of its series: for the chart that is rebuilt from it, and for the
// placeholder that stands for it in a template.

import { plainCopy } from "../../base/plainCopy";
import { applySeriesLooks, type PointLooks, type SeriesPaint } from "../../chartInput/carriedLooks";
import type { SeriesLook } from "../../deck/model/schemas";
import { type ChartModel, type ColorValue, pointKeySeriesId } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE, defaultSeriesSlot, type Palette, resolveColor } from "../../kernel/model/palette";
import { patchSeriesSpec, withoutUnset } from "../../kernel/model/specOverrides";

/** A placeholder stores colours, so slots are looked up in `palette`. */
export function seriesLooksOf(model: ChartModel, palette: Palette = DEFAULT_PALETTE): SeriesLook[] {
  return seriesPaintsOf(model).map((paint) => lookOf(paint, palette));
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

interface CarryOptions {
  /** The series that the sender of the new chart has coloured by name. */
  colors: Readonly<Record<string, string>> | undefined;
  /** A new highlight is made of fills, which the old ones would paint over. */
  keepsFills: boolean;
  palette: Palette;
}

/** Changes the rebuilt chart's spec in place. */
export function carrySeriesLooks(old: ChartModel, rebuilt: ChartModel, options: CarryOptions): void {
  const { colors, keepsFills, palette } = options;
  const { spec, table } = rebuilt;
  const paints = seriesPaintsOf(old).map((paint) => (keepsFills ? paint : { ...paint, fill: undefined }));
  const built = seriesFills(rebuilt);
  applySeriesLooks(spec, table, paints, colors);

  // A series that wasn't repainted may now have the same colour as one that was: it takes a colour that came free.
  const resolve = (fill: ColorValue) => resolveColor(fill, palette);
  const shown = seriesFills(rebuilt).map(resolve);
  const carried = shown.filter((color, i) => color !== resolve(built[i]));
  const freed = built.filter((fill) => !shown.includes(resolve(fill)));
  for (const [i, { id, name }] of table.series.entries()) {
    const isNew = !old.table.series.some((series) => series.name === name) && !colors?.[name];
    const color = isNew && shown[i] === resolve(built[i]) && carried.includes(shown[i]) && freed.shift();
    if (color) patchSeriesSpec(spec, id, { color });
  }
}

function seriesPaintsOf({ table, spec }: ChartModel): SeriesPaint[] {
  return table.series.map(({ id, name }) => {
    const { color, outline, pattern } = spec.series?.[id] ?? {};
    return { name, fill: color, outline, pattern };
  });
}

function seriesFills({ table, spec }: ChartModel): ColorValue[] {
  return table.series.map(({ id }, i) => spec.series?.[id]?.color ?? { accent: defaultSeriesSlot(spec, i) });
}

function lookOf(paint: SeriesPaint, palette: Palette): SeriesLook {
  return plainCopy(withoutUnset({ ...paint, fill: resolveColor(paint.fill, palette) }));
}
