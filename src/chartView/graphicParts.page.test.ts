/*
 * Checks in a page how drawn parts are reported, restyled, hit by a marquee and measured. Each
 * test gets a new stacked bar chart with one series, whose reported items are collected by id.
 * Where a test needs exact shapes, it adds its own markup to the overlay layer and addresses it by
 * the id attribute.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { chartOf } from "../testing/chartOf";
import type { D3ChartAdapter } from "./chartView";
import type { GraphicItem } from "./chartViewState";
import { createChartView } from "./createChartView";

let view: D3ChartAdapter;
const items = new Map<string, GraphicItem>();

beforeEach(() => {
  document.body.replaceChildren();
  view = createChartView(document.body, { width: 400, height: 300 });
  const chart = chartOf("stackedBar", [[10, 20, 30]], {
    axes: { x: { line: {}, labels: {} } },
    labels: { segments: { visible: true } },
  });
  // The tests share this map, so items of the previous chart would otherwise remain in it.
  items.clear();
  view.renderFromModel(chart.table, chart.spec, { onGraphicElement: ({ item }) => items.set(item.id, item) });
});
afterEach(() => view.dispose());

/** Puts more parts into the drawing, in chart coordinates. */
function draw(markup: string) {
  // No paint follows, so these ids are not in the index of parts and are found by searching the
  // SVG.
  view.view.layers.overlays.node()!.insertAdjacentHTML("beforeend", markup);
}

test("a part is described by the first of its elements that paints", () => {
  // Position 1 is the second value, 20. A bar is reported as "polyline", the type for tags that
  // have none of their own.
  expect(items.get("label:segments:S1:1")).toMatchObject({ type: "text", style: { text: "20" } });
  expect(items.get("bar:S1:1")).toMatchObject({ type: "polyline", style: { stroke: "none", lineWidth: 0 } });
});

test("a host's style lies on the first element that paints, until it is taken off or the chart is painted", () => {
  draw(
    `<g data-qd-graphic-id="x"><path data-qd-graphic-id="x" stroke="black" d="M0 0h9"/><path data-qd-graphic-id="x" d="M0 0h9"/></g>`,
  );
  const strokes = () => view.findGraphicElements("x").map((element) => getComputedStyle(element).stroke);
  const painted = strokes();
  view.applyGraphicUpdates([{ id: "x", style: { stroke: "red", lineWidth: 2 } }]);
  // The group has the same id but is passed over, and the second path stays as painted.
  expect(strokes()).toEqual(["none", "rgb(255, 0, 0)", "none"]);
  view.applyGraphicUpdates([{ id: "x" }]);
  expect(strokes()).toEqual(painted);

  view.applyGraphicUpdates([{ id: "axis:x", style: { stroke: "red" } }]);
  // Resizing paints again, which has to take the red off; a leftover inline style would show in
  // the markup.
  view.resize({ width: 420 });
  expect(view.view.svg.outerHTML).not.toContain("red");
});

test("a marquee hits a line by its ink and a bar by its box", () => {
  draw(`<line data-qd-graphic-id="x" x1="0" y1="0" x2="100" y2="100" stroke="black"/>`);
  // This square lies within the line's box but off its ink: at x 90 the diagonal is at y 90.
  expect(view.marqueeHit("x", { x: 90, y: 0, x2: 100, y2: 10 })).toBe(false);
  expect(view.marqueeHit("x", { x: 40, y: 40, x2: 60, y2: 60 })).toBe(true);
  const [bar] = view.localRectsForId("bar:S1:0");
  // A marquee that only touches the bar's edge misses it; one unit of overlap hits.
  const right = bar.x + bar.width;
  expect(view.marqueeHit("bar:S1:0", { x: right, y: 0, x2: right + 9, y2: 300 })).toBe(false);
  expect(view.marqueeHit("bar:S1:0", { x: right - 1, y: 0, x2: right + 9, y2: 300 })).toBe(true);
});

test("rectangles and outlines follow a part's own transform and the page's scale", () => {
  view.getDom().style.cssText += ";transform:scale(2);transform-origin:0 0;position:absolute;left:0;top:0";
  draw(
    `<g transform="translate(50,20)"><path data-qd-graphic-id="x" d="M0 0H30V10Z"/><path data-qd-graphic-id="y" fill="none" d="M0 0H30"/><line data-qd-graphic-id="y" x1="1" y1="2" x2="3" y2="4"/></g>`,
  );
  // The view starts at the content bounds, so their corner is subtracted before the page's scale
  // of 2 applies: a width of 30 becomes 60.
  const { x, y } = view.getContentBounds();
  expect(view.localRectsForId("x")).toEqual([{ x: 50, y: 20, width: 30, height: 10 }]);
  expect(view.rectForGraphicId("x")).toMatchObject({ left: 2 * (50 - x), top: 2 * (20 - y), width: 60 });
  expect(view.outlinePathForId("x")).toEqual({ d: "M0 0H30V10Z", transform: "matrix(1,0,0,1,50,20)" });
  expect(view.inkOutlineForId("y")).toEqual({ d: "M0 0H30 M1 2 L3 4", transform: "matrix(1,0,0,1,50,20)" });
  expect(view.screenToLocal(2 * (50 - x), 2 * (20 - y))).toEqual({ x: 50, y: 20 });
});
