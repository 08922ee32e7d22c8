import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DEFAULT_THEME } from "../../deck/model/factories";
import type { ChartElement } from "../../deck/model/schemas";
import type { ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { chartCategoryPositions } from "./categoryPositions";
import { createChartResizer, renderChartElement } from "./chartElement";
import { openFittedChartHost } from "./chartHost";

const palette = DEFAULT_THEME.colors.series;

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
    const host = openFittedChartHost(chartElement("stackedBar", { title }, { w, h: 240 }), palette);
    const { width, height } = host.chart.getContentBounds();
    expect([width, height]).toEqual([expect.closeTo(w, -0.5), expect.closeTo(240, -0.5)]);
    host.dispose();
  }
  expect(document.body.children).toHaveLength(0);
});

test("a chart is drawn once for each size and colours", () => {
  const render = (size: { w: number; h: number }, theme = DEFAULT_THEME) =>
    drawingsDuring(() => renderChartElement(chartElement("clusteredBar", {}, size), theme));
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

test("patterns are found in every copy of a chart, whatever becomes of the others", () => {
  const element = chartElement("stackedBar", { series: { S1: { pattern: "diagonal" } } });
  const copies = [0, 1].map(() => document.body.appendChild(renderChartElement(element, DEFAULT_THEME).node));
  const fills = copies.map((copy) => {
    const fill = copy.querySelector("path.pv-stacked-bar-segment")?.getAttribute("fill") ?? "";
    const pattern = document.querySelector(fill.replace(/^url\("?(.*?)"?\)$/, "$1"));
    expect(copy.contains(pattern)).toBe(true);
    return fill;
  });
  expect(fills[0]).not.toBe(fills[1]);
});

test("a custom chart comes later", async () => {
  const { node, settled } = renderChartElement(
    chartElement("custom", { title: { text: "Staff" } }),
    DEFAULT_THEME,
  );
  expect(node.textContent).toBe("Staff");
  await settled;
  expect(node.textContent).toContain("missing its Vega-Lite spec");
  expect(document.body.children).toHaveLength(0);
  expect(createChartResizer(chartElement("custom"), palette)).toBeNull();
});

test("a chart that can't be drawn leaves its frame empty", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const broken = { ...chartElement("stackedBar"), table: {} } as unknown;
  expect(renderChartElement(broken as ChartElement, DEFAULT_THEME).node.innerHTML).toBe("");
  expect(log).toHaveBeenCalledOnce();
  expect(document.body.children).toHaveLength(0);
});

test("a chart follows its frame while that is dragged", () => {
  const element = chartElement("stackedBar");
  const box = document.createElement("div");
  box.append(renderChartElement(element, DEFAULT_THEME).node);
  const resizer = createChartResizer(element, palette);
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
  const { node } = renderChartElement(chart, DEFAULT_THEME);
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
  const { node, settled } = renderChartElement(
    chartElement("line", { axes: { x: { labels } } }),
    DEFAULT_THEME,
  );
  const early = node.firstElementChild;
  font.status = "loaded";
  await settled;
  expect(node.firstElementChild).not.toBe(early);
});
