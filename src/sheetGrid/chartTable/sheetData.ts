// Converts a chart's table to rows of texts. `readBack` converts them back, `sheetReading` recognises parts that have
// moved, and `applyTable` fits the result to the chart.
import type {
  Cell,
  ChartModel,
  ChartType,
  NumberFormat,
  SheetLayout,
  Table,
} from "../../kernel/model/chartModel";
import { formatNumber, typedDecimals } from "../../kernel/model/numberFormat";
import type { CellPos, GridData, ReservedLine } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { POINT_HEADER, type PointAxes, pointAxesOf } from "./pointAxes";
import { pointCount } from "./tableKeys";

const SHEET_LAYOUT_BY_TYPE: Partial<Record<ChartType, SheetLayout>> = {
  stackedBar: "total",
  stackedBar100: "total",
  donut: "slices",
  scatter: "points",
  bubble: "bubbles",
};

/** Columns right of an agenda's last one that take text too. */
const SPARE_AGENDA_COLUMNS = 32;

export interface ShownTable extends Table {
  pointAxes?: PointAxes;
}

/** The table that the datasheet shows of a chart in sheet order. */
export function sheetTable({ table, spec }: ChartModel): ShownTable {
  const sheetLayout = SHEET_LAYOUT_BY_TYPE[spec.type];
  if (sheetLayout)
    return { ...table, sheetLayout, ...(isPointLayout(sheetLayout) && { pointAxes: pointAxesOf(spec) }) };
  if (spec.type !== "agenda" && spec.type !== "gantt") return table;
  const length = table.categories.length + (spec.type === "agenda" ? SPARE_AGENDA_COLUMNS : 0);
  return { ...table, textColumns: Array.from({ length }, (_, i) => i) };
}

export function buildGridData(table: ShownTable): GridData {
  if (table.sheetLayout === "slices") return buildSliceGrid(table);
  if (isPointLayout(table.sheetLayout)) return buildPointGrid(table);
  const grid = buildCategoryGrid(table);
  return isFlipped(table) ? transpose(grid) : grid;
}

/** A value as it was typed, with every digit that it has: the text is what the chart gets back. */
export function cellText(table: Table, seriesIndex: number, categoryIndex: number): string {
  const [values, formats] = [table.values[seriesIndex], table.formats?.[seriesIndex]];
  return figureText(values?.[categoryIndex], formats?.[categoryIndex]);
}

export function figureText(value: Cell | undefined, format: NumberFormat | null | undefined): string {
  if (typeof value !== "number" || !format) return plainText(value);
  const decimals = Math.max(format.decimals ?? 0, typedDecimals(value / 10 ** (format.magnitude ?? 0)));
  const text = formatNumber(value, { ...format, decimals }, { forceZero: true });
  return typedNumber(text)?.toPrecision(15) === value.toPrecision(15) ? text : plainText(value);
}

export const isPointLayout = (layout: SheetLayout | undefined) => layout === "points" || layout === "bubbles";

export const canFlip = ({ sheetLayout, textColumns }: Table): boolean =>
  (!sheetLayout || sheetLayout === "total") && !textColumns;

/** Categories run down the first column, series along the first row. */
export const isFlipped = (table: Table): boolean => table.sheetFlipped === true && canFlip(table);

export function flipSheet(table: Table): Table {
  if (!canFlip(table)) return table;
  const { sheetFlipped, ...upright } = table;
  return sheetFlipped ? upright : { ...upright, sheetFlipped: true };
}

export function transpose(data: GridData): GridData {
  const length = data.reduce((longest, row) => Math.max(longest, row.length), 0);
  return Array.from({ length }, (_, c) => data.map((row) => row[c] ?? ""));
}

/** The line of the 100 % bases. With a name it is a series, as in a sheet that was pasted without it. */
export function totalsLine(table: Table, data: GridData): ReservedLine | undefined {
  if (table.sheetLayout !== "total") return undefined;
  const flipped = isFlipped(table);
  const name = flipped ? data[0]?.[1] : data[1]?.[0];
  return name?.trim() ? undefined : { kind: flipped ? "cols" : "rows", at: 1 };
}

/** The cell that shows a value. In a point table the category index counts the points of the series. */
export function sheetCellOfTableIndex(table: Table, seriesIndex: number, categoryIndex: number): CellPos {
  if (table.sheetLayout === "slices") return { r: seriesIndex, c: 1 };
  if (isPointLayout(table.sheetLayout)) {
    const earlier = table.series.slice(0, seriesIndex);
    return { r: earlier.reduce((r, _, i) => r + pointCount(table, i), 1 + categoryIndex), c: 2 };
  }
  const [r, c] = [seriesIndex + (table.sheetLayout === "total" ? 2 : 1), categoryIndex + 1];
  return isFlipped(table) ? { r: c, c: r } : { r, c };
}

function buildCategoryGrid(table: Table): GridData {
  const length = Math.max(1, table.categories.length);
  const row = (first: string, textAt: (category: number) => string) => [
    first,
    ...Array.from({ length }, (_, i) => textAt(i)),
  ];
  const series = table.series.map(({ name }, index) => row(name, (i) => cellText(table, index, i)));
  return [
    row(table.corner ?? "", (i) => table.categories[i] ?? ""),
    ...(table.sheetLayout === "total" ? [row("", (i) => plainText(table.totals?.[i]))] : []),
    ...(series.length > 0 ? series : [row("", () => "")]),
  ];
}

function buildSliceGrid(table: Table): GridData {
  const rows = table.series.map(({ name }, index) => [name, cellText(table, index, 0)]);
  return rows.length > 0 ? rows : [["", ""]];
}

function buildPointGrid(table: ShownTable): GridData {
  const rows = table.series.flatMap(({ name, x, pointLabels, sizes }, index) =>
    Array.from({ length: pointCount(table, index) }, (_, i) => [
      pointLabels?.[i] ?? "",
      figureText(x?.[i], table.pointAxes?.xFormat),
      cellText(table, index, i),
      table.sheetLayout === "bubbles" ? plainText(sizes?.[i]) : "",
      // A name is what starts a series: without one, its points would join the series above.
      i === 0 ? name || (index > 0 ? `Series ${index + 1}` : "") : "",
    ]),
  );
  return [[...(table.pointAxes?.headers ?? POINT_HEADER)], ...rows];
}

const plainText = (cell: Cell | undefined) => String(cell ?? "");
