/*
 * Checks where bars, stacked segments, waterfall steps and mekko columns end up, in pixels. Each
 * chart goes through the real render model and scales, but the plot is given a fixed size, so the
 * expected rectangles can be worked out by hand. Marks are compared by key, which is the series id
 * and the index of the category.
 */
import { describe, expect, test } from "vitest";
import type { Cell, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { buildRenderModel } from "../layout/buildRenderModel";
import { scalesInPlot } from "../layout/scales";
import { type BarMark, roundedRectPath } from "./barMark";
import { clusteredBars, stackedBars } from "./bars";
import { mekkoSegments } from "./mekko";
import { waterfallBars, waterfallConnectors, waterfallLabelValue } from "./waterfall";

/** The chart in a plot of 400 × 200 px at (0, 0), with values from 0 to 100 unless it sets its own. */
function laidOut(type: ChartType, values: Cell[][], spec: Partial<ChartSpec> = {}) {
  // The given settings replace the default axes as a whole, so a test that passes its own axes
  // loses the limits of 0 and 100.
  const chart = chartOf(type, values, { axes: { y: { min: 0, max: 100 } }, ...spec });
  const model = buildRenderModel(chart.table, chart.spec, { width: 400, height: 200 });
  return [model, scalesInPlot(model, { left: 0, right: 400, top: 0, bottom: 200 })] as const;
}

/**
 * Gives x, y, width and height by key. Rounding keeps floating point noise out of the comparison.
 */
const rects = (marks: BarMark[]) =>
  Object.fromEntries(
    marks.map(({ key, x, y, width, height }) => [key, [x, y, width, height].map((n) => Math.round(n))]),
  );
const topRounded = (marks: BarMark[]) =>
  marks.filter(({ rounded }) => rounded === "top").map(({ key }) => key);

describe("Bars end where an axis from 50 to 100 ends", () => {
  // Upright, 50 units on 200 px make 4 px per unit: 75 is 100 px high, and 140 is cut off at 100
  // and fills all 200 px. Lying bars have 8 px per unit. A gap width of 100 makes the gap as wide
  // as a bar, hence 100 px of each 200 px category.
  const settings = { axes: { y: { min: 50, max: 100 } }, bars: { gapWidth: 100 } };
  test.each([
    ["bottom", { "S1:0": [50, 100, 100, 100], "S1:1": [250, 0, 100, 200] }],
    ["top", { "S1:0": [50, 0, 100, 100], "S1:1": [250, 0, 100, 200] }],
    ["right", { "S1:0": [0, 25, 200, 50], "S1:1": [0, 125, 400, 50] }],
    ["left", { "S1:0": [200, 25, 200, 50], "S1:1": [0, 125, 400, 50] }],
  ] as const)("when they stand on the %s", (orientation, expected) => {
    const bars = clusteredBars(...laidOut("clusteredBar", [[75, 140]], { ...settings, orientation }));
    expect(rects(bars)).toEqual(expected);
  });

  test("and those that it doesn't reach are left out", () => {
    // The stack runs 0 to 30, 30 to 70 and 70 to 150. The first segment lies wholly below 50; of
    // the second, 50 to 70 remains, which is 80 px; of the third, 70 to 100, which is 120 px.
    const stacks = laidOut("stackedBar", [[30], [40], [80]], { ...settings, stackOrder: "firstAtBottom" });
    expect(rects(stackedBars(...stacks))).toEqual({
      "S2:0": [100, 120, 200, 80],
      "S3:0": [100, 0, 200, 120],
    });
    // The running total goes 75, 35, 45. The second step still shows from 75 down to 50, the third
    // lies below the axis, and so does the line at 35.
    const steps = laidOut("waterfall", [[75, -40, 10]], settings);
    expect(waterfallBars(...steps).map(({ key }) => key)).toEqual(["S1:0", "S1:1"]);
    expect(waterfallConnectors(...steps).map(({ categoryIndex }) => categoryIndex)).toEqual([0]);
  });
});

describe("Clustered bars", () => {
  test("a series drawn as a line leaves its place in the cluster empty, and zeros and blanks have no bar", () => {
    const values = [
      [50, 0],
      [70, 70],
      [100, ""],
    ];
    // Three places of 50 px and a gap of 50 px fill a category of 200 px. S2 would stand at 75, so
    // S3 stays at 125 instead of moving up.
    const spec = { series: { S2: { shape: "line" as const } }, bars: { gapWidth: 100 } };
    expect(rects(clusteredBars(...laidOut("clusteredBar", values, spec)))).toEqual({
      "S1:0": [25, 100, 50, 100],
      "S3:0": [125, 0, 50, 200],
    });
  });
});

describe("Stacked bars", () => {
  const bars = { gapWidth: 100 };
  // Without a stack order the last series lies next to the axis, so S2 comes before S1. Values
  // take 2 px per unit upright and 4 px lying.
  test.each([
    ["bottom", { "S2:0": [100, 160, 200, 40], "S1:0": [100, 100, 200, 60] }],
    ["top", { "S2:0": [100, 0, 200, 40], "S1:0": [100, 40, 200, 60] }],
    ["right", { "S2:0": [0, 50, 80, 100], "S1:0": [80, 50, 120, 100] }],
    ["left", { "S2:0": [320, 50, 80, 100], "S1:0": [200, 50, 120, 100] }],
  ] as const)("grow away from an axis at the %s", (orientation, expected) => {
    expect(rects(stackedBars(...laidOut("stackedBar", [[30], [20]], { orientation, bars })))).toEqual(
      expected,
    );
  });

  test("only the highest segment of a column is rounded", () => {
    // The columns cover three cases: a negative value below two positive ones, negative values
    // only, where the segment next to 0 is the highest, and a zero that has no segment.
    const values = [
      [10, -10, 0],
      [20, -20, 20],
      [-5, "", 30],
    ];
    const axes = { y: { min: -100, max: 100 } };
    const segments = stackedBars(...laidOut("stackedBar", values, { axes, stackOrder: "firstAtBottom" }));
    expect(topRounded(segments)).toEqual(["S2:0", "S1:1", "S3:2"]);
  });
});

// The second case asks for more than the bar can take: 40 is cut to 12, half of the width, and the
// top line shrinks to nothing.
test.each([
  ["top", 4, "M14,40 H30 A4,4 0 0 1 34,44 V80 H10 V44 A4,4 0 0 1 14,40 Z"],
  ["top", 40, "M22,40 H22 A12,12 0 0 1 34,52 V80 H10 V52 A12,12 0 0 1 22,40 Z"],
  ["none", 4, "M10,40 H34 V80 H10 V40 Z"],
] as const)("A bar rounded at %s by %i px", (rounded, radius, path) => {
  expect(roundedRectPath({ x: 10, y: 40, width: 24, height: 40 }, radius, rounded)).toBe(path);
});

describe("Waterfalls", () => {
  // The "e" stands for a total: the last column reaches from 0 to 10 + 5 - 3 = 12. At 10 px per
  // unit its top is at 200 - 120 = 80.
  const values = [[10, 5, -3, "e"]];
  const axes = { y: { min: 0, max: 20 } };

  test("steps float on the running total, which lines carry to the next column", () => {
    const chart = laidOut("waterfall", values, { axes });
    const heights = waterfallBars(...chart).map(({ y, height }) => [y + height, y]);
    expect(heights).toEqual([
      [200, 100],
      [100, 50],
      [80, 50],
      [200, 80],
    ]);
    // Each line stays at the level its column ends on, 10, 15 and 12, and the last column has
    // none.
    expect(waterfallConnectors(...chart).map(({ y1, y2 }) => [y1, y2])).toEqual([
      [100, 100],
      [50, 50],
      [80, 80],
    ]);
  });

  test.each([
    ["step", [10, undefined, undefined, 12]],
    ["running", [10, 15, 12, 12]],
  ] as const)("totals that show the %s", (waterfallTotals, expected) => {
    const [model] = laidOut("waterfall", values, { waterfallTotals });
    expect(values[0].map((_, index) => waterfallLabelValue(model, index))).toEqual(expected);
  });

  test("a column of several steps has a total, and a connector annotation replaces the line", () => {
    const join = (from: number, to: number) =>
      ({ type: "connector", from: { categoryIndex: from }, to: { categoryIndex: to } }) as const;
    // In the middle column 5 and -3 add up to 2. The annotation from 0 to 1 replaces the line
    // after the first column; the one from 2 to 1 runs backwards and leaves the line after the
    // second in place.
    const chart = laidOut(
      "waterfall",
      [
        [10, 5, 1],
        [0, -3, 1],
      ],
      { annotations: [join(0, 1), join(2, 1)] },
    );
    expect(waterfallLabelValue(chart[0], 1)).toBe(2);
    expect(waterfallConnectors(...chart).map(({ categoryIndex }) => categoryIndex)).toEqual([1]);
    expect(waterfallConnectors(...laidOut("waterfall", values, { waterfallConnectors: "off" }))).toEqual([]);
  });
});

describe("Mekko columns", () => {
  // Empty axes lift the limits of 0 and 100, as a mekko axis runs from 0 to 1. The columns stand
  // upright even though the orientation is "left".
  const heights = (values: Cell[][], rowGapPx: number) =>
    rects(mekkoSegments(...laidOut("mekko", values, { axes: {}, mekko: { rowGapPx }, orientation: "left" })));

  // Without the -5 the columns hold 60 and 20, so they share 400 px as 300 and 100. Each gives up
  // 1 px on either side.
  test("are as wide as their share, and leave out negative values", () => {
    expect(
      heights(
        [
          [30, 10],
          [30, -5],
          [0, 10],
        ],
        0,
      ),
    ).toEqual({
      "S2:0": [1, 100, 298, 100],
      "S1:0": [1, 0, 298, 100],
      "S3:1": [301, 100, 98, 100],
      "S1:1": [301, 0, 98, 100],
    });
  });

  test("keep gaps between their segments, but none at the ends", () => {
    // Shares of 3 and 2 would be 120 and 80 px. Each gives half of the 20 px gap, which leaves 110
    // and 70, and the zeros cause no gap of their own.
    expect(heights([[3], [0], [2], [0]], 20)).toEqual({
      "S3:0": [1, 130, 398, 70],
      "S1:0": [1, 0, 398, 110],
    });
  });
});
