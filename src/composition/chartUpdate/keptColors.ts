import { isRecord } from "../../base/fieldsOf";
import { samePlain } from "../../base/plainCopy";
import type { Fields } from "../../chartInput/inputChecks";
import type { ChartModel, ChartSpec, Table } from "../../kernel/model/chartModel";
import { defaultSeriesSlot } from "../../kernel/model/palette";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { patchPointSpec, patchSeriesSpec } from "../../kernel/model/specOverrides";

/** Changes the spec in place: series that stay keep their colours, also those of the place at which they stood. */
export function keepSeriesColors({ table, spec }: ChartModel, stored: ChartModel): void {
  for (const [row, { id }] of table.series.entries()) {
    const oldRow = stored.table.series.findIndex((each) => each.id === id);
    if (oldRow < 0) continue;
    const own = stored.spec.series?.[id]?.color;
    const isMoved = oldRow !== row && spec.type === stored.spec.type;
    patchSeriesSpec(spec, id, {
      color: own ?? (isMoved ? { accent: defaultSeriesSlot(stored.spec, oldRow) } : undefined),
    });
  }
}

/**
 * Changes the specs in place, so that the difference between `before` and `after` contains all looks of series that
 * have to change, and none that stay as stored.
 */
export function alignLooks(stored: ChartSpec, before: ChartSpec, after: ChartSpec): void {
  for (const id of Object.keys({ ...before.series, ...after.series })) {
    const [old, now] = [before.series?.[id], after.series?.[id]];
    // A thick line would become a thick border of bars.
    if (seriesShape(before, id) !== seriesShape(after, id))
      patchSeriesSpec(stored, id, { outline: old?.outline });
    const color = stored.series?.[id]?.color;
    // The bars below a line may have taken its colour with their new type.
    const isFree = now?.shape === "line" && before.type !== after.type && samePlain(color, old?.color);
    if (color !== undefined && !isFree && old?.shape === now?.shape)
      patchSeriesSpec(after, id, { color: old?.color });
  }
}

/**
 * Changes the spec in place: a new highlight is made of fills, which any others would paint over. Series lose their
 * colours only where a highlight, old or new, names series. These include the slices of a donut.
 */
export function removeFills(spec: ChartSpec, { series }: Table, highlights: readonly unknown[]): void {
  const names = highlights.flatMap((each) => (isRecord(each) ? [each.series, each.categories].flat() : []));
  if (series.some(({ name }) => names.includes(name)))
    for (const id of Object.keys(spec.series ?? {})) patchSeriesSpec(spec, id, { color: undefined });
  for (const key of Object.keys(spec.points ?? {})) patchPointSpec(spec, key, { fill: undefined });
}

/**
 * Changes the specs in place: series lose the colours that an agent has sent earlier. They get those of the new chart
 * only where the other series have these too, or two might look alike.
 */
export function takeBackColors(
  stored: ChartSpec,
  before: ChartSpec,
  after: ChartSpec,
  colors: unknown,
): void {
  const sent = new Set<unknown>(isRecord(colors) ? Object.values(colors) : []);
  const colorIn = (spec: ChartSpec, id: string) => spec.series?.[id]?.color;
  const ids = Object.keys({ ...stored.series, ...after.series });
  const colored = ids.filter((id) => sent.has(colorIn(stored, id)));
  const areAsBuilt = ids.every(
    (id) => colored.includes(id) || samePlain(colorIn(stored, id), colorIn(after, id)),
  );
  for (const spec of areAsBuilt ? [stored, before] : [stored, before, after])
    for (const id of colored) patchSeriesSpec(spec, id, { color: undefined });
}

/** Changes the spec in place: colours that an update names replace any others. */
export function setSentColors(spec: ChartSpec, built: ChartSpec, { colors }: Fields): void {
  const sent = new Set<unknown>(isRecord(colors) ? Object.values(colors) : []);
  for (const [id, { color }] of Object.entries(built.series ?? {}))
    if (sent.has(color)) patchSeriesSpec(spec, id, { color });
  for (const [key, { fill }] of Object.entries(built.points ?? {}))
    if (sent.has(fill)) patchPointSpec(spec, key, { fill });
}
