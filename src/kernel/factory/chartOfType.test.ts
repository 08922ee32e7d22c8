import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { ChartSpec, ChartType } from "../model/chartModel";
import { DEFAULT_PALETTE, seriesColor } from "../model/palette";
import { chartOfType } from "./chartOfType";

const VALUES = [
  [620, 810, 1080],
  [1180, 1210, 1270],
];

test.each<[ChartType, ChartType, Partial<ChartSpec>]>([
  ["stackedBar100", "stackedBar", { axes: { y: { max: 100, ticks: { visible: false, step: 20 } } } }],
  ["stackedBar", "stackedBar100", { axes: { y: { max: 4000, ticks: { visible: false, step: 500 } } } }],
  ["stackedBar100", "mekko", { axes: { y: { max: 100, ticks: { visible: false, step: 20 } } } }],
  ["stackedBar", "stackedBar100", { annotations: [{ type: "refLine", y: 2204 }] }],
  ["stackedBar", "mekko", { annotations: [{ type: "axisBreak", from: 300, to: 900 }] }],
  ["line", "clusteredBar", { axes: { y: { min: 600, max: 1400 } } }],
  ["line", "waterfall", { series: { S1: { outline: { width: 3 }, values: { position: "below" } } } }],
])(
  "A chart that was %s has as %s none of the values and line widths that no longer fit: %o",
  (before, type, own) => {
    const plain = chartOfType(chartOf(before, VALUES), type).spec;
    expect(chartOfType(chartOf(before, VALUES, own), type).spec).toEqual(plain);
  },
);

test("A value axis keeps its range among charts of the same figures", () => {
  const chart = chartOf("stackedBar", VALUES, { axes: { y: { max: 4000 } } });
  expect(chartOfType(chart, "waterfall").spec.axes?.y?.max).toBe(4000);
  expect(chartOfType(chart, "line").spec.axes?.y?.max).toBe(4000);
});

test("Totals in thousands stay so in a mekko, which has no usual format for them", () => {
  const chart = chartOf("stackedBar", [[212_400, 58_200]], { formats: { value: { magnitude: 3 } } });
  expect(chartOfType(chart, "mekko").spec.formats).toEqual({ value: { magnitude: 3 } });
});

test("No series takes the colour that was picked for another one", () => {
  const chart = chartOf("waterfall", VALUES, { series: { S1: { color: { accent: 3 } } } });
  const { table, spec } = chartOfType(chart, "stackedBar");
  const colors = table.series.map(({ id }) => seriesColor(spec, table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size).toBe(2);
});
