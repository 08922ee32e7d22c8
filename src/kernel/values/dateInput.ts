import { maxBy } from "../../base/lists";
import type { DateText } from "../model/chartModel";
import { todayIso, toIsoDate } from "./dates";

export const MONTHS_SHORT = [
  "Jan",
  "Feb",
  "Mar",
  "Apr",
  "May",
  "Jun",
  "Jul",
  "Aug",
  "Sep",
  "Oct",
  "Nov",
  "Dec",
] as const;
export const MONTHS_LONG = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
] as const;

/** Months that begin otherwise in German. */
const OTHER_MONTH_STARTS: Readonly<Record<string, number>> = { mär: 2, mrz: 2, mai: 4, okt: 9, dez: 11 };

/** By the first three letters, 0 for January; −1 for a word that names no month. */
function monthIndex(word: string): number {
  const start = word.slice(0, 3).toLowerCase();
  return OTHER_MONTH_STARTS[start] ?? MONTHS_SHORT.findIndex((month) => month.toLowerCase() === start);
}

/** A year of two digits lies in this century. Nothing for a day that doesn't exist. */
export function isoFromParts(year: number, month: number, day: number): DateText | null {
  const fullYear = year < 100 ? year + 2000 : year;
  const date = new Date(0);
  date.setUTCFullYear(fullYear, month, day);
  const isReal =
    date.getUTCFullYear() === fullYear && date.getUTCMonth() === month && date.getUTCDate() === day;
  return isReal ? toIsoDate(date) : null;
}

export interface DateReading {
  /** The date ends something: a month or a quarter stands for its last day, not for its first. */
  isEnd?: boolean;
  /** A day without a year is the one nearest to this; otherwise it lies in this year. */
  near?: Date;
}

/** A date as people type it. Numbers stand for day, month, year, never for month first. */
export function parseGanttDate(value: unknown, reading: DateReading = {}): DateText | null {
  if (value instanceof Date) return Number.isFinite(value.getTime()) ? toIsoDate(value) : null;
  if (typeof value !== "string") return null;
  const text = value.trim().replace(WEEKDAY, "");
  if (text.toLowerCase() === "today") return todayIso();
  for (const [shape, read] of DATE_SHAPES) {
    const parts = shape.exec(text);
    if (parts) return read(reading, ...(parts.slice(1) as [string, string, string]));
  }
  return null;
}

/** In English or German, as project tools write it before a date. */
const WEEKDAY =
  /^(?:(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*|mo|di|mi|do|fr|sa|so|mittwoch|(?:diens|donners|frei|sams|sonn)tag)\.?,?\s+/i;

type PartsReader = (reading: DateReading, first: string, second: string, third: string) => DateText | null;

/** The first shape that matches decides, even if what it holds is no date. */
const DATE_SHAPES: readonly [RegExp, PartsReader][] = [
  [/^(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})$/, (_, year, month, day) => isoFromParts(+year, +month - 1, +day)],
  [/^(\d{1,2})[-/.](\d{1,2})[-/.](\d{2,4})$/, (_, day, month, year) => isoFromParts(+year, +month - 1, +day)],
  [/^(\d{1,2})\.(\d{1,2})\.$/, (reading, day, month) => dayOf(reading, undefined, +month - 1, +day)],
  [
    /^(\d{1,2})(?:\.?\s+|-)(\p{L}{3,})\.?,?[\s-]*(\d{2,4})?$/u,
    (reading, day, month, year) => dayOf(reading, year, monthIndex(month), +day),
  ],
  [/^(\p{L}{3,})\.?\s+(\d{4})$/u, (reading, month, year) => monthsFrom(reading, +year, monthIndex(month), 1)],
  [
    /^(\p{L}{3,})\.?\s+(\d{1,2})(?:st|nd|rd|th)?,?\s*(\d{2,4})?$/iu,
    (reading, month, day, year) => dayOf(reading, year, monthIndex(month), +day),
  ],
  [
    /^q([1-4])\s*[-/'’]?\s*(\d{2,4})$/i,
    (reading, quarter, year) => monthsFrom(reading, +year, 3 * (+quarter - 1), 3),
  ],
  [
    /^(\d{4})\s*[-/]?\s*q([1-4])$/i,
    (reading, year, quarter) => monthsFrom(reading, +year, 3 * (+quarter - 1), 3),
  ],
];

function dayOf({ near }: DateReading, year: string | undefined, month: number, day: number): DateText | null {
  if (year) return isoFromParts(+year, month, day);
  const thisYear = (near ?? new Date()).getUTCFullYear();
  if (!near) return isoFromParts(thisYear, month, day);
  const days = [thisYear - 1, thisYear, thisYear + 1].flatMap((each) => isoFromParts(each, month, day) ?? []);
  return maxBy(days, (iso) => -Math.abs(Date.parse(iso) - near.getTime())) ?? null;
}

/** The first day of a period of months, or its last. */
function monthsFrom({ isEnd }: DateReading, year: number, month: number, count: number): DateText | null {
  const first = isoFromParts(year, month, 1);
  if (!first || !isEnd) return first;
  const day = new Date(first);
  day.setUTCMonth(month + count, 0);
  return toIsoDate(day);
}
