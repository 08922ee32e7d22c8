/*
 * Checks the way back from a chart to the arguments that made it, and the merging of an update
 * into such arguments. An input is parsed, built into a model, read off it again and parsed a
 * second time, so the same parser has shaped both sides of the comparison. The merge cases need no
 * chart: they hand plain records to `mergeChartArgs`, which works before any check.
 */
import { expect, test } from "vitest";
import { DEFAULT_PALETTE } from "../kernel/model/palette";
import { chartArgsToModel } from "./chartArgsToModel";
import { parseCreateChartInput } from "./chartInput";
import { mergeChartArgs, modelToChartArgs } from "./modelToChartArgs";

const rules = { series: [...DEFAULT_PALETTE] };
/**
 * One row of values per series. With three series, "C" can be a line beside bars; `line_series` is
 * read back only when some series, but not all, are lines.
 */
const table = {
  categories: ["10", "20"],
  series: [{ name: "A" }, { name: "B" }, { name: "C" }],
  values: [
    [1, 2],
    [3, 4],
    [5, 6],
  ],
};
const oneSeries = { categories: ["X", "Y"], series: [{ name: "Series 1" }], values: [[2, 1]] };
/**
 * The field's id `a` differs from its name "Before", so a mix-up of the two on the way back would
 * show.
 */
const records = { key: "k", fields: [{ id: "a", name: "Before" }], rows: [{ k: "EU", a: 1 }] };
const gantt = {
  activities: [
    { name: "Build", start: "2026-03-02", end: "2026-03-06", progress: 40, planned: true },
    { name: "Launch", milestone: "2026-03-09" },
  ],
  calendar: { start: "2026-03-01", end: "2026-04-01" },
  shades: [{ from: "2026-03-02", to: "2026-03-03", label: "Freeze" }],
  dateLines: [{ date: "today", label: "Now" }],
};

// An update rebuilds the chart from these, so nothing of the data may get lost on the way.
test.each<[object]>([
  [{ chart_type: "stackedBar", table, title: "T", orientation: "horizontal" }],
  [{ chart_type: "clusteredBar", table, line_series: ["C"], secondary_axis: true }],
  [{ chart_type: "waterfall", table: { ...oneSeries, values: [[2, "total"]] } }],
  [{ chart_type: "scatter", table }],
  [{ chart_type: "bubble", table }],
  [{ chart_type: "donut", table: oneSeries }],
  [{ chart_type: "gantt", gantt }],
  [{ chart_type: "custom", vega_lite: { data: { name: "table" }, mark: "bar" }, records }],
])("%j comes back from its chart", (args) => {
  const input = parseCreateChartInput(args);
  const again = parseCreateChartInput(modelToChartArgs(chartArgsToModel(input, rules), { ...input }));
  // The arguments read back may hold more than `input` does, such as an orientation; only what
  // `input` has must be the same.
  expect(again).toMatchObject(input);
});

test("a plan comes back as it stands after its bars were moved", () => {
  const input = parseCreateChartInput({ chart_type: "gantt", gantt });
  const model = chartArgsToModel(input, rules);
  // Row 0 is "Build" and column 1 its end. The stored input still says 2026-03-06, so the new day
  // can only come from the table.
  model.table.values[0][1] = "2026-03-20";
  // The empty object asks nothing of "Launch" except that it is still the second of two
  // activities.
  expect(modelToChartArgs(model, { ...input })).toMatchObject({
    gantt: { activities: [{ end: "2026-03-20" }, {}] },
  });
});

test("what its user changed in a chart stays when an agent changes something else", () => {
  const input = parseCreateChartInput({ chart_type: "stackedBar", table, title: "Draft", unit: "EUR m" });
  const { table: data, spec } = chartArgsToModel(input, rules);
  const edited = { ...spec, title: { text: "Sales" }, orientation: "right" as const };
  const update = { unit: "USD m" };
  // The subtitle "EUR m" equals the stored unit, so it counts as derived and isn't sent along;
  // otherwise it would stand in the way of "USD m". The title "Sales" is read off the spec and
  // wins over the stored "Draft".
  const args = mergeChartArgs(modelToChartArgs({ table: data, spec: edited }, { ...input }), update);
  expect(chartArgsToModel(parseCreateChartInput(args), rules).spec).toMatchObject({
    title: { text: "Sales" },
    subtitle: { text: "USD m" },
    orientation: "right",
  });
});

// Each row holds the previous arguments, the update and the result. In the third, a table without
// series names drops `line_series`, as one line is not fewer than zero series; in the second, one
// line of two series may stay.
test.each<[object, object, object]>([
  [
    { table: 1, sort: "none", records: 1, unit: "m" },
    { table: { series: [] } },
    { table: { series: [] }, unit: "m" },
  ],
  [
    { chart_type: "stackedBar", line_series: ["A"] },
    { table: { series: ["A", "B"] } },
    { chart_type: "stackedBar", line_series: ["A"], table: { series: ["A", "B"] } },
  ],
  [{ chart_type: "stackedBar", line_series: ["A"] }, { table: {} }, { chart_type: "stackedBar", table: {} }],
  [{ chart_type: "line" }, { vega_lite: {} }, { chart_type: "custom", vega_lite: {} }],
  [{ chart_type: "donut", center_label: {} }, { chart_type: "line" }, { chart_type: "line" }],
  [
    { chart_type: "line", table: 1 },
    { chart_type: "gantt", gantt },
    { chart_type: "gantt", gantt },
  ],
])("%j with the update %j is %j", (previous, update, merged) => {
  // `toEqual` passes over members that are undefined, which matters because the merge sets
  // `highlight` even when neither side has one.
  expect(mergeChartArgs({ ...previous }, { ...update })).toEqual(merged);
});
