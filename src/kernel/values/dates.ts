import type { DateText } from "../model/chartModel";

/** Days are stored as texts, "2026-01-05", and computed with as dates at 00:00 UTC. */
export const DAY_MS = 86_400_000;

/** Reads exactly "yyyy-MM-dd"; nothing for a day that the calendar doesn't have. */
export function parseIsoDate(text: unknown): Date | null {
  const day = typeof text === "string" ? text.trim() : "";
  if (!/^\d{4}-\d{2}-\d{2}$/.test(day)) return null;
  const date = new Date(`${day}T00:00:00Z`);
  return Number.isFinite(date.getTime()) && toIsoDate(date) === day ? date : null;
}

/** The day in UTC. */
export function toIsoDate(date: Date): DateText {
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  const year = String(date.getUTCFullYear()).padStart(4, "0");
  return `${year}-${twoDigits(date.getUTCMonth() + 1)}-${twoDigits(date.getUTCDate())}`;
}

export function addDays(date: Date, days: number): Date {
  return new Date(date.getTime() + days * DAY_MS);
}

/** 0 is Sunday; weeks start on Monday unless told otherwise. */
export function startOfWeek(date: Date, weekStartsOn = 1): Date {
  return addDays(date, -((date.getUTCDay() - weekStartsOn + 7) % 7));
}

/** The user's own day, not that of UTC. */
export function todayIso(): DateText {
  const now = new Date();
  return toIsoDate(new Date(Date.UTC(now.getFullYear(), now.getMonth(), now.getDate())));
}

export function parseDateOrToday(text: unknown): Date | null {
  return parseIsoDate(text === "today" ? todayIso() : text);
}
