import { expect, test } from "vitest";
import { parseGanttDate } from "./dateInput";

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
])("%s is read as %s", (text, day) => {
  expect(parseGanttDate(text)).toBe(day);
});
