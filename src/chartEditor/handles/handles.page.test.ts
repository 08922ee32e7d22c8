import { describe, expect, test } from "vitest";
import { deltaBetween, type Point, rectCentre } from "../../base/rect";
import { turnVector } from "../../base/resizeRect";
import type { Annotation, ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { labelItem } from "../../kernel/model/labelItems";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { centreOf, click, drag, mountEditor, nextFrame, press } from "../../testing/mountEditor";
import { setFocused } from "../core/selectedParts";
import type { ChartMountOptions } from "../mountOptions";

function open(model: ChartModel, selected: string[], options?: Partial<ChartMountOptions>) {
  const mounted = mountEditor(model, options);
  const { chart, core } = mounted;
  const { svg } = chart.chart.view;
  expect(setFocused(core.selection, selected)).toBe(selected.length > 0);
  const find = (selector: string) => svg.querySelector(selector)!;
  /** Presses a grip and moves the pointer to a point of the chart; the pointer is still down. */
  const moveTo = async (selector: string, to: Point, keys?: PointerEventInit) => {
    const { x, y } = deltaBetween(
      centreOf(find(selector)),
      new DOMPoint(to.x, to.y).matrixTransform(svg.getScreenCTM()!),
    );
    const pointer = press(find(selector), keys);
    await pointer.moveBy(x, y);
    return pointer;
  };
  const placeOf = (selector: string) => {
    const { x, y } = centreOf(find(selector));
    return chart.chart.screenToLocal(x, y)!;
  };
  const spec = (): ChartSpec => core.document.drawn.spec;
  const tip = () => [...svg.querySelectorAll(".pv-tooltip tspan")].map(({ textContent }) => textContent);
  const undoCount = () => chart.getSession().undo.length;
  return { ...mounted, svg, find, moveTo, placeOf, spec, tip, undoCount, scales: chart.chart.getScales()! };
}

const VALUES = [
  [10, 20, -30],
  [30, 40, -10],
  [20, 40, -10],
];
const GAP_GRIP = '.pv-bar-gap-hit[data-pv-bar-gap-side="hi"]';
const axisGrip = (end: string) => `[data-pv-value-axis-end="${end}"]`;
const pieGrip = (kind: string) => `.pv-pie-handle-hit[data-pv-pie-handle="${kind}"]`;
const breakEdge = (edge: string) => `.pv-axis-break-drag-hit[data-pv-axis-break-edge="${edge}"]`;
const anchorDot = (end: string) => `[data-pv-anchor-end="${end}"]`;

const bars = (spec?: Partial<ChartSpec>) =>
  chartOf("stackedBar", VALUES, { labels: { segments: { visible: true } }, ...spec });
const donut = (holePercent = 50) => chartOf("donut", [[20], [30], [50]], { donut: { holePercent } });
const broken = (spec?: Partial<ChartSpec>) =>
  chartOf("stackedBar", [[100, 1000]], {
    axes: { y: { line: { visible: true } } },
    annotations: [{ type: "axisBreak", from: 400, to: 700 }],
    ...spec,
  });
const withLegend = (group: object) =>
  chartOf("clusteredBar", VALUES, {
    legend: { groups: [{ id: "legend", ...group }] },
    series: Object.fromEntries(["S1", "S2", "S3"].map((id) => [id, { label: { place: "legend" } }])),
  });
const between = (type: "cagr" | "delta" | "level" | "connector"): Annotation[] => [
  { type, from: { categoryIndex: 0 }, to: { categoryIndex: 1 } },
];

test.each([
  ["value axis", bars(), "bar:S1:0", axisGrip("max"), 0, 60],
  ["bar gap", bars(), "bar:S1:0", GAP_GRIP, 15, 0],
  ["hole", donut(), "pie:S1:0", pieGrip("hole"), 20, -20],
  ["slice", donut(), "pie:S1:0", pieGrip("mid"), 30, -30],
  ["rotation", donut(), "pie:S1:0", pieGrip("end"), -20, 140],
  ["axis break", broken(), "axis-break:0:axis", breakEdge("lo"), 0, 20],
  ["anchor", bars({ annotations: between("delta") }), "annotation:0:delta", anchorDot("to"), 150, 150],
  ["legend", withLegend({ position: "tl" }), "legend:legend", ".pv-sel-handle:last-child", -100, 20],
])("%s: Escape cancels a drag, and a whole one is one undo step", async (_, model, id, grip, dx, dy) => {
  const { chart, core, find, spec, tip, undoCount, svg } = open(model, [id]);
  const start = spec();
  const pointer = press(find(grip));
  await pointer.moveBy(dx, dy);
  dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  pointer.release();
  expect([spec(), tip(), undoCount()]).toEqual([start, [], 0]);
  expect(
    svg.querySelector(
      ".pv-bar-gap-preview, .pv-pie-handle-target, .pv-axis-break-ghost, .pv-anchor-crosshair",
    ),
  ).toBeNull();

  const again = press(find(grip));
  await again.moveBy(dx / 2, dy / 2);
  await again.moveBy(dx, dy);
  again.release();
  expect([undoCount(), core.selection.primary?.id, tip()]).toEqual([1, id, []]);
  core.history.undo();
  expect(chart.hasUnsavedChanges()).toBe(false);
});

test.each([
  ["bars of one category", bars(), ["bar:S1:0", "bar:S2:0"], true, true],
  ["bars of two", bars(), ["bar:S1:0", "bar:S1:1"], true, false],
  ["a bar and a label", bars(), ["bar:S1:0", "label:segments:S2:0"], false, false],
  ["a bar in percent", bars({ type: "stackedBar100" }), ["bar:S1:0"], false, true],
  ["a bar on a broken axis", broken(), ["bar:S1:0"], false, true],
])("grips of the value axis and the gap for %s", (_, model, selected, hasAxis, hasGap) => {
  const { find } = open(model, selected);
  expect([find(axisGrip("max")) !== null, find(GAP_GRIP) !== null]).toEqual([hasAxis, hasGap]);
});

describe("the value axis", () => {
  const fixedAxis = { y: { min: 0, max: 200 } };
  const at = ({ scales }: ReturnType<typeof open>, value: number) => ({
    x: scales.yLeft(value),
    y: scales.yLeft(value),
  });

  test.each(["bottom", "top", "left", "right"] as const)(
    "puts the grabbed value under the pointer (%s)",
    async (orientation) => {
      const chart = open(chartOf("stackedBar", [[50, 100]], { orientation, axes: fixedAxis }), ["bar:S1:0"], {
        rotation: 25,
      });
      const pointer = await chart.moveTo(axisGrip("max"), at(chart, 100));
      expect(chart.tip()).toEqual(["Value Axis Maximum: 400"]);
      pointer.release();
      expect(chart.spec().axes?.y).toEqual({ min: 0, max: 400 });
    },
  );

  test.each([
    ["the maximum stops above the data, also when rounded", [[500, 1000.4]], "max", 90000, { max: 1001 }],
    ["the minimum stops at 0", [[50, 100]], "base", -50, { min: 0 }],
    ["the base makes room below 0", [[50, 100]], "base", 50, { min: -100 }],
    ["an axis that ends at 0 is grabbed at its minimum", [[-50, -100]], "base", -50, { min: -200 }],
  ])("%s", async (_, values, end, value, expected) => {
    const chart = open(chartOf("clusteredBar", values), ["bar:S1:0"]);
    (await chart.moveTo(axisGrip(end), at(chart, value))).release();
    expect(chart.spec().axes?.y).toEqual(expected);
  });

  test("says 0 where its minimum is dragged to 0", async () => {
    const chart = open(chartOf("clusteredBar", [[50, 100]], { formats: { value: {} } }), ["bar:S1:0"]);
    const pointer = await chart.moveTo(axisGrip("base"), at(chart, -50));
    expect(chart.tip()).toEqual(["Value Axis Minimum: 0"]);
    pointer.release();
  });

  test.each(["left", "right"] as const)(
    "has its grips free under a horizontal chart whose axis stands at the %s",
    async (orientation) => {
      const { find } = open(bars({ orientation }), ["bar:S1:0"], { onSave() {} });
      await nextFrame();
      for (const end of ["max", "base"]) {
        const { x, y } = centreOf(find(axisGrip(end)));
        for (const dy of [-8, 0, 8]) {
          const covering = document.elementsFromPoint(x, y + dy).find((each) => each.closest(".pv-fcluster"));
          expect(covering).toBeUndefined();
        }
      }
    },
  );

  test("is not held back by a line on the second axis", async () => {
    const series = { S2: { shape: "line", axis: "y2" } } as const;
    const chart = open(
      chartOf(
        "stackedBar",
        [
          [50, 100],
          [9000, 8000],
        ],
        { series, axes: fixedAxis },
      ),
      ["bar:S1:0"],
    );
    (await chart.moveTo(axisGrip("max"), at(chart, 250))).release();
    expect(chart.spec().axes?.y?.max).toBe(160);
  });
});

describe("the gap between bars", () => {
  test.each([
    ["stackedBar", "bottom", 0.27, {}, 90],
    ["stackedBar", "right", 0.27, { ctrlKey: true }, 85],
    ["clusteredBar", "left", 1 / 3, {}, 150],
    ["stackedBar100", "top", 2, {}, 0],
    ["stackedBar", "bottom", 0, {}, 900],
  ] as const)(
    "%s, %s: an edge %d slots from the centre",
    async (type, orientation, slots, keys, gapWidth) => {
      const { moveTo, scales, spec, svg, tip } = open(bars({ type, orientation }), ["bar:S1:1"]);
      const along = scales.xCat(1) + slots * scales.xCatBandwidth();
      const pointer = await moveTo(GAP_GRIP, { x: along, y: along }, keys);
      expect(tip()[0]).toBe(`Column Width (${gapWidth}% Gap)`);
      expect(svg.querySelectorAll(".pv-bar-gap-preview").length).toBeGreaterThan(1);
      pointer.release();
      expect(spec().bars).toEqual({ gapWidth });
    },
  );

  test("has its grips at the outer end of a negative bar, and stays unset after a mere press", () => {
    const { find, placeOf, scales, spec, tip } = open(bars(), ["bar:S3:2"]);
    expect(placeOf(GAP_GRIP).y).toBeCloseTo(scales.toPixel(0, -10), 1);
    click(find(GAP_GRIP));
    find(GAP_GRIP).dispatchEvent(new PointerEvent("pointermove"));
    expect([spec().bars, tip()[0]]).toEqual([undefined, "Column Width (Default 80% Gap)"]);
    find(GAP_GRIP).dispatchEvent(new PointerEvent("pointerleave"));
    expect(tip()).toEqual([]);
  });
});

describe("a doughnut", () => {
  /** The point at an angle from 12 o'clock and a distance in radii. */
  const polar = ({ scales: { plot } }: ReturnType<typeof open>, degrees: number, radii: number) => {
    const { x, y } = turnVector({ x: 0, y: (-radii * (plot.right - plot.left)) / 2 }, degrees);
    return { x: (plot.left + plot.right) / 2 + x, y: (plot.top + plot.bottom) / 2 + y };
  };

  test.each([
    [0, 0.2, 50, "50% (default)"],
    [50, 0.07, 0, "0%"],
    [50, 0.12, 10, "10%"],
    [50, 1.4, 90, "90% (max.)"],
  ])("with a hole of %d%%, dragged to %d radii, gets %d%%", async (start, radii, holePercent, text) => {
    const chart = open(donut(start), []);
    const pointer = await chart.moveTo(pieGrip("hole"), polar(chart, 200, radii));
    expect([chart.spec().donut, chart.tip()]).toEqual([{ holePercent }, [`Doughnut Hole Size ${text}`]]);
    pointer.release();
  });

  test.each([
    [100, { edge: "end", angle: 90 }],
    [80, { edge: "start", angle: 0 }],
    [345, { edge: "start", angle: 270 }],
  ])("turns a slice of 72° to the nearest quarter: %d°", async (degrees, rotation) => {
    const chart = open(donut(), ["pie:S1:0"], { rotation: 120 });
    (await chart.moveTo(pieGrip("end"), polar(chart, degrees, 1))).release();
    expect(chart.spec().donut?.rotation).toEqual({ ...rotation, seriesId: "S1" });
  });

  test.each([
    [false, 1.04, false],
    [false, 1.07, true],
    [true, 1.02, true],
    [true, 0.95, false],
  ])("slice pulled out: %s, dragged to %d radii: %s", async (wasOut, radii, isOut) => {
    const model = donut();
    const points = { "S1:0": { exploded: true } };
    if (wasOut) model.spec.points = points;
    const chart = open(model, ["pie:S1:0"]);
    (await chart.moveTo(pieGrip("mid"), polar(chart, 36, radii))).release();
    expect(chart.spec().points).toEqual(isOut ? points : undefined);
  });
});

describe("an axis break", () => {
  test.each([
    ["bottom", "lo", 0, 900, "to"],
    ["top", "lo", 0, 900, "from"],
    ["right", "hi", -900, 0, "to"],
    ["left", "hi", -900, 0, "from"],
  ] as const)(
    "%s: its %s edge hides more, up to the next value",
    async (orientation, edge, dx, dy, field) => {
      const { find, spec } = open(broken({ orientation }), ["axis-break:0:axis"]);
      await drag(find(breakEdge(edge)), dx, dy);
      const range = { from: 400, to: 700, [field]: expect.closeTo(field === "to" ? 985 : 115, -1.5) };
      expect(spec().annotations).toEqual([{ type: "axisBreak", ...range }]);
    },
  );

  test("that is pulled shut is deleted, in one undo step", async () => {
    const { core, find, spec, undoCount } = open(broken(), ["axis-break:0:axis"]);
    await drag(find(breakEdge("lo")), 0, -400);
    expect([spec().annotations ?? [], core.selection.focused, undoCount()]).toEqual([[], [], 1]);
    core.history.undo();
    expect(spec().annotations).toEqual(broken().spec.annotations);
  });
});

describe("an annotation's end", () => {
  test.each([
    ["delta", { categoryIndex: 2, at: "top" }],
    ["cagr", { categoryIndex: 2, at: "top" }],
    ["level", { seriesId: "S1", categoryIndex: 2, at: "top" }],
    ["connector", { categoryIndex: 2, corner: "topRight" }],
  ] as const)("of a %s lands on the nearest target", async (type, anchor) => {
    const model = chartOf("stackedBar", [[10, 20, 40]], { annotations: between(type) });
    const { moveTo, scales, spec } = open(model, [`annotation:0:${type}`], { rotation: 40 });
    (await moveTo(anchorDot("to"), { x: scales.xCat(2) + 9, y: scales.toPixel(0, 38) })).release();
    expect(spec().annotations?.[0]).toMatchObject({ from: { categoryIndex: 0 }, to: anchor });
  });

  test("stays after a mere press, also where its dot is nearer to another bar", async () => {
    const annotations: Annotation[] = [
      { type: "cagr", from: { categoryIndex: 0 }, to: { categoryIndex: 5 } },
    ];
    const { find, undoCount } = open(chartOf("stackedBar", [[1, 99, 99, 99, 99, 2]], { annotations }), [
      "annotation:0:cagr",
    ]);
    await drag(find(anchorDot("to")), 1, 0);
    expect(undoCount()).toBe(0);
  });
});

describe("a legend", () => {
  const rowCount = (svg: Element) =>
    new Set([...svg.querySelectorAll(".pv-legend-entry-hit")].map((entry) => Math.round(centreOf(entry).y)))
      .size;

  test("keeps its row at a press on a handle, and wraps when it is made narrower", async () => {
    const { chart, find, svg } = open(withLegend({ position: "tl" }), ["legend:legend"]);
    click(find(".pv-sel-handle:last-child"));
    expect(rowCount(svg)).toBe(1);
    await drag(find(".pv-sel-handle:last-child"), -30, 0);
    chart.flushPendingLayout();
    expect(rowCount(svg)).toBe(2);
  });

  test("that is detached follows its left handle at any zoom", async () => {
    const { chart, find, spec } = open(withLegend({ detached: { xPx: 200, yPx: 60, width: 1, height: 1 } }), [
      "legend:legend",
    ]);
    chart.setHostView({ x: 10, y: 0, zoom: 1.5 });
    await drag(find(".pv-sel-handle"), 60, 0);
    expect(spec().legend?.groups?.[0].detached).toMatchObject({ xPx: 240, yPx: 60 });
  });

  test("that is detached has an upright ring beside a turned chart", async () => {
    const model = withLegend({ detached: { xPx: 200, yPx: 60, width: 1, height: 1 } });
    const { find } = open(model, ["legend:legend"], { rotation: 40 });
    const ring = () => find(".pv-sel-ring").getBoundingClientRect();
    const before = ring();
    const legend = find(".pv-legend-group-hit").getBoundingClientRect();
    expect(Math.abs(before.height - legend.height)).toBeLessThan(10);
    expect(Math.abs(before.x - legend.x) + Math.abs(before.y - legend.y)).toBeLessThan(10);
    const pointer = press(find(".pv-sel-handle:last-child"));
    await pointer.moveBy(40, 0);
    expect(ring().width - before.width).toBeCloseTo(40, -1);
    expect(ring().height).toBeCloseTo(before.height, 0);
    pointer.release();
  });
});

describe("a rotation knob", () => {
  /** Sweeps the pointer clockwise about the first selected label. The bar hides the knob, so it has no place. */
  async function turn(
    { chart, core, find }: ReturnType<typeof open>,
    degrees: number,
    keys?: PointerEventInit,
  ) {
    const centre = rectCentre(chart.chart.rectForGraphicId(core.selection.focused[0].id)!);
    const pointer = press(find(".pv-label-rotate"), keys, { x: centre.x, y: centre.y - 200 });
    const { x, y } = turnVector({ x: 0, y: -200 }, degrees);
    await pointer.moveBy(x, y + 200);
    const readout = document.querySelector(".pv-rotate-readout")?.textContent;
    pointer.release();
    expect(document.querySelector(".pv-rotate-readout")).toBeNull();
    return readout;
  }

  test("turns all selected value labels, and back at 0 leaves nothing stored", async () => {
    const chart = open(bars(), ["label:segments:S2:1", "label:segments:S3:1"]);
    const rotations = () =>
      ["S2", "S3"].map((id) => labelItem(chart.spec(), `segments:${id}:1`)?.style?.rotation);
    expect([await turn(chart, -33), rotations(), chart.undoCount()]).toEqual(["30°", [30, 30], 1]);
    await turn(chart, 30);
    expect(chart.spec().points).toBeUndefined();
    await turn(chart, 22, { shiftKey: true });
    expect(rotations()[0]).toBeCloseTo(338, 0);
  });

  test("shows and stores at most two decimals when it turns freely", async () => {
    const chart = open(bars(), ["label:segments:S2:1"]);
    for (const _ of [1, 2, 3, 4, 5, 6]) {
      expect(await turn(chart, 1.71, { shiftKey: true })).toMatch(/^\d+(\.\d\d?)?°$/);
    }
    expect(String(labelItem(chart.spec(), "segments:S2:1")?.style?.rotation)).toMatch(/^\d+(\.\d\d?)?$/);
  });

  test("levels one label among turned ones", async () => {
    const chart = open(bars({ labels: { segments: { visible: true, style: { rotation: 15 } } } }), [
      "label:segments:S2:1",
    ]);
    await turn(chart, 15);
    expect(labelItem(chart.spec(), "segments:S2:1")?.style).toEqual({ rotation: 0 });
  });

  test.each([
    [undefined, 100, 270],
    [undefined, -100, 90],
    [undefined, 30, undefined],
    [90, 80, 0],
  ])("turns category labels at %s by %d° to %s", async (rotation, degrees, stored) => {
    const chart = open(bars({ axes: { x: { labels: { visible: true, style: { rotation } } } } }), [
      "axis:x:cat:1",
    ]);
    await turn(chart, degrees);
    expect(chart.spec().axes?.x?.labels?.style?.rotation).toBe(stored);
  });

  test("is not offered on the category labels of horizontal bars", () => {
    expect(open(EDITABLE_CHARTS.horizontalBar(), ["axis:x:cat:1"]).find(".pv-label-rotate")).toBeNull();
  });
});
