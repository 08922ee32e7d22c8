import type { GanttCalendar, GanttSpec } from "../../kernel/model/chartModel";
import { addDays, DAY_MS, parseIsoDate, startOfWeek } from "../../kernel/values/dates";
import { defaultGanttCalendar } from "../../kernel/values/ganttItems";

export interface DateRange {
  start: Date;
  /** The first day after the range. */
  end: Date;
}

/** What places days along a timeline. */
export interface Timeline {
  /** Where the calendar starts, in px. */
  timelineLeft: number;
  pxPerDay: number;
  calendar: DateRange;
  /** Saturdays and Sundays take no width. */
  hideWeekends: boolean;
}

/** What dates snap to: the finest step that a pointer can hit. */
export type GanttSnapUnit = "day" | "week" | "month";

/** The shortest timeline. */
export const MIN_CALENDAR_DAYS = 7;
const USUAL_CALENDAR_DAYS = 91;
const MIN_SNAP_DAY_PX = 6;
const MIN_SNAP_WEEK_PX = 12;
/** 1970-01-05, the first Monday of the time scale. */
const FIRST_MONDAY = 4;

/** The days that a Gantt chart shows, a week at least. */
export function ganttCalendarRange(gantt: GanttSpec | undefined): DateRange {
  const calendar: Partial<GanttCalendar> = gantt?.calendar ?? {};
  const start = parseIsoDate(calendar.start) ?? new Date(defaultGanttCalendar().start);
  const end = parseIsoDate(calendar.end) ?? addDays(start, USUAL_CALENDAR_DAYS);
  return { start, end: laterDate(end, addDays(start, MIN_CALENDAR_DAYS)) };
}

export function hidesWeekends(gantt: GanttSpec | undefined): boolean {
  return gantt?.calendar?.weekends === "hidden";
}

export function dateToX(timeline: Timeline, date: Date): number {
  const { timelineLeft, pxPerDay, calendar, hideWeekends } = timeline;
  return timelineLeft + daysBetween(calendar.start, date, hideWeekends) * pxPerDay;
}

/** The moment at a position, not rounded to a day. */
export function xToDate(timeline: Timeline, x: number): Date {
  const { timelineLeft, pxPerDay, calendar, hideWeekends } = timeline;
  const days = (x - timelineLeft) / pxPerDay;
  if (!hideWeekends) return addDays(calendar.start, days);
  return new Date(workdayIndexToTime(workdayIndex(calendar.start.getTime()) + days));
}

/** How many days the timeline gives width to. */
export function calendarDayCount({ start, end }: DateRange, hideWeekends: boolean): number {
  return Math.max(1, daysBetween(start, end, hideWeekends));
}

export function ganttSnapUnit(range: DateRange, widthPx: number, hideWeekends = false): GanttSnapUnit {
  const days = daysBetween(range.start, range.end, hideWeekends);
  const pxPerDay = days > 0 ? widthPx / days : 0;
  if (pxPerDay >= MIN_SNAP_DAY_PX) return "day";
  return 7 * pxPerDay >= MIN_SNAP_WEEK_PX ? "week" : "month";
}

/** The first day of the day, week or month that holds the date. */
export function snapDateToUnit(date: Date, unit: GanttSnapUnit, weekStartsOn = 1): Date {
  const day = new Date(Math.floor(date.getTime() / DAY_MS) * DAY_MS);
  if (unit === "day") return day;
  return unit === "week" ? startOfWeek(day, weekStartsOn) : addDays(day, 1 - day.getUTCDate());
}

/** Weeks are counted from the one that holds 4 January. */
export function isoWeekNumber(date: Date): number {
  const thursday = thursdayOfWeek(date);
  const january4 = new Date(thursday);
  january4.setUTCMonth(0, 4);
  return 1 + Math.round((thursday.getTime() - thursdayOfWeek(january4).getTime()) / (7 * DAY_MS));
}

/** Counts Mondays to Fridays; all of a weekend lies at the Monday after it. */
function workdayIndex(time: number): number {
  const days = time / DAY_MS;
  const day = Math.floor(days);
  const week = Math.floor((day - FIRST_MONDAY) / 7);
  const weekday = day - FIRST_MONDAY - 7 * week;
  return 5 * week + (weekday < 5 ? weekday + days - day : 5);
}

function workdayIndexToTime(index: number): number {
  const week = Math.floor(index / 5);
  return (7 * week + FIRST_MONDAY + index - 5 * week) * DAY_MS;
}

export const earlierDate = (a: Date, b: Date) => new Date(Math.min(a.getTime(), b.getTime()));

export const laterDate = (a: Date, b: Date) => new Date(Math.max(a.getTime(), b.getTime()));

function daysBetween(start: Date, end: Date, hideWeekends: boolean): number {
  if (hideWeekends) return workdayIndex(end.getTime()) - workdayIndex(start.getTime());
  return (end.getTime() - start.getTime()) / DAY_MS;
}

const thursdayOfWeek = (date: Date) => addDays(startOfWeek(date), 3);
