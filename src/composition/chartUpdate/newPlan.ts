import type { ChartModel } from "../../kernel/model/chartModel";
import { toIsoDate } from "../../kernel/values/dates";
import { ganttRowItems } from "../../kernel/values/ganttItems";
import { toInclusiveEnd } from "../../models/gantt/gantt";
import {
  addGanttBarColumns,
  addGanttColumn,
  emptyBarColumns,
  emptyMilestoneColumn,
  type GanttEdit,
  timestampId,
} from "../../models/gantt/ganttEdits";
import { keysOf } from "../../sheetGrid/chartTable/knownLines";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";

/**
 * The stored plan with the activities of the built one. Agents only see the first bar and the first milestone of each
 * row; these get new dates if the agent has changed them. Further bars and columns stay.
 */
export function withNewPlan({ table, spec }: ChartModel, built: ChartModel): SheetTable {
  const names = table.series.map(({ name }, row) => (name.trim() ? name : `Activity ${row + 1}`));
  const told = built.table.series.map(({ name }) => name);
  const keys = keysOf(names, told);
  const series = told.map((name, row) => {
    const stored = table.series[keys[row]] ?? { id: timestampId("r") };
    return name === names[keys[row]] ? table.series[keys[row]] : { ...stored, name };
  });
  const values = keys.map((from) => table.categories.map((_, i) => table.values[from]?.[i] ?? ""));
  let plan: GanttEdit = { table: { ...table, series, values }, gantt: spec.gantt ?? {} };
  for (const row of series.keys()) {
    for (const kind of ["bar", "milestone"] as const) {
      const [stored, sent] = [plan, { table: built.table, gantt: built.spec.gantt }].map((each) =>
        ganttRowItems(each.table, each.gantt, row).find((item) => item.kind === kind),
      );
      const isSame = String([stored?.start, stored?.end]) === String([sent?.start, sent?.end]);
      if (isSame) continue;
      let columns = stored && [stored.categoryIndex, stored.endCategoryIndex ?? []].flat();
      if (!columns) [plan, columns] = withRoom(plan, row, kind);
      const dates = sent && [toIsoDate(sent.start), toIsoDate(toInclusiveEnd(plan.gantt, sent.end))];
      const cells = [...plan.table.values[row]];
      for (const [i, column] of columns.entries()) cells[column] = dates?.[i] ?? "";
      plan = { ...plan, table: { ...plan.table, values: plan.table.values.with(row, cells) } };
    }
  }
  return { ...plan.table, keys: { categories: [...plan.table.categories.keys()], series: keys } };
}

/** The plan with empty columns for another item in a row, and where these are. */
function withRoom(plan: GanttEdit, row: number, kind: "bar" | "milestone"): [GanttEdit, number[]] {
  const { table, gantt } = plan;
  if (kind === "milestone") {
    const column = emptyMilestoneColumn(table, gantt, row);
    if (column !== undefined) return [plan, [column]];
    return [addGanttColumn(table, gantt, kind), [table.categories.length]];
  }
  const room = emptyBarColumns(table, gantt, row);
  if (room) return [plan, [room.startColumn, room.endColumn]];
  const { startColumn, endColumn, ...wider } = addGanttBarColumns(table, gantt);
  return [wider, [startColumn, endColumn]];
}
