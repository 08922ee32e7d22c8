import type { GridData } from "../gridTypes";
import { typedNumber } from "../typedCells";
import { transpose } from "./sheetData";

/**
 * How much a table would change the sheet's figures: the sum of their changes in powers of ten, in which a change that
 * all share, as in another unit, counts only once. Figures are known by the names of their rows, and by the names or
 * places of their columns, also in a table that lies the other way round. Without a known row, nothing changes.
 */
export function changeTo(table: GridData, data: GridData): number {
  const [turnedTable, turnedData] = [transpose(table), transpose(data)];
  const isWhole = (text: string) => /^\s*\d{1,3}\s*$/.test(text);
  // New series have figures of their own sizes; only where nothing else tells, they are as large as the others.
  const tellsItself = table.slice(1).some(([_, ...cells]) => cells.some(isWhole));
  const known = [
    [table, data],
    [turnedTable, data],
    ...(tellsItself ? [] : [[turnedTable, turnedData]]),
  ].find(([a, b]) => rowNames(a).some((name) => rowNames(b).includes(name)));
  return known ? changeOfKnown(known[0], known[1]) : 0;
}

const rowNames = ([_, ...rows]: GridData) => rows.flatMap(([name]) => name.trim() || []);

function changeOfKnown(table: GridData, data: GridData): number {
  const [[header, ...next], [oldHeader = [], ...present]] = [table, data];
  const rows = new Map(present.map((row) => [row[0].trim(), row]));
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
  // Present figures that are all like "4.540" may themselves be thousands.
  const isTold = present.some(([_, ...cells]) =>
    cells.some((text) => text.trim() && !MAY_BE_THOUSANDS.test(text)),
  );
  const ofCommon = Math.abs(common) * (isTold ? 0.5 : 0.01);
  return changes.reduce((sum, change) => sum + Math.abs(change - common), ofCommon);
}

const MAY_BE_THOUSANDS = /^\s*[1-9]\d{0,2}\.\d{3}\s*$/;

const median = (sizes: readonly number[]): number | undefined =>
  sizes.toSorted((a, b) => a - b)[sizes.length >> 1];

const sizesIn = ([_, ...cells]: readonly string[]) => cells.flatMap((text) => sizeOf(text) ?? []);

/** The decimal logarithm of a figure; nothing for names and zero. */
function sizeOf(text: string | undefined): number | undefined {
  const figure = typedNumber(text);
  return figure ? Math.log10(Math.abs(figure)) : undefined;
}
