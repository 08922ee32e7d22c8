/*
 * Pins down how tick numbers are written and which multiples of a step become ticks, including
 * input that yields no text or ticks.
 */
import { expect, test } from "vitest";
import { formatTickNumber, ticksAtStep } from "./numericTicks";

test.each([
  [1234567.5, 1, true, "1,234,567.5"],
  [2010, 0, false, "2010"],
  [-1000, 2, true, "-1,000.00"],
  [-0.0001, 1, true, "0.0"],
  [Number.NaN, 0, true, ""],
])("%d with %d decimals is written %j", (value, decimals, grouping, text) => {
  expect(formatTickNumber(value, decimals, grouping)).toBe(text);
});

test("Ticks at a step carry no rounding errors and may end on the domain", () => {
  expect(ticksAtStep(0.1, 0.7, 0.2, 1)).toEqual([0.2, 0.4, 0.6]);
  // Here 0.3 / 0.1 falls just short of 3, so the last tick needs the tolerance.
  expect(ticksAtStep(0, 0.3, 0.1, 1)).toEqual([0, 0.1, 0.2, 0.3]);
  expect(ticksAtStep(0, 1, 0, 0)).toEqual([]);
});
