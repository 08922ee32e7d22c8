/*
 * Writes ids with the builders, reads them back with `parseGraphicId` and compares the parts. Some
 * rows hold a literal id instead of a builder's result. Rows that expect undefined pin down what
 * the reader has to refuse, so a change to the id format on either side shows up here.
 */
import { expect, test } from "vitest";
import { graphicId, parseGraphicId } from "./graphicId";

// Several entity ids hold a colon on purpose: in "bar:a:b:3" only the last argument is the index,
// so "a:b" has to survive whole. The ids in the table differ from each other, so no row is
// answered from the cache entry of an earlier one.
test.each([
  [graphicId.mark("bar", "a:b", 3), { kind: "mark", mark: "bar", seriesId: "a:b", index: 3 }],
  [graphicId.line("a:1"), { kind: "seriesShape", shape: "line", seriesId: "a:1" }],
  [graphicId.pointLabel("a:b", 3), { kind: "valueLabel", family: "points", seriesId: "a:b", index: 3 }],
  [graphicId.totalLabel(4), { kind: "valueLabel", family: "totals", seriesId: "", index: 4 }],
  ["label:totals::4", { kind: "valueLabel", family: "totals", seriesId: "", index: 4 }],
  [graphicId.sliceName(2), { kind: "sliceName", position: 2 }],
  [graphicId.legendGroup("legend:2"), { kind: "legendGroup", groupId: "legend:2" }],
  [graphicId.legendEntry("S1"), { kind: "legendEntry", seriesId: "S1" }],
  [graphicId.axis("y2"), { kind: "axis", axis: "y2", isGrid: false }],
  [graphicId.gridLine("y"), { kind: "axis", axis: "y", isGrid: true }],
  [graphicId.axisTick("x", 5), { kind: "axis", axis: "x", tick: 5, isGrid: false }],
  [graphicId.axisTitle("x"), { kind: "axisTitle", axis: "x" }],
  [graphicId.axisBreak(1, "bar:2:0"), { kind: "axisBreak", breakIndex: 1, piece: "bar:2:0" }],
  [graphicId.axisBreakHandle("lo"), undefined],
  [
    graphicId.annotation(2, "delta", "text"),
    { kind: "annotation", index: 2, piece: "delta:text", isRefLine: false },
  ],
  [graphicId.refLine(0, "label"), { kind: "annotation", index: 0, piece: "label", isRefLine: true }],
  [graphicId.waterfallConnector(1), { kind: "waterfallConnector", categoryIndex: 1 }],
  [graphicId.harveyBall(2, 3), { kind: "harveyBall", row: 2, column: 3 }],
  [graphicId.gantt("row", "r:1"), { kind: "gantt", part: "row", entityId: "r:1" }],
  [graphicId.ganttCell("bar", "r1", 2.5), { kind: "gantt", part: "bar", seriesId: "r1", column: 2.5 }],
  [graphicId.ganttCell("text", "r1", 2.5), undefined],
  [graphicId.ganttScale("week"), { kind: "gantt", part: "scale", scale: "week" }],
  [graphicId.ganttScale("week", 3), { kind: "gantt", part: "scale", scale: "week", cell: 3 }],
  [
    graphicId.ganttShadeEdge("s:1", "end"),
    { kind: "gantt", part: "shadeEdge", entityId: "s:1", edge: "end" },
  ],
  ["gantt-colHead:1.5", undefined],
  [graphicId.agendaCell("i:1", 2), { kind: "agenda", part: "cell", seriesId: "i:1", column: 2 }],
  ["nothing:known", undefined],
])("%s", (id, part) => {
  // `toEqual` treats a key that is undefined like one that is absent, so a row can't tell whether
  // an axis without a tick leaves `tick` out.
  expect(parseGraphicId(id)).toEqual(part);
});
