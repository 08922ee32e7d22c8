/*
 * Applies templates of three series and four categories to a chart of two by two, so that settings
 * without a counterpart show up. One test covers a template of the same type, the other the data a
 * template of each listed type ends up with.
 */
import { expect, test } from "vitest";
import type { Annotation, ChartModel, ChartSpec, ChartType, DataRef } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { withTemplate } from "./applyTemplate";

const LINK: DataRef = { kind: "gsheet", fileId: "theirs", sheet: "Sheet1", range: "A1:C3" };
const CHART = chartOf(
  "clusteredBar",
  [
    [1, 2],
    [3, 4],
  ],
  { title: { text: "Mine" } },
);

/** With the series T1, T2, T3 over four categories. */
function templateOf(type: ChartType, spec: Partial<ChartSpec> = {}): ChartModel {
  const model = chartOf(
    type,
    [9, 8, 7].map((value) => Array(4).fill(value)),
    { data: LINK, ...spec },
  );
  // Other ids than the chart's S1 and S2, so that a setting can't land on the right series just by
  // an equal id.
  for (const series of model.table.series) series.id = series.id.replace("S", "T");
  return model;
}

const delta = (from: string, to: string, lastCategory = 3): Annotation => ({
  type: "delta",
  from: { seriesId: from, categoryIndex: 0, at: "top" },
  to: { seriesId: to, categoryIndex: lastCategory, at: "top" },
});

test("a template of the chart's own type moves its settings to the series at the same positions", () => {
  const { table, spec } = withTemplate(
    CHART,
    templateOf("clusteredBar", {
      series: { T2: { color: "red" }, T3: { color: "blue" } },
      annotations: [delta("T3", "T1"), delta("T1", "T2"), { type: "refLine", y: 2 }],
    }),
  );
  // T2 stands second and becomes S2. T3 stands third, where the chart has no series, so its blue
  // is dropped.
  expect([table, spec.title, spec.series]).toEqual([CHART.table, { text: "Mine" }, { S2: { color: "red" } }]);
  // The arrow from T3 goes with its series. The other one ended at category 3, and is held at 1,
  // the chart's last.
  expect(spec.annotations).toEqual([delta("S1", "S2", 1), { type: "refLine", y: 2 }]);
});

test.each<[ChartType, number[]]>([
  ["clusteredBar", [1, 2, 3, 4]],
  ["line", [1, 2, 3, 4]],
  ["donut", [1, 2]],
  ["waterfall", [9, 9, 9, 9, 8, 8, 8, 8, 7, 7, 7, 7]],
])("a %s template shows %j, and never links the chart to its own spreadsheet", (type, values) => {
  const { table, spec } = withTemplate(CHART, templateOf(type));
  expect([spec.type, table.values.flat(), spec.data]).toEqual([type, values, { kind: "embedded" }]);
});
