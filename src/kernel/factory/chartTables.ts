import type { Cell, Table } from "../model/chartModel";
import { parseGanttDate } from "../values/dateInput";
import { ganttColumnKinds } from "../values/ganttItems";
import { hasPointX } from "../values/pointTable";

/** A table as it may come from outside: what is missing in it is filled in. */
export type LooseTable = Omit<Table, "categories" | "series" | "values"> & {
  categories: readonly unknown[];
  series: readonly (Partial<Table["series"][number]> & object)[];
  values: readonly (readonly unknown[])[];
};

/** Series without an id become S1, S2, …; cells are finite numbers or texts. */
export function normalizeChartTable(table: LooseTable): Table {
  const categories = table.categories.map(textOf);
  const series = table.series.map((each, i) => ({
    ...each,
    id: each.id || `S${i + 1}`,
    name: each.name ?? `Series ${i + 1}`,
  }));
  const normalized: Table = { categories, series, values: [] };
  const holdsPoints = hasPointX(normalized);
  normalized.values = series.map((_, row) => {
    const cells = table.values[row] ?? [];
    return (holdsPoints ? cells : categories.map((_, i) => cells[i])).map(numberOrText);
  });
  return table.formats ? { ...normalized, formats: table.formats } : normalized;
}

/** Dates that people typed become days like "2026-01-05"; what reads as no date stays as it is. */
export function normalizeGanttTable(table: LooseTable): Table {
  const texts = textTable(table, { corner: "Activity", idPrefix: "S", namePrefix: "Activity" });
  const kinds = ganttColumnKinds(texts);
  const values = texts.values.map((cells) =>
    cells.map((cell, i) =>
      kinds[i] === "text" ? cell : (parseGanttDate(cell, { isEnd: kinds[i] === "end" }) ?? cell),
    ),
  );
  return { ...texts, values };
}

export function normalizeAgendaTable(table: LooseTable): Table {
  return textTable(table, { corner: "Item", idPrefix: "i", namePrefix: "Item" });
}

function textTable(
  table: LooseTable,
  { corner, idPrefix, namePrefix }: { corner: string; idPrefix: string; namePrefix: string },
): Table {
  const categories = table.categories.map(textOf);
  return {
    corner: table.corner ?? corner,
    categories,
    series: table.series.map((each, i) => ({
      id: each.id || `${idPrefix}${i + 1}`,
      name: each.name ?? `${namePrefix} ${i + 1}`,
    })),
    values: table.series.map((_, row) => categories.map((_, i) => textOf(table.values[row]?.[i]))),
    textColumns: categories.map((_, i) => i),
  };
}

function numberOrText(cell: unknown): Cell {
  return typeof cell === "number" && Number.isFinite(cell) ? cell : textOf(cell);
}

/** Nothing is an empty text. */
const textOf = (value: unknown) => String(value ?? "");
