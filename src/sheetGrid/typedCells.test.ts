import { expect, test } from "vitest";
import type { NumberFormat } from "../kernel/model/chartModel";
import { buildTableFromValues, parseSheetCell, typedNumber } from "./typedCells";

const percent = { magnitude: -2, suffix: "%", grouping: false };

test.each<[string, number | string, NumberFormat?]>([
  ["12", 12],
  ["12.50", 12.5, { decimals: 2, grouping: false }],
  ["1,200", 1200, { grouping: true }],
  ["1 234", 1234, { grouping: true }],
  ["1.234", 1.234, { decimals: 3, grouping: false }],
  ["1.234,5", 1234.5, { decimals: 1, grouping: true }],
  ["1.234.567", 1234567, { grouping: true }],
  ["1.234.567,89", 1234567.89, { decimals: 2, grouping: true }],
  ["12,5", 12.5, { decimals: 1, grouping: false }],
  ["$1,250.00", 1250, { prefix: "$", decimals: 2, grouping: true }],
  ["€1.234,50", 1234.5, { prefix: "€", decimals: 2, grouping: true }],
  ["12%", 0.12, percent],
  ["12,5 %", 0.125, { ...percent, decimals: 1 }],
  ["1.1M", 1100000],
  ["€1.2M", 1200000, { prefix: "€", grouping: true }],
  ["2.9%", 0.029, { ...percent, decimals: 1 }],
  ["+5%", 0.05, { ...percent, sign: "always" }],
  ["+€5", 5, { prefix: "€", sign: "always", grouping: false }],
  ["+5", 5],
  ["2 bn", 2e9],
  ["3 m", 3, { suffix: " m", grouping: false }],
  ["100 kg", 100, { suffix: " kg", grouping: false }],
  ["1,4 Mio. €", 1.4, { suffix: " Mio. €", decimals: 1, grouping: false }],
  ["12 Mio. €", 12, { suffix: " Mio. €", grouping: false }],
  ["0,125", 0.125, { decimals: 3, grouping: false }],
  ["1'234", 1234, { grouping: true }],
  ["CHF 1’234’567.50", 1234567.5, { prefix: "CHF ", decimals: 2, grouping: true }],
  ["Fr. 5", 5, { prefix: "Fr. ", grouping: false }],
  ["€1.234.567", 1234567, { prefix: "€", grouping: true }],
  ["-5", -5],
  ["−5", -5],
  ["–0,4 %", -0.004, { ...percent, decimals: 1 }],
  ["▼ 1.1%", -0.011, { ...percent, decimals: 1 }],
  ["- 2.5 kg", -2.5, { suffix: " kg", decimals: 1, grouping: false }],
  ["(1,200)", -1200, { grouping: true }],
  ["(7,310", -7310, { grouping: true }],
  ["(12%)", -0.12, percent],
  ["(1,3) €", -1.3, { suffix: " €", decimals: 1, grouping: false }],
  ["EUR (5)", -5, { prefix: "EUR ", grouping: false }],
  ["($5)", -5, { prefix: "$", grouping: false }],
  ["-$5", -5, { prefix: "$", grouping: false }],
  ["(EUR 296)", -296, { prefix: "EUR ", grouping: false }],
  ["(Fr. 296)", -296, { prefix: "Fr. ", grouping: false }],
  ["-Fr. 296", -296, { prefix: "Fr. ", grouping: false }],
  ["–CHF 173", -173, { prefix: "CHF ", grouping: false }],
  ["-US$ 1,200", -1200, { prefix: "US$ ", grouping: true }],
  ["1.250,50-", -1250.5, { decimals: 2, grouping: true }],
  ["49.-", 49, { suffix: ".-", grouping: false }],
  ["-.5", -0.5, { decimals: 1, grouping: false }],
  ["$.75", 0.75, { prefix: "$", decimals: 2, grouping: false }],
  [",5 %", 0.005, { ...percent, decimals: 1 }],
  ["Rs.500", 500, { prefix: "Rs.", grouping: false }],
  ["1e3", 1000],
  [" E ", "e"],
  ["%", ""],
  ["abc", ""],
  ["1.5.6", ""],
])("%j reads as %j", (typed, value, format) => {
  expect(parseSheetCell(typed)).toEqual(format ? { value, format } : { value });
  expect(typedNumber(typed)).toBe(typeof value === "number" ? value : undefined);
});

test("a sheet becomes a table that remembers how its numbers were typed", () => {
  const sheet = [
    ["", " "],
    ["", "FY22", "FY23 "],
    ["Platform", "3", "4", "5"],
    ["Services", "1,200", "e"],
    ["Other"],
  ];
  expect(buildTableFromValues(sheet)).toEqual({
    categories: ["FY22", "FY23"],
    series: [
      { id: "S1", name: "Platform" },
      { id: "S2", name: "Services" },
      { id: "S3", name: "Other" },
    ],
    values: [
      [3, 4],
      [1200, "e"],
      ["", ""],
    ],
    formats: [
      [null, null],
      [{ grouping: true }, null],
      [null, null],
    ],
  });
  expect(buildTableFromValues([[" "], []])).toEqual({ categories: [], series: [], values: [] });
});
