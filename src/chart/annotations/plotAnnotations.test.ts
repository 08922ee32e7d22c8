/*
 * Checks the computed layouts of connectors, levels, reference lines and trendlines without
 * drawing anything. A helper fits a chart of 600 by 400 px and returns its model and scales; the
 * layout functions run on these, and their pixels are compared with positions taken from the same
 * scales. Expected places therefore follow the fitted plot and are not written down as fixed
 * pixels. Scatter charts have a helper of their own, because their x values must be put into the
 * table.
 */
import { describe, expect, test } from "vitest";
import { rectsOverlap } from "../../base/rect";
import type { Annotation, Cell, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { labelRect, tightBox } from "../labels/labelGeometry";
import { fitChartLayout } from "../layout/fitLayout";
import { layoutConnectorAnnotations } from "./connectors";
import { layoutLevelAnnotations, levelLaneTargets } from "./levels";
import { layoutReferenceLines, refLineLabelLaneTargets } from "./referenceLines";
import { layoutTrendlines } from "./trendlines";

const at = (categoryIndex: number, seriesId?: string) => ({ categoryIndex, seriesId });

/**
 * `spec` is spread after the annotations, so a test that passes `annotations` in it would replace
 * the list.
 */
function layOut(type: ChartType, values: Cell[][], annotations: Annotation[], spec: Partial<ChartSpec> = {}) {
  const chart = chartOf(type, values, { annotations, ...spec });
  return fitChartLayout(chart.table, chart.spec, { width: 600, height: 400 });
}

describe("Connectors", () => {
  const segments = [
    [40, 60, 20],
    [30, 20, 50],
  ];
  test("run between the sides of bars that face each other, or from corner to corner", () => {
    const { model, scales } = layOut("stackedBar", segments, [
      { type: "connector", from: at(0), to: at(1) },
      { type: "connector", from: at(2), to: at(0) },
      {
        type: "connector",
        from: { ...at(0, "S2"), corner: "bottomLeft" },
        to: { ...at(1, "S2"), corner: "topRight" },
      },
    ]);
    // A bar takes 1 / 1.8 of its band: in a band of 180 px it is 100 px wide, and half of it is
    // 50.
    const half = (scales.xCatBandwidth() * (1 / 1.8)) / 2;
    const [forth, back, corners] = layoutConnectorAnnotations(model, scales).map(
      ({ segments: [line] }) => line,
    );
    expect(forth.x1).toBeCloseTo(scales.xCat(0) + half);
    expect(forth.x2).toBeCloseTo(scales.xCat(1) - half);
    // This connector runs from category 2 back to 0, so it leaves on the left side and arrives on
    // the right.
    expect(back.x1).toBeCloseTo(scales.xCat(2) - half);
    expect(back.x2).toBeCloseTo(scales.xCat(0) + half);
    expect(corners.x1).toBeCloseTo(scales.xCat(0) - half);
    expect(corners.x2).toBeCloseTo(scales.xCat(1) + half);
    // S2 lies at the foot of the stack: its bottom is at 0 in the first category and its top at 20
    // in the second.
    expect([corners.y1, corners.y2]).toEqual([scales.toPixel(0, 0), scales.toPixel(0, 20)]);
  });

  test("end on the points of a line that runs over stacked bars", () => {
    const connector: Annotation = { type: "connector", from: at(0, "S2"), to: at(1, "S2") };
    const { model, scales } = layOut("stackedBar", segments, [connector], {
      series: { S2: { shape: "line" } },
    });
    const [
      {
        segments: [line],
      },
    ] = layoutConnectorAnnotations(model, scales);
    // As a line, S2 is met at the middle of the category and at its own values, 30 and 20, without
    // S1 being added.
    expect(line).toMatchObject({ x1: scales.xCat(0), y1: scales.toPixel(0, 30), y2: scales.toPixel(0, 20) });
  });
});

describe("Levels", () => {
  test("stand beside the bars, or in the lane they are dropped in", () => {
    const level: Annotation = { type: "level", from: at(0), to: at(2) };
    const { model, scales } = layOut("clusteredBar", [[40, 50, 90]], [level, { ...level, lane: 0.5 }]);
    const [beside, between] = layoutLevelAnnotations(model, scales);
    expect(beside.arrow!.end.x).toBeGreaterThan(scales.xCat(2) + 40);
    // The lane moves only the rail. The arrow still ends at the value of category 2, although it
    // stands between categories 0 and 1.
    expect(between.arrow!.end).toEqual({ x: scales.xCat(0.5), y: scales.toPixel(0, 90) });
    const targets = levelLaneTargets(model, scales, 1)!;
    expect(targets.current).toBe(0.5);
    // Three categories give five lanes, the two halves included, and one more at either end.
    expect(targets.candidates.map(({ lane }) => lane)).toEqual(["left", 0, 0.5, 1, 1.5, 2, "right"]);
  });

  test("set their label beside the arrow when it is too short", () => {
    const { model, scales } = layOut("clusteredBar", [[40, 41]], [{ type: "level", from: at(0), to: at(1) }]);
    const [{ arrow, label }] = layoutLevelAnnotations(model, scales);
    // The values 40 and 41 lie too close for a label on the arrow, and the first place tried
    // beside a right rail is further right.
    expect(label!.x).toBeGreaterThan(arrow!.end.x + 10);
  });
});

// The third and fourth entries name the series of the two anchors; without one, the anchor means
// the whole column. The third case goes from S2 at 228 to the whole second cluster, whose highest
// bar is 171.
test.each<[ChartType, Cell[][], string?, string?]>([
  ["clusteredBar", [[-40, 60]], "S1", "S1"],
  ["clusteredBar", [[-40, 60]]],
  [
    "clusteredBar",
    [
      [210, 165],
      [228, 171],
    ],
    "S2",
  ],
  [
    "stackedBar",
    [
      [20, 25],
      [-12, -8],
    ],
  ],
  ["stackedBar", [[-40, 60]]],
  ["line", [[-40, 60]], "S1", "S1"],
  ["waterfall", [[182, 24]]],
])("A level of a %s chart over %j is as long as its figure says", (type, values, from, to) => {
  const level: Annotation = { type: "level", mode: "abs", from: at(0, from), to: at(1, to) };
  const { model, scales } = layOut(type, values, [level]);
  const [{ arrow, label }] = layoutLevelAnnotations(model, scales);
  // Pixels are turned back into values, end minus start, so the sign of the figure is checked
  // along with its size.
  const length = scales.yLeft.invert(arrow!.end.y) - scales.yLeft.invert(arrow!.start.y);
  expect(Number(label!.text)).toBeCloseTo(length);
});

describe("Reference lines", () => {
  test("follow the mean, and their labels keep off each other and off levels", () => {
    const { model, scales } = layOut(
      "clusteredBar",
      [[40, 60]],
      [
        { type: "refLine", y: 0, source: "mean" },
        { type: "refLine", y: 51 },
        { type: "level", from: at(0), to: at(1) },
      ],
    );
    // The mean of 40 and 60 is 50, and the stored `y` of 0 must not be used. The other line is
    // only one unit away, so two labels set level with their lines would collide.
    const [mean, fixed] = layoutReferenceLines(model, scales);
    expect(mean.label!.text).toBe("Ø 50");
    expect(mean.y1).toBe(scales.toPixel(0, 50));
    expect(rectsOverlap(labelRect(mean.label!), labelRect(fixed.label!))).toBe(false);
    const [{ arrow }] = layoutLevelAnnotations(model, scales);
    expect(labelRect(mean.label!).x).toBeGreaterThan(arrow!.end.x);
  });

  test("stand on the axis, however far from the data, unless the user has set its end", () => {
    const target: Annotation[] = [{ type: "refLine", y: 80 }];
    // The line at 80 lies well above the largest value, 58, so the axis has to grow for it in both
    // orientations.
    for (const type of ["line", "stackedBar", "waterfall"] as const) {
      for (const orientation of ["bottom", "right"] as const) {
        const { model, scales } = layOut(type, [[58, 40]], target, { orientation });
        expect(layoutReferenceLines(model, scales)).toHaveLength(1);
        expect(scales.yLeft.domain()[1]).toBeGreaterThanOrEqual(80);
      }
    }
    // With the axis ending at 60 by the user's choice, a line at 80 has no place in the plot and
    // is left out.
    const { model, scales } = layOut("line", [[58, 40]], target, { axes: { y: { max: 60 } } });
    expect(layoutReferenceLines(model, scales)).toEqual([]);
  });

  test("give a label that stands on the line a backdrop", () => {
    const line: Annotation = { type: "refLine", y: 50 };
    const { model, scales } = layOut(
      "clusteredBar",
      [[90, 20]],
      [
        { ...line, labelLane: 0 },
        { ...line, labelLane: 0.5 },
        { ...line, labelLane: 1, label: { style: { background: "#FFEE00" } } },
        line,
      ],
    );
    // At 50 the first label lies on the bar that reaches 90 and takes its colour. The second
    // stands between the bars, on the white ground. The third has a background of its own, which
    // wins, and the last stands beyond the bars and needs none.
    const [onBar, between, filled, behind] = layoutReferenceLines(model, scales).map(({ label }) => label!);
    expect(onBar.background).toBe(model.series[0].color);
    expect(between.background).toBe("#FFFFFF");
    expect(filled.background).toBe("#FFEE00");
    expect(behind.background).toBeUndefined();
    expect(refLineLabelLaneTargets(model, scales, 3)).toMatchObject({ current: "right" });
  });
});

describe("Trendlines", () => {
  const fitOf = (x: number[], y: number[], spec: Partial<ChartSpec> = {}) => {
    const trendline: Annotation = { type: "trendline", seriesId: "S1", equation: true, rSquared: true };
    const chart = chartOf("scatter", [y], { annotations: [trendline], ...spec });
    // The categories are emptied and the x values are set on the series; `y` has already gone into
    // the table through `chartOf`.
    const table = { ...chart.table, categories: [], series: [{ id: "S1", name: "S1", x }] };
    const { model, scales } = fitChartLayout(table, chart.spec, { width: 600, height: 400 });
    return { scales, line: layoutTrendlines(model, scales)[0] };
  };

  // In the second case the slope is (0.5 + 1.5) / 2 = 1, and the negative intercept is written as
  // a subtraction. In the third, y doesn't vary, so the usual quotient for R² would be 0 / 0; the
  // text must read 1.00.
  test.each([
    [[1, 2, 3], [2, 4, 6], "y = 2.00x + 0.00\nR² = 1.00"],
    [[0, 2], [-1.5, 0.5], "y = 1.00x - 1.50\nR² = 1.00"],
    [[1, 2, 3], [5, 5, 5], "y = 0.00x + 5.00\nR² = 1.00"],
  ])("fit %j to %j", (x, y, text) => {
    expect(fitOf(x, y).line.label!.text).toBe(text);
  });

  test("need two places on the x axis, and end at the edge of the plot", () => {
    // Both points have x = 2, so no slope can be computed and no line is laid out.
    expect(fitOf([2, 2], [1, 5]).line).toBeUndefined();
    const { line, scales } = fitOf([1, 2, 3], [2, 4, 6], { axes: { y: { max: 4 } } });
    // The fit is y = 2x, which meets the axis maximum of 4 at x = 2, so the line stops there and
    // not at the last point, x = 3.
    expect(line.y2).toBeCloseTo(scales.plot.top);
    expect(line.x2).toBeCloseTo(scales.xToPixel(2));
  });

  test("write a formula that is wider than the plot clear of the axis' figures", () => {
    // A plot 60 px wide is narrower than the formula, so the label can't stay inside it. What
    // counts is that its left edge doesn't reach into the figures of the axis.
    const { line, scales } = fitOf([1, 2, 3], [5, 5, 5], {
      layout: { plotWidthPx: 60 },
      axes: { y: { labels: { visible: true } } },
    });
    expect(tightBox(labelRect(line.label!)).x).toBeGreaterThanOrEqual(scales.plot.left);
  });
});
