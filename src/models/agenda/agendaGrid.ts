/*
 * Computes which column and row each agenda chapter takes, from the chapter count, the layout and
 * an optional grid size. Lists are divided by plain arithmetic, while blocks are packed from left
 * to right because they may span columns. When blocks ask for a number of rows, packing is
 * repeated with more columns until the rows suffice. Sizes are rounded and clamped on the way, so
 * odd settings still give a grid.
 */
import type { AgendaGridSize, AgendaSpec } from "../../kernel/model/chartModel";

export const MAX_AGENDA_COLUMNS = 6;

/** Where each chapter stands, in their order. */
export interface AgendaGrid {
  columns: number;
  rows: number;
  cells: AgendaGridCell[];
}

/**
 * Columns and rows count from 0. Both layouts set `rowSpan` to 1.
 */
export interface AgendaGridCell {
  column: number;
  row: number;
  columnSpan: number;
  rowSpan: number;
}

type GridSettings = Pick<AgendaSpec, "layout" | "grid" | "span">;

export function defaultAgendaGrid(count: number, layout: AgendaSpec["layout"]): AgendaGridSize {
  if (layout !== "blocks") return { columns: 1 };
  return { rows: count <= 5 ? 1 : 2 };
}

/** Lists fill one column after the other, blocks one row after the other. */
export function layoutAgendaGrid(chapterIds: readonly string[], agenda: GridSettings): AgendaGrid {
  const size = agenda.grid ?? defaultAgendaGrid(chapterIds.length, agenda.layout);
  if (agenda.layout !== "blocks") return listGrid(chapterIds.length, size);
  if (size.columns !== undefined) {
    return packBlocks(chapterIds, agenda.span, wholeBetween(size.columns, 1, MAX_AGENDA_COLUMNS));
  }
  const wantedRows = wholeBetween(size.rows, 1, Math.max(1, chapterIds.length));
  // Starts with the narrowest grid and widens it only while that saves rows. Seven blocks for two
  // rows go from 7 to 4, 3 and 2 rows, ending at four columns. Eight for one row also stop at
  // four, since five and six columns still need two rows.
  let best = packBlocks(chapterIds, agenda.span, 1);
  for (let columns = 2; columns <= MAX_AGENDA_COLUMNS && best.rows > wantedRows; columns++) {
    const grid = packBlocks(chapterIds, agenda.span, columns);
    if (grid.rows < best.rows) best = grid;
  }
  return best;
}

/** How many grid columns the blocks would take side by side; one that takes the whole row counts as one. */
export function agendaSpanUnits(chapterIds: readonly string[], span: AgendaSpec["span"]): number {
  return chapterIds.reduce((sum, id) => {
    const units = span?.[id];
    return sum + (units === "row" ? 1 : wholeBetween(units ?? 1, 1, Number.POSITIVE_INFINITY));
  }, 0);
}

function listGrid(count: number, size: AgendaGridSize): AgendaGrid {
  const wantedColumns = size.columns ?? Math.ceil(count / Math.max(1, size.rows));
  const columns = wholeBetween(wantedColumns, 1, MAX_AGENDA_COLUMNS);
  // Recomputed from the clamped columns, so it can differ from the rows asked for. Seven entries
  // in three columns give three rows, and the last entry stands alone in the third column.
  const rows = Math.max(1, Math.ceil(count / columns));
  const cells = Array.from({ length: count }, (_, i) => ({
    column: Math.floor(i / rows),
    row: i % rows,
    columnSpan: 1,
    rowSpan: 1,
  }));
  return { columns, rows, cells };
}

function packBlocks(chapterIds: readonly string[], span: AgendaSpec["span"], columns: number): AgendaGrid {
  let column = 0;
  let row = 0;
  const cells = chapterIds.map((id) => {
    const units = span?.[id];
    const columnSpan = units === "row" ? columns : wholeBetween(units ?? 1, 1, columns);
    // A block that doesn't fit moves to the next row and leaves the gap open, which keeps the
    // chapters in order. Its span never exceeds `columns`, so it fits there.
    if (column + columnSpan > columns) {
      column = 0;
      row += 1;
    }
    const cell = { column, row, columnSpan, rowSpan: 1 };
    column += columnSpan;
    return cell;
  });
  // Without chapters `row` is still 0, which gives one empty row.
  return { columns, rows: row + 1, cells };
}

/**
 * NaN and infinite values become `low`, so a broken size can't reach the loops or divisions.
 */
const wholeBetween = (value: number, low: number, high: number) =>
  Number.isFinite(value) ? Math.min(high, Math.max(low, Math.round(value))) : low;
