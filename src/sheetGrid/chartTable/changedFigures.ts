import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { transpose } from "./sheetData";

/**
 * How much a table would change the sheet's figures: the sum of their changes in powers of ten, in which a change that
 * all share, as in another unit, counts only once. Figures are known by the names of their rows, and by the names or
 * places of their columns, also in a table that lies the other way round. Without a known row, nothing changes.
 */
export function changeTo(table: GridData, data: GridData): number {
  const [[header, ...next], [oldHeader = [], ...present]] = [table, data];
  const rows = new Map(present.map((row) => [row[0].trim(), row]));
  const areKnown = (names: readonly string[]) => names.some((name) => name.trim() && rows.has(name.trim()));
  if (!areKnown(next.map(([name]) => name)))
    return areKnown(header.slice(1)) ? changeTo(transpose(table), data) : 0;
  const columns = header.map((name, c) => (oldHeader.includes(name) ? oldHeader.indexOf(name) : c));
  const usual = median(present.flatMap(sizesIn));
  const changes = next.flatMap(([name, ...cells]) => {
    const row = rows.get(name.trim()) ?? [];
    const usualInRow = median(sizesIn(row)) ?? usual;
    return cells.flatMap((text, i) => {
      const [now, before = usualInRow] = [sizeOf(text), sizeOf(row[columns[i + 1]])];
      return now === undefined || before === undefined ? [] : now - before;
    });
  });
  const common = median(changes) ?? 0;
  return changes.reduce((sum, change) => sum + Math.abs(change - common), Math.abs(common) / 2);
}

const median = (sizes: readonly number[]): number | undefined =>
  sizes.toSorted((a, b) => a - b)[sizes.length >> 1];

const sizesIn = ([_, ...cells]: readonly string[]) => cells.flatMap((text) => sizeOf(text) ?? []);

/** The decimal logarithm of a figure; nothing for names and zero. */
function sizeOf(text: string | undefined): number | undefined {
  const figure = typedNumber(text);
  return figure ? Math.log10(Math.abs(figure)) : undefined;
}
