/*
 * Fixes what `parseCreateChartInput` refuses, with which sentence, and what it returns for input
 * that it accepts. The cases vary two shared inputs, `table` and `bar`, by spreading them and
 * replacing a field. Several refused inputs have more than one fault, and the expected sentence
 * then tells which check has to come first, so reordering checks in the parser breaks them. The
 * later tests compare results: table layouts, number formats, dropped fields, custom charts and
 * plans. No chart is built here.
 */
import { expect, test } from "vitest";
import { parseCreateChartInput } from "./chartInput";
import type { ChartInput } from "./chartInputTypes";

/**
 * Two series by three categories. As the counts differ, the shape alone tells whether the rows of
 * `values` stand for series or for categories.
 */
const table = {
  categories: ["2023", "2024", "2025"],
  series: [{ name: "Revenue" }, { name: "Cost" }],
  values: [
    [10, 12, 15],
    [6, 7, 8],
  ],
};
/**
 * The base of most refusals about options: its type and data are valid, so the fault that a case
 * adds is the one reported.
 */
const bar = { chart_type: "clusteredBar", table };
const from = { category_index: 0 };
/**
 * Index 2 is the last category of `table`, so both ends of an annotation lie within the data.
 */
const to = { category_index: 2 };
/**
 * The parser hands a specification on without looking into it, so a very small one will do.
 */
const vega_lite = { data: { name: "table" }, mark: "bar" };
/**
 * The hint at the end of refusals about the form of a table. Its example holds the same data as
 * `table`, but the text is written out by hand, so a change to one doesn't reach the other.
 */
const SHAPE =
  'Expected shape: {"categories":["2023","2024","2025"],"series":[{"name":"Revenue"},{"name":"Cost"}],"values":[[10,12,15],[6,7,8]]} (values[seriesIndex][categoryIndex], plain numbers).';

/**
 * A table of one category and one series, so a faulty cell is always reported as
 * `table.values[0][0]`.
 */
function withCell(chart_type: string, cell: unknown) {
  return { chart_type, table: { categories: ["A"], series: ["S"], values: [[cell]] } };
}

// Agents mend their calls by these words, so they are kept to the letter.
test.each<[unknown, string | RegExp]>([
  [null, "Arguments must be an object"],
  [
    { chart_type: "agenda" },
    "chart_type must be one of: stackedBar, stackedBar100, clusteredBar, line, scatter, waterfall, donut, mekko, bubble, harveyBall, gantt, custom",
  ],
  [{ chart_type: "line" }, "table is required"],
  [{ chart_type: "line", table: 5 }, `table is required. ${SHAPE}`],
  [
    { chart_type: "line", table: [["", "A"], ["2023"]] },
    `table must be an object, not a list of rows. ${SHAPE} (A list of equal-length rows is accepted too: first row = ["", "Revenue", "Cost"], then one row per category = ["2023", 10, 6].)`,
  ],
  [
    { chart_type: "line", table: { ...table, series: ["A", " "] } },
    `table.series[1] must be {"name":"Revenue"} (a non-empty name). ${SHAPE}`,
  ],
  [
    { chart_type: "line", table: { ...table, values: [[1, 2, 3]] } },
    `table.values has 1 rows but table.series has 2 entries; values needs exactly one row per series (values[seriesIndex][categoryIndex]). ${SHAPE}`,
  ],
  [
    { chart_type: "line", table: { ...table, values: [[1, 2, 3], [4]] } },
    'table.values[1] (series "Cost") must be an array of 3 numbers, one per category (2023, 2024, 2025); it has 1',
  ],
  [
    withCell("line", "abc"),
    'table.values[0][0] is "abc"; it must be a number (strings like "1,234" or "12%" are accepted, text is not)',
  ],
  [
    withCell("waterfall", null),
    'table.values[0][0] is null; it must be a number or the string "total" (strings like "1,234" or "12%" are accepted, text is not)',
  ],
  [withCell("line", "e"), 'table.values[0][0]: "total" is only valid for chart_type "waterfall"'],
  [
    withCell("harveyBall", 101),
    'table.values[0][0] must be between 0 and 100 for chart_type "harveyBall" (a fill percentage)',
  ],
  [
    withCell("gantt", ""),
    'table.categories must include Start, End, Milestone for chart_type "gantt" (any order)',
  ],
  [{ ...bar, gantt: {} }, "gantt.activities must be a non-empty array"],
  [{ ...bar, gantt: { activities: [{ name: "A" }] } }, 'gantt is only valid for chart_type "gantt"'],
  [
    { chart_type: "gantt", gantt: { activities: [{ name: "A", start: "today" }] } },
    "gantt.activities[0]: start and end must both be given, or both omitted",
  ],
  [
    { chart_type: "gantt", gantt: { activities: [{ name: "A", milestone: "soon" }] } },
    'gantt.activities[0].milestone: could not parse "soon" as a date (ISO like "2026-01-05", or natural language like "5 Jan 2026")',
  ],
  [
    { chart_type: "gantt", gantt: { activities: [{ name: "A" }], shades: [{ from: "today" }] } },
    "gantt.shades[0].to is required",
  ],
  [{ ...bar, orientation: "up", annotations: 1 }, 'orientation must be "vertical" or "horizontal"'],
  [{ ...bar, title: 5, sort: "x" }, "title must be a string"],
  [{ ...bar, sort: "x", highlight: 1 }, 'sort must be "value" or "none"'],
  [{ ...bar, highlight: { series: ["Profit"] } }, 'highlight.series: unknown name "Profit"'],
  [
    { chart_type: "gantt", gantt: { activities: [{ name: "A" }] }, highlight: {} },
    "highlight requires table",
  ],
  [
    { ...bar, chart_type: "line", line_series: ["Cost"] },
    "line_series only applies to stackedBar, stackedBar100 and clusteredBar",
  ],
  [{ ...bar, line_series: ["Revenue", "Cost"] }, "line_series: at least one series must stay a bar"],
  [{ ...bar, secondary_axis: "yes" }, "secondary_axis must be a boolean"],
  [{ ...bar, center_label: { value: "5" } }, "center_label is only valid for chart_type donut"],
  [
    { ...bar, annotations: [{ kind: "delta", from, to: { category_index: 1.5 } }] },
    "annotations[0].to.category_index must be a non-negative integer",
  ],
  [
    { ...bar, annotations: [{ kind: "axisBreak", from: 3 }] },
    "annotations[0]: from and to must both be given, or both omitted",
  ],
  [
    { ...bar, annotations: [{ kind: "axisBreak" }, { kind: "axisBreak" }] },
    "one axisBreak per chart; place it in the largest empty gap",
  ],
  [
    { ...bar, chart_type: "donut", annotations: [{ kind: "axisBreak" }, { kind: "axisBreak" }] },
    'annotations[0]: axisBreak is not supported for chart_type "donut"',
  ],
  [
    { ...bar, annotations: [{ kind: "arrow" }], legend: "up" },
    "annotations[0].kind must be one of delta, cagr, refLine, band, level, axisBreak when one bar dwarfs the others",
  ],
  [{ ...bar, legend: "up", colors: 1 }, "legend must be one of: right, top, bottom, left, none"],
  [
    { ...bar, colors: { Cost: " rgb(1,2)" } },
    'colors["Cost"]: " rgb(1,2)" is not a colour; use hex like #1F4E79 or rgb()/rgba()',
  ],
  [{ ...bar, chart_type: "custom", vega_lite: "{" }, /^vega_lite is not valid JSON: ./],
  [
    { chart_type: "custom", vega_lite, records: { key: "k", fields: [{ id: "k" }], rows: [{}] } },
    'records.fields[0].id "k" duplicates another field or the key',
  ],
  [
    {
      chart_type: "custom",
      records: { key: "k", fields: [{ id: "toString" }], rows: [{ k: "a" }, { x: 1 }] },
    },
    'records.rows[1] has no "k" value (the category)',
  ],
])("%j is refused: %s", (args, sentence) => {
  // `toThrow` looks for a string anywhere in the message but compares an `Error` by its whole
  // message, so the sentences are wrapped to catch extra words too. The one pattern is for invalid
  // JSON, where the end of the sentence comes from the JavaScript engine.
  const refusal = typeof sentence === "string" ? new Error(sentence) : sentence;
  expect(() => parseCreateChartInput(args)).toThrow(refusal);
});

// All these layouts hold the data of `table`. In the layout with a row per category, three rows of
// two numbers can't fit two series of three, so they have to be turned round.
test.each<[string, unknown]>([
  [
    "a sheet",
    [
      ["", "Revenue", "Cost"],
      ["2023", 10, 6],
      ["2024", 12, 7],
      ["2025", 15, 8],
    ],
  ],
  [
    "numbers as categories, texts as series",
    { ...table, categories: [2023, 2024, 2025], series: ["Revenue", "Cost"] },
  ],
  [
    "a row of values per category",
    {
      ...table,
      values: [
        [10, 6],
        [12, 7],
        [15, 8],
      ],
    },
  ],
  [
    "values inside the series",
    {
      categories: table.categories,
      series: [
        { label: "Revenue", values: [10, 12, 15] },
        { name: "Cost", data: [6, 7, 8] },
      ],
    },
  ],
])("a table may come as %s", (_, given) => {
  // The result must equal `table` in full: categories as text, each series as an object with just
  // its name, and one row of values per series.
  expect(parseCreateChartInput({ chart_type: "line", table: given })).toEqual({ chart_type: "line", table });
});

// These are the two shapes where the counts alone don't settle the layout.
test("one series may have its values in a flat list, and a square table has a row per series", () => {
  // The flat list becomes the only row, [[1, 2]].
  const flat = { categories: ["A", "B"], series: ["S"], values: [1, 2] };
  expect(parseCreateChartInput({ chart_type: "line", table: flat })).toMatchObject({
    table: { values: [[1, 2]] },
  });
  // Two by two fits both readings. The documented one wins, so [1, 2] stays the row of "S" and
  // isn't turned into [1, 3].
  const square = {
    categories: ["A", "B"],
    series: ["S", "T"],
    values: [
      [1, 2],
      [3, 4],
    ],
  };
  expect(parseCreateChartInput({ chart_type: "line", table: square })).toMatchObject({
    table: {
      values: [
        [1, 2],
        [3, 4],
      ],
    },
  });
});

// An undefined result means that the cell is refused. Commas may group digits, also in the Indian
// way, but "12,5" is refused rather than read as 125 or 12.5. Brackets make a number negative, yet
// "(-5)" stays -5 and doesn't turn positive. A percent sign is dropped without dividing: "12 %" is
// 12, not 0.12.
test.each<[string, unknown, unknown]>([
  ["line", "1,234", 1234],
  ["line", "1,23,456.5", 123456.5],
  ["line", "(1,250)", -1250],
  ["line", "(-5)", -5],
  ["line", "−3", -3],
  ["line", "€ 1 200", 1200],
  ["line", "12 %", 12],
  ["line", ".5", 0.5],
  ["line", "12,5", undefined],
  ["line", "1.234,5", undefined],
  ["line", "1e3", undefined],
  ["line", "", undefined],
  ["waterfall", "  TOTAL ", "total"],
  ["harveyBall", "75%", 75],
])("in a %s chart the cell %j reads as %j", (type, cell, value) => {
  // Kept as a function because `toThrow` has to make the call itself; the other branch calls it
  // for its values.
  const read = () =>
    (parseCreateChartInput(withCell(type, cell)) as { table: { values: unknown[][] } }).table;
  // A part of the sentence is enough here, as its full wording is fixed by the refusals above.
  if (value === undefined) expect(read).toThrow("it must be a number");
  else expect(read().values).toEqual([[value]]);
});

// The x values are read as numbers all together or not at all: next to "Berlin", even "1,200"
// keeps its comma.
test.each([
  [
    ["2%", "12%"],
    ["2", "12"],
  ],
  [
    ["1,200", "$950.5"],
    ["1200", "950.5"],
  ],
  [
    ["1,200", "Berlin"],
    ["1,200", "Berlin"],
  ],
])("the x values %j of a scatter chart read as %j", (categories, expected) => {
  const scatter = { categories, series: [{ name: "Sales" }], values: [[1, 2]] };
  expect(parseCreateChartInput({ chart_type: "scatter", table: scatter })).toMatchObject({
    table: { categories: expected },
  });
});

// Each field stands for one rule. An empty title stays, but an empty axis title goes. An empty
// highlight or list of lines vanishes, and `secondary_axis` goes with the lines it depends on. A
// colour loses its outer spaces only. The `mode` of a "cagr", a `vega_lite` on a native chart and
// the unknown `color` are dropped without an error.
test("only what is known and says something is kept", () => {
  const parsed = parseCreateChartInput({
    ...bar,
    title: "",
    x_axis_title: "",
    highlight: {},
    line_series: [],
    secondary_axis: true,
    colors: { Revenue: " #1f4e79 ", Cost: "rgba(0, 0, 0, .5)" },
    annotations: [{ kind: "cagr", from, to, mode: "abs" }],
    vega_lite: 5,
    color: "red",
  });
  expect(parsed).toEqual<ChartInput>({
    chart_type: "clusteredBar",
    table,
    title: "",
    colors: { Revenue: "#1f4e79", Cost: "rgba(0, 0, 0, .5)" },
    annotations: [{ kind: "cagr", from, to }],
  });
});

test("records of a custom chart come before its table", () => {
  // The field "a" loses its empty name, and "b" is missing from the row in the result because no
  // field declares it.
  const records = { key: "region", fields: [{ id: "a", name: "" }], rows: [{ region: "EU", a: 1, b: 2 }] };
  // The table "?" would be refused if it were parsed, so passing shows that records keep it from
  // being read.
  const args = {
    chart_type: "custom",
    vega_lite: JSON.stringify(vega_lite),
    records,
    table: "?",
    label: " Slope ",
  };
  // The faulty `legend` passes for a similar reason: a custom chart is returned before the display
  // options are checked.
  expect(parseCreateChartInput({ ...args, legend: "?" })).toEqual<ChartInput>({
    chart_type: "custom",
    vega_lite,
    label: "Slope",
    records: { key: "region", fields: [{ id: "a" }], rows: [{ region: "EU", a: 1 }] },
  });
});

test("the dates of a plan become days, and today stays today", () => {
  // "today" is tidied but stays a word instead of becoming the date of the day the input was
  // parsed. Progress and `planned` pass through unchanged.
  const activities = [{ name: "Build", start: " Today", end: "31 Dec 2026", progress: 40, planned: true }];
  // Unlike an empty highlight, an empty calendar and an empty list of shades are kept.
  expect(
    parseCreateChartInput({ chart_type: "gantt", gantt: { activities, calendar: {}, shades: [] } }),
  ).toEqual({
    chart_type: "gantt",
    gantt: {
      activities: [{ ...activities[0], start: "today", end: "2026-12-31" }],
      calendar: {},
      shades: [],
    },
  });
});
