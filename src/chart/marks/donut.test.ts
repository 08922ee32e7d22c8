/*
 * Checks the geometry of donuts: where slices start, how labels find room beside or on them, and
 * what stands in the hole. Most tests build a render model from a few values and look at the
 * sectors, labels and callout lines computed from it, without drawing. Labels marked as ghosts
 * count as not shown. One test runs the whole layout instead, because there the viewport itself
 * has to grow.
 */
import { describe, expect, test } from "vitest";
import { growRect, rectsOverlap } from "../../base/rect";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { segmentHitsRect } from "../labels/crossingLines";
import { measureText, textRect } from "../labels/labelPlacement";
import { buildRenderModel } from "../layout/buildRenderModel";
import { fitChartLayout } from "../layout/fitLayout";
import { compactTotal, donutCenterText, donutGeometry } from "./donut";
import { donutHolePercent, donutStartAngle } from "./donutSlices";

/**
 * Shows fractions as percents, so that 1 is written as 100%.
 */
const shares = { share: { magnitude: -2, suffix: "%" } };

function donutOf(
  values: (number | string)[],
  spec: Partial<ChartSpec> = {},
  size = { width: 600, height: 300 },
) {
  // Every value becomes a row of its own, and so a series with one category: the slices are S1, S2
  // and so on, and their points "S1:0", "S2:0".
  const chart = chartOf(
    "donut",
    values.map((value) => [value]),
    { formats: shares, ...spec },
  );
  return donutGeometry(buildRenderModel(chart.table, chart.spec, size));
}

/**
 * Settings that put the name of each slice at its end, for S1 up to the given count.
 */
const endNames = (count: number): ChartSpec["series"] =>
  Object.fromEntries(Array.from({ length: count }, (_, i) => [`S${i + 1}`, { label: { place: "end" } }]));

// S1 takes 270 of the 360 degrees. If it is to end at 90, the donut starts at 90 - 270 = -180,
// which is 180. S2 starts 270 degrees on, and 450 - 270 is 180 too. For a series that doesn't
// exist the angle itself is the start.
test.each([
  [{ seriesId: "S1", edge: "end", angle: 90 }, 180],
  [{ seriesId: "S2", edge: "start", angle: 450 }, 180],
  [{ seriesId: "gone", edge: "start", angle: 90 }, 90],
  [undefined, 0],
] as const)("A donut turned by %j starts at %d degrees", (rotation, degrees) => {
  const slices = [
    { id: "S1", value: 3 },
    { id: "S2", value: 1 },
  ];
  expect((donutStartAngle(rotation, slices) * 180) / Math.PI).toBeCloseTo(degrees);
});

test.each([
  [95, 90],
  [33.4, 33],
  [undefined, 0],
])("A hole of %s percent is drawn as %d", (holePercent, expected) => {
  const { spec } = chartOf("donut", [[1]], { donut: { holePercent } });
  expect(donutHolePercent(spec)).toBe(expected);
});

test("Without any value, all slices are alike and have no labels", () => {
  const { isEmpty, sectors, values, names } = donutOf([0, -3, ""], { series: endNames(3) });
  expect(isEmpty).toBe(true);
  // Fixed decimals make equal angles compare as equal, so that the set holds a single size.
  expect(new Set(sectors.map(({ startAngle, endAngle }) => (endAngle - startAngle).toFixed(6))).size).toBe(1);
  expect([...values, ...names]).toEqual([]);
});

describe("Labels beside a donut", () => {
  // The values add up to 100, and the thin slices at the end are neighbours, which crowds their
  // labels.
  const values = [31, 24, 22, 9, 6, 4, 2, 2];
  test.each([
    ["inside", "auto"],
    ["inside", "outside"],
    ["outside", "auto"],
    ["callout", "auto"],
  ] as const)("fit into the chart and keep off each other: %s, %s", (sliceLabels, position) => {
    const size = { width: 600, height: 300 };
    const spec = {
      donut: { sliceLabels },
      series: endNames(values.length),
      labels: { segments: { visible: true, position } },
    };
    const { values: valueLabels, names, outerRadius } = donutOf(values, spec, size);
    expect(outerRadius).toBeGreaterThan(60);
    // Boxes are made a little smaller, so that labels which merely touch don't count as
    // overlapping.
    const boxes = [...valueLabels, ...names]
      .filter(({ ghost }) => !ghost)
      .map((label) => growRect(textRect(label, measureText(label.text, 14)), -2));
    // The names alone make no more than one box per slice, so more boxes prove that values are
    // shown as well, and the checks below can't pass on an empty chart.
    expect(boxes.length).toBeGreaterThan(values.length);
    for (const [i, box] of boxes.entries()) {
      expect(box.x).toBeGreaterThan(0);
      expect(box.x + box.width).toBeLessThan(size.width);
      expect(box.y).toBeGreaterThan(0);
      expect(box.y + box.height).toBeLessThan(size.height);
      // Looking only at later boxes compares each pair once and no box with itself.
      expect(boxes.slice(i + 1).filter((other) => rectsOverlap(box, other))).toEqual([]);
    }
  });
});

test("Names and values of thin slices stand on one line each, and no line runs through another", () => {
  const spec = { donut: { sliceLabels: "outside" as const }, series: endNames(6) };
  const { values, names, callouts } = donutOf([1, 1, 1, 1, 60, 36], spec, { width: 430, height: 300 });
  const boxes = [...values, ...names].map((label) =>
    growRect(textRect(label, measureText(label.text, 14)), -3),
  );
  // Equal heights in the same order mean that each value shown stands level with the name of its
  // slice.
  expect(values.filter(({ ghost }) => !ghost).map(({ y }) => y)).toEqual(names.map(({ y }) => y));
  expect(callouts).toHaveLength(6);
  for (const { points } of callouts) {
    for (const [i, { x: x2, y: y2 }] of points.entries()) {
      // A line piece joins a point to the one before it, which the first point doesn't have.
      if (i === 0) continue;
      const line = { x1: points[i - 1].x, y1: points[i - 1].y, x2, y2, width: 1 };
      expect(boxes.filter((box) => segmentHitsRect(line, box))).toEqual([]);
    }
  }
});

test("A value without room comes back where the user pins it", () => {
  // Twenty slices from 25 down to 6 on a small chart: only the smallest loses its value.
  const values = Array.from({ length: 20 }, (_, i) => 25 - i);
  const missing = (points?: ChartSpec["points"]) =>
    donutOf(values, { points }, { width: 300, height: 200 }).values.flatMap(({ ghost, key }) =>
      ghost ? key : [],
    );
  expect(missing()).toEqual(["S20:0"]);
  // An offset of 0 moves nothing, but its presence alone pins the label.
  expect(missing({ "S20:0": { label: { offset: { dxPx: 0, dyPx: 0 } } } })).toEqual([]);
});

test("A donut of fixed size keeps it, whatever its labels need", () => {
  const { table, spec } = chartOf("donut", [[3], [2], [1]], {
    series: endNames(3),
    layout: { plotWidthPx: 200 },
  });
  // The plot of 200 px is larger than the 150 px on offer, so the viewport has to grow, with room
  // left over for the names.
  const { scales, viewport } = fitChartLayout(table, spec, { width: 150, height: 150 });
  expect(scales.plot.right - scales.plot.left).toBeCloseTo(200);
  expect(viewport.width).toBeGreaterThan(260);
  expect(scales.plot.left).toBeGreaterThan(0);
});

test("An exploded slice moves out with its label", () => {
  const place = (exploded: boolean) => {
    // Two equal slices from 0 degrees on are halves, and the middle of the first points straight
    // to the right. Its shift is therefore all in x, a tenth of the outer radius.
    const { sectors, values, outerRadius } = donutOf([1, 1], { points: { "S1:0": { exploded } } });
    return { shift: sectors[0].shift.x, x: values[0].x, radius: outerRadius };
  };
  const [home, out] = [place(false), place(true)];
  expect(out.shift).toBeCloseTo(0.1 * out.radius);
  expect(out.x - home.x).toBeCloseTo(out.shift);
});

test("The text in the hole", () => {
  expect([1_234_567, 2500, -1500, 999, 12.346, Number.POSITIVE_INFINITY].map(compactTotal)).toEqual([
    "1.2M",
    "2.5k",
    "-1.5k",
    "999",
    "12.35",
    "0",
  ]);
  // The largest share is shown, not the sum: 50 / 130 is 38 percent, while both together would be
  // 62.
  expect(donutCenterText("pct", [{ share: 30 / 130 }, { share: 50 / 130 }], 130)).toBe("38%");
  expect(donutCenterText("pct", [], 0)).toBe("0%");
  expect(donutCenterText("none", [], 5)).toBeUndefined();
  expect(donutCenterText("total", [], 0.485 + 0.515, shares.share)).toBe("100%");
});
