import {
  type GanttCalendar,
  type GanttColumnKind,
  type GanttSpec,
  type PointKey,
  pointKey,
  type Table,
} from "../model/chartModel";
import { addDays, parseDateOrToday, parseIsoDate, startOfWeek, toIsoDate } from "./dates";

/** A bar or a milestone, as the cells of its row say. */
export interface GanttItem {
  kind: "bar" | "milestone";
  key: PointKey;
  seriesId: string;
  seriesIndex: number;
  /** The column of the start or of the milestone. */
  categoryIndex: number;
  endCategoryIndex?: number;
  start: Date;
  /** The first day after a bar; the day itself of a milestone. */
  end: Date;
}

/** What each column holds. A stored kind outlives a new header. */
export function ganttColumnKinds(table: Table, gantt?: Pick<GanttSpec, "columns">): GanttColumnKind[] {
  return table.categories.map((header, index) => {
    const stored = gantt?.columns?.[index]?.kind;
    return stored && COLUMN_KINDS.includes(stored) ? stored : inferColumnKind(header);
  });
}

export function inferColumnKind(header: string): GanttColumnKind {
  const text = String(header).trim();
  if (/^(?:start|from|begin|anfang|von\b)/i.test(text)) return "start";
  if (/^(?:end|finish|until|fertig ?stellen|(?:to|bis)\b)/i.test(text)) return "end";
  return /milestone|deadline|due|meilenstein/i.test(text) ? "milestone" : "text";
}

/** The end column that closes the bars of a start column, if any does. */
export function pairedEndColumn(kinds: readonly GanttColumnKind[], startColumn: number): number | undefined {
  const next = kinds.findIndex((kind, i) => i > startColumn && (kind === "start" || kind === "end"));
  return kinds[next] === "end" ? next : undefined;
}

export function ganttItems(table: Table, gantt?: GanttSpec): GanttItem[] {
  return table.series.flatMap((_, row) => ganttRowItems(table, gantt, row));
}

/** In column order. */
export function ganttRowItems(table: Table, gantt: GanttSpec | undefined, row: number): GanttItem[] {
  const series = table.series[row];
  if (!series) return [];
  const kinds = ganttColumnKinds(table, gantt);
  return kinds.flatMap((kind, column): GanttItem[] => {
    const date = ganttCellDate(table, row, column);
    if (!date) return [];
    const item = {
      key: pointKey(series.id, column),
      seriesId: series.id,
      seriesIndex: row,
      categoryIndex: column,
    };
    if (kind === "milestone") return [{ ...item, kind, start: date, end: date }];
    const endColumn = kind === "start" ? pairedEndColumn(kinds, column) : undefined;
    const other = endColumn === undefined ? null : ganttCellDate(table, row, endColumn);
    if (!other) return [];
    const [start, last] = date <= other ? [date, other] : [other, date];
    const end = hasInclusiveEnds(gantt) || last <= start ? addDays(last, 1) : last;
    return [{ ...item, kind: "bar", endCategoryIndex: endColumn, start, end }];
  });
}

/** Cells hold days as texts; "today" means nothing there. */
export function ganttCellDate(table: Table, row: number, column: number): Date | null {
  return parseIsoDate(table.values[row]?.[column]);
}

export function hasInclusiveEnds(gantt: GanttSpec | undefined): boolean {
  return gantt?.inclusiveEnds === true;
}

/** From the first day of this month to three months later. */
export function defaultGanttCalendar(): GanttCalendar {
  const now = new Date();
  const monthStart = (offset: number) =>
    toIsoDate(new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + offset, 1)));
  return { start: monthStart(0), end: monthStart(3) };
}

/** The calendar around every date of the chart, with a week of room on both sides. */
export function fitGanttCalendar(table: Table, gantt: GanttSpec): GanttCalendar {
  const ranges = [...(gantt.shades ?? []), ...(gantt.brackets ?? [])];
  const dates = [
    ...ganttItems(table, gantt).flatMap(({ start, end }) => [start, end]),
    ...(gantt.footer?.milestones ?? []).map(({ date }) => parseDateOrToday(date)),
    ...ranges.flatMap(({ from, to }) => [parseIsoDate(from), parseIsoDate(to)]),
  ].filter((date) => date !== null);
  if (dates.length === 0) return { ...gantt.calendar, ...defaultGanttCalendar() };
  const times = dates.map((date) => date.getTime()).sort((a, b) => a - b);
  const first = new Date(times[0]);
  const last = new Date(times[times.length - 1]);
  return {
    ...gantt.calendar,
    start: toIsoDate(addDays(startOfWeek(first), -7)),
    end: toIsoDate(addDays(firstMondayFrom(last), 7)),
  };
}

/**
 * Makes the calendar longer for activities that an edit has moved out of it. A side that cut activities off before is the
 * user's choice. A calendar that all activities have left follows them. Returns the same settings if nothing has to
 * change.
 */
export function withRoomForMoved(table: Table, gantt: GanttSpec, before: Plan): GanttSpec {
  const { calendar } = gantt;
  const isShown = ({ start, end }: GanttItem) =>
    !calendar || (toIsoDate(start) < calendar.end && toIsoDate(end) >= calendar.start);
  const items = ganttItems(table, gantt);
  if (items.length > 0 && !items.some(isShown) && ganttItems(before.table, before.gantt).some(isShown))
    return { ...gantt, calendar: fitGanttCalendar(table, gantt) };
  const cut = cutSides(before.table, { ...before.gantt, calendar });
  const now = cutSides(table, gantt);
  if ((cut.start || !now.start) && (cut.end || !now.end)) return gantt;
  return { ...gantt, calendar: widenedGanttCalendar(table, gantt, cut) };
}

interface Plan {
  table: Table;
  gantt?: GanttSpec;
}

/** Whether activities reach beyond the start of the calendar, and beyond its end. */
interface CutSides {
  start: boolean;
  end: boolean;
}

export function cutSides(table: Table, gantt: GanttSpec): CutSides {
  const { calendar } = gantt;
  const items = ganttItems(table, gantt);
  return {
    start: items.some(({ start }) => !calendar || toIsoDate(start) < calendar.start),
    end: items.some(({ end }) => !calendar || toIsoDate(end) > calendar.end),
  };
}

/** The present calendar, made longer where dates lie outside of it, except at the sides that are `cut` on purpose. */
export function widenedGanttCalendar(table: Table, gantt: GanttSpec, cut: CutSides): GanttCalendar {
  const fitted = fitGanttCalendar(table, gantt);
  const { start, end } = gantt.calendar ?? fitted;
  return {
    ...fitted,
    start: cut.start || start < fitted.start ? start : fitted.start,
    end: cut.end || end > fitted.end ? end : fitted.end,
  };
}

/** The date itself when it is a Monday. */
export function firstMondayFrom(date: Date): Date {
  return startOfWeek(addDays(date, 6));
}

const COLUMN_KINDS: readonly GanttColumnKind[] = ["start", "end", "milestone", "text"];
