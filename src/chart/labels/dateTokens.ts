import type { DateTokenTexts } from "./labelText";

const DAY_MS = 86_400_000;

export interface DateTokenOptions {
  start?: Date;
  /** The first day after the item. */
  end?: Date;
  /** Texts name the item's last day instead of `end`; the duration is the same. */
  inclusiveEnd?: boolean;
  writeDate: (day: Date) => string;
  writeDuration: (start: Date, end: Date) => string;
}

/** The texts of a label's date tokens for one item of a calendar. */
export function dateTokenTexts(options: DateTokenOptions): DateTokenTexts {
  const { start, end, inclusiveEnd, writeDate, writeDuration } = options;
  const texts: DateTokenTexts = {};
  if (start) texts.start = writeDate(start);
  if (end) texts.end = writeDate(inclusiveEnd ? new Date(end.getTime() - DAY_MS) : end);
  if (start && end) {
    texts.range = `${texts.start}–${texts.end}`;
    texts.duration = writeDuration(start, end);
  }
  return texts;
}
