/*
 * Pins down which number pattern `numberPatternFor` picks for given values, unit and style, and
 * when it adds a note.
 */
import { expect, test } from "vitest";
import { numberPatternFor } from "./numberPatterns";

// 1.95 and 3.4 keep two decimals because their digits, 195 and 34, stay below 1000; 250.5 has
// 2505, so its row prints whole numbers.
test.each<[number[], string | undefined, string, { thousands: boolean; decimals?: number }?]>([
  [[12, 250, 1300], undefined, "#,##"],
  [[3.5, 7, 9], "%", "#,##0.0%"],
  [[3, 7, 9], undefined, "#,##"],
  [[0.25, 0.5], undefined, "#,##0.00"],
  [[0.2, 0.5], undefined, "#,##0.0"],
  [[0], undefined, "#,##"],
  [[19.5, 17.1, 14.2], "%", "#,##0.0%"],
  [[98.2, 99.6, 100, 97.4], "%", "#,##0.0%"],
  [[1.95, 3.4], undefined, "#,##0.00"],
  [[12.5, 250.5], undefined, "#,##"],
  [[14.205, 13.79, 13.55, 13.742], "TWh", "#,##0.0"],
  [[104.21, 104.24, 104.9, 105.1], undefined, "#,##"],
  [[1304.2, 1304.4], undefined, "#,##"],
  [[3.5], "%", "0.00%", { thousands: false, decimals: 2 }],
  [[3.5], undefined, "#,##0.0", { thousands: true }],
  [[12], undefined, "0", { thousands: false }],
])("%j in %s print as %s", (values, unit, pattern, style) => {
  // `toEqual` also fails on a note, so none of these rows may produce one.
  expect(numberPatternFor(values, unit, style)).toEqual({ pattern });
});

test("a value that would look like nothing is pointed out", () => {
  expect(numberPatternFor([0.004, 5.5], undefined, undefined)).toEqual({
    pattern: "#,##0.0",
    note: "A value of 0.004 displays as 0 with this chart's number format (#,##0.0) — rescale the unit so it stays visible.",
  });
});
