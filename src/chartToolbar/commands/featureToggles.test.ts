import { expect, test } from "vitest";
import type { ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartAccessOf } from "../../testing/chartAccessOf";
import { chartOf } from "../../testing/chartOf";
import {
  type ChartToggleId,
  chartFeatureState,
  type FeatureMemo,
  toggleChartFeature,
} from "./featureToggles";

function chart(type: ChartType, spec: Partial<ChartSpec> = {}) {
  const values = [
    [20_000, 30_000],
    [10_000, 5000],
  ];
  const { getSpec, getTable, updateSpec } = chartAccessOf(chartOf(type, values, spec));
  const memo: FeatureMemo = {};
  return {
    spec: getSpec,
    toggle: (id: ChartToggleId) => toggleChartFeature(id, updateSpec, memo),
    state: (id: ChartToggleId) => chartFeatureState(id, getSpec(), getTable()),
  };
}

const calendar = { start: "2026-01-01", end: "2026-04-01" };

test.each<[ChartType, ChartToggleId]>([
  ["stackedBar", "values"],
  ["bubble", "values"],
  ["line", "values"],
  ["mekko", "totals"],
  ["donut", "legend"],
  ["line", "seriesLabels"],
  ["waterfall", "autoConnectors"],
  ["stackedBar100", "hundredMarker"],
  ["bubble", "plotBox"],
  ["scatter", "trendline"],
  ["harveyBall", "xaxis"],
  ["scatter", "yaxis"],
  ["gantt", "ganttSeparators"],
  ["gantt", "ganttWeekends"],
  ["custom", "footnote"],
  ["line", "yAxisTitle"],
])("on a %s chart, %s flips and flips back", (type, id) => {
  const { toggle, state } = chart(type, { gantt: { calendar } });
  const { pressed } = state(id);
  toggle(id);
  expect(state(id)).toEqual({ shown: true, pressed: !pressed, disabled: false });
  toggle(id);
  expect(state(id).pressed).toBe(pressed);
});

test.each<[ChartType, ChartToggleId]>([
  ["agenda", "title"],
  ["clusteredBar", "totals"],
  ["line", "totals"],
  ["stackedBar", "y2AxisTitle"],
  ["stackedBar", "trendline"],
])("a %s chart has no %s to switch", (type, id) => {
  const { toggle, spec } = chart(type);
  const before = spec();
  expect(toggle(id)).toBeUndefined();
  expect(spec()).toEqual(before);
});

test("the values of bars and of the lines among them go together", () => {
  const { toggle, spec } = chart("clusteredBar", { series: { S2: { shape: "line" } } });
  toggle("values");
  expect(spec().labels).toEqual({ segments: { visible: true }, points: { visible: true } });
});

test("series names that were hidden come back in the legend, in the chart's text style", () => {
  const { toggle, spec } = chart("stackedBar", { labels: { totals: { style: { fontSize: 11 } } } });
  toggle("legend");
  toggle("legend");
  expect(spec().series?.S2.label).toEqual({ place: "legend" });
  expect(spec().legend).toEqual({ label: { visible: true, style: { fontSize: 11 } } });
});

test("a value axis that is off keeps its title and range, and a new one has a format for the data", () => {
  const [y, y2] = [{ title: { text: "EUR" } }, { title: { text: "%" }, max: 5 }];
  const format = { magnitude: 3, suffix: "k" };
  const { toggle, spec } = chart("stackedBar", {
    axes: { y, y2 },
    formats: { value: { ...format, decimals: 1 } },
  });
  toggle("yaxis");
  expect(spec().axes).toMatchObject({ y: { ...y, labels: { visible: true } }, y2 });
  expect(spec().axes?.y?.labels?.format).toEqual(format);
  toggle("yaxis");
  expect(spec().axes).toEqual({ y, y2 });
});

test.each<[ChartType, ChartToggleId]>([
  ["clusteredBar", "legend"],
  ["clusteredBar", "yaxis"],
  ["stackedBar", "xaxis"],
  ["scatter", "yaxis"],
  ["scatter", "xaxis"],
])("a %s chart whose %s is switched off and on again is as before", (type, id) => {
  const shown = { visible: true };
  const axis = {
    line: shown,
    labels: { ...shown, style: { color: "red" } },
    grid: shown,
    title: { text: "EUR" },
  };
  const { toggle, spec } = chart(type, {
    axes: { x: { ...axis, labels: { hidden: [1], ...shown } }, y: { ...axis, max: 90_000 } },
    legend: { label: shown, groups: [{ id: "legend", position: "lt" }, { id: "second" }] },
    series: { S1: { label: { place: "legend", group: "second" } }, S2: { label: { place: "legend" } } },
  });
  const before = structuredClone(spec());
  toggle(id);
  expect(spec()).not.toEqual(before);
  toggle(id);
  const places = ({ series }: ChartSpec) => [series?.S1.label?.group, series?.S2?.label?.place ?? "legend"];
  expect({ ...spec(), series: places(spec()) }).toEqual({ ...before, series: places(before) });
});

test("an axis of a scatter chart keeps its range while it is off", () => {
  const { toggle, spec } = chart("scatter", {
    axes: { x: { min: 0, labels: { visible: true }, title: { text: "X" } } },
  });
  toggle("xaxis");
  expect(spec().axes).toEqual({ x: { min: 0 } });
});

test("switching automatic connectors removes those placed by hand, and no other annotation", () => {
  const ends = { from: { categoryIndex: 0 }, to: { categoryIndex: 1 } };
  const { toggle, spec } = chart("waterfall", {
    annotations: [
      { type: "connector", ...ends },
      { type: "delta", ...ends },
    ],
  });
  toggle("autoConnectors");
  expect(spec()).toMatchObject({ waterfallConnectors: "off", annotations: [{ type: "delta" }] });
  toggle("autoConnectors");
  expect(spec().annotations).toEqual([
    { type: "delta", ...ends },
    { type: "connector", ...ends },
  ]);
});

test("trendlines return with their looks", () => {
  const line = { type: "trendline", seriesId: "S2", equation: true } as const;
  const { toggle, spec } = chart("scatter", { annotations: [line] });
  toggle("trendline");
  toggle("trendline");
  expect(spec().annotations).toEqual([line]);
});

test("a caption returns with its text and look; a new one has a default text", () => {
  const title = { text: "Revenue", fontSize: 20 };
  const { toggle, spec } = chart("bubble", { title });
  expect([toggle("title"), toggle("title"), toggle("xAxisTitle")]).toEqual([
    undefined,
    "title",
    "xAxisTitle",
  ]);
  expect(spec()).toMatchObject({ title, axes: { x: { title: { text: "X" } } } });
});
