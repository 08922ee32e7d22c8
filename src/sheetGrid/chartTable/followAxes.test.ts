import { expect, test } from "vitest";
import type { AxisSpec, Cell, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { followFigures } from "./followFigures";

const labels = { visible: true };

test.each<[string, ChartType, AxisSpec, Cell[], AxisSpec]>([
  [
    "a fitted axis grows by whole steps",
    "line",
    { min: 88, max: 100, ticks: { count: 6 }, labels },
    [90, 95, 98, 108],
    { min: 88, max: 108, ticks: { count: 10 }, labels },
  ],
  [
    "far beyond its end, it takes wider steps",
    "line",
    { min: 88, max: 100, ticks: { count: 6 }, labels },
    [90, 95, 98, 900],
    { min: 88, max: 1000, ticks: { count: 5 }, labels },
  ],
  [
    "bars keep the room over them",
    "clusteredBar",
    { min: 0, max: 200 },
    [90, 95, 98, 250],
    { min: 0, max: 500 },
  ],
  ["an end that all figures keep to stays", "clusteredBar", { max: 200 }, [90, 95, 98, 150], { max: 200 }],
  [
    "small figures are small bars on an axis to 100 %",
    "clusteredBar",
    { min: 0, max: 100, labels: { format: { suffix: "%" } } },
    [4, 5, 7, 8],
    { min: 0, max: 100, labels: { format: { suffix: "%" } } },
  ],
  [
    "a fitted axis follows figures that all lie below it",
    "line",
    { min: 88, max: 102, ticks: { count: 7 }, labels },
    [18, 20, 19, 20],
    { min: 17.5, max: 20.5, ticks: { count: 6 }, labels },
  ],
  [
    "a fitted axis follows figures that all lie above it",
    "line",
    { min: 88, max: 102, ticks: { count: 7 }, labels },
    [1800, 2000, 1900, 2000],
    { min: 1750, max: 2050, ticks: { count: 6 }, labels },
  ],
  [
    "bars that would lie flat on it bring their axis down, and its step",
    "clusteredBar",
    { max: 120, ticks: { step: 20 }, labels },
    [4, 5, 7, 8],
    { max: 10, ticks: { step: 2 }, labels },
  ],
  [
    "a step that would make a hundred lines gives way",
    "clusteredBar",
    { ticks: { step: 20 }, labels },
    [900, 1900, 2000, 1800],
    { ticks: { step: 500 }, labels },
  ],
  ["an end that cuts figures off stays", "clusteredBar", { max: 95 }, [90, 95, 98, 150], { max: 95 }],
])("%s", (_, type, y, cells, ends) => {
  const { table, spec } = chartOf(type, [[90, 95, 98, 100]], { axes: { y } });
  followFigures(spec, { table, spec: structuredClone(spec) }, { ...table, values: [cells] });
  expect(spec.axes?.y).toEqual(ends);
});

test("bars stay high below their lines in another unit", () => {
  const series = { S2: { shape: "line" as const, axis: "y2" as const } };
  const axes = { y: { min: 0, max: 200 }, y2: { min: -10, max: 7 } };
  const lines = [5, 6];
  const { table, spec } = chartOf("clusteredBar", [[90, 100], lines], { axes, series });
  followFigures(spec, { table, spec: structuredClone(spec) }, { ...table, values: [[9, 7], lines] });
  expect(spec.axes).toEqual({ y: { min: 0, max: 18 }, y2: { min: -10, max: 7 } });
});
