import { expect, test } from "vitest";
import type { AxisSpec, Cell, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { followAxisEnds } from "./axisEnds";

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
    { min: 88, max: 900, ticks: { count: 8 }, labels },
  ],
  [
    "bars keep the room over them",
    "clusteredBar",
    { min: 0, max: 200 },
    [90, 95, 98, 250],
    { min: 0, max: 500 },
  ],
  ["an end that all figures keep to stays", "clusteredBar", { max: 200 }, [90, 95, 98, 150], { max: 200 }],
  ["an end that cuts figures off stays", "clusteredBar", { max: 95 }, [90, 95, 98, 150], { max: 95 }],
])("%s", (_, type, y, cells, ends) => {
  const { table, spec } = chartOf(type, [[90, 95, 98, 100]], { axes: { y } });
  followAxisEnds(spec, table, { ...table, values: [cells] });
  expect(spec.axes?.y).toEqual(ends);
});
