// The colours that series and single points have in place of those of the palette. Clearing changes the spec in place.
import {
  type ChartModel,
  type ChartSpec,
  type PointKey,
  pointKeySeriesId,
} from "../../kernel/model/chartModel";
import { defaultSeriesColor, type Palette, resolveColor } from "../../kernel/model/palette";
import { patchPointSpec, patchSeriesSpec } from "../../kernel/model/specOverrides";

export function hasItemColorOverride(spec: ChartSpec, key: PointKey): boolean {
  const point = spec.points?.[key];
  return Boolean(point?.fill || point?.pattern);
}

export function clearItemColorOverride(spec: ChartSpec, key: PointKey): void {
  patchPointSpec(spec, key, { fill: undefined, pattern: undefined });
}

/** The colour that the series has by its place in the table. */
function seriesPaletteColor(
  { table, spec }: ChartModel,
  seriesId: string,
  palette: Palette,
): string | undefined {
  const index = table.series.findIndex(({ id }) => id === seriesId);
  return index < 0 ? undefined : defaultSeriesColor(spec, palette, index);
}

/** Whether the series, or any of its points, was recoloured. */
export function hasSeriesColorOverride(model: ChartModel, seriesId: string, palette: Palette): boolean {
  const { spec } = model;
  const own = resolveColor(spec.series?.[seriesId]?.color, palette);
  if (own && own.toUpperCase() !== seriesPaletteColor(model, seriesId, palette)?.toUpperCase()) return true;
  return pointKeysOf(spec, seriesId).some((key) => hasItemColorOverride(spec, key));
}

export function clearSeriesColorOverride(spec: ChartSpec, seriesId: string): void {
  patchSeriesSpec(spec, seriesId, { color: undefined });
  for (const key of pointKeysOf(spec, seriesId)) clearItemColorOverride(spec, key);
}

/** Patterns stay. */
export function clearItemFillsForSeries(spec: ChartSpec, seriesId: string): void {
  for (const key of pointKeysOf(spec, seriesId)) {
    if (spec.points?.[key].fill !== undefined) patchPointSpec(spec, key, { fill: undefined });
  }
}

function pointKeysOf(spec: ChartSpec, seriesId: string): PointKey[] {
  return Object.keys(spec.points ?? {}).filter((key) => pointKeySeriesId(key) === seriesId);
}
