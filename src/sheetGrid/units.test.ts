import { expect, test } from "vitest";
import { figureWithUnit, unitIn } from "./units";

test.each([
  [
    "€",
    6,
    [
      "€1.2M",
      "EUR m",
      "1,2 Mio. €",
      "MEUR",
      "Revenue, EUR m",
      "B2B revenue, EUR m",
      "in millions of euros",
      "ARR, EUR m",
    ],
  ],
  ["€", 3, ["€800k", "TEUR", "T€", "EUR thousand"]],
  ["€", 9, ["€1.2bn", "1,2 Mrd. €"]],
  ["$", 6, ["US$ 5m", "USD m", "$5M"]],
  ["%", -2, ["13%", "percent", "% of sales", "Margin, %", "% of GDP"]],
  ["CHF", 6, ["CHF 5m", "ARR, CHF m"]],
  ["GWh", 0, ["1,216 GWh", "Output in GWh"]],
  ["", 0, ["1,216", ""]],
])("%s with the power %i is the unit in %j", (sign, power, texts) => {
  for (const text of texts) expect([text, unitIn(text)]).toEqual([text, { sign, power }]);
});

test.each([
  ["-€4.1M", { count: -4.1, unit: "€M" }],
  ["(4.1) %", { count: -4.1, unit: "%" }],
  ["12,5 Mio. €", { count: 12.5, unit: "Mio €" }],
  ["1,200", { count: 1200, unit: "" }],
  ["n/a", undefined],
  ["12 / 30", undefined],
  [12, { count: 12, unit: "" }],
])("%j is %j", (cell, figure) => {
  expect(figureWithUnit(cell)).toEqual(figure);
});
