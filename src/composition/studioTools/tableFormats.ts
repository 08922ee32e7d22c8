// A table that an agent changes keeps its look: rows and columns take theirs along, as when a user moves them, and formats
// of single cells are added to the others.

import { isRecord } from "../../base/fieldsOf";
import { sumOf } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import type { DeckOp } from "../../deck/deckOps";
import { type Deck, SLIDE_HEIGHT, type TableCell, type TableElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { rearranged, scaled } from "../../deck/tableEdits";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import { NUMERIC_CELL_PATTERN } from "../../slides/render/tableElement";
import { cellLooksFor } from "../templates/tableLook";
import { editedLines } from "./tableLines";

type Rows = readonly (readonly unknown[])[];
type TableFormats = Partial<
  Pick<TableElement, "cells" | "colWidths" | "h"> & { rowHeights: number[] | null }
>;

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
    const isStretched =
      isRows(rows) && found.rows.length > 1 && rowHeights === undefined && colWidths === undefined;
    const formats = isStretched ? editedFormats(table, rows) : {};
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

function withCells(former: TableElement["cells"], given: Readonly<Record<string, unknown>>) {
  const changed = Object.entries(given).map(([place, look]) => [
    place,
    isRecord(look) ? withoutUnset({ ...former?.[place], ...look }) : look,
  ]);
  return { ...former, ...Object.fromEntries(changed) };
}

/** What an agent has done to the rows and columns is done to the table as by hand. */
function editedFormats(table: TableElement, rows: Rows): TableFormats {
  // Stripes go on in tables that were made here, too: agents like them.
  const striped = { ...table, style: { raw: true } };
  const lines = editedLines(table, rows);
  const { rowHeights, colWidths, cells } = rearranged(striped, lines);
  const widths = !samePlain(colWidths, table.colWidths) && { colWidths };
  // Words would lie under merged cells: the rows take the table's looks as a template's do, and share its height.
  if (hidesText(cells, rows)) return { cells: cellLooksFor(rows, table), rowHeights: null, ...widths };
  for (const [r, texts] of rows.entries())
    for (const [c, { from }] of lines.columns.entries()) {
      const { isNew, from: row } = lines.rows[r];
      const isSameWord = !isNew && table.rows[row][from] === texts[c];
      const hasSameFill = cells[`${r},${c}`]?.fill === table.cells?.[`${row},${from}`]?.fill;
      // Where a word stays, so do the colours of its cell, unless a status was taken for a stripe.
      if (isSameWord && (hasSameFill || sharesFill(table, row, from))) continue;
      const colors = colorsOfWord(table, from, texts[c]);
      if (!isEmptyRecord(colors)) cells[`${r},${c}`] = withoutUnset({ ...cells[`${r},${c}`], ...colors });
    }
  return {
    ...(!samePlain(cells, table.cells ?? {}) && { cells }),
    ...(rows.length !== table.rows.length && withHeight(table, rowHeights)),
    ...widths,
  };
}

/** The colours that a word such as "Delayed" has in all its cells of a column, without those of whole rows. */
function colorsOfWord({ rows, cells = {} }: TableElement, column: number, word: unknown) {
  if (!word || NUMERIC_CELL_PATTERN.test(String(word))) return undefined;
  const places = [...rows.keys()].filter((row) => row > 0 && rows[row][column] === word);
  const [colors, ...others] = places.map((row): TableCell => {
    const [{ fill, color }, name] = [column, 0].map((c) => cells[`${row},${c}`] ?? {});
    return { ...(fill !== name.fill && { fill, color }), ...(color !== name.color && { color }) };
  });
  return others.every((other) => samePlain(other, colors)) ? colors : undefined;
}

/** Whether other words of the column have the fill of this cell, too: then it tells nothing about its word. */
function sharesFill({ rows, cells = {} }: TableElement, row: number, column: number): boolean {
  const fillIn = (r: number) => cells[`${r},${column}`]?.fill;
  return rows.some((texts, r) => r > 0 && texts[column] !== rows[row][column] && fillIn(r) === fillIn(row));
}

function hidesText(cells: TableElement["cells"], rows: Rows): boolean {
  return rows.some((row, i) => row.some((text, j) => text !== "" && cells?.[`${i},${j}`]?.covered));
}

function withHeight({ rowHeights: old, y, h }: TableElement, rowHeights: number[] = []): TableFormats {
  if (!old) return {};
  if (Math.abs(sumOf(old) - h) > HEIGHT_TOLERANCE) return { rowHeights };
  const height = Math.min(sumOf(rowHeights), Math.max(h, SLIDE_HEIGHT - BOTTOM_MARGIN - y));
  return { h: height, rowHeights: scaled(rowHeights, height) };
}

function isRows(value: unknown): value is Rows {
  return Array.isArray(value) && value.every(Array.isArray);
}
