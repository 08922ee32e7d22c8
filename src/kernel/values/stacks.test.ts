import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { Anchor, AnchorAt, Cell, ChartType } from "../model/chartModel";
import { anchorLevel, anchorValue } from "./anchorValues";
import { axisValueStops } from "./axisStops";
import { barRatios } from "./barRatios";
import { categoryPercent, categoryTotals, hundredPercentBases, stackExtent, stackSegments } from "./stacks";
import { valueAxisMax, valueAxisMin } from "./valueExtent";
import { computeWaterfall } from "./waterfall";

test("values stack from the last series up, negative ones downward, lines stay flat", () => {
  const { table, spec } = chartOf("stackedBar", [[5], [-3], [4]]);
  const ends = () => stackSegments(table, spec, 0).map(({ bottom, top }) => [bottom, top]);
  expect(ends()).toEqual([
    [0, 4],
    [-3, 0],
    [4, 9],
  ]);
  expect(stackExtent(table, spec, 0)).toEqual([-3, 9]);
  spec.series = { S2: { shape: "line", axis: "y2" } };
  expect(ends()).toEqual([
    [0, 4],
    [4, 4],
    [4, 9],
  ]);
});

test("shares refer to the category's own 100 %, where the sheet gives one", () => {
  const { table, spec } = chartOf("stackedBar100", [
    [1, 0],
    [3, 0],
  ]);
  const tops = () => stackSegments(table, spec, 0).map((segment) => segment.top);
  expect(tops()).toEqual([75, 100]);
  table.totals = [8];
  expect(tops()).toEqual([37.5, 50]);
  expect([categoryPercent(table, spec, 0), categoryPercent(table, spec, 1)]).toEqual([50, 100]);
  expect(axisValueStops(spec, table)).toEqual([0, 37.5, 50]);
});

test("lone bars are shares of all, as the slices of a pie are", () => {
  const { table, spec } = chartOf("clusteredBar", [[30, 10, -60]]);
  expect(hundredPercentBases(table, spec)).toEqual([100, 100, 100]);
});

test("percentages aren't added to amounts, even to those that come to nothing", () => {
  const { table, spec } = chartOf("stackedBar", [
    [100, 0, ""],
    [0.2, 0.2, 0.2],
    [20, "", 0.1],
    [0, 0, 0],
  ]);
  const rate = { magnitude: -2 } as const;
  table.formats = [[{ decimals: 2 }], [rate, rate, rate], [null, null, rate]];
  expect(categoryTotals(table, spec)).toEqual([120, 0, expect.closeTo(0.3)]);
});

test("gains and losses fill a column in percent together", () => {
  const { table, spec } = chartOf("stackedBar100", [[30], [-10]]);
  expect(stackSegments(table, spec, 0).map(({ bottom, top }) => [bottom, top])).toEqual([
    [0, 25],
    [25, 100],
  ]);
  expect(categoryPercent(table, spec, 0)).toBe(100);
});

test("a waterfall runs on from step to step, and totals stand on the axis", () => {
  const { table, spec } = chartOf("waterfall", [[10, 5, -3, "e"]]);
  const steps = computeWaterfall(table, spec);
  expect(steps.start).toEqual([0, 10, 15, 12]);
  expect(steps.end).toEqual([10, 15, 12, 12]);
  expect(steps.isTotal).toEqual([false, false, false, true]);
  expect([steps.assistBySeries[0], steps.mainBySeries[0]]).toEqual([
    [0, 10, 12, 0],
    [10, 5, 3, 12],
  ]);
  expect(axisValueStops(spec, table)).toEqual([0, 10, 12, 15]);
});

test("a total below zero hangs from the axis and belongs to the first series that marks it", () => {
  const { table, spec } = chartOf("waterfall", [
    [-4, 9],
    [0, " E "],
  ]);
  const steps = computeWaterfall(table, spec);
  expect([steps.bottom[1], steps.top[1], steps.end[1]]).toEqual([-4, 0, -4]);
  expect(steps.mainBySeries).toEqual([
    [4, 0],
    [0, 4],
  ]);
  expect(anchorLevel(table, spec, { categoryIndex: 1, seriesId: "S2", at: "end" })).toBe(-4);
  expect([valueAxisMin(table, spec), valueAxisMax(table, spec)]).toEqual([-4, 0]);
});

test.each<[ChartType, Cell[][], Omit<Anchor, "at">, Partial<Record<AnchorAt, number>>, number]>([
  ["stackedBar", [[2], [6]], { categoryIndex: 0, seriesId: "S1" }, { bottom: 6, middle: 7, top: 8 }, 8],
  ["stackedBar", [[2], [6]], { categoryIndex: 0 }, { bottom: 0, middle: 4, top: 8 }, 8],
  ["stackedBar", [[2], [6]], { categoryIndex: 4 }, { top: 0 }, 0],
  ["clusteredBar", [[2], [6]], { categoryIndex: 0, seriesId: "S2" }, { middle: 3, end: 6 }, 6],
  ["line", [[2], [6]], { categoryIndex: 0 }, { bottom: 2, middle: 4, top: 6 }, 6],
  ["waterfall", [[9, -4]], { categoryIndex: 1, seriesId: "S1" }, { start: 9, end: 5, top: 9 }, -4],
  ["waterfall", [[9, -4, "e"]], { categoryIndex: 2 }, { start: 5, bottom: 0, end: 5 }, 5],
  ["stackedBar", [[2]], { categoryIndex: 0, seriesId: "gone" }, { middle: 0 }, 2],
])("anchors of %s %j at %j", (type, values, anchor, levels, value) => {
  const { table, spec } = chartOf(type, values);
  const found = Object.keys(levels).map((at) => [
    at,
    anchorLevel(table, spec, { ...anchor, at: at as AnchorAt }),
  ]);
  expect(Object.fromEntries(found)).toEqual(levels);
  expect(anchorValue(table, spec, anchor)).toBe(value);
});

test("bars and gaps fill the band of a category", () => {
  const clustered = barRatios(chartOf("clusteredBar", []).spec, 3);
  expect(clustered.categoryGapRatio).toBeCloseTo(0.2105, 4);
  expect(clustered.clusterBarRatio).toBeCloseTo(0.2632, 4);
  expect(barRatios(chartOf("stackedBar", []).spec, 3).singleBarRatio).toBeCloseTo(1 - 0.4444, 4);
});
