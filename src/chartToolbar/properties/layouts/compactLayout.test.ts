/*
 * Checks which rows the panels offer for given charts, and the texts of label choices and section
 * titles. Most cases are tables: each builds a small model with `chartOf`, resolves a path in it
 * and compares labels, so no DOM is needed. The layout cases look for one row by its label, which
 * makes the visible labels part of what is tested.
 */
import { expect, test } from "vitest";
import type { ModelPath } from "../../../chartView/chartViewState";
import type { ChartSpec, ChartType } from "../../../kernel/model/chartModel";
import { chartOf } from "../../../testing/chartOf";
import { contextForPath } from "../modelTyping";
import { labelTemplateChoices } from "../options/labelChoices";
import { overrideItemTitle } from "../sectionTitles";
import { compactLayoutFor } from "./compactLayout";

const X = ["spec", "axes", "x"];
const ANNOTATION = ["spec", "annotations", 0];
const LEGEND = ["spec", "legend", "label"];
/**
 * The path of an item's name; its series has the id S1, which the agenda specs below use as a key.
 */
const ITEM = ["table", "series", 0, "name"];
const delta = { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } } as const;
const blocks = { source: "manual", layout: "blocks" } as const;

// Columns: chart type, spec overrides, path, node type, row label, and whether that row is
// expected. An undefined type keeps the one that `contextForPath` finds; a given one replaces it.
test.each<[ChartType, Partial<ChartSpec>, ModelPath, string | undefined, string, boolean]>([
  ["scatter", {}, X, undefined, "Log scale", true],
  ["stackedBar", {}, ["spec", "axes", "y"], undefined, "Log scale", false],
  ["stackedBar", {}, X, undefined, "Text direction", true],
  ["stackedBar", { orientation: "right" }, X, undefined, "Text direction", false],
  ["line", {}, X, undefined, "Scale", false],
  ["stackedBar", { annotations: [{ type: "refLine", y: 1 }] }, ANNOTATION, undefined, "Value", true],
  [
    "stackedBar",
    { annotations: [{ type: "refLine", y: 1, source: "mean" }] },
    ANNOTATION,
    undefined,
    "Value",
    false,
  ],
  ["stackedBar", { annotations: [delta] }, ANNOTATION, undefined, "Label format", true],
  [
    "stackedBar",
    { annotations: [{ ...delta, label: { template: [] } }] },
    ANNOTATION,
    undefined,
    "Label format",
    false,
  ],
  ["line", {}, LEGEND, "Label", "Vertical", false],
  ["line", { legend: { groups: [{ id: "legend", position: "bc" }] } }, LEGEND, "Label", "Vertical", true],
  ["agenda", { agenda: { ...blocks, span: { S1: 3 } } }, ITEM, "AgendaItem", "Make normal", true],
  ["agenda", { agenda: blocks }, ITEM, "AgendaItem", "Make normal", false],
  [
    "agenda",
    { agenda: { ...blocks, style: "boxes", highlight: ["S1"] } },
    ITEM,
    "AgendaItem",
    "Accent color",
    true,
  ],
  [
    "donut",
    { donut: { holePercent: 50, sliceLabels: "callout" } },
    ["spec", "labels", "segments"],
    "Label",
    "Position",
    false,
  ],
  ["agenda", { agenda: blocks }, ITEM, "AgendaItem", "Reset to deck title", false],
])("in a %s with %j, the panel of %j (%s) has %s: %s", (chartType, spec, path, type, label, isOffered) => {
  const model = chartOf(chartType, [[1, 2]], spec);
  const layout = compactLayoutFor({ ...contextForPath(model, path), ...(type && { type }) }, model);
  // With no layout at all the result is undefined, not false, so a case that expects `false` also
  // proves that the panel has a layout.
  expect(layout?.main.some((item) => "label" in item && item.label === label)).toBe(isOffered);
});

test("an item of a plan whose row is gone has no layout", () => {
  // One row with one cell, so S1:0 is the only key here that names both an existing row and a
  // column.
  const model = chartOf("gantt", [[""]], { gantt: {} });
  const barAt = (key: string) => ({
    ...contextForPath(model, ["spec", "gantt", "items", key]),
    type: "GanttBar",
  });
  // S2:0 fails because no row has that id. S1 and S1:x fail because no column number can be read
  // from them.
  expect(
    ["S1:0", "S2:0", "S1", "S1:x"].map((key) => compactLayoutFor(barAt(key), model) !== undefined),
  ).toEqual([true, false, false, false]);
});

// The expected text joins the choices in order, so a missing, added or moved choice fails the
// case.
test.each<[ChartType, ModelPath, string]>([
  ["stackedBar", ["spec", "labels", "items", "totals::0"], "Value, Category, Value ⏎ Category"],
  ["donut", ["spec", "labels", "totals"], "Value"],
  [
    "line",
    ["spec", "points", "S1:0", "label"],
    "Value, Category, Series, Series Value, Value ⏎ Series, Value ⏎ Category",
  ],
  [
    "donut",
    ["spec", "points", "S1:0", "label"],
    "Value, %, Value (%), % (Value), Series, Series Value, Series %, Value ⏎ Series",
  ],
])("in a %s, the label at %j can show: %s", (type, path, expected) => {
  const choices = labelTemplateChoices({ path: [...path, "template"], root: chartOf(type, [[1]]) });
  expect(choices.map(({ label }) => label).join(", ")).toBe(expected);
});

// Keys count from 0 and titles from 1: row 2 reads "Row 3". A column without a category falls back
// to its number, so index 3 gives "#4", and an unknown series shows its id, as S9 does. A key of
// no known form has no title.
test.each<[string, string, string | undefined]>([
  ["series", "S1", "Series 1"],
  ["points", "S1:1", "Series 1 · B"],
  ["items", "totals::3", "Total · #4"],
  ["items", "segments:S9:0", "S9 · A"],
  ["cellStyles", "2:0", "Row 3 · A"],
  ["items", "agendaRow", undefined],
])("the entry of %s for %s is titled %s", (map, key, title) => {
  expect(overrideItemTitle(chartOf("stackedBar", [[1, 2]]), ["spec", map, key])).toBe(title);
});
