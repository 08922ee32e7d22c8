import { describe, expect, test } from "vitest";
import type { ChartStyleRules } from "../deck/style/chartRules";
import { DEFAULT_PALETTE } from "../kernel/model/palette";
import { type ChartArgsOptions, chartArgsToModel } from "./chartArgsToModel";
import { parseCreateChartInput } from "./chartInput";
import type { ChartFrame } from "./frameRules";

const THEME: ChartStyleRules = { series: [...DEFAULT_PALETTE], text: "#111827", axis: "#6b7280" };

interface Making {
  rules?: Partial<ChartStyleRules>;
  frame?: ChartFrame;
  options?: ChartArgsOptions;
}

/** Rows by the name of their series. */
type Rows = Record<string, (number | string)[]>;

function make(chart_type: string, categories: string[], rows: Rows, args: object = {}, making: Making = {}) {
  const table = {
    categories,
    series: Object.keys(rows).map((name) => ({ name })),
    values: Object.values(rows),
  };
  const input = parseCreateChartInput({ chart_type, table, ...args });
  return chartArgsToModel(input, { ...THEME, ...making.rules }, making.frame, making.options);
}

const at = (category_index: number, series_index?: number) => ({ category_index, series_index });
const countries = ["Germany", "France", "Other", "Italy"];

test("one series of bars and the slices of a donut are sorted, and anchors go along", () => {
  const annotations = [{ kind: "delta", from: at(0), to: at(3) }];
  const { table, spec } = make("clusteredBar", countries, { S: [5, 9, 20, 7] }, { annotations });
  expect(table.categories).toEqual(["France", "Italy", "Germany", "Other"]);
  expect(table.values).toEqual([[9, 7, 5, 20]]);
  expect(spec.annotations).toMatchObject([{ from: { categoryIndex: 2 }, to: { categoryIndex: 1 } }]);
  const donut = make("donut", countries, { S: [5, 9, 20, 7] });
  expect(donut.table.series.map(({ name }) => name)).toEqual(["France", "Italy", "Germany", "Other"]);
});

test.each<[string, string, string[], Rows, object]>([
  ["on request", "clusteredBar", ["A", "B"], { S: [1, 2] }, { sort: "none" }],
  ["of periods", "clusteredBar", ["Q1 24", "Q2 24"], { S: [1, 2] }, {}],
  ["of weekdays", "clusteredBar", ["Mon", "Tue"], { S: [1, 2] }, {}],
  ["of a funnel", "stackedBar", ["Lead", "→ Deal"], { S: [1, 2] }, {}],
  ["of several series", "clusteredBar", ["A", "B"], { S: [1, 2], T: [1, 2] }, {}],
])("the given order %s stays", (_, type, categories, rows, args) => {
  expect(make(type, categories, rows, args).table.categories).toEqual(categories);
});

test.each([
  [
    [0.071, 0.075, 0.085],
    [0.06, 0.09],
  ],
  [
    [0.42, 0.43, 0.45],
    [0.41, 0.45],
  ],
  [
    [90, 95, 100],
    [86, 100],
  ],
])("the axis of lines at %j goes from %j", (values, [min, max]) => {
  const { spec } = make("line", ["2023", "2024", "2025"], { Margin: values });
  expect(spec.axes?.y).toMatchObject({ min, max });
});

describe("annotations", () => {
  const years = ["2020", "2021", "2022"];

  test.each<[string, string, string[], Rows, object, string]>([
    [
      "a yearly rate",
      "stackedBar",
      years,
      { A: [60, 65, 71], B: [40, 45, 50] },
      { kind: "cagr", from: at(0), to: at(2) },
      "CAGR 2020→2022: +10% CAGR",
    ],
    [
      "the yearly rate of totals that are drawn equally high",
      "stackedBar100",
      years,
      { A: [60, 65, 71], B: [40, 45, 50] },
      { kind: "cagr", from: at(0), to: at(2) },
      "CAGR 2020→2022: +10% CAGR",
    ],
    [
      "the rate of one series",
      "stackedBar",
      ["Q1", "Q2", "Q3"],
      { A: [100, 110, 121], B: [40, 45, 50] },
      { kind: "cagr", from: at(0, 0), to: at(2, 0) },
      "CAGR Q1→Q3 A: +10% per period",
    ],
    [
      "a change",
      "line",
      years,
      { A: [10, 11, 12] },
      { kind: "delta", from: at(0, 0), to: at(2, 0) },
      "Delta 2020→2022 A: +20%",
    ],
    [
      "a change too small to see",
      "line",
      years,
      { A: [1000, 1000, 1001] },
      { kind: "delta", from: at(0, 0), to: at(2, 0) },
      "Delta 2020→2022 A: +0%",
    ],
    [
      "a difference",
      "clusteredBar",
      years,
      { A: [10, 11, 12] },
      { kind: "delta", mode: "abs", from: at(0, 0), to: at(2, 0) },
      "Delta 2020→2022 A: +2 (+20%)",
    ],
    [
      "the share of one series, in points",
      "stackedBar100",
      years,
      { A: [300, 300, 400], B: [700, 700, 600] },
      { kind: "delta", from: at(0, 0), to: at(2, 0) },
      "Delta 2020→2022 A: +10 pts",
    ],
  ])("%s becomes a fact", (_, type, categories, rows, annotation, fact) => {
    const { facts, notes } = make(type, categories, rows, { annotations: [annotation] });
    expect(facts.at(-1)).toBe(fact);
    expect(notes).toEqual([]);
  });

  test("the growth of a total leaves out the line over its bars", () => {
    const args = {
      line_series: ["Margin, %"],
      annotations: [{ kind: "delta", from: at(0), to: at(2) }],
    };
    const { facts } = make(
      "stackedBar",
      years,
      { A: [4, 5, 6], B: [1, 1, 1], "Margin, %": [14, 14, 14] },
      args,
    );
    expect(facts.at(-1)).toBe("Delta 2020→2022: +40%");
  });

  test.each<[string, Rows, object, string]>([
    [
      "line",
      { A: [4, 5, 4] },
      { kind: "delta", from: at(0), to: at(2) },
      "Dropped delta annotation (2020→2022): no change between anchors.",
    ],
    [
      "line",
      { A: [-4, 5, 4] },
      { kind: "cagr", from: at(0), to: at(2) },
      "Dropped cagr annotation (2020→2022): both ends must be positive.",
    ],
    [
      "scatter",
      { A: [4, 5, 7] },
      { kind: "level", from: at(0), to: at(2) },
      "Dropped level annotation: scatter charts don't draw it; use refLine, or name the change in the slide's title.",
    ],
    [
      "line",
      { A: [4, 5, 4] },
      { kind: "delta", from: at(0), to: at(7) },
      "Dropped delta annotation (2020→category 7): an anchor has no value.",
    ],
    [
      "clusteredBar",
      { A: [0, 5, 4] },
      { kind: "delta", mode: "pct", from: at(0), to: at(2) },
      "Delta 2020→2022 forced to abs mode: a percentage change is meaningless from a non-positive anchor value.",
    ],
    [
      "clusteredBar",
      { A: [4, 5, 6], B: [1, 2, 4] },
      { kind: "delta", from: at(0), to: at(2) },
      "Dropped delta annotation (2020→2022): the chart doesn't show what it compares. Clustered bars and lines have no totals: give both ends a series_index. Stacks have one for all series: give the ends two categories.",
    ],
    [
      "mekko",
      { A: [4, 5, 4] },
      { kind: "refLine", value: 3 },
      "annotations do not apply to a mekko chart; ignored",
    ],
  ])("in a %s chart of %j, %j brings a note", (type, rows, annotation, note) => {
    expect(make(type, years, rows, { annotations: [annotation] }).notes).toEqual([note]);
  });

  test("an arrow for one series of a stack stands on the totals and names it", () => {
    const annotations = [{ kind: "cagr", from: at(0, 1), to: at(2, 1) }];
    const { spec } = make("stackedBar", years, { A: [1, 2, 3], B: [100, 110, 121] }, { annotations });
    expect(spec.annotations).toMatchObject([
      { from: { categoryIndex: 0 }, to: { categoryIndex: 2 }, comparedSeriesId: "s2" },
    ]);
    expect(spec.annotations?.[0]).not.toHaveProperty("from.seriesId");
  });

  test("a band takes two lines, and an axis break finds the largest gap", () => {
    const annotations = [{ kind: "band", from: 40, to: 10 }, { kind: "axisBreak" }];
    const { spec } = make(
      "clusteredBar",
      ["A", "B", "C"],
      { S: [1, 2, 50] },
      { annotations, unit: "%", sort: "none" },
    );
    expect(spec.annotations).toMatchObject([
      { type: "refLine", y: 10, label: { visible: false } },
      { type: "refLine", y: 40, label: { text: "40–10%" } },
      { type: "axisBreak", from: expect.closeTo(6.8), to: expect.closeTo(45.2) },
    ]);
    const flat = make("clusteredBar", ["A"], { S: [0] }, { annotations: [{ kind: "axisBreak" }] });
    expect(flat.spec.annotations ?? []).toEqual([]);
  });

  test("are proposed on request, where the sender has none", () => {
    const options = { autoCallout: true };
    const rows = { A: [100, 20, 15] };
    const proposed = make("stackedBar", years, rows, {}, { options });
    expect(proposed).toMatchObject({ autoCallout: "cagr", axisBreak: { kind: "axisBreak" } });
    expect(proposed.spec.annotations?.map(({ type }) => type)).toEqual(["cagr", "axisBreak"]);
    const declined = make("stackedBar", years, rows, { annotations: [] }, { options });
    expect(declined).not.toHaveProperty("autoCallout");
  });
});

describe("colours", () => {
  test("a highlight greys the others, and the remainder most of all", () => {
    const { spec } = make(
      "clusteredBar",
      ["X"],
      { A: [1], B: [2], Other: [3] },
      { highlight: { series: ["B"] } },
    );
    expect(spec.series).toMatchObject({
      s1: { color: "#CBD5E1" },
      s2: { color: { accent: 3 } },
      s3: { color: "#E2E8F0" },
    });
    const office = { rules: { series: ["#4472C4", "#ED7D31", "#A5A5A5", "#FFC000"] } };
    const shown = make("clusteredBar", ["X"], { A: [1], B: [2] }, { highlight: { series: ["B"] } }, office);
    expect(shown.spec.series?.s2.color).toEqual({ accent: 4 });
    const style = { rules: { muteOthers: false } };
    const kept = make("clusteredBar", ["X"], { A: [1], B: [2] }, { highlight: { series: ["B"] } }, style);
    expect(kept.spec.series).toBeUndefined();
    expect(kept.notes).toEqual([expect.stringContaining("highlight not applied")]);
  });

  test("what a style highlights can be told apart", () => {
    const rows = { A: [1, 2], B: [2, 3], C: [3, 4] };
    const making = { rules: { highlight: "#2563eb" } };
    const highlighted = (highlight: object) =>
      make("stackedBar", ["X", "Y"], rows, { highlight }, making).spec;
    const colors = Object.values(highlighted({ series: ["A", "B"] }).series ?? {}).map(({ color }) => color);
    expect(colors[0]).toBe("#2563eb");
    expect(new Set(colors).size).toBe(3);
    expect(Object.keys(highlighted({ categories: ["Y"] }).points ?? {})).toEqual(["s1:0", "s2:0", "s3:0"]);
  });

  test("a slice keeps its colour by the name it has in the table", () => {
    const args = { colors: { Italy: "#123456" }, highlight: { categories: ["France"] }, sort: "none" };
    const { spec } = make("donut", countries, { S: [1, 2, 3, 4] }, args);
    const colors = ["S1", "S2", "S3", "S4"].map((id) => spec.series?.[id].color);
    expect(colors).toEqual(["#CBD5E1", { accent: 3 }, "#94A3B8", "#123456"]);
  });

  test("an unknown name is refused with the names there are", () => {
    const colors = { Revenue: "#1F4E79" };
    expect(() => make("clusteredBar", ["X"], { A: [1], B: [2] }, { colors })).toThrow(
      new Error('colors: unknown name "Revenue"; use one of: A, B'),
    );
  });

  test("charts of a learned style begin with the colour that the company uses most", () => {
    const rules = { series: ["#B9975B", "#839527", "#E6DDD2"], ownRamp: true, isRanked: true };
    const colorsOf = (type: string, values: Record<string, number[]>) =>
      Object.values(make(type, ["X"], values, {}, { rules }).spec.series ?? {}).map(({ color }) => color);
    expect(colorsOf("stackedBar", { A: [1] })).toEqual(["#B9975B"]);
    expect(colorsOf("clusteredBar", { A: [1], B: [2] })).toEqual(["#B9975B", "#839527"]);
    // The last series stands on the axis.
    expect(colorsOf("stackedBar", { A: [1], B: [2] })).toEqual(["#839527", "#B9975B"]);
    expect(colorsOf("line", { A: [1], B: [2] })).toEqual(["#B9975B", "#839527"]);
  });

  test("the company's names and its single colour win over the palette", () => {
    const rules = { namedColors: { "Net revenue": "#0000AA", EBITDA: "#00AA00" }, singleColor: "#AA0000" };
    const args = { line_series: ["EBITDA margin"] };
    const { spec } = make("clusteredBar", ["X"], { "net-revenue": [1], "EBITDA margin": [2] }, args, {
      rules,
    });
    expect(spec.series).toMatchObject({ s1: { color: "#0000AA" }, s2: { color: "#00AA00" } });
    const single = make("line", ["X"], { A: [1] }, {}, { rules });
    expect(single.spec.series?.s1.color).toBe("#AA0000");
  });
});

test("the sender hears of a target that is meant for a line and lies above the bars' axis", () => {
  const notesAt = (value: number) =>
    make(
      "stackedBar",
      ["A", "B"],
      { V: [1.2, 0.9], M: [5.1, 5.4] },
      {
        line_series: ["M"],
        annotations: [{ kind: "refLine", value }],
      },
    ).notes;
  expect(notesAt(5)).toEqual([expect.stringContaining("refLine 5")]);
  expect(notesAt(1)).toEqual([]);
});

test("lines over bars have an axis of their own and run above the bars", () => {
  const combo = (type: "clusteredBar" | "stackedBar") =>
    make(type, ["A", "B"], { V: [40, 60], M: [5.1, 5.4] }, { line_series: ["M"] });
  const { spec, notes } = combo("clusteredBar");
  expect(notes).toEqual([expect.stringContaining("stackedBar")]);
  expect(combo("stackedBar").notes).toEqual([]);
  expect(spec.series?.s2).toMatchObject({ shape: "line", axis: "y2" });
  expect(spec.axes?.y).toMatchObject({ min: 0, max: expect.closeTo(109.09) });
  const loss = make("stackedBar", ["A", "B"], { V: [-4, 60], W: [9, 9], M: [5, 6] }, { line_series: ["M"] });
  expect(loss.spec.axes?.y).toMatchObject({ max: expect.closeTo(128.73) });
  expect(loss.spec.axes?.y).not.toHaveProperty("min");
  expect(spec.axes?.y2).toMatchObject({ min: expect.closeTo(4.225), max: expect.closeTo(5.475) });
  expect(spec.labels?.points).toMatchObject({ visible: true, format: { decimals: 1 } });
});

test("a bubble chart tells what it measures, also where its values have a unit", () => {
  const rows = { Investment: [18.4], Outage: [11.6], Supply: [4120] };
  const { spec } = make("bubble", ["Coast"], rows, { unit: "minutes", x_unit: "EUR m" });
  expect(spec.subtitle?.text).toBe("x: Investment, EUR m  ·  y: Outage, minutes  ·  size: Supply");
  const unnamed = make("bubble", ["Coast"], { x: [18.4], Outage: [11.6], size: [4120] }, { unit: "minutes" });
  expect(unnamed.spec.subtitle?.text).toBe("minutes");
});

test.each([
  ["scatter", {}, ["belowMiddle", undefined]],
  ["clusteredBar", { orientation: "horizontal" }, [undefined, "belowMiddle"]],
])("the title of an axis along the bottom of a %s %j stands below it", (type, args, positions) => {
  const titles = { x_axis_title: "Size", y_axis_title: "Price" };
  const { x, y } = make(type, ["1", "2"], { A: [3, 4] }, { ...args, ...titles }).spec.axes ?? {};
  expect([x?.title?.position, y?.title?.position]).toEqual(positions);
});

test("labels keep the decimals of short figures, and the ticks beside them do without", () => {
  const { formats, axes } = make(
    "line",
    ["2023", "2024", "2025"],
    { Margin: [19.5, 17.1, 14.2] },
    { unit: "%" },
  ).spec;
  expect(formats?.value).toMatchObject({ decimals: 1, suffix: "%" });
  expect(axes?.y?.labels?.format).toEqual({ suffix: "%" });
  const shares = make("stackedBar100", ["2024", "2025"], { A: [23.6, 32], B: [76.4, 68] }, { unit: "%" });
  expect(shares.spec.formats?.share).toMatchObject({ decimals: 1, suffix: "%" });
});

test.each<[number[], (number | undefined)[], object?]>([
  [
    [90, 95, 100],
    [86, 100, 7],
  ],
  [
    [14.2, 13.6, 13.7],
    [13, 15, 2],
  ],
  [[90, 95, 100], [], { annotations: [{ kind: "refLine", value: 20 }] }],
  [[10, 100], []],
])("the value axis of a line with %j has the ends and ticks %j", (values, expected, args) => {
  const categories = values.map((_, i) => `P${i}`);
  const { min, max, ticks } = make("line", categories, { A: values }, args).spec.axes?.y ?? {};
  expect([min, max, ticks?.count].filter((value) => value !== undefined)).toEqual(expected);
});

test("falling steps of a waterfall show their sign, and totals stand at both ends", () => {
  const { table, spec } = make("waterfall", ["2023", "Cost", "2024"], { EBIT: [120, -25, "total"] });
  expect(table.values).toEqual([[120, -25, "e"]]);
  expect(spec.labels?.totals?.exclude).toEqual({ categories: [1] });
  expect(spec.labels?.segments?.format).toMatchObject({ sign: "always" });
});

describe("frames", () => {
  test("a small one drops the legend, the subtitle and most of the labels", () => {
    const making = { frame: { w: 250, h: 150 } };
    const args = { subtitle: "EUR m", footnote: "x".repeat(60) };
    const { spec, notes } = make("stackedBar", ["X"], { A: [1], B: [2] }, args, making);
    expect(notes).toEqual([
      "frame is small (250x150): legend dropped, name the series in the title or subtitle",
      'subtitle "EUR m" dropped: the 150 pt frame is too flat for a caption band, state the unit in the slide\'s text',
      "footnote dropped: wider than the 250 pt frame, put it in the slide's source line",
    ]);
    expect(spec).not.toHaveProperty("subtitle");
    expect(spec.labels).toMatchObject({
      segments: { visible: false },
      totals: { visible: true, style: { fontSize: 10 } },
    });
  });

  test("a large one changes nothing", () => {
    const rows = { A: [1], B: [2] };
    const framed = make("stackedBar", ["X"], rows, { subtitle: "EUR m" }, { frame: { w: 600, h: 300 } });
    expect(framed).toEqual(make("stackedBar", ["X"], rows, { subtitle: "EUR m" }));
  });
});

describe("plans and custom charts", () => {
  test("activities become rows with their looks", () => {
    const gantt = {
      activities: [{ name: "Build", start: "2026-03-02", end: "2026-03-06", progress: 40, planned: true }],
      shades: [{ from: "2026-03-02", to: "2026-03-06" }],
    };
    const input = parseCreateChartInput({ chart_type: "gantt", gantt });
    const { table, spec } = chartArgsToModel(input, THEME);
    expect(table.values).toEqual([["2026-03-02", "2026-03-06", ""]]);
    expect(spec.gantt).toMatchObject({
      items: { "a1:0": { progress: 40 } },
      shades: [{ id: "shade1", from: "2026-03-02", to: "2026-03-07" }],
      calendar: { start: "2026-02-23", end: "2026-03-16" },
    });
    expect(spec.points?.["a1:0"].outline?.dash).toEqual([4, 3]);
  });

  test("the names in a plan grow with a company's figures, but never shrink to them", () => {
    const input = parseCreateChartInput({
      chart_type: "gantt",
      gantt: { activities: [{ name: "Build", milestone: "2026-03-02" }] },
    });
    const nameSize = (fontSize: number) =>
      chartArgsToModel(input, { ...THEME, fontSize }).spec.labels?.categories?.style?.fontSize;
    expect([nameSize(10), nameSize(18)]).toEqual([undefined, 18]);
  });

  test("a plan in a learned style has the company's colours", () => {
    const activities = ["Build", "Test"].map((name) => ({ name, start: "2026-03-02", end: "2026-03-06" }));
    const input = parseCreateChartInput({ chart_type: "gantt", gantt: { activities } });
    const rules = { series: ["#4F81BD", "#FFC0BF"], ownRamp: true, isRanked: true, text: "#111111" };
    const { spec } = chartArgsToModel(input, rules);
    expect(spec.labels?.categories?.style?.color).toBe("#111111");
    expect(Object.values(spec.series ?? {}).map(({ color }) => color)).toEqual(["#4F81BD", "#FFC0BF"]);
  });

  test("what ends with a month or quarter lasts to its end, and so does the calendar", () => {
    const activities = [{ name: "Build", start: "Q1 2026", end: "April 2026" }];
    const gantt = {
      activities,
      calendar: { end: "April 2026" },
      shades: [{ from: "Q2 2026", to: "Q2 2026" }],
    };
    const { table, spec } = chartArgsToModel(parseCreateChartInput({ chart_type: "gantt", gantt }), THEME);
    expect(table.values).toEqual([["2026-01-01", "2026-04-30", ""]]);
    expect(spec.gantt).toMatchObject({ calendar: { end: "2026-05-01" }, shades: [{ to: "2026-07-01" }] });
  });

  test.each([
    [24, 0],
    [60, 1],
  ])("a plan of %d activities comes with %d notes", (count, notes) => {
    const activities = Array.from({ length: count }, (_, i) => ({
      name: `A${i}`,
      start: "2026-01-05",
      end: "2026-03-06",
    }));
    const input = parseCreateChartInput({ chart_type: "gantt", gantt: { activities } });
    expect(chartArgsToModel(input, THEME, { w: 880, h: 380 }).notes).toHaveLength(notes);
  });

  test("a bar from today on stands on a day", () => {
    const activities = [{ name: "Build", start: "today", end: "2199-01-01" }];
    const input = parseCreateChartInput({ chart_type: "gantt", gantt: { activities } });
    expect(chartArgsToModel(input, THEME).table.values[0][0]).toMatch(/^\d{4}-\d\d-\d\d$/);
  });

  test.each([
    ["val", ["The data has no field val; it has category, series, value."]],
    ["value", []],
    ["mean", []],
    ["target", []],
  ])("a custom chart that reads %s says %j", (field, expected) => {
    const vega_lite = {
      data: { name: "table" },
      transform: [{ aggregate: [{ op: "mean", field: "value", as: "mean" }], groupby: ["series"] }],
      layer: [
        { mark: "bar", encoding: { y: { field, type: "quantitative" } } },
        { mark: "rule", data: { values: [{ target: 4 }] } },
      ],
    };
    expect(make("custom", ["A"], { S: [1] }, { vega_lite }).notes).toEqual(expected);
  });

  test("a specification is refused with all its faults, or because custom charts are off", () => {
    const args = { vega_lite: { data: { name: "table" }, mark: "bar", width: 5 } };
    const refusal = () => make("custom", ["A"], { S: [1] }, args);
    expect(refusal).toThrow(/^Custom spec rejected:\n- .*"width".*\n- .*\nFix these and call again\./);
    expect(() => make("custom", ["A"], { S: [1] }, args, { options: { allowCustom: false } })).toThrow(
      new Error("Custom charts are turned off for this account; use a native chart type"),
    );
  });
});

test("a waterfall's totals are filled like its first bar, unlike its steps", () => {
  const { spec } = make("waterfall", ["Start", "Price", "End"], { EBIT: [18, 11, "total"] });
  expect([0, 1, 2].map((i) => spec.points?.[`s1:${i}`]?.fill)).toEqual(["#334155", undefined, "#334155"]);
});

test.each([
  [324, 48],
  [120, undefined],
])("Harvey balls in a frame %d high are held to %s", (h, ballPx) => {
  const { spec } = make("harveyBall", ["Cost"], { A: [25], B: [50] }, {}, { frame: { w: 588, h } });
  expect(spec.harveyBall?.ballPx).toBe(ballPx);
});

test.each([
  [["#111111", "#222222", "#0B7A75", "#333333"], "#0B7A75"],
  [["#111111", "#222222", "#C9E6E2", "#333333"], "#333333"],
  [["#FFFF00", "#222222", "#C9E6E2"], "#222222"],
  [["#111111", "#222222"], "#2563EB"],
])("with the colours %j, full Harvey balls are %s and stand out from empty ones", (series, fill) => {
  const { spec } = make("harveyBall", ["Cost"], { A: [25] }, {}, { rules: { series } });
  expect(spec.harveyBall?.defaultFill).toBe(fill);
});
