/*
 * Checks which place in the chart model each graphic id leads to. A helper lays out a small chart
 * and resolves one id against it, so each case runs from the id through the layout to the finished
 * context. Bar chart ids go through a table of cases, while point colours and the parts of other
 * chart types have tests of their own. Ids that lead nowhere must give undefined.
 */
import { expect, test } from "vitest";
import { buildRenderModel } from "../chart/layout/buildRenderModel";
import type { ChartSpec, ChartType } from "../kernel/model/chartModel";
import { chartOf } from "../testing/chartOf";
import type { GraphicContext } from "./chartViewState";
import { resolveGraphicTarget } from "./graphicTarget";

/**
 * Rows are series and columns are categories, so row 1, column 1 holds 5.
 */
const VALUES = [
  [1, 2, 3],
  [4, 5, 6],
];

/**
 * The second series gets an id with a colon in it, the character that also separates the fields of
 * a graphic id. It must be renamed before the layout, because the render model is built from that
 * table.
 */
function contextIn(type: ChartType, spec: Partial<ChartSpec>, id: string): GraphicContext | undefined {
  const chart = chartOf(type, VALUES, spec);
  chart.table.series[1].id = "a:b";
  const renderModel = buildRenderModel(chart.table, chart.spec, { width: 400, height: 300 });
  return resolveGraphicTarget({ renderModel }, id);
}

/**
 * The axis breaks stand at 1 and 3 of this list, so break number 1 is annotation 3 and there is no
 * break number 2.
 */
const annotations: ChartSpec["annotations"] = [
  { type: "refLine", y: 2 },
  { type: "axisBreak", from: 1, to: 2 },
  { type: "trendline", seriesId: "S1" },
  { type: "axisBreak", from: 3, to: 4 },
];

// Only the listed properties are compared; undefined as the expectation means that the part can't
// be edited.
test.each<[id: string, Partial<GraphicContext> | undefined]>([
  ["bar:a:b:2", { path: ["spec", "points", "a:b:2"], selectionGroup: "shape:a:b", seriesIndex: 1 }],
  ["label:points:a:b:2", { path: ["spec", "points", "a:b:2", "label"], seriesIndex: 1, categoryIndex: 2 }],
  [
    "label:totals::1",
    {
      path: ["spec", "labels", "items", "totals::1"],
      parentType: "record<string,Label>",
      seriesIndex: undefined,
    },
  ],
  ["label:categories::2", undefined],
  ["line:S1", { path: ["spec", "series", "S1"], depth: 4, seriesIndex: 0 }],
  ["axis:y:grid", { path: ["spec", "axes", "y"], categoryIndex: undefined }],
  ["axis:x:cat:2", { path: ["spec", "axes", "x"], categoryIndex: 2 }],
  ["axis-break:1:axis", { path: ["spec", "annotations", 3], type: "AxisBreakAnno" }],
  ["axis-break:2:axis", undefined],
  ["axis-break-handle:lo", undefined],
  ["refLine:0:label", { path: ["spec", "annotations", 0], type: "RefLineAnno" }],
  ["annotation:2:line", { path: ["spec", "annotations", 2], type: "TrendlineAnno" }],
  ["annotation:9:delta", undefined],
  ["gantt-corner", undefined],
])("%s in a bar chart", (id, expected) => {
  const context = contextIn("stackedBar", { annotations }, id);
  if (expected) expect(context).toMatchObject(expected);
  else expect(context).toBeUndefined();
});

// A point's own fill wins over the series colour, and with neither the value stays empty.
test("a point without a colour of its own shows that of its series", () => {
  const coloured = (spec: Partial<ChartSpec>) => contextIn("stackedBar", spec, "bar:S1:0")?.value;
  const series = { S1: { color: "#ff0000" } };
  expect(coloured({ series })).toEqual({ fill: "#ff0000" });
  expect(coloured({ series, points: { "S1:0": { fill: "#00ff00" } } })).toEqual({ fill: "#00ff00" });
  expect(coloured({})).toEqual({});
});

// The same slice name id that gives nothing in a bar chart resolves in a donut.
test("parts of donuts, Harvey balls, Gantt charts and agendas have their own places", () => {
  expect(contextIn("donut", {}, "label:categories::2")).toMatchObject({ categoryIndex: 2 });
  expect(contextIn("harveyBall", {}, "harveyBall:2:3")).toMatchObject({
    value: { fill: "#1E3A8A", stroke: "#1E3A8A", strokeWidth: 1.6 },
    seriesIndex: 2,
    categoryIndex: 3,
  });

  const gantt: ChartSpec["gantt"] = {
    columns: [{ kind: "text" }, { kind: "start" }, { kind: "end" }],
    shades: [{ id: "s:1", from: "2026-01-05", to: "2026-02-05" }],
  };
  const inGantt = (id: string) => contextIn("gantt", { gantt }, id);
  expect(inGantt("gantt-scale:week:3")).toMatchObject({
    path: ["spec", "gantt", "calendar", "scales", "week"],
    selectionGroup: "gantt:scale:week:3",
  });
  // A row position may be a fraction, here 2.5, and is handed on unrounded.
  expect(inGantt("gantt-bar:a:b:2.5")).toMatchObject({
    type: "GanttBar",
    seriesIndex: 1,
    categoryIndex: 2.5,
  });
  expect(inGantt("gantt-shadeEdge:s:1:end")).toMatchObject({
    path: ["spec", "gantt", "shades", 0],
    selectionGroup: "gantt:shadeEdge:s:1:end",
  });
  // With three columns, 1.5 is no whole index and 3 is one past the end.
  for (const id of ["gantt-colHead:1.5", "gantt-colHead:3", "gantt-text:gone:0", "gantt-horizon:start"]) {
    // The second argument names the failing id in the report.
    expect(inGantt(id), id).toBeUndefined();
  }

  const agenda: ChartSpec["agenda"] = { source: "manual" };
  expect(contextIn("agenda", { agenda }, "agenda-cell:a:b:1")).toMatchObject({
    path: ["table", "values", 1, 1],
    value: 5,
  });
  expect(contextIn("agenda", { agenda }, "agenda-item:gone")).toBeUndefined();
});
