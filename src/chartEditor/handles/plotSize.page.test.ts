/*
 * Drags the plot's grips in a mounted editor and checks where the grips, the frame and the stored
 * layout end up. Most checks compare positions on screen, so zoom and rotation are tested along
 * with the size. The offsets given to moveBy count from the press, not from the previous move, so
 * a move by 0, 0 brings the pointer back to its start.
 */
import { expect, test } from "vitest";
import { deltaBetween, distanceBetween, type Point } from "../../base/rect";
import { turnVector } from "../../base/resizeRect";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { centreOf, click, drag, mountEditor, nextFrame, press } from "../../testing/mountEditor";
import type { ChartMountOptions } from "../mountOptions";

/**
 * The grip and the layout are looked up at each call, because grips come and go with redraws. The
 * assertion in grip only quiets the type checker: some tests expect null from it. The layout is
 * undefined until a plot size is stored.
 */
function open(name: string, options?: Partial<ChartMountOptions>) {
  const mounted = mountEditor(EDITABLE_CHARTS[name](), options);
  const { svg } = mounted.chart.chart.view;
  const grip = (handle: string) => svg.querySelector(`[data-pv-plot-handle="${handle}"]`)!;
  return { ...mounted, svg, grip, layout: () => mounted.core.document.drawn.spec.layout };
}

const expectNear = (a: Point, b: Point, px = 0.1) => expect(distanceBetween(a, b)).toBeLessThan(px);

test.each([
  ["stackedBar", "nw", "se", 1, 0],
  ["annotations", "ne", "sw", 1.5, 30],
  ["stackedBar100", "se", "nw", 0.5, 0],
  ["clusteredBar", "sw", "ne", 1, 200],
  ["horizontalBar", "nw", "se", 1.25, 90],
  ["line", "sw", "ne", 1, 0],
  ["scatter", "nw", "se", 1, 0],
  ["bubble", "ne", "sw", 1, 315],
  ["waterfall", "nw", "se", 0.75, 0],
  ["mekko", "sw", "ne", 1, 0],
  ["donut", "nw", "se", 1.25, 45],
])(
  "%s: the %s grip follows the pointer and %s stays (zoom %d, turned by %d°)",
  async (name, handle, kept, zoom, rotation) => {
    const { chart, core, grip, layout } = open(name, { rotation });
    chart.setHostView({ x: 0, y: 0, zoom });
    // The corner that should stay is located through its own grip, so both grips have to be drawn
    // throughout the drag.
    const corners = () => [handle, kept].map((each) => centreOf(grip(each)));
    const [pressed, still] = corners();
    // A positive distance shrinks the plot: 10 gives (10, 10) for "nw" and (-10, -10) for "se".
    // The vector is then turned with the chart, as the pointer moves in screen directions.
    const inwards = (px: number) =>
      turnVector({ x: handle.includes("w") ? px : -px, y: handle.includes("n") ? px : -px }, rotation);

    const pointer = press(grip(handle));
    // First outwards, then inwards past the start. Both axes change equally, so a doughnut's
    // square plot can follow the pointer too.
    for (const px of [-20, 10, 40]) {
      await pointer.moveBy(inwards(px).x, inwards(px).y);
      // The plot's size is rounded to whole pixels. Half a pixel at a scale of 1.5 is 0.75 px on
      // each axis, or about 1.06 px diagonally, which the wider tolerance admits.
      expectNear(deltaBetween(pressed, corners()[0]), inwards(px), 1.2);
      expectNear(corners()[1], still);
    }
    pointer.release();
    const dropped = corners();
    // Three moves and a drop make a single undo step.
    expect(chart.getSession().undo).toHaveLength(1);

    core.history.undo();
    // The layout has to be brought up to date before the grips are measured, or their old places
    // would be read.
    chart.flushPendingLayout();
    // Undo removes the stored size altogether. It does not write the initial size as a fixed one.
    expect(layout()).toBeUndefined();
    expectNear(corners()[0], pressed);
    expectNear(corners()[1], still);
    core.history.redo();
    chart.flushPendingLayout();
    expectNear(corners()[0], dropped[0]);
  },
);

test.each(["Escape", "going back"])("%s leaves the chart and its frame as they were", async (how) => {
  const { chart, grip, layout } = open("stackedBar");
  const pressed = centreOf(grip("nw"));
  const pointer = press(grip("nw"));
  await pointer.moveBy(70, 40);
  // The pointer is still released after Escape, which checks that a cancelled drag is not
  // committed by its release.
  if (how === "Escape") dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  else await pointer.moveBy(0, 0);
  pointer.release();
  expectNear(centreOf(grip("nw")), pressed);
  // A drag that ends at its starting size must also store no layout and add no undo step.
  expect([layout(), chart.hasUnsavedChanges(), chart.getSession().undo]).toEqual([undefined, false, []]);
});

test.each([
  ["stackedBar", "e", 400, 0],
  ["stackedBar", "nw", -400, -400],
  ["donut", "se", 400, 400],
])("%s: the %s grip stops where the frame meets the slide's edge", async (name, handle, dx, dy) => {
  const slide = { x: 70, y: 90, width: 540, height: 360 };
  const { chart, grip } = open(name, { dragBounds: () => slide });
  const pointer = press(grip(handle));
  // The frame grows during the drag, and the limit is worked out from its present place at each
  // move. Several steps therefore test more than one big jump would.
  for (const share of [0.25, 0.5, 1]) await pointer.moveBy(share * dx, share * dy);
  const { x, y, width, height } = chart.getRect();
  // Room left at the left, top, right and bottom. The smallest must be near 0, and its absolute
  // value is compared so that a frame well past the edge fails as well.
  const rooms = [
    x - slide.x,
    y - slide.y,
    slide.x + slide.width - x - width,
    slide.y + slide.height - y - height,
  ];
  expect(Math.abs(Math.min(...rooms))).toBeLessThan(2);
});

test("a plot may be dragged over what stands beside the chart", async () => {
  const room = { x: 100, y: 120, width: 480, height: 300 };
  const { chart, grip } = open("stackedBar", { growthRoom: () => room });
  const before = chart.getRect().width;
  await drag(grip("e"), 90, 0);
  // A precision of -1 accepts a difference below 5 px.
  expect(chart.getRect().width).toBeCloseTo(before + 90, -1);
  expect(chart.chart.getContentBounds().width).toBeCloseTo(before + 90, -1);
});

test("a plot keeps 24 px, a doughnut's stays square, and the legend beside it stays", async () => {
  const bars = open("stackedBar");
  // The "e" grip changes the width alone, so the 300 px downwards should have no effect.
  await drag(bars.grip("e"), -900, 300);
  expect(bars.layout()?.plotWidthPx).toBe(24);
  const donut = open("donut");
  // Only the height is dragged here, and the width must follow it down to the minimum.
  await drag(donut.grip("s"), 50, -900);
  expect(donut.layout()).toEqual({ plotWidthPx: 24, plotHeightPx: 24 });
  expect(donut.svg.querySelector(".pv-legend-group")).not.toBeNull();
});

test("the grips show while nothing is selected, until a click outside the plot", () => {
  const { svg, grip, part, core } = open("stackedBar");
  const inPlot = centreOf(svg.querySelector(".pv-plot-frame")!);
  click(part("bar:A:0"));
  expect(grip("n")).toBeNull();
  // This click lands in the chart's corner, outside the plot. It clears the selection and also
  // dismisses the grips, so an empty selection alone does not bring them back.
  click(svg, {}, { x: 102, y: 122 });
  expect([core.selection.focused, grip("n")]).toEqual([[], null]);
  click(svg, {}, inPlot);
  expect(grip("n")).not.toBeNull();
  expect(open("gantt").grip("n")).toBeNull();
});

test("a grip on the frame's edge gets the pointer, and its cursor turns with the chart", async () => {
  const { grip, mount } = open("stackedBar100", { rotation: 90 });
  // The frame's handles that lie on a grip are hidden in an animation frame, so the test has to
  // wait for one.
  await nextFrame();
  for (const handle of ["ne", "e", "se"]) {
    const { x, y } = centreOf(grip(handle));
    mount.dispatchEvent(new PointerEvent("pointermove", { clientX: x, clientY: y + 4, bubbles: true }));
    // Elements come topmost first, so the first one inside the frame's card is what the pointer
    // would hit there.
    expect(document.elementsFromPoint(x, y + 4).find((each) => each.closest(".pv-frame-card"))).toBe(
      grip(handle),
    );
  }
  grip("e").dispatchEvent(new PointerEvent("pointerover"));
  // Turned by 90°, the right-hand grip is at the bottom and resizes up and down on screen.
  expect(getComputedStyle(grip("e")).cursor).toBe("ns-resize");
});

test("the plot's line leaves out the series names and totals that stand across it", () => {
  const { svg, chart } = open("annotations");
  const clip = svg.querySelector<SVGPathElement>(".pv-plot-frame-bounds")!;
  // isPointInFill goes by the fill rule, while clipping goes by the clip rule. Copying the one to
  // the other makes the check answer for the clipped area.
  clip.setAttribute("fill-rule", clip.getAttribute("clip-rule") ?? "");
  const [name] = chart.chart.localRectsForId("series-label:C");
  expect(clip.isPointInFill({ x: name.x + name.width - 2, y: name.y + name.height / 2 })).toBe(false);
  // Just below the name the line is drawn again, so the gap is no larger than the label needs.
  expect(clip.isPointInFill({ x: name.x + name.width - 2, y: name.y + name.height + 4 })).toBe(true);
  const [total] = chart.chart.localRectsForId("label:totals:1");
  expect(clip.isPointInFill({ x: total.x + 2, y: total.y + total.height / 2 })).toBe(false);
});

test("a grip of the plot gives way to the label of an arrow that stands there", () => {
  const model = EDITABLE_CHARTS.stackedBar();
  const last = model.table.categories.length - 1;
  const arrow = { type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: last } } as const;
  const { svg } = mountEditor({ ...model, spec: { ...model.spec, annotations: [arrow] } }).chart.chart.view;
  const grips = [...svg.querySelectorAll<SVGElement>("[data-pv-plot-handle]")];
  // Seven of the eight: "n" is absent, as the label of the arrow from the first to the last
  // category stands at the top middle.
  expect(grips.map((grip) => grip.dataset.pvPlotHandle)).toEqual(["nw", "ne", "e", "se", "s", "sw", "w"]);
});

test("the dragged grip stays when it meets a label", async () => {
  // The element itself is kept, not looked up again, so the check fails if a redraw removes or
  // replaces it.
  const { grip } = open("annotations");
  const dragged = grip("sw");
  const pointer = press(dragged);
  for (const px of [40, 120]) await pointer.moveBy(px, -px);
  expect(dragged.isConnected).toBe(true);
  pointer.release();
});
