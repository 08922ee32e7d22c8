// Where the texts of a pasted block go.
import { parseGanttDate } from "../../kernel/values/dateInput";
import { inferColumnKind } from "../../kernel/values/ganttItems";
import type { CellPos, GridData } from "../gridTypes";
import { isFilled } from "./blockParts";

/** Cells without a text stay as they are. */
export type PastedTexts = (string | undefined)[][];

/** A whole table takes the place of all that the sheet holds. */
export const inPlaceOfAll = (block: GridData, data: GridData): GridData =>
  withTexts(
    data.map((row) => row.map(() => "")),
    block,
  );

/** The sheet once the block is written into it, from a cell on. */
export function withTexts(data: GridData, block: GridData, { r, c }: CellPos = { r: 0, c: 0 }): GridData {
  const width = block.reduce((widest, row) => Math.max(widest, c + row.length), data[0]?.length ?? 0);
  return Array.from({ length: Math.max(r + block.length, data.length) }, (_, row) =>
    Array.from({ length: width }, (_, column) => block[row - r]?.[column - c] ?? data[row]?.[column] ?? ""),
  );
}

/** The next state of a plan has the present header if it was copied without one, and keeps remarks, but no dates. */
export function withRemarks(block: GridData, [header = [], ...lines]: GridData): GridData {
  const former = new Map(lines.map((row) => [row[0].trim(), row]));
  const [names, ...activities] = block;
  if (!activities.some(([name]) => name.trim() && former.has(name.trim()))) return block;
  const headers = names.map((name, c) => name || (header[c] ?? ""));
  const isRemark = (text: string) => isFilled(text) && parseGanttDate(text) === null;
  const holdsRemarks = (c: number) =>
    inferColumnKind(header[c]) === "text" && lines.some((row) => isRemark(row[c]));
  const isBeyond = (c: number) => c >= names.length && !headers.includes(header[c]);
  const added = [...header.keys()].filter((c) => isBeyond(c) && holdsRemarks(c));
  return [
    [...headers, ...added.map((c) => header[c])],
    ...activities.map((row) => [...row, ...added.map((c) => former.get(row[0].trim())?.[c] ?? "")]),
  ];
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
