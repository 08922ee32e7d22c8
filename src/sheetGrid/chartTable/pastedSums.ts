import type { Table } from "../../kernel/model/chartModel";
import { SUM_NAME } from "../figureText";
import type { CellPos, GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { isFilled } from "./blockParts";
import { transpose } from "./sheetData";

/** Spreadsheets round the figures and their sum apart from each other. */
const ROUNDING = 0.02;

/**
 * Leaves out the totals of other rows: as series these would count twice. A total may sum up all rows above it, those
 * since the last one, or all below it at the top of the table. One that the chart has as a series already, such as a line
 * over the bars, stays.
 */
export function withoutSums(block: GridData, { series }: Table): GridData {
  const sumsUp = (row: readonly string[], others: GridData) =>
    !series.some(({ name }) => name === row[0].trim()) && isSum(row, others);
  const parts: GridData = [];
  let groupStart = 0;
  const rest = block.filter((row) => {
    const isTotal = sumsUp(row, parts.slice(groupStart)) || sumsUp(row, parts);
    if (isTotal) groupStart = parts.length;
    else if (isFilled(row[0])) parts.push(row);
    return !isTotal;
  });
  const [first, ...others] = parts;
  return first && sumsUp(first, others) ? rest.filter((row) => row !== first) : rest;
}

/** The widths of a mekko's columns are shares of their sum, so a column of totals would take half of the chart. */
export function withoutSumColumn(rows: GridData, { categories }: Table): GridData {
  const columns = transpose(rows);
  const last = columns.length - 1;
  const isNew = last > 1 && !categories.includes(columns[last][0].trim());
  return isNew && isSum(columns[last], columns.slice(1, last))
    ? rows.map((cells) => cells.slice(0, last))
    : rows;
}

/** Columns that are pasted beside others may end with their sums, one row below the series of the sheet. */
export function withoutSumsBelow(block: GridData, { r, c }: CellPos, seriesCount: number): GridData {
  const figures = r === 0 ? block.slice(1) : block;
  const last = figures.at(-1) ?? [];
  const isOneMore = c > 0 && figures.length > 2 && figures.length === seriesCount + 1;
  // Of columns that were copied from the sheet itself, the first row is that of the 100 % bases.
  const addsUp =
    isOneMore && figures[0].every(isFilled) && last.every((_, i) => isSumAt(i, last, figures.slice(0, -1)));
  return addsUp ? block.slice(0, -1) : block;
}

function isSum([name, ...cells]: readonly string[], others: GridData): boolean {
  if (!SUM_NAME.test(name)) return false;
  const filled = [...cells.keys()].filter((c) => isFilled(cells[c]));
  const figures = others.map((row) => row.slice(1));
  const summed = filled.filter((c) => isSumAt(c, cells, figures));
  // Growth rates and averages beside the amounts don't add up.
  return 2 * summed.length >= filled.length && summed.some((c) => typedNumber(cells[c]) !== 0);
}

function isSumAt(column: number, line: readonly string[], others: GridData): boolean {
  const expected = others.reduce((sum, row) => sum + (typedNumber(row[column]) ?? 0), 0);
  const figure = typedNumber(line[column]);
  return figure !== undefined && Math.abs(figure - expected) <= ROUNDING * Math.abs(figure);
}
