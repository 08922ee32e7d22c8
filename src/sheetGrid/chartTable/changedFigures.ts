import { namesPeriod } from "../../kernel/values/categories";
import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { transpose } from "./sheetData";

/**
 * How much a table would change the sheet's figures, in powers of ten. Each figure is compared with the present one of
 * its series in the same column. Series are known by their names, also in a table that lies the other way round, and a
 * new period continues the last one. Without a known series, nothing changes.
 */
export function changeTo(table: GridData, data: GridData): number {
  const [oldHeader = [], ...present] = data;
  const rows = new Map(present.flatMap((row) => (row[0].trim() ? [[row[0].trim(), row]] : [])));
  const lastPeriod = present.findLast(([name]) => namesPeriod(name));
  const formerOf = (name: string) => rows.get(name.trim()) ?? (namesPeriod(name) ? lastPeriod : undefined);
  const upright = [table, transpose(table)].find(([_, ...next]) => next.some(([name]) => formerOf(name)));
  if (!upright) return 0;
  const [header, ...next] = upright;
  const columns = header.map((name, c) => (oldHeader.includes(name) ? oldHeader.indexOf(name) : c));
  const usual = median(present.flatMap(sizesIn));
  const changes = next.flatMap(([name, ...cells]) => {
    const row = formerOf(name) ?? [];
    const usualInRow = median(sizesIn(row)) ?? usual;
    return cells.flatMap((text, i) => {
      const [now, before = usualInRow] = [sizeOf(text), sizeOf(row[columns[i + 1]])];
      return now === undefined || before === undefined ? [] : now - before;
    });
  });
  // A change that all share, as in another unit, decides only between tables that are alike otherwise.
  const common = median(changes) ?? 0;
  return changes.reduce((sum, change) => sum + Math.abs(change - common), Math.abs(common) / 100);
}

/** Whether a table would bring nothing new, but for the text of its first cell. */
export function isUnchanged(texts: readonly (readonly (string | undefined)[])[], data: GridData): boolean {
  const meant = (text = "") => typedNumber(text) ?? text.trim();
  return texts.every((row, r) => row.every((text, c) => r + c === 0 || meant(text) === meant(data[r]?.[c])));
}

const median = (sizes: readonly number[]): number | undefined =>
  sizes.toSorted((a, b) => a - b)[sizes.length >> 1];

const sizesIn = ([_, ...cells]: readonly string[]) => cells.flatMap((text) => sizeOf(text) ?? []);

/** The decimal logarithm of a figure; nothing for names and zero. */
function sizeOf(text: string | undefined): number | undefined {
  const figure = typedNumber(text);
  return figure ? Math.log10(Math.abs(figure)) : undefined;
}
