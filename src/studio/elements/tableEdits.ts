// Inserts and deletes rows and columns of a table, and adjusts its merged cells, formats and sizes. A "line" is a row
// or a column; `along` counts the lines, `across` the cells within one.

import { sumOf } from "../../base/lists";
import type { TableCell, TableElement } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { restriped } from "./tableStripes";

type Axis = "row" | "column";
type LinePatch = Pick<TableElement, "rows" | "colWidths" | "rowHeights">;
export type TablePatch = LinePatch & { cells: Record<string, TableCell> };

interface CellEntry {
  along: number;
  across: number;
  style: TableCell;
}

/** In an imported table with stripes, the rows go on taking turns between their two looks. */
export function insertTableRow(table: TableElement, index: number): TablePatch {
  const patch = insertLine(table, "row", index);
  const reference = Math.min(Math.max(index, 1), table.rows.length) - 1;
  return { ...patch, cells: restriped(table, reference, patch.cells, reference + 1, 1) };
}

export function insertTableColumn(table: TableElement, index: number): TablePatch {
  return insertLine(table, "column", index);
}

export function deleteTableRow(table: TableElement, index: number): TablePatch {
  const patch = deleteLine(table, "row", index);
  return { ...patch, cells: restriped(table, index, patch.cells, index, -1) };
}

export function deleteTableColumn(table: TableElement, index: number): TablePatch {
  return deleteLine(table, "column", index);
}

/** The new line takes the formats of the line before it; before the first one, those of the first. */
function insertLine(table: TableElement, axis: Axis, index: number): TablePatch {
  const columnCount = tableColumnCount(table);
  const [lineCount, cellCount] =
    axis === "row" ? [table.rows.length, columnCount] : [columnCount, table.rows.length];
  const at = Math.min(Math.max(index, 0), lineCount);
  const reference = Math.max(at - 1, 0);
  const entries = cellEntries(table, axis);
  const spanned = new Set<number>();
  const result: CellEntry[] = entries.map((entry) => {
    const { along, across, style } = entry;
    if (along >= at) return { ...entry, along: along + 1 };
    const span = spanAlong(style, axis);
    if (along + span <= at) return entry;
    for (let i = 0; i < spanAcross(style, axis); i++) spanned.add(across + i);
    return { ...entry, style: withSpanAlong(style, axis, span + 1) };
  });
  for (let across = 0; across < cellCount; across++) {
    if (spanned.has(across)) {
      result.push({ along: at, across, style: { covered: true } });
      continue;
    }
    const model = entries.find((entry) => entry.along === reference && entry.across === across)?.style;
    if (!model) continue;
    // Imported tables keep the look of the places below merged cells.
    const { span, covered, ...style } = model;
    result.push({ along: at, across, style });
  }
  const insertSize = (sizes: number[]) => sizes.splice(at, 0, sizes[reference] ?? sizes[at] ?? 0);
  const patch = axis === "row" ? rowPatch(table, insertSize) : columnPatch(table, insertSize);
  if (axis === "row") {
    patch.rows.splice(
      at,
      0,
      Array.from({ length: columnCount }, () => ""),
    );
  } else {
    for (const row of patch.rows) row.splice(at, 0, "");
  }
  return { ...patch, cells: cellsOf(result, axis) };
}

/** If the first line of a merged cell is deleted, the cell continues in the next one, with its text. */
function deleteLine(table: TableElement, axis: Axis, index: number): TablePatch {
  const entries = cellEntries(table, axis);
  // A merged cell may claim more lines than there are.
  const isLast = index >= (axis === "row" ? table.rows.length : tableColumnCount(table)) - 1;
  const result: CellEntry[] = [];
  const heirs = new Map<number, TableCell>();
  for (const entry of entries) {
    const { along, across, style } = entry;
    const span = spanAlong(style, axis);
    if (along > index) result.push({ ...entry, along: along - 1 });
    else if (along < index) {
      const isCut = along + span > index;
      result.push(isCut ? { ...entry, style: withSpanAlong(style, axis, span - 1) } : entry);
    } else if (!style.covered && span > 1 && !isLast) heirs.set(across, withSpanAlong(style, axis, span - 1));
  }
  for (const [across, merged] of heirs) {
    const next = result.find((entry) => entry.along === index && entry.across === across);
    const { covered, ...own } = next?.style ?? {};
    if (next) next.style = { ...own, ...merged };
    else result.push({ along: index, across, style: merged });
  }
  const removeSize = (sizes: number[]) => sizes.splice(index, 1);
  const patch = axis === "row" ? rowPatch(table, removeSize) : columnPatch(table, removeSize);
  if (axis === "row") {
    const [gone] = patch.rows.splice(index, 1);
    if (heirs.size > 0) {
      const next = patch.rows[index];
      const texts = Array.from({ length: tableColumnCount(table) }, (_, column) => {
        return (heirs.has(column) ? gone : next)[column] ?? "";
      });
      patch.rows[index] = texts;
    }
  } else {
    for (const [row, texts] of patch.rows.entries()) texts.splice(heirs.has(row) ? index + 1 : index, 1);
  }
  return { ...patch, cells: cellsOf(result, axis) };
}

function rowPatch(table: TableElement, edit: (heights: number[]) => void): LinePatch {
  const patch: LinePatch = { rows: [...table.rows] };
  if (table.colWidths) patch.colWidths = table.colWidths;
  if (table.rowHeights) {
    patch.rowHeights = [...table.rowHeights];
    edit(patch.rowHeights);
  }
  return patch;
}

/** The table stays as wide as it was. */
function columnPatch(table: TableElement, edit: (widths: number[]) => void): LinePatch {
  const columnCount = tableColumnCount(table);
  const patch: LinePatch = {
    rows: table.rows.map((row) => Array.from({ length: columnCount }, (_, column) => row[column] ?? "")),
  };
  if (table.rowHeights) patch.rowHeights = table.rowHeights;
  if (table.colWidths) {
    const widths = [...table.colWidths];
    edit(widths);
    const total = sumOf(widths);
    const scale = total === 0 ? 1 : sumOf(table.colWidths) / total;
    patch.colWidths = widths.map((width) => width * scale);
  }
  return patch;
}

function cellEntries({ cells = {} }: TableElement, axis: Axis): CellEntry[] {
  return Object.entries(cells).map(([key, style]) => {
    const [row, column] = key.split(",").map(Number);
    return axis === "row" ? { along: row, across: column, style } : { along: column, across: row, style };
  });
}

function cellsOf(entries: readonly CellEntry[], axis: Axis): Record<string, TableCell> {
  return Object.fromEntries(
    entries
      .filter(({ style }) => Object.keys(style).length > 0)
      .map(({ along, across, style }) => [
        axis === "row" ? `${along},${across}` : `${across},${along}`,
        style,
      ]),
  );
}

function spanAlong({ span = [1, 1] }: TableCell, axis: Axis): number {
  return span[axis === "row" ? 0 : 1];
}

function spanAcross({ span = [1, 1] }: TableCell, axis: Axis): number {
  return span[axis === "row" ? 1 : 0];
}

function withSpanAlong(style: TableCell, axis: Axis, count: number): TableCell {
  const { span, ...rest } = style;
  const across = spanAcross(style, axis);
  if (count === 1 && across === 1) return rest;
  return { ...rest, span: axis === "row" ? [count, across] : [across, count] };
}
