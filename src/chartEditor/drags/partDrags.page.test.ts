/*
 * Drives a mounted editor with pointer and key events and checks what dragging does to the
 * picture, the stored spec and the undo history. Every test begins with open, which mounts a fresh
 * chart, changed first if need be, and adds helpers that move or drop its parts. Within a test the
 * drags build on each other, so their order matters. Several checks read the preview while the
 * pointer is still down and compare it with the drawing after the release, because the preview
 * goes away with the drag.
 */
import { describe, expect, test } from "vitest";
import { deltaBetween, distanceBetween, type Point } from "../../base/rect";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { labelItem } from "../../kernel/model/labelItems";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { centreOf, click, drag, mountEditor, press, pressKey } from "../../testing/mountEditor";
import { setFocused } from "../core/selectedParts";
import type { ChartMountOptions } from "../mountOptions";

/**
 * The change is made to the model before it is mounted. It is therefore no edit and adds no undo
 * step, which the checks of the history rely on.
 */
function open(name: string, change?: (model: ChartModel) => void, options?: Partial<ChartMountOptions>) {
  const model = EDITABLE_CHARTS[name]();
  change?.(model);
  const mounted = mountEditor(model, options);
  const { svg } = mounted.chart.chart.view;
  const all = (selector: string) => [...svg.querySelectorAll(selector)];
  const spec = (): ChartSpec => mounted.core.document.drawn.spec;
  /** Presses a part and moves the pointer to a client point; the pointer is still down. */
  const moveTo = async (target: Element, to: Point) => {
    const pointer = press(target);
    const { x, y } = deltaBetween(centreOf(target), to);
    await pointer.moveBy(x, y);
    return pointer;
  };
  /** Drops a part on one of the slots that its drag shows. */
  const dropOnSlot = async (id: string, slot: number) => {
    // Measured before the press, because the part moves along with the pointer. Distances given to
    // moveBy count from the press, not from the last position.
    const start = centreOf(mounted.part(id));
    const pointer = press(mounted.part(id));
    // A first small move starts the drag, so that its slots are on screen to be measured next.
    await pointer.moveBy(4, 0);
    const { x, y } = deltaBetween(start, centreOf(all(".pv-anchor-shadow").at(slot)!));
    await pointer.moveBy(x, y);
    pointer.release();
  };
  // Turns the plot's edges from chart coordinates into a rectangle on the screen. It measures anew
  // at each call, so the places before and after a drop can be compared.
  const plotOnScreen = () => {
    const { left, top, right, bottom } = mounted.core.stage.plotRect()!;
    return mounted.chart.chart.rectFromHint({ x: left, y: top, width: right - left, height: bottom - top })!;
  };
  return { ...mounted, svg, all, spec, moveTo, dropOnSlot, plotOnScreen };
}

const FLOATING = { featureFlags: { detachedLegend: true } };

test.each([
  ["stackedBar", "label:segments:B:1", 40, 0],
  ["scatter", "label:points:A:1", 60, -40],
  ["stackedBar", "title", 220, 0],
  ["stackedBar", "axisTitle:y", 0, 120],
  ["stackedBar", "series-label:A", 0, -200],
  ["clusteredBar", "legend:legend", 150, 250],
  ["clusteredBar", "legend-attached-label:A", 150, 250],
  ["annotations", "annotation:1:delta", 0, -30],
  ["annotations", "annotation:0:cagr:text", 90, 0],
  ["annotations", "annotation:2:level", -120, 0],
  ["annotations", "refLine:3:line", 0, -40],
  ["annotations", "refLine:3:label", -120, 0],
])(
  "%s: Escape undoes a drag of %s, and a drop is one undo step that selects nothing",
  async (name, id, dx, dy) => {
    const { chart, core, svg } = open(name);
    // The press goes to the first element with this id that isn't a group, except for a legend,
    // where the first element of any kind is taken. As a function, it finds the element again in
    // the current drawing for the second drag.
    const target = () =>
      chart.chart
        .findGraphicElements(id)
        .find(({ tagName }) => id.startsWith("legend:") || tagName !== "g") ??
      chart.chart.findGraphicElements(id)[0];
    // The boxes become strings, so two pictures are equal only if each shape has the same place
    // and size in both. What the focus layer draws is left out here and checked separately below.
    const picture = () =>
      [...svg.querySelectorAll(":is(text, line, rect, path):not(.pv-focus *)")].map((shape) =>
        JSON.stringify(shape.getBoundingClientRect()),
      );
    const [before, model] = [picture(), core.document.drawn];

    const pointer = press(target());
    await pointer.moveBy(dx, dy);
    expect(picture()).not.toEqual(before);
    // Escape comes while the pointer is still down, so the release that follows must not count as
    // a drop.
    document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
    pointer.release();
    expect(picture()).toEqual(before);
    // Only groups and the contents of the plot's handles may remain in the focus layer after the
    // drag has ended.
    expect(svg.querySelectorAll(".pv-focus :not(g, .pv-plot-handle *)")).toHaveLength(0);
    // With toBe this has to be the very same object: a cancelled drag doesn't write the document,
    // not even as an equal copy.
    expect(core.document.drawn).toBe(model);

    await drag(target(), dx, dy);
    expect(core.document.drawn).not.toEqual(model);
    expect(core.selection.focused).toEqual([]);
    core.history.undo();
    // One undo brings the model back and leaves nothing more to undo, so the moves before the drop
    // added no steps of their own.
    expect([core.document.drawn, core.history.canUndo]).toEqual([model, false]);
  },
);

// The two numbers are indexes into the slots that the drag shows, and -1 is the last of them. The
// title, for example, is dropped on slot 1, which stores center, and then on slot 0, its default,
// which stores nothing.
test.each([
  [
    "stackedBar",
    "label:segments:B:3",
    -1,
    0,
    (spec: ChartSpec) => labelItem(spec, "segments:B:3"),
    { position: "right" },
  ],
  ["stackedBar", "title", 1, 0, (spec: ChartSpec) => spec.title?.align, "center"],
  ["stackedBar", "axisTitle:y", 2, 0, (spec: ChartSpec) => spec.axes?.y?.title?.position, "besideMiddle"],
  [
    "annotations",
    "annotation:1:delta:text",
    -1,
    2,
    (spec: ChartSpec) => spec.annotations?.[1],
    { labelAt: "end" },
  ],
  [
    "annotations",
    "annotation:2:level:text",
    2,
    -1,
    (spec: ChartSpec) => spec.annotations?.[2],
    { lane: 0.5 },
  ],
  [
    "annotations",
    "refLine:3:label",
    0,
    -1,
    (spec: ChartSpec) => spec.annotations?.[3],
    { labelLane: "left" },
  ],
])("%s: %s stores its slot, and nothing for its default one", async (name, id, slot, home, read, stored) => {
  const { spec, dropOnSlot } = open(name);
  const untouched = spec();
  await dropOnSlot(id, slot);
  // Both sides are wrapped in an object because toMatchObject doesn't accept a bare string such as
  // center.
  expect({ stored: read(spec()) }).toMatchObject({ stored });
  await dropOnSlot(id, home);
  // Keys that are undefined don't count for toEqual, so a lane that is reset to undefined passes
  // as untouched.
  expect(spec()).toEqual(untouched);
});

describe("a label that moves freely", () => {
  test.each([
    ["scatter", "label:points:A:1"],
    ["line", "label:points:B:1"],
    ["gantt", "gantt-footerLabel:"],
  ])("%s: %s follows the pointer with a leader line, and stays where it is dropped", async (name, prefix) => {
    const { chart, part } = open(name);
    const id = chart.chart.allGraphicIds().find((each) => each.startsWith(prefix)) ?? prefix;
    // Null means that there is a leader line and that it has no display attribute. If there were
    // no leader line, the result would be undefined and toBeNull would fail.
    const leader = () => part(id).parentElement?.querySelector(".pv-label-leader")?.getAttribute("display");
    // The second drag starts where the first one ended, so together they move the label by (-46,
    // -55).
    for (const [dx, dy] of [
      [-55, -48],
      [9, -7],
    ]) {
      const { x, y } = centreOf(part(id));
      const pointer = press(part(id));
      await pointer.moveBy(dx, dy);
      expect(leader()).toBeNull();
      pointer.release();
      expect(leader()).toBeNull();
      expect(distanceBetween(centreOf(part(id)), { x: x + dx, y: y + dy })).toBeLessThan(1.5);
    }
  });

  test("leaves its slot at 26 px and takes it again at 12", async () => {
    const { chart, all, part, core } = open("gantt");
    const id = chart.chart.allGraphicIds().find((each) => each.startsWith("gantt-footerLabel:"))!;
    const pointer = press(part(id));
    const snapped: boolean[] = [];
    // The distances are in the chart's own px, hence the scale. At 25 the label keeps its slot and
    // at 27 it leaves, but on the way back 13 is still free and 11 snaps. The gap between the
    // limits keeps a label from switching to and fro when the pointer rests near one of them.
    for (const dx of [25, 27, 13, 11]) {
      await pointer.moveBy(dx * core.stage.scale, 0);
      // A solid shadow means that the label is in its slot; while the label is free, the shadow is
      // dashed.
      snapped.push(!all(".pv-anchor-shadow")[0].hasAttribute("stroke-dasharray"));
    }
    pointer.release();
    // The pointer was released at 11 px, back in the label's own slot, so there is nothing to
    // undo.
    expect([snapped, core.history.canUndo]).toEqual([[true, false, false, true], false]);
  });

  test("stops at the edge of a line chart's plot, beyond which it would be drawn unmoved", async () => {
    const { part, plotOnScreen } = open("line");
    await drag(part("label:points:B:1"), 0, -600);
    // A precision of -1 allows a difference of less than 5 px from the expected 2.
    expect(part("label:points:B:1").getBoundingClientRect().top - plotOnScreen().top).toBeCloseTo(2, -1);
  });

  test("is dragged by the cross on its ring too, and stays selected", async () => {
    const { part, all, spec, core } = open("scatter");
    click(part("label:points:A:1"));
    await drag(all(".pv-label-move-grab")[0], 60, -40);
    expect(labelItem(spec(), "points:A:1")?.offset).toBeDefined();
    expect(core.selection.primary?.id).toBe("label:points:A:1");
  });
});

// The numbers x and y give the direction on the screen in which the offset grows. For bottom, a
// drag by 30 px upwards stores an offset of 30.
test.each([
  ["bottom", 0, -1],
  ["top", 0, 1],
  ["right", 1, 0],
  ["left", -1, 0],
] as const)("an arrow follows the pointer away from bars that start at the %s", async (orientation, x, y) => {
  const { spec, all, core, part } = open("annotations", (model) =>
    Object.assign(model.spec, { orientation }),
  );
  const { scale } = core.stage;
  const line = () => all(".pv-delta-line-hit")[1];
  const before = centreOf(part("annotation:1:delta:text"));
  await drag(line(), 30 * x * scale, 30 * y * scale);
  expect(spec().annotations?.[1]).toMatchObject({ offsetPx: 30 });
  const moved = deltaBetween(before, centreOf(part("annotation:1:delta:text")));
  // The text has to travel as far as its arrow, give or take 1.5 px.
  expect(distanceBetween(moved, { x: 30 * x * scale, y: 30 * y * scale })).toBeLessThan(1.5);
  // Goes back by 25 of the 30 px. The 5 px that are left count as no offset, and the key itself is
  // removed.
  await drag(line(), -25 * x * scale, -25 * y * scale);
  expect(spec().annotations?.[1]).not.toHaveProperty("offsetPx");
});

test.each(["bottom", "left"] as const)(
  "a mean line that is dragged keeps its snapped value: %s",
  async (orientation) => {
    const { spec, all, chart, part, moveTo } = open("stackedBar", ({ spec }) =>
      Object.assign(spec, { orientation, annotations: [{ type: "refLine", y: 0, source: "mean" }] }),
    );
    // A single coordinate along the value axis serves as both x and y, because the drag reads just
    // the one that suits the orientation.
    const px = chart.chart.getScales()!.toPixel(0, 10.1);
    const pointer = await moveTo(part("refLine:0:line"), chart.chart.rectFromHint({ x: px, y: px })!);
    expect(all(".pv-tooltip tspan").map(({ textContent }) => textContent)).toEqual(["10", "(Arrow Keys)"]);
    pointer.release();
    // The value 10.1 has snapped to 10, and the source is gone, so the line no longer follows the
    // mean.
    expect(spec().annotations).toEqual([{ type: "refLine", y: 10 }]);
  },
);

test("on a logarithmic axis a reference line is dragged and nudged by steps that suit its decade", async () => {
  const { spec, chart, core, part, moveTo } = open("scatter", ({ spec }) => {
    spec.axes = { ...spec.axes, y: { ...spec.axes?.y, log: true, min: 0.001, max: 10_000 } };
    spec.annotations = [{ type: "refLine", y: 1 }];
  });
  // The step is a tenth of the power of ten below the value. Thus 0.0203 is dropped at 0.02 and
  // nudged down by 0.001, while 3043 is dropped at 3000 and nudged down by 100.
  for (const [pointed, dropped, nudged] of [
    [0.0203, 0.02, 0.019],
    [3043, 3000, 2900],
  ]) {
    const px = chart.chart.getScales()!.toPixel(0, pointed);
    (await moveTo(part("refLine:0:line"), chart.chart.rectFromHint({ x: px, y: px })!)).release();
    expect(spec().annotations).toMatchObject([{ y: dropped }]);
    // A drop selects nothing, so the line has to be focused before an arrow key can nudge it.
    setFocused(core.selection, ["refLine:0:line"]);
    pressKey("ArrowDown");
    expect(spec().annotations).toMatchObject([{ y: nudged }]);
    chart.flushPendingLayout();
  }
});

test("the label of a line among bars takes the colour for the place that it is dragged over", async () => {
  const { part, svg } = open("barsAndLine", ({ spec }) => {
    spec.labels = { ...spec.labels, points: { visible: true, position: "above" } };
  });
  const color = () => svg.querySelector('[data-qd-graphic-id="label:points:B:3"] text')?.getAttribute("fill");
  const onBar = color();
  const pointer = press(part("label:points:B:3"));
  await pointer.moveBy(-300, 0);
  // Read while the pointer is down. This colour must differ from the one on the bar and be the
  // same as the one after the drop.
  const dragged = color();
  pointer.release();
  expect(dragged).not.toBe(onBar);
  expect(dragged).toBe(color());
});

describe("a legend", () => {
  const hit = (all: (selector: string) => Element[]) => all(".pv-legend-group-hit")[0];

  test.each([
    ["clusteredBar", undefined],
    // Its names would stand beside the bars if these were upright.
    ["stackedBar", undefined],
    ["donut", undefined],
    ["clusteredBar", 25],
  ])("of a %s chart docks where its ghost is, and the plot stays (turned by %s)", async (name, rotation) => {
    const { all, spec, core, chart, moveTo, plotOnScreen } = open(
      name,
      ({ spec }) => Object.assign(spec, name === "stackedBar" && { orientation: "right" }),
      { rotation },
    );
    // The last two numbers are shares of the plot's width and height, so 1.1 lies a tenth beyond
    // the far edge. Each round starts from the edge where the one before left the legend.
    for (const [position, fx, fy] of [
      ["bc", 0.5, 1.1],
      ["lm", -0.1, 0.5],
      ["tc", 0.5, -0.1],
      ["rm", 1.1, 0.5],
    ] as const) {
      const before = plotOnScreen();
      const { left, top, right, bottom } = core.stage.plotRect()!;
      const to = { x: left + fx * (right - left), y: top + fy * (bottom - top) };
      const pointer = await moveTo(hit(all), chart.chart.rectFromHint(to)!);
      const ghost = centreOf(all(".pv-legend-dock-ghost")[0]);
      expect(all(".pv-legend-dock-entries text").length).toBeGreaterThan(0);
      pointer.release();
      expect(spec().legend?.groups).toEqual([{ id: "legend", position, along: 0.5 }]);
      // Soft checks let the loop go on, so a failure at one edge doesn't hide the results for the
      // others.
      expect.soft(distanceBetween(ghost, centreOf(hit(all))), position).toBeLessThan(2);
      expect.soft(distanceBetween(before, plotOnScreen()), position).toBeLessThan(1);
    }
  });

  test.each([0, 25])("floats on the slide, within it, and docks again (turned by %s)", async (rotation) => {
    const hostView = { x: 20, y: 10, zoom: 1.5 };
    const dragBounds = () => ({ x: 20, y: 10, width: 900, height: 600 });
    const { all, spec, chart, moveTo, plotOnScreen } = open("clusteredBar", undefined, {
      ...FLOATING,
      hostView,
      dragBounds,
      rotation,
    });
    // The first point is within the drag bounds. The second lies beyond their right edge at 20 +
    // 900 = 920, so the legend is held back, and its placement has to end at about 920.
    for (const to of [
      { x: 700, y: 560 },
      { x: 1200, y: 90 },
    ]) {
      const pointer = await moveTo(hit(all), to);
      const ghost = centreOf(all(".pv-legend-dock-ghost")[0]);
      pointer.release();
      expect(distanceBetween(ghost, centreOf(hit(all)))).toBeLessThan(1.5);
    }
    const [{ placement }] = chart.getDetachedLegends();
    expect(Math.abs(placement.x + placement.width - 920)).toBeLessThan(3);

    (await moveTo(hit(all), plotOnScreen())).release();
    // Object.keys would also list a key whose value is undefined, so this shows that the detached
    // place has really been removed.
    expect(Object.keys(spec().legend?.groups?.[0] ?? {})).toEqual(["id", "position", "along"]);
  });

  test("docks from any distance where it may not float", async () => {
    // Opened without the flag for detached legends, so even a drop far from the plot has to end at
    // one of its edges.
    const { all, spec, moveTo } = open("clusteredBar");
    (await moveTo(hit(all), { x: 900, y: 600 })).release();
    expect(spec().legend?.groups?.[0].position).toMatch(/^(rb|br)$/);
  });

  test("snaps to the zero line from 4 px", async () => {
    const { all, plotOnScreen } = open("clusteredBar");
    const gap = plotOnScreen().bottom - all(".pv-legend-group-hit")[0].getBoundingClientRect().bottom + 6;
    const pointer = press(hit(all));
    const guides: number[] = [];
    // The moves stop 5.5 and then 3 px short of the line, one on each side of the 4 px limit, so a
    // guide appears only the second time.
    for (const short of [5.5, 3]) {
      await pointer.moveBy(0, gap - short);
      guides.push(all(".pv-legend-dock-guide").length);
    }
    pointer.cancel();
    expect(guides).toEqual([0, 1]);
  });
});

describe("the name of a series", () => {
  test("changes sides, starts legends of its own, and joins one", async () => {
    const { spec, part, dropOnSlot, moveTo, all } = open("line", undefined, FLOATING);
    const places = () => ["A", "B"].map((id) => spec().series?.[id]?.label);
    await dropOnSlot("series-label:A", 0);
    expect(places()).toEqual([{ place: "start" }, undefined]);

    // The first name is dropped far off and floats, while the second docks at the plot. Each
    // starts a group of its own, and the new ids follow the order of the drops.
    (await moveTo(part("series-label:A").querySelector("text")!, { x: 800, y: 550 })).release();
    (await moveTo(part("series-label:B").querySelector("text")!, { x: 340, y: 440 })).release();
    expect(spec().legend?.groups).toMatchObject([
      { id: "legend2", detached: {} },
      { id: "legend3", position: "bc" },
    ]);

    const pointer = await moveTo(part("legend-attached-label:A"), centreOf(part("legend-attached-label:B")));
    expect(all(".pv-hover-box")).toHaveLength(1);
    pointer.release();
    expect(places()).toEqual(Array(2).fill({ place: "legend", group: "legend3" }));
    // No series refers to the floating group any more after A has left it, so it is gone.
    expect(spec().legend?.groups).toHaveLength(1);
  });

  test("goes from a donut's legend onto its slice", async () => {
    const { spec, dropOnSlot } = open("donut");
    // One drop on a slice writes two settings: the place of the series' label and the position of
    // the slice's name.
    await dropOnSlot("legend-attached-label:S2", 1);
    expect([spec().series?.S2.label, labelItem(spec(), "sliceNames:S2")]).toEqual([
      { place: "start" },
      { position: "middle" },
    ]);
  });
});
