import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { FormatValue, NumberFormat } from "./chartModel";
import { figureFormat, inferColumnFormat, resolveNumberFormat, specFormat } from "./inheritedFormat";
import { CHANGE_FORMAT, formatNumber, PERCENT_FORMAT } from "./numberFormat";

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
  [5, { prefix: "$", sign: "always" }, "+$5"],
  [-4, { prefix: "€" }, "-€4"],
  [-4, { prefix: "EUR " }, "EUR -4"],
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

test("a cell without a format of its own, and what stands in no cell, print whatever their neighbours are", () => {
  const { table } = chartOf("stackedBar", [[1100, 1200.5], [900, "e"], [1300]]);
  const printed = (seriesId?: string, index?: number) =>
    formatNumber(1234.56, resolveNumberFormat("sheet", table, seriesId, index));
  expect([printed("S1", 0), printed("S1", 1), printed("S2", 1)]).toEqual(["1,235", "1,234.6", "1234.56"]);
  expect([printed(undefined, 0), printed(undefined, 1), printed()]).toEqual(["1,235", "1,234.6", "1,235"]);
  table.formats = [[null, { decimals: 1, grouping: false }], [{ prefix: "€", grouping: false }]];
  expect([printed("S1", 0), printed("S1", 1), printed("S2", 0)]).toEqual(["1,235", "1,234.6", "€1235"]);
  expect([printed(undefined, 0), printed()]).toEqual(["1,235", "1,235"]);
});

test("totals take no decimals from a line over their bars", () => {
  const { table, spec } = chartOf("stackedBar", [[1200], [300], [12.5]], {
    series: { S3: { shape: "line" } },
    formats: { value: "sheet" },
  });
  const format = figureFormat(spec, "total", { table, categoryIndex: 0, isLevel: false });
  expect(formatNumber(1500, format)).toBe("1,500");
});

test("a number in no cell has the unit of most cells, and a total all decimals of its cells", () => {
  const percent: NumberFormat = { magnitude: -2, suffix: "%", grouping: false };
  const { table } = chartOf("stackedBar", [[0.1], [0.2], [0.305], [4], [5]]);
  table.formats = [[percent], [percent], [{ ...percent, decimals: 1, grouping: true }], [null], [null]];
  expect(inferColumnFormat(table, 0)).toEqual({ magnitude: -2, suffix: "%", decimals: 1 });
  expect(inferColumnFormat(table)).toEqual({ magnitude: -2, suffix: "%" });
  table.formats[2] = [null];
  expect(inferColumnFormat(table, 0)).toEqual({ decimals: 3 });
});

test("a plain 0 among percentages makes no plain number of their total", () => {
  const { table } = chartOf("stackedBar", [[0.4], [0]]);
  table.formats = [[PERCENT_FORMAT]];
  expect(inferColumnFormat(table, 0)).toEqual(PERCENT_FORMAT);
});

test("a total has separators of thousands if any cell has", () => {
  const euros: NumberFormat = { prefix: "€", grouping: false };
  const { table } = chartOf("stackedBar", [
    [980, 1200],
    [470, 450],
  ]);
  table.formats = [
    [euros, euros],
    [euros, euros],
  ];
  expect(formatNumber(1450, inferColumnFormat(table, 0))).toBe("€1450");
  table.formats[0][1] = { ...euros, grouping: true };
  expect(formatNumber(1450, inferColumnFormat(table, 0))).toBe("€1,450");
});

test("waterfall steps print unsigned unless the chart asks for a sign", () => {
  const formatOf = (value: NumberFormat) =>
    specFormat(chartOf("waterfall", [[1]], { formats: { value } }).spec, "total");
  expect(formatOf({ decimals: 1 })).toEqual({ decimals: 1, sign: "never" });
  expect(formatOf({ decimals: 1, sign: "negative" })).toEqual({ decimals: 1, sign: "negative" });
});
