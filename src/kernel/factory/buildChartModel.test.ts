import { expect, test } from "vitest";
import { type Cell, CHART_TYPES, type ChartType } from "../model/chartModel";
import { DEFAULT_PALETTE, seriesColor } from "../model/palette";
import { fitGanttCalendar, ganttRowItems } from "../values/ganttItems";
import { agendaStarterModel, dropStarterRows } from "./agendaStarter";
import { buildChartModel } from "./buildChartModel";
import { chartStarters } from "./chartStarters";
import { normalizeGanttTable } from "./chartTables";
import { ganttSampleModel } from "./ganttSample";
import { type Tweak, validateTweakValue } from "./liveTweaks";

const chart = (chartType: ChartType, ...values: Cell[][]) =>
  buildChartModel({
    chartType,
    table: { categories: ["A", "B", "C"], series: values.map(() => ({})), values },
  });

test("large values are shown in thousands or millions, on labels and axis alike", () => {
  const thousands = { magnitude: 3, decimals: 1, trim: true, suffix: "k" };
  const bars = chart("stackedBar", [25_000, 3, "n/a"]).spec;
  expect(bars.formats?.value).toEqual(thousands);
  expect(bars.axes?.y?.labels).toEqual({ format: thousands, visible: false });
  expect(chart("stackedBar", [9_999]).spec.formats?.value).toEqual({});
  expect(chart("bubble", [1, 2], [2_000_000, 3]).spec.axes?.y?.labels?.format).toMatchObject({ suffix: "M" });
  expect(chart("bubble", [1, 2], [3, 4]).spec.axes?.y?.labels).toEqual({ visible: true });
});

test("series that are added to a new bar chart can be told apart", () => {
  const column = chartStarters.find(({ id }) => id === "column")!.build();
  column.table.series.push({ id: "B", name: "B" }, { id: "C", name: "C" });
  const colors = ["A", "B", "C"].map((id) => seriesColor(column.spec, column.table, id, DEFAULT_PALETTE));
  expect(new Set(colors).size).toBe(3);
});

test("a table takes the form that its chart type needs", () => {
  const scatter = chart("scatter", [4, 5, 6]);
  expect(scatter.table.series[0]).toMatchObject({ id: "S1", x: [1, 2, 3], pointLabels: ["A", "B", "C"] });
  expect(buildChartModel({ chartType: "line", table: scatter.table }).table).toEqual({
    categories: ["A", "B", "C"],
    series: [{ id: "S1", name: "Series 1" }],
    values: [[4, 5, 6]],
  });
  const donut = chart("donut", [4, Number.NaN]).table;
  expect(donut.series.map(({ name }) => name)).toEqual(["A", "B", "C"]);
  expect(donut.values).toEqual([[4], ["NaN"], [""]]);
});

test("typed dates become days, and text columns stay as typed", () => {
  const table = normalizeGanttTable({
    categories: ["Start", "Finish", "Owner"],
    series: [{}],
    values: [["5 Jan 2026", "TBD", "5 Jan 2026"]],
  });
  expect(table.values).toEqual([["2026-01-05", "TBD", "5 Jan 2026"]]);
  expect(table.series).toEqual([{ id: "S1", name: "Activity 1" }]);
});

test("a Gantt chart's calendar leaves a week around its dates", () => {
  const { table, spec } = buildChartModel({
    chartType: "gantt",
    table: { categories: ["Start", "End"], series: [{}], values: [["2026-03-04", "2026-03-19"]] },
  });
  expect(spec.gantt?.calendar).toEqual({ start: "2026-02-23", end: "2026-03-30" });
  // Reversed cells draw in the order of their dates.
  const swapped = { ...table, values: [["2026-03-19", "2026-03-04"]] };
  expect(fitGanttCalendar(swapped, spec.gantt!)).toEqual(spec.gantt?.calendar);
});

test("every starter builds a new document of its own", () => {
  expect(chartStarters).toHaveLength(15);
  for (const { id, build } of chartStarters) {
    const { table, spec } = build();
    expect(CHART_TYPES, id).toContain(spec.type);
    expect(table.values.map((cells) => cells.length).every((length) => length > 0)).toBe(true);
    table.series[0].name = "changed";
    spec.legend = { label: { text: "changed" } };
    expect(JSON.stringify(build()), id).not.toContain("changed");
  }
  const { table, spec } = ganttSampleModel();
  const bars = table.series.flatMap((_, row) => ganttRowItems(table, spec.gantt, row));
  expect(bars.map(({ kind }) => kind)).toEqual(["bar", "bar", "bar", "bar", "bar", "milestone"]);
});

test("only untouched starter rows leave an agenda", () => {
  const model = agendaStarterModel();
  model.table.series[4].name = "Decisions";
  const { table } = dropStarterRows(model);
  expect(table).toMatchObject({ series: [{ id: "i5", name: "Decisions" }], values: [[""]] });
  const fromDeck = { ...model, spec: { ...model.spec, agenda: { source: "deck" as const } } };
  expect(dropStarterRows(fromDeck)).toBe(fromDeck);
});

test.each<[Tweak, unknown, unknown]>([
  [{ kind: "number", label: "", default: 1, min: 0, max: 10 }, 42, 10],
  [{ kind: "choice", label: "", default: "plain", options: ["plain", { value: "boxes" }] }, "boxes", "boxes"],
  [{ kind: "choice", label: "", default: "plain", options: ["plain"] }, "grid", undefined],
  [{ kind: "color", label: "", default: "#000" }, " ", undefined],
])("%o takes %o as %o", (tweak, value, taken) => {
  expect(validateTweakValue(tweak, value)).toBe(taken);
});
