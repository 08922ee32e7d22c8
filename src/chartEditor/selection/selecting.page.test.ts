/*
 * Mounts editors in a page, drives them with clicks, keys and pointer moves, and checks what is
 * selected and what is drawn around it. The helper open adds two functions to a mounted editor,
 * one reading the selected ids and one moving the pointer, while count tells how many elements
 * match a selector. The cases go from hover and selection through ranges, select all and axis
 * boxes to annotations, the panel and undo. Several of them flush the editor or the chart after an
 * edit, so that the checks see the redrawn parts.
 */
import { expect, test, vi } from "vitest";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { centreOf, click, contextClick, mountEditor, nextFrame, pressKey } from "../../testing/mountEditor";
import { updateSpec } from "../core/edits";
import type { ChartMountOptions } from "../mountOptions";

const shown = { visible: true };
const CTRL = { ctrlKey: true };
const SHIFT = { shiftKey: true };
const DELTA = { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 2 } } as const;
/**
 * Rows are series and columns are categories: bar:S2:1 stands for 25. Three by three gives nine
 * bars and three totals, the counts used below.
 */
const VALUES = [
  [10, 20, 30],
  [15, 25, 35],
  [20, 30, 40],
];
/**
 * The overrides are spread last and shallowly: labels or axes passed in replace the whole default,
 * not parts of it.
 */
const bars = (spec: Partial<ChartSpec> = {}) =>
  chartOf("stackedBar", VALUES, {
    labels: { segments: shown, totals: shown },
    axes: { x: { line: shown, labels: shown } },
    ...spec,
  });

function open(model: ChartModel, options?: Partial<ChartMountOptions>) {
  const mounted = mountEditor(model, options);
  const { core, part } = mounted;
  return {
    ...mounted,
    selected: () => core.selection.focused.map(({ id }) => id),
    pointAt(id: string) {
      const { x, y } = centreOf(part(id));
      part(id).dispatchEvent(new MouseEvent("mousemove", { bubbles: true, clientX: x, clientY: y }));
    },
  };
}

const count = (selector: string) => document.querySelectorAll(selector).length;

test.each(Object.keys(EDITABLE_CHARTS))(
  "%s: every part shows the pointer and its selection, without a paint",
  (name) => {
    const { core, part, pointAt, selected } = open(EDITABLE_CHARTS[name]());
    const onPaint = vi.fn();
    core.on("painted", onPaint);
    for (const id of core.selection.parts.keys()) {
      // A click turns an automatic connector into an annotation, as a later case shows, and that
      // would change the chart during the loop.
      if (id.startsWith("waterfall-connector:auto")) continue;
      // A selected part gets no hover ring, so the selection is emptied before the pointer
      // arrives.
      core.selection.clear();
      pointAt(id);
      expect.soft(count(".pv-hover-ring > *, .pv-hover, .pv-hover-ink"), `hover of ${id}`).toBeGreaterThan(0);
      click(part(id));
      expect.soft(selected()).toContain(id);
      expect.soft(count(".pv-hover-ring > *, .pv-hover, .pv-hover-ink"), `hover left by ${id}`).toBe(0);
      // Rings of an earlier part may still be fading out in the page; they are recognised by the
      // animation of their parent and not counted.
      const rings = [...document.querySelectorAll(".pv-sel-ring")].filter(({ parentElement }) =>
        parentElement?.getAnimations().every((animation) => animation.id !== "pv-ring-fade-out"),
      );
      // Parts show their selection in different ways, so rings, boxes and marked annotations are
      // summed. With expect.soft the loop goes on after a failure and reports the other parts too.
      expect
        .soft(rings.length + count(".pv-focus-box, .pv-annotation-selected"), `ring of ${id}`)
        .toBeGreaterThan(0);
    }
    expect(onPaint).not.toHaveBeenCalled();
  },
);

type Click = string | [id: string, keys: PointerEventInit];

// The order in the expected lists matters. These charts stack the first series at the bottom and a
// block counts from the top, so S2 comes before S1 within a category.
test.each<[string, Click[], string[]]>([
  ["a second click keeps a bar", ["bar:S1:0", "bar:S1:0"], ["bar:S1:0"]],
  ["Ctrl adds", ["bar:S1:0", ["label:totals:1", CTRL]], ["bar:S1:0", "label:totals:1"]],
  ["Ctrl removes", ["bar:S1:0", ["bar:S2:1", CTRL], ["bar:S1:0", CTRL]], ["bar:S2:1"]],
  ["an annotation is one with its label", ["annotation:0:delta", ["annotation:0:delta:text", CTRL]], []],
  [
    "Shift takes a block, each stack from its top",
    ["bar:S1:0", ["bar:S2:1", SHIFT]],
    ["bar:S2:0", "bar:S1:0", "bar:S2:1", "bar:S1:1"],
  ],
  [
    "the next range starts at the same bar",
    ["bar:S1:1", ["bar:S1:2", SHIFT], ["bar:S1:0", SHIFT]],
    ["bar:S1:0", "bar:S1:1"],
  ],
  [
    "Shift takes a run of totals",
    ["label:totals:2", ["label:totals:1", SHIFT]],
    ["label:totals:1", "label:totals:2"],
  ],
  ["no range leads from a bar to a label", ["bar:S1:0", ["label:totals:1", SHIFT]], ["label:totals:1"]],
  [
    "a click on one of all totals lets go of them",
    ["label:totals:0", ["label:totals:2", SHIFT], "label:totals:1"],
    [],
  ],
])("%s", (_, clicks, expected) => {
  const { part, selected } = open(bars({ stackOrder: "firstAtBottom", annotations: [DELTA] }));
  for (const each of clicks) typeof each === "string" ? click(part(each)) : click(part(each[0]), each[1]);
  expect(selected()).toEqual(expected);
});

test("a line selects its series, and a point of it narrows that down", () => {
  const onSelectionChange = vi.fn();
  const { part } = open(chartOf("line", VALUES), { onSelectionChange });
  // The line brings its three points along, which makes four parts; the click on a point then
  // leaves one.
  click(part("line:S2"));
  click(part("point:S2:1"));
  expect(onSelectionChange.mock.calls.flat()).toEqual([
    { count: 4, kind: "series", path: ["spec", "series", "S2"] },
    { count: 1, kind: "segment", path: ["spec", "points", "S2:1"] },
  ]);
});

test.each([
  ["bar:S2:1", [3, 9, 9]],
  ["label:totals:0", [3, 3]],
  ["axis:x:cat:0", [4]],
])("select all widens the selection from %s", (id, counts) => {
  const { part, selected } = open(bars());
  click(part(id));
  // A key press that returns a falsy value puts that value in the list and fails the case. From a
  // bar the steps are the 3 bars of its series, all 9 bars, and 9 again, as nothing is left to
  // add.
  const steps = counts.map(() => pressKey("mod+KeyA") && selected().length);
  expect(steps).toEqual(counts);
});

test("with Shift held, the range under the pointer shows until Shift is released", () => {
  const { part, pointAt } = open(bars());
  const tinted = () => count('[data-qd-graphic-id^="bar:"][style*="stroke"]');
  click(part("bar:S1:0"));
  pressKey("Shift");
  pointAt("bar:S2:1");
  // The block has four bars, two series by two categories. The anchor is already selected, so
  // three are tinted.
  expect([tinted(), count(".pv-range-preview > *")]).toEqual([3, 1]);
  document.dispatchEvent(new KeyboardEvent("keyup", { key: "Shift" }));
  expect([tinted(), count(".pv-range-preview > *")]).toEqual([0, 0]);
});

test("the box of a selected axis turns with its chart", () => {
  const { part } = open(bars(), { rotatable: true, rotation: 30 });
  click(part("axis:x"));
  const box = document.querySelector<HTMLElement>(".pv-focus-box")!;
  // offsetHeight ignores CSS transforms, so a turned strip still measures thin. An upright box
  // around an axis 300 pixels long at 30 degrees would be 150 high.
  expect(box.offsetHeight).toBeLessThan(40);
  // elementsFromPoint skips elements that take no pointer events.
  box.style.pointerEvents = "auto";
  const covered = ["axis:x:cat:0", "axis:x:cat:2", "bar:S1:2"].map((id) => {
    const { x, y } = centreOf(part(id));
    return document.elementsFromPoint(x, y).includes(box);
  });
  expect(covered).toEqual([true, true, false]);
});

test("the tip names a mark and its value, also when it is selected and has no hover ring", () => {
  const { part, pointAt } = open(bars());
  const tip = document.querySelector<HTMLElement>(".pv-hover-tip")!;
  click(part("bar:S2:1"));
  pointAt("bar:S2:1");
  // The second series and category 1 lead to VALUES[1][1], which is 25.
  expect([tip.hidden, tip.dataset.text, count(".pv-hover-ring > *")]).toEqual([false, "Series 2\n25", 0]);
  pointAt("label:totals:0");
  expect(tip.hidden).toBe(true);
});

test("a selected annotation is blue on screen only, and as before afterwards", () => {
  const { chart, core, part } = open(bars({ annotations: [DELTA] }));
  const line = document.querySelector(".pv-delta-line")!;
  const before = getComputedStyle(line).stroke;
  click(part("annotation:0:delta"));
  chart.flushRender();
  expect(getComputedStyle(line).stroke).toBe("rgb(37, 99, 235)");
  // The pattern covers two notations of one colour, as 37 and 99 are 25 and 63 in hex. The
  // exported SVG must contain neither.
  expect(chart.chart.toSvgString()).not.toMatch(/stroke: ?(rgb\(37|#2563)/i);
  core.selection.clear();
  expect([getComputedStyle(line).stroke, count("svg .pv-annotation-selected")]).toEqual([before, 0]);
});

test("the ring follows its bar through a redraw", () => {
  const { chart, core, part } = open(bars());
  click(part("bar:S1:0"));
  // Filling from 0 up to 1 changes only the first value, from 10 to 80, so the bar cannot keep its
  // old shape.
  core.document.edit(({ table }) => table.values[0].fill(80, 0, 1));
  chart.flushPendingLayout();
  const [ring, bar] = [document.querySelector(".pv-sel-ring")!, part("bar:S1:0")].map(centreOf);
  // A precision of 0 allows a difference of less than half a pixel.
  expect(ring).toEqual({ x: expect.closeTo(bar.x, 0), y: expect.closeTo(bar.y, 0) });
});

// The arrow runs from category 0 to 2. Years in the names are subtracted, 2024 - 2019 = 5,
// although the categories are only two steps apart; names without a year count the steps.
test.each([
  [["2019", "2020", "2024"], "Begin: Year 2019End: Year 2024Time Span: 5 Years"],
  [["FY21", "FY23", "FY25"], "Begin: FY21End: FY25Time Span: 4 Years"],
  [["Q1", "Q2", "Q3"], "Begin: Q1End: Q3Time Span: 2 Periods"],
])("a growth arrow over %s tells the span of its rate", (categories, text) => {
  const { table, spec } = bars({ annotations: [{ ...DELTA, type: "cagr" }] });
  const { core, part } = open({ table: { ...table, categories }, spec });
  click(part("annotation:0:cagr"));
  expect(document.querySelector(".pv-tooltip")?.textContent).toBe(text);
  core.selection.clear();
  expect(count(".pv-tooltip > *")).toBe(0);
});

test("a click on or just beside an automatic connector makes it one that can be edited", () => {
  const { core, part, selected } = open(chartOf("waterfall", [[10, 5, 3, "e"]]));
  const { x, y } = centreOf(part("waterfall-connector:auto:1"));
  // The browser decides what lies two pixels below the centre, so the case holds only if the
  // connector takes clicks beside its line.
  click(document.elementFromPoint(x, y + 2)!);
  expect(core.document.drawn.spec.annotations).toMatchObject([
    { type: "connector", from: { categoryIndex: 1, at: "end" }, to: { categoryIndex: 2, at: "start" } },
  ]);
  expect(selected()).toEqual(["annotation:0:connector"]);
});

test("the panel opens by a context click, follows the selection, outlives a redraw, and Escape closes only it", async () => {
  const onPopupOpen = vi.fn();
  const { core, editor, part, selected } = open(bars(), { onPopupOpen });
  click(part("bar:S1:0"));
  click(part("bar:S1:1"), CTRL);
  contextClick(part("bar:S1:1"));
  // The context click keeps both bars selected and moves the clicked one to the front.
  expect(selected()).toEqual(["bar:S1:1", "bar:S1:0"]);
  click(part("label:totals:0"));
  await nextFrame();
  // The first entry comes from the context click, the second from the panel following the click on
  // the total.
  expect(onPopupOpen.mock.calls.map(([{ path }]) => path.at(-1))).toEqual(["S1:1", "totals::0"]);

  const rows = document.querySelector(".qd-popup--docked")?.lastElementChild;
  updateSpec(core, (spec) => Object.assign(spec, { title: { text: "Revenue" } }));
  core.flush();
  // The element taken before the edit must still be in the page; a rebuilt panel would have a new
  // one in its place.
  expect(rows?.isConnected).toBe(true);
  pressKey("Escape");
  expect([editor.popup.isOpen(), selected()]).toEqual([false, ["label:totals:0"]]);
});

test("an annotation that an undo takes away is no longer selected", () => {
  const { core, part, selected } = open(bars());
  updateSpec(core, (spec) => Object.assign(spec, { annotations: [DELTA] }));
  core.flush();
  contextClick(part("annotation:0:delta"));
  core.history.undo();
  core.flush();
  expect(selected()).toEqual([]);
});

test("all picks of a colour range are one undo step", () => {
  const { core, editor, part } = open(bars());
  const before = core.document.drawn;
  click(part("bar:S1:0"));
  click(part("bar:S1:2"), SHIFT);
  contextClick(part("bar:S1:0"));
  for (const label of ["Color range…", "Red", "Green"]) {
    // A label may occur more than once in the page; the last match is clicked.
    [...document.querySelectorAll<HTMLElement>(`[aria-label="${label}"]`)].at(-1)?.click();
    core.flush();
  }
  editor.popup.close();
  const fills = Object.values(core.document.drawn.spec.points ?? {}).map(({ fill }) => fill);
  // Three bars with three fills show that the colours were spread over the range, not one colour
  // given to all.
  expect(new Set(fills).size).toBe(3);
  core.history.undo();
  expect(core.document.drawn).toEqual(before);
});
