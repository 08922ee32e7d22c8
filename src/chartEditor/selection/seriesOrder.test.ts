/*
 * Checks the order that sorting gives the series of a stacked bar, and what moves with a swapped
 * series. The ids tell where a series went, and an order that already fits must return the very
 * same model.
 */
import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import { sortSeriesAtCategory, swapSeries } from "./seriesOrder";

/**
 * One category for S1 to S4. "e" is no number and counts as 0, "12.5" counts as 12.5, and the two
 * fives must keep their order.
 */
const VALUES = [[5], ["e"], ["12.5"], [5]];

test.each([
  ["firstAtBottom", "desc", "S3 S1 S4 S2"],
  ["firstAtBottom", "asc", "S2 S1 S4 S3"],
  [undefined, "desc", "S2 S1 S4 S3"],
] as const)("stacked %s, %s gives %s", (stackOrder, direction, ids) => {
  const sorted = sortSeriesAtCategory(chartOf("stackedBar", VALUES, { stackOrder }), 0, direction);
  expect(sorted.table.series.map(({ id }) => id).join(" ")).toBe(ids);
  expect(sortSeriesAtCategory(sorted, 0, direction)).toBe(sorted);
});

test("a swapped series takes its values and formats along, and goes past neither end", () => {
  const { table, spec } = chartOf("stackedBar", [[1], [2]]);
  const model = { spec, table: { ...table, formats: [[{ decimals: 2 }]] } };
  expect(swapSeries(model, 0, 1)?.table).toMatchObject({
    values: [[2], [1]],
    formats: [[], [{ decimals: 2 }]],
  });
  expect([swapSeries(model, 0, -1), swapSeries(model, 1, 1)]).toEqual([undefined, undefined]);
});
