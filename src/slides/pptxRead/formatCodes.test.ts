import { expect, test } from "vitest";
import type { NumberFormat } from "../../kernel/model/chartModel";
import { isLeftOut, numberFormatFromCode } from "./formatCodes";

test.each<[string | undefined, NumberFormat | undefined]>([
  [undefined, undefined],
  ["General", undefined],
  ["0.0%", { decimals: 1, magnitude: -2, suffix: "%", grouping: false }],
  ["$#,##0.00", { decimals: 2, prefix: "$" }],
  ["[$€-407]#,##0;[Red]-#,##0", { decimals: 0, prefix: "€", showZero: true }],
  ['#,##0.0,,"M"', { decimals: 1, magnitude: 6, suffix: "M" }],
  ['0" %"', { decimals: 0, suffix: " %", grouping: false, showZero: true }],
  ["_-* #,##0.0\\ _-", { decimals: 1 }],
  ['"n/a"', undefined],
  ["0.00E+00", undefined],
  ["# ?/?", undefined],
  ["#,##0;(#,##0)", { decimals: 0, showZero: true }],
  ["#,##0;[Red]#,##0", { decimals: 0, showZero: true, sign: "never" }],
  ['[<1000]0;0.0,"K"', { decimals: 0, grouping: false, showZero: true }],
])("the format code %s is read as %j", (code, format) => {
  expect(numberFormatFromCode(code)).toEqual(format);
});

test.each([
  ["0;-0;", 0, true],
  ["0;-0;", 5, false],
  ["0;;0", -5, true],
  [";;;", 5, true],
  ['0;-0;"-"', 0, false],
  ["0", 0, false],
])("the format code %s leaves out %d: %s", (code, value, isEmpty) => {
  expect(isLeftOut(code, value)).toBe(isEmpty);
});
