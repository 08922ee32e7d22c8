// A table that an agent changes keeps its look: header, banding and total rows stretch to the size of new rows, and
// formats of single cells are added to the others.

import { isRecord } from "../../base/fieldsOf";
import { sumOf } from "../../base/lists";
import { plainCopy, samePlain } from "../../base/plainCopy";
import type { DeckOp } from "../../deck/deckOps";
import { type Deck, SLIDE_HEIGHT, type TableCell, type TableElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { keysOf } from "../../sheetGrid/chartTable/knownLines";
import { cellLooksFor } from "../templates/tableLook";

type Rows = readonly (readonly unknown[])[];
type TableFormats = Partial<
  Pick<TableElement, "cells" | "colWidths" | "h"> & { rowHeights: number[] | null }
>;

const MOST_TAIL_ROWS = 3;
/** Row heights that add up to within this many points of the table's height are what makes that height. */
const HEIGHT_TOLERANCE = 2;
/** New rows make a table higher as long as this much of the slide stays free below it. */
const BOTTOM_MARGIN = 30;

/** Rows that come with heights or widths of their own aren't stretched. */
export function keepTableFormats(ops: readonly DeckOp[], deck: Deck): DeckOp[] {
  const changedCells = new Map<TableElement, TableElement["cells"]>();
  return ops.map((op) => {
    if (op.op !== "updateElement") return op;
    const { rows, cells, rowHeights, colWidths } = op.patch;
    const slide = findSlide(deck, op.slideId);
    const found = slide && findElement(slide, op.elementId);
    if (found?.kind !== "table") return op;
    const table = { ...found, cells: changedCells.get(found) ?? found.cells };
    const isStretched = isRows(rows) && rowHeights === undefined && colWidths === undefined;
    const formats = isStretched ? reshapeTableFormats(table, rows) : {};
    const patch = { ...op.patch, ...formats, ...withSizesFor({ ...table, ...formats }, op.patch) };
    if (isRecord(cells)) patch.cells = withCells(formats.cells ?? table.cells, cells);
    if (isRecord(patch.cells)) changedCells.set(found, patch.cells);
    return { ...op, patch };
  });
}

/** Rows and columns with sizes of their own fill the frame that the table is given. */
function withSizesFor(
  { rowHeights, colWidths }: Pick<TableFormats, "rowHeights" | "colWidths">,
  { w, h, ...given }: Readonly<Record<string, unknown>>,
): TableFormats {
  return {
    ...(typeof h === "number" && { h }),
    ...(typeof h === "number" && rowHeights && !given.rowHeights && { rowHeights: scaled(rowHeights, h) }),
    ...(typeof w === "number" && colWidths && !given.colWidths && { colWidths: scaled(colWidths, w) }),
  };
}

const scaled = (sizes: readonly number[], total: number) =>
  sizes.map((size) => (size * total) / sumOf(sizes));

function withCells(former: TableElement["cells"], given: Readonly<Record<string, unknown>>) {
  const changed = Object.entries(given).map(([place, look]) => [
    place,
    isRecord(look) ? withoutUnset({ ...former?.[place], ...look }) : look,
  ]);
  return { ...former, ...Object.fromEntries(changed) };
}

function reshapeTableFormats(table: TableElement, rows: Rows): TableFormats {
  const [oldRows, oldColumns] = [table.rows.length, tableColumnCount(table)];
  const columns = tableColumnCount({ rows });
  const isMerged = Object.values(table.cells ?? {}).some(({ span, covered }) => span || covered);
  if (isMerged && hidesText(table, rows)) return withoutMerges(table, rows);
  if (oldRows < 2 || rows.length < 1 || isMerged) return {};

  const rowSources = reshapeIndexMap(oldRows, rows.length, tailRowCount(table));
  const columnSources = reshapeIndexMap(oldColumns, columns, 0);
  const [before, after] = [table.rows, rows].map((all) => all.map(([name]) => String(name ?? "")));
  const knownRows = keysOf(before, after);
  const cells: Record<string, TableCell> = {};
  for (const [row, oldRow] of rowSources.entries()) {
    for (const [column, oldColumn] of columnSources.entries()) {
      const { others } = looksOf(table, oldRow, oldColumn);
      const format = { ...others, ...looksOf(table, knownRows[row], oldColumn).own };
      if (!isEmptyRecord(format)) cells[`${row},${column}`] = plainCopy(format);
    }
  }
  return {
    ...(table.cells && !samePlain(cells, table.cells) && { cells }),
    ...reshapedHeights(table, rowSources),
    ...reshapedWidths(table, columns),
  };
}

/** The looks of a cell. Those that no other one in its row has, and few in its column, are its own, as a red figure. */
function looksOf({ rows, cells = {} }: TableElement, row: number, column: number) {
  type Look = [name: string, value: unknown];
  const has = (r: number, c: number, [name, value]: Look) =>
    samePlain(Object(cells[`${r},${c}`])[name], value);
  const isOwn = (look: Look) =>
    row > 0 &&
    !rows[row].some((_, c) => c !== column && has(row, c, look)) &&
    2 * rows.filter((_, r) => r !== row && has(r, column, look)).length < rows.length - 2;
  const looks = Object.entries(cells[`${row},${column}`] ?? {});
  const [own, others] = [true, false].map((wanted) => looks.filter((look) => isOwn(look) === wanted));
  return { own: Object.fromEntries(own), others: Object.fromEntries(others) };
}

function hidesText({ cells }: TableElement, rows: Rows): boolean {
  return rows.some((row, i) => row.some((text, j) => text !== "" && cells?.[`${i},${j}`]?.covered));
}

/** The rows take the table's looks as a template's do, and share its height. */
function withoutMerges(table: TableElement, rows: Rows): TableFormats {
  return {
    cells: cellLooksFor(rows, table),
    rowHeights: null,
    ...reshapedWidths(table, tableColumnCount({ rows })),
  };
}

/** How many of the last rows are formatted like none of the body's: the totals. */
function tailRowCount({ rows, cells }: TableElement): number {
  const columns = tableColumnCount({ rows });
  const formats = rows.map((_, row) =>
    Array.from({ length: columns }, (_, i) => cells?.[`${row},${i}`] ?? {}),
  );
  for (let count = Math.min(MOST_TAIL_ROWS, rows.length - 2); count > 0; count--) {
    const body = formats.slice(1, -count);
    if (formats.slice(-count).every((tail) => !body.some((row) => samePlain(row, tail)))) return count;
  }
  return 0;
}

/** The old index for each new one: the first and the tail keep their ends, and the body repeats between them. */
function reshapeIndexMap(oldCount: number, newCount: number, tail: number): number[] {
  const body = oldCount - 1 - tail;
  return Array.from({ length: newCount }, (_, i) => {
    if (i === 0) return 0;
    if (i >= newCount - tail) return oldCount - (newCount - i);
    return body > 0 ? 1 + ((i - 1) % body) : Math.min(i, oldCount - 1);
  });
}

function reshapedHeights(
  { rows, rowHeights: old, y, h }: TableElement,
  sources: readonly number[],
): TableFormats {
  if (old?.length !== rows.length || sources.length === rows.length) return {};
  const rowHeights = sources.map((row) => old[row]);
  if (Math.abs(sumOf(old) - h) > HEIGHT_TOLERANCE) return { rowHeights };
  const height = Math.min(sumOf(rowHeights), Math.max(h, SLIDE_HEIGHT - BOTTOM_MARGIN - y));
  return { h: height, rowHeights: scaled(rowHeights, height) };
}

/** The first column, which holds the labels, keeps its width. */
function reshapedWidths({ rows, colWidths: old }: TableElement, columns: number): TableFormats {
  if (old?.length !== tableColumnCount({ rows }) || old.length === columns) return {};
  // If there was only one old column, there is no remaining width for new ones.
  const [first, rest] =
    old.length > 1 ? [old[0], sumOf(old) - old[0]] : [old[0] / columns, old[0] - old[0] / columns];
  return { colWidths: [first, ...Array.from({ length: columns - 1 }, () => rest / (columns - 1))] };
}

function isRows(value: unknown): value is Rows {
  return Array.isArray(value) && value.every(Array.isArray);
}
