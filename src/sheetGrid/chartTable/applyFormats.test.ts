import { describe, expect, test } from "vitest";
import { valueAxes } from "../../chart/draw/valueAxis";
import { pointLabels } from "../../chart/labels/pointLabels";
import { segmentLabels } from "../../chart/labels/segmentLabels";
import { totalLabels } from "../../chart/labels/totalLabels";
import { fitChartLayout } from "../../chart/layout/fitLayout";
import { chartArgsToModel } from "../../chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { buildChartModel } from "../../kernel/factory/buildChartModel";
import type { ChartModel, ChartOrientation, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../../kernel/model/palette";
import { annotationLabelFields } from "../../kernel/values/annotationValues";
import { applyTableToChart } from "./applyTable";
import { buildTableFromSheet } from "./readBack";
import { buildGridData, sheetTable } from "./sheetData";

/** Types a figure into the datasheet's cell of the second series and the second category. */
function typed(model: ChartModel, text: string): ChartModel {
  const table = sheetTable(model);
  const data = buildGridData(table);
  const row = data.findIndex(([name]) => name === "Beta");
  data[row][2] = text;
  const result = applyTableToChart(model, buildTableFromSheet(data, table), DEFAULT_PALETTE);
  return { table: result.table, spec: result.spec ?? model.spec };
}

/** All numbers that the chart shows, by what they stand for. */
function printed({ table, spec }: ChartModel): Record<string, string> {
  const { model, scales } = fitChartLayout(table, spec, { width: 900, height: 500 });
  const labels = [segmentLabels, totalLabels, pointLabels].flatMap((family) => family(model, scales));
  const ticks = valueAxes(model, scales).flatMap((axis) => axis.ticks);
  return Object.fromEntries([
    ...labels.map(({ key, text }) => [key, text]),
    ...ticks.map(({ key, lines }) => [`tick ${key}`, lines.join()]),
    // The spec that is drawn has the formats of a chart without any.
    ...(spec.annotations ?? []).map((line) => [
      "line",
      annotationLabelFields(table, model.spec, line)?.fields.value,
    ]),
  ]);
}

const TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "waterfall",
  "line",
  "mekko",
];
const ORIENTATIONS: readonly ChartOrientation[] = ["bottom", "right"];

test("the total columns of a bridge of percentages print percentages", () => {
  const series = [{ id: "B", name: "Beta" }];
  const table = { categories: ["a", "b", "c"], series, values: [[120, 30, "e"]] };
  const model = buildChartModel({ chartType: "waterfall", table });
  const data = buildGridData(model.table);
  data[1].splice(1, 2, "12%", "1.5%");
  const { table: now, spec = model.spec } = applyTableToChart(
    model,
    buildTableFromSheet(data, model.table),
    DEFAULT_PALETTE,
  );
  const labels = printed({ table: now, spec });
  expect([labels["totals:0"], labels["totals:2"]]).toEqual(["12%", "13.5%"]);
});

test("the total columns of a waterfall keep their separators, and have the decimals that they need", () => {
  const series = [{ id: "B", name: "Beta" }];
  const table = { categories: ["a", "b", "c", "d", "e"], series, values: [[1200, 300, "e", 100, "e"]] };
  const model = buildChartModel({ chartType: "waterfall", table });
  const totals = (chart: ChartModel) =>
    ["totals:0", "totals:2", "totals:4"].map((key) => printed(chart)[key]);
  expect(totals(model)).toEqual(["1,200", "1,500", "1,600"]);
  const data = buildGridData(model.table);
  data[1][4] = "100.5";
  const { table: next, spec = model.spec } = applyTableToChart(
    model,
    buildTableFromSheet(data, model.table),
    DEFAULT_PALETTE,
  );
  expect(totals({ table: next, spec })).toEqual(["1,200", "1,500", "1,600.5"]);
});

test.each(TYPES.flatMap((type) => ORIENTATIONS.map((orientation) => [type, orientation] as const)))(
  "in a %s with its axis at the %s, a typed decimal shows in its own label and total, and leaves with them",
  (chartType, orientation) => {
    const series = ["Alpha", "Beta"].map((name) => ({ id: name[0], name }));
    const values = [
      [1200, 2400, -1300, 2100],
      [1100, 1900, 2300, 1500],
    ];
    const model = buildChartModel({ chartType, table: { categories: ["a", "b", "c", "d"], series, values } });
    Object.assign(model.spec, { orientation, annotations: [{ type: "refLine", y: 1658.33 }] });
    model.spec.labels = { ...model.spec.labels, points: { visible: chartType === "line" } };
    const before = printed(model);
    const fraction = typed(model, "1900.5");
    const after = printed(fraction);
    const changed = Object.keys({ ...before, ...after }).filter((key) => before[key] !== after[key]);
    expect(changed.filter((key) => !/^(B|totals):1/.test(key))).toEqual([]);
    if (chartType === "clusteredBar") expect(after["B:1"]).toBe("1,900.5");
    expect(printed(typed(fraction, "1900"))).toEqual(before);
  },
);

test.each<[string, Partial<ChartSpec>, number]>([
  ["labels that add the sign", { labels: { points: { visible: true, format: { suffix: "%" } } } }, 94.4],
  ["an axis that adds the sign", { axes: { y: { labels: { format: { suffix: "%" } } } } }, 94.4],
  ["labels of shares", { labels: { points: { format: { suffix: "%", magnitude: -2 } } } }, 0.944],
])("94.4%% typed into a chart with %s is %d", (_, spec, value) => {
  const series = ["Alpha", "Beta"].map((name) => ({ id: name, name }));
  const table = {
    categories: ["a", "b"],
    series,
    values: [
      [95, 95],
      [96.8, 93.7],
    ],
  };
  const model = buildChartModel({ chartType: "line", table });
  expect(typed({ ...model, spec: { ...model.spec, ...spec } }, "94.4%").table.values[1][1]).toBe(value);
});

describe("in a chart that an agent has made", () => {
  function byAgent(chart_type: string, names: readonly string[], unit?: string) {
    const table = {
      categories: ["2022", "2023", "2024", "2025"],
      series: names.map((name) => ({ name })),
      values: names.map(() => [12, 14, 17.4, 21]),
    };
    const input = parseCreateChartInput({ chart_type, table, unit, value_labels: true, sort: "none" });
    return chartArgsToModel(input, { series: [...DEFAULT_PALETTE], text: "#111827", axis: "#6b7280" });
  }
  const changes = (before: Record<string, string>, after: Record<string, string>) =>
    Object.fromEntries(Object.entries(after).filter(([key, text]) => before[key] !== text));

  test.each([
    ["stackedBar", ["Alpha", "Beta"], undefined, "11.25", { "s2:1": "11.25", "totals:1": "25.25" }],
    ["clusteredBar", ["Alpha", "Beta"], "%", "11.25", { "s2:1": "11.25%" }],
    ["clusteredBar", ["Alpha", "Beta"], "%", "11%", { "s2:1": "11.0%" }],
    ["line", ["Alpha", "Beta"], undefined, "11.5", { "s2:1:points": "11.5" }],
    ["waterfall", ["Beta"], undefined, "11.5", { "s1:1": "+11.5" }],
    ["waterfall", ["Beta"], undefined, "18%", { "s1:1": "+18%" }],
  ])(
    "a figure typed into a %s of %j in %s shows all its decimals, and no other changes",
    (type, names, unit, text, shown) => {
      const model = byAgent(type, names, unit);
      const before = printed(model);
      expect(changes(before, printed(typed(model, text)))).toEqual(shown);
      expect(printed(typed(typed(model, text), "14"))).toMatchObject(before);
    },
  );
});

test.each([
  ["26", { value: "50", caption: "N = 50" }, { value: "58", caption: "N = 58" }],
  ["26", { value: "€50.0m" }, { value: "€58.0m" }],
  ["26", { value: "12", caption: "sites" }, { value: "12", caption: "sites" }],
  ["36%", { value: "€50m" }, { value: "€50m" }],
])("with a slice of %s, a ring whose middle says %j says %j", (typed, centerLabel, expected) => {
  const series = ["Alpha", "Beta", "Gamma"].map((name) => ({ id: name[0], name }));
  const model = buildChartModel({
    chartType: "donut",
    table: { categories: [""], series, values: [[20], [18], [12]] },
  });
  model.spec.donut = { ...model.spec.donut, centerLabel };
  const data = buildGridData(sheetTable(model));
  data[1][1] = typed;
  const { spec } = applyTableToChart(model, buildTableFromSheet(data, sheetTable(model)), DEFAULT_PALETTE);
  expect(spec?.donut?.centerLabel ?? centerLabel).toEqual(expected);
});
