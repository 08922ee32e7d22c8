import type { Cell, DateText, GanttColumnKind, Table, TableSeries } from "../../kernel/model/chartModel";
import { parseGanttDate } from "../../kernel/values/dateInput";
import { inferColumnKind } from "../../kernel/values/ganttItems";
import { ganttDefaultColumnHeader } from "../../models/gantt/ganttEdits";
import { isFigure } from "../figureText";
import type { GridData } from "../gridTypes";
import { parseSheetCell, type TypedCellValue, tableFormats, typedNumber } from "../typedCells";
import { hasHeader } from "./blockParts";
import { isFlipped, isPointLayout, type ShownTable, totalsLine, transpose } from "./sheetData";
import { type SheetLines, SheetReading, upright as uprightLines } from "./sheetReading";
import { firstKeys, type TableKeys } from "./tableKeys";
import type { ReportedTotals } from "./waterfallTotals";

/** A table on its way from the datasheet to the chart. */
export interface SheetTable extends ShownTable {
  /** The dates that stood in the header row of a Gantt sheet, in place of column names. */
  footerDates?: DateText[];
  /** The keys of its parts since the sheet was filled. */
  keys?: TableKeys;
  /** Set for plans when one edit has written into more than one cell. */
  replacesContent?: boolean;
  /** What the chart has stored of the totals in it. */
  reported?: ReportedTotals;
}

interface SheetRow {
  /** The row of the upright sheet. */
  place: number;
  /** The position that gives the series its id. */
  slot: number;
  name: string;
  rawValues: string[];
}

interface ReadRows {
  categories: string[];
  rows: SheetRow[];
  emptySlots: number[];
  totals?: Cell[];
}

interface PointSeriesRows {
  name: string;
  /** The rows of the sheet. */
  places: number[];
  rows: [label: string, x: string, y: string, size: string][];
}

/**
 * Reads a grid in the layout of `previous`, the table that it was filled from or read as last. Every grid reads as
 * some table. Pass the same `reading` each time until the grid is filled again.
 */
export function buildTableFromSheet(
  grid: GridData,
  previous: SheetTable,
  reading = new SheetReading(previous),
  lines?: SheetLines,
): SheetTable {
  const { sheetLayout, textColumns, corner } = previous;
  if (isPointLayout(sheetLayout)) return buildPointTable(grid, previous, reading, lines);

  const upright = isFlipped(previous) ? transpose(grid) : grid;
  const footerDates = textColumns && ganttFooterDates(upright);
  const data = footerDates ? [["", ...ganttHeaders(previous, upright)], ...upright.slice(1)] : upright;
  const { categories, rows, emptySlots, totals } =
    sheetLayout === "slices"
      ? readSlices(data, reading)
      : readGrid(data, totalsLine(previous, grid) !== undefined);
  const places = { categories: categories.map((_, i) => i + 1), series: rows.map(({ place }) => place) };
  const keys = reading.recognise({ categories, series: rows }, places, uprightLines(previous, lines));
  const slots = rows.map(({ slot }) => slot);
  const ids = reading.idsOf(slots, keys.series, emptySlots);
  const textual = textColumnsOf(previous, categories);
  const cells = rows.map(({ rawValues }, row) => {
    const takesWords = reading.takesWords(ids[row]);
    const isText = (text: string, column: number) =>
      textual.has(column) || (takesWords && !isPlainNumber(text));
    return rawValues.map((text, column) => (isText(text, column) ? { value: text } : parseSheetCell(text)));
  });
  const series = rows.map(({ name }, row) => ({ id: ids[row], name }));
  const read = { categories, series, ...valuesAndFormats(cells) };
  return {
    ...read,
    ...(corner !== undefined &&
      sheetLayout !== "slices" && { corner: footerDates ? corner : (data[0]?.[0] ?? "") }),
    ...(textColumns && {
      textColumns: [...textual],
      replacesContent: reading.isReplaced([previous, previous.keys ?? firstKeys(previous)], [read, keys]),
    }),
    ...(totals && { totals }),
    ...(sheetLayout && { sheetLayout }),
    ...(isFlipped(previous) && { sheetFlipped: true }),
    ...(footerDates && { footerDates }),
    keys,
  };
}

function readGrid(data: GridData, isReserved: boolean): ReadRows {
  const { categoryCount, seriesCount } = getDataBounds(data);
  const cellsOf = (r: number) => Array.from({ length: categoryCount }, (_, i) => trimmed(data[r]?.[i + 1]));
  const firstRow = isReserved ? 2 : 1;

  const rows: SheetRow[] = [];
  const emptySlots: number[] = [];
  for (let r = firstRow; r <= seriesCount; r++) {
    const [name, rawValues, slot] = [trimmed(data[r][0]), cellsOf(r), r - firstRow];
    if (name === "" && !rawValues.some(Boolean)) emptySlots.push(slot);
    else if (!isTotalRow(name)) rows.push({ place: r, slot, name, rawValues });
  }
  const totals = isReserved ? cellsOf(1).map((text) => typedNumber(text) ?? "") : [];
  return {
    categories: cellsOf(0),
    rows,
    emptySlots,
    ...(totals.some((total) => total !== "") && { totals }),
  };
}

function readSlices(data: GridData, reading: SheetReading): ReadRows {
  const filled = [...data.entries()].filter(([, row]) => isFilled(row));
  const firstValue = filled[0]?.[1][1];
  const hasHeader = trimmed(firstValue) !== "" && !isFigure(firstValue);
  // A pasted header isn't there when the sheet is filled again: the slices have their ids as without it. A slice with
  // a text for its value only looks like one.
  const isPasted = hasHeader && reading.countFormer(trimmed(filled[0][1][0])) === 0;
  const firstRow = isPasted ? filled[0][0] + 1 : 0;
  const rows = filled.slice(hasHeader ? 1 : 0).map(([r, [name, value]]) => ({
    place: r - firstRow,
    slot: r - firstRow,
    name: trimmed(name),
    rawValues: [trimmed(value)],
  }));
  const emptySlots = [...data.keys()].flatMap((r) => (r < firstRow || isFilled(data[r]) ? [] : r - firstRow));
  return { categories: [isPasted && rows.length > 1 ? trimmed(firstValue) : ""], rows, emptySlots };
}

function readPoints(
  data: GridData,
  { sheetLayout }: Table,
  reading: SheetReading,
): { headers?: string[]; series: PointSeriesRows[] } {
  const filled = [...data.entries()].filter(([, row]) => isFilled(row));
  const isNamed = hasHeader(filled.map(([, row]) => row.slice(0, 3)));
  const series: PointSeriesRows[] = [];
  let current: PointSeriesRows | undefined;
  for (const [place, [label, x, y, size, typedName]] of filled.slice(isNamed ? 1 : 0)) {
    const groups = sheetLayout === "points" && !isFigure(size) ? trimmed(size) : "";
    const name = trimmed(typedName) || groups;
    // Lists from elsewhere name the series in every row, and in any order.
    if (!current || (name !== "" && name !== current.name)) {
      const known = reading.countFormer(name) > 1 ? undefined : series.find((each) => each.name === name);
      current = known ?? { name, places: [], rows: [] };
      if (!known) series.push(current);
    }
    current.places.push(place);
    current.rows.push([trimmed(label), trimmed(x), trimmed(y), trimmed(size)]);
  }
  return { series, ...(isNamed && { headers: filled[0][1].map(trimmed) }) };
}

function buildPointTable(
  data: GridData,
  previous: Table,
  reading: SheetReading,
  lines?: SheetLines,
): SheetTable {
  const { series: read, headers } = readPoints(data, previous, reading);
  const named = read.map(({ name, rows }, i) => ({
    name: name || (previous.series[i]?.name ?? `Series ${i + 1}`),
    pointLabels: rows.map(([label]) => label),
  }));
  const places = {
    categories: [],
    series: read.map(({ places }) => places[0]),
    points: read.map(({ places }) => places),
  };
  const keys = reading.recognise({ categories: [], series: named }, places, lines);
  const ids = reading.idsOf([...read.keys()], keys.series);
  const xCells = read.map(({ rows }) => rows.map(([, x]) => parseSheetCell(x)));
  const xFigures = xCells.flat().filter(({ value }) => typeof value === "number");
  const signed = xFigures.find(({ format }) => format?.prefix || format?.suffix);
  const xFormat = xFigures.length > 0 ? (signed?.format ?? {}) : undefined;
  const series = read.map(
    ({ rows }, i): TableSeries => ({
      id: ids[i],
      name: named[i].name,
      x: xCells[i].map(({ value }) => value),
      pointLabels: named[i].pointLabels,
      ...(previous.sheetLayout === "bubbles" && { sizes: rows.map((row) => parseSheetCell(row[3]).value) }),
    }),
  );
  const cells = read.map(({ rows }) => rows.map(([, , y]) => parseSheetCell(y)));
  return {
    categories: [],
    series,
    ...valuesAndFormats(cells),
    sheetLayout: previous.sheetLayout,
    keys,
    pointAxes: { xFormat, headers },
  };
}

/** Nothing unless the corner is empty and every header is a date. */
function ganttFooterDates([header = []]: GridData): DateText[] | undefined {
  if (trimmed(header[0]) !== "") return undefined;
  const dates = header
    .map(trimmed)
    .filter(Boolean)
    .map((text) => parseGanttDate(text));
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

/** If all columns hold text, so does a new one. */
function textColumnsOf({ textColumns, categories: before }: Table, categories: readonly string[]) {
  const columns = new Set(textColumns);
  const isAllText = textColumns && before.every((_, i) => columns.has(i));
  return isAllText ? new Set([...columns, ...categories.keys()]) : columns;
}

/** How many filled columns lie right of the first one, and how many filled rows below the first. */
function getDataBounds(data: GridData) {
  const lastFilled = (row: readonly string[]) => row.findLastIndex((text) => text !== "");
  const categoryCount = data.reduce((last, row) => Math.max(last, lastFilled(row)), 0);
  const lastRow = data.findLastIndex((row) => lastFilled(row) >= 0);
  return { categoryCount, seriesCount: Math.max(0, lastRow) };
}

function valuesAndFormats(cells: readonly TypedCellValue[][]): Pick<Table, "values" | "formats"> {
  const formats = tableFormats(cells.map((row) => row.map(({ format }) => format)));
  return { values: cells.map((row) => row.map(({ value }) => value)), ...(formats && { formats }) };
}

const isTotalRow = (name: string) => /^100\s*%\s*=?$/.test(name);
/** What is read as a number in a column of words: "12.5%", but not "12 months". */
const isPlainNumber = (text: string) => /^[+-]?\d[\d.,\s]*%?$/.test(text) && typedNumber(text) !== undefined;
const isFilled = (row: readonly string[]) => row.some((text) => trimmed(text) !== "");
const trimmed = (text: string | undefined) => (text ?? "").trim();
