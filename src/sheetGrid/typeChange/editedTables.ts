import {
  type Cell,
  isNumericCell,
  type PointKey,
  pointKey,
  type Table,
  type TableSeries,
} from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { hasPointX, pointCategories } from "../../kernel/values/pointTable";
import { tableFormats } from "../typedCells";
import type { Figure, SharedFigures, SharedLine } from "./sharedFigures";

/** A table with edited figures, and where each of them stands in it. */
export interface EditedTable {
  table: Table;
  keyOf(row: number, column: number): PointKey | undefined;
}

/** The figures in the form that the chart had before, with what only that form holds. */
export function editedTable(before: Table, figures: SharedFigures, isRing: boolean): EditedTable {
  if (hasPointX(before)) return pointTable(before, figures, pointCategories(before).places);
  return isRing ? sliceTable(before, figures) : categoryTable(before, figures);
}

function categoryTable(before: Table, { rows, columns }: SharedFigures): EditedTable {
  // The only series of a chart may have got another id as it became slices.
  const onlyId = rows.length === 1 && before.series.length === 1 ? before.series[0].id : undefined;
  const names = before.series.map(({ name }) => name);
  const totals = before.totals && columns.map(({ origin = -1 }): Cell => before.totals?.[origin] ?? "");
  const table: Table = {
    ...withoutUnset({ corner: before.corner, sheetFlipped: before.sheetFlipped, totals }),
    categories: columns.map((column) => keptName(column, before.categories)),
    series: rows.map((row) => ({ id: onlyId ?? row.id, name: keptName(row, names) })),
    ...cellsOf(rows.map((row) => row.figures)),
  };
  return { table, keyOf: (row, column) => pointKey(table.series[row].id, column) };
}

function sliceTable(before: Table, { rows: [row], columns }: SharedFigures): EditedTable {
  const ids = new Set(before.series.map(({ id }) => id));
  let number = 1;
  const newId = () => {
    while (ids.has(`S${number}`)) number++;
    ids.add(`S${number}`);
    return `S${number}`;
  };
  const names = before.series.map(({ name }) => name);
  const series = columns.map((column) => ({
    id: before.series[column.origin ?? -1]?.id ?? newId(),
    name: keptName(column, names),
  }));
  const { formats: _, ...others } = before;
  const cells = cellsOf(columns.map((_, column) => [row?.figures[column]]));
  return {
    table: { ...others, series, ...cells },
    keyOf: (_, column) => pointKey(series[column].id, 0),
  };
}

/** Points keep their x values and sizes. A new one has its x value from its name, if that is a number. */
function pointTable(
  before: Table,
  { rows, columns }: SharedFigures,
  places: readonly (readonly number[])[],
): EditedTable {
  const kept = rows.map((row) => {
    const oldPlaces = places[row.origin ?? -1] ?? [];
    return columns.flatMap((column, index) => {
      const figure = row.figures[index];
      const point = oldPlaces.indexOf(column.origin ?? -1);
      const origin = point < 0 ? undefined : point;
      // Other charts have as many figures in each row, of which some are empty.
      const isPoint = figure && (origin !== undefined || figure.value !== "");
      return isPoint ? [{ column: { ...column, origin }, index, figure }] : [];
    });
  });
  const series = rows.map(({ id, name, origin = -1 }, row): TableSeries => {
    const { x = [], pointLabels = [], sizes } = before.series[origin] ?? {};
    const each = <T>(cell: (column: SharedLine) => T) => kept[row].map(({ column }) => cell(column));
    return {
      id,
      name,
      x: each(({ name, origin = -1 }) => x[origin] ?? (isNumericCell(name) ? Number(name) : "")),
      pointLabels: each((column) => keptName(column, pointLabels)),
      ...(sizes && { sizes: each(({ origin = -1 }) => sizes[origin] ?? "") }),
    };
  });
  const { formats: _, ...others } = before;
  return {
    table: { ...others, series, ...cellsOf(kept.map((points) => points.map(({ figure }) => figure))) },
    keyOf(row, column) {
      const place = kept[row].findIndex(({ index }) => index === column);
      return place < 0 ? undefined : pointKey(series[row].id, place);
    },
  };
}

/** Types name their lines differently: one that nobody has renamed is called as before. */
const keptName = ({ name, origin, formerName }: SharedLine, before: readonly string[]): string =>
  name === formerName ? (before[origin ?? -1] ?? name) : name;

function cellsOf(rows: readonly (readonly (Figure | undefined)[])[]): Pick<Table, "values" | "formats"> {
  const formats = tableFormats(rows.map((row) => row.map((figure) => figure?.format)));
  return {
    values: rows.map((row) => row.map((figure) => figure?.value ?? "")),
    ...(formats && { formats }),
  };
}
