/*
 * Paints custom charts through model, layout, compiler and SVG in a real page and looks at what
 * ends up in the layers; the filter for the drawing is also tested by itself. Each test gets a new
 * SVG with its own layers, while a loaded compiler is kept by its module for the tests that
 * follow. Drawing is asynchronous, so tests wait for the settle callback or, where none may come,
 * for a fixed time.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { buildChartModel } from "../../kernel/factory/buildChartModel";
import type { ChartModel } from "../../kernel/model/chartModel";
import { createChartLayers } from "../draw/layers";
import { createSvgElement } from "../draw/svgElements";
import { fitChartLayout } from "../layout/fitLayout";
import { paintChart } from "../paintChart";
import { parseDrawing } from "./customSvg";

const CHUNK = "/src/chart/custom/vegaChunk.ts";
const table = { categories: ["Kiel", "Ulm"], series: [{ name: "Cost" }], values: [[3, 5]] };

let svg: SVGSVGElement;
let layers: ReturnType<typeof createChartLayers>;

beforeEach(() => {
  globalThis.__plovintaVegaChunkUrl = CHUNK;
  svg = document.body.appendChild(createSvgElement("svg"));
  layers = createChartLayers(svg);
});
afterEach(() => svg.remove());

function customChart(mark: object | string, more: object = {}): ChartModel {
  const encoding = { x: { field: "category", type: "nominal" }, y: { field: "value", type: "quantitative" } };
  const spec = { data: { name: "table" }, mark, encoding, ...more };
  return buildChartModel({ chartType: "custom", table, custom: { grammar: "vega-lite", spec } });
}

function paint({ table, spec }: ChartModel, onCustomDrawn?: () => void) {
  const { model, scales } = fitChartLayout(table, spec, { width: 400, height: 300 });
  paintChart(layers, model, scales, onCustomDrawn);
}

/**
 * Resolves after a drawing or an error panel alike, but stays pending for a paint that a later one
 * replaces, so only the last paint can be awaited.
 */
const drawn = (chart: ChartModel) => new Promise<void>((resolve) => paint(chart, resolve));

test("a custom chart is drawn inside its plot, without any code being generated", async () => {
  // Vega turns expressions into functions through this constructor unless it gets an interpreter;
  // a call would now throw, end in the error panel and leave no drawing to find.
  const generate = vi.spyOn(globalThis, "Function").mockImplementation(() => {
    throw new Error("generated code");
  });
  await drawn(customChart("bar"));
  generate.mockRestore();
  const drawing = svg.querySelector<SVGSVGElement>(".pv-custom");
  expect(drawing?.textContent).toContain("Kiel");
  expect(drawing?.getBoundingClientRect().right).toBeLessThanOrEqual(svg.getBoundingClientRect().left + 400);
});

test("a layer may bring the row of a target", async () => {
  const chart = customChart("bar");
  const { mark, encoding, ...spec } = chart.spec.custom!.spec;
  const target = { data: { values: [{ goal: 3 }] }, mark: "rule", encoding: { y: { datum: 3 } } };
  // Mark and encoding move from the top level into the first layer, so the target doesn't inherit
  // the encoding of the bars.
  chart.spec.custom!.spec = { ...spec, layer: [{ mark, encoding }, target] };
  await drawn(chart);
  expect(svg.querySelectorAll(".pv-custom .mark-rule.role-mark line")).toHaveLength(1);
});

test("of several paints only the last one shows", async () => {
  const overtaken = vi.fn();
  // Not awaited, so that the next paint takes over the layer while this one is still under way.
  paint(customChart("bar"), overtaken);
  await drawn(customChart("point"));
  expect(svg.querySelectorAll(".pv-custom")).toHaveLength(1);
  expect(svg.querySelector(".pv-custom .mark-symbol")).not.toBeNull();

  paint(customChart("bar"), overtaken);
  paint(buildChartModel({ chartType: "stackedBar", table }));
  // No callback tells that a cancelled render has ended, so it gets some time in which a late
  // drawing would show up.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(svg.querySelector(".pv-custom")).toBeNull();
  expect(overtaken).not.toHaveBeenCalled();
});

test("a chart that can't be drawn says why, until it can", async () => {
  const message = () => svg.querySelector(".pv-custom-error")?.textContent;
  await drawn(customChart({ type: "bar", color: "#123456" }));
  expect(message()).toContain('"#123456"');
  // This one passes the check of the specification and fails only afterwards, hence the other
  // heading.
  await drawn(customChart("no such mark"));
  expect(message()).toContain("Could not render this custom chart.");
  await drawn(customChart("bar"));
  expect(message()).toBeUndefined();
});

test("the drawing carries nothing that runs, loads or leads elsewhere", () => {
  const drawing =
    parseDrawing(`<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"
    onload="x()"><script>x()</script><foreignObject><p xmlns="http://www.w3.org/1999/xhtml"/></foreignObject>
    <image href="http://example.com/a.png"/><style>* { fill: red }</style>
    <a xlink:href="javascript:x()"><path d="M0 0" onclick="x()" fill="url(#gradient)"/></a>
    <path style="fill: URL( 'http://example.com/b.svg#x')"/></svg>`);
  // The pattern drops namespace declarations and the blanks before tags, which don't matter here.
  expect(drawing?.innerHTML.replace(/ xmlns\S*|\s+(?=<|$)/g, "")).toBe(
    '<a><path d="M0 0" fill="url(#gradient)"></path></a><path></path>',
  );
  // The inner markup leaves out the root, whose attributes need a look of their own.
  expect(drawing?.getAttributeNames()).not.toContain("onload");
  expect(parseDrawing("<html/>")).toBeUndefined();
});
