// A table that an agent changes keeps its look: header, banding and total rows stretch to the size of new rows, and
// formats of single cells are added to the others.

import { isRecord } from "../../base/fieldsOf";
import { maxBy, sumOf } from "../../base/lists";
import { plainCopy, samePlain } from "../../base/plainCopy";
import type { DeckOp } from "../../deck/deckOps";
import type { Deck, TableCell, TableElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { matchNames } from "../chartUpdate/matches";
import { cellLooksFor } from "../templates/tableLook";

type Rows = readonly (readonly unknown[])[];
type TableFormats = Partial<
  Pick<TableElement, "cells" | "colWidths" | "h"> & { rowHeights: number[] | null }
>;

const MOST_TAIL_ROWS = 3;
/** Row heights that add up to within this many points of the table's height are what makes that height. */
const HEIGHT_TOLERANCE = 2;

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
  const scaled = (sizes: readonly number[], total: number) =>
    sizes.map((size) => (size * total) / sumOf(sizes));
  return {
    ...(typeof h === "number" && { h }),
    ...(typeof h === "number" && rowHeights && !given.rowHeights && { rowHeights: scaled(rowHeights, h) }),
    ...(typeof w === "number" && colWidths && !given.colWidths && { colWidths: scaled(colWidths, w) }),
  };
}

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

  const rowSources = lookSources(
    [table.rows, rows].map((each) => each.map(([name]) => name)),
    reshapeIndexMap(oldRows, rows.length, tailRowCount(table)),
    rowFormats(table),
  );
  const columnSources = lookSources(
    [table.rows, rows].map(([header]) => header),
    reshapeIndexMap(oldColumns, columns, 0),
    columnFormats(table),
  );
  const isSameShape = oldRows === rows.length && oldColumns === columns;
  if (isSameShape && [rowSources, columnSources].every((sources) => sources.every((from, i) => from === i))) {
    return {};
  }
  const cells: Record<string, TableCell> = {};
  for (const [row, oldRow] of rowSources.entries()) {
    for (const [column, oldColumn] of columnSources.entries()) {
      const format = table.cells?.[`${oldRow},${oldColumn}`];
      if (format) cells[`${row},${column}`] = plainCopy(format);
    }
  }
  return {
    ...(table.cells && { cells }),
    ...reshapedHeights(table, rowSources),
    ...reshapedWidths(table, columns),
  };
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

type Formats = readonly (readonly TableCell[])[];

function rowFormats({ rows, cells }: TableElement): Formats {
  const columns = Array.from({ length: tableColumnCount({ rows }) });
  return rows.map((_, row) => columns.map((_, i) => cells?.[`${row},${i}`] ?? {}));
}

function columnFormats(table: TableElement): Formats {
  const rows = rowFormats(table);
  return rows[0].map((_, i) => rows.map((row) => row[i]));
}

/**
 * The old index from which each new row, or column, has its look. A highlighted row stays with its name, and new rows
 * look as most do. Without telling names, and for banded rows, looks go by place, as in `byPlace`.
 */
function lookSources(
  [before, after]: readonly (readonly unknown[])[],
  byPlace: number[],
  formats: Formats,
): number[] {
  const isTelling = new Set(before.filter(Boolean)).size === before.length && after.every(Boolean);
  const body = [...formats.keys()].slice(1);
  const alike = (i: number) => body.filter((other) => samePlain(formats[other], formats[i]));
  const isBanded = !samePlain(formats[1], formats[2]) && samePlain(formats[1], formats[3]);
  if (!isTelling || isBanded) return byPlace;
  const usual = maxBy(body, (i) => alike(i).length) ?? 0;
  return matchNames(before.map(String), after.map(String)).map((from) => from ?? usual);
}

/** How many of the last rows are formatted like none of the body's: the totals. */
function tailRowCount(table: TableElement): number {
  const formats = rowFormats(table);
  for (let count = Math.min(MOST_TAIL_ROWS, formats.length - 2); count > 0; count--) {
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
  { rows, rowHeights: old, h }: TableElement,
  sources: readonly number[],
): TableFormats {
  if (old?.length !== rows.length) return {};
  const rowHeights = sources.map((row) => old[row]);
  return { rowHeights, ...(Math.abs(sumOf(old) - h) <= HEIGHT_TOLERANCE && { h: sumOf(rowHeights) }) };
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
