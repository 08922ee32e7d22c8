/*
 * Checks the names of series beside the plot: how they are spread, which mark they belong to and
 * when they get a leader line. Most tests lay out a whole chart in a fixed size and look at the
 * labels that come out. The first one tests the packing on its own with plain numbers.
 */
import { expect, test } from "vitest";
import type { ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { layoutReferenceLines } from "../annotations/referenceLines";
import { packVertically } from "../labels/packVertically";
import { fitChartLayout } from "../layout/fitLayout";
import { seriesLabelSlots, seriesLabels } from "./seriesLabels";

const SIZE = { width: 500, height: 300 };

/**
 * Returns model and scales as a pair, so that a test can spread them into the functions it checks.
 */
function laidOut(type: ChartType, values: (number | string)[][], spec: Partial<ChartSpec> = {}) {
  const chart = chartOf(type, values, spec);
  const { model, scales } = fitChartLayout(chart.table, chart.spec, SIZE);
  return [model, scales] as const;
}

// Blocks of 20 with a gap of 4 need centres 24 apart. Two that both want 50 move to 38 and 62. At
// the top the first centre can't be above 10, at the bottom the last can't be below 90.
test.each([
  ["apart from each other", [20, 60], [20, 60]],
  ["around their mean place", [50, 50], [38, 62]],
  ["at the top of the room", [2, 4], [10, 34]],
  ["at its bottom", [98, 99], [66, 90]],
])("Names stand %s", (_, wishes, centres) => {
  const blocks = wishes.map((wantedCentre) => ({ height: 20, wantedCentre }));
  expect(packVertically(blocks, 4, 0, 100)).toEqual(centres);
});

test("Names stand left of the first column, also of a series that has no value there", () => {
  const labels = seriesLabels(
    ...laidOut("stackedBar", [
      [10, 10],
      ["", 10],
      [0, 10],
      [40, 10],
    ]),
  );
  // The names come from top to bottom, so the series order shows that no name was dropped or
  // swapped.
  expect(labels.map(({ key }) => key)).toEqual(["S1", "S2", "S3", "S4"]);
  expect(labels.every(({ x, anchor }) => x > 0 && anchor === "end")).toBe(true);
  // S3 has a segment of no height, which its name can't stay beside once its neighbours push it
  // away. The segment of S4 is tall enough to keep its name.
  expect(labels[2].leader).toBeDefined();
  expect(labels[3].leader).toBeUndefined();
});

test("A line is named at its last point, clear of a value axis on that side", () => {
  const spec = { axes: { y: { labels: { visible: true } } } };
  const [model, scales] = laidOut(
    "line",
    [
      [10, 20, ""],
      [50, 60, 70],
    ],
    spec,
  );
  const [high, low] = seriesLabels(model, scales);
  expect([high.key, low.key]).toEqual(["S2", "S1"]);
  // S1 has no third value, so its name belongs at its second point, with the value 20.
  expect(low.y).toBeCloseTo(scales.toPixel(0, 20), 0);
  const [start, end] = seriesLabelSlots(model, scales, "S1");
  expect(start.x).toBeLessThan(scales.plot.left - 20);
  expect(end.x).toBeGreaterThan(scales.plot.right);
});

test("A donut and a horizontal chart have no names beside the plot", () => {
  expect(
    seriesLabels(...laidOut("donut", [[1], [2]], { series: { S1: { label: { place: "end" } } } })),
  ).toEqual([]);
  expect(seriesLabels(...laidOut("stackedBar", [[1], [2]], { orientation: "right" }))).toEqual([]);
});

// The line at 41 runs between the ends at 43 and 39, just where names would crowd out its label.
test("Names of lines let the label of a reference line stand at its line", () => {
  const values = [47, 43, 39, 35].map((last) => [10, last]);
  const [model, scales] = laidOut("line", values, { annotations: [{ type: "refLine", y: 41 }] });
  const [{ y1, label }] = layoutReferenceLines(model, scales);
  expect(Math.abs((label?.y ?? 0) - y1)).toBeLessThan(14);
});
