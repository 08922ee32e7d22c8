/*
 * Checks that value labels are shown and hidden exactly as asked, whether a kind, a series or a
 * single label is what switches them off. Most cases build a small stacked chart through labelled,
 * change labels by short names, and then compare the visible ones or the spec itself. The spec
 * matters as much as the visible result: showing again should leave no leftover overrides.
 */
import { expect, test } from "vitest";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { allRefsShown, applyValueLabels, totalLabelRefs, valueLabelRefs } from "./valueLabels";

const ON = { segments: { visible: true }, totals: { visible: true } };

function labelled(settings: Partial<ChartSpec>) {
  // The third column holds no numbers, so it has no value labels, and S1:0 with S1:1 makes up the
  // whole of S1.
  const values = [
    [1, 2, "n/a"],
    [3, 4, ""],
  ];
  // Cloned because applyValueLabels changes the spec in place and ON is shared between tests.
  const { table, spec } = chartOf("stackedBar", values, structuredClone(settings));
  const refs = [...valueLabelRefs(spec, table), ...totalLabelRefs(spec, table, [0, 1])];
  // "segments:S1:0" becomes "S1:0", and "totals::0" loses "otals:" and becomes "t:0".
  const shortName = ({ key }: { key: string }) => key.replace(/^segments:|otals:/, "");
  return {
    spec,
    shown: () =>
      refs
        .filter((ref) => allRefsShown(spec, [ref]))
        .map(shortName)
        .join(" "),
    set(names: string, show: boolean) {
      applyValueLabels(
        spec,
        table,
        refs.filter((ref) => names.includes(shortName(ref))),
        show,
      );
    },
  };
}

// Each row gives the reason for being hidden, the settings, the labels to show and those then
// visible. In the second row, lifting the switch of S1 would reveal S1:0 too, so that one is
// hidden singly.
test.each<[string, Partial<ChartSpec>, string, string]>([
  ["its kind is off", {}, "S2:0", "S2:0"],
  [
    "its series is off",
    { labels: ON, series: { S1: { values: { visible: false } } } },
    "S1:1",
    "S1:1 S2:0 S2:1 t:0 t:1",
  ],
  ["both are off", { series: { S1: { values: { visible: false } } } }, "S1:1", "S1:1"],
  ["its template is empty", { points: { "S1:0": { label: { template: [] } } } }, "S1:0", "S1:0"],
  [
    "it is an excluded total",
    { labels: { totals: { visible: true, exclude: { categories: [0, 1] } } } },
    "t:1",
    "t:1",
  ],
  ["totals are off", {}, "t:0", "t:0"],
])("a label is shown without revealing others while %s", (_, settings, names, shown) => {
  const labels = labelled(settings);
  labels.set(names, true);
  expect(labels.shown()).toBe(shown);
});

test("a whole series is hidden by its own switch, less by overrides, and showing leaves no trace", () => {
  const { spec, set, shown } = labelled({ labels: ON });
  const before = structuredClone(spec);
  set("S1:0 S1:1 S2:0 t:1", false);
  expect(shown()).toBe("S2:1 t:0");
  // S1 was given in full and gets one switch, S2 only in part and gets an override for the point.
  // The hidden total is kept under labels.items, so it doesn't appear here.
  expect([spec.series, spec.points]).toEqual([
    { S1: { values: { visible: false } } },
    { "S2:0": { label: { visible: false } } },
  ]);
  set("S1:0 S1:1 S2:0 t:1", true);
  expect(spec).toEqual(before);
});

test("values that are shown for one series alone stay hidden in all columns of the others", () => {
  const { spec, set } = labelled({});
  set("S1:0 S1:1", true);
  // Turning the kind on would reveal S2. As all its labels must stay hidden, one series switch
  // does it without point overrides.
  expect([spec.series, spec.points]).toEqual([{ S2: { values: { visible: false } } }, undefined]);
});

test("a label that was hidden comes back with the text that the user typed", () => {
  const points: ChartSpec["points"] = { "S1:0": { label: { template: [{ kind: "text", text: "Peak" }] } } };
  const { spec, set } = labelled({ labels: ON, points });
  set("S1:0", false);
  // Hiding sets only visible, so the typed template is still there to come back.
  set("S1:0", true);
  expect(spec.points).toEqual(points);
});

test("the number of a waterfall's column doesn't move into the column when its total is hidden", () => {
  const { table, spec } = chartOf("waterfall", [[182, -19, 12, "e"]], { labels: structuredClone(ON) });
  const before = structuredClone(spec);
  const totals = totalLabelRefs(spec, table, table.categories.keys());
  expect(totals.map(({ categoryIndex }) => categoryIndex)).toEqual([0, 3]);
  applyValueLabels(spec, table, totals, false);
  // The columns of one block hide the block's label along with the total; otherwise the number
  // would reappear inside the block.
  expect(Object.keys(spec.points ?? {})).toEqual(["S1:0", "S1:3"]);
  applyValueLabels(spec, table, totals, true);
  expect(spec).toEqual(before);
});

test("a total that was shown alone leaves the chart without totals when it is hidden again", () => {
  const { spec, set, shown } = labelled({});
  set("t:1", true);
  // Turning totals on for column 1 hides those of columns 0 and 2, including the column without
  // numbers.
  expect([shown(), spec.labels?.items]).toEqual([
    "t:1",
    { "totals::0": { visible: false }, "totals::2": { visible: false } },
  ]);
  set("t:1", false);
  // Once no total is left, the kind is switched off and the single overrides are cleared.
  expect(spec.labels).toEqual({ totals: { visible: false } });
});
