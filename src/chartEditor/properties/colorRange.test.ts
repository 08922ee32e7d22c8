import { expect, test } from "vitest";
import { mixColor } from "../../base/color";
import { chartOf } from "../../testing/chartOf";
import { applyColorRange, colorRangeEnds, rampTargets } from "./colorRange";

test.each([
  [
    [40, 10, 20],
    [1, 0, 1 / 3],
  ],
  [
    [5, 5, 5],
    [0, 0.5, 1],
  ],
  [
    [40, Number.NaN, 20],
    [0, 0.5, 1],
  ],
])("marks of %j are shaded by the shares %j", (values, shares) => {
  const draft = chartOf("stackedBar", [values], { points: { "S1:0": { pattern: "dots" } } });
  const targets = values.map((value, index) => ({ key: `S1:${index}`, value }));
  applyColorRange(draft, targets, "#000000", "#FFFFFF");
  const points = Object.values(draft.spec.points ?? {});
  expect(points.map(({ fill }) => fill)).toEqual(
    shares.map((share) => mixColor("#000000", "#FFFFFF", share)),
  );
  expect(points[0].pattern).toBe("dots");
});

test("the lowest and the highest of the selected marks are named, not those of the chart", () => {
  const { table } = chartOf("stackedBar", [[42, -30, 48, 71, 66]]);
  const targets = [0, 2, 4].map((index) => ({ key: `S1:${index}`, value: Number(table.values[0][index]) }));
  expect(colorRangeEnds(table, targets)).toEqual({ lowLabel: "A", highLabel: "E" });
  expect(colorRangeEnds(table, [targets[0], { key: "S1:3", value: Number.NaN }])).toEqual({});
});

test.each([
  ["stackedBar", 2],
  ["line", 0],
] as const)("of two selected marks of a %s, %i can be shaded", (type, count) => {
  const parts = [0, 1].map((categoryIndex) => ({
    id: `bar:S1:${categoryIndex}`,
    level: "detail" as const,
    context: {
      path: ["spec", "points", `S1:${categoryIndex}`],
      type: "PointSpec" as const,
      value: undefined,
      depth: 3,
      selectionCategory: "shape" as const,
      selectionGroup: "shape:S1",
      seriesIndex: 0,
      categoryIndex,
    },
  }));
  expect(rampTargets(chartOf(type, [[1, 2]]), parts)).toHaveLength(count);
});
