// Adds one thing to a Gantt chart at a date. The arguments stay as they are.
import { plainCopy } from "../../base/plainCopy";
import {
  type GanttFooterMilestone,
  type GanttSpec,
  pointKey,
  type Table,
} from "../../kernel/model/chartModel";
import { addDays, DAY_MS, toIsoDate } from "../../kernel/values/dates";
import { toInclusiveEnd } from "../../models/gantt/gantt";
import { ganttCalendarRange } from "../../models/gantt/ganttCalendar";
import {
  addGanttBarColumns,
  addGanttColumn,
  emptyBarColumns,
  emptyMilestoneColumn,
  type GanttEdit,
  setTableCell,
  timestampId,
} from "../../models/gantt/ganttEdits";

/** The length of a new bar, shade or bracket: a quarter of the calendar. */
function ganttQuarterSpanDays(gantt: GanttSpec): number {
  // For 1 January to 1 April 2024 this gives 91 / 4 = 22.75, so 23 days. A one-day calendar would
  // round to 0, and the minimum of 1 keeps the new item from having no length.
  const { start, end } = ganttCalendarRange(gantt);
  return Math.max(1, Math.round((end.getTime() - start.getTime()) / DAY_MS / 4));
}

/** Uses the row's first empty pair of columns, or adds a pair. */
export function insertGanttBar(
  table: Table,
  gantt: GanttSpec,
  row: number,
  date: Date,
): GanttEdit & { startColumn: number } {
  const free = emptyBarColumns(table, gantt, row);
  const edit = free ? { table, gantt, ...free } : addGanttBarColumns(table, gantt);
  // When the row had free columns, the edit still holds the caller's own table, so the cells are
  // written into a copy.
  const written = plainCopy(edit.table);
  // The end is converted before it is stored, because the table's end cells follow the chart's
  // inclusive-ends setting.
  const end = toInclusiveEnd(gantt, addDays(date, ganttQuarterSpanDays(gantt)));
  setTableCell(written, row, edit.startColumn, toIsoDate(date));
  setTableCell(written, row, edit.endColumn, toIsoDate(end));
  return { table: written, gantt: edit.gantt, startColumn: edit.startColumn };
}

/**
 * Inserts a plain bar first, since only that edit tells which start column was used, then marks
 * the item at that row and column as a chevron. Other settings already stored under the same key
 * are kept.
 */
export function insertGanttChevron(table: Table, gantt: GanttSpec, row: number, date: Date): GanttEdit {
  const edit = insertGanttBar(table, gantt, row, date);
  const key = pointKey(table.series[row].id, edit.startColumn);
  const { items } = edit.gantt;
  return {
    table: edit.table,
    gantt: { ...edit.gantt, items: { ...items, [key]: { ...items?.[key], form: "chevron" } } },
  };
}

export function insertGanttMilestone(table: Table, gantt: GanttSpec, row: number, date: Date): GanttEdit {
  const free = emptyMilestoneColumn(table, gantt, row);
  const edit = free === undefined ? addGanttColumn(table, gantt, "milestone") : { table, gantt };
  const written = plainCopy(edit.table);
  // Without a free column, the new one comes last, so its index equals the column count of the
  // table before the edit. A table with four columns gets its milestone at index 4.
  setTableCell(written, row, free ?? table.categories.length, toIsoDate(date));
  return { table: written, gantt: edit.gantt };
}

export function addGanttShade(gantt: GanttSpec, date: Date): GanttSpec {
  return { ...gantt, shades: [...(gantt.shades ?? []), newRange("shade", gantt, date)] };
}

export function addGanttBracket(gantt: GanttSpec, date: Date): GanttSpec {
  return { ...gantt, brackets: [...(gantt.brackets ?? []), newRange("bracket", gantt, date)] };
}

export function addGanttRowBracket(table: Table, gantt: GanttSpec, row: number, date: Date): GanttSpec {
  // The bracket names its row by series id, not by position.
  const bracket = { ...newRange("bracket", gantt, date), row: table.series[row].id };
  return { ...gantt, brackets: [...(gantt.brackets ?? []), bracket] };
}

export function addGanttDateLine(gantt: GanttSpec, date: Date): GanttSpec {
  return withFooterLine(gantt, toIsoDate(date), "Date");
}

export function hasTodayLine(gantt: GanttSpec | undefined): boolean {
  return footerMilestones(gantt).some(({ date }) => date === "today");
}

/**
 * Appends without looking for an existing line, so a second call gives a second line. Callers that
 * toggle ask hasTodayLine first.
 */
export function addTodayLine(gantt: GanttSpec): GanttSpec {
  return withFooterLine(gantt, "today", "Today");
}

export function removeTodayLine(gantt: GanttSpec): GanttSpec {
  return { ...gantt, footer: { milestones: footerMilestones(gantt).filter(({ date }) => date !== "today") } };
}

/**
 * The end is not converted for inclusive ends, unlike that of a bar: a 23-day range from 1 March
 * is stored up to 24 March under either setting.
 */
function newRange(prefix: string, gantt: GanttSpec, date: Date) {
  const end = addDays(date, ganttQuarterSpanDays(gantt));
  return { id: timestampId(prefix), from: toIsoDate(date), to: toIsoDate(end) };
}

/**
 * Date lines and the today line are both footer milestones without a marker. Only the date tells
 * them apart: an ISO day or the word "today".
 */
function withFooterLine(gantt: GanttSpec, date: string, text: string): GanttSpec {
  const line: GanttFooterMilestone = {
    id: timestampId("fm"),
    date,
    marker: "none",
    label: { visible: true, text },
  };
  return { ...gantt, footer: { milestones: [...footerMilestones(gantt), line] } };
}

const footerMilestones = (gantt: GanttSpec | undefined) => gantt?.footer?.milestones ?? [];
