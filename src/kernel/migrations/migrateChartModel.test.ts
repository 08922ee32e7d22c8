import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { Cell, ChartModel, ChartType } from "../model/chartModel";
import { migrateChartModel } from "./migrateChartModel";
import { numberFormatFromPattern } from "./patternFormat";
import { appVersion, compareVersions } from "./versions";

/** A chart as an older version stored it. */
function stored(type: ChartType, values: Cell[][], spec: object): ChartModel {
  const model = chartOf(type, values);
  return { table: model.table, spec: { ...model.spec, version: "", ...spec } };
}

function upgraded(type: ChartType, values: Cell[][], spec: object) {
  const once = migrateChartModel(stored(type, values, spec)).model;
  expect(once.spec.version).toBe(appVersion());
  expect(migrateChartModel(once)).toEqual({ model: once, migrated: false });
  const { version: _, type: _type, data: _data, ...settings } = once.spec;
  return { table: once.table, spec: settings };
}

test.each([
  ["1.9", "1.9.0", 0],
  ["1.10", "1.9.0", 1],
  ["1.5.3", "1.5.4", -1],
  ["2.0.0-beta", "1.0", -1],
  ["", undefined, 0],
] as const)("version %s against %s", (a, b, order) => {
  expect(compareVersions(a, b)).toBe(order);
});

test("a chart of a recent version comes back as it is", () => {
  const model = stored("line", [[1]], { version: "1.9.0", background: "#fff" });
  expect(migrateChartModel(model).model).toBe(model);
});

test("upgrading leaves the stored chart alone", () => {
  const model = stored("stackedBar", [[1]], { background: "#fff", lineMarkers: true });
  const before = structuredClone(model);
  expect(migrateChartModel(model).migrated).toBe(true);
  expect(model).toEqual(before);
});

test("steps run by the version that wrote the chart", () => {
  const label = { format: { pattern: "#,##0%" } };
  const share = (version: string) =>
    migrateChartModel(stored("stackedBar", [[1]], { version, labels: { segments: label } })).model.spec
      .formats;
  expect(share("1.5.2")?.value).toEqual({ magnitude: -2, suffix: "%", showZero: true });
  expect(share("1.5.3")?.value).toEqual({ suffix: "%", showZero: true });
});

// What each kind of old setting has become, with all that was there before gone.
test.each<[string, ChartType, Cell[][], object, object]>([
  [
    "a default legend gives way to names beside the bars",
    "stackedBar",
    [[1], [2]],
    { legend: { mode: "attached" }, labels: { segments: { format: { pattern: "#,##0.0" } } } },
    { legend: {}, labels: { segments: {} }, formats: { value: { decimals: 1 } } },
  ],
  [
    "a moved legend keeps its place",
    "clusteredBar",
    [[1], [2]],
    { legend: { mode: "attached", attachedPosition: "bottom", attachedAlong: 0.5 } },
    { legend: { groups: [{ id: "legend", position: "bc", along: 0.5 }] } },
  ],
  [
    "a floating legend stays where it is",
    "line",
    [[1]],
    { legend: { mode: "detached", detached: { xPx: 5, yPx: 6, width: 70, height: 20 } } },
    {
      legend: { groups: [{ id: "legend", detached: { xPx: 5, yPx: 6, width: 70, height: 20 } }] },
      series: { S1: { label: { place: "legend" } } },
    },
  ],
  ["gaps of stacks", "stackedBar", [[1]], { bars: { gapCategories: "40%" } }, { bars: { gapWidth: 67 } }],
  [
    "gaps of clusters",
    "clusteredBar",
    [[1], [1], [1]],
    { bars: { gapCategories: "20%", gapSeries: "10%" } },
    { bars: { gapWidth: 80, seriesGap: 10 } },
  ],
  ["gaps as numbers", "stackedBar", [[1]], { bars: { gapCategories: 40 } }, { bars: { gapWidth: 67 } }],
  [
    "default gaps are not kept",
    "stackedBar",
    [[1]],
    { bars: { gapSeries: "30%", gapCategories: "40%" } },
    {},
  ],
  [
    "labels beyond a segment stay on their side of the axis",
    "stackedBar",
    [[5, -5]],
    { orientation: "horizontal", labels: { segments: { position: "above" } } },
    {
      orientation: "horizontal",
      labels: { segments: {} },
      points: { "S1:0": { label: { position: "right" } }, "S1:1": { label: { position: "left" } } },
    },
  ],
  [
    "lines of a combined chart",
    "stackedBar",
    [[1], [2]],
    {
      seriesType: { S2: "line" },
      independentScales: true,
      colors: { series: { S1: "#111" }, items: { "S1:0": "#222" } },
      styles: { series: { S2: { fill: "#333" } }, items: { "S1:0": { outline: { width: 2 } } } },
    },
    {
      series: { S1: { color: "#111" }, S2: { color: "#333", shape: "line", axis: "y2" } },
      points: { "S1:0": { fill: "#222", outline: { width: 2 } } },
    },
  ],
  [
    "of two labels of one bar, the visible kind wins",
    "stackedBar",
    [[1]],
    {
      labels: {
        items: {
          "segments:S1:0": { text: "seen" },
          "points:S1:0": { text: "unseen", position: "left" },
          "totals::0": { text: "sum" },
        },
      },
    },
    {
      labels: { items: { "totals::0": { text: "sum" } } },
      points: { "S1:0": { label: { text: "seen", position: "left" } } },
    },
  ],
  [
    "series without labels",
    "line",
    [[1], [2]],
    { labels: { points: { exclude: { seriesIds: ["S2"] } } } },
    { labels: { points: {} }, series: { S2: { values: { visible: false } } } },
  ],
  [
    "a waterfall prints signs only where it did before",
    "waterfall",
    [[1]],
    { labels: { segments: { format: { pattern: "#,##0" } } } },
    { labels: { segments: {} }, formats: { value: { showZero: true, sign: "negative" } } },
  ],
  [
    "automatic connectors replace drawn ones, but not styled ones",
    "waterfall",
    [[1, 2]],
    {
      annotations: [
        { type: "connector", from: { categoryIndex: 0, at: "end" }, to: { categoryIndex: 1, at: "start" } },
        {
          type: "connector",
          from: { categoryIndex: 0, at: "end" },
          to: { categoryIndex: 1, at: "start" },
          line: { color: "red" },
        },
      ],
    },
    { annotations: [expect.objectContaining({ line: { color: "red" } })] },
  ],
  [
    "growth rates keep their wording",
    "stackedBar",
    [[1, 2]],
    {
      annotations: [
        { type: "cagr", label: { format: { pattern: "+#,##% p.a.", scale: 0.01 } } },
        { type: "cagr", label: { format: { pattern: "+#,##0%", scale: 0.01 } } },
      ],
    },
    {
      annotations: [
        { type: "cagr", label: { format: { magnitude: -2, sign: "always", suffix: "%" } } },
        {
          type: "cagr",
          label: {
            format: { magnitude: -2, sign: "always", suffix: "%", showZero: true },
            template: [{ kind: "cagr" }],
          },
        },
      ],
    },
  ],
  [
    "old default looks of annotations and texts",
    "stackedBar",
    [[1, 2]],
    {
      annotations: [
        {
          type: "delta",
          line: { width: 1, color: "RGB(0, 0, 0)" },
          label: { format: { scale: 0.01, pattern: "#,##%" } },
        },
      ],
      labels: { totals: { style: { fontSize: 12, fontFamily: "Inter, sans-serif", color: "red" } } },
    },
    { annotations: [{ type: "delta" }], labels: { totals: { style: { color: "red" } } } },
  ],
  [
    "axis titles",
    "stackedBar",
    [[1]],
    {
      orientation: "left",
      axes: { x: { title: { position: "middle" } }, y: { title: { position: "end" } } },
    },
    {
      orientation: "left",
      axes: {
        x: { title: { position: "besideMiddle", rotation: 90 } },
        y: { title: { position: "belowEnd" } },
      },
    },
  ],
  [
    "a pattern without digits was a text",
    "stackedBar",
    [[1]],
    { labels: { items: { "totals::0": { format: { pattern: " – " } } } } },
    { labels: { items: { "totals::0": { text: "–" } } } },
  ],
  [
    "agenda settings",
    "agenda",
    [["", ""]],
    {
      agenda: {
        source: "manual",
        columns: [{ kind: "time" }, { kind: "owner", hidden: true }],
        active: "S1",
        layout: "twoColumn",
      },
    },
    {
      agenda: {
        source: "manual",
        columns: [{ place: "left" }, { hidden: true }],
        highlight: ["S1"],
        layout: "list",
        grid: { columns: 2 },
      },
    },
  ],
])("%s", (_, type, values, spec, result) => {
  expect(upgraded(type, values, spec).spec).toEqual(result);
});

test("a donut gets a series for each slice, with its colour and the place of its name", () => {
  const { table, spec } = upgraded("donut", [[3, 4]], {
    colors: { items: { "S1:1": "#123456" } },
    legend: { mode: "seriesLabels", seriesLabelSide: "end" },
    labels: { categories: { visible: true, exclude: { series: ["S2"] } } },
  });
  expect(table.series.map(({ name }) => name)).toEqual(["A", "B"]);
  expect(spec.series).toEqual({
    S1: { label: { place: "end" } },
    S2: { color: "#123456", label: { place: "hidden" } },
  });
});

test("a bubble chart's rows become points", () => {
  const { table, spec } = upgraded(
    "bubble",
    [
      [1, 2],
      [3, 4],
      [50, 60],
    ],
    {
      trendline: true,
      orientation: "bottom",
      bubble: { maxRadiusPx: 32 },
      annotations: [{ type: "delta" }],
      labels: { points: { visible: false } },
    },
  );
  expect(table).toEqual({
    categories: [],
    series: [{ id: "S1", name: "Series 1", x: [1, 2], sizes: [50, 60], pointLabels: ["A", "B"] }],
    values: [[3, 4]],
  });
  expect(spec).toEqual({
    annotations: [{ type: "trendline", seriesId: "S1" }],
    labels: { points: { visible: false }, categories: { visible: true } },
  });
});

test("an old plan keeps its bars, milestones, dates and looks", () => {
  const { table, spec } = upgraded("gantt", [], {
    gantt: {
      months: [{ name: "march" }],
      years: [{ name: "2024" }],
      showYearRow: true,
      header: { showWeek: false },
      weeks: 10,
      phaseLabel: "Phase",
      gridLines: { visible: false },
      rows: [
        {
          id: "r:1",
          name: "Design",
          bars: [
            { start: 0, len: 2, color: "#aabbcc", showLabel: true },
            { start: 1.5, len: 1, form: "arrow", progressPct: 40 },
          ],
        },
        { id: "r2", name: "Build", bars: [{ start: 4, len: 1, outline: { width: 2 } }] },
      ],
      milestones: [{ rowId: "r2", week: 5, shape: "star", name: "Go", labelAnchor: "right" }],
      bands: [{ id: "b", start: 1, end: 2, label: "Holidays", labelAnchor: "top" }],
      dateLines: [{ id: "d", week: 3, dashed: true, color: "red" }],
      today: { color: "blue" },
      reviewMarks: [{ id: "m", week: 6, label: "Review" }],
    },
  });
  const text = (content: string) => ({ visible: true, template: [{ kind: "text", text: content }] });
  expect(table).toEqual({
    corner: "Phase",
    categories: ["Start", "End", "Start 2", "End 2", "Milestone"],
    series: [
      { id: "r:1", name: "Design" },
      { id: "r2", name: "Build" },
    ],
    values: [
      ["2024-03-01", "2024-03-15", "2024-03-12", "2024-03-19", ""],
      ["2024-03-29", "2024-04-05", "", "", "2024-04-05"],
    ],
    textColumns: [0, 1, 2, 3, 4],
  });
  expect(spec.points).toEqual({
    "r:1:0": { fill: "#aabbcc", label: text("Design") },
    "r2:0": { outline: { width: 2 } },
    "r2:4": { label: { ...text("Go"), position: "right" } },
  });
  expect(spec.gantt).toMatchObject({
    calendar: {
      start: "2024-03-01",
      end: "2024-05-10",
      scales: { year: { show: true }, month: { show: true }, week: { show: false } },
      separators: { primary: null, secondary: null },
    },
    items: { "r:1:2": { form: "chevron", progress: 40 }, "r2:4": { marker: "diamond" } },
    shades: [{ id: "b", from: "2024-03-08", to: "2024-03-15", label: { position: "above" } }],
    footer: {
      milestones: [
        { id: "d", date: "2024-03-22", marker: "none", line: { color: "red", dash: [3, 3] } },
        { id: "today", date: "today", line: { color: "blue" } },
        { id: "m", date: "2024-04-12", line: null, label: text("Review") },
      ],
    },
  });
});

test.each([
  [{ pattern: "#,##0" }, { showZero: true }],
  [{ pattern: "0.0#" }, { decimals: 2, grouping: false, trim: true, showZero: true }],
  [
    { pattern: "+#,##0.0%", scale: 0.01 },
    { decimals: 1, magnitude: -2, sign: "always", suffix: "%" },
  ],
  [
    { pattern: "€ #,##.# m", scale: 1e6 },
    { decimals: 1, magnitude: 6, prefix: "€ ", suffix: " m", trim: true },
  ],
  [{ pattern: "–" }, undefined],
])("the pattern %o reads as %o", (pattern, format) => {
  expect(numberFormatFromPattern(pattern)).toEqual(format);
});
