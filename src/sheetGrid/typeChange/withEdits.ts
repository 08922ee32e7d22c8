import { samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import { chartOfType } from "../../kernel/factory/chartOfType";
import {
  type ChartModel,
  type ChartSpec,
  pointKeyIndex,
  pointKeySeriesId,
  type TableSeries,
} from "../../kernel/model/chartModel";
import { setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import { hasPointX, pointCategories } from "../../kernel/values/pointTable";
import { followTable, type TableMoves } from "../../kernel/values/tableMoves";
import { positionLooks } from "../chartTable/applyTable";
import { type EditedTable, editedTable } from "./editedTables";
import { type SharedFigures, sharedFigures } from "./sharedFigures";

/**
 * The chart with all that was edited while it had another type: `before` is what it looked like there at first, and
 * `after` what it looks like there now.
 */
export function withEdits(chart: ChartModel, before: ChartModel, after: ChartModel): ChartModel {
  if (samePlain(before, after)) return chart;
  const hasSlices = isRingOf(before, chart);
  const figures = sharedFigures(before, after, hasSlices);
  const isRing = isRingOf(chart, before);
  const edited = editedTable(chart.table, figures, isRing);
  const looks = hasSlices ? withLooksOfNames(before, after, figures) : after;
  const [old, now] = [before, looks].map((each) => chartOfType(each, chart.spec.type));
  const follow = ({ spec, table }: ChartModel, places: Places) => {
    const moves = movesTo(edited, table.series, places, isRing);
    const followed = followTable(spec, moves);
    return isRing || table.series.length === 1 ? withMovedLooks(followed, moves) : followed;
  };
  const places = placesBefore(figures);
  // The categories of the points, in the one of the two charts that has any.
  const categories = (holder: ChartModel, other: ChartModel) =>
    hasPointX(holder.table) && !hasPointX(other.table) ? pointCategories(holder.table).places : undefined;
  const ownCategories = categories(chart, before);
  const ownPlaces: Places = {
    ...places,
    column: (row, index) => places.category(ownCategories?.[row]?.[index] ?? index),
  };
  // Charts with the same form of data share all of it.
  const shared = after.table.series.map((each, row) => ({
    ...each,
    id: edited.table.series[row]?.id ?? each.id,
  }));
  return {
    table: hasSameForm(chart, before) ? { ...after.table, series: shared } : edited.table,
    spec: withChange(
      follow(chart, ownPlaces),
      follow(old, places),
      follow(now, placesNow(figures, categories(after, chart))),
    ),
  };
}

/**
 * In a doughnut's sheet, colours stay in their rows when slices are inserted or deleted. Those that nobody has changed
 * return to the slices that had them before.
 */
function withLooksOfNames(before: ChartModel, after: ChartModel, { columns }: SharedFigures): ChartModel {
  const lookBefore = (id = "") => before.spec.series?.[id] ?? {};
  const series = after.table.series.map(({ id }, slice) => {
    const present = after.spec.series?.[id] ?? {};
    if (!samePlain(positionLooks(present), positionLooks(lookBefore(id)))) return [id, present] as const;
    const formerId = before.table.series[columns[slice].origin ?? -1]?.id;
    const { color, outline, pattern, areaFill, marker } = lookBefore(formerId);
    return [id, withoutUnset({ ...present, color, outline, pattern, areaFill, marker })] as const;
  });
  return { ...after, spec: { ...after.spec, series: Object.fromEntries(series) } };
}

/** Whether it is a doughnut whose slices are the categories of the other chart. */
function isRingOf({ table, spec }: ChartModel, { table: other }: ChartModel): boolean {
  return (
    spec.type === "donut" && table.categories.length === 1 && table.series.length !== other.series.length
  );
}

/** Whether the same rows and columns stand in both tables. */
export const hasSameForm = (chart: ChartModel, other: ChartModel) =>
  hasPointX(chart.table) === hasPointX(other.table) && !isRingOf(chart, other) && !isRingOf(other, chart);

/** Maps the rows and columns of a chart to the edited figures. */
interface Places {
  row(index: number): number | undefined;
  category(index: number): number | undefined;
  /** Column of a figure in this row. */
  column(row: number, index: number): number | undefined;
}

function placesBefore({ rows, columns }: SharedFigures): Places {
  const placesOf = (parts: readonly { origin?: number }[]) =>
    new Map(parts.map(({ origin }, index) => [origin, index]));
  const [newRows, newColumns] = [placesOf(rows), placesOf(columns)];
  const category = (index: number) => newColumns.get(index);
  return { row: (index) => newRows.get(index), category, column: (_, index) => category(index) };
}

/** `points` has the category that each point takes in a chart without points. */
function placesNow({ rows }: SharedFigures, points?: readonly (readonly number[])[]): Places {
  const columns = new Map(
    rows.flatMap(({ places }, row) => places.map((place, index) => [points?.[row][index] ?? index, place])),
  );
  const category = (index: number) => columns.get(index);
  return { row: (index) => index, category, column: (_, index) => category(index) };
}

function movesTo(
  { table, keyOf }: EditedTable,
  series: readonly TableSeries[],
  places: Places,
  isRing: boolean,
): TableMoves {
  const rows = new Map(series.map(({ id }, row) => [id, row]));
  const rowOf = (index: number) => (isRing ? places.category(index) : places.row(index));
  return {
    category: places.category,
    row: rowOf,
    series: (id) => table.series[rowOf(rows.get(id) ?? -1) ?? -1]?.id,
    point(key) {
      const oldRow = rows.get(pointKeySeriesId(key)) ?? -1;
      const row = isRing ? 0 : places.row(oldRow);
      const column = isRing ? places.category(oldRow) : places.column(oldRow, pointKeyIndex(key));
      return row === undefined || column === undefined ? undefined : keyOf(row, column);
    },
  };
}

/** For slices, and for a series that they have become, whose ids differ between the types. */
function withMovedLooks(spec: ChartSpec, { series }: TableMoves): ChartSpec {
  const moved = Object.entries(spec.series ?? {}).flatMap(([id, look]) => {
    const newId = series(id);
    return newId === undefined ? [] : [[newId, look] as const];
  });
  const next = { ...spec };
  setOrRemove(next, "series", moved.length > 0 ? Object.fromEntries(moved) : undefined);
  return next;
}
