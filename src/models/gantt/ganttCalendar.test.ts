/*
 * Checks how Gantt dates become positions, texts and header scales. Dates are built at midnight
 * UTC, and the end of a range is the first day after it. The tests go from the calendar's range
 * and its positions to week numbers and texts, and end with the scales chosen for a given width
 * and the cells and labels of each.
 */
import { expect, test } from "vitest";
import type { GanttCalendar, GanttScaleKind } from "../../kernel/model/chartModel";
import { toIsoDate } from "../../kernel/values/dates";
import { dateToX, ganttCalendarRange, ganttSnapUnit, isoWeekNumber, xToDate } from "./ganttCalendar";
import { dateRangeText, formatDuration, formatGanttDate } from "./ganttDates";
import { chooseGanttScales, ganttScaleCells, ganttScaleLabel } from "./ganttScales";

/**
 * The explicit UTC time keeps the results the same in every time zone.
 */
const day = (text: string) => new Date(`${text}T00:00:00Z`);
const range = (start: string, end: string) => ({ start: day(start), end: day(end) });

test("a calendar lasts a week at least", () => {
  // The first range is empty and is stretched to 7 days. The second keeps its 56 days. "today"
  // can't be parsed, so the end falls back to 91 days after the start.
  const lengths = [
    ["2026-01-05", "2026-01-05"],
    ["2026-01-05", "2026-03-02"],
    ["2026-01-05", "today"],
  ].map(([start, end]) => {
    const calendar = ganttCalendarRange({ calendar: { start, end } });
    return (calendar.end.getTime() - calendar.start.getTime()) / 86_400_000;
  });
  expect(lengths).toEqual([7, 56, 91]);
});

test("hidden weekends take no width, and no position lies in one", () => {
  const calendar = range("2026-01-05", "2026-02-02");
  // 5 January 2026 is a Monday. Saturday the 10th lies five workdays on, at 100 + 5 × 10 = 150,
  // where Monday the 12th lies too.
  const timeline = { timelineLeft: 100, pxPerDay: 10, calendar, hideWeekends: true };
  const xOf = (text: string) => dateToX(timeline, day(text));
  expect(["2026-01-05", "2026-01-09", "2026-01-10", "2026-01-12", "2026-01-19"].map(xOf)).toEqual([
    100, 140, 150, 150, 200,
  ]);
  // Steps of 5 px are half a day. They run from 80 to 375, so they also cover positions before the
  // calendar's start at 100 and after its end at 300.
  const weekdays = Array.from({ length: 60 }, (_, i) => xToDate(timeline, 80 + 5 * i).getUTCDay());
  expect(weekdays.filter((weekday) => weekday === 0 || weekday === 6)).toEqual([]);
});

// A week belongs to the year of its Thursday: 1 January 2027 is a Friday and still in week 53,
// while 30 December 2024 is in week 1 of 2025.
test.each([
  ["2026-01-01", 1],
  ["2027-01-01", 53],
  ["2024-12-30", 1],
  ["2026-05-04", 19],
])("%s lies in week %i", (date, week) => {
  expect(isoWeekNumber(day(date))).toBe(week);
});

// Without a pattern the day comes first, and a text that is no date comes back unchanged.
test.each([
  ["2026-01-05", "EEE d MMM", "Mon 5 Jan"],
  ["2026-01-05", "dd.MM.yy", "05.01.26"],
  ["2026-01-05", undefined, "05/01/2026"],
  ["2026-12-24", "MMMM d, yyyy", "December 24, 2026"],
  ["next week", "d MMM", "next week"],
])("%s as %s reads %s", (date, pattern, expected) => {
  expect(formatGanttDate(date, pattern)).toBe(expected);
});

test("lengths are told in the unit that reads best", () => {
  // 59 days still read as 8 whole weeks, and from 60 on the unit is months.
  const after = (days: number) => formatDuration(new Date(0), new Date(days * 86_400_000));
  expect([0, 1, 8, 59, 60].map(after)).toEqual(["0 days", "1 day", "1 wk", "8 wks", "2 mo"]);
  // The end is exclusive, so the text names the 16th, yet the length counts all 12 days from the
  // 5th to the 17th.
  expect(dateRangeText(day("2026-01-05"), day("2026-01-17"))).toBe(
    "05/01/2026 (Mon of Week 2) to 16/01/2026 (Fri of Week 3), 1 week 5 days",
  );
});

const ONE_YEAR = range("2026-01-01", "2027-01-01");
/**
 * Each case holds a name, the expected kinds and the arguments. In the last, the user's choice
 * wins over the automatic one: "week" goes and "day" comes.
 */
const CASES: [string, string[], Parameters<typeof chooseGanttScales>][] = [
  ["three months", ["month", "week"], [range("2026-01-01", "2026-04-01"), 800, 14]],
  ["a year", ["year", "quarter", "month"], [ONE_YEAR, 400, 14]],
  ["a year with little room", ["year", "quarter"], [ONE_YEAR, 200, 14]],
  ["a turn of the year", ["year", "month", "week"], [range("2026-12-01", "2027-02-01"), 800, 14]],
  [
    "a scale switched off and one switched on",
    ["month", "day"],
    [range("2026-01-01", "2026-04-01"), 800, 14, { week: { show: false }, day: { show: true } }],
  ],
];
test.each(CASES)("the header of %s shows %j", (_, kinds, options) => {
  expect(chooseGanttScales(...options).map(({ kind }) => kind)).toEqual(kinds);
});

// Seven thousand years would make over two million day cells, so the list stays empty. The
// switched-on "day" is still among the chosen kinds, and at 800 px even a week is far narrower
// than a pixel, which leaves "month" for snapping.
test("a mistyped year shows no scale but doesn't hang", () => {
  const calendar: GanttCalendar = { start: "2026-01-01", end: "9026-03-01", scales: { day: { show: true } } };
  const long = ganttCalendarRange({ calendar });
  expect(ganttScaleCells("day", long)).toEqual([]);
  expect(chooseGanttScales(long, 800, 14, calendar.scales).map(({ kind }) => kind)).toEqual(["year", "day"]);
  expect(ganttSnapUnit(long, 800)).toBe("month");
});

// The calendar starts on Wednesday the 7th, but its first week is named after Monday the 5th, or
// Sunday the 4th when weeks start on day 0.
test("periods are named by their first day, even where the calendar cuts them", () => {
  const labels = (kind: GanttScaleKind, format: string, weekStartsOn?: number) =>
    ganttScaleCells(kind, range("2026-01-07", "2026-01-27"), weekStartsOn).map((cell) =>
      ganttScaleLabel(kind, format, cell),
    );
  expect(labels("week", "ww")).toEqual(["02", "03", "04", "05"]);
  expect(labels("week", "d MMM", 0)).toEqual(["4 Jan", "11 Jan", "18 Jan", "25 Jan"]);
  expect(labels("week", "d")).toEqual(["5", "12", "19", "26"]);
  expect(labels("quarter", "Qn yy")).toEqual(["Q1 '26"]);
  // The cell itself is cut to the calendar and starts on the 7th, not on 1 January, so its start
  // can't stand for that of the period.
  const [first] = ganttScaleCells("month", range("2026-01-07", "2026-01-27"));
  expect(toIsoDate(first.start)).toBe("2026-01-07");
});
