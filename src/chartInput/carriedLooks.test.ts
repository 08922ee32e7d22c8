import { expect, test } from "vitest";
import { chartOf } from "../testing/chartOf";
import { applyPointLooks, applySeriesLooks, orderStackSeries, seriesOrderFromNotes } from "./carriedLooks";
import { parseCreateChartInput } from "./chartInput";

const from = { category_index: 0, series_index: 0 };

function stack(names: string[], args: object = {}) {
  const table = { categories: ["X"], series: names, values: names.map((_, i) => [i]) };
  return parseCreateChartInput({ chart_type: "stackedBar", table, ...args });
}

test("the notes of a sketch order a stack, with its annotations, and lines go last", () => {
  const order = seriesOrderFromNotes(["A chart", "3 series bottom to top: Revenue, margin, Cost"]);
  expect(order).toEqual(["Cost", "margin", "Revenue"]);
  const annotations = [{ kind: "delta", from, to: from }];
  const ordered = orderStackSeries(
    stack(["Revenue", "Cost", "Margin"], { annotations, line_series: ["Margin"] }),
    order,
  );
  expect(ordered).toMatchObject({
    table: { series: [{ name: "Cost" }, { name: "Revenue" }, { name: "Margin" }], values: [[1], [0], [2]] },
    annotations: [{ from: { series_index: 1 }, to: { series_index: 1 } }],
  });
});

test.each([
  [
    ["Revenue", "Tax"],
    ["Cost", "Revenue"],
  ],
  [
    ["a b", "A-B"],
    ["a b", "c"],
  ],
])("the series %j can't be put into the order %j", (names, order) => {
  const input = stack(names);
  expect(orderStackSeries(input, order)).toBe(input);
});

test("looks find their series by name, else by place, and leave alone what the sender coloured", () => {
  const looks = [
    { name: "series-2", fill: "#222" },
    { name: "SERIES 1", fill: "#111", pattern: "dots" },
  ];
  const named = chartOf("clusteredBar", [[1], [2]]);
  applySeriesLooks(named.spec, named.table, looks, { "Series 2": "#fff" });
  expect(named.spec.series).toEqual({ S1: { color: "#111", pattern: "dots" } });

  const sketch = [
    { name: "One", fill: "#111" },
    { name: "Two", outline: { width: 2 } },
  ];
  const placed = chartOf("clusteredBar", [[1], [2]]);
  applySeriesLooks(placed.spec, placed.table, sketch, undefined);
  expect(placed.spec.series).toEqual({ S1: { color: "#111" }, S2: { outline: { width: 2 } } });
  const more = chartOf("clusteredBar", [[1], [2], [3]]);
  applySeriesLooks(more.spec, more.table, sketch, undefined);
  expect(more.spec.series).toBeUndefined();
});

test("looks of points find their category by name, else by place", () => {
  const { spec, table } = chartOf("clusteredBar", [
    [1, 2],
    [3, 4],
  ]);
  const item = { name: "Series 1", fill: "#111" };
  applyPointLooks(spec, table, undefined, {
    categories: ["b.", "old", "gone"],
    items: [
      { ...item, category: 0 },
      { ...item, category: 2 },
    ],
  });
  expect(spec.points).toEqual({ "S1:1": { fill: "#111" } });
  applyPointLooks(spec, table, undefined, {
    categories: ["b", "old"],
    items: [{ ...item, category: 1, fill: "#222" }],
  });
  expect(spec.points).toEqual({ "S1:1": { fill: "#222" } });
});
