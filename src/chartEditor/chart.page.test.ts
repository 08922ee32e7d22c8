/*
 * Runs the chart editor in a real browser page: a test mounts it on a small chart, acts on it
 * through edits, keys, pointer drags or calls of the host, and compares the model, the history and
 * the rectangles on screen. Edits may wait for the next frame, so a test that measures after one
 * waits for that frame, flushes, or uses an edit that is drawn at once. Rectangles are mostly
 * compared with a tolerance, and exactly where undo has to restore them without any drift.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { Rect } from "../base/rect";
import { loadImage } from "../chartView/export/rasterize";
import type { ChartModel, ChartSpec } from "../kernel/model/chartModel";
import { setSeriesLabelPlace } from "../kernel/model/seriesSettings";
import { chartOf } from "../testing/chartOf";
import { EDITABLE_CHARTS } from "../testing/editableCharts";
import { click, drag, mountEditor, nextFrame } from "../testing/mountEditor";
import { eventHasTag } from "../ui/popups/dismiss";
import type { EditorCore } from "./core/editorCore";
import { commitDragDrop, recordSpecRecentColor, updateSpec } from "./core/edits";

const VALUES = [
  [10, 20, 30],
  [5, 15, 25],
];
const bars = (spec: Partial<ChartSpec> = {}) => chartOf("clusteredBar", VALUES, spec);
/**
 * The tolerance is half of ten to the power of minus `digits`: 0 allows less than 0.5 pixels, 2
 * less than 0.005, and -0.5 about 1.58. Properties left out of `rect` are not in the result, so a
 * partial one needs `toMatchObject`.
 */
const near = (rect: Partial<Rect>, digits = 0) =>
  Object.fromEntries(Object.entries(rect).map(([name, value]) => [name, expect.closeTo(value, digits)]));
/**
 * Copies the values into a plain object, because those of a DOMRect are getters on its prototype:
 * spreading it would give an empty object.
 */
const clientBox = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width, height };
};
const handle = (name: string) => document.querySelector(`[data-handle="${name}"]`)!;
const hideLegend = (spec: ChartSpec) => setSeriesLabelPlace(spec, ["S1", "S2"], "hidden");

/**
 * The id must belong to a part that is already drawn; for an unknown one, reading `context`
 * throws.
 */
function select({ selection }: EditorCore, id: string) {
  selection.set([{ id, context: selection.parts.get(id)!.context, level: "detail" }]);
}

test("the edits of one frame are painted once, and undone by one key", async () => {
  const onEdit = vi.fn();
  const { chart, core } = mountEditor(bars(), { onEdit });
  const events: string[] = [];
  for (const event of ["painted", "rendered"] as const) core.on(event, () => events.push(event));
  updateSpec(core, hideLegend);
  updateSpec(core, (spec) => Object.assign(spec, { title: { text: "Sales" } }));
  await nextFrame();
  // Two edits in one frame give a single pair of events, in this order, and one call of the host.
  expect([events, onEdit.mock.calls.length]).toEqual([["painted", "rendered"], 1]);

  // Key presses go to the focused element, so the editor's root needs the focus before the undo
  // key is sent.
  core.stage.root.focus();
  await userEvent.keyboard("{Control>}z{/Control}");
  // One undo takes both edits back, so no title is left and nothing is unsaved. That the chart was
  // edited since it was mounted stays true all the same.
  expect([
    chart.hasUnsavedChanges(),
    chart.editedSinceMountNow(),
    chart.chart.findGraphicElements("title"),
  ]).toEqual([false, true, []]);
});

test.each([0, 30])(
  "the plot stays where it is when the legend goes, in a frame turned by %d degrees",
  (rotation) => {
    const onRectChange = vi.fn();
    const { chart, core, part } = mountEditor(
      bars({ legend: { groups: [{ id: "legend", position: "lm" }] } }),
      {
        rotation,
        onRectChange,
      },
    );
    const before = clientBox(part("bar:S1:2"));
    updateSpec(core, hideLegend);
    core.flush();
    expect(clientBox(part("bar:S1:2"))).toEqual(near(before));
    // The frame was mounted 480 wide, so it has given up more than 40 for the legend while the bar
    // kept its place on screen.
    expect(chart.getRect().width).toBeLessThan(440);
    expect(onRectChange).toHaveBeenLastCalledWith(chart.getRect(), "resize");
    core.history.undo();
    // The undo changes the model first; the frame's rectangle follows with the layout, which has
    // to be flushed before it is read.
    chart.flushPendingLayout();
    expect(chart.getRect()).toEqual(near({ x: 100, y: 120, width: 480, height: 300 }));
  },
);

test("a plot of fixed size grows from the sides that are kept, and is given up when the frame is resized", async () => {
  const { chart, core, part } = mountEditor(bars());
  const { left, right, top, bottom } = core.stage.plotRect()!;
  const before = part("bar:S1:2").getBoundingClientRect();
  const frame = chart.getRect();
  // With the right and bottom sides kept, the 60 pixels of extra width go to the left: the frame's
  // x falls by 60 and its width grows by 60, while the bar's bottom edge stays.
  core.stage.keepPlotSides({ x: "right", y: "bottom" });
  commitDragDrop(core, (spec) => {
    spec.layout = { plotWidthPx: right - left + 60, plotHeightPx: bottom - top + 30 };
  });
  expect(part("bar:S1:2").getBoundingClientRect().bottom).toBeCloseTo(before.bottom, 0);
  expect(chart.getRect()).toMatchObject(near({ x: frame.x - 60, width: frame.width + 60 }));

  // The frame was 60 wider than at first, so pulling its right side in by 100 leaves it 40
  // narrower. The resize also removes the fixed plot size from the spec.
  await drag(handle("e"), -100, 0);
  expect([chart.getRect(), chart.getModel().spec.layout]).toMatchObject([
    near({ width: frame.width - 40 }),
    undefined,
  ]);
  expect(chart.chart.getContentBounds().width).toBeCloseTo(frame.width - 40, -0.5);
});

test.each([
  [3, false],
  [4, true],
])("a move by %d pixels is a change: %s; it is none of the history", async (dx, isChanged) => {
  const { chart, core, part } = mountEditor(bars());
  const bar = clientBox(part("bar:S1:0"));
  // Pulling at a bar that isn't selected must not move the frame: the expected place below
  // contains the second drag's `dx` alone, not 50 + `dx`.
  await drag(part("bar:S1:0"), 50, 0);
  await drag(chart.chart.view.svg, dx, 0);
  expect(clientBox(part("bar:S1:0"))).toEqual(near({ ...bar, x: bar.x + dx }, 2));
  // Both moves shift the frame, but the one by 3 pixels doesn't count as an unsaved change and the
  // one by 4 does. Neither can be undone.
  expect([chart.hasUnsavedChanges(), core.history.canUndo]).toEqual([isChanged, false]);
});

test("without a reference size the chart is laid out at one width, and scales with its frame", async () => {
  const rect = { x: 50, y: 50, width: 297.6, height: 148.8 };
  const { chart, core } = mountEditor(bars(), { rect, designReferenceSize: undefined });
  // At a scale of 0.5 the frame of 297.6 by 148.8 stands for 595.2 by 297.6 chart units, which
  // round to 595 by 298.
  expect([chart.chart.getLayoutBounds(), core.stage.scale]).toMatchObject([{ width: 595, height: 298 }, 0.5]);
  // Pulling the right side out by the frame's own width doubles it, so the scale goes to 1 while
  // the layout keeps its 595.
  await drag(handle("e"), chart.getRect().width, 0);
  expect([chart.chart.getLayoutBounds().width, core.stage.scale]).toEqual([595, expect.closeTo(1, 1)]);
});

test("the host sets the frame and then its size in chart units", () => {
  const { chart, core } = mountEditor(bars());
  chart.setRect({ x: 10, y: 10, width: 600, height: 300 });
  expect(chart.chart.getContentBounds()).toMatchObject(near({ width: 600, height: 300 }, -0.5));
  chart.setDesignReferenceSize({ width: 400, height: 200 });
  // A size of zero or NaN is ignored. The scale still comes from the size before it, 600 / 400 =
  // 1.5, and sizes set by the host leave nothing unsaved.
  chart.setDesignReferenceSize({ width: 0, height: Number.NaN });
  expect([core.stage.scale, chart.getRect().width, chart.hasUnsavedChanges()]).toEqual([
    expect.closeTo(1.5, 1),
    600,
    false,
  ]);
});

test("raising an arrow leaves the bars where they are", () => {
  const arrow = { type: "delta", from: { categoryIndex: 0 }, to: { categoryIndex: 1 } } as const;
  const { core, part } = mountEditor(chartOf("stackedBar", [[21, 33]], { annotations: [arrow] }));
  const bar = clientBox(part("bar:S1:1"));
  for (const offsetPx of [20, 40, 60, 80]) {
    core.document.edit(({ spec }) => Object.assign(spec, { annotations: [{ ...arrow, offsetPx }] }), {
      atOnce: true,
    });
    // Compared with the first place and not with the previous one, so that small shifts can't add
    // up unnoticed over the four offsets.
    expect(clientBox(part("bar:S1:1"))).toEqual(near(bar, -0.5));
  }
});

test.each(["annotations", "harveyBall"] as const)("undo puts the %s chart back exactly", (name) => {
  const { chart, core } = mountEditor(EDITABLE_CHARTS[name]());
  const place = () => [chart.getRect(), core.stage.layoutRect];
  const before = place();
  // The three edits change the layout in different ways: texts above and below the plot, a longer
  // series name, and much larger values.
  const edits: ((model: ChartModel) => unknown)[] = [
    ({ spec }) => Object.assign(spec, { title: { text: "Sales" }, footnote: { text: "Source" } }),
    ({ table }) => Object.assign(table.series[0], { name: "A much longer name than before" }),
    ({ table }) => table.values[0].fill(400),
  ];
  for (const edit of edits) core.document.edit(edit, { atOnce: true });
  while (core.history.canUndo) {
    core.history.undo();
    // Lays out the chart after each undo, so that an error left by one of the steps would be
    // carried on and show in the exact comparison at the end.
    core.flush();
  }
  expect(place()).toEqual(before);
});

test("a later editor goes on with the history of an earlier one", () => {
  const first = mountEditor(bars());
  updateSpec(first.core, (spec) => Object.assign(spec, { cornerRadius: 4 }));
  const session = first.chart.getSession();
  const model = first.chart.getModel();
  first.chart.dispose();

  const { chart, core } = mountEditor(model, { session });
  // Emptying the list after the mount must not reach the new editor: the undo below still finds
  // its step.
  session.undo.length = 0;
  // The edit was made in the first editor, yet it counts as unsaved here, and undoing it returns
  // to a state with nothing unsaved.
  expect(chart.hasUnsavedChanges()).toBe(true);
  core.history.undo();
  expect([chart.getModel().spec.cornerRadius, chart.hasUnsavedChanges()]).toEqual([undefined, false]);
});

test("Harvey balls keep their size, and the frame follows their grid", () => {
  const model = chartOf("harveyBall", [[1], [3]], {
    harveyBall: { showXAxis: false, showYAxis: false, ballPx: 40 },
  });
  const { chart, editor, part } = mountEditor(model, { preserveInitialRect: false });
  const before = chart.getRect();
  // The mounted frame runs from 100 to 580, with its centre at 340. Without `preserveInitialRect`
  // its width may change, but the centre stays.
  expect(before.x + before.width / 2).toBeCloseTo(340, 0);
  // The chart has a single column, which can't be removed, so this does nothing. The next command
  // then makes two columns, and the frame grows by 52: the 40 of a ball and 12 more.
  editor.commands.harveyGrid("remove-column");
  editor.commands.harveyGrid("add-column");
  chart.flushPendingLayout();
  expect(chart.getRect()).toEqual(near({ ...before, width: before.width + 52 }));
  expect(clientBox(part("harveyBall:0:1")).width).toBeCloseTo(40, 0);

  // The ids are now S3 and S2, so an id made from the number of rows would be a second S3. The new
  // row takes S4, while its name still counts the rows.
  editor.core.document.edit(({ table }) => Object.assign(table.series[0], { id: "S3" }));
  editor.commands.harveyGrid("add-row");
  expect(chart.getModel().table).toMatchObject({
    categories: ["A", "Col 2"],
    series: [{}, {}, { id: "S4", name: "Row 3" }],
    values: [
      [1, 0],
      [3, 0],
      [0, 0],
    ],
  });
});

test("the selection follows its part through a paint; the empty chart and the page clear it", () => {
  const onSelectionChange = vi.fn();
  const { chart, core } = mountEditor(bars(), { onSelectionChange });
  select(core, "bar:S2:1");
  expect(onSelectionChange).toHaveBeenLastCalledWith({
    count: 1,
    kind: "segment",
    path: ["spec", "points", "S2:1"],
  });
  commitDragDrop(core, (spec) =>
    Object.assign(spec, { series: { S2: { shape: "line", marker: "circle" } } }),
  );
  // The series is now drawn as a line, so the bar that was selected is gone. The selection has
  // passed to the point of the same series and category.
  expect(core.selection.primary?.id).toBe("point:S2:1");

  const { svg } = chart.chart.view;
  // Neither a click with Ctrl on the empty chart nor one inside an open menu clears the selection.
  click(svg, { ctrlKey: true });
  const menu = document.body.appendChild(document.createElement("div"));
  menu.className = "pv-ui-menu";
  click(menu);
  menu.remove();
  expect(core.selection.focused).toHaveLength(1);
  // The frame ends at 580 and 420, so this is the empty corner one pixel inside it. A plain click
  // there clears the selection and dismisses the plot's frame.
  click(svg, {}, { x: 579, y: 419 });
  expect([core.selection.focused, core.stage.plotFrameDismissed]).toEqual([[], true]);

  select(core, "bar:S1:1");
  const outside = new PointerEvent("pointerdown", { bubbles: true });
  document.body.dispatchEvent(outside);
  // The press that cleared the selection carries a tag, by which the host can still tell
  // afterwards that it dismissed something. A new event that never went through the page has none
  // and gives false.
  expect([eventHasTag(outside, ["selection"]), chart.dismissTransient(outside)]).toEqual([true, true]);
  expect(chart.dismissTransient(new Event("pointerdown"))).toBe(false);
  expect(onSelectionChange).toHaveBeenLastCalledWith({ count: 0, kind: null, path: null });
});

test("an armed tool places a line at the value under the pointer, also in a turned frame", () => {
  const { chart, editor, part } = mountEditor(bars(), { rotation: 90 });
  const { right, top, height } = part("bar:S1:1").getBoundingClientRect();
  editor.commands.place("refLine");
  // Turned by 90 degrees, the bars grow to the right, so the right edge of this bar's box on
  // screen stands for its value, 20.
  click(chart.chart.view.svg, {}, { x: right, y: top + height / 2 });
  expect(chart.getModel().spec.annotations).toMatchObject([{ type: "refLine", y: expect.closeTo(20, 0) }]);
});

test("a click on a label that was left out pins it", () => {
  const crowded = chartOf("line", [Array(14).fill(123456789), Array(14).fill(123456790)], {
    labels: { points: { visible: true } },
  });
  const { chart } = mountEditor(crowded);
  const ghost = document.querySelector("[data-pv-restore-key]")!;
  // The key is read before the click, because the redraw that follows may replace the element that
  // was clicked.
  const key = ghost.getAttribute("data-pv-restore-key");
  click(ghost);
  chart.flushPendingLayout();
  expect(chart.chart.findGraphicElements(`label:${key}`)).not.toEqual([]);
});

test("picked colours are remembered, newest first, unless the menus offer them anyway", () => {
  const { chart, core } = mountEditor(bars(), { palette: () => ["#123456", " "] });
  const picks = [
    "#ff0000",
    "#123456",
    "#ffffff",
    "red",
    ...Array.from({ length: 7 }, (_, i) => `#00${i}`),
    " #F00 ",
    "#001",
  ];
  for (const color of picks) recordSpecRecentColor(core, color);
  // " #F00 " is stored without its spaces but with its capital letter, and the second "#001" moves
  // the earlier entry to the front instead of adding another.
  expect(chart.getModel().spec.recentColors).toEqual([
    "#001",
    "#F00",
    "#006",
    "#005",
    "#004",
    "#003",
    "#002",
    "#000",
  ]);
});

test("a floating legend is measured without an edit, and is part of the exported picture", async () => {
  const floating: ChartModel = bars({
    legend: { groups: [{ id: "legend", detached: { xPx: 20, yPx: 500, width: 1, height: 1 } }] },
  });
  const onDetachedLegendsChange = vi.fn();
  const { chart } = mountEditor(floating, { onDetachedLegendsChange });
  const [{ placement }] = chart.getDetachedLegends();
  // The model says 1 by 1 at first. Mounting replaces that with the measured width, rounded up,
  // and it neither counts as a change nor calls the host more than once.
  expect(chart.getModel().spec.legend?.groups?.[0].detached?.width).toBe(Math.ceil(placement.width));
  expect([chart.hasUnsavedChanges(), onDetachedLegendsChange.mock.calls]).toEqual([false, [["toggle"]]]);

  chart.setDetachedLegendPosition("legend", { x: 40, y: 500 });
  const picture = await loadImage(await chart.getExportDataURL());
  // The picture covers frame and legend together: from 40 to 580 across, which is 540, and from
  // 120 to 500 plus the legend's height, which is 380 plus that height. Both are drawn at double
  // size.
  expect([picture.width, picture.height]).toEqual([2 * 540, Math.ceil(2 * (380 + placement.height))]);
});

test("a frame above its bounds doesn't jump when it is moved, and can return to its place", async () => {
  const rect = { x: 100, y: 100, width: 400, height: 300 };
  const dragBounds = () => ({ x: 0, y: 150, width: 900, height: 400 });
  const { chart, core } = mountEditor(chartOf("line", [[1, 2]]), {
    rect,
    designReferenceSize: rect,
    dragBounds,
  });
  const edge = core.stage.root.querySelector(".pv-frame-grip")!;
  await drag(edge, 10, 20);
  // The frame starts above the upper bound of 150 and still moves by just 20, to 120, instead of
  // jumping to 150.
  expect(chart.getRect()).toMatchObject({ x: 110, y: 120 });
  await drag(edge, 0, -90);
  // A move by -90 would end at 30; the frame stops at 100, the place where it was mounted.
  expect(chart.getRect().y).toBe(100);
});

test("Apply stays above the host's own controls", async () => {
  const { chart } = mountEditor(chartOf("line", [[1, 2]]), { onSave() {}, getControlsFloor: () => 300 });
  // The tolerance of -1 digits is less than 5 pixels, so the button's lower edge lies between 290
  // and 300 and never reaches below the floor. It is polled because the button may get its place
  // later.
  await expect.poll(() => chart.commitButton()?.getBoundingClientRect().bottom).toBeCloseTo(295, -1);
});

test.each([
  [40, 1, "showXAxis", false],
  [undefined, 3, "showYAxis", false],
  [undefined, 1, "showYAxis", true],
  [undefined, 3, "showXAxis", false],
  [260, 1, "showXAxis", true],
  [260, 3, "showXAxis", false],
] as const)(
  "undo gives Harvey balls their frame back (%s px, %d columns, %s %s)",
  (ballPx, columns, names, shows) => {
    const row = [25, 50, 75].slice(0, columns);
    const model = chartOf("harveyBall", [row, row], { harveyBall: { ballPx, [names]: shows } });
    const { chart, core, part } = mountEditor(model);
    // The first ball is measured along with the frame, since the frame could return to its place
    // while the balls kept another size.
    const places = () => [chart.getRect(), clientBox(part("harveyBall:0:0"))];
    const before = places();
    updateSpec(core, ({ harveyBall }) => Object.assign(harveyBall!, { [names]: !shows }));
    chart.flushPendingLayout();
    // With several columns, showing or hiding the names may shift the frame's left side by less
    // than 20 pixels. A single column is left out of this check.
    if (columns > 1) expect(Math.abs(chart.getRect().x - before[0].x)).toBeLessThan(20);
    core.history.undo();
    chart.flushPendingLayout();
    expect(places()).toEqual(before.map((rect) => near(rect)));
  },
);
