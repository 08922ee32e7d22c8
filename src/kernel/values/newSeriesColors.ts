import type { ChartModel, ColorValue, TableSeries } from "../model/chartModel";
import { isAccentRef, type Palette, paletteColor, seriesColor } from "../model/palette";
import { patchSeriesSpec } from "../model/specOverrides";

/** Changes the spec in place: where all known series differ in colour, so do the others. */
export function tellNewSeriesApart(
  { table, spec }: ChartModel,
  known: readonly Pick<TableSeries, "id">[],
  palette: Palette,
): void {
  const shown = (id: string) => seriesColor(spec, table, id, palette)?.toLowerCase();
  const isOld = (id: string) => known.some((each) => each.id === id);
  const taken = table.series.filter(({ id }) => isOld(id)).map(({ id }) => shown(id));
  if (new Set(taken).size < taken.length) return;
  for (const { id } of table.series) {
    if (isOld(id)) continue;
    if (taken.includes(shown(id))) {
      const color = freeSlot(palette, taken) ?? slotGivenUp({ table, spec }, palette);
      patchSeriesSpec(spec, id, { color });
    }
    taken.push(shown(id));
  }
}

/** Undefined when every colour is taken. */
function freeSlot(palette: Palette, taken: readonly unknown[]): ColorValue | undefined {
  const slot = palette.findIndex((_, i) => !taken.includes(paletteColor(palette, i + 1).toLowerCase()));
  return slot < 0 ? undefined : { accent: slot + 1 };
}

/**
 * Changes the spec in place: once every colour of the palette is taken, a series beyond its end gives up the one that it
 * has, as its default is a mixed colour.
 */
function slotGivenUp({ table, spec }: ChartModel, palette: Palette): ColorValue | undefined {
  for (const { id } of table.series.slice(palette.length)) {
    const color = spec.series?.[id]?.color;
    if (!isAccentRef(color)) continue;
    patchSeriesSpec(spec, id, { color: undefined });
    return color;
  }
  return undefined;
}
