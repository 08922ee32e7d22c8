// Inserts, deletes and moves rows and columns of a table, for users and agents: merged cells, looks and sizes follow. A
// "line" is a row or a column.

import { groupBy, sumOf } from "../base/lists";
import { plainCopy, samePlain } from "../base/plainCopy";
import { isEmptyRecord } from "../kernel/model/specOverrides";
import type { TableCell, TableElement } from "./model/schemas";
import { tableColumnCount } from "./model/tableColumnCount";
import { restriped } from "./tableStripes";

export type TablePatch = Pick<TableElement, "rows" | "colWidths" | "rowHeights"> & {
  cells: Record<string, TableCell>;
};

/** A row or column after an edit. */
export interface Line {
  /** The index that it had, or that of the line whose look a new one takes. */
  from: number;
  isNew?: boolean;
}

/** A new line looks like the one before it; the first one, and the one below an imported heading, like the next. */
export function insertTableRow(table: TableElement, index: number): TablePatch {
  const isBelowHeading = index === 1 && table.style.raw;
  return rearranged(table, {
    rows: withNew(linesOf(table.rows.length), index, isBelowHeading ? 1 : index - 1),
  });
}

export const insertTableColumn = (table: TableElement, index: number) =>
  rearranged(table, { columns: withNew(linesOf(tableColumnCount(table)), index, index - 1) });

export const deleteTableRow = (table: TableElement, index: number) =>
  rearranged(table, { rows: linesOf(table.rows.length).toSpliced(index, 1) });

export const deleteTableColumn = (table: TableElement, index: number) =>
  rearranged(table, { columns: linesOf(tableColumnCount(table)).toSpliced(index, 1) });

const linesOf = (count: number): Line[] => Array.from({ length: count }, (_, from) => ({ from }));
const withNew = (lines: Line[], index: number, from: number) =>
  lines.toSpliced(index, 0, { from: Math.min(Math.max(from, 0), lines.length - 1), isNew: true });

/** The table with these lines. It stays as wide as it was. */
export function rearranged(
  table: TableElement,
  { rows = linesOf(table.rows.length), columns = linesOf(tableColumnCount(table)) },
): TablePatch {
  const { cells = {}, rowHeights, colWidths } = table;
  const texts = rows.map((row) =>
    columns.map((column) => (row.isNew || column.isNew ? "" : (table.rows[row.from][column.from] ?? ""))),
  );
  const looks: Record<string, TableCell> = {};
  for (const [start, parts] of groupBy(placesOf(table, rows, columns), (place) => place.start)) {
    const [{ r, c }, last] = [parts[0], parts[parts.length - 1]];
    const span: [number, number] = [last.r - r + 1, last.c - c + 1];
    // Rows that were sorted apart are no merged cell any more.
    const isMerged = start !== undefined && span[0] * span[1] === parts.length;
    for (const part of parts) {
      // Imported tables keep the look of the places below merged cells.
      const { span: _, covered, ...look } = part.look;
      looks[`${part.r},${part.c}`] = isMerged ? { ...(!part.isNew && look), covered: true } : look;
    }
    if (!isMerged) continue;
    // If its first row or column is gone, a merged cell continues in the next one, with its words.
    const { covered, ...look } = looks[`${r},${c}`];
    const { span: _, ...merged } = cells[start];
    looks[`${r},${c}`] = { ...look, ...merged, ...(parts.length > 1 && { span }) };
    const [row, column] = start.split(",").map(Number);
    texts[r][c] = table.rows[row][column] ?? "";
  }
  const striped = Object.entries(restriped(table, looks, rows, columns));
  const widths = columns.flatMap(({ from }) => colWidths?.[from] ?? []);
  return {
    rows: texts,
    cells: Object.fromEntries(striped.filter(([, look]) => !isEmptyRecord(look))),
    ...(rowHeights && { rowHeights: rows.flatMap(({ from }) => rowHeights[from] ?? []) }),
    ...(colWidths && { colWidths: scaled(widths, sumOf(colWidths)) }),
  };
}

/** All places of the new table, each with its look and the start of the merged cell in which it lies. */
function placesOf(table: TableElement, rows: readonly Line[], columns: readonly Line[]) {
  const starts = mergedStarts(table);
  const lookAt = looksIn(table, starts);
  const [down, across] = [rows.map(neighbours), columns.map(neighbours)];
  return down.flatMap(([above, below], r) =>
    across.map(([left, right], c) => {
      const start = starts.get(`${above},${left}`);
      return {
        r,
        c,
        isNew: rows[r].isNew || columns[c].isNew,
        look: lookAt(rows[r].from, columns[c].from, r === rows.length - 1),
        // What is new lies in a merged cell if its neighbours on both sides do.
        start: start === starts.get(`${below},${right}`) ? start : undefined,
      };
    }),
  );
}

/**
 * The looks of cells, also where they become the last of their column or no longer are. A border below all of the last row,
 * but below no other, is that of the whole table. A row that was the last then has the border of its stripe.
 */
export function looksIn(table: TableElement, starts = mergedStarts(table)) {
  const { rows, cells = {} } = table;
  const last = rows.length - 1;
  const borderBelow = (row: number, column: number) => {
    const place = `${row},${column}`;
    return cells[starts.get(place) ?? place]?.borders?.b;
  };
  const frame = borderBelow(last, 0);
  const hasFrame =
    frame &&
    last >= 3 &&
    linesOf(tableColumnCount(table)).every(({ from }) => samePlain(borderBelow(last, from), frame)) &&
    !linesOf(last).some(({ from }) => from > 0 && samePlain(borderBelow(from, 0), frame));
  return (row: number, column: number, isLast: boolean): TableCell => {
    const look = cells[`${row},${column}`] ?? {};
    if (!hasFrame || look.covered || isLast === (row === last)) return look;
    const { borders: _, ...others } = look;
    const borders = plainCopy({ ...look.borders, b: borderBelow(isLast ? last : last - 2, column) });
    return isEmptyRecord(borders) ? others : { ...others, borders };
  };
}

/** In proportion, with this sum. */
export const scaled = (sizes: readonly number[], total: number) =>
  sizes.map((size) => size * (total / (sumOf(sizes) || 1)));

/** The former lines on both sides of a new one. A former one lies between itself and itself. */
function neighbours(_: Line, index: number, lines: readonly Line[]) {
  const isKnown = ({ isNew }: Line) => !isNew;
  return [lines.slice(0, index + 1).findLast(isKnown)?.from, lines.slice(index).find(isKnown)?.from];
}

/** For each place of a merged cell, as "row,column", that of its first one. */
function mergedStarts({ rows, cells = {} }: TableElement): Map<string, string> {
  const starts = new Map<string, string>();
  for (const [start, { span }] of Object.entries(cells)) {
    const [row, column] = start.split(",").map(Number);
    const [height, width] = span ?? [0, 0];
    for (let r = row; r < Math.min(row + height, rows.length); r++)
      for (let c = column; c < column + width; c++) starts.set(`${r},${c}`, start);
  }
  return starts;
}
