import type { ChartSpec, GanttCalendar, GanttScaleKind } from "../../kernel/model/chartModel";
import { MONTHS_LONG, MONTHS_SHORT } from "../../kernel/values/dateInput";
import { addDays, startOfWeek } from "../../kernel/values/dates";
import {
  type DateRange,
  earlierDate,
  ganttCalendarRange,
  hidesWeekends,
  isoWeekNumber,
  laterDate,
} from "./ganttCalendar";
import { twoDigits, WEEKDAYS_SHORT } from "./ganttDates";

/** Coarsest first, as they stand in the header. */
export const GANTT_SCALE_KINDS: readonly GanttScaleKind[] = ["year", "quarter", "month", "week", "day"];

export const GANTT_SCALE_NAMES: Readonly<Record<GanttScaleKind, string>> = {
  year: "Year",
  quarter: "Quarter",
  month: "Month",
  week: "Week",
  day: "Day",
};

/** One period on a scale, cut to the calendar. */
export interface GanttScaleCell {
  start: Date;
  end: Date;
  /** The first day of the whole period. */
  date: Date;
  index: number;
}

interface ScaleFormat {
  id: string;
  /** An example of a label in this format. */
  label: string;
  write: (cell: GanttScaleCell) => string;
}

const yearOf = ({ date }: GanttScaleCell) => String(date.getUTCFullYear());
const shortYearOf = (cell: GanttScaleCell) => `'${yearOf(cell).slice(-2)}`;
const quarterOf = ({ date }: GanttScaleCell) => `Q${Math.floor(date.getUTCMonth() / 3) + 1}`;
const monthOf = ({ date }: GanttScaleCell) => MONTHS_SHORT[date.getUTCMonth()];
const longMonthOf = ({ date }: GanttScaleCell) => MONTHS_LONG[date.getUTCMonth()];
const weekOf = ({ date }: GanttScaleCell) => isoWeekNumber(date);
const dayOf = ({ date }: GanttScaleCell) => date.getUTCDate();
const dayAndMonthOf = (cell: GanttScaleCell) => `${dayOf(cell)} ${monthOf(cell)}`;
const weekdayOf = ({ date }: GanttScaleCell) => WEEKDAYS_SHORT[date.getUTCDay()];

/** What the periods of each scale can be called; the first is the usual one. */
export const GANTT_SCALE_FORMATS: Readonly<Record<GanttScaleKind, readonly ScaleFormat[]>> = {
  year: [
    { id: "yyyy", label: "2026", write: yearOf },
    { id: "yy", label: "'26", write: shortYearOf },
  ],
  quarter: [
    { id: "Qn", label: "Q1", write: quarterOf },
    { id: "Qn yy", label: "Q1 '26", write: (cell) => `${quarterOf(cell)} ${shortYearOf(cell)}` },
    { id: "Qn yyyy", label: "Q1 2026", write: (cell) => `${quarterOf(cell)} ${yearOf(cell)}` },
  ],
  month: [
    { id: "MMM", label: "Jan", write: monthOf },
    { id: "MMMM", label: "January", write: longMonthOf },
    { id: "M", label: "J", write: (cell) => longMonthOf(cell)[0] },
    { id: "MM", label: "01", write: ({ date }) => twoDigits(date.getUTCMonth() + 1) },
    { id: "MMM yy", label: "Jan '26", write: (cell) => `${monthOf(cell)} ${shortYearOf(cell)}` },
  ],
  week: [
    { id: "ww", label: "02", write: (cell) => twoDigits(weekOf(cell)) },
    { id: "w", label: "18", write: (cell) => String(weekOf(cell)) },
    { id: "cw", label: "CW 18", write: (cell) => `CW ${weekOf(cell)}` },
    { id: "n", label: "1", write: ({ index }) => String(index + 1) },
    { id: "Wn", label: "W1", write: ({ index }) => `W${index + 1}` },
    { id: "d MMM", label: "5 Jan", write: dayAndMonthOf },
  ],
  day: [
    { id: "d", label: "5", write: (cell) => String(dayOf(cell)) },
    { id: "dd", label: "05", write: (cell) => twoDigits(dayOf(cell)) },
    { id: "EEE", label: "Mon", write: weekdayOf },
    { id: "E", label: "M", write: (cell) => weekdayOf(cell)[0] },
    { id: "d MMM", label: "5 Jan", write: dayAndMonthOf },
  ],
};

/** Shorter formats, tried in turn where labels have too little room. */
const SHORTER_FORMATS: Readonly<Record<string, readonly string[]>> = {
  MMMM: ["MMM", "M"],
  MMM: ["M"],
  "MMM yy": ["MMM", "M"],
  yyyy: ["yy"],
  "Qn yyyy": ["Qn yy", "Qn"],
  "Qn yy": ["Qn"],
  "d MMM": ["d"],
  Wn: ["n"],
  ww: ["w"],
  EEE: ["E"],
  dd: ["d"],
};

export const defaultScaleFormat = (kind: GanttScaleKind) => GANTT_SCALE_FORMATS[kind][0].id;

export function shorterScaleFormats(format: string): readonly string[] {
  return Object.hasOwn(SHORTER_FORMATS, format) ? SHORTER_FORMATS[format] : [];
}

export function ganttScaleLabel(kind: GanttScaleKind, format: string, cell: GanttScaleCell): string {
  const known = GANTT_SCALE_FORMATS[kind].find(({ id }) => id === format);
  if (known) return known.write(cell);
  // A week called "5 Jan" shortens to its day; any other unknown format counts the weeks.
  if (kind === "week") return String(format === "d" ? dayOf(cell) : cell.index + 1);
  return GANTT_SCALE_FORMATS[kind][0].write(cell);
}

/** More periods fit on no screen; a mistyped year must not fill the memory with them. */
const MAX_CELLS = 2000;

/** The periods of a calendar; none where they are too many to show. */
export function ganttScaleCells(kind: GanttScaleKind, range: DateRange, weekStartsOn = 1): GanttScaleCell[] {
  const periodStart = periodStarts(kind, range.start, weekStartsOn);
  const cells: GanttScaleCell[] = [];
  for (let date = periodStart(0); date < range.end; ) {
    const index = cells.length;
    if (index === MAX_CELLS) return [];
    const next = periodStart(index + 1);
    cells.push({ start: laterDate(date, range.start), end: earlierDate(next, range.end), date, index });
    date = next;
  }
  return cells;
}

function periodStarts(kind: GanttScaleKind, first: Date, weekStartsOn: number): (index: number) => Date {
  if (kind === "day") return (index) => addDays(first, index);
  if (kind === "week") {
    const weekStart = startOfWeek(first, weekStartsOn);
    return (index) => addDays(weekStart, 7 * index);
  }
  const months = { month: 1, quarter: 3, year: 12 }[kind];
  const firstMonth = months * Math.floor(first.getUTCMonth() / months);
  return (index) => {
    const date = new Date(0);
    date.setUTCFullYear(first.getUTCFullYear(), firstMonth + index * months, 1);
    return date;
  };
}

interface ChosenScale {
  kind: GanttScaleKind;
  format: string;
}

const LABEL_GAP_PX = 3;

/**
 * The scales to show, coarsest first: the finest whose labels have room and what goes with it, unless the
 * calendar says otherwise. Labels are only roughly measured here.
 */
export function chooseGanttScales(
  range: DateRange,
  widthPx: number,
  fontSize: number,
  scales?: GanttCalendar["scales"],
  hideWeekends = false,
): ChosenScale[] {
  const formatOf = (kind: GanttScaleKind) => scales?.[kind]?.format || defaultScaleFormat(kind);
  const hasRoom = (kind: GanttScaleKind) => {
    const cells = ganttScaleCells(kind, range).filter(
      ({ date }) => !(hideWeekends && kind === "day" && isWeekend(date)),
    );
    const longest = Math.max(...cells.map((cell) => ganttScaleLabel(kind, formatOf(kind), cell).length));
    return cells.length > 0 && widthPx / cells.length >= 0.6 * fontSize * longest + LABEL_GAP_PX;
  };
  const finest = GANTT_SCALE_KINDS.findLast(hasRoom) ?? "year";
  const automatic = new Set([finest, GANTT_SCALE_KINDS[GANTT_SCALE_KINDS.indexOf(finest) - 1]]);
  if (finest === "month" && ganttScaleCells("month", range).length >= 12) {
    automatic.add("quarter").add("year");
  }
  // Calendar weeks don't say in which month their days lie.
  if (finest === "day") automatic.add("month");
  const crossesYears = addDays(range.end, -1).getUTCFullYear() > range.start.getUTCFullYear();
  if (crossesYears && (finest === "week" || finest === "month")) automatic.add("year");
  return GANTT_SCALE_KINDS.filter((kind) => scales?.[kind]?.show ?? automatic.has(kind)).map((kind) => ({
    kind,
    format: formatOf(kind),
  }));
}

const isWeekend = (date: Date) => date.getUTCDay() % 6 === 0;

/** What menus tick: the scales that a chart of usual width shows. */
export function visibleGanttScaleKinds({ gantt, axes }: ChartSpec): Set<GanttScaleKind> {
  if (!gantt) return new Set();
  const fontSize = axes?.x?.labels?.style?.fontSize ?? 14;
  const chosen = chooseGanttScales(
    ganttCalendarRange(gantt),
    800,
    fontSize,
    gantt.calendar?.scales,
    hidesWeekends(gantt),
  );
  return new Set(chosen.map(({ kind }) => kind));
}

/** Whether the user has chosen scales or formats, which "Automatic" would take back. */
export function hasGanttScaleOverrides(scales: GanttCalendar["scales"]): boolean {
  return Object.values(scales ?? {}).some(({ show, format }) => show !== undefined || Boolean(format));
}

/** What is left of the settings when scales are chosen automatically again: their labels. */
export function ganttScaleLabelsOnly(scales: GanttCalendar["scales"]): GanttCalendar["scales"] {
  const labels = Object.entries(scales ?? {}).flatMap(([kind, { label }]) =>
    label ? [[kind, { label }]] : [],
  );
  return labels.length > 0 ? Object.fromEntries(labels) : undefined;
}
