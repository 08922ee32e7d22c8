import { expect, test } from "vitest";
import { plainCopy } from "../../base/plainCopy";
import type { ChartModel } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { scrubForSharing } from "./sharingScrub";

const rescaled = (model: ChartModel) => scrubForSharing(model, { rescale: true, relabel: false });
const relabelled = (model: ChartModel) => scrubForSharing(model, { rescale: false, relabel: true });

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

test("no name of the table and no spreadsheet link is shared, and the user's chart is untouched", () => {
  const secret = "Titan";
  const model = chartOf("scatter", [[1], [2]], {
    data: { kind: "gsheet", fileId: secret, sheet: secret, range: "A1:B2" },
    labels: { categories: { values: [secret] } },
  });
  Object.assign(model.table, { categories: [secret], corner: secret });
  Object.assign(model.table.series[0], { name: secret, pointLabels: [secret] });
  const before = plainCopy(model);
  expect(JSON.stringify(relabelled(model))).not.toContain(secret);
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
