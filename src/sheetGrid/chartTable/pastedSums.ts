import { type ChartSpec, chartTypeTraits } from "../../kernel/model/chartModel";
import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";

const SUM_NAME = /\b(total|sum|summe|gesamt|insgesamt)\b/i;
/** Spreadsheets round the figures and their sum apart from each other. */
const ROUNDING = 0.005;
/** With this many columns, a row can't be the sum of all others by chance. */
const SURE_COLUMNS = 3;

/** Whether the series stand on each other or are parts of a whole: the chart shows their sum itself. */
export const addsSeriesUp = ({ type }: ChartSpec): boolean =>
  type === "donut" || chartTypeTraits(type).totals;

/**
 * A pasted table without the row that sums up the others, at either end of it: as a series it would count twice. One
 * that the chart has as a series already, such as a line over the bars, stays.
 */
export function withoutSums(block: GridData, hasHeader: boolean, known: readonly string[]): GridData {
  const rows = [...block.keys()].filter((r) => r >= (hasHeader ? 1 : 0) && block[r][0]?.trim());
  const sum = [rows.at(-1), rows[0]].find(
    (r) =>
      r !== undefined &&
      !known.includes(block[r][0].trim()) &&
      isSum(
        block[r],
        rows.filter((other) => other !== r).map((other) => block[other]),
      ),
  );
  return sum === undefined ? block : block.toSpliced(sum, 1);
}

function isSum([name = "", ...cells]: readonly string[], others: GridData): boolean {
  const filled = [...cells.keys()].filter((c) => cells[c].trim() !== "");
  const isSure = SUM_NAME.test(name) || (others.length > 1 && filled.length >= SURE_COLUMNS);
  return (
    isSure &&
    others.length > 0 &&
    filled.length > 0 &&
    filled.every((c) => {
      const expected = others.reduce((sum, row) => sum + (typedNumber(row[c + 1]) ?? 0), 0);
      const figure = typedNumber(cells[c]);
      return (
        figure !== undefined && figure !== 0 && Math.abs(figure - expected) <= ROUNDING * Math.abs(figure)
      );
    })
  );
}
