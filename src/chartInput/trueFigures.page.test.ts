// The figures that are easily misprinted by a chart on a slide, whether a user or an agent made it.
import { describe, expect, test } from "vitest";
import { newDeck, newSlide } from "../deck/model/factories";
import { buildChartModel } from "../kernel/factory/buildChartModel";
import type { Annotation, Cell, ChartModel, ChartType } from "../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../kernel/model/palette";
import { renderSlide } from "../slides/render/slideRenderer";
import { chartArgsToModel } from "./chartArgsToModel";
import { parseCreateChartInput } from "./chartInput";

/**
 * Draws the chart and collects the content of each SVG text element, so that the tests judge what
 * is printed and not what the model holds.
 */
function textsOnSlide({ table, spec }: ChartModel): string[] {
  const slide = newSlide({ elements: [{ id: "c", kind: "chart", x: 0, y: 0, w: 600, h: 400, table, spec }] });
  const drawn = renderSlide(slide, newDeck().theme, { mode: "static" });
  return [...drawn.querySelectorAll("svg text")].map((text) => text.textContent ?? "");
}

/**
 * Goes straight to `buildChartModel`, without the input parser, so cells arrive as they are
 * written here. The annotation is added to a copy of the finished spec.
 */
function byHand(
  chartType: ChartType,
  categories: string[],
  cells: Cell[],
  annotation?: Annotation,
): ChartModel {
  const table = { categories, series: [{ id: "A", name: "Sales" }], values: [cells] };
  const model = buildChartModel({ chartType, table });
  return annotation ? { ...model, spec: { ...model.spec, annotations: [annotation] } } : model;
}

/**
 * Takes the path of a tool call: parser first, then `chartArgsToModel`, whose result also carries
 * `facts`. `more` is spread last and can replace the table, which is why some tests pass empty
 * lists.
 */
function byAgent(chartType: string, categories: string[], values: Cell[], more: object = {}) {
  const table = { categories, series: [{ name: "Sales" }], values: [values] };
  return chartArgsToModel(parseCreateChartInput({ chart_type: chartType, table, ...more }), {
    series: [...DEFAULT_PALETTE],
    text: "#111827",
    axis: "#6b7280",
  });
}

/**
 * Model annotations are written in camel case; those that go through the parser use
 * `category_index`.
 */
const ENDS = { from: { categoryIndex: 0 }, to: { categoryIndex: 2 } };

describe("growth", () => {
  // Every row doubles from 100 to 200, so only the span read from the categories changes the rate.
  // Ten years give 2^(1/10), or +7%, and one year gives +100%. Q1 2024 to Q4 2025 is 1.75 years,
  // or +49%. Two steps give √2, or +41%.
  test.each([
    [["2015", "2020", "2025"], "+7% p.a."],
    [["FY20", "FY25", "2030F"], "+7% p.a."],
    [["Q1 2015", "Q1 2020", "Q1 2025"], "+7% p.a."],
    [["Q1 2024", "Q4 2024", "Q4 2025"], "+49% p.a."],
    [["2024 H1", "2024 H2", "2025 H1"], "+100% p.a."],
    [["Jan '23", "Jan '24", "Jan '25"], "+41% p.a."],
    [["23", "24", "25"], "+41% p.a."],
    // A growth per year from a few months says nothing about a year.
    [["Q1 2024", "Q2 2024", "Q3 2024"], "+41% per period"],
    [["Jan 24", "Jan 31", "Feb 7"], "+41% per period"],
    [["Jan", "Feb", "Mar"], "+41% per period"],
    [["10", "15", "20"], "+41% p.a."],
    [["Pilot", "Roll-out", "Target"], "+41% p.a."],
  ])("over %j is %s", (categories, expected) => {
    const model = byHand("stackedBar", categories, [100, 150, 200], { type: "cagr", ...ENDS });
    expect(textsOnSlide(model)).toContain(expected);
  });

  // The facts and the drawing word the rate differently but must agree on the number.
  test.each([
    [["2015", "2020", "2025"], "+7% CAGR", "+7% p.a."],
    [["Jan", "Feb", "Mar"], "+41% per period", "+41% per period"],
  ])("over %j is told to the agent as it is drawn", (categories, told, drawn) => {
    const annotations = [{ kind: "cagr", from: { category_index: 0 }, to: { category_index: 2 } }];
    const result = byAgent("stackedBar", categories, [100, 150, 200], { annotations });
    expect(result.facts.join()).toContain(told);
    expect(textsOnSlide(result)).toContain(drawn);
  });

  test("of a line over stacked bars is the line's own", () => {
    const table = {
      categories: ["2021", "2022", "2023"],
      series: [{ name: "Sales" }, { name: "Margin" }],
      values: [
        [274, 330, 397],
        [8, 11, 14],
      ],
    };
    // Both ends point to Margin: 14 − 8 is +6, and √(14 / 8) is 1.32, or +32%. Sales alone would
    // give +20% and the sum of both series +21%, so a mix-up shows.
    const ends = [0, 2].map((category_index) => ({ category_index, series_index: 1 }));
    const annotations = [
      { kind: "delta", mode: "abs", from: ends[0], to: ends[1] },
      { kind: "cagr", from: ends[0], to: ends[1] },
    ];
    const input = { chart_type: "stackedBar", table, line_series: ["Margin"], annotations };
    const result = chartArgsToModel(parseCreateChartInput(input), { series: [...DEFAULT_PALETTE] });
    expect(textsOnSlide(result)).toEqual(expect.arrayContaining(["+6", "Margin +32% p.a."]));
    expect(result.facts.join()).toContain("+32% CAGR");
  });

  test("of one line among several names it", () => {
    // Kiel goes from 1 to 4 in two years, which doubles it each year; Hamburg stays flat and would
    // give no growth.
    const ends = { from: { category_index: 0, series_index: 1 }, to: { category_index: 2, series_index: 1 } };
    const table = {
      categories: ["2023", "2024", "2025"],
      series: [{ name: "Hamburg" }, { name: "Kiel" }],
      values: [
        [8, 8, 8],
        [1, 2, 4],
      ],
    };
    const result = byAgent("line", [], [], { table, annotations: [{ kind: "cagr", ...ends }] });
    expect(textsOnSlide(result)).toContain("Kiel +100% p.a.");
  });

  test("from a loss to a smaller one is a gain", () => {
    // The gain is 27 on a base of 48, or 56%. Dividing by −48 itself would turn the sign round.
    const model = byHand("clusteredBar", ["a", "b", "c"], [-48, -30, -21], { type: "delta", ...ENDS });
    expect(textsOnSlide(model)).toContain("+56%");
  });
});

test("the steps of a waterfall print without a sign", () => {
  expect(textsOnSlide(byHand("waterfall", ["a", "b", "c"], [40, -58, "e"]))).toContain("58");
});

describe.each([
  ["by hand", byHand],
  ["by an agent", (type: ChartType, names: string[], cells: Cell[]) => byAgent(type, names, cells)],
])("a chart made %s", (_, make) => {
  test("keeps the minus of a waterfall's total", () => {
    // 40 − 58 leaves −18 for the "e" cell. `toContain` compares whole list entries, so "18" is
    // found only if the total was printed without its minus.
    const texts = textsOnSlide(make("waterfall", ["Sales", "Costs", "Net"], [40, -58, "e"]));
    expect(texts).toContain("-18");
    expect(texts).not.toContain("18");
  });

  // The labels must equal the cells digit by digit: 1.04 rounded to one decimal would read as 1.
  test.each([[[0.42, 0.38, 0.61]], [[1.04, 1.31, 1.34]]])("labels bars of %j as they are", (cells) => {
    expect(textsOnSlide(make("clusteredBar", ["a", "b", "c"], cells))).toEqual(
      expect.arrayContaining(cells.map(String)),
    );
  });
});

test.each([[[1.04, 1.2, 1.34]], [[10_020, 10_040, 10_080]]])("ticks for %j differ", (cells) => {
  const { table, spec } = byHand("line", ["a", "b", "c"], cells);
  // Starting the axis at the first cell keeps the range narrow, where ticks rounded too far would
  // read alike.
  const y = { ...spec.axes?.y, min: cells[0] };
  const ticks = textsOnSlide({ table, spec: { ...spec, axes: { ...spec.axes, y } } }).filter((text) =>
    /\d/.test(text),
  );
  // An empty list or a single tick would pass the test for distinct texts without proving
  // anything.
  expect(ticks.length).toBeGreaterThan(2);
  expect(new Set(ticks).size).toBe(ticks.length);
});

test("the agent is told the totals of the bars, without the line over them", () => {
  const table = {
    categories: ["a", "b"],
    series: [{ name: "Sales" }, { name: "Margin" }],
    values: [
      [350, 950],
      [12, 14],
    ],
  };
  const { facts } = byAgent("clusteredBar", [], [], { table, line_series: ["Margin"] });
  // With the line counted in, the totals would be 362 and 964. The share is 950 of 1300, or 73%.
  expect(facts).toEqual(["Totals: a 350, b 950", "Largest category: b (73% of total)"]);
});

// The darker grey is kept for the title, while the pale one gives way to the text colour.
test.each([
  ["#6b7280", "#6b7280"],
  ["#cbd5e1", "#111827"],
])("the title of an axis in %s is written in %s", (axis, color) => {
  const table = { categories: ["a"], series: [{ name: "Sales" }], values: [[1]] };
  const input = parseCreateChartInput({ chart_type: "line", table, x_axis_title: "Year" });
  const { spec } = chartArgsToModel(input, { series: [...DEFAULT_PALETTE], text: "#111827", axis });
  expect(spec.axes?.x?.title?.style?.color).toBe(color);
});
