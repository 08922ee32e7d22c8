import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { FormatValue, NumberFormat } from "./chartModel";
import {
  CHANGE_FORMAT,
  formatNumber,
  inferColumnFormat,
  PERCENT_FORMAT,
  resolveNumberFormat,
  specFormat,
} from "./numberFormat";

test.each<[number, FormatValue | undefined, string]>([
  [Number.NaN, {}, ""],
  [0.1 + 0.2, undefined, "0.3"],
  [-0.0000001, "sheet", "0"],
  [1234567.5, {}, "1,234,568"],
  [1234.5, { decimals: 2 }, "1,234.50"],
  [1234.5, { decimals: 2, trim: true }, "1,234.5"],
  [-1234.5, { decimals: 1, grouping: false }, "-1234.5"],
  [950, { magnitude: 3, decimals: 1, suffix: "k" }, "1.0k"],
  [350, { magnitude: 3, decimals: 1, suffix: "k" }, "0.4k"],
  [1.005, { decimals: 2 }, "1.01"],
  [-1.005, { decimals: 2 }, "-1.01"],
  [1.00499999999, { decimals: 2 }, "1.00"],
  [0.285, PERCENT_FORMAT, "29%"],
  [-0.5, {}, "-1"],
  [123456789012345.67, { decimals: 1, grouping: false }, "123456789012345.7"],
  [0, {}, ""],
  [0.4, {}, ""],
  [0, { showZero: true }, "0"],
  [0, { decimals: 1 }, "0.0"],
  [0, { decimals: 1, trim: true }, ""],
  [-0.004, { decimals: 2, showZero: true }, "0.00"],
  [0.256, PERCENT_FORMAT, "26%"],
  [0.05, CHANGE_FORMAT, "+5%"],
  [-0.05, CHANGE_FORMAT, "-5%"],
  [5, { prefix: "$", sign: "always" }, "$+5"],
  [-12, { sign: "never" }, "12"],
  [3e6, { magnitude: 6, decimals: 1, trim: true, suffix: "M" }, "3M"],
  [100, { decimals: 0, trim: true }, "100"],
  [1, { decimals: 20 }, "1.000000000000"],
  [1.25, { decimals: -3 }, "1"],
  [1e300, undefined, "1e+300"],
  [1.5e30, { trim: true }, "1.5e+30"],
])("%s as %o is %s", (value, format, text) => {
  expect(formatNumber(value, format)).toBe(text);
});

test("a zero that must show prints", () => {
  expect(formatNumber(0, CHANGE_FORMAT, { forceZero: true })).toBe("+0%");
});

test("sheet formats come from the cell, else from most cells of the column", () => {
  const percent: NumberFormat = { magnitude: -2, suffix: "%", grouping: false };
  const { table } = chartOf("stackedBar", [[0.1, 12.5], [0.2, "e"], [0.3], [4], [5]]);
  table.formats = [[percent], [percent], [{ ...percent, grouping: true }], [null], [null]];
  expect(resolveNumberFormat("sheet", table, "S1", 0)).toBe(percent);
  expect(resolveNumberFormat("sheet", table, "S1", 1)).toEqual({
    decimals: 1,
    grouping: false,
    showZero: true,
  });
  expect(resolveNumberFormat("sheet", table, "S2", 1)).toBeUndefined();
  expect(inferColumnFormat(table, 0)).toEqual({ ...percent, grouping: true });
  table.formats[2] = [null];
  expect(inferColumnFormat(table, 0)).toEqual({ decimals: 1, grouping: false, showZero: true });
});

test("waterfall steps print unsigned unless the chart asks for a sign", () => {
  const formatOf = (value: NumberFormat) =>
    specFormat(chartOf("waterfall", [[1]], { formats: { value } }).spec, "total");
  expect(formatOf({ decimals: 1 })).toEqual({ decimals: 1, sign: "never" });
  expect(formatOf({ decimals: 1, sign: "negative" })).toEqual({ decimals: 1, sign: "negative" });
});
