/*
 * Switches features of small charts off and on and compares the specs before and after. The helper
 * `chart` holds one spec and one memo for all the toggles of a test, so that a second toggle can
 * bring back what the first removed. The table-driven tests cover the flip itself and its refusal.
 * The others check what a round trip keeps, drops or seeds from the rest of the chart.
 */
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
  // Lives as long as the helper's chart; a fresh memo for each toggle would lose the removed texts
  // and looks.
  const memo: FeatureMemo = {};
  return {
    spec: getSpec,
    toggle: (id: ChartToggleId) => toggleChartFeature(id, updateSpec, memo),
    // Reads the spec anew at each call, so it shows the state after the latest toggle.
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
  // The calendar is there for the gantt rows: without one their toggles change nothing and the
  // flip would fail.
  const { toggle, state } = chart(type, { gantt: { calendar } });
  const { pressed } = state(id);
  toggle(id);
  expect(state(id)).toEqual({ shown: true, pressed: !pressed, disabled: false });
  toggle(id);
  expect(state(id).pressed).toBe(pressed);
});

// The rows meet both guards. Totals of a line chart are shown but disabled, while the others, such
// as a second axis title without a second axis, aren't offered.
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
  // S2 is a line among bars, so its figures belong to the `points` labels and the bars' to
  // `segments`.
  const { toggle, spec } = chart("clusteredBar", { series: { S2: { shape: "line" } } });
  toggle("values");
  expect(spec().labels).toEqual({ segments: { visible: true }, points: { visible: true } });
});

test("series names that were hidden come back in the legend, in the chart's text style", () => {
  const { toggle, spec } = chart("stackedBar", { labels: { totals: { style: { fontSize: 11 } } } });
  toggle("legend");
  toggle("legend");
  // The names come back in the legend whatever place they had before they were hidden.
  expect(spec().series?.S2.label).toEqual({ place: "legend" });
  // The legend had no style of its own, so it takes the first one found among the chart's labels,
  // here that of the totals.
  expect(spec().legend).toEqual({ label: { visible: true, style: { fontSize: 11 } } });
});

test("a value axis that is off keeps its title alone, so that the bars fit their figures", () => {
  const [y, y2] = [{ title: { text: "EUR" } }, { title: { text: "%" } }];
  const format = { magnitude: 3, suffix: "k" };
  const { toggle, spec } = chart("stackedBar", {
    axes: { y: { ...y, max: 10, labels: { visible: true } }, y2: { ...y2, max: 5 } },
    formats: { value: { ...format, decimals: 1 } },
  });
  toggle("yaxis");
  // Both value axes go with the one toggle, and `max` with them; a limit left behind would still
  // scale bars that no axis explains.
  expect(spec().axes).toEqual({ y, y2 });
  toggle("yaxis");
  expect(spec().axes).toMatchObject({ y: { ...y, labels: { visible: true } }, y2 });
  // The unit comes from the chart's value format. Its `decimals: 1` is left out, as the steps of
  // the axis decide on decimals.
  expect(spec().axes?.y?.labels?.format).toEqual(format);
});

test("an axis that is switched on again shows line and labels, in their former looks", () => {
  const [line, labels] = [{ style: { color: "red" } }, { style: { fontSize: 9 } }];
  const { toggle, spec } = chart("clusteredBar", {
    axes: { x: { line: { visible: true, ...line }, labels: { visible: false, hidden: [1], ...labels } } },
  });
  toggle("xaxis");
  toggle("xaxis");
  // Only the styles return from the former axis. The single label hidden by hand, `hidden: [1]`,
  // is shown again.
  expect(spec().axes?.x).toEqual({
    line: { visible: true, ...line },
    ticks: { visible: false },
    labels: { visible: true, ...labels },
  });
});

test("a legend that is switched on again stands where it stood, and names every series", () => {
  const groups = [{ id: "legend", position: "lt" as const }, { id: "second" }];
  const { toggle, spec, state } = chart("clusteredBar", {
    legend: { label: { visible: true }, groups },
    series: { S1: { label: { place: "hidden" } }, S2: { label: { group: "second" } } },
  });
  toggle("legend");
  expect(state("legend").pressed).toBe(false);
  toggle("legend");
  expect(spec()).toMatchObject({ legend: { groups }, series: { S2: { label: { group: "second" } } } });
  // S1 was hidden by hand before, but switching on names it too. Its entry vanishes because
  // nothing in it differs from the default.
  expect(spec().series?.S1).toBeUndefined();
});

test("an axis of a scatter chart keeps its range while it is off", () => {
  const { toggle, spec } = chart("scatter", {
    axes: { x: { min: 0, labels: { visible: true }, title: { text: "X" } } },
  });
  toggle("xaxis");
  // The range decides where points lie, so it outlasts the axis; the title goes with the line and
  // labels.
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
  // Returning connectors are appended, so the delta now comes first.
  expect(spec().annotations).toEqual([
    { type: "delta", ...ends },
    { type: "connector", ...ends },
  ]);
});

test("every series gets a trendline, with the looks that it had", () => {
  const line = { type: "trendline", seriesId: "S2", equation: true } as const;
  const { toggle, spec } = chart("scatter", { annotations: [line] });
  toggle("trendline");
  toggle("trendline");
  // S2 gets its remembered line with the equation, S1 a plain one, in the order of the series.
  expect(spec().annotations).toEqual([{ type: "trendline", seriesId: "S1" }, line]);
});

test("a caption returns with its text and look; a new one has a default text", () => {
  const title = { text: "Revenue", fontSize: 20 };
  const { toggle, spec } = chart("bubble", { title });
  // The calls run from left to right: off, on, then a new axis title. Only a toggle that adds a
  // caption returns its id.
  expect([toggle("title"), toggle("title"), toggle("xAxisTitle")]).toEqual([
    undefined,
    "title",
    "xAxisTitle",
  ]);
  expect(spec()).toMatchObject({ title, axes: { x: { title: { text: "X" } } } });
});
