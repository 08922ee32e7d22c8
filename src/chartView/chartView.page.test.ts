import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { withoutTransitions } from "../chart/draw/transitions";
import type { ChartSpec, ChartType } from "../kernel/model/chartModel";
import { chartOf } from "../testing/chartOf";
import type { D3ChartAdapter } from "./chartView";
import type { ChartViewCallbacks, GraphicItem } from "./chartViewState";
import { createChartView } from "./createChartView";

const VALUES = [
  [10, 20, 30],
  [15, 5, 25],
];
const AXES: ChartSpec["axes"] = { x: { line: {}, labels: {} }, y: { labels: {} } };
const FIRST_BAR = "bar:S1:0";

let host: HTMLElement;
let view: D3ChartAdapter;

beforeEach(() => {
  host = document.createElement("div");
  host.style.cssText = "position:absolute;left:0;top:0";
  document.body.replaceChildren(host);
  view = createChartView(host, { width: 400, height: 300 });
});
afterEach(() => view.dispose());

function render(
  type: ChartType = "stackedBar",
  values = VALUES,
  spec: Partial<ChartSpec> = {},
  callbacks?: ChartViewCallbacks,
) {
  const chart = chartOf(type, values, { axes: AXES, ...spec });
  view.renderFromModel(chart.table, chart.spec, callbacks);
}

/** The parts that the view reports, by id; the handlers of earlier reports are gone. */
function reportedItems() {
  const items = new Map<string, GraphicItem>();
  return {
    items,
    callbacks: { onGraphicElement: ({ item }) => items.set(item.id, item) } as ChartViewCallbacks,
  };
}

const partOf = (id: string) => view.findGraphicElements(id)[0];
const barHeight = () => view.rectForGraphicId(FIRST_BAR)?.height ?? 0;
const untilSettled = () => new Promise((resolve) => setTimeout(resolve, 320));

test("the frame has the size asked for in whole pixels, then that of the drawing", () => {
  const empty = createChartView(document.createElement("div"));
  expect(empty.getContentBounds()).toEqual({ x: 0, y: 0, width: 1, height: 1 });
  empty.resize({ width: 300.4, height: 200.6 });
  expect(empty.getContentBounds()).toMatchObject({ width: 300, height: 201 });
  empty.dispose();

  render("stackedBar", VALUES, { title: { text: "A title far above the plot" } });
  const frame = view.getDom().getBoundingClientRect();
  const { width, height } = view.getContentBounds();
  expect([frame.width, frame.height]).toEqual([width, height]);
  const drawn = [partOf("title"), partOf("axis:x:cat:2")].map((part) => part.getBoundingClientRect());
  expect(Math.min(...drawn.map(({ top }) => top))).toBeGreaterThanOrEqual(frame.top);
  expect(Math.max(...drawn.map(({ bottom }) => bottom))).toBeLessThanOrEqual(frame.bottom);
});

test("the first chart stands at once, a changed one glides and is then measured where it stands", async () => {
  render();
  const before = barHeight();
  const lowered = [[5, 20, 30], VALUES[1]];
  render("stackedBar", lowered);
  expect(barHeight()).toBeCloseTo(before, 0);
  const onOverlayComplete = vi.fn();
  view.view.callbacks = { onOverlayComplete };
  await untilSettled();
  expect(barHeight()).toBeCloseTo(before / 2, 0);
  expect(onOverlayComplete).toHaveBeenCalledOnce();

  render();
  view.view.showsDragPreview = true;
  await untilSettled();
  expect(onOverlayComplete).toHaveBeenCalledTimes(2);
  view.view.showsDragPreview = false;
  await untilSettled();
  expect(onOverlayComplete).toHaveBeenCalledTimes(3);
});

test("a chart that grows during a drag stands in its frame, and is exported whole", () => {
  const drawnAt = (isDragged: boolean) => {
    withoutTransitions(() => render());
    view.view.showsDragPreview = isDragged;
    withoutTransitions(() =>
      render("stackedBar", VALUES, {
        layout: { plotWidthPx: 700, plotHeightPx: 500 },
        title: { text: "Sales" },
      }),
    );
    const { x, y } = partOf("axis:x:cat:2").getBoundingClientRect();
    const exported = view.toSvgString();
    view.view.showsDragPreview = false;
    return { x, y, viewBox: /viewBox="[^"]*"/.exec(exported)?.[0] };
  };
  expect(drawnAt(true)).toEqual(drawnAt(false));
});

test("an export shows where gliding parts are going", () => {
  const pathOfBar = (svg: string) =>
    new DOMParser().parseFromString(svg, "image/svg+xml").querySelector("path.pv-stacked-bar-segment")
      ?.outerHTML;
  render();
  render("stackedBar", [[5, 20, 30], VALUES[1]]);
  const exported = pathOfBar(view.toSvgString());
  view.resize({ width: 401 });
  view.resize({ width: 400 });
  expect(exported).toBe(pathOfBar(view.toSvgString()));
});

test("categories are drawn in the order that the chart asks for", () => {
  render("stackedBar", [[10, 30, 20]], { categoryOrder: "descending" });
  expect(view.getRenderModel()?.table.values).toEqual([[30, 20, 10]]);
});

test("those who wait for a custom chart go on when it is drawn, fails or is closed", async () => {
  const settled = vi.fn();
  const { items, callbacks } = reportedItems();
  render("custom", VALUES, { title: { text: "Staff" } }, callbacks);
  expect(items.has("title")).toBe(true);
  view.whenSettled().then(settled);
  view.resize({ width: 350 });
  await Promise.resolve();
  expect(settled).not.toHaveBeenCalled();
  await expect.poll(() => settled.mock.calls.length).toBe(1);
  expect(view.view.svg.textContent).toContain("missing its Vega-Lite spec");

  render("custom");
  const waiting = view.whenSettled();
  view.dispose();
  await waiting;
  expect(host.children).toHaveLength(0);
  render();
  expect(view.getRenderModel()).toBeNull();
});

test("values convert to pixels of the frame and back", () => {
  for (const orientation of ["bottom", "right"] as const) {
    render("stackedBar", VALUES, { orientation });
    const { x, y } = view.getContentBounds();
    const scales = view.getScales()!;
    const isHorizontal = orientation === "right";
    const pair: [number, number] = isHorizontal ? [20, 1] : [1, 20];
    const at = [scales.xCat(1) - (isHorizontal ? y : x), scales.toPixel(0, 20) - (isHorizontal ? x : y)];
    expect(view.convertToPixel({}, pair)).toEqual(isHorizontal ? at.toReversed() : at);
    const [first, second] = view.convertFromPixel({}, view.convertToPixel({}, pair));
    expect([first, second]).toEqual([expect.closeTo(pair[0], 6), expect.closeTo(pair[1], 6)]);
  }
});

test("a click near a numeric x axis breaks that axis, one above it the value axis", () => {
  const chart = chartOf("line", [[1, 2, 3]], {
    axes: { x: { ...AXES?.x, scale: "continuous" }, y: AXES?.y },
  });
  chart.table.categories = ["10", "20", "40"];
  view.renderFromModel(chart.table, chart.spec);
  const { plot } = view.getScales()!;
  const { x, y } = view.getContentBounds();
  const clickAbove = (distance: number) =>
    view.resolveAxisBreakClick([(plot.left + plot.right) / 2 - x, plot.bottom - distance - y]);
  expect(clickAbove(3)).toMatchObject({ axis: "x", value: expect.closeTo(25, 0), stubPx: 6 });
  expect(clickAbove(10)).toMatchObject({ axis: "y" });
});

test("the pointer reaches the part it is on, and leaves it only for another", () => {
  const { items, callbacks } = reportedItems();
  render("stackedBar", VALUES, { labels: { segments: { visible: true } } }, callbacks);
  const label = items.get("label:segments:S1:1")!;
  const heard: string[] = [];
  label.onclick = ({ target }) => heard.push(`click ${target.id}`);
  label.onmouseout = () => heard.push("out");
  const group = partOf(label.id);
  const text = group.querySelector("text")!;
  text.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  text.dispatchEvent(new MouseEvent("mouseout", { bubbles: true, relatedTarget: group }));
  expect(heard).toEqual([`click ${label.id}`]);
  text.dispatchEvent(new MouseEvent("mouseout", { bubbles: true, relatedTarget: partOf(FIRST_BAR) }));
  expect(heard).toEqual([`click ${label.id}`, "out"]);
});

test("a detached legend keeps its distance from the host's origin, however the chart is turned", () => {
  host.style.cssText += ";transform:scale(2) rotate(30deg);transform-origin:40px 30px";
  const legend: ChartSpec["legend"] = {
    groups: [{ id: "legend", position: "rt", detached: { xPx: 20, yPx: 10, width: 80, height: 40 } }],
  };
  const series = { S1: { label: { place: "legend" as const } } };
  render("stackedBar", VALUES, { legend, series });
  view.setLegendOrigin({ x: 100, y: 50 });
  const group = view.findGraphicElements("legend:legend")[0];
  const { e, f } = group.getScreenCTM()!;
  expect([e, f]).toEqual([expect.closeTo(120, 2), expect.closeTo(60, 2)]);
});
