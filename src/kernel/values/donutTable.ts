/*
 * Converts a donut between two table forms: slices as categories of one series, and slices as
 * series over one unnamed category. The two table functions move only cells, names and formats.
 * `normalizeDonut` also carries the spec over, building each slice's settings from the old series
 * and its point, and leaves the model it is given unchanged. Label templates have to swap their
 * category and series parts along the way, because a slice's name changes sides.
 */
import {
  type Cell,
  type ChartModel,
  type ChartSpec,
  isSingleSeriesTable,
  type Label,
  type LabelPart,
  type NumberFormat,
  type PointSpec,
  pointKey,
  type SeriesSpec,
  type Table,
} from "../model/chartModel";
import { isEmptyRecord, setOrRemove, withoutUnset } from "../model/specOverrides";

/** A donut has one series per slice, over one category without a name. */
export function seriesToDonutTable(table: Table): Table {
  // A table that already has one series per slice passes through, so converting twice does no
  // harm.
  if (!isSingleSeriesTable(table)) return table;
  // Totals are dropped because they hold one entry per old category.
  const { totals: _totals, textColumns: _textColumns, formats, ...kept } = table;
  const firstFormats = formats?.[0];
  // Ids follow the position, so cells [7, 8] become S1 with [7] and S2 with [8]. Missing cells
  // become empty texts.
  return {
    ...kept,
    categories: [""],
    series: table.categories.map((name, i) => ({ id: `S${i + 1}`, name })),
    values: table.categories.map((_, i) => [table.values[0]?.[i] ?? ""]),
    ...(firstFormats && { formats: table.categories.map((_, i) => [firstFormats[i] ?? null]) }),
  };
}

/** The slices as categories of one series. */
export function donutToSeriesTable(table: Table, seriesId = "S1"): Table {
  const { formats, ...kept } = table;
  // Only the first cell of each row is a slice; further columns are not carried over.
  const firstCells = table.series.map((_, row): Cell => table.values[row]?.[0] ?? "");
  const firstFormats = table.series.map((_, row): NumberFormat | null => formats?.[row]?.[0] ?? null);
  return {
    ...kept,
    categories: table.series.map((series) => series.name),
    series: [{ id: seriesId, name: table.categories[0] || "Series 1" }],
    values: [firstCells],
    ...(firstFormats.some(Boolean) && { formats: [firstFormats] }),
  };
}

/** For a label whose series become categories, or the other way round. */
export function swapCategorySeriesTokens<T extends Label>(label: T): T {
  if (!label.template) return label;
  // Both kinds are exchanged in one pass, so a second call restores them.
  const template = label.template.map((part): LabelPart => {
    if (part.kind === "series") return { kind: "category" };
    return part.kind === "category" ? { kind: "series" } : { ...part };
  });
  return { ...label, template };
}

/** Brings a donut with its slices as categories into the form with one series per slice. */
export function normalizeDonut(model: ChartModel): ChartModel {
  const { table, spec } = model;
  if (spec.type !== "donut" || !isSingleSeriesTable(table)) return model;
  const slices = seriesToDonutTable(table);
  const oldId = table.series[0].id;
  const series: Record<string, SeriesSpec> = {};
  const points: Record<string, PointSpec> = {};
  slices.series.forEach(({ id }, i) => {
    // The slice is still the category index in the old key; in the new key the series id names it
    // and the index is 0.
    const oldPoint = spec.points?.[pointKey(oldId, i)];
    const settings = sliceSettings(spec, oldId, i);
    if (!isEmptyRecord(settings)) series[id] = settings;
    const point = withoutUnset<PointSpec>({
      label: oldPoint?.label && swapCategorySeriesTokens(oldPoint.label),
      exploded: oldPoint?.exploded,
    });
    if (!isEmptyRecord(point)) points[pointKey(id, 0)] = point;
  });

  // A shallow copy, so that setting or removing keys below leaves the caller's spec alone.
  const next: ChartSpec = { ...spec };
  setOrRemove(next, "series", isEmptyRecord(series) ? undefined : series);
  setOrRemove(next, "points", isEmptyRecord(points) ? undefined : points);
  if (spec.labels?.segments) {
    const { exclude, ...segments } = swapCategorySeriesTokens(spec.labels.segments);
    // Excluded categories are dropped here since `sliceSettings` has turned them into hidden
    // values; left in, their indexes would point at the single new category. Other exclusions
    // stay.
    const { categories: _, ...otherExcludes } = exclude ?? {};
    const kept = isEmptyRecord(otherExcludes) ? segments : { ...segments, exclude: otherExcludes };
    next.labels = { ...spec.labels, segments: kept };
  }
  return { ...model, table: slices, spec: next };
}

/** What was set for one point of the old series, and for the series as a whole. */
function sliceSettings(spec: ChartSpec, oldId: string, index: number): SeriesSpec {
  const whole = spec.series?.[oldId];
  const point = spec.points?.[pointKey(oldId, index)];
  // Slices without a fill of their own cycle through the colours of all series in the spec: with
  // three colours, slice 3 takes the first again. With none, the index is NaN and the colour stays
  // unset.
  const colors = Object.values(spec.series ?? {}).flatMap(({ color }) => (color ? [color] : []));
  const isHidden = spec.labels?.segments?.exclude?.categories?.includes(index);
  const values = whole?.values && swapCategorySeriesTokens(whole.values);
  // Where both are set, the point wins over the series; outlines merge key by key.
  return withoutUnset<SeriesSpec>({
    color: point?.fill ?? colors[index % colors.length],
    outline: whole?.outline || point?.outline ? { ...whole?.outline, ...point?.outline } : undefined,
    pattern: point?.pattern ?? whole?.pattern,
    label: whole?.label && { ...whole.label },
    values: isHidden ? { ...values, visible: false } : values,
  });
}
