import { expect, test } from "vitest";
import { plainCopy } from "../../base/plainCopy";
import type { ChartModel, Label } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { scrubForSharing } from "./sharingScrub";

const rescaled = (model: ChartModel) => scrubForSharing(model, { rescale: true, relabel: false });
const relabelled = (model: ChartModel) => scrubForSharing(model, { rescale: false, relabel: true });
const typed = (text: string): Label => ({ template: [{ kind: "text", text }, { kind: "value" }] });

test.each([
  [
    [40, 25, "e", ""],
    [100, 62.5, "e", ""],
  ],
  [
    [-2500, 1234, "500"],
    [-100, 49.4, 20],
  ],
  [
    [100, 12.345],
    [100, 12.345],
  ],
  [
    [0, "n/a"],
    [0, "n/a"],
  ],
])("the figures %j are shared as %j", (values, expected) => {
  expect(rescaled(chartOf("waterfall", [values])).table.values).toEqual([expected]);
});

test("what is measured in the figures' units is scaled with them", () => {
  const model = chartOf("line", [[250, 500]], {
    axes: { x: { min: 2020 }, y: { max: 600, ticks: { step: 200 } } },
    annotations: [
      { type: "refLine", y: 200 },
      { type: "axisBreak", from: 50, to: 150 },
      { type: "axisBreak", axis: "x", from: 2021, to: 2023 },
    ],
  });
  model.table.totals = [1000, ""];
  const { table, spec } = rescaled(model);
  expect([table.totals, spec.axes]).toEqual([[200, ""], { x: { min: 2020 }, y: { max: 120, ticks: {} } }]);
  expect(spec.annotations).toMatchObject([{ y: 40 }, { from: 10, to: 30 }, { from: 2021, to: 2023 }]);

  const bubbles = chartOf("bubble", [[10]], { axes: { x: { max: 50 } } });
  Object.assign(bubbles.table.series[0], { x: [40], sizes: [200] });
  expect(rescaled(bubbles)).toMatchObject({
    table: { series: [{ x: [20], sizes: [100] }] },
    spec: { axes: { x: { max: 25 } } },
  });
  expect(
    rescaled(chartOf("harveyBall", [[1, 2]], { harveyBall: { maxOverride: 4 } })).spec.harveyBall,
  ).toEqual({ maxOverride: 200 });
});

test("only names that give nothing away stay", () => {
  const kept = ["2023", " Q1 2024", "q4-25", "Q2'24", "FY25", "B", ""];
  const model = chartOf("line", [[]]);
  model.table.categories = [...kept, "2024 plan", "Q5", "FY2025E", ...Array(18).fill("North")];
  const { categories } = relabelled(model).table;
  expect(categories.slice(0, 10)).toEqual([...kept, "Category H", "Category I", "Category J"]);
  expect(categories[27]).toBe("Category AB");
});

test("no typed text and no spreadsheet link is shared, and the user's chart is untouched", () => {
  const secret = "Titan";
  const model = chartOf("donut", [[1], [2]], {
    data: { kind: "gsheet", fileId: secret, sheet: secret, range: "A1:B2" },
    title: { text: secret },
    subtitle: { text: secret },
    footnote: { text: secret },
    axes: { x: { title: { text: secret } }, y2: { title: { text: secret } } },
    donut: { centerLabel: { value: secret, caption: secret } },
    labels: {
      totals: typed(secret),
      categories: { values: [secret] },
      items: { "totals::0": { text: secret } },
    },
    series: { S1: { values: typed(secret) } },
    points: { "S1:0": { label: typed(`${secret} `) } },
    annotations: [
      { type: "refLine", y: 1, label: { text: secret } },
      { type: "refLine", y: 1, label: typed(" p.a. (") },
    ],
  });
  Object.assign(model.table, { categories: [secret], corner: secret });
  Object.assign(model.table.series[0], { name: secret, pointLabels: [secret] });
  const before = plainCopy(model);

  const shared = relabelled(model);
  expect(JSON.stringify(shared)).not.toContain(secret);
  expect([shared.spec.points?.["S1:0"].label, shared.spec.annotations?.[1].label]).toEqual([
    typed("Label "),
    typed(" p.a. ("),
  ]);
  expect(scrubForSharing(model, { rescale: false, relabel: false }).spec.data).toEqual({ kind: "embedded" });
  expect(model).toEqual(before);
});

test("a plan keeps its dates, ticks and balls", () => {
  const model = EDITABLE_CHARTS.gantt();
  const { table, spec } = scrubForSharing(model, { rescale: true, relabel: true });
  expect(table.values.map((cells) => cells.slice(0, 3))).toEqual(
    model.table.values.map((cells) => cells.slice(0, 3)),
  );
  expect(table.values.map((cells) => cells[3])).toEqual(["Text", "", "x", "50", "Text", ""]);
  expect([table.series[1].name, spec.gantt?.brackets?.[0].label?.template]).toEqual([
    "Activity 2",
    [{ kind: "text", text: "Period 1" }],
  ]);
});

test("an agenda keeps its times and pages, and no longer follows a deck", () => {
  const model = chartOf("agenda", [["09:00–09:30", "Maria", "see annex", 45]], {
    agenda: {
      source: "deck",
      links: { S1: { slideId: "s", deckTitle: "Titan" } },
      columns: [{}, {}, { place: "page" }, {}],
    },
  });
  model.table.categories = ["Time", "Sponsor", "Page", "Column 9"];
  const { table, spec } = scrubForSharing(model, { rescale: true, relabel: true });
  expect(table).toEqual({
    categories: ["Time", "Column 2", "Page", "Column 9"],
    series: [{ id: "S1", name: "Item 1" }],
    values: [["09:00–09:30", "Text", "see annex", 45]],
  });
  expect(spec.agenda).toEqual({ source: "manual", columns: model.spec.agenda?.columns });
});

test("a custom chart's grammar keeps finding its data, and tells none of its names or figures", () => {
  const grammar = (key: string, [sales, owner]: string[], [first, second]: string[], target: number) => ({
    data: { name: "table" },
    transform: [{ filter: { field: sales, gt: target } }, { filter: { field: key, oneOf: [first, second] } }],
    mark: "bar",
    encoding: {
      x: { field: key, type: "nominal", sort: [second, first] },
      y: { field: sales, type: "quantitative", scale: { zero: true } },
      y2: { datum: target },
      color: { field: owner, type: "nominal" },
    },
  });
  const spec = grammar("Project", ["sales", "owner"], ["Titan", "bar"], 500);
  Object.assign(spec.encoding.y.scale, { domain: [0, 2500] });
  const model = chartOf("custom", [[]], {
    custom: { grammar: "vega-lite", rows: { key: "Project" }, label: "Titan's lead", spec },
  });
  model.table = {
    categories: ["Titan", "bar", "2025-03-31"],
    series: ["sales", "owner"].map((id) => ({ id, name: `Our ${id}` })),
    values: [
      [2000, 1000, 500],
      ["Miller", "Okafor", "Miller"],
    ],
  };
  const shared = scrubForSharing(model, { rescale: true, relabel: true });
  expect(shared.table.values).toEqual([
    [100, 50, 25],
    ["Text 1", "Text 2", "Text 1"],
  ]);
  expect(shared.table.categories).toEqual(["Category A", "Category B", "2025-03-31"]);
  expect(shared.spec.custom).toEqual({
    grammar: "vega-lite",
    rows: { key: "Category" },
    spec: grammar("Category", ["Series 1", "Series 2"], ["Category A", "Category B"], 25),
  });

  Object.assign(spec, {
    title: { text: ["Titan wins"], subtitle: "Said Miller" },
    transform: [{ joinaggregate: [{ op: "sum", field: "sales", as: "titanTotal" }] }],
    encoding: { text: { condition: { test: { field: "titanTotal", gt: 1 }, value: "Okafor's" } } },
  });
  expect(JSON.stringify(relabelled(model))).not.toMatch(/titan|miller|okafor|sales|project/i);
});
