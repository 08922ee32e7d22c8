/*
 * Checks legends from the chart's specification down to their place in pixels. Most tests send a
 * small table through fitChartLayout and then ask the fitted model for its legend views, its
 * attached blocks or their origins. Block layout is also called directly at a set font size, which
 * bypasses the fitting to a share of the chart. The drop target is tested on plain rectangles
 * without a model. Expected numbers repeat the margins and gaps of the layout code, so changing
 * those constants means changing them here too.
 */
import { expect, test } from "vitest";
import type { ChartSpec, LegendGroup, SeriesPlace } from "../../kernel/model/chartModel";
import { fitChartLayout } from "./fitLayout";
import { layoutLegendBlock } from "./legendBlock";
import { attachedLegendLayouts } from "./legendLayout";
import { attachedLegendOrigin, legendDropTarget } from "./legendPlacement";
import { legendViews } from "./legendViews";

/**
 * The change is spread last, so a series entry in it replaces the generated one as a whole, label
 * places included.
 */
function layout(seriesCount: number, change: Partial<ChartSpec> = {}, place: SeriesPlace = "legend") {
  const series = Array.from({ length: seriesCount }, (_, i) => ({
    id: `S${i + 1}`,
    name: `Series ${i + 1}`,
  }));
  // Two categories with rising values: S1 gets [1, 1], S2 gets [2, 3], S3 gets [3, 5].
  const table = { categories: ["A", "B"], series, values: series.map((_, i) => [i + 1, 2 * i + 1]) };
  const spec: ChartSpec = {
    version: "2.0.0",
    type: "stackedBar",
    data: { kind: "embedded" },
    series: Object.fromEntries(series.map(({ id }) => [id, { label: { place } }])),
    ...change,
  };
  return fitChartLayout(table, spec, { width: 600, height: 300 });
}

/**
 * Returns a fragment to spread into a specification; its order decides which group stands nearest
 * to the edge.
 */
const groups = (...list: LegendGroup[]) => ({ legend: { groups: list } });

test("a legend shows the colour of all bars, and not that of a highlighted one", () => {
  const fills = (points: ChartSpec["points"], type: ChartSpec["type"] = "stackedBar") =>
    legendViews(layout(2, { type, points }).model)[0].items.map(({ fill }) => fill);
  const [first, second] = fills({});
  // Only one of the two bars of S1 is red, so the legend keeps the usual colour.
  expect(fills({ "S1:0": { fill: "#ff0000" } })).toEqual([first, second]);
  // Both categories of S1 now share the red fill, which makes it the colour of the series.
  expect(fills({ "S1:0": { fill: "#ff0000" }, "S1:1": { fill: "#ff0000" } })).toEqual(["#ff0000", second]);
  // In a donut the fill of the first point is enough to colour the entry.
  expect(fills({ "S1:0": { fill: "#ff0000" } }, "donut")[0]).toBe("#ff0000");
});

test("series named beside the plot move into the legend when their names no longer fit its height", () => {
  // With three series the names fit beside the plot, so no legend group arises at all.
  expect(legendViews(layout(3, {}, "start").model)).toEqual([]);
  expect(legendViews(layout(14, {}, "start").model)[0].items).toHaveLength(14);
});

test("a legend with large texts gets smaller before it leaves no room for the chart", () => {
  const series = Array.from({ length: 9 }, (_, i) => ({ id: `S${i + 1}`, name: `Region ${i + 1}` }));
  const table = { categories: [""], series, values: series.map(() => [1]) };
  const spec: ChartSpec = {
    version: "2.0.0",
    type: "donut",
    data: { kind: "embedded" },
    text: { size: 20 },
    ...groups({ id: "legend", position: "rt" }),
  };
  const { model } = fitChartLayout(table, spec, { width: 290, height: 200 });
  // Destructuring also proves that the group was kept: a band of more than twice its allowed share
  // is dropped, and block would then be read from undefined.
  const [{ block }] = attachedLegendLayouts(model);
  // No entry may be lost in making the texts smaller.
  expect(block.entries).toHaveLength(9);
  expect(block.width).toBeLessThan(200);
});

test("a legend with large texts beside a narrow plot keeps short words whole", () => {
  const series = [{ id: "S1", name: "Sonstige betriebliche Aufwendungen" }];
  const table = { categories: ["A", "B"], series, values: [[1, 2]] };
  const spec: ChartSpec = {
    version: "2.0.0",
    type: "clusteredBar",
    data: { kind: "embedded" },
    text: { size: 16 },
    ...groups({ id: "legend", position: "rt" }),
  };
  const { model } = fitChartLayout(table, spec, { width: 290, height: 340 });
  const [{ block }] = attachedLegendLayouts(model);
  // The pattern ends at the second line break, so the first two words must be whole while the last
  // one may still be split.
  expect(block.entries[0].text).toMatch(/^Sonstige\nbetriebliche\n/);
});

test.each(["rt", "bc"] as const)(
  "a legend at %s shows in a small chart too, and leaves most of it to the plot",
  (position) => {
    const names = [
      "Industrial manufacturing",
      "Telecommunications",
      "Consumer goods and retail",
      "Financial services",
    ];
    // The names are used twice under different ids, which gives eight entries.
    const series = [...names, ...names].map((name, i) => ({ id: `S${i + 1}`, name }));
    const table = { categories: [""], series, values: series.map(() => [1]) };
    const spec: ChartSpec = {
      version: "2.0.0",
      type: "donut",
      data: { kind: "embedded" },
      ...groups({ id: "legend", position }),
    };
    const { model } = fitChartLayout(table, spec, { width: 300, height: 200 });
    const [{ block }] = attachedLegendLayouts(model);
    expect(block.entries).toHaveLength(8);
    // None of the names contains a hyphen, so one in an entry could only come from splitting a
    // word.
    expect(block.entries.some(({ text }) => text.includes("-"))).toBe(false);
    expect(block.fontSize).toBeGreaterThanOrEqual(8);
    // The bounds are half of the chart's 300 px width and half of its 200 px height.
    expect(position === "rt" ? block.width : block.height).toBeLessThan(position === "rt" ? 150 : 100);
  },
);

test("groups on one side stand behind each other, the first at the chart's edge", () => {
  const { model, scales } = layout(2, {
    ...groups({ id: "legend", position: "rt" }, { id: "legend2", position: "rm" }),
    series: { S1: { label: { place: "legend" } }, S2: { label: { place: "legend", group: "legend2" } } },
  });
  const [first, second] = attachedLegendLayouts(model).map((each) => ({
    ...attachedLegendOrigin(model, each, scales.plot, []),
    width: each.block.width,
  }));
  // The first group has no inset, so its right edge lies exactly one side margin of 18 px from the
  // chart's edge.
  expect(first.x + first.width).toBe(600 - 18);
  // The inset of the second group is the rounded-up band of the first: its width plus 10 px.
  expect(second.x + second.width).toBeCloseTo(600 - 18 - Math.ceil(first.width + 10));
  expect(second.x).toBeGreaterThan(scales.plot.right);
});

test("a row that is full goes on below, a column that is full beside", () => {
  const blockOf = (group: LegendGroup) => {
    const { model } = layout(20, groups(group));
    // At size 14 an entry of one line is 14.75 px high and the gap 5.25 px, so entries follow each
    // other every 20 px.
    return layoutLegendBlock(model, legendViews(model)[0], 14);
  };
  const row = blockOf({ id: "legend", position: "bc" });
  expect(row.width).toBeLessThanOrEqual(600 - 2 * 18);
  expect(new Set(row.entries.map(({ y }) => y)).size).toBeGreaterThan(1);

  const column = blockOf({ id: "legend", position: "rt" });
  // Of the 300 px, 14 stay free at each end. Thirteen entries take 13 * 20 - 5.25 = 254.75 px and
  // a fourteenth would need 274.75, more than 272, so the other seven start a second column.
  expect(column.height).toBeLessThanOrEqual(300 - 2 * 14);
  expect(new Set(column.entries.map(({ x }) => x)).size).toBe(2);

  const detached = blockOf({
    id: "legend",
    layout: "column",
    detached: { xPx: 0, yPx: 0, width: 100, height: 100 },
  });
  // A detached column has no height limit from the chart, so all twenty entries stay in one
  // column.
  expect(new Set(detached.entries.map(({ x }) => x)).size).toBe(1);
});

test("legends keep clear of annotations", () => {
  // An obstacle is given as left, top, right and bottom.
  const place = (position: LegendGroup["position"], obstacle: [number, number, number, number]) => {
    const { model, scales } = layout(2, groups({ id: "legend", position }));
    const [minX, minY, maxX, maxY] = obstacle;
    const [group] = attachedLegendLayouts(model);
    return attachedLegendOrigin(model, group, scales.plot, [{ minX, minY, maxX, maxY }]);
  };
  // The legend is a single row, so its top lands 6 px below the obstacle.
  expect(place("bc", [200, 200, 400, 295]).y).toBe(295 + 6);
  // This obstacle ends at x = 20, far left of the centred legend, and must not move it.
  expect(place("bc", [0, 200, 20, 295]).y).toBeLessThan(295);
  // A legend at the top right moves down below an obstacle in its corner.
  expect(place("rt", [480, 0, 600, 60]).y).toBe(60 + 6);
});

// In the second case the box starts at 76 of 160 free pixels, 4 px from the middle, and snaps to
// 0.5. In the third it starts at 60, 20 px off, and keeps 60 / 160. The last box is wider than the
// plot and therefore counts as centred.
test.each([
  [{ x: 560, y: 130, width: 60, height: 40 }, "rm", 0.5],
  [{ x: 560, y: 126, width: 60, height: 40 }, "rm", 0.5],
  [{ x: 560, y: 110, width: 60, height: 40 }, "rm", 60 / 160],
  [{ x: 90, y: 270, width: 100, height: 20 }, "bl", 0],
  [{ x: 300, y: 20, width: 900, height: 20 }, "tc", 0.5],
])("a legend dropped at %o docks at %s", (dragged, position, along) => {
  const plot = { left: 100, right: 600, top: 50, bottom: 250 };
  const target = legendDropTarget(dragged, plot, { x: 0, y: 0, width: 620, height: 300 });
  expect(target.position).toBe(position);
  expect(target.along).toBeCloseTo(along);
});
