/*
 * Exercises reading, writing, comparing and deleting by path on small charts, with the selection
 * passed as a list of paths. A write first works out its targets from the selection, then changes
 * the model in place, then settles what depends on it, such as fills shared by a series or a
 * reference line that follows the data. The tests therefore compare the model after the call,
 * often with a newly built one, to catch changes in places that should have been left alone.
 */
import { expect, test } from "vitest";
import { GRID_COLOR } from "../../chart/inks";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../../kernel/model/palette";
import { chartOf } from "../../testing/chartOf";
import { clearSeriesColorOverride, hasSeriesColorOverride } from "./colorOverrides";
import { getValueAtPath } from "./displayDefaults";
import { deleteModelPath, fanOutPaths, isMixedAtPath, setValueAtPath } from "./modelPaths";

/**
 * Builds a new model on each call, so a second call gives an untouched chart to compare with. The
 * rows are the series S1 and S2, and the columns add up to 4, 6 and 30.
 */
const bars = (spec: Partial<ChartSpec> = {}) =>
  chartOf(
    "stackedBar",
    [
      [1, 2, 9],
      [3, 4, 21],
    ],
    spec,
  );
/** Keys with "/" between them; digits alone are an index. */
const at = (path: string): ModelPath => path.split("/").map((key) => (/^\d+$/.test(key) ? Number(key) : key));
const between = { from: { categoryIndex: 0 }, to: { categoryIndex: 1 } };

// A path that lies under no selected part is written alone, as with the table cell. Gantt items
// lead to the points of the same key, but only if all selected parts are items and the path
// belongs to one of them: a row in the selection, or the unselected `c:0`, leaves just the path
// itself. Three points of two series give two series paths, since each id counts once.
test.each([
  [
    "spec/points/S1:1/fill",
    ["spec/points/S1:0", "spec/points/S1:1"],
    ["spec/points/S1:0/fill", "spec/points/S1:1/fill"],
  ],
  ["table/values/0/1", ["spec/points/S1:0", "spec/points/S1:1"], ["table/values/0/1"]],
  [
    "spec/points/a:0/label/visible",
    ["spec/gantt/items/a:0", "spec/gantt/items/b:0"],
    ["spec/points/a:0/label/visible", "spec/points/b:0/label/visible"],
  ],
  ["spec/points/a:0/fill", ["spec/gantt/items/a:0", "spec/gantt/rows/b"], ["spec/points/a:0/fill"]],
  ["spec/points/c:0/fill", ["spec/gantt/items/a:0", "spec/gantt/items/b:0"], ["spec/points/c:0/fill"]],
  [
    "spec/series/S1/marker",
    ["spec/points/S1:0", "spec/points/S1:1", "spec/points/S2:1"],
    ["spec/series/S1/marker", "spec/series/S2/marker"],
  ],
])("%s, with %j selected, is written to %j", (path, selected, expected) => {
  expect(fanOutPaths(at(path), selected.map(at))).toEqual(expected.map(at));
});

test("what is typed for one of several selected texts leaves the others, and their style reaches all", () => {
  const model = bars({ title: { text: "Title" }, footnote: { text: "Source" } });
  const captions = [at("spec/title"), at("spec/footnote")];
  setValueAtPath(model, at("spec/title/text"), "Revenue", captions);
  setValueAtPath(model, at("spec/title/fontSize"), 12, captions);
  const names = [at("table/series/0/name"), at("table/series/1/name")];
  setValueAtPath(model, names[1], "Costs", names);
  // The selected names are cells of the table, but their looks are stored under `labels.items` by
  // series id. Each name is mapped to that place first, which is how a path for S1 reaches S2 too.
  setValueAtPath(model, at("spec/labels/items/S1/style"), { fontSize: 20 }, names);
  const { title, footnote, labels } = model.spec;
  expect([title, footnote]).toEqual([
    { text: "Revenue", fontSize: 12 },
    { text: "Source", fontSize: 12 },
  ]);
  expect(model.table.series.map(({ name }) => name)).toEqual(["Series 1", "Costs"]);
  expect(labels?.items).toEqual({ S1: { style: { fontSize: 20 } }, S2: { style: { fontSize: 20 } } });
});

test("each selected part gets a value of its own, and annotations of another kind keep what isn't theirs", () => {
  const model = bars({
    annotations: [
      { type: "axisBreak", from: 1, to: 2 },
      { type: "delta", ...between },
    ],
  });
  const selected = [at("spec/annotations/0"), at("spec/annotations/1")];
  // `from` goes only to annotations of the same type, so the delta keeps its anchor and does not
  // get the number 5. `line` means the same in both and reaches both.
  setValueAtPath(model, at("spec/annotations/0/from"), 5, selected);
  setValueAtPath(model, at("spec/annotations/0/line"), { width: 2 }, selected);
  const [cut, delta] = model.spec.annotations!;
  expect([cut, delta]).toEqual([
    { type: "axisBreak", from: 5, to: 2, line: { width: 2 } },
    { type: "delta", ...between, line: { width: 2 } },
  ]);
  // Each target gets its own copy. With one shared record, a later change to the width of one line
  // would change the other as well.
  expect(cut.line).not.toBe(delta.line);
});

test("all selected cells of a plan are shown as Harvey balls, and keep their figures", () => {
  const model = chartOf("gantt", [["60 %"], ["100 %"], ["x"]]);
  const selected = [at("table/values/0/0"), at("table/values/1/0")];
  // A selected cell is mapped to a key of its row's series id and its column, so row 1, column 0
  // is `S2:0`. The third row is not selected and gets no entry.
  setValueAtPath(model, ["spec", "gantt", "cellKinds", "S2:0"], "harvey", selected);
  expect(model.spec.gantt?.cellKinds).toEqual({ "S1:0": "harvey", "S2:0": "harvey" });
  expect(model.table.values).toEqual([["60 %"], ["100 %"], ["x"]]);
});

test("a name that is selected with a caption keeps its words when both are to take a colour", () => {
  const model = bars({ title: { text: "Sales" }, subtitle: { text: "2025" } });
  const selected = [at("spec/title"), at("table/series/0/name"), at("spec/subtitle")];
  setValueAtPath(model, at("spec/title/color"), "red", selected);
  // The place for the looks of the name, `labels/items/S1`, has no matching `color`, so it drops
  // out of the targets. Comparing whole models shows that neither the table nor the labels were
  // touched.
  expect(model).toEqual(
    bars({ title: { text: "Sales", color: "red" }, subtitle: { text: "2025", color: "red" } }),
  );
});

test("a series colour, set or cleared, takes the place of its points' fills", () => {
  const model = bars({
    points: { "S1:0": { fill: "red" }, "S1:1": { fill: "red", pattern: "dots" }, "S2:0": { fill: "red" } },
  });
  setValueAtPath(model, at("spec/series/S1/color"), undefined);
  // Only the key is removed; the record made on the way to it stays, hence the empty S1. Clearing
  // a colour still takes the fills of that series: `S1:0` had nothing else and goes, `S1:1` keeps
  // its pattern, and S2 is not concerned.
  expect(model.spec.series).toEqual({ S1: {} });
  expect(model.spec.points).toEqual({ "S1:1": { pattern: "dots" }, "S2:0": { fill: "red" } });
});

test("a colour written to all bars of a series is there for the bars that are added later", () => {
  const model = bars();
  const selected = ["S1:0", "S1:1", "S1:2"].map((key) => ["spec", "points", key]);
  setValueAtPath(model, ["spec", "points", "S1:1", "fill"], "#ff0000", selected);
  // Once all three bars of S1 have the same fill, it is held as the colour of the series, and the
  // emptied point records go together with `points`.
  expect([model.spec.series, model.spec.points]).toEqual([{ S1: { color: "#ff0000" } }, undefined]);
});

test("a reference line follows the data until a value is typed", () => {
  const model = bars({ annotations: [{ type: "refLine", y: 1 }] });
  setValueAtPath(model, at("spec/annotations/0/source"), "median");
  // The line moves at once to the median of the column totals 4, 6 and 30, which is 6. Typing a
  // `y` afterwards drops `source`, or the typed number would still be marked as one that follows
  // the data.
  expect(model.spec.annotations).toEqual([{ type: "refLine", y: 6, source: "median" }]);
  setValueAtPath(model, at("spec/annotations/0/y"), 7);
  expect(model.spec.annotations).toEqual([{ type: "refLine", y: 7 }]);
});

test("the chart's text settings go with their last key", () => {
  const model = bars({ text: { size: 12 } });
  setValueAtPath(model, at("spec/text/size"), undefined);
  // Asks for the key itself, as `toEqual` would also accept one that is there but undefined.
  expect(model.spec).not.toHaveProperty("text");
});

test("series ids from outside never reach a prototype", () => {
  const model = bars({ series: {}, annotations: [] });
  // A path with `__proto__` in it is dropped whole. `constructor` is an ordinary id, but must
  // become an entry of its own instead of leading to the inherited function. A named key in a list
  // ends the write, since only an index can address an annotation.
  setValueAtPath(model, at("spec/series/__proto__/marker"), "circle");
  setValueAtPath(model, at("spec/series/constructor/marker"), "circle");
  setValueAtPath(model, at("spec/annotations/line/width"), 2);
  expect([Reflect.get({}, "marker"), Reflect.get(Object, "marker")]).toEqual([undefined, undefined]);
  expect(Object.entries(model.spec.series!)).toEqual([["constructor", { marker: "circle" }]]);
  // Counts keys, because a named field on an array would not show in its length.
  expect(Object.keys(model.spec.annotations!)).toEqual([]);
  expect(getValueAtPath(model, at("spec/legend/toString"), DEFAULT_PALETTE)).toBeUndefined();
});

test("deleting takes an annotation out of its list, and ignores what isn't there", () => {
  // Index "1" works as text too and takes out the line at 2. Index 7 is past the end, `axes` is
  // not in the spec, and paths into the table are refused, so these three change nothing.
  const model = bars({ annotations: [1, 2, 3].map((y) => ({ type: "refLine", y })), legend: { label: {} } });
  for (const path of [
    ["spec", "annotations", "1"],
    at("spec/annotations/7"),
    at("spec/axes/x"),
    at("table/values/0"),
  ]) {
    deleteModelPath(model, path);
  }
  // Removing this label also hides the label of each series, and leaves the legend itself as an
  // empty record.
  deleteModelPath(model, at("spec/legend/label"));
  const hidden = { label: { place: "hidden" } } as const;
  expect(model).toEqual(
    bars({
      annotations: [1, 3].map((y) => ({ type: "refLine", y })),
      legend: {},
      series: { S1: hidden, S2: hidden },
    }),
  );
});

// Points are compared by the colour they show, whether or not a fill is stored. S1 has the colour
// of accent 2 by default, so a fill that refers to this slot is no difference once it is resolved.
test.each<[string, ChartSpec["points"], string, boolean]>([
  ["two points of one series", {}, "S1:1", false],
  ["points of two series", {}, "S2:0", true],
  ["a point with a fill and one without", { "S1:1": { fill: "red" } }, "S1:1", true],
  ["a theme slot and its colour", { "S1:1": { fill: { accent: 2 } } }, "S1:1", false],
])("the fills of %s", (_, points, other, isMixed) => {
  const selected = [at("spec/points/S1:0"), at(`spec/points/${other}`)];
  expect(isMixedAtPath(bars({ points }), at("spec/points/S1:0/fill"), selected, DEFAULT_PALETTE)).toBe(
    isMixed,
  );
});

test.each<[string, unknown]>([
  ["spec/footnote", { text: "", fontSize: 9, color: "rgba(0,0,0,0.65)", align: "left" }],
  ["spec/series/S2/color", DEFAULT_PALETTE[2]],
  ["spec/points/S1:0/outline", { color: "red", width: 2 }],
  ["spec/series/S2/outline/width", 1.5],
  ["spec/annotations/0/line/width", 1.5],
  ["spec/points/S1:0/label/style/fontSize", 20],
  ["spec/points/S1:0/label/style/color", "green"],
  ["spec/points/S1:0/label/style/fontFamily", "Georgia"],
  ["spec/points/S1:0/label/position", "above"],
  ["spec/labels/items/totals::0/style/fontSize", 14],
  ["spec/axes/y/labels/visible", false],
  ["spec/axes/y/min", undefined],
])("%s shows as %j", (path, shown) => {
  // Levels overlap on purpose, so that each row shows which one wins. The narrower wins field by
  // field: the outline of `S1:0` takes width 2 from the point and red from the series, and its
  // label is green from the series, not blue from the segments. The font size 20 of the segments
  // does not reach the totals, which show 14.
  const model = bars({
    series: {
      S1: { outline: { color: "red", width: 1 }, values: { style: { color: "green" } } },
      S2: { shape: "line" },
    },
    points: { "S1:0": { outline: { width: 2 } } },
    labels: { segments: { position: "above", style: { fontSize: 20, color: "blue" } } },
    text: { family: "Georgia" },
    annotations: [{ type: "refLine", y: 1 }],
  });
  expect(getValueAtPath(model, at(path), DEFAULT_PALETTE)).toEqual(shown);
});

test("a panel shows the ink that is drawn on a dark slide, and writes styles back as they are stored", () => {
  const black = { style: { color: "#000000" } };
  const model = bars({
    title: { text: "Sales" },
    axes: { y: { labels: black, grid: { visible: true } } },
    series: { S1: { color: "#000000" } },
  });
  const shown = (path: string) => getValueAtPath(model, at(path), DEFAULT_PALETTE, "#000000");
  expect(shown("spec/title/color")).toBe("#FFFFFF");
  expect(shown("spec/axes/y/labels/style/color")).toBe("#FFFFFF");
  // A whole style comes back without being adapted to the ground, because a panel writes it back
  // as a whole and would otherwise store the adapted ink. The single text colours above are
  // adapted. The black of a series is a chosen fill, not ink, and stays black.
  expect(shown("spec/axes/y/grid/style")).toEqual({ color: GRID_COLOR, width: 1 });
  expect(shown("spec/series/S1/color")).toBe("#000000");
});

test("a series counts as recoloured by another colour or by one of its points, until it is reverted", () => {
  // S1 has its own palette colour in lower case, which is no recolouring, so the comparison must
  // not depend on case. S2 refers to a slot other than its own.
  const model = bars({
    series: { S1: { color: DEFAULT_PALETTE[1].toLowerCase() }, S2: { color: { accent: 1 } } },
  });
  const recoloured = () => ["S1", "S2"].map((id) => hasSeriesColorOverride(model, id, DEFAULT_PALETTE));
  expect(recoloured()).toEqual([false, true]);
  // A pattern on one point is enough to count as recoloured, even without a fill.
  model.spec.points = { "S1:0": { pattern: "dots", label: { text: "Kept" } } };
  expect(recoloured()).toEqual([true, true]);
  for (const id of ["S1", "S2"]) clearSeriesColorOverride(model.spec, id);
  // Reverting takes the pattern but not the text of the label, which is no part of the colour, and
  // leaves no settings behind for either series.
  expect(model).toEqual(bars({ points: { "S1:0": { label: { text: "Kept" } } } }));
});
