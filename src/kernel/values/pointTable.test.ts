import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import {
  bubbleRadius,
  logAxisDomain,
  logTicks,
  maxBubbleSize,
  padDomainForBubbles,
  scatterToCategoryTable,
  toPointTable,
} from "./pointTable";

test("the rows of a table become x, y and size of bubbles", () => {
  const { table, spec } = chartOf("bubble", [
    [1, 2],
    [3, ""],
    [5, 6],
  ]);
  table.formats = [
    [{ decimals: 1 }, null],
    [{ decimals: 2 }, null],
    [null, null],
  ];
  const bubbles = toPointTable(table, "bubble", spec);
  const series = { id: "S1", name: "Series 1", x: [1, 2], pointLabels: ["A", "B"] };
  expect(bubbles).toEqual({
    categories: [],
    series: [{ ...series, sizes: [5, 6] }],
    values: [[3, ""]],
    formats: [[{ decimals: 2 }, null]],
  });
  const single = chartOf("bubble", [[1, 2]]).table;
  expect(toPointTable(single, "bubble", spec)).toEqual({
    categories: [],
    series: [series],
    values: [[1, 2]],
  });
});

test("numeric categories become x values, names become point labels, and both come back", () => {
  const { table, spec } = chartOf("scatter", [[7, 8]]);
  const named = toPointTable(table, "scatter", spec);
  expect(named.series[0]).toMatchObject({ x: [1, 2], pointLabels: ["A", "B"] });
  const years = toPointTable({ ...table, categories: ["2019", "2020"] }, "scatter", spec);
  expect(years.series[0]).toMatchObject({ x: [2019, 2020], pointLabels: ["", ""] });
  expect([named, years].map((points) => scatterToCategoryTable(points).categories)).toEqual([
    ["A", "B"],
    ["2019", "2020"],
  ]);
  expect(scatterToCategoryTable({ ...named, series: [{ id: "S1", name: "" }] }).categories).toEqual([
    "1",
    "2",
  ]);
});

test("points of two series share a category only if they share a name", () => {
  const { table, spec } = chartOf("scatter", [
    [1, 2],
    [3, 4],
  ]);
  const points = toPointTable(table, "scatter", spec);
  points.series[1].pointLabels = ["B", "C"];
  points.formats = [
    [null, null],
    [{ prefix: "€" }, null],
  ];
  expect(scatterToCategoryTable(points)).toMatchObject({
    categories: ["A", "B", "C"],
    values: [
      [1, 2, ""],
      ["", 3, 4],
    ],
    formats: [
      [null, null, null],
      [null, { prefix: "€" }, null],
    ],
  });
});

test("the area of a bubble grows with its size", () => {
  const radii = (sizes: (number | string)[]) =>
    sizes.map((size) => bubbleRadius(size, maxBubbleSize([sizes]), 40));
  expect(radii([25, "100", 0, -4, ""])).toEqual([20, 40, 0, 0, 0]);
  expect(radii([""])).toEqual([20]);
});

test("a range makes room for the circles at its ends", () => {
  const [low, high] = padDomainForBubbles([0, 100], [10, 20], 200);
  const pxPerUnit = 200 / (high - low);
  expect((0 - low) * pxPerUnit).toBeCloseTo(10, 1);
  expect((high - 100) * pxPerUnit).toBeCloseTo(20, 1);
});

test("a logarithmic axis spans whole decades, one at least", () => {
  expect([logAxisDomain([3, -5, 450]), logAxisDomain([]), logAxisDomain([], 20, 20)]).toEqual([
    [1, 1000],
    [1, 10],
    [20, 200],
  ]);
  expect([logTicks(1, 1000), logTicks(2, 9)]).toEqual([[1, 10, 100, 1000], [2]]);
});
