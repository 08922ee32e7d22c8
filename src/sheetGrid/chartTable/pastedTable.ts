import { type ChartType, chartTypeTraits, type Table } from "../../kernel/model/chartModel";
import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { isFlipped, isPointLayout, transpose } from "./sheetData";

const SUM_NAME = /\b(total|sum|summe|gesamt|insgesamt)\b/i;
/** Spreadsheets round the figures and their sum apart from each other. */
const ROUNDING = 0.005;
/** With as many digits, a row isn't the sum of all others by chance. */
const SURE_DIGITS = 9;
/** As many rows of a name and a figure are a list. */
const LIST_ROWS = 3;
/** One category alone makes no such chart: a list has its categories in its rows. */
const LIST_TYPES: readonly ChartType[] = ["clusteredBar", "line", "waterfall"];

/**
 * A whole table, pasted at the corner, as the chart's sheet has it; nothing for a block that is only a part of one.
 * Spreadsheets hand over empty lines, sums and lists as well.
 */
export function pastedTable(pasted: GridData, table: Table, type: ChartType): GridData | undefined {
  if (isFlipped(table)) {
    const upright = seriesInRows(withoutEmptyLines(transpose(pasted)), table, type);
    return upright && transpose(upright);
  }
  if (isPointLayout(table.sheetLayout)) {
    // Its columns have their meaning by their places.
    const points = filledRows(pasted);
    return points.length > 1 && points[0].length > 2 ? points : undefined;
  }
  const block = withoutEmptyLines(pasted);
  const width = block[0]?.length ?? 0;
  if (block.length < 2 || width < 2) return undefined;
  if (table.sheetLayout === "slices") return slicesInRows(block, table);
  const hasCategories = table.categories.length > 1 && LIST_TYPES.includes(type);
  const isList = width === 2 && block.length > LIST_ROWS && hasCategories;
  return seriesInRows(isList ? transpose(block) : block, table, type);
}

function slicesInRows(block: GridData, table: Table): GridData | undefined {
  const slices = isRowOfFigures(block) ? transpose(block) : block;
  return slices.every(([name]) => isFilled(name)) ? withoutSums(slices, 0, table) : undefined;
}

function seriesInRows(block: GridData, table: Table, type: ChartType): GridData | undefined {
  if (block.length < 2) return undefined;
  if (isRowOfFigures(block)) return block.map((row, r) => [r > 0 ? table.series[0]?.name : "", ...row]);
  const [[, ...headers], ...rows] = block;
  // Of a sheet that was copied whole, the line of the 100 % bases has no name.
  const hasName = ([name]: readonly string[], row: number) =>
    isFilled(name) || (row === 0 && table.sheetLayout === "total");
  if (headers.length === 0 || !headers.every(isFilled) || !rows.every(hasName)) return undefined;
  return chartTypeTraits(type).totals ? withoutSums(block, 1, table) : block;
}

const isFilled = (text: string | undefined) => text !== undefined && text.trim() !== "";

const filledRows = (block: GridData): GridData => block.filter((row) => row.some(isFilled));

const withoutEmptyLines = (block: GridData): GridData => transpose(filledRows(transpose(filledRows(block))));

/** Names, and a figure under each of them. */
function isRowOfFigures(block: GridData): boolean {
  const isFigure = (text: string) => typedNumber(text) !== undefined;
  return (
    block.length === 2 &&
    block[1].every(isFigure) &&
    block[0].every((name) => isFilled(name) && !isFigure(name))
  );
}

/**
 * Leaves out the row that sums up the others, at either end of the table: as a series it would count twice. One that
 * the chart has as a series already, such as a line over the bars, stays.
 */
function withoutSums(block: GridData, firstRow: number, { series }: Table): GridData {
  const rows = [...block.keys()].filter((r) => r >= firstRow && isFilled(block[r][0]));
  const ends = rows.length > 0 ? [rows[rows.length - 1], rows[0]] : [];
  const sum = ends.find((r) => {
    const others = rows.filter((other) => other !== r).map((other) => block[other]);
    return !series.some(({ name }) => name === block[r][0].trim()) && isSum(block[r], others);
  });
  return sum === undefined ? block : block.toSpliced(sum, 1);
}

function isSum([name, ...cells]: readonly string[], others: GridData): boolean {
  const filled = [...cells.keys()].filter((c) => isFilled(cells[c]));
  const digits = cells.join("").replace(/\D/g, "").length;
  const isSure = SUM_NAME.test(name) || (others.length > 1 && digits >= SURE_DIGITS);
  const isSumOf = (c: number) => {
    const expected = others.reduce((sum, row) => sum + (typedNumber(row[c + 1]) ?? 0), 0);
    const figure = typedNumber(cells[c]);
    return figure !== undefined && figure !== 0 && Math.abs(figure - expected) <= ROUNDING * Math.abs(figure);
  };
  return isSure && others.length > 0 && filled.length > 0 && filled.every(isSumOf);
}
