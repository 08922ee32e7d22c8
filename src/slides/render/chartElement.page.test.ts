import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { relativeLuminance } from "../../base/color";
import { D3ChartAdapter } from "../../chartView/chartView";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import type { ChartElement, Slide, SlideElement } from "../../deck/model/schemas";
import type { ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { chartCategoryPositions } from "./categoryPositions";
import { createChartResizer, renderChartElement } from "./chartElement";
import { openFittedChartHost, openSettledChartHost } from "./chartHost";

const colors = { palette: DEFAULT_THEME.colors.series };

beforeEach(() => document.body.replaceChildren());
afterEach(() => vi.restoreAllMocks());

function chartElement(
  type: ChartType,
  spec: Partial<ChartSpec> = {},
  size = { w: 400, h: 240 },
): ChartElement {
  const chart = chartOf(type, [[10, 20, 30]], {
    axes: { x: { line: {}, labels: {} } },
    ...spec,
  });
  return { kind: "chart", id: "chart", x: 0, y: 0, ...size, ...chart };
}

const draw = (element: ChartElement, theme = DEFAULT_THEME) =>
  renderChartElement(element, newSlide({ elements: [element] }), theme);

/** How many charts are drawn while the callback runs: each needs a host in the page. */
function drawingsDuring(render: () => void) {
  const append = vi.spyOn(document.body, "append");
  render();
  const { length } = append.mock.calls;
  append.mockRestore();
  return length;
}

test("a chart fills its frame, labels outside its plot included", () => {
  for (const w of [400, 240]) {
    const title = { text: "Revenue by line of business and region", align: "right" } as const;
    const host = openFittedChartHost(chartElement("stackedBar", { title }, { w, h: 240 }), colors);
    const { width, height } = host.chart.getContentBounds();
    expect([width, height]).toEqual([expect.closeTo(w, -0.5), expect.closeTo(240, -0.5)]);
    host.dispose();
  }
  expect(document.body.children).toHaveLength(0);
});

test("a chart that was fitted before is drawn alike, in one go", () => {
  const resize = vi.spyOn(D3ChartAdapter.prototype, "resize");
  const [first, again] = [0, 1].map(() => {
    resize.mockClear();
    const title = { text: "Revenue that was fitted before", align: "right" } as const;
    const host = openFittedChartHost(chartElement("stackedBar", { title }, { w: 230, h: 170 }), colors);
    const drawn = { markup: host.chart.toSvgString(), resizes: resize.mock.calls.length };
    host.dispose();
    return drawn;
  });
  expect(first.resizes).toBeGreaterThan(0);
  expect(again).toEqual({ markup: first.markup, resizes: 0 });
});

test("a chart that can't quite fill its frame is exported as the slide shows it", async () => {
  const title = { text: "Revenue by line of business and region", align: "right" } as const;
  const chart = chartElement("stackedBar", { title }, { w: 280, h: 170 });
  const hosts = [openFittedChartHost(chart, colors), await openSettledChartHost(chart, colors)];
  const [shown, exported] = hosts.map((host) => host.chart.toSvgString());
  for (const host of hosts) host.dispose();
  expect(exported).toBe(shown);
});

test("a chart is drawn once for each size and colours", () => {
  const render = (size: { w: number; h: number }, theme = DEFAULT_THEME) =>
    drawingsDuring(() => draw(chartElement("clusteredBar", {}, size), theme));
  expect(render({ w: 300.4, h: 200 })).toBe(1);
  expect(render({ w: 300, h: 200.4 })).toBe(0);
  const recoloured = {
    ...DEFAULT_THEME,
    colors: { ...DEFAULT_THEME.colors, series: ["#ff0000", "#00ff00"] },
  };
  expect(render({ w: 300, h: 200 }, recoloured)).toBe(1);
  for (let w = 301; w < 348; w++) render({ w, h: 200 });
  expect(render({ w: 300, h: 200 })).toBe(1);
});

test("a chart's texts can be read on whatever lies under it", async () => {
  const element = chartElement("line");
  const cover = { x: 0, y: 0, w: 960, h: 540 };
  const shape = (fill: string, frame = cover): SlideElement => {
    return { ...frame, kind: "shape", id: "cover", shape: "rect", fill, stroke: "none", strokeWidth: 0 };
  };
  const picture = document.createElement("canvas");
  const context = picture.getContext("2d")!;
  context.fillRect(0, 0, picture.width, picture.height);
  const photo: SlideElement = {
    ...cover,
    kind: "image",
    id: "photo",
    src: picture.toDataURL(),
    fit: "cover",
  };
  const cases: [Partial<Slide>, "light" | "dark"][] = [
    [{}, "dark"],
    [{ background: "#101828" }, "light"],
    [{ elements: [shape("#101828")] }, "light"],
    [{ elements: [shape("#101828"), shape("#ffffff")] }, "dark"],
    [{ elements: [shape("rgba(0,0,0,0.1)")] }, "dark"],
    [{ elements: [shape("#101828", { x: 0, y: 0, w: 100, h: 240 })] }, "dark"],
    [{ elements: [photo] }, "light"],
  ];
  for (const [under, ink] of cases) {
    const slide = newSlide({ ...under, elements: [...(under.elements ?? []), element] });
    const { node, settled } = renderChartElement(element, slide, DEFAULT_THEME);
    await settled;
    const fill = node.querySelector(".pv-tick-label")?.getAttribute("fill") ?? "";
    expect(relativeLuminance(fill) > 0.5 ? "light" : "dark", JSON.stringify(under).slice(0, 200)).toBe(ink);
  }
});

test("patterns are found in every copy of a chart, whatever becomes of the others", () => {
  const element = chartElement("stackedBar", { series: { S1: { pattern: "diagonal" } } });
  const copies = [0, 1].map(() => document.body.appendChild(draw(element).node));
  const fills = copies.map((copy) => {
    const fill = copy.querySelector("path.pv-stacked-bar-segment")?.getAttribute("fill") ?? "";
    const pattern = document.querySelector(fill.replace(/^url\("?(.*?)"?\)$/, "$1"));
    expect(copy.contains(pattern)).toBe(true);
    return fill;
  });
  expect(fills[0]).not.toBe(fills[1]);
});

test("a custom chart comes later", async () => {
  const { node, settled } = draw(chartElement("custom", { title: { text: "Staff" } }));
  expect(node.textContent).toBe("Staff");
  await settled;
  expect(node.textContent).toContain("missing its Vega-Lite spec");
  expect(document.body.children).toHaveLength(0);
  expect(createChartResizer(chartElement("custom"), colors)).toBeNull();
});

test("a chart that can't be drawn leaves its frame empty", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const broken = { ...chartElement("stackedBar"), table: {} } as unknown;
  expect(draw(broken as ChartElement).node.innerHTML).toBe("");
  expect(log).toHaveBeenCalledOnce();
  expect(document.body.children).toHaveLength(0);
});

test("a chart follows its frame while that is dragged", () => {
  const element = chartElement("stackedBar");
  const box = document.createElement("div");
  box.append(draw(element).node);
  const resizer = createChartResizer(element, colors);
  const shownWidth = () => Number(box.querySelector("svg")?.getAttribute("width"));
  resizer?.resize(box, 300, 240);
  expect(shownWidth()).toBeCloseTo(300, -0.5);
  resizer?.dispose();
  resizer?.resize(box, 200, 240);
  expect(shownWidth()).toBeCloseTo(300, -0.5);
});

test("other elements can line up with the categories of an upright chart", () => {
  const chart = chartElement("stackedBar", { axes: { x: { labels: {} }, y: { labels: {} } } });
  const { table, spec } = chart;
  const size = { width: 400, height: 240 };
  const { node } = draw(chart);
  const svg = document.body.appendChild(node).querySelector("svg")!;
  svg.style.cssText = "width:400px;height:240px";
  const drawn = [...svg.querySelectorAll("text")]
    .filter(({ textContent }) => table.categories.includes(textContent))
    .map((label) => label.getBoundingClientRect())
    .map(({ left, width }) => expect.closeTo(left + width / 2 - svg.getBoundingClientRect().left, -0.3));
  expect(drawn).toHaveLength(3);
  expect(chartCategoryPositions(table, spec, size)).toEqual(drawn);
  expect(chartCategoryPositions(table, { ...spec, orientation: "left" }, size)).toEqual([]);
});

test("a chart that is drawn before its font has come is fitted again", async () => {
  const font = { family: "Latecomer", status: "loading", loaded: Promise.resolve() };
  vi.spyOn(document.fonts, "status", "get").mockReturnValue("loading");
  vi.spyOn(document.fonts, Symbol.iterator).mockImplementation(() => new Set([font as never]).values());
  const labels = { style: { fontFamily: font.family } };
  const { node, settled } = draw(chartElement("line", { axes: { x: { labels } } }));
  const early = node.firstElementChild;
  font.status = "loaded";
  await settled;
  expect(node.firstElementChild).not.toBe(early);
});
