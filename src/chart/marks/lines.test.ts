/*
 * Checks the path strings and marker keys that line charts produce, without drawing anything. Each
 * test passes values through one helper, which builds the render model and scales as a pair to
 * spread into the functions under test. With the default axis a value v lies at y = 100 - v, so
 * expected paths can be worked out by hand.
 */
import { describe, expect, test } from "vitest";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { buildRenderModel } from "../layout/buildRenderModel";
import { scalesInPlot } from "../layout/scales";
import { lineAreas, lineMarkers, linePaths } from "./lines";
import { lineMarkerAttributes } from "./markAttrs";

/** In a plot of 400 × 100 px, with values from 0 to 100 unless the chart sets its own. */
function laidOut(values: (number | string)[][], spec: Partial<ChartSpec> = {}) {
  // The spread comes last, so a test that passes `axes` replaces the default range as a whole.
  const chart = chartOf("line", values, { axes: { y: { min: 0, max: 100 } }, ...spec });
  const model = buildRenderModel(chart.table, chart.spec, { width: 400, height: 100 });
  return [model, scalesInPlot(model, { left: 0, right: 400, top: 0, bottom: 100 })] as const;
}

describe("An empty cell", () => {
  const values = [[10, 20, "", 40, 50]];
  test.each([
    ["break", "M0,90L100,80M300,60L400,50"],
    ["skip", "M0,90L100,80L300,60L400,50"],
  ] as const)("with line gaps set to %s", (lineGaps, path) => {
    const chart = laidOut(values, { lineGaps });
    expect(linePaths(...chart)[0].d).toBe(path);
    // Keys keep the category index, so the empty third cell leaves a hole at 2 in both modes.
    expect(lineMarkers(...chart).map(({ key }) => key)).toEqual(["S1:0", "S1:1", "S1:3", "S1:4"]);
  });
});

test("A square marker has corners until the chart's points are given a roundness", () => {
  const [marker] = lineMarkers(...laidOut([[10]], { series: { S1: { marker: "square" } } }));
  const isRounded = (roundness?: number) => `${lineMarkerAttributes(marker, roundness).d}`.includes("a");
  expect([isRounded(), isRounded(0.5)]).toEqual([false, true]);
});

test("Areas reach to zero, or to the edge next to it, with the largest at the back", () => {
  const values = [
    [10, 20],
    [60, 60],
  ];
  // The absolute sums are 120 for S2 and 30 for S1, so S2 comes first and is painted beneath.
  const areas = lineAreas(...laidOut(values, { lineFill: true }));
  expect(areas.map(({ key, d }) => [key, d])).toEqual([
    ["S2", "M0,40L400,40L400,100L0,100Z"],
    ["S1", "M0,90L400,80L400,100L0,100Z"],
  ]);
  // Zero lies below this axis, so the area closes at the bottom edge, y = 100.
  const [above] = lineAreas(...laidOut([[60, 80]], { lineFill: true, axes: { y: { min: 50, max: 100 } } }));
  expect(above.d).toBe("M0,80L400,40L400,100L0,100Z");
  expect(lineAreas(...laidOut(values))).toEqual([]);
});

test("In a horizontal chart, lines run down the page and their areas across it", () => {
  const chart = laidOut([[25, 50]], { orientation: "right", lineFill: true });
  expect(linePaths(...chart)[0].d).toBe("M100,0L200,100");
  expect(lineAreas(...chart)[0].d).toBe("M100,0L200,100L0,100L0,0Z");
});

test("A line beyond the end of its axis is cut at the edge of the plot, and so is its area", () => {
  // 150 lies at y = -50, so both segments cross the top edge halfway, at x = 100 and 300.
  const chart = laidOut([[50, 150, 50]], { lineFill: true });
  expect(linePaths(...chart)[0].d).toBe("M0,50L100,0M300,0L400,50");
  // The area has no gap: its middle point is clamped to 200,0.
  expect(lineAreas(...chart)[0].d).toBe(
    "M0,50L100,0L200,0L300,0L400,50L400,100L300,100L200,100L100,100L0,100Z",
  );
  // Crossings added to the path get no markers.
  expect(lineMarkers(...chart).map(({ key }) => key)).toEqual(["S1:0", "S1:2"]);
});
