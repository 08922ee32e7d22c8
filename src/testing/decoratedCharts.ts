// Every kind of chart that has a datasheet, with all that a user may have made of it by hand.
import { withTable } from "../chartEditor/data/sheetEdits";
import { chartStarters } from "../kernel/factory/chartStarters";
import { type ChartModel, pointKey, takesAnnotations } from "../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../kernel/model/palette";
import { isScatterLike } from "../kernel/values/pointTable";
import { sheetTable } from "../sheetGrid/chartTable/sheetData";
import { firstKeys } from "../sheetGrid/chartTable/tableKeys";
import { EDITABLE_CHARTS } from "./editableCharts";

/** Plain ones, of which `decorated` makes the others. */
export const SHEET_CHARTS: Record<string, () => ChartModel> = {
  ...Object.fromEntries(chartStarters.map(({ id, build }) => [id, build])),
  harveyBall: EDITABLE_CHARTS.harveyBall,
  barsAndLine: EDITABLE_CHARTS.barsAndLine,
  sortedBars() {
    const { table, spec } = EDITABLE_CHARTS.clusteredBar();
    return { table, spec: { ...spec, categoryOrder: "descending" } };
  },
  "100 % bars with the sheet's rows and columns swapped"() {
    const { table, spec } = EDITABLE_CHARTS.stackedBar100();
    return { table: { ...table, sheetFlipped: true, totals: [20, 25, 30, 40] }, spec };
  },
};

/** Adds an arrow, a highlighted point, a hatched forecast, own colours, formats, a legend and single labels. */
export function decorated(build: () => ChartModel): ChartModel {
  const model = build();
  const { table, spec } = model;
  const last = table.values[0].length - 1;
  const lastId = table.series[table.series.length - 1].id;
  const isText = spec.type === "gantt";
  if (spec.gantt) delete spec.gantt.sample;
  if (spec.agenda) {
    const link = { slideId: "s1", deckTitle: "Market" };
    spec.agenda = { ...spec.agenda, highlight: [lastId], links: { [table.series[1].id]: link } };
    return model;
  }
  const firstId = table.series[0].id;
  spec.series = { ...spec.series, [lastId]: { ...spec.series?.[lastId], color: "#123456" } };
  spec.series[firstId] = { ...spec.series[firstId], label: { place: isText ? "hidden" : "legend" } };
  spec.points = {
    ...Object.fromEntries(table.series.map(({ id }) => [pointKey(id, last), { pattern: "diagonal" }])),
    [pointKey(lastId, 0)]: { fill: "#ff0000", label: { style: { fontWeight: "bold" } } },
  };
  if (!isText) {
    table.formats = table.values.map((cells, row) => cells.map(() => (row === 0 ? { prefix: "€" } : null)));
    spec.formats = { ...spec.formats, value: "sheet" };
  }
  if (table.categories.length > 2 && !isText) {
    spec.labels = { ...spec.labels, items: { "totals::1": { text: "Record" } } };
    spec.axes = { ...spec.axes, x: { ...spec.axes?.x, labels: { ...spec.axes?.x?.labels, hidden: [1] } } };
    if (spec.type === "harveyBall")
      spec.harveyBall = { ...spec.harveyBall, cellStyles: { "1:1": { fill: "red" } } };
  }
  if (takesAnnotations(spec) && !isScatterLike(spec.type)) {
    spec.annotations = [
      { type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: last } },
      {
        type: "delta",
        from: { categoryIndex: 1, seriesId: lastId },
        to: { categoryIndex: last, seriesId: lastId },
      },
    ];
  }
  // In the state after an edit of its data, from which on the chart uses the formats of its cells.
  return withTable({ model, known: firstKeys(table) }, sheetTable(model), DEFAULT_PALETTE).model;
}
