import type { AgendaColumn, AgendaSpec, Table } from "../model/chartModel";

/** Where each column of an agenda stands; only the first page column is one. */
export function agendaColumns(table: Table, agenda?: Pick<AgendaSpec, "columns">): AgendaColumn[] {
  const stored = agenda?.columns;
  const columns =
    stored?.length === table.categories.length
      ? stored
      : table.categories.map((header) => inferAgendaColumn(header));
  const pageColumn = agendaPageColumn(columns);
  return columns.map((column, i) =>
    column.place === "page" && i !== pageColumn ? { ...column, place: "right" } : column,
  );
}

/** −1 when there is none. */
export function agendaPageColumn(columns: readonly AgendaColumn[]): number {
  return columns.findIndex((column) => column.place === "page");
}

export function inferAgendaColumn(header: string): AgendaColumn {
  const text = String(header).trim().toLowerCase();
  if (/^(?:pages?|pg?\.?|slides?)$/.test(text)) return { place: "page" };
  if (/time|duration|min|hour|when/.test(text)) return { place: "left" };
  return /descr|note|detail|summary|comment/.test(text) ? { place: "below" } : {};
}
