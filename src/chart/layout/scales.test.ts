/*
 * Checks where categories and values land in a plot with fixed edges, in pixel positions that can
 * be worked out by hand. `scalesOf` turns a small table and a partial spec into a render model and
 * hands it straight to `scalesInPlot`, so no search for a plot takes part. One test stops at the
 * model and compares its ticks, as these are chosen before there are any scales.
 */
import { describe, expect, test } from "vitest";
import type { ChartSpec, ChartType, Table } from "../../kernel/model/chartModel";
import { buildRenderModel } from "./buildRenderModel";
import { scalesInPlot } from "./scales";

/**
 * 400 px wide and 200 px high, inside the 500 by 260 viewport that the models are built for.
 */
const PLOT = { left: 50, right: 450, top: 20, bottom: 220 };

function scalesOf(
  type: ChartType,
  categories: string[],
  rest: Partial<ChartSpec> = {},
  table?: Partial<Table>,
) {
  // The first category holds 100 and the others 50; a `table` argument replaces any of the three
  // parts, the categories included.
  const full = {
    categories,
    series: [{ id: "S1", name: "Sales" }],
    values: [categories.map((_, i) => (i === 0 ? 100 : 50))],
    ...table,
  };
  const spec: ChartSpec = { version: "2.0.0", type, data: { kind: "embedded" }, ...rest };
  return scalesInPlot(buildRenderModel(full, spec, { width: 500, height: 260 }), PLOT);
}

/**
 * The y values are powers of ten, 10, 100, 1000 and so on, which gives a logarithmic axis whole
 * decades to show.
 */
const pointTable = (x: number[]): Partial<Table> => ({
  categories: [],
  series: [{ id: "S1", name: "", x }],
  values: [x.map((_, i) => 10 ** (i + 1))],
});

test("Bars stand in the middle of their slots", () => {
  const scales = scalesOf("clusteredBar", ["A", "B", "C", "D"]);
  // Index -0.5 is the leading edge of the first slot, half a slot before its centre.
  expect([0, 3, -0.5].map(scales.xCat)).toEqual([100, 400, 50]);
  expect(scales.xCatBandwidth()).toBe(100);
  // 250 px lies between two centres and stays fractional, while 20 and 900 lie outside the plot
  // and are held to the first and last category.
  expect([100, 250, 20, 900].map(scales.xCatInvert)).toEqual([0, 1.5, 0, 3]);
});

test("A line runs from edge to edge, and a single point stands in the middle", () => {
  // Five points leave four gaps of 100 px between them.
  expect([0, 4].map(scalesOf("line", ["A", "B", "C", "D", "E"]).xCat)).toEqual([50, 450]);
  expect(scalesOf("line", ["A"]).xCat(0)).toBe(250);
});

describe("Numeric categories of a line", () => {
  const years = ["2019", "2020", "2022"];

  test("stand where their numbers do", () => {
    const scales = scalesOf("line", years);
    expect(scales.xCat(1)).toBeCloseTo(50 + 400 / 3);
    // Index 1.5 lies halfway between 2020 and 2022, so it stands for 2021, two thirds of the way
    // from 2019 to 2022.
    expect(scales.xCat(1.5)).toBeCloseTo(50 + 800 / 3);
    // Numeric categories invert to a whole index: 2021.5 is nearest to 2022.
    expect(scales.xCatInvert(scales.xToPixel(2021.5))).toBe(2);
  });

  test("are spaced evenly when the axis is one of categories", () => {
    expect(scalesOf("line", years, { axes: { x: { scale: "category" } } }).xCat(1)).toBe(250);
  });

  test("outside a fixed range are not in the plot", () => {
    const scales = scalesOf("line", years, { axes: { x: { min: 2020 } } });
    // With the axis starting at 2020, 2019 would stand at -150 px, left of the plot.
    expect([0, 1, 2].map(scales.xInPlot)).toEqual([false, true, true]);
  });
});

test.each([
  ["bottom", 220, 20, 50],
  ["top", 20, 220, 50],
  ["right", 50, 450, 20],
  ["left", 450, 50, 20],
] as const)(
  "With its categories at %s, a chart puts 0 at %d and 100 at %d",
  (orientation, zero, hundred, start) => {
    const scales = scalesOf("clusteredBar", ["A", "B"], { orientation });
    expect([scales.toPixel(0, 0), scales.toPixel(0, 100)]).toEqual([zero, hundred]);
    // There is no secondary axis here, so index 1 is answered by the primary scale.
    expect(scales.toPixel(1, 100)).toBe(hundred);
    // Categories run rightwards or downwards whichever side they stand on, so they begin at the
    // left or top edge.
    expect(scales.xCat(-0.5)).toBe(start);
  },
);

test("A logarithmic axis has equal decades and no place for 0", () => {
  const scales = scalesOf("scatter", [], { axes: { y: { log: true } } }, pointTable([1, 2, 3]));
  const [ten, hundred, thousand] = [10, 100, 1000].map((value) => scales.toPixel(0, value));
  expect(ten - hundred).toBeCloseTo(hundred - thousand);
  expect(scales.toPixel(0, 0)).toBeNaN();
});

test("An axis break beyond the figures takes no ticks off the axis", () => {
  const annotations = [{ type: "axisBreak", from: 30, to: 900 }] as const;
  const model = (rest: Partial<ChartSpec>) =>
    buildRenderModel(
      { categories: ["A"], series: [{ id: "S1", name: "" }], values: [[100]] },
      { version: "2.0.0", type: "clusteredBar", data: { kind: "embedded" }, ...rest },
      { width: 500, height: 260 },
    );
  expect(model({ annotations: [...annotations] }).yTicks).toEqual(model({}).yTicks);
});

test("An axis break takes its values out of the axis", () => {
  const annotations = [{ type: "axisBreak", from: 10, to: 90 }] as const;
  const scales = scalesOf("clusteredBar", ["A"], { annotations: [...annotations] });
  // The 80 units between 10 and 90 shrink to a gap of about 10 px, give or take half a pixel.
  expect(scales.toPixel(0, 10) - scales.toPixel(0, 90)).toBeCloseTo(10, 0);
  // The way back from px takes two steps: the scale gives a transformed value, and `yInverse`
  // makes it a plain one.
  expect(scales.yInverse(scales.yLeft.invert(scales.toPixel(0, 95)))).toBeCloseTo(95);
});

test.each([
  ["years", [2010, 2015, 2020], {}, { domain: [2010, 2020], step: 2, decimals: 0, grouping: false }],
  ["far from 0", [95, 97.5, 100], {}, { domain: [95, 100], step: 1, decimals: 0, grouping: true }],
  ["spread out", [20, 60, 100], {}, { domain: [0, 100], step: 10, decimals: 0, grouping: true }],
  ["with a tick count", [0, 100], { ticks: { count: 4 } }, { domain: [0, 100], step: 50 }],
])("The x axis of points %s", (_, x, axis, expected) => {
  const scales = scalesOf("scatter", [], { axes: { x: axis } }, pointTable(x));
  // `toMatchObject` compares just the keys that a row names, so the last row leaves decimals and
  // grouping open.
  expect({
    domain: scales.xNumeric?.domain(),
    step: scales.xTickStep,
    decimals: scales.xTickDecimals,
    grouping: scales.xTickGrouping,
  }).toMatchObject(expected);
});

test("Where the axes begin at 0, the outermost bubbles still stay inside the plot", () => {
  const [x, y] = [
    [20, 48],
    [60, 93],
  ];
  const table = { categories: [], series: [{ id: "S1", name: "", x, sizes: [1, 1] }], values: [y] };
  const scales = scalesOf("bubble", [], { bubble: { maxRadiusPx: 20 } }, table);
  expect(scales.xNumeric?.domain()[0]).toBe(0);
  // A bubble needs its radius of 20 px free beside its centre, so the centre may come no closer to
  // the edge.
  expect(scales.xToPixel(48)).toBeLessThanOrEqual(PLOT.right - 20);
  expect(scales.toPixel(0, 93)).toBeGreaterThanOrEqual(PLOT.top + 20);
});
