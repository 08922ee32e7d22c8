// Where the texts of a pasted block go.
import type { CellPos, GridData } from "../gridTypes";
import { isFilled } from "./blockParts";

/** Cells without a text stay as they are. */
export type PastedTexts = (string | undefined)[][];

/** A whole table takes the place of all that the sheet holds. */
export function inPlaceOfAll(block: GridData, data: GridData): GridData {
  const width = block.reduce((widest, row) => Math.max(widest, row.length), data[0]?.length ?? 0);
  return Array.from({ length: Math.max(block.length, data.length) }, (_, row) =>
    Array.from({ length: width }, (_, column) => block[row]?.[column] ?? ""),
  );
}

/** The next state of a plan, with the columns that were added to the last one, beside the activities of the same name. */
export function withAddedColumns(block: GridData, [header = [], ...lines]: GridData): GridData {
  const former = new Map(lines.map((row) => [row[0].trim(), row]));
  const rows = block.map(([name], r) => (r === 0 ? header : former.get(name.trim())));
  const isFilledBelow = (c: number) => rows.slice(1).some((row) => row?.[c]);
  const added = [...header.keys()].filter(
    (c) => c >= block[0].length && !block[0].includes(header[c]) && isFilledBelow(c),
  );
  if (added.length === 0) return block;
  // Copied without its header, the block has the present one.
  const [names, ...activities] = block;
  const named = [names.map((name, c) => name || header[c]), ...activities];
  return named.map((row, r) => [...row, ...added.map((c) => rows[r]?.[c] ?? "")]);
}

/** The sheet opens with its corner selected, where figures don't belong: a new name stands below the others. */
export function inRowOfItsName(row: readonly string[], data: GridData, firstRow: number): PastedTexts {
  const named = data.findIndex(([name], r) => r >= firstRow && name.trim() === row[0].trim());
  const place = named < 0 ? Math.max(data.length, firstRow) : named;
  return [...Array.from({ length: place }, () => row.map(() => undefined)), [...row]];
}

/**
 * Keeps the line of the 100 % bases out of a block that reaches over it, unless it holds one line more than the sheet
 * has series. A few rows that begin in that line are new series.
 */
export function pastBases(
  block: GridData,
  { r, c }: CellPos,
  line: number,
  seriesCount: number,
): PastedTexts {
  const index = line - r;
  if (index < 0 || index >= block.length) return block;
  const count = block.length - index;
  const begins = index === 0;
  const hasBases =
    c === 0
      ? !isFilled(block[index][0])
      : count === seriesCount + 1 || (begins && count === 1 && seriesCount > 1);
  const isNew = c === 0 && begins && count < seriesCount;
  if (hasBases || isNew) return block;
  const untouched = block[index].map(() => undefined);
  return [...block.slice(0, index), untouched, ...block.slice(index)];
}
