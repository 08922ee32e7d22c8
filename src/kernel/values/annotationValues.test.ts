import { expect, test } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { Annotation, Cell, ChartType, LabelPart, NumberFormat, Table } from "../model/chartModel";
import { PERCENT_FORMAT } from "../model/numberFormat";
import { annotationLabelFields, growthSpan, meanOrMedian } from "./annotationValues";
import { annotationLabelText, mergeLabelTemplate } from "./labelTemplates";

const VALUE: LabelPart = { kind: "value" };
const ends = { from: { categoryIndex: 0 }, to: { categoryIndex: 2 } };

test.each<[string, Cell[], Annotation]>([
  ["+10% p.a.", [100, 0, 121], { type: "cagr", ...ends }],
  ["n/a", [100, 0, -5], { type: "cagr", ...ends }],
  ["+10% p.a.", [100, 0, 121], { type: "cagr", ...ends, label: { format: "sheet" } }],
  ["-25%", [200, 0, 150], { type: "delta", ...ends }],
  ["-50", [200, 0, 150], { type: "delta", mode: "abs", ...ends }],
  ["+150", [0, 0, 150], { type: "delta", ...ends }],
  [
    "-50.00",
    [200, 0, 150],
    { type: "delta", ...ends, label: { format: { decimals: 2 }, template: [VALUE] } },
  ],
  ["", [200, 0, 150], { type: "delta", ...ends, label: { text: "" } }],
  ["+5", [0, 0, 5], { type: "level", ...ends }],
  ["", [5, 0, 5], { type: "level", ...ends }],
  ["Ø 12.5", [12.5], { type: "refLine", y: 12.5, source: "mean" }],
  ["12.5", [12.5], { type: "refLine", y: 12.5, source: "median" }],
])("%j for %j and %o", (text, cells, annotation) => {
  const { table, spec } = chartOf("clusteredBar", [cells]);
  expect(annotationLabelText(annotation.label, annotationLabelFields(table, spec, annotation)!)).toBe(text);
});

test.each<[ChartType, Cell[], NumberFormat | "sheet" | undefined, string]>([
  ["clusteredBar", [1, 2, 3, 4], {}, "Ø 2.5"],
  ["clusteredBar", [1, 2, 3, 4], "sheet", "Ø 2.5"],
  ["stackedBar", [12, 15, 11, 12], {}, "Ø 12.5"],
  ["line", [0, 1, 0, 0], {}, "Ø 0.3"],
  ["line", [2, 4], {}, "Ø 3"],
  ["line", [1.25, 1.35], { decimals: 2 }, "Ø 1.30"],
  ["line", [1, 2], { decimals: 0, suffix: " €" }, "Ø 2 €"],
  ["line", [12_000, 15_500], { magnitude: 3, suffix: "k" }, "Ø 14k"],
])("the average in a %s chart of %j, printed as %j, reads %s", (type, cells, value, text) => {
  const { table, spec } = chartOf(type, [cells], { formats: { value } });
  const fields = annotationLabelFields(table, spec, { type: "refLine", y: 0, source: "mean" })!;
  expect(annotationLabelText(undefined, fields)).toBe(text);
});

test.each([
  [0, 3, "+37%"],
  [3, 7, "-14%"],
  [0, 7, "+18%"],
  [1, 2, "+29%"],
])("a difference in a waterfall from column %d to %d is %s", (from, to, text) => {
  const { table, spec } = chartOf("waterfall", [[182, 24, 31, 12, -19, -9, -6, "e"]]);
  for (const seriesId of [undefined, "S1"]) {
    const anchor = (categoryIndex: number) => ({ categoryIndex, seriesId });
    const fields = annotationLabelFields(table, spec, { type: "delta", from: anchor(from), to: anchor(to) })!;
    expect(annotationLabelText(undefined, fields)).toBe(text);
  }
});

test("growth within a cluster of years is that per year", () => {
  const { table, spec } = chartOf("clusteredBar", [[100], [110], [121]]);
  const series = table.series.map((each, i) => ({ ...each, name: String(2023 + i) }));
  const [from, to] = ["S1", "S3"].map((seriesId) => ({ categoryIndex: 0, seriesId }));
  const fields = annotationLabelFields({ ...table, series }, spec, { type: "cagr", from, to })!;
  expect(annotationLabelText(undefined, fields)).toBe("+10% p.a.");
});

test("a difference between one series' block and a total of the bridge is that of the columns", () => {
  const { table, spec } = chartOf("waterfall", [
    [1200, -480, "e"],
    [640, -440, "e"],
  ]);
  const [from, to] = [0, 2].map((categoryIndex) => ({ categoryIndex, seriesId: "S1" }));
  const fields = annotationLabelFields(table, spec, { type: "delta", from, to })!;
  expect(annotationLabelText(undefined, fields)).toBe("-50%");
});

test.each([
  [25_310, 25_350, "+0.04k"],
  [25_310, 26_000, "+0.7k"],
  [25_310, 25_310, ""],
])("the change from %i to %i in thousands is %j", (from, to, text) => {
  const { table, spec } = chartOf("clusteredBar", [[from, 0, to]], {
    formats: { value: { magnitude: 3, suffix: "k", decimals: 1 } },
  });
  const fields = annotationLabelFields(table, spec, { type: "level", mode: "abs", ...ends })!;
  expect(annotationLabelText(undefined, fields)).toBe(text);
});

test.each([
  [["2023/24", "2024/25", "2025/26"], 2, " p.a."],
  [["2015", "2020", "2025 Plan"], 10, " p.a."],
  [["FY22/23", "FY23/24", "FY24/25"], 2, " p.a."],
  [["31.12.2022", "31.12.2023", "31.12.2024"], 2, " p.a."],
  [["Budget 2023", "GJ 2024", "GJ 2025"], 2, " p.a."],
  [["Year 1", "Year 3", "Year 5"], 4, " p.a."],
  [["Jan 24", "Jan 25", "Jan 26"], 2, " p.a."],
  [["LTM Jun 22", "LTM Jun 23", "LTM Jun 24"], 2, " p.a."],
  [["KW 12/22", "KW 12/23", "KW 12/24"], 2, " p.a."],
  [["10", "20", "30"], 2, " p.a."],
  [["EBIT 24", "Price", "EBIT 25"], 1, " p.a."],
  [["Age 20", "Age 25", "Age 30"], 2, " p.a."],
  [["Pilot", "Market test", "Target"], 2, " p.a."],
  [["Q1 2024", "Q2 2024", "Q4 2024"], 2, " per period"],
  [["Jan 10", "Jan 17", "Jan 24"], 2, " per period"],
  [["Okt", "Nov", "Dez"], 2, " per period"],
  [["Nov", "Dez", "Jan 27"], 2, " per period"],
  [["Q3", "Q4", "Q1 2027"], 2, " per period"],
  [["Plan", "Forecast", "2026"], 2, " p.a."],
  [["Year 0", "Year 2", "Year 4"], 4, " p.a."],
  [["Week 12", "Week 13", "Week 14"], 2, " per period"],
  [["30.06.2024", "30.09.2024", "31.12.2024"], 2, " per period"],
  [["31.03.26", "30.04.26", "31.05.26"], 2, " per period"],
  [["31.12.23", "31.12.24", "31.12.25"], 2, " p.a."],
  [["1. Quartal 2026", "2. Quartal 2026", "3. Quartal 2026"], 2, " per period"],
  [["Monday", "Tuesday", "Wednesday"], 2, " per period"],
  [["Mo", "Di", "Mi"], 2, " per period"],
  [["janv.", "févr.", "mars"], 2, " per period"],
  [["giu-24", "giu-25", "giu-26"], 2, " p.a."],
  [["Gen X", "Gen Y", "Gen Z"], 2, " p.a."],
])("growth over %j spans %d%s", (categories, periods, suffix) => {
  const span = growthSpan(0, 2, categories);
  expect([span.periods, span.suffix]).toEqual([expect.closeTo(periods), suffix]);
});

test("mean and median are taken over totals where columns stack, else over all numbers", () => {
  const rows = [
    [3, 1],
    [2, 10],
  ];
  const read = (type: "line" | "stackedBar", source: "mean" | "median") => {
    const { table, spec } = chartOf(type, rows);
    return meanOrMedian(table, spec, source);
  };
  expect([read("line", "mean"), read("line", "median"), read("stackedBar", "mean")]).toEqual([4, 2.5, 8]);
  const margin = { S2: { shape: "line", axis: "y2" } } as const;
  const mixed = chartOf(
    "clusteredBar",
    [
      [10, 30],
      [0.1, 0.3],
    ],
    { series: margin },
  );
  expect(meanOrMedian(mixed.table, mixed.spec, "mean")).toBe(20);
  const shares = chartOf("stackedBar100", [
    [10, 30],
    [10, 90],
  ]);
  expect(meanOrMedian(shares.table, shares.spec, "median")).toBe(50);
  const { table, spec } = chartOf("line", [["", "n/a"]]);
  expect(meanOrMedian(table, spec, "mean")).toBeUndefined();
});

test("a change in the unit of the data is printed as the values are", () => {
  const delta: Annotation = { type: "delta", mode: "abs", ...ends };
  const read = (row: Cell[], value: NumberFormat) => {
    const { table, spec } = chartOf("stackedBar", [row], { formats: { value } });
    return annotationLabelFields(table, spec, delta)?.fields.value;
  };
  expect(read([18.9e6, 0, 14.2e6], { magnitude: 6, decimals: 1, trim: true, suffix: "M" })).toBe("-4.7M");
  expect(read([0.3, 0, 0.36], { magnitude: -2, suffix: "%" })).toBe("+6%");
  expect(read([0.59, 0, 0.62], { decimals: 2 })).toBe("+0.03");
});

test("a difference of typed percentages is one, but none of amounts beside them", () => {
  const rates = [PERCENT_FORMAT, PERCENT_FORMAT, PERCENT_FORMAT];
  const difference = (values: number[][], formats: Table["formats"]) => {
    const { table, spec } = chartOf("clusteredBar", values, { formats: { value: "sheet" } });
    const anchors = { from: { categoryIndex: 0, seriesId: "S1" }, to: { categoryIndex: 2, seriesId: "S1" } };
    const annotation: Annotation = { type: "delta", mode: "abs", ...anchors };
    return annotationLabelFields({ ...table, formats }, spec, annotation)?.fields.value;
  };
  const shares = [0.46, 0.31, 0.23];
  expect(difference([shares], [rates])).toBe("-23%");
  expect(difference([shares, [0, 0, 0]], [rates])).toBe("-23%");
  expect(difference([[100, 110, 120], shares, shares], [[null, null, null], rates, rates])).toBe("+20");
  expect(difference([[1.25, 1.2, 1.29], shares], [[], rates])).toBe("+0.04");
  expect(difference([[0.76, 0.7, 0.69], shares], [[], rates])).toBe("-0.07");
});

test("a preset takes the place of the old one and leaves the user's own words", () => {
  const text = (words: string): LabelPart => ({ kind: "text", text: words });
  const [value, percent]: LabelPart[] = [{ kind: "value" }, { kind: "percent" }];
  const both = [value, text(" ("), percent, text(")")];
  expect(mergeLabelTemplate([text("Growth "), ...both, text("!")], [percent], [[value], both])).toEqual([
    text("Growth "),
    percent,
    text("!"),
  ]);
  expect(mergeLabelTemplate([text("Note")], [percent])).toEqual([percent, text("\nNote")]);
  expect(mergeLabelTemplate([text("a"), value, text("b"), percent, text("c")], both)).toEqual([
    text("a"),
    value,
    text(" ("),
    percent,
    text(")c"),
  ]);
});
