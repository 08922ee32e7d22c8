import { withChange } from "../../base/withChange";
import { mergeAgendaTable } from "../../chartToolbar/commands/agendaItems";
import {
  type Cell,
  type ChartModel,
  type DataRef,
  isTotalMarker,
  type Table,
} from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import { applyTableToChart } from "../../sheetGrid/chartTable/applyTable";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { firstKeys, placesOf, type TableKeys } from "../../sheetGrid/chartTable/tableKeys";

/** A chart with the keys by which the open datasheet identifies the parts of its table. */
export interface KnownChart {
  model: ChartModel;
  known: TableKeys;
}

/** The chart, in sheet order, with a table from the datasheet or, with `dataRef`, from a linked range. */
export function withTable(
  { model, known }: KnownChart,
  table: SheetTable,
  palette: Palette,
  dataRef?: DataRef,
): KnownChart {
  if (model.spec.type === "agenda") {
    const merged = mergeAgendaTable(model, table);
    const spec = { ...merged.spec, data: dataRef ?? merged.spec.data };
    return { model: { table: merged.table, spec }, known: table.keys ?? firstKeys(merged.table) };
  }
  const applied = applyTableToChart(model, table, palette, dataRef, known);
  return { model: { table: applied.table, spec: applied.spec ?? model.spec }, known: applied.known };
}

/**
 * Remembers the chart that the datasheet was filled from. Every table is applied to that chart, not to the result of
 * the last one: when undo or retyping restores a row or column, its settings are restored too.
 */
export class SheetEdits {
  #start: KnownChart | undefined;
  #last: KnownChart | undefined;
  /** Edits made elsewhere since the start, for example on the chart itself: the chart before and after each. */
  #others: { before: KnownChart; after: KnownChart }[] = [];
  /** The table that the sheet gave last. */
  #read: SheetTable | undefined;
  /** The dates that texts in a plan's cells stood for: a day without its year is the same again after an undo. */
  #dates = new Map<string, Cell>();

  begin(model: ChartModel): void {
    this.#read = undefined;
    this.#dates.clear();
    this.#restart({ model, known: firstKeys(model.table) });
  }

  /** The present chart with a table from the sheet. */
  withTable(present: ChartModel, sheet: SheetTable, palette: Palette): KnownChart {
    const start = this.#startFor(present);
    const known = this.#last && this.#read ? withKnownTotals(sheet, this.#read, this.#last) : sheet;
    const isPlan = present.spec.type === "gantt" && sheet.keys !== undefined;
    const table = isPlan ? { ...this.#withKnownDates(known), planBefore: this.#last } : known;
    this.#read = sheet;
    const applied = withTable(start, table, palette);
    if (isPlan) this.#rememberDates(sheet, applied.model.table);
    const specOf = (chart: KnownChart) => withTable(chart, table, palette).model.spec;
    const spec = this.#others.reduce(
      (changed, { before, after }) => withChange(changed, specOf(before), specOf(after)),
      applied.model.spec,
    );
    return { model: { table: applied.model.table, spec }, known: applied.known };
  }

  /** Call it with the chart as the document has stored it. */
  applied(chart: KnownChart): void {
    this.#last = chart;
  }

  #withKnownDates(sheet: SheetTable): SheetTable {
    const dateOf = (text: Cell, row: number, column: number) =>
      this.#dates.get(textKey(sheet, row, column)) ?? text;
    return {
      ...sheet,
      values: sheet.values.map((cells, row) => cells.map((text, column) => dateOf(text, row, column))),
    };
  }

  #rememberDates(sheet: SheetTable, { values }: Table): void {
    for (const [row, cells] of sheet.values.entries()) {
      for (const [column, text] of cells.entries()) {
        const date = values[row]?.[column];
        if (date !== undefined && date !== text) this.#dates.set(textKey(sheet, row, column), date);
      }
    }
  }

  #startFor(present: ChartModel): KnownChart {
    const [start, last] = [this.#start, this.#last];
    if (!start || !last) return this.#restart({ model: present, known: firstKeys(present.table) });
    if (last.model === present) return start;
    const after = { model: present, known: last.known };
    // If the sheet has deleted nothing, the present chart has everything that an undo can need.
    if (hasAllOf(start.known, last.known)) return this.#restart(after);
    this.#others.push({ before: last, after });
    this.#last = after;
    return start;
  }

  #restart(chart: KnownChart): KnownChart {
    this.#start = chart;
    this.#last = chart;
    this.#others = [];
    return chart;
  }
}

/** A text in a cell, which keeps its key when rows and columns move. */
const textKey = ({ keys, values }: SheetTable, row: number, column: number) =>
  `${keys?.series[row]} ${keys?.categories[column]} ${values[row][column]}`;

/** A figure that the chart has taken for a total remains one until it is changed itself. */
function withKnownTotals(sheet: SheetTable, read: SheetTable, { model, known }: KnownChart): SheetTable {
  if (model.spec.type !== "waterfall" || !sheet.keys) return sheet;
  const { categories, series } = sheet.keys;
  const [columns, rows] = [placesOf(known.categories), placesOf(known.series)];
  const values = sheet.values.map((cells, row) =>
    cells.map((cell, column) => {
      const formerly = ({ values }: Table) =>
        values[rows.get(series[row]) ?? -1]?.[columns.get(categories[column]) ?? -1];
      return cell === formerly(read) && isTotalMarker(formerly(model.table)) ? "e" : cell;
    }),
  );
  return { ...sheet, values };
}

function hasAllOf(before: TableKeys, now: TableKeys): boolean {
  const isKept = (old: readonly number[], present: readonly number[]) => {
    const keys = new Set(present);
    return old.every((key) => keys.has(key));
  };
  return (
    isKept(before.categories, now.categories) &&
    isKept(before.series, now.series) &&
    isKept(before.points?.flat() ?? [], now.points?.flat() ?? [])
  );
}
