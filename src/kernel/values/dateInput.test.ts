/*
 * Checks how typed dates are read: day before month, English and German month names, quarters, and
 * null for days that don't exist.
 */
import { expect, test } from "vitest";
import { parseGanttDate } from "./dateInput";

/**
 * In UTC, like the year the parser falls back to.
 */
const thisYear = new Date().getUTCFullYear();

test.each([
  ["2026/1/5", "2026-01-05"],
  ["05/01/26", "2026-01-05"],
  ["31/04/2026", null],
  ["29.02.2028", "2028-02-29"],
  ["29.02.2027", null],
  ["5. January, 26", "2026-01-05"],
  ["Jan 5th, 2026", "2026-01-05"],
  ["September 2027", "2027-09-01"],
  ["Jan 20 26", "2026-01-20"],
  ["Janvier 5", `${thisYear}-01-05`],
  ["Foo 5", null],
  ["Q4 25", "2025-10-01"],
  ["2026Q2", "2026-04-01"],
  ["Q5 26", null],
  ["next week", null],
  ["11-Jan-27", "2027-01-11"],
  ["24. Mai 2027", "2027-05-24"],
  ["Mon 1 Mar 2027", "2027-03-01"],
  ["Mo 04.01.27", "2027-01-04"],
  ["Donnerstag, 6. Mai 2027", "2027-05-06"],
  ["08.03.", `${thisYear}-03-08`],
])("%s is read as %s", (text, day) => {
  expect(parseGanttDate(text)).toBe(day);
});

// Only a month or quarter moves to its last day; a full date stays.
test.each([
  ["May 2027", "2027-05-31"],
  ["Q1 28", "2028-03-31"],
  ["2027 Q4", "2027-12-31"],
  ["5 May 2027", "2027-05-05"],
])("an end in %s is %s", (text, day) => {
  expect(parseGanttDate(text, { isEnd: true })).toBe(day);
});

test("a day without a year is the nearest one", () => {
  // 12 April 2027 is 113 days away, 12 April 2026 is 252; 5 November 2026 is only 45 days back.
  const near = new Date("2026-12-20");
  expect(["12 April", "Nov 5", "08.03."].map((text) => parseGanttDate(text, { near }))).toEqual([
    "2027-04-12",
    "2026-11-05",
    "2027-03-08",
  ]);
});
