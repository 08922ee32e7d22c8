/*
 * Checks what keys, actions and moves do to the selected parts of a mounted chart. A test opens a
 * model with some parts focused, presses keys or runs an action, and compares the drawn model, the
 * selection or the calls to the host. Changes may wait to be drawn, so the model is read through
 * `drawn`, which flushes first. The order of the focused ids matters in some tests, since the
 * first one is the primary part.
 */
import { expect, test, vi } from "vitest";
import type { FocusedActionId } from "../../chartToolbar/host";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { labelItem } from "../../kernel/model/labelItems";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { mountEditor, pressKey } from "../../testing/mountEditor";
import { setFocused } from "../core/selectedParts";
import { commitFocusedValueEdit } from "../data/typedValue";
import type { ChartMountOptions } from "../mountOptions";
import { buildFocusedActions } from "./actions";
import { moveFocused } from "./moves";

const shown = { visible: true };
/**
 * The columns add up to 50, 80 and 80, and the series to 100 and 110; the tests on sorting depend
 * on the latter.
 */
const VALUES = [
  [10, 60, 30],
  [40, 20, 50],
];
/**
 * `spec` replaces whole entries: passing `labels` drops the segment and total labels set here
 * unless they are given again.
 */
const bars = (spec: Partial<ChartSpec> = {}) =>
  chartOf("stackedBar", VALUES, {
    labels: { segments: shown, totals: shown },
    axes: { x: { labels: shown }, y: { labels: shown, title: { text: "Revenue" } } },
    title: { text: "Title" },
    stackOrder: "firstAtBottom",
    ...spec,
  });

function open(model: ChartModel, ids: string[] = [], options?: Partial<ChartMountOptions>) {
  const mounted = mountEditor(model, options);
  const { core, editor } = mounted;
  setFocused(core.selection, ids);
  const selected = () => core.selection.focused.map(({ id }) => id);
  // Stops a test at once if an id isn't there to be selected, instead of letting it pass on an
  // empty selection.
  expect(selected()).toEqual(ids);
  const drawn = () => {
    core.flush();
    return core.document.drawn;
  };
  // Built anew at each call, because the list depends on what is selected and stored at that
  // moment. Undefined means that the action isn't offered.
  const action = (wanted: FocusedActionId) => buildFocusedActions(editor).find(({ id }) => id === wanted);
  return { ...mounted, selected, drawn, action };
}

test.each([
  ["stackedBar", ["title", "footnote"]],
  ["stackedBar", ["axisTitle:y"]],
  ["stackedBar", ["axis:x:cat:3", "axis:x:cat:1"]],
  ["stackedBar", ["series-label:A"]],
  ["stackedBar", ["label:totals:1", "label:segments:A:2"]],
  ["annotations", ["annotation:4:connector"]],
  ["annotations", ["refLine:3:label", "annotation:0:cagr"]],
  ["stackedBar", ["footnote", "label:totals:1", "series-label:A"]],
  ["clusteredBar", ["legend:legend"]],
  ["clusteredBar", ["legend-attached-label:A"]],
  ["donut", ["label:categories::0"]],
  ["line", ["line:A"]],
  ["scatter", ["scatter:A:1"]],
])("%s: Delete takes %s away, in one undo step", (name, ids) => {
  const { core, drawn, selected } = open(EDITABLE_CHARTS[name](), ids);
  const before = drawn();
  pressKey("Delete");
  drawn();
  // Looks at the drawing and not the model: a part is gone when it has no rectangle or one without
  // width.
  expect(ids.filter((id) => core.stage.chart.rectForGraphicId(id)?.width)).toEqual([]);
  expect(selected()).toEqual([]);
  // One undo must restore everything, also where several parts of different kinds went at once.
  pressKey("mod+KeyZ");
  expect(drawn()).toEqual(before);
});

test("Delete takes away a legend that stands in for the names beside the plot", () => {
  const model = EDITABLE_CHARTS.stackedBar();
  model.spec.orientation = "right";
  const { core, drawn } = open(model, ["legend:legend"]);
  pressKey("Delete");
  drawn();
  // Hiding the legend must not bring back the names it stood in for under the same id.
  expect(core.selection.parts.has("legend:legend")).toBe(false);
});

test("deleting a bubble leaves the other series alone", () => {
  const { table, spec } = chartOf("bubble", VALUES);
  const series = table.series.map((each) => ({ ...each, x: [1, 2, 3], sizes: [5, 5, 5] }));
  const { drawn } = open({ table: { ...table, categories: [], series }, spec }, ["bubble:S1:1"]);
  pressKey("Backspace");
  // The value is emptied and its place kept, so 30 stays in the third column and the second series
  // is unchanged.
  expect(drawn().table.values).toEqual([[10, "", 30], VALUES[1]]);
});

test("all marks of several series are the chart, and a bar with a label is nothing to delete", () => {
  const onDelete = vi.fn();
  const { drawn } = open(bars(), ["bar:S1:0", "label:totals:0"], { onDelete });
  const before = drawn();
  // The bar comes first and is the primary part, so the label isn't hidden either. The key still
  // counts as handled, though the chart doesn't change.
  expect(pressKey("Delete"), "the key is kept from the page").toBe(true);
  // Selecting all twice widens the selection to the whole chart, and deleting that is left to the
  // host: `onDelete` is called and the model stays the very same object.
  for (const key of ["mod+KeyA", "mod+KeyA", "Delete"]) pressKey(key);
  expect(onDelete).toHaveBeenCalledOnce();
  expect(drawn()).toBe(before);
});

test("with a bar selected too, Delete hides the labels if one of them is the primary part", () => {
  // The same two parts as in the test before, in the other order. Now the label is primary and
  // gets hidden, while the table keeps its values.
  const { drawn } = open(bars(), ["label:totals:0", "bar:S1:0"]);
  const { table } = drawn();
  pressKey("Delete");
  expect([labelItem(drawn().spec, "totals::0")?.visible, drawn().table]).toEqual([false, table]);
});

test("after the segments are sorted, a typed value still goes to the selected bar", () => {
  const { core, drawn } = open(bars(), ["bar:S1:0"]);
  pressKey("KeyG");
  // S2 with 110 goes before S1 with 100, so the selected bar now sits in the second row. The typed
  // value must follow the series id and not the old row.
  expect(drawn().table.series.map(({ id }) => id)).toEqual(["S2", "S1"]);
  commitFocusedValueEdit(core, "1250");
  expect(drawn().table.values).toEqual([VALUES[1], [1250, 60, 30]]);
});

test("a moved category ends the sorting where it stands, and stays selected", () => {
  const { core, drawn, selected } = open(bars({ categoryOrder: "reverse" }), ["bar:S1:0", "label:totals:0"]);
  moveFocused(core, "category", 1);
  moveFocused(core, "category", 1);
  moveFocused(core, "category", 1);
  expect(drawn().spec.categoryOrder).toBeUndefined();
  // In reverse the chart shows C, B, A, and the selected bar at index 0 is that of C. The moves
  // give B, C, A and then B, A, C. The third finds C at the end and changes nothing. The order
  // that was seen becomes the stored one, so the sorting can go.
  expect(core.document.sheet.table.categories).toEqual(["B", "A", "C"]);
  expect(selected()).toEqual(["bar:S1:2", "label:totals:2"]);
});

test.each([
  ["stackedBar", "bar:S1:0"],
  ["donut", "pie:S1:0"],
] as const)("a series of a sorted %s moves there and back", (type, id) => {
  const { core, drawn } = open(chartOf(type, VALUES, { categoryOrder: "ascending" }), [id]);
  const order = () => drawn().table.series.map((series) => series.id);
  // The categories are sorted while the series move, so a step must act on the order of the series
  // and not be undone by the sorting.
  moveFocused(core, "segment", 1);
  expect(order()).toEqual(["S2", "S1"]);
  moveFocused(core, "segment", -1);
  expect(order()).toEqual(["S1", "S2"]);
});

test("the arrow keys nudge a mean line from where it is drawn, and fix it there", () => {
  const line = { type: "refLine", y: 0, source: "mean" } as const;
  const { drawn } = open(chartOf("clusteredBar", [[4.68, 20]], { annotations: [line] }), ["refLine:0:line"]);
  // The mean of 4.68 and 20 is 12.34, which is where the line is drawn, although 0 is stored as
  // its `y`.
  expect(document.querySelector(".pv-tooltip")?.textContent).toBe("Arithmetic Mean (12.34)(Arrow Keys)");
  for (const key of ["ArrowUp", "ArrowUp", "ArrowDown"]) pressKey(key);
  // Two steps up and one down from 12.34 end at 13; from the stored 0 they would end near 1.
  // `source` is gone, so the line no longer follows the mean.
  expect(drawn().spec.annotations).toEqual([{ type: "refLine", y: 13 }]);
});

test("bold goes to all selected labels unless all have it", () => {
  const labels = {
    totals: shown,
    segments: shown,
    items: { "totals::0": { style: { fontWeight: "bold" } } },
  } as const;
  const ids = ["label:totals:0", "label:totals:1", "label:segments:S1:1"];
  const { chart, drawn } = open(bars({ labels }), ids);
  const weights = () => {
    drawn();
    // Reads the weight from the drawn text, so the test covers the way from the stored style to
    // the page.
    return ids.map((id) =>
      chart.chart.findGraphicElements(id)[0].querySelector("text")?.getAttribute("font-weight"),
    );
  };
  pressKey("mod+KeyB");
  // One of the three was bold already. A mixed selection becomes bold throughout, and only the
  // second press, with all of them bold, takes it off.
  expect(weights()).toEqual(["bold", "bold", "bold"]);
  pressKey("mod+KeyB");
  expect(weights()).toEqual(["normal", "normal", "normal"]);
});

test.each([
  ["addCagr", "cagr"],
  ["addDelta", "delta"],
  ["addLevel", "level"],
  ["addRefLine", "refLine"],
  ["addMeanLine", "refLine"],
  ["addBreak", "axisBreak"],
] as const)("%s adds one at the selected bar", (id, type) => {
  const { drawn, action } = open(bars(), ["bar:S1:1"]);
  action(id)?.run();
  // The array must have exactly one entry, so an action that isn't offered, or adds two, fails
  // here.
  expect(drawn().spec.annotations).toMatchObject([{ type }]);
});

test("at the name of a category, a reference line can only be that of the mean", () => {
  const { drawn, action } = open(bars(), ["axis:x:cat:1"]);
  // A category name gives no value to put a line at, while the mean needs none.
  expect(action("addRefLine")).toBeUndefined();
  action("addMeanLine")?.run();
  expect(drawn().spec.annotations).toMatchObject([{ type: "refLine", source: "mean" }]);
});

test("at the name of a category, an arrow among lines follows the highest one", () => {
  const values = [
    [30, 40, 50],
    [20, 60, 40],
  ];
  const axes = { x: { labels: { visible: true } } };
  const { drawn, action } = open(chartOf("line", values, { axes }), ["axis:x:cat:1"]);
  action("addDelta")?.run();
  // At the second category S2 has 60 against 40. S1 is higher at the first and the third, so the
  // choice must depend on the selected category.
  expect(drawn().spec.annotations).toMatchObject([{ from: { seriesId: "S2" }, to: { seriesId: "S2" } }]);
});

test("hidden labels, own colours and pinned labels have an action that undoes them", () => {
  const points = { "S1:0": { fill: "#FF0000", label: { visible: false } }, "S1:1": { fill: "#00FF00" } };
  const { core, drawn, action } = open(bars({ points }), ["bar:S1:0"]);
  action("revertColor")?.run();
  action("addLabel")?.run();
  // With colour and hidden label both undone, nothing is left for S1:0 and its whole entry goes,
  // not just its contents.
  expect(drawn().spec.points).toEqual({ "S1:1": { fill: "#00FF00" } });
  setFocused(core.selection, ["bar:S1:0", "bar:S2:0"]);
  // Neither of these bars has a colour of its own, and they belong to two series, so there is
  // nothing to undo.
  expect(action("revertColor")).toBeUndefined();
  setFocused(core.selection, ["bar:S1:0", "bar:S1:2"]);
  // Two bars of one series reach the colours of the whole series: S1:1 isn't selected, yet its
  // colour must be gone for the last check to hold.
  action("revertColor")?.run();
  setFocused(core.selection, ["label:segments:S1:0"]);
  expect(action("pinLabel")?.label).toBe("Free position");
  action("pinLabel")?.run();
  // The label of the action tells the state: it offers the anchor once the label is free. The
  // second run takes the stored position away again.
  expect(action("pinLabel")?.label).toBe("Snap to anchor");
  action("pinLabel")?.run();
  expect(drawn().spec.points).toBeUndefined();
});

test.each([
  ["KeyV", "action.values"],
  ["KeyT", "action.totals"],
  ["KeyL", "action.legend"],
  ["KeyX", "action.xaxis"],
  ["KeyY", "action.yaxis"],
  ["shift+KeyT", "action.title"],
  ["KeyS", "action.subtitle"],
  ["KeyF", "action.footnote"],
  ["shift+KeyX", "action.xAxisTitle"],
  ["shift+KeyY", "action.yAxisTitle"],
  ["KeyO", "action.rotate"],
  ["KeyA", "action.sortCategories"],
  ["shift+KeyA", "action.sortCategoriesAsc"],
  ["shift+KeyG", "action.sortSeriesAsc"],
])("%s changes the chart, and is reported as %s", (key, id) => {
  const onShortcut = vi.fn();
  const { drawn } = open(bars(), ["bar:S1:1"], { onShortcut, featureFlags: { chartDirections: true } });
  const before = drawn();
  expect(pressKey(key)).toBe(true);
  // Compares all calls at once, so a key that reports twice or under another id fails.
  expect(onShortcut.mock.calls).toEqual([[id]]);
  // A shortcut could be reported without doing anything; this makes sure that the chart really
  // changed.
  expect(drawn()).not.toEqual(before);
});

test("C and R arm a tool among bars, and add balls among balls", () => {
  const { chart, editor } = open(bars());
  const tools = ["KeyC", "KeyD", "KeyE", "KeyR", "KeyN", "KeyB"].map(
    (key) => pressKey(key) && editor.placement.getState().activeTool,
  );
  expect(tools).toEqual(["cagr", "delta", "level", "refLine", "connector", "axisBreak"]);
  chart.dispose();

  const { drawn } = open(EDITABLE_CHARTS.harveyBall());
  for (const key of ["KeyC", "KeyR", "KeyR", "shift+KeyR"]) pressKey(key);
  // Three rows of four cells: the same keys change the table here instead of arming a tool.
  expect(drawn().table.values.map((cells) => cells.length)).toEqual([4, 4, 4]);
});

test("fields and buttons keep their keys, and a key that does nothing here reaches the page", () => {
  const onSave = vi.fn();
  const { core, drawn } = open(bars(), ["bar:S1:1"], { onSave });
  const before = drawn();
  const field = core.stage.root.appendChild(document.createElement("input"));
  const button = core.stage.root.appendChild(document.createElement("button"));
  // Collects the keys that the editor took, which should be none. Text keys and Enter belong to
  // the field, Enter to the button, a held key mustn't switch labels on and off, and the others
  // have nothing to act on for an unchanged chart with a bar selected.
  const taken = [
    ...["KeyV", "Backspace", "mod+KeyA", "Enter"].filter((key) => pressKey(key, field)),
    ...["Enter"].filter((key) => pressKey(key, button)),
    ...["mod+KeyZ", "mod+KeyB", "ArrowUp", "KeyQ"].filter((key) => pressKey(key)),
    ...["KeyV"].filter((key) => pressKey(key, document.body, { repeat: true })),
  ];
  expect(taken).toEqual([]);
  // The very same object, so not even a change without effect was made.
  expect(drawn()).toBe(before);

  field.focus();
  // Together with Ctrl or Cmd, Enter works from inside a field too: it leaves the field and saves.
  // The plain Enter after it saves a second time, now that no field has the focus.
  pressKey("mod+Enter", field);
  expect(document.activeElement).not.toBe(field);
  pressKey("Enter");
  expect(onSave).toHaveBeenCalledTimes(2);
});
