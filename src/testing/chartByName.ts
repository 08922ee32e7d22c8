// Describes the content and settings of a chart by the names that users see, not by positions in its data.
import { resolveItemLabel } from "../chart/labels/labelText";
import {
  type Anchor,
  type Annotation,
  type ChartModel,
  isAnchoredAnnotation,
  pointKeyIndex,
  pointKeySeriesId,
  type Table,
} from "../kernel/model/chartModel";
import { formatNumber } from "../kernel/model/numberFormat";

/** Each part under a kind and the names that it belongs to, such as "figure / Alpha / 2023". */
export function chartByName({ table, spec: stored }: ChartModel): Record<string, unknown> {
  // Works on a copy, because the settings are deleted from the spec as soon as they are noted
  // under their names. Whatever is left at the end is noted under "spec".
  const spec = structuredClone(stored);
  const parts: Record<string, unknown> = {};
  // Undefined values leave no entry. Parts with equal names share one key, where the later value
  // stands.
  const note = (value: unknown, ...names: string[]) => {
    if (value !== undefined) parts[names.join(" / ")] = value;
  };
  const { category, series, point } = namesIn(table);

  for (const [row, { id, name, x, sizes }] of table.series.entries()) {
    // A series without settings is noted as an empty object, so that it still appears in the
    // result.
    note(spec.series?.[id] ?? {}, "series", name);
    for (const [index, value] of table.values[row].entries()) {
      const names = [name, point(`${id}:${index}`)];
      // The number format is resolved while the spec is still whole; the deletions begin only
      // after this loop.
      const { format } = resolveItemLabel({ table, spec }, {}, "segments", id, index);
      // Value, x and size stand together, so a plain chart gives [5, undefined, undefined].
      // "print" holds the same value as formatted text.
      note([value, x?.[index], sizes?.[index]], "figure", ...names);
      note(typeof value === "number" ? formatNumber(value, format) : value, "print", ...names);
    }
  }
  delete spec.series;
  for (const [index, total] of table.totals?.entries() ?? []) note(total, "base", category(index));

  const takeKeys = (
    kind: string,
    settings: Record<string, unknown> = {},
    nameOf: (key: string) => string,
  ) => {
    for (const [key, value] of Object.entries(settings)) note(value, kind, nameOf(key));
  };
  // For a series "S1" named "Alpha", the key "S1:2" becomes "Alpha / 2023" if the third category
  // is 2023.
  const cell = (key: string) => `${series(pointKeySeriesId(key))} / ${point(key)}`;
  takeKeys("point", spec.points, cell);
  delete spec.points;
  takeKeys("label", spec.labels?.items, (key) => {
    // Labels of totals have keys such as "totals::3", which is named after the category at index
    // 3. Other keys stay as they are.
    const [, index] = /^totals::(\d+)$/.exec(key) ?? [];
    return index === undefined ? key : category(Number(index));
  });
  if (spec.labels) delete spec.labels.items;
  for (const index of spec.axes?.x?.labels?.hidden ?? []) note("hidden", "axis label", category(index));
  if (spec.axes?.x?.labels) delete spec.axes.x.labels.hidden;
  for (const annotation of spec.annotations ?? [])
    note(...annotationParts(annotation, category, series, point));
  delete spec.annotations;
  takeKeys("ball", spec.harveyBall?.cellStyles, (key) => {
    // The key holds two positions: "1:2" is the second series at the third category.
    const [row, column] = key.split(":").map(Number);
    return `${table.series[row]?.name} / ${category(column)}`;
  });
  if (spec.harveyBall) delete spec.harveyBall.cellStyles;
  if (spec.gantt) {
    takeKeys("item", spec.gantt.items, cell);
    takeKeys("span", spec.gantt.cellSpans, cell);
    takeKeys("cell kind", spec.gantt.cellKinds, cell);
    takeKeys("row", spec.gantt.rows, series);
    for (const [index, column] of spec.gantt.columns?.entries() ?? [])
      note(column, "column", category(index));
    // The row is already in the name. Left in the value, its id would make equal charts with
    // different ids look different.
    for (const bracket of spec.gantt.brackets ?? [])
      note({ ...bracket, row: undefined }, "bracket", series(bracket.row ?? ""));
    // The named parts are emptied, not deleted, so the remaining Gantt settings still come out
    // under "spec / gantt".
    spec.gantt = {
      ...spec.gantt,
      items: {},
      cellSpans: {},
      cellKinds: {},
      rows: {},
      columns: [],
      brackets: [],
    };
  }
  if (spec.agenda) {
    // Takes out what refers to rows by id; the rest of the agenda is noted as one value.
    const { links, span, labels, levels, highlight = [], ...agenda } = spec.agenda;
    for (const [kind, settings] of Object.entries({ links, span, labels, levels }))
      takeKeys(kind, settings, series);
    for (const id of highlight) note(true, "highlight", series(id));
    note(agenda, "agenda");
    delete spec.agenda;
  }
  for (const [key, value] of Object.entries(spec)) note(value, "spec", key);
  return parts;
}

/**
 * A reference that leads nowhere gets a name such as "no category 7" instead of an error, so it
 * shows up in the result.
 */
function namesIn({ categories, series }: Table) {
  const category = (index: number) => categories[index] ?? `no category ${index}`;
  return {
    category,
    series: (id: string) => series.find((each) => each.id === id)?.name ?? `no series ${id}`,
    // A series with point labels of its own is named by these, even where one is missing; the
    // categories serve only series without them.
    point(key: string) {
      const labels = series.find(({ id }) => id === pointKeySeriesId(key))?.pointLabels;
      const index = pointKeyIndex(key);
      return labels ? (labels[index] ?? `no point ${index}`) : category(index);
    },
  };
}

function annotationParts(
  annotation: Annotation,
  category: (index: number) => string,
  series: (id: string) => string,
  point: (key: string) => string,
): [unknown, ...string[]] {
  // The series moves into the name, and its id is blanked in the value.
  if (annotation.type === "trendline")
    return [{ ...annotation, seriesId: "" }, annotation.type, series(annotation.seriesId)];
  if (!isAnchoredAnnotation(annotation)) return [annotation, annotation.type];
  const nameOf = ({ seriesId, categoryIndex }: Anchor) =>
    seriesId === undefined
      ? category(categoryIndex)
      : `${series(seriesId)} / ${point(`${seriesId}:${categoryIndex}`)}`;
  // Both anchors become names, so the value keeps only the look. An annotation between two
  // categories is noted as its type, then "B", then "D".
  const { from, to, ...look } = annotation;
  return [look, annotation.type, nameOf(from), nameOf(to)];
}
