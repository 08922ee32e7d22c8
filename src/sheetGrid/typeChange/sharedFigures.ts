// The data of charts of different types in one form: rows of figures under columns. A point of a scatter chart stands
// in the column of its name, and the slices of a doughnut are columns of a single row.
import type { Cell, ChartModel, NumberFormat, Table } from "../../kernel/model/chartModel";
import { donutToSeriesTable } from "../../kernel/values/donutTable";
import { hasPointX } from "../../kernel/values/pointTable";
import { KnownLines } from "../chartTable/knownLines";

export interface Figure {
  value: Cell;
  format: NumberFormat | null;
}

interface FigureRow {
  id: string;
  name: string;
  /** The name of each figure's column. */
  columns: readonly string[];
  figures: readonly Figure[];
}

/** A row or column, with the place and the name that it had before. */
export interface SharedLine {
  name: string;
  origin?: number;
  formerName?: string;
}

export interface SharedRow extends SharedLine {
  id: string;
  /** One entry per column; points may be missing. */
  figures: readonly (Figure | undefined)[];
  /** The column of each figure, as the chart itself counts them. */
  places: readonly number[];
}

/** The content of an edited chart, with its places before the edit. */
export interface SharedFigures {
  rows: readonly SharedRow[];
  columns: readonly SharedLine[];
}

export function sharedFigures(before: ChartModel, after: ChartModel, hasSlices: boolean): SharedFigures {
  const [oldRows, newRows] = [before, after].map(({ table }) => figureRows(table, hasSlices));
  const origins = recognise(
    oldRows.map(({ name }) => name),
    newRows.map(({ name }) => name),
  );
  const columns = new Map<string, SharedLine>();
  const order: string[] = [];
  // The rows of a table with categories share one list of names.
  const keysOfColumns = new Map<readonly string[], readonly string[]>();
  for (const [row, { columns: names }] of newRows.entries()) {
    if (keysOfColumns.has(names)) continue;
    const oldNames = oldRows[origins[row] ?? 0]?.columns ?? [];
    const keys = columnKeys(oldNames, names);
    for (const [place, { key, origin }] of keys.entries()) {
      if (columns.has(key)) continue;
      columns.set(key, { name: names[place], origin, formerName: oldNames[origin ?? -1] });
      order.splice(place > 0 ? order.lastIndexOf(keys[place - 1].key) + 1 : 0, 0, key);
    }
    keysOfColumns.set(
      names,
      keys.map(({ key }) => key),
    );
  }
  const indexes = new Map(order.map((key, index) => [key, index]));
  return {
    columns: order.flatMap((key) => columns.get(key) ?? []),
    rows: newRows.map(({ id, name, figures, columns: names }, row) => {
      const places = (keysOfColumns.get(names) ?? []).map((key) => indexes.get(key) ?? -1);
      const byColumn = new Map(places.map((column, place) => [column, figures[place]]));
      const origin = origins[row];
      const formerName = oldRows[origin ?? -1]?.name;
      return { id, name, origin, formerName, places, figures: order.map((_, i) => byColumn.get(i)) };
    }),
  };
}

/** Tells the columns of all rows apart; new ones with the same name are the same in every row. */
function columnKeys(before: readonly string[], names: readonly string[]) {
  const counts = new Map<string, number>();
  return recognise(before, names).map((origin, place) => {
    if (origin !== undefined) return { key: String(origin), origin };
    const count = counts.get(names[place]) ?? 0;
    counts.set(names[place], count + 1);
    return { key: `new ${count} ${names[place]}`, origin };
  });
}

function figureRows(stored: Table, hasSlices: boolean): FigureRow[] {
  const table = hasSlices ? donutToSeriesTable(stored) : stored;
  const isPoints = hasPointX(table);
  return table.series.map(({ id, name, x, pointLabels }, row) => ({
    id,
    name,
    columns: isPoints
      ? table.values[row].map((_, i) => pointLabels?.[i] || String(x?.[i] ?? "") || String(i + 1))
      : table.categories,
    figures: table.values[row].map((value, i) => ({ value, format: table.formats?.[row]?.[i] ?? null })),
  }));
}

/** The place of each name among the old ones; nothing for what is new. */
function recognise(before: readonly string[], after: readonly string[]): (number | undefined)[] {
  const lines = (names: readonly string[]) => names.map((name, line) => ({ name, line }));
  const known = new KnownLines(lines(before)).recognise(lines(after));
  return known.map((key) => (key < before.length ? key : undefined));
}
