import type { ChartModel, GanttSpec, Table } from "../../kernel/model/chartModel";
import { toIsoDate } from "../../kernel/values/dates";
import { type GanttItem, ganttRowItems } from "../../kernel/values/ganttItems";
import { toInclusiveEnd } from "../../models/gantt/gantt";
import {
  addGanttBarColumns,
  addGanttColumn,
  emptyBarColumns,
  emptyMilestoneColumn,
  type GanttEdit,
} from "../../models/gantt/ganttEdits";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { keysOf, matchSeries } from "./matches";

/**
 * The stored plan with the activities of the built one. Agents only see the first bar and the first milestone of each
 * row; these get new dates if the agent has changed them. Further bars and columns stay.
 */
export function withNewPlan({ table, spec }: ChartModel, built: ChartModel): SheetTable {
  const { rows, series } = matchSeries(table, built.table.series, "Activity");
  const values = rows.map((from = -1) => table.categories.map((_, i) => table.values[from]?.[i] ?? ""));
  let plan: GanttEdit = { table: { ...table, series, values }, gantt: spec.gantt ?? {} };
  for (const row of series.keys()) {
    plan = withBar(plan, row, firstItem(built.table, built.spec.gantt, row, "bar"));
    plan = withMilestone(plan, row, firstItem(built.table, built.spec.gantt, row, "milestone"));
  }
  const keys = { categories: [...plan.table.categories.keys()], series: keysOf(rows, table.series.length) };
  return { ...plan.table, keys };
}

function firstItem(table: Table, gantt: GanttSpec | undefined, row: number, kind: GanttItem["kind"]) {
  return ganttRowItems(table, gantt, row).find((item) => item.kind === kind);
}

function withBar(plan: GanttEdit, row: number, sent: GanttItem | undefined): GanttEdit {
  const { table, gantt } = plan;
  const stored = firstItem(table, gantt, row, "bar");
  if (isSameItem(stored, sent)) return plan;
  const present = stored
    ? { startColumn: stored.categoryIndex, endColumn: stored.endCategoryIndex }
    : emptyBarColumns(table, gantt, row);
  const {
    startColumn,
    endColumn = startColumn,
    ...wider
  } = present ? { ...plan, ...present } : addGanttBarColumns(table, gantt);
  return withCells(wider, row, [
    [startColumn, sent && toIsoDate(sent.start)],
    [endColumn, sent && toIsoDate(toInclusiveEnd(gantt, sent.end))],
  ]);
}

function withMilestone(plan: GanttEdit, row: number, sent: GanttItem | undefined): GanttEdit {
  const { table, gantt } = plan;
  const stored = firstItem(table, gantt, row, "milestone");
  if (isSameItem(stored, sent)) return plan;
  const column = stored?.categoryIndex ?? emptyMilestoneColumn(table, gantt, row);
  const wider = column === undefined ? addGanttColumn(table, gantt, "milestone") : plan;
  return withCells(wider, row, [[column ?? table.categories.length, sent && toIsoDate(sent.start)]]);
}

function isSameItem(a: GanttItem | undefined, b: GanttItem | undefined): boolean {
  return a?.start.getTime() === b?.start.getTime() && a?.end.getTime() === b?.end.getTime();
}

function withCells(
  { table, gantt }: GanttEdit,
  row: number,
  cells: readonly (readonly [column: number, date: string | undefined])[],
): GanttEdit {
  const changed = new Map(cells);
  const values = table.values.map((old, r) =>
    r === row ? old.map((cell, column) => (changed.has(column) ? (changed.get(column) ?? "") : cell)) : old,
  );
  return { table: { ...table, values }, gantt };
}
