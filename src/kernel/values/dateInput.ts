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

/** By the first three letters, 0 for January; −1 for a word that names no month. */
export function monthIndex(word: string): number {
  const start = word.slice(0, 3).toLowerCase();
  return MONTHS_SHORT.findIndex((month) => month.toLowerCase() === start);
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

/**
 * A date as people type it. Numbers stand for day, month, year, never for month first; a month or a quarter
 * alone stands for its first day.
 */
export function parseGanttDate(value: unknown): DateText | null {
  if (value instanceof Date) return Number.isFinite(value.getTime()) ? toIsoDate(value) : null;
  if (typeof value !== "string") return null;
  const text = value.trim();
  if (text.toLowerCase() === "today") return todayIso();
  for (const [shape, read] of DATE_SHAPES) {
    const parts = shape.exec(text);
    if (parts) return read(...(parts.slice(1) as [string, string, string]));
  }
  return null;
}

type PartsReader = (first: string, second: string, third: string) => DateText | null;

/** The first shape that matches decides, even if what it holds is no date. */
const DATE_SHAPES: readonly [RegExp, PartsReader][] = [
  [/^(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})$/, (year, month, day) => isoFromParts(+year, +month - 1, +day)],
  [/^(\d{1,2})[-/.](\d{1,2})[-/.](\d{2,4})$/, (day, month, year) => isoFromParts(+year, +month - 1, +day)],
  [
    /^(\d{1,2})\.?\s+(\p{L}{3,})\.?,?\s*(\d{2,4})?$/u,
    (day, month, year) => isoFromParts(yearOrNow(year), monthIndex(month), +day),
  ],
  [/^(\p{L}{3,})\.?\s+(\d{4})$/u, (month, year) => isoFromParts(+year, monthIndex(month), 1)],
  [
    /^(\p{L}{3,})\.?\s+(\d{1,2})(?:st|nd|rd|th)?,?\s*(\d{2,4})?$/iu,
    (month, day, year) => isoFromParts(yearOrNow(year), monthIndex(month), +day),
  ],
  [/^q([1-4])\s*[-/'’]?\s*(\d{2,4})$/i, (quarter, year) => isoFromParts(+year, 3 * (+quarter - 1), 1)],
  [/^(\d{4})\s*[-/]?\s*q([1-4])$/i, (year, quarter) => isoFromParts(+year, 3 * (+quarter - 1), 1)],
];

function yearOrNow(year: string | undefined): number {
  return year ? +year : new Date().getUTCFullYear();
}
