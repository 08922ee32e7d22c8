import {
  type Cell,
  type CustomChartSpec,
  cellNumber,
  isNumericCell,
  type Table,
  type TableSeries,
} from "../../kernel/model/chartModel";

/** One row of the data set "table" that a custom chart draws. */
export type VegaRow = Record<string, Cell>;

/**
 * The chart's table as a custom chart reads it: a row for every cell, or a record for every category, with a
 * field for each series id.
 */
export function tableToVegaRows(table: Table, custom: Pick<CustomChartSpec, "rows">): VegaRow[] {
  const key = custom.rows?.key;
  if (key === undefined) {
    return table.series.flatMap((series, row) =>
      table.categories.map((category, i) => ({
        category,
        series: series.name,
        value: cellNumber(table.values[row]?.[i]),
      })),
    );
  }
  return table.categories.map((category, i) =>
    Object.fromEntries([
      [key, category],
      ...table.series.map(({ id }, row): [string, Cell] => [id, recordCellValue(table.values[row]?.[i])]),
    ]),
  );
}

/** A chart table from records; `key` is the field that names the categories. */
export function tableFromRecords(
  key: string,
  fields: readonly { id: string; name?: string }[],
  rows: readonly Readonly<Record<string, unknown>>[],
): Table {
  return {
    categories: rows.map((row) => String(row[key] ?? "")),
    series: fields.map(({ id, name }): TableSeries => ({ id, name: name || id })),
    values: fields.map(({ id }) => rows.map((row) => cellOf(row[id]))),
  };
}

/** Texts that read as numbers are numbers. */
function recordCellValue(cell: Cell | null | undefined): Cell {
  return isNumericCell(cell) ? Number(cell) : (cell ?? "");
}

function cellOf(value: unknown): Cell {
  return typeof value === "number" && Number.isFinite(value) ? value : String(value ?? "");
}
