import {
  type Cell,
  type GanttColumnKind,
  type GanttSpec,
  pointKey,
  pointKeySeriesId,
  type Table,
} from "../../kernel/model/chartModel";
import { isEmptyRecord, patchOverrideMap, setOrRemove } from "../../kernel/model/specOverrides";
import { ganttCellDate, ganttColumnKinds, pairedEndColumn } from "../../kernel/values/ganttItems";
import { type CellSources, followCells } from "./cellSources";
import { ganttCellSpans } from "./ganttCells";

/** A changed chart; the one before stays as it was. */
export interface GanttEdit {
  table: Table;
  gantt: GanttSpec;
}

/** The columns of a bar. */
interface BarColumns {
  startColumn: number;
  endColumn: number;
}

/** Dates and notes are kept as they are typed: every column holds text. */
export const allTextColumns = ({ categories }: Pick<Table, "categories">): number[] => [...categories.keys()];

const COLUMN_HEADERS: Readonly<Record<GanttColumnKind, string>> = {
  start: "Start",
  end: "End",
  milestone: "Milestone",
  text: "Note",
};

/** `ordinal` counts the columns of the kind, from 1. */
export function ganttDefaultColumnHeader(kind: GanttColumnKind, ordinal: number): string {
  return ordinal > 1 ? `${COLUMN_HEADERS[kind]} ${ordinal}` : COLUMN_HEADERS[kind];
}

/** Adds an empty column at the end. */
export function addGanttColumn(
  table: Table,
  gantt: GanttSpec,
  kind: GanttColumnKind,
  header?: string,
): GanttEdit {
  const kinds = ganttColumnKinds(table, gantt);
  const ordinal = kinds.filter((each) => each === kind).length + 1;
  const categories = [...table.categories, header ?? ganttDefaultColumnHeader(kind, ordinal)];
  return {
    table: {
      ...table,
      categories,
      // Rows may be shorter than the header; the new cell stands in the new column.
      values: table.series.map((_, row) => categories.map((_, column) => table.values[row]?.[column] ?? "")),
      textColumns: allTextColumns({ categories }),
    },
    gantt: { ...gantt, columns: [...kinds, kind].map((each) => ({ kind: each })) },
  };
}

/** Adds a start and an end column for one more bar per row. */
export function addGanttBarColumns(table: Table, gantt: GanttSpec): GanttEdit & BarColumns {
  const withStart = addGanttColumn(table, gantt, "start");
  const startColumn = table.categories.length;
  const edit = addGanttColumn(withStart.table, withStart.gantt, "end");
  return { ...edit, startColumn, endColumn: startColumn + 1 };
}

/** A start column takes its end column along. The spec's `points` have to follow `sources`. */
export function deleteGanttColumn(
  table: Table,
  gantt: GanttSpec,
  column: number,
): GanttEdit & { sources: CellSources } {
  const kinds = ganttColumnKinds(table, gantt);
  const end = kinds[column] === "start" ? pairedEndColumn(kinds, column) : undefined;
  const kept = allTextColumns(table).filter((each) => each !== column && each !== end);
  const keepColumns = <T>(row: readonly T[]) => kept.map((each) => row[each]);

  const categories = keepColumns(table.categories);
  const next: Table = { ...table, categories, values: table.values.map(keepColumns) };
  next.textColumns = allTextColumns(next);
  if (table.formats) next.formats = table.formats.map(keepColumns);

  const settings: GanttSpec = { ...gantt, columns: keepColumns(kinds).map((kind) => ({ kind })) };
  const sources: CellSources = new Map(
    table.series.flatMap(({ id }) =>
      allTextColumns(table).map((each) => [
        pointKey(id, each),
        each < kept.length ? pointKey(id, kept[each]) : undefined,
      ]),
    ),
  );
  setOrRemove(settings, "items", followCells(gantt.items, sources));
  setOrRemove(settings, "cellSpans", followCells(gantt.cellSpans, sources));
  setOrRemove(settings, "cellKinds", followCells(gantt.cellKinds, sources));
  return { table: next, gantt: settings, sources };
}

/** Adds an empty row above the one at the index, or at the end. */
export function insertGanttRow(
  table: Table,
  gantt: GanttSpec,
  index: number,
  name = "",
): GanttEdit & { seriesId: string } {
  const at = Math.min(table.series.length, Math.max(0, index));
  const seriesId = timestampId("r");
  const next: Table = {
    ...table,
    series: table.series.toSpliced(at, 0, { id: seriesId, name }),
    values: table.values.toSpliced(
      at,
      0,
      table.categories.map(() => ""),
    ),
  };
  if (table.formats) next.formats = table.formats.toSpliced(at, 0, []);
  return { table: next, gantt: shiftCellSpans(table, gantt, at, "insert"), seriesId };
}

/** Swaps a row with the one below it. The lines between phases stay where they are. */
export function swapGanttRows(table: Table, gantt: GanttSpec, upper: number): GanttEdit {
  const order = [...table.series.keys()].toSpliced(upper, 2, upper + 1, upper);
  const next: Table = {
    ...table,
    series: order.map((row) => table.series[row]),
    values: order.map((row) => table.values[row] ?? []),
  };
  if (table.formats) next.formats = order.map((row) => table.formats?.[row] ?? []);
  const [first, second] = [table.series[upper].id, table.series[upper + 1].id];
  const settings = { ...gantt };
  const rows = withSeparator(gantt.rows, first, gantt.rows?.[second]?.separatorAbove);
  setOrRemove(settings, "rows", withSeparator(rows, second, gantt.rows?.[first]?.separatorAbove));
  return { table: next, gantt: settings };
}

/** Adds or removes the line above a row. */
export function withSeparator(rows: GanttSpec["rows"], id: string, separatorAbove: boolean | undefined) {
  return patchOverrideMap(rows, id, { separatorAbove });
}

/** The row's own settings are removed later, by `normalizeGanttSpec`. */
export function deleteGanttRow(table: Table, gantt: GanttSpec, index: number): GanttEdit {
  const row = table.series[index];
  if (!row) return { table, gantt };
  const next: Table = {
    ...table,
    series: table.series.toSpliced(index, 1),
    values: table.values.toSpliced(index, 1),
  };
  if (table.formats) next.formats = table.formats.toSpliced(index, 1);
  const settings = { ...shiftCellSpans(table, gantt, index, "remove") };
  const brackets = gantt.brackets?.filter((bracket) => bracket.row !== row.id);
  setOrRemove(settings, "brackets", brackets?.length ? brackets : undefined);
  // The phase that began here begins with the next row.
  const below = table.series[index + 1];
  if (below && gantt.rows?.[row.id]?.separatorAbove)
    settings.rows = withSeparator(gantt.rows, below.id, true);
  return { table: next, gantt: settings };
}

/** Changes the length of spans around an inserted or deleted row. `table` is the one before the change. */
function shiftCellSpans(
  table: Table,
  gantt: GanttSpec,
  index: number,
  change: "insert" | "remove",
): GanttSpec {
  if (!gantt.cellSpans) return gantt;
  const cellSpans = { ...gantt.cellSpans };
  for (const [key, rows] of ganttCellSpans(table, gantt).spans) {
    const head = table.series.findIndex(({ id }) => id === pointKeySeriesId(key));
    if (index < head || index >= head + rows) continue;
    if (index > head) cellSpans[key] = change === "insert" ? rows + 1 : rows - 1;
    if ((index === head && change === "remove") || cellSpans[key] < 2) delete cellSpans[key];
  }
  const next = { ...gantt };
  setOrRemove(next, "cellSpans", isEmptyRecord(cellSpans) ? undefined : cellSpans);
  return next;
}

/** Writes into the table itself. */
export function setTableCell(table: Table, row: number, column: number, value: Cell | null | undefined) {
  const cells = table.values[row];
  if (cells) cells[column] = value ?? "";
}

/** Where a row has room for another bar without new columns. */
export function emptyBarColumns(table: Table, gantt: GanttSpec, row: number): BarColumns | undefined {
  const kinds = ganttColumnKinds(table, gantt);
  for (const [startColumn, kind] of kinds.entries()) {
    const endColumn = kind === "start" ? pairedEndColumn(kinds, startColumn) : undefined;
    if (endColumn === undefined) continue;
    const isTaken = ganttCellDate(table, row, startColumn) || ganttCellDate(table, row, endColumn);
    if (!isTaken) return { startColumn, endColumn };
  }
  return undefined;
}

export function emptyMilestoneColumn(table: Table, gantt: GanttSpec, row: number): number | undefined {
  const column = ganttColumnKinds(table, gantt).findIndex(
    (kind, each) => kind === "milestone" && !ganttCellDate(table, row, each),
  );
  return column < 0 ? undefined : column;
}

let idCount = 0;

/** A new id; no two are alike, even in the same millisecond. */
export function timestampId(prefix: string): string {
  idCount += 1;
  return `${prefix}-${Date.now().toString(36)}${idCount.toString(36)}`;
}
