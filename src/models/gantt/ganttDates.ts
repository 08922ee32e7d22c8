import { countNoun } from "../../base/words";
import { isoFromParts, MONTHS_LONG, MONTHS_SHORT } from "../../kernel/values/dateInput";
import { addDays, DAY_MS, parseDateOrToday } from "../../kernel/values/dates";
import { isoWeekNumber } from "./ganttCalendar";

/** Sunday first, as dates count weekdays. */
export const WEEKDAYS_SHORT = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"] as const;

export const DEFAULT_GANTT_DATE_FORMAT = "dd/MM/yyyy";

/** The patterns on offer, each with what it looks like. */
export const GANTT_DATE_FORMATS = [
  { id: DEFAULT_GANTT_DATE_FORMAT, label: "05/01/2026" },
  { id: "d MMM", label: "5 Jan" },
  { id: "d MMM yyyy", label: "5 Jan 2026" },
  { id: "MMM d", label: "Jan 5" },
  { id: "MMM d, yyyy", label: "Jan 5, 2026" },
  { id: "MMM yyyy", label: "Jan 2026" },
  { id: "dd.MM.yy", label: "05.01.26" },
  { id: "dd/MM", label: "05/01" },
  { id: "MM/dd", label: "01/05" },
  { id: "yyyy-MM-dd", label: "2026-01-05" },
  { id: "EEE d MMM", label: "Mon 5 Jan" },
] as const;

/** Writes a day, given as a date or as stored text. A text that isn't a day is returned unchanged. */
export function formatGanttDate(day: Date | string, pattern: string = DEFAULT_GANTT_DATE_FORMAT): string {
  const date = typeof day === "string" ? parseDateOrToday(day) : day;
  if (!date || Number.isNaN(date.getTime())) return typeof day === "string" ? day : "";
  return pattern.replace(/yyyy|yy|MMMM|MMM|MM|M|dd|d|EEE/g, (token) => writeToken(date, token));
}

/**
 * Turns a day and month in figures, "29/03", into "29 Mar", and returns any other text as it is. They are in the order in
 * which the plan prints its dates.
 */
export function withMonthName(text: string, pattern: string = DEFAULT_GANTT_DATE_FORMAT): string {
  const figures = /^\s*(\d{1,2})\/(\d{1,2})\s*$/.exec(text)?.slice(1).map(Number);
  if (!figures) return text;
  const [day, month] = /M.*d/.test(pattern) ? figures.reverse() : figures;
  return isoFromParts(LEAP_YEAR, month - 1, day) ? `${day} ${MONTHS_SHORT[month - 1]}` : text;
}

const LEAP_YEAR = 2000;

/** In days, weeks or months, whichever reads best. */
export function formatDuration(start: Date, end: Date): string {
  const days = Math.round((end.getTime() - start.getTime()) / DAY_MS);
  if (days < 7) return countNoun(days, "day");
  return days < 60 ? countNoun(Math.round(days / 7), "wk") : `${Math.round(days / MONTH_DAYS)} mo`;
}

const MONTH_DAYS = 365.25 / 12;

/** "05/01/2026 (Mon of Week 2)". */
export function dateWithWeekText(date: Date, pattern?: string): string {
  return `${formatGanttDate(date, pattern)} (${formatGanttDate(date, "EEE")} of Week ${isoWeekNumber(date)})`;
}

/** First and last day with their weeks, and how long that is; `end` is the day after. */
export function dateRangeText(start: Date, end: Date, pattern?: string): string {
  const days = Math.max(1, Math.round((end.getTime() - start.getTime()) / DAY_MS));
  const weeks = Math.floor(days / 7);
  const length = [
    ...(weeks ? [countNoun(weeks, "week")] : []),
    ...(days % 7 ? [countNoun(days % 7, "day")] : []),
  ];
  const last = addDays(start, days - 1);
  return `${dateWithWeekText(start, pattern)} to ${dateWithWeekText(last, pattern)}, ${length.join(" ")}`;
}

export const twoDigits = (value: number) => String(value).padStart(2, "0");

function writeToken(date: Date, token: string): string {
  const year = String(date.getUTCFullYear());
  const month = date.getUTCMonth();
  const day = date.getUTCDate();
  switch (token) {
    case "yyyy":
      return year;
    case "yy":
      return year.slice(-2);
    case "MMMM":
      return MONTHS_LONG[month];
    case "MMM":
      return MONTHS_SHORT[month];
    case "MM":
      return twoDigits(month + 1);
    case "M":
      return String(month + 1);
    case "dd":
      return twoDigits(day);
    case "d":
      return String(day);
    default:
      return WEEKDAYS_SHORT[date.getUTCDay()];
  }
}
