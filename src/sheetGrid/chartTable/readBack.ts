import type { Cell, DateText, GanttColumnKind, Table, TableSeries } from "../../kernel/model/chartModel";
import { parseGanttDate } from "../../kernel/values/dateInput";
import { inferColumnKind } from "../../kernel/values/ganttItems";
import { ganttDefaultColumnHeader } from "../../models/gantt/ganttEdits";
import type { GridData } from "../gridTypes";
import { parseSheetCell, type TypedCellValue, tableFormats, typedNumber } from "../typedCells";
import { SeriesRows } from "./seriesRows";
import { isFlipped, isPointLayout, transpose } from "./sheetData";

/** A table on its way from the datasheet to the chart. */
export interface SheetTable extends Table {
  /** The dates that stood in the header row of a Gantt sheet, in place of column names. */
  footerDates?: DateText[];
}

interface SheetRow {
  /** The position that gives the series its id. */
  slot: number;
  name: string;
  rawValues: string[];
}

interface ReadRows {
  categories: string[];
  rows: SheetRow[];
  totals?: Cell[];
}

interface PointSeriesRows {
  name: string;
  rows: [label: string, x: string, y: string, size: string][];
}

/**
 * Reads a grid in the layout of `previous`, the table that it was filled from or read as last. Every grid reads as
 * some table. Pass the same `seriesRows` to all readings of one filling.
 */
export function buildTableFromSheet(
  grid: GridData,
  previous: Table,
  seriesRows = new SeriesRows(previous),
): SheetTable {
  const { sheetLayout, textColumns, corner } = previous;
  const upright = isFlipped(previous) ? transpose(grid) : grid;
  if (isPointLayout(sheetLayout)) return buildPointTable(upright, previous, seriesRows);

  const footerDates = textColumns && ganttFooterDates(upright);
  const data = footerDates ? [["", ...ganttHeaders(previous, upright)], ...upright.slice(1)] : upright;
  const { categories, rows, totals } =
    sheetLayout === "slices" ? readSlices(data) : readGrid(data, sheetLayout === "total");
  const ids = seriesRows.idsOf(rows.map(({ slot }) => slot));
  const textual = textColumnsOf(previous, categories);
  const cells = rows.map(({ rawValues }, row) =>
    rawValues.map((text, column) =>
      textual.has(column) || (seriesRows.takesWords(ids[row]) && !isFigure(text))
        ? { value: text }
        : parseSheetCell(text),
    ),
  );
  return {
    categories,
    series: rows.map(({ name }, row) => ({ id: ids[row], name })),
    ...valuesAndFormats(cells),
    ...(corner !== undefined && { corner: footerDates ? corner : (data[0]?.[0] ?? "") }),
    ...(textColumns && { textColumns: [...textual] }),
    ...(totals && { totals }),
    ...(sheetLayout && { sheetLayout }),
    ...(isFlipped(previous) && { sheetFlipped: true }),
    ...(footerDates && { footerDates }),
  };
}

function readGrid(data: GridData, hasTotals: boolean): ReadRows {
  const { categoryCount, seriesCount } = getDataBounds(data);
  const cellsOf = (r: number) => Array.from({ length: categoryCount }, (_, i) => trimmed(data[r]?.[i + 1]));
  const looksLikeTotals = seriesCount >= 2 && cellsOf(1).some(Boolean);
  const isReserved = trimmed(data[1]?.[0]) === "" && (hasTotals || looksLikeTotals);
  const firstSlotRow = hasTotals && isReserved ? 2 : 1;

  const rows: SheetRow[] = [];
  for (let r = isReserved ? 2 : 1; r <= seriesCount; r++) {
    const [name, rawValues] = [trimmed(data[r][0]), cellsOf(r)];
    const isEmpty = name === "" && !rawValues.some(Boolean);
    if (!isEmpty && !isTotalRow(name)) rows.push({ slot: r - firstSlotRow, name, rawValues });
  }
  const totals = hasTotals && isReserved ? cellsOf(1).map((text) => typedNumber(text) ?? "") : [];
  return { categories: cellsOf(0), rows, ...(totals.some((total) => total !== "") && { totals }) };
}

function readSlices(data: GridData): ReadRows {
  const filled = [...data.entries()].filter(([, row]) => isFilled(row));
  const hasHeader = !filled[0]?.[1].slice(1).some((text) => typedNumber(text) !== undefined);
  const rows = filled
    .slice(hasHeader ? 1 : 0)
    .map(([slot, [name, value]]) => ({ slot, name: trimmed(name), rawValues: [trimmed(value)] }));
  return { categories: [""], rows };
}

function readPoints(data: GridData): PointSeriesRows[] {
  const filled = data.filter(isFilled);
  const firstX = trimmed(filled[0]?.[1]);
  const hasHeader = firstX !== "" && typedNumber(firstX) === undefined;
  const series: PointSeriesRows[] = [];
  for (const [label, x, y, size, name] of filled.slice(hasHeader ? 1 : 0)) {
    if (series.length === 0 || trimmed(name) !== "") series.push({ name: trimmed(name), rows: [] });
    series[series.length - 1].rows.push([trimmed(label), trimmed(x), trimmed(y), trimmed(size)]);
  }
  return series;
}

function buildPointTable(data: GridData, previous: Table, seriesRows: SeriesRows): Table {
  const read = readPoints(data);
  const ids = seriesRows.idsOf([...read.keys()]);
  const series = read.map(
    ({ name, rows }, i): TableSeries => ({
      id: ids[i],
      name: name || (previous.series[i]?.name ?? `Series ${i + 1}`),
      x: rows.map(([, x]) => parseSheetCell(x).value),
      pointLabels: rows.map(([label]) => label),
      ...(previous.sheetLayout === "bubbles" && { sizes: rows.map((row) => parseSheetCell(row[3]).value) }),
    }),
  );
  const cells = read.map(({ rows }) => rows.map(([, , y]) => parseSheetCell(y)));
  return { categories: [], series, ...valuesAndFormats(cells), sheetLayout: previous.sheetLayout };
}

/** Nothing unless the corner is empty and every header is a date. */
function ganttFooterDates([header = []]: GridData): DateText[] | undefined {
  if (trimmed(header[0]) !== "") return undefined;
  const dates = header.map(trimmed).filter(Boolean).map(parseGanttDate);
  return dates.every((date) => date !== null) ? dates : undefined;
}

/** Start and end take turns; an odd column at the end holds milestones. */
function ganttHeaders(previous: Table, data: GridData): string[] {
  const { categoryCount } = getDataBounds(data.slice(1));
  return Array.from({ length: categoryCount }, (_, i) => {
    const kind: GanttColumnKind = i % 2 === 1 ? "end" : i === categoryCount - 1 ? "milestone" : "start";
    const header = previous.categories[i];
    if (header !== undefined && inferColumnKind(header) === kind) return header;
    return ganttDefaultColumnHeader(kind, kind === "milestone" ? 1 : Math.floor(i / 2) + 1);
  });
}

/** Where every column holds text, so does one that was added since. */
function textColumnsOf({ textColumns, categories: before }: Table, categories: readonly string[]) {
  const columns = new Set(textColumns);
  const isAllText = textColumns && before.every((_, i) => columns.has(i));
  return isAllText ? new Set([...columns, ...categories.keys()]) : columns;
}

/** How many filled columns lie right of the first one, and how many filled rows below the first. */
function getDataBounds(data: GridData) {
  const lastFilled = (row: readonly string[]) => row.findLastIndex((text) => text !== "");
  return {
    categoryCount: data.reduce((last, row) => Math.max(last, lastFilled(row)), 0),
    seriesCount: Math.max(
      0,
      data.findLastIndex((row) => lastFilled(row) >= 0),
    ),
  };
}

function valuesAndFormats(cells: readonly TypedCellValue[][]): Pick<Table, "values" | "formats"> {
  const formats = tableFormats(cells.map((row) => row.map(({ format }) => format)));
  return { values: cells.map((row) => row.map(({ value }) => value)), ...(formats && { formats }) };
}

const isTotalRow = (name: string) => /^100\s*%\s*=?$/.test(name);
/** "12.5%" is one, "Q1" is not. */
const isFigure = (text: string) => /^[+-]?\d[\d.,\s]*%?$/.test(text) && typedNumber(text) !== undefined;
const isFilled = (row: readonly string[]) => row.some((text) => trimmed(text) !== "");
const trimmed = (text: string | undefined) => (text ?? "").trim();
