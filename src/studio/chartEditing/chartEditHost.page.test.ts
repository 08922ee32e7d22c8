/*
 * Runs the chart editor on a mounted slide canvas in a real browser and checks that what is seen
 * while editing is what ends up on the slide. `studioWith` puts a chart with the id "c" on the
 * first of two slides and returns ways to open it and to read what is stored. A test usually opens
 * the chart, changes it through the editor's core, leaves it in some way, then looks at the stored
 * elements, the undo history or the drawn shapes. Pictures of floating legends are written
 * asynchronously, so several tests act while a close is still pending.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Chart } from "../../chartEditor/chart";
import { updateSpec } from "../../chartEditor/core/edits";
import { editorAccentColors } from "../../chartToolbar/colors/colorOptions";
import type { DeckOp } from "../../deck/deckOps";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { ChartElement, SlideElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { chartStarters } from "../../kernel/factory/chartStarters";
import type { ChartModel } from "../../kernel/model/chartModel";
import { chartByName } from "../../testing/chartByName";
import { chartOf } from "../../testing/chartOf";
import { decorated, SHEET_CHARTS } from "../../testing/decoratedCharts";
import { click, drag, nextFrame } from "../../testing/mountEditor";
import { clipboardEvent } from "../../testing/sheetGestures";
import { picture } from "../../testing/slideElements";
import { mountSlideCanvas } from "../canvas/slideCanvas";
import { StudioController } from "../studioController";
import { injectStudioStyles } from "../styles/studioStyles";
import { createChartEditHost } from "./chartEditHost";

const BARS = chartOf("clusteredBar", [
  [10, 20, 30],
  [5, 15, 25],
]);
/**
 * The legend's place is relative to the chart's frame. With the chart at 200, 150 it stands at
 * 720, 170 on the slide, to the right of the 500 wide frame; later tests expect these numbers.
 */
const WITH_FLOATING_LEGEND: ChartModel = {
  table: BARS.table,
  spec: {
    ...BARS.spec,
    legend: { groups: [{ id: "legend", detached: { xPx: 520, yPx: 20, width: 150, height: 20 } }] },
  },
};

/**
 * The chart is the first element of slide "one", and `stored` relies on that. `fields` is spread
 * last, so it overrides the default frame. Slide "two" is there to be navigated to.
 */
async function studioWith(
  model: ChartModel,
  fields: Partial<ChartElement> = {},
  others: SlideElement[] = [],
) {
  const element: ChartElement = {
    kind: "chart",
    id: "c",
    x: 200,
    y: 150,
    w: 500,
    h: 300,
    ...model,
    ...fields,
  };
  const slides = [newSlide({ id: "one", elements: [element, ...others] }), newSlide({ id: "two" })];
  const root = document.body.appendChild(document.createElement("div"));
  root.className = "pvs-root";
  root.dataset.layer = "slide";
  injectStudioStyles();
  const controller = new StudioController(root, new DeckStore(newDeck({ slides })));
  const canvas = mountSlideCanvas(controller);
  canvas.el.style.cssText += "position:absolute; inset:0";
  root.append(canvas.el);
  canvas.fit(false);
  await nextFrame();
  const end = new AbortController();
  const chat = { hasChat: () => false, openChat() {} };
  const host = createChartEditHost(controller, canvas, { ...chat, signal: end.signal, onOpenChange() {} });
  onTestFinished(() => {
    end.abort();
    canvas.dispose();
    root.remove();
  });
  // The spy still calls the real `mount`; it only records the charts, which is how `open` gets at
  // the latest one.
  const mounts = vi.spyOn(Chart, "mount");
  const { store } = controller;
  // Reads the deck afresh on each call, but from the store of the set-up: after `setStore` it
  // would still show the old deck.
  const elements = () => store.deck.slides[0].elements;
  return {
    controller,
    canvas,
    host,
    elements,
    stored: () => elements()[0] as ChartElement,
    async open(): Promise<Chart> {
      await host.open("c");
      return mounts.mock.results.at(-1)!.value;
    },
  };
}

beforeEach(() => page.viewport(1300, 860));
// Takes the spy off `Chart.mount` and ends the one-time refusals, so that no test sees the results
// of another.
afterEach(() => vi.restoreAllMocks());

const addTitle = (chart: Chart) =>
  updateSpec(chart.editor.core, (spec) => {
    spec.title = { text: "Sales" };
  });
const handle = (name: string) => document.querySelector(`[data-handle="${name}"]`)!;

/** The client box of every shape of a chart, and the anchor of every text: a text's box jumps with the font's hinting. */
function ink(svg: Element | null | undefined): number[] {
  // Shapes come in document order, so two drawings of the same chart give lists that can be
  // compared number by number.
  const drawn = [...svg!.querySelectorAll<SVGGraphicsElement>("path, text, circle, line")];
  return drawn.flatMap((part) => {
    // Parts that only the editor shows, and definitions that aren't drawn themselves, have no
    // counterpart to be compared with on the slide.
    if (part.closest(".pv-editor-only, defs")) return [];
    const { left, top, right, bottom } = part.getBoundingClientRect();
    if (part.tagName !== "text") return [left, top, right, bottom];
    const anchor = new DOMPoint(Number(part.getAttribute("x")), Number(part.getAttribute("y")));
    // The matrix takes the anchor from the text's own coordinates to client pixels, including the
    // zoom and a rotated frame.
    const { x, y } = anchor.matrixTransform(part.getScreenCTM()!);
    return [x, y];
  });
}

function farthestApart(a: number[], b: number[]): number {
  // Lists of different lengths would pair unrelated numbers or miss the surplus, so a lost or
  // added shape fails here first. For [1, 5] and [1.2, 5] the result is 0.2.
  expect(a.length).toBe(b.length);
  return a.reduce((most, value, index) => Math.max(most, Math.abs(value - b[index])), 0);
}

/**
 * The second frame has a fractional size and a rotation, so rounding or a transform that is left
 * out shows up as a shift.
 */
const FRAMES = [
  { w: 500, h: 300 },
  { w: 250.44, h: 160.37, rotation: 30 },
];

// The starter itself comes third, since the title prints only the first two values of a row.
test.each(chartStarters.flatMap((starter) => FRAMES.map((frame) => [starter.id, frame, starter] as const)))(
  "the %s starter doesn't move when it opens or is applied, in %j",
  async (_, frame, starter) => {
    const { canvas, host, open, stored } = await studioWith(starter.build(), frame);
    const onSlide = () => ink(canvas.nodeFor("c")?.querySelector("svg"));
    const before = onSlide();
    const chart = await open();
    expect(farthestApart(before, ink(chart.chart.view.svg))).toBeLessThan(0.3);
    // Opening lays the chart out in its frame, which must not count as an edit.
    expect(chart.hasUnsavedChanges()).toBe(false);
    await host.close();
    expect(stored()).toMatchObject({ x: 200, y: 150, ...frame });
    expect(farthestApart(before, onSlide())).toBeLessThan(0.3);
  },
);

test.each(chartStarters)(
  "the $id starter stands on the slide as it was resized and edited",
  async (starter) => {
    const { canvas, host, open, stored } = await studioWith(starter.build());
    const chart = await open();
    // The drag is given in screen pixels, so multiplying by the zoom makes it 100 by 40 units of
    // the slide: a width of 500 becomes 600. A precision of -1 allows a difference below 5.
    await drag(handle("se"), 100 * canvas.zoom(), 40 * canvas.zoom());
    expect(canvas.fromScreen({ x: 0, y: 0, w: chart.getRect().width, h: 0 }).w).toBeCloseTo(600, -1);
    addTitle(chart);
    // The title's layout may still be pending, and the shapes must be measured in their final
    // places.
    chart.flushPendingLayout();
    const edited = ink(chart.chart.view.svg);
    // The tolerance is two units of the stage in screen pixels, read while the editor is still
    // open.
    const twoUnitsPx = 2 * chart.editor.core.stage.scale;
    await host.close();
    expect(stored().spec.title).toEqual({ text: "Sales" });
    expect(farthestApart(edited, ink(canvas.nodeFor("c")?.querySelector("svg")))).toBeLessThan(twoUnitsPx);
  },
);

/**
 * The sheet cell to type into for each kind of chart; the keys are also the names in
 * `SHEET_CHARTS`.
 */
const FIRST_FIGURE = {
  bar: { r: 2, c: 1 },
  waterfall: { r: 1, c: 1 },
  line: { r: 1, c: 1 },
  scatter: { r: 1, c: 2 },
};

test.each(Object.entries(FIRST_FIGURE))(
  "a %s chart with a figure that was changed and changed back, each time applied, is the same in the same frame",
  async (name, cell) => {
    const { host, open, stored } = await studioWith(decorated(SHEET_CHARTS[name]));
    // One full round: opens the chart, types the figure into the cell, applies it by closing and
    // returns what was stored. `toEqual` skips undefined properties, so the layout's size drops
    // out while the frame is still compared.
    const type = async (figure: string) => {
      const chart = await open();
      chart.editor.sheet?.open(cell);
      await userEvent.keyboard(`${figure}{Enter}`);
      await host.close();
      const { x, y, w, h } = stored();
      // The size of the layout is what fills the frame.
      return { ...chartByName(stored()), "spec / size": undefined, frame: { x, y, w, h } };
    };
    // The reference has itself been typed and applied once, so later rounds are compared with a
    // chart that took the same path.
    const before = await type("40");
    // Repeating the change makes small shifts add up, where a single round might hide them.
    for (let round = 0; round < 3; round++) {
      expect(await type("42.5")).not.toEqual(before);
      expect(await type("40")).toEqual(before);
    }
  },
);

test("a zoom keeps the chart on its place of the slide, and is no change", async () => {
  const { canvas, controller, host, open } = await studioWith(WITH_FLOATING_LEGEND);
  const chart = await open();
  // Set after opening, so that only paints caused by the zoom are counted.
  const paints = vi.spyOn(chart.chart, "renderFromModel");
  canvas.zoomBy(1.37, false);
  // Turns client pixels back into slide units, which makes the expected numbers independent of the
  // zoom. `near` accepts a difference below 0.05.
  const onSlide = ({ x, y, width, height }: { x: number; y: number; width: number; height: number }) =>
    canvas.fromScreen({ x, y, w: width, h: height });
  const near = (value: number) => expect.closeTo(value, 1);
  expect(onSlide(chart.getRect())).toEqual({ x: near(200), y: near(150), w: near(500), h: near(300) });
  const [legend] = chart.getDetachedLegends();
  expect(onSlide(legend.placement)).toMatchObject({ x: near(720), y: near(170) });
  // `e` and `f` are the translation of the matrix, the screen position of the group's origin; it
  // has to agree with where the chart says its legend is.
  const drawn = chart.chart.findGraphicElements("legend:legend")[0].getScreenCTM()!;
  expect([drawn.e, drawn.f]).toEqual([near(legend.client.x), near(legend.client.y)]);
  expect(paints).not.toHaveBeenCalled();

  click(canvas.stage);
  expect(host.isOpen()).toBe(false);
  expect(controller.store.canUndo).toBe(false);
});

type Studio = Awaited<ReturnType<typeof studioWith>>;

// Each `leave` is followed by its checks without an await, so the editor has to close and write
// within the call itself.
test.each<[string, (studio: Studio) => void]>([
  ["a press beside it", ({ canvas }) => click(canvas.stage)],
  ["another slide", ({ controller }) => controller.go("two")],
  ["the grid of slides", ({ controller }) => controller.setState({ view: "grid" })],
  ["a closing window", ({ controller }) => controller.editors.end(true)],
])(
  "%s writes an edited chart at once, as one undo step, and an untouched one not at all",
  async (_, leave) => {
    const studio = await studioWith(BARS);
    const { controller, host, open, stored } = studio;
    await open();
    leave(studio);
    expect([host.isOpen(), controller.store.canUndo]).toEqual([false, false]);

    // Some of these ways out change the slide or the view, so the chart has to be brought back
    // before it can be opened again.
    controller.setState({ slideId: "one", view: "slide" });
    addTitle(await open());
    leave(studio);
    expect([host.isOpen(), stored().spec.title]).toEqual([false, { text: "Sales" }]);
    // A single undo restores the original spec and leaves nothing more to undo, which shows that
    // the edit was one step.
    controller.undo();
    expect([stored().spec, controller.store.canUndo]).toEqual([BARS.spec, false]);
  },
);

test("Apply without an edit makes no undo step", async () => {
  const { controller, host, open } = await studioWith(BARS);
  (await open()).editor.commands.apply();
  expect([host.isOpen(), controller.store.canUndo]).toEqual([false, false]);
});

test("a refused Apply keeps the editor open with its edits; Cancel drops them", async () => {
  const { canvas, controller, host, open, stored } = await studioWith(BARS);
  const chart = await open();
  addTitle(chart);
  // Returning null stands for a refused write, once only; later calls reach the real method.
  vi.spyOn(controller, "apply").mockReturnValueOnce(null);
  chart.editor.commands.apply();
  expect([host.isOpen(), chart.editor.commands.applyState().failed]).toEqual([true, true]);
  expect(canvas.nodeFor("c")?.ariaHidden).toBe("true");

  // While the editor is open the chart's node on the slide is hidden from assistive technology;
  // cancelling removes the attribute again.
  chart.editor.commands.cancel();
  expect([host.isOpen(), stored().spec.title, canvas.nodeFor("c")?.ariaHidden]).toEqual([
    false,
    undefined,
    null,
  ]);
});

test("a floating legend becomes a picture on the slide, follows it when it is moved there, and takes it along", async () => {
  const { canvas, controller, elements, host, open, stored } = await studioWith(WITH_FLOATING_LEGEND);
  await open();
  // Not awaited, so the next open happens while the legend's picture is still being made.
  const closed = host.close();
  // An editor that opens meanwhile starts from what is written.
  const chart = await open();
  await closed;
  expect(elements()[1]).toMatchObject({
    id: "c-legend-legend",
    x: 720,
    y: 170,
    src: expect.stringMatching(/^data:image\/png/),
  });
  expect(canvas.nodeFor("c-legend-legend")?.ariaHidden).toBe("true");
  expect(chart.hasUnsavedChanges()).toBe(false);
  await host.close(false);

  // Moves only the picture and marks its source, so that the next write shows whether either was
  // kept.
  controller.apply([
    { op: "updateElement", slideId: "one", elementId: "c-legend-legend", patch: { x: 50, src: "data:old" } },
  ]);
  const reopened = await open();
  // Without a new picture the old source has to stay.
  vi.spyOn(reopened, "getLegendGroupDataURL").mockResolvedValue(null);
  await host.close();
  // The picture's new place is turned back into an offset from the chart: 50 - 200 = -150 across,
  // and 170 - 150 = 20 down.
  expect(stored().spec.legend?.groups?.[0].detached).toMatchObject({ xPx: -150, yPx: 20 });
  expect(elements()[1]).toMatchObject({ x: 50, src: "data:old" });

  // Without a legend the picture leaves the slide, and the chart no longer lists any legend
  // elements.
  updateSpec((await open()).editor.core, (spec) => delete spec.legend);
  await host.close();
  expect([elements().length, stored().legendElementIds]).toEqual([1, undefined]);
});

test("the colours that shapes are offered don't depend on the chart that was edited last", async () => {
  const { host, open } = await studioWith(BARS);
  const before = editorAccentColors();
  await open();
  // The colours must differ while the chart is open, or the comparison after closing would prove
  // nothing.
  expect(editorAccentColors()).not.toEqual(before);
  await host.close();
  expect(editorAccentColors()).toEqual(before);
});

test("the editor goes with a chart that is taken from its slide", async () => {
  const { controller, host, open } = await studioWith(BARS);
  await open();
  controller.apply([{ op: "removeElement", slideId: "one", elementId: "c" }], "agent");
  expect([host.isOpen(), document.querySelector("[data-qd-chart-root]")]).toEqual([false, null]);
});

// Three ways to lose the chart: alone, with its slide, or to an element of another kind that has
// the same id "c".
test.each<[string, DeckOp[]]>([
  ["its chart", [{ op: "removeElement", slideId: "one", elementId: "c" }]],
  ["its slide", [{ op: "removeSlide", slideId: "one" }]],
  [
    "its chart for a picture",
    [{ op: "setElements", slideId: "one", elements: [{ ...picture("c", [0, 0, 9, 9]) }] }],
  ],
])("an edited chart comes back as the user's own step when an agent takes away %s", async (_, ops) => {
  const { controller, host, open } = await studioWith(BARS);
  addTitle(await open());
  controller.store.apply(ops, "agent");
  await host.close();
  // Looks through the whole deck, because slide "one" itself is gone in one of the cases. The
  // match on an array also fixes its length, so a second copy would fail.
  const charts = () => controller.deck.slides.flatMap((slide) => elementsOfKind(slide.elements, "chart"));
  expect(host.isOpen()).toBe(false);
  expect(charts()).toMatchObject([{ spec: { title: { text: "Sales" } } }]);
  // Undo takes back only the step that returned the chart; the agent's removal stays.
  controller.undo();
  expect(charts()).toEqual([]);
});

test("a deck that closes doesn't wait for the pictures of legends", async () => {
  const { controller, host, open, stored } = await studioWith(WITH_FLOATING_LEGEND);
  addTitle(await open());
  // This close is still waiting for the legend's picture when `end(true)` writes the edit at once,
  // as the check before any await shows.
  const closed = host.close();
  controller.editors.end(true);
  expect(stored().spec.title).toEqual({ text: "Sales" });
  // The pending close finishes after the deck has been exchanged and must leave no step in the new
  // store.
  controller.setStore(new DeckStore(newDeck()));
  await closed;
  expect([host.isOpen(), controller.store.canUndo]).toEqual([false, false]);
});

test("the editor gives way when an agent or an undo changes its chart, unless the user has edited it", async () => {
  const { controller, host, open } = await studioWith(BARS);
  const moveByAgent = (x: number) =>
    controller.apply([{ op: "updateElement", slideId: "one", elementId: "c", patch: { x } }], "agent");
  await open();
  // A change elsewhere in the deck leaves the editor open; only one to its own chart closes it.
  controller.apply([{ op: "setDeck", patch: { title: "Elsewhere" } }], "agent");
  expect(host.isOpen()).toBe(true);
  moveByAgent(10);
  expect(host.isOpen()).toBe(false);
  await open();
  controller.undo();
  expect(host.isOpen()).toBe(false);
  // With an unsaved title the same move by the agent no longer closes the editor.
  addTitle(await open());
  moveByAgent(20);
  expect(host.isOpen()).toBe(true);
});

test("a command on the deck waits for the pictures of an open chart's legends, and for a write that is refused", async () => {
  const { controller, elements, host, open, stored } = await studioWith(WITH_FLOATING_LEGEND);
  addTitle(await open());
  // The undo runs after the chart and its legend's picture are written, and takes both back
  // together: no title, and one element left. The redo below brings both back.
  await controller.afterEditing((deck) => deck.undo());
  expect([host.isOpen(), stored().spec.title, elements().length]).toEqual([false, undefined, 1]);
  controller.redo();
  expect([stored().spec.title, elements()[1].kind]).toEqual([{ text: "Sales" }, "image"]);

  updateSpec((await open()).editor.core, (spec) => delete spec.title);
  // With the write refused, the undo must not run either: it would take away the stored title, and
  // the editor still holds the edit.
  vi.spyOn(controller, "apply").mockReturnValueOnce(null);
  await controller.afterEditing((deck) => deck.undo());
  expect([host.isOpen(), stored().spec.title]).toEqual([true, { text: "Sales" }]);
});

test("a lone ball that becomes a matrix stands on the slide as in the editor", async () => {
  const ball = chartStarters.find(({ id }) => id === "harveyBall")!.build();
  const { canvas, host, open } = await studioWith(ball, { w: 332, h: 250 });
  const places = (svg: Element | null | undefined) =>
    [...svg!.querySelectorAll("circle")].map((circle) => Math.round(circle.getBoundingClientRect().x));
  const chart = await open();
  chart.editor.sheet?.open();
  // Two rows by three columns give six figures, so six balls are expected.
  clipboardEvent("paste", "\tCost\tReach\tSpeed\nBuild\t3\t2\t1\nBuy\t1\t4\t3");
  await nextFrame();
  const edited = places(chart.chart.view.svg);
  // Makes sure the matrix has formed; otherwise a lone ball in the same place would pass the
  // comparison below.
  expect(edited).toHaveLength(6);
  await host.close();
  expect(places(canvas.nodeFor("c")?.querySelector("svg"))).toEqual(edited);
});
