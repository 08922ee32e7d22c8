import { mergeAgendaTable } from "../../chartToolbar/commands/agendaItems";
import type { ChartModel, DataRef } from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import { applyTableToChart } from "../../sheetGrid/chartTable/applyTable";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { firstKeys, type TableKeys } from "../../sheetGrid/chartTable/tableKeys";

/** A chart, and how the open datasheet knows the parts of its table. */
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
 * Remembers the chart that the datasheet was filled from. Each table goes to that chart and not to what the last one
 * has made of it: so whatever hung on a row or column is there again when undo or retyping brings that back.
 */
export class SheetEdits {
  #base: KnownChart | undefined;
  #last: KnownChart | undefined;

  begin(model: ChartModel): void {
    this.#base = { model, known: firstKeys(model.table) };
    this.#last = this.#base;
  }

  /** What the next table is applied to. An edit that was made elsewhere since the last one is a new start. */
  baseFor(present: ChartModel): KnownChart {
    const known = this.#last?.known ?? firstKeys(present.table);
    if (!this.#base || this.#last?.model !== present) this.#base = { model: present, known };
    return this.#base;
  }

  /** Call it with the chart as the document has stored it. */
  applied(chart: KnownChart): void {
    this.#last = chart;
  }
}
