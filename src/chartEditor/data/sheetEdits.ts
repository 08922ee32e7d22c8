import { withChange } from "../../base/withChange";
import { mergeAgendaTable } from "../../chartToolbar/commands/agendaItems";
import {
  type ChartModel,
  type DataRef,
  isTotalMarker,
  type PointKey,
  type PointSpec,
  pointKey,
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

  begin(model: ChartModel): void {
    this.#read = undefined;
    this.#restart({ model, known: firstKeys(model.table) });
  }

  /** The present chart with a table from the sheet. */
  withTable(present: ChartModel, sheet: SheetTable, palette: Palette): KnownChart {
    const start = this.#startFor(present);
    const table = this.#last && this.#read ? withKnownTotals(sheet, this.#read, this.#last) : sheet;
    this.#read = sheet;
    const { model, known } = withTable(start, table, palette);
    const specOf = (chart: KnownChart) => withTable(chart, table, palette).model.spec;
    const spec = this.#others.reduce(
      (changed, { before, after }) => withChange(changed, specOf(before), specOf(after)),
      model.spec,
    );
    return { model: { table: model.table, spec }, known };
  }

  /** Call it with the chart as the document has stored it. */
  applied(chart: KnownChart): void {
    this.#last = chart;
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

/** A figure that the chart has taken for a total remains one until it is changed itself, or opens the next bridge. */
function withKnownTotals(sheet: SheetTable, read: SheetTable, { model, known }: KnownChart): SheetTable {
  if (model.spec.type !== "waterfall" || !sheet.keys) return sheet;
  const { categories, series } = sheet.keys;
  const [columns, rows] = [placesOf(known.categories), placesOf(known.series)];
  const { points = {} } = model.spec;
  const reported: [PointKey, Pick<PointSpec, "reported">][] = [];
  const values = sheet.values.map((cells, row) =>
    cells.map((cell, column) => {
      const [oldRow, oldColumn] = [rows.get(series[row]) ?? -1, columns.get(categories[column]) ?? -1];
      const formerly = ({ values }: Table) => values[oldRow]?.[oldColumn];
      if (column === 0 || cell !== formerly(read) || !isTotalMarker(formerly(model.table))) return cell;
      const former = points[pointKey(model.table.series[oldRow].id, oldColumn)];
      reported.push([pointKey(sheet.series[row].id, column), { reported: former?.reported }]);
      return "e";
    }),
  );
  return { ...sheet, values, reported };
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
