/*
 * Reads and replaces the text of one table cell, and finds that cell again once the table has
 * changed. Rows are compared as they are and columns by turning the table on its side, so one
 * search serves both. It passes over the equal lines at both ends and compares single texts only
 * in between. The tables passed in are left unchanged.
 */
import { samePlain } from "../../../base/plainCopy";
import type { TableElement } from "../../../deck/model/schemas";

export interface CellPlace {
  row: number;
  column: number;
}

type Rows = TableElement["rows"];

export function cellText({ rows }: TableElement, { row, column }: CellPlace): string {
  return rows[row]?.[column] ?? "";
}

export function withCellText({ rows }: TableElement, { row, column }: CellPlace, text: string): Rows {
  const changed = rows.map((texts) => [...texts]);
  const texts = changed[row] ?? [];
  // Fills a short row up to the column, so that no holes are left.
  while (texts.length < column) texts.push("");
  texts[column] = text;
  return changed;
}

/** Finds a cell again after others have changed the table; undefined if its row or column was deleted. */
export function movedCell(before: TableElement, now: TableElement, place: CellPlace): CellPlace | undefined {
  const row = movedLine(before.rows, now.rows, place.row);
  const column = movedLine(columnsOf(before), columnsOf(now), place.column);
  return row === undefined || column === undefined ? undefined : { row, column };
}

/** A line that was edited as well is the one that has most of its texts, else the one in its place. */
function movedLine(before: Rows, now: Rows, index: number): number | undefined {
  const growth = now.length - before.length;
  const least = Math.min(before.length, now.length);
  let same = 0;
  while (same < least && samePlain(before[same], now[same])) same++;
  if (index < same) return index;
  let sameAtEnd = 0;
  while (sameAtEnd < least - same && samePlain(before.at(-1 - sameAtEnd), now.at(-1 - sameAtEnd)))
    sameAtEnd++;
  // With one row less above, index 2 of 4 rows has 2 equal rows from the end: 2 >= 4 - 2, so it is
  // now at 2 - 1 = 1.
  if (index >= before.length - sameAtEnd) return index + growth;

  const texts = before[index] ?? [];
  // If the number of lines has changed, a line without a single shared text counts as deleted.
  let found = growth === 0 ? index : undefined;
  let mostAlike = 0;
  for (let i = same; i < now.length - sameAtEnd; i++) {
    const alike = texts.filter((text, k) => text !== "" && text === now[i]?.[k]).length;
    if (alike > mostAlike || (alike === mostAlike && alike > 0 && i === index))
      [found, mostAlike] = [i, alike];
  }
  return found;
}

function columnsOf({ rows }: TableElement): Rows {
  const count = Math.max(...rows.map(({ length }) => length));
  return Array.from({ length: count }, (_, column) => rows.map((texts) => texts[column] ?? ""));
}
