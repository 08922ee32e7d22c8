/*
 * Checks how a spreadsheet's format codes become number formats, one row per code; General and
 * mere quoted text are expected to give undefined.
 */
import { expect, test } from "vitest";
import type { NumberFormat } from "../../kernel/model/chartModel";
import { numberFormatFromCode } from "./chartValues";

test.each<[string | undefined, NumberFormat | undefined]>([
  [undefined, undefined],
  ["General", undefined],
  ["0.0%", { decimals: 1, magnitude: -2, suffix: "%", grouping: false }],
  ["$#,##0.00", { decimals: 2, prefix: "$" }],
  ["[$€-407]#,##0;[Red]-#,##0", { prefix: "€", showZero: true }],
  ['#,##0.0,,"M"', { decimals: 1, magnitude: 6, suffix: "M" }],
  ['0" %"', { suffix: " %", grouping: false, showZero: true }],
  ["_-* #,##0.0\\ _-", { decimals: 1 }],
  ['"n/a"', undefined],
])("the format code %s is read as %j", (code, format) => {
  // A key that is undefined counts as missing here; other extra keys fail the row.
  expect(numberFormatFromCode(code)).toEqual(format);
});
