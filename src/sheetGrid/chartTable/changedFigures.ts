import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { transpose } from "./sheetData";

/**
 * How much the figures of a sheet would change, in powers of ten: all of them together, and each unlike the others.
 * They are known by the names of their rows, and by the names or places of their columns. The next table may lie the
 * other way round. Nothing changes if it has none of the sheet's rows.
 */
export function changeTo(table: GridData, data: GridData): number {
  const [[header, ...next], [oldHeader = [], ...present]] = [table, data];
  const rows = new Map(present.map((row) => [row[0].trim(), row]));
  const areKnown = (names: readonly string[]) => names.some((name) => name.trim() && rows.has(name.trim()));
  if (!areKnown(next.map(([name]) => name)))
    return areKnown(header.slice(1)) ? changeTo(transpose(table), data) : 0;
  const columns = header.map((name, c) => (oldHeader.includes(name) ? oldHeader.indexOf(name) : c));
  const usual = middle(present.flatMap(sizesIn));
  const changes = next.flatMap(([name, ...cells]) => {
    const row = rows.get(name.trim()) ?? [];
    const usualInRow = middle(sizesIn(row)) ?? usual;
    return cells.flatMap((text, i) => {
      const [now, before = usualInRow] = [sizeOf(text), sizeOf(row[columns[i + 1]])];
      return now === undefined || before === undefined ? [] : now - before;
    });
  });
  const common = middle(changes) ?? 0;
  return changes.reduce((sum, change) => sum + Math.abs(change - common), Math.abs(common) / 2);
}

const middle = (sizes: readonly number[]): number | undefined =>
  sizes.toSorted((a, b) => a - b)[sizes.length >> 1];

/** The decimal logarithm of a figure; nothing for names and zero. */
function sizeOf(text: string | undefined): number | undefined {
  const figure = typedNumber(text);
  return figure ? Math.log10(Math.abs(figure)) : undefined;
}

const sizesIn = ([_, ...cells]: readonly string[]) => cells.flatMap((text) => sizeOf(text) ?? []);
