// A chart stores many settings by the place of a category, series or point. Here they follow when those move.
import { plainCopy } from "../../base/plainCopy";
import {
  type Anchor,
  type Annotation,
  type AnnotationLane,
  type ChartSpec,
  type GanttSpec,
  isAnchoredAnnotation,
  type Label,
  type LabelsSpec,
  type PointKey,
  pointKey,
  pointKeyIndex,
  pointKeySeriesId,
} from "../model/chartModel";
import { isEmptyRecord, patchPointSpecs, setOrRemove } from "../model/specOverrides";
import { isForecast, namesPeriod, periodKey, timeHasMovedOn } from "./categories";

/** Maps the old places of a table's parts to the new ones; undefined for parts that were deleted. */
export interface TableMoves {
  category(index: number): number | undefined;
  /** Takes and returns an id. */
  series(id: string): string | undefined;
  /** Takes and returns an index. */
  row(index: number): number | undefined;
  point(key: PointKey): PointKey | undefined;
  /** The index of the last category before and after the change, when some categories were removed and others added. */
  rolled?: { from: number; to: number };
  /** The names of the categories before and after the change. */
  names?: readonly [before: readonly string[], after: readonly string[]];
}

/** For a table in which nothing has moved. */
export const NO_MOVES: TableMoves = {
  category: (index) => index,
  row: (index) => index,
  series: (id) => id,
  point: (key) => key,
};

/** A copy of the spec in which all settings have moved with their parts. Those of deleted parts are removed. */
export function followTable(spec: ChartSpec, moves: TableMoves): ChartSpec {
  const next = plainCopy(spec);
  setOrRemove(
    next,
    "points",
    movedLooks(
      next.points,
      moves,
      ({ label }) => label,
      (key, { point }) => point(key),
    ),
  );
  hatchForecasts(next, spec, moves);
  setOrRemove(
    next,
    "annotations",
    next.annotations?.flatMap((each) => movedAnnotation(each, moves) ?? []),
  );
  if (next.labels) moveLabels(next.labels, moves);
  const axisLabels = next.axes?.x?.labels;
  if (axisLabels) setOrRemove(axisLabels, "hidden", movedIndexes(axisLabels.hidden, moves));
  if (next.donut?.rotation) {
    const seriesId = moves.series(next.donut.rotation.seriesId);
    setOrRemove(next.donut, "rotation", seriesId ? { ...next.donut.rotation, seriesId } : undefined);
  }
  if (next.harveyBall) {
    const cellStyles = movedKeys(next.harveyBall.cellStyles, (key) => movedBall(key, moves));
    setOrRemove(next.harveyBall, "cellStyles", cellStyles);
  }
  if (next.gantt) moveGanttSettings(next.gantt, moves);
  return next;
}

/** Changes `next` in place: where exactly the forecasts of a series are hatched, so are those of the next table. */
function hatchForecasts(next: ChartSpec, { points = {} }: ChartSpec, { names, series }: TableMoves): void {
  const [before, now] = names ?? [[], []];
  if (!before.some(isForecast) || !now.some(isForecast)) return;
  for (const id of new Set(Object.keys(points).map(pointKeySeriesId))) {
    const patternAt = (index: number) => points[pointKey(id, index)]?.pattern;
    const pattern = patternAt(before.findIndex(isForecast));
    const isUsual = before.every(
      (name, index) => patternAt(index) === (isForecast(name) ? pattern : undefined),
    );
    const seriesId = series(id);
    if (!pattern || !isUsual || seriesId === undefined) continue;
    const patches = now.map(
      (name, index) =>
        [pointKey(seriesId, index), { pattern: isForecast(name) ? pattern : undefined }] as const,
    );
    patchPointSpecs(next, patches);
  }
}

function movedKeys<T>(
  settings: Record<string, T> | undefined,
  keyOf: (key: string) => string | undefined,
): Record<string, T> | undefined {
  if (!settings) return undefined;
  const moved = Object.entries(settings).flatMap(([key, value]) => {
    const newKey = keyOf(key);
    return newKey === undefined ? [] : [[newKey, value] as const];
  });
  return moved.length > 0 ? Object.fromEntries(moved) : undefined;
}

function movedIndexes(indexes: readonly number[] | undefined, { category }: TableMoves) {
  const moved = indexes?.flatMap((index) => category(index) ?? []).sort((a, b) => a - b);
  return moved?.length ? moved : undefined;
}

/** The annotation moved with its data; undefined when the data at one of its ends was deleted. */
export function movedAnnotation(annotation: Annotation, moves: TableMoves): Annotation | undefined {
  if (annotation.type === "trendline") {
    const seriesId = moves.series(annotation.seriesId);
    return seriesId === undefined ? undefined : { ...annotation, seriesId };
  }
  if (annotation.type === "refLine") {
    const moved = { ...annotation };
    setOrRemove(moved, "labelLane", movedLane(annotation.labelLane, moves));
    return moved;
  }
  if (!isAnchoredAnnotation(annotation)) {
    annotation.type satisfies "axisBreak";
    return annotation;
  }
  const [from, to] = movedEnds(annotation, moves) ?? [];
  if (!from || !to) return undefined;
  const moved = { ...annotation, from, to };
  if (moved.type === "level") setOrRemove(moved, "lane", movedLane(moved.lane, moves));
  if ("comparedSeriesId" in moved && moved.comparedSeriesId) {
    moved.comparedSeriesId = moves.series(moved.comparedSeriesId);
    if (!moved.comparedSeriesId) return undefined;
  }
  return moved;
}

/** An arrow over all categories also spans those of a table that was rolled on by a month. */
function movedEnds({ from, to }: Record<"from" | "to", Anchor>, moves: TableMoves): Anchor[] | undefined {
  const ends = [from, to].flatMap((end) => movedAnchor(end, moves) ?? []);
  if (ends.length === 2) return ends;
  const { rolled, series } = moves;
  const spansAll =
    [from, to].some(({ categoryIndex }) => categoryIndex === 0) &&
    [from, to].some(({ categoryIndex }) => categoryIndex === rolled?.from);
  if (!rolled || !spansAll) return undefined;
  return [from, to].flatMap((end) => {
    const moved = { ...end, categoryIndex: end.categoryIndex === 0 ? 0 : rolled.to };
    if (end.seriesId === undefined) return moved;
    const seriesId = series(end.seriesId);
    return seriesId === undefined ? [] : { ...moved, seriesId };
  });
}

function movedAnchor(anchor: Anchor, { category, point }: TableMoves): Anchor | undefined {
  if (anchor.seriesId === undefined) {
    const categoryIndex = category(anchor.categoryIndex);
    return categoryIndex === undefined ? undefined : { ...anchor, categoryIndex };
  }
  const key = point(pointKey(anchor.seriesId, anchor.categoryIndex));
  return key === undefined
    ? undefined
    : { ...anchor, seriesId: pointKeySeriesId(key), categoryIndex: pointKeyIndex(key) };
}

/** A lane between two categories stays there, or beside the first of them, else beside the other. */
function movedLane(lane: AnnotationLane | undefined, { category }: TableMoves): AnnotationLane | undefined {
  if (typeof lane !== "number" || Number.isInteger(lane)) {
    return typeof lane === "number" ? category(lane) : lane;
  }
  const [before, after] = [category(lane - 0.5), category(lane + 0.5)];
  if (before !== undefined && after === before - 1) return after + 0.5;
  if (before !== undefined) return before + 0.5;
  return after === undefined ? undefined : after - 0.5;
}

function moveLabels(labels: LabelsSpec, moves: TableMoves): void {
  setOrRemove(
    labels,
    "items",
    movedLooks(labels.items, moves, (label) => label, movedLabelKey),
  );
  if (labels.categories?.values) {
    const values: string[] = [];
    for (const [old, text] of labels.categories.values.entries()) {
      const index = moves.category(old);
      if (index !== undefined) values[index] = text;
    }
    labels.categories.values = Array.from(values, (text) => text ?? "");
  }
  for (const family of [labels.totals, labels.segments, labels.points]) {
    if (!family?.exclude?.categories) continue;
    setOrRemove(family.exclude, "categories", movedIndexes(family.exclude.categories, moves));
    if (isEmptyRecord(family.exclude)) delete family.exclude;
  }
}

/**
 * The looks of points or labels. Those with words of the user's own stay with their month, and go when it goes; all
 * others pass on.
 */
function movedLooks<T>(
  looks: Record<string, T> | undefined,
  moves: TableMoves,
  labelOf: (look: T) => Label | undefined,
  keyOf: (key: string, moves: TableMoves) => string | undefined,
): Record<string, T> | undefined {
  const entries = Object.entries(looks ?? {});
  const written = new Set(entries.flatMap(([key, look]) => (hasWords(labelOf(look)) ? key : [])));
  if (written.size === 0) return movedKeys(looks, (key) => keyOf(key, moves));
  // They come last, so that no other look takes their place.
  const ordered = entries.sort(([a], [b]) => Number(written.has(a)) - Number(written.has(b)));
  const byName = withNames(moves);
  return movedKeys(Object.fromEntries(ordered), (key) => keyOf(key, written.has(key) ? byName : moves));
}

const hasWords = ({ text, template }: Label = {}) =>
  text !== undefined || template?.some((part) => part.kind === "text" && /[^\s()]/.test(part.text));

/** When time has moved on, periods move to the place of their name, or of their time: "2025E" to "2025". */
export function withNames(moves: TableMoves): TableMoves {
  const [before, after] = moves.names ?? [[], []];
  const [old, now] = [before.filter(namesPeriod), after.filter(namesPeriod)];
  if (!timeHasMovedOn(old, now)) return moves;
  const times = after.map(periodKey);
  const category = (index: number) => {
    const name = before[index];
    if (!namesPeriod(name)) return moves.category(index);
    // While the last month is still there, a January behind the former one is the next.
    const end = now.includes(old[old.length - 1]) ? index : after.length;
    const named = after.lastIndexOf(name, end);
    const place = named < 0 ? times.lastIndexOf(periodKey(name), end) : named;
    if (place >= 0) return place;
    // Where the first month is the same, the last one was renamed.
    return now[0] === old[0] ? moves.category(index) : undefined;
  };
  const point = (key: PointKey) => {
    const [id, place] = [moves.series(pointKeySeriesId(key)), category(pointKeyIndex(key))];
    if (id === undefined) return moves.point(key);
    return place === undefined ? undefined : pointKey(id, place);
  };
  return { ...moves, category, point };
}

/** "totals::0" belongs to a category, "sliceNames:S1" to a series, other keys that end in an index to a point. */
function movedLabelKey(key: string, moves: TableMoves): string | undefined {
  const [, kind, owner] = /^(\w+):(.*)$/s.exec(key) ?? [];
  if (kind === undefined) return key;
  const place = (() => {
    if (kind === "sliceNames") return moves.series(owner);
    const [, index] = /^:(\d+)$/.exec(owner) ?? [];
    if (index === undefined) return moves.point(owner);
    const category = moves.category(Number(index));
    return category === undefined ? undefined : `:${category}`;
  })();
  return place === undefined ? undefined : `${kind}:${place}`;
}

function movedBall(key: string, { row, category }: TableMoves): string | undefined {
  const [rowIndex, column] = key.split(":").map(Number);
  const [newRow, newColumn] = [row(rowIndex), category(column)];
  return newRow === undefined || newColumn === undefined ? undefined : `${newRow}:${newColumn}`;
}

function moveGanttSettings(gantt: GanttSpec, { point, series }: TableMoves): void {
  setOrRemove(gantt, "items", movedKeys(gantt.items, point));
  setOrRemove(gantt, "cellSpans", movedKeys(gantt.cellSpans, point));
  setOrRemove(gantt, "cellKinds", movedKeys(gantt.cellKinds, point));
  setOrRemove(gantt, "rows", movedKeys(gantt.rows, series));
  const brackets = gantt.brackets?.flatMap((bracket) => {
    if (bracket.row === undefined) return [bracket];
    const row = series(bracket.row);
    return row === undefined ? [] : [{ ...bracket, row }];
  });
  setOrRemove(gantt, "brackets", brackets?.length ? brackets : undefined);
}
