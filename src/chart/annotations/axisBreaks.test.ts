import { describe, expect, test } from "vitest";
import type { AxisBreakAnno, Cell, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { fitChartLayout } from "../layout/fitLayout";
import {
  axisBreakExtent,
  axisBreakGeometry,
  computeAxisBreakRangeForStyle,
  layoutAxisBreakCuts,
} from "./axisBreaks";

const AXIS = { y: { line: {}, ticks: {}, labels: {} } };

function layOut(
  type: ChartType,
  values: Cell[][],
  rest: Partial<AxisBreakAnno>,
  spec: Partial<ChartSpec> = {},
) {
  const annotation: AxisBreakAnno = { type: "axisBreak", from: 200, to: 900, ...rest };
  const chart = chartOf(type, values, { annotations: [annotation], axes: AXIS, ...spec });
  const { model, scales } = fitChartLayout(chart.table, chart.spec, { width: 600, height: 400 });
  return { model, scales, cuts: layoutAxisBreakCuts(model, scales) };
}

describe("A break cuts", () => {
  test.each<[string, ChartType, Cell[][], Partial<ChartSpec>, string[]]>([
    [
      "the axis and the stacks that reach into it",
      "stackedBar",
      [
        [100, 800],
        [50, 300],
      ],
      {},
      ["axis", "bar:1"],
    ],
    [
      "runs of neighbouring bars",
      "clusteredBar",
      [[1000], [1000], [100], [1000]],
      {},
      ["axis", "bar:0:0", "bar:0:3"],
    ],
    ["only the steps that pass it", "waterfall", [[1000, 100, -50, "e"]], {}, ["axis", "bar:0", "bar:3"]],
    ["lines where they cross it", "line", [[100, 1000, 1100]], {}, ["axis", "line:S1:0"]],
    [
      "the edges of a plot with nothing else",
      "line",
      [[1000, 1100]],
      { axes: {} },
      ["plot-left", "plot-right"],
    ],
    [
      "no line on the second axis",
      "clusteredBar",
      [[1000], [1000]],
      { series: { S2: { shape: "line", axis: "y2" } } },
      ["axis", "bar:0:0"],
    ],
  ])("%s", (_, type, values, spec, pieces) => {
    expect(layOut(type, values, {}, spec).cuts.map(({ piece }) => piece)).toEqual(pieces);
  });

  test("nothing where it takes no values off the axis", () => {
    expect(layOut("stackedBar", [[1000]], { from: 300, to: 300 }).cuts).toEqual([]);
    expect(layOut("stackedBar", [[1000]], { from: 5000, to: 6000 }).cuts).toEqual([]);
    expect(layOut("stackedBar", [[1000]], { from: 200, to: 1500 }).cuts).toEqual([]);
    expect(layOut("stackedBar", [[1000]], { from: 500, to: 505 }).cuts).toEqual([]);
  });

  test("each bar that ends in it, and none that ends before it", () => {
    const { cuts } = layOut("stackedBar", [[300, 500, 700, 880, 1000, 100]], {});
    expect(cuts.map(({ piece }) => piece)).toEqual(["axis", "bar:0", "bar:1", "bar:2", "bar:3", "bar:4"]);
  });
});

test("A cut is thin, inside its band, and slanted unless it is a wave", () => {
  const slash = layOut("stackedBar", [[1000]], { gap: 20 });
  const [{ band, along, slant, across }] = slash.cuts;
  expect(band.hi - band.lo).toBeCloseTo(20);
  expect(along.hi - along.lo).toBe(4.5);
  expect(slant / (across.hi - across.lo)).toBeCloseTo(-Math.tan((8 * Math.PI) / 180));
  expect((along.lo + along.hi + slant) / 2).toBeCloseTo((band.lo + band.hi) / 2);
  expect(layOut("stackedBar", [[1000]], { style: "wave" }).cuts[0].slant).toBe(0);
});

test("In another style, a break keeps its cut clear of the data", () => {
  const { model, scales } = layOut("stackedBar", [[1000, 100, 1300]], { from: 130, to: 970 });
  const range = computeAxisBreakRangeForStyle(model, scales, 0, "wave")!;
  const next = layOut("stackedBar", [[1000, 100, 1300]], { ...range, style: "wave" });
  const [{ stubPx, band }] = axisBreakGeometry(next.model, next.scales);
  expect(next.scales.toPixel(0, 100) - band.hi).toBeCloseTo(stubPx);
  expect(band.lo - next.scales.toPixel(0, 1000)).toBeCloseTo(stubPx);
  const extent = axisBreakExtent(next.model, next.scales, 0)!;
  expect(extent.hi).toBeLessThan(next.scales.toPixel(0, 100));
});
