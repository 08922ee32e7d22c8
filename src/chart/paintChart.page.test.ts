/*
 * Paints charts into a real SVG in the page and checks the elements that result. `paint` builds a
 * document with `chartOf`, lays it out at 400 by 240 px and hands it to `paintChart` together with
 * the shared `layers`. Those are made new before each test, so several paints within a test update
 * one drawing, and leftovers of the former chart show up as surplus elements or attributes.
 */
import { beforeEach, expect, test } from "vitest";
import type { Cell, ChartSpec, ChartType } from "../kernel/model/chartModel";
import { chartOf } from "../testing/chartOf";
import { type ChartLayers, createChartLayers } from "./draw/layers";
import { createSvgElement } from "./draw/svgElements";
import { withoutTransitions } from "./draw/transitions";
import { fitChartLayout } from "./layout/fitLayout";
import { paintChart } from "./paintChart";

/**
 * `paint` and the queries below read these two at call time, which lets `drawnAfresh` put another
 * SVG in their place for a while.
 */
let svg: SVGSVGElement;
let layers: ChartLayers;

beforeEach(() => {
  document.body.replaceChildren();
  svg = document.body.appendChild(createSvgElement("svg"));
  layers = createChartLayers(svg);
});

/** Every drawn element with its attributes, in painting order. */
const drawnParts = (host: Element) =>
  [...host.querySelectorAll("path, line, rect, circle, polyline, text")].map((part) =>
    [
      part.tagName,
      part.textContent,
      ...[...part.attributes].map(({ name, value }) => `${name}=${value}`).sort(),
    ].join(" "),
  );

/**
 * The expected result for a drawing that was updated many times: the same chart painted once into
 * empty layers. It swaps the shared variables because `paint` takes its target from them, and puts
 * the used ones back before returning. Its SVG stays in the page until the next `beforeEach`.
 */
function drawnAfresh(...chart: Parameters<typeof paint>) {
  const used = { svg, layers };
  svg = document.body.appendChild(createSvgElement("svg"));
  layers = createChartLayers(svg);
  paint(...chart);
  const parts = drawnParts(svg);
  ({ svg, layers } = used);
  return parts;
}

function paint(type: ChartType, values: Cell[][], settings: Partial<ChartSpec> = {}) {
  const { table, spec } = chartOf(type, values, settings);
  const { model, scales } = fitChartLayout(table, spec, { width: 400, height: 240 });
  paintChart(layers, model, scales);
}

/**
 * Two series of three categories, hence the six marks that the bar types and the mekko are
 * expected to draw.
 */
const VALUES = [
  [10, 20, 30],
  [15, 5, 25],
];
const drawnMarks = () =>
  [...layers.marks.node()!.querySelectorAll("path, line")].map((mark) => mark.getAttribute("class"));

// All paints of this test go into the same layers, so a mark that an earlier type left behind
// would make the list of classes longer or mix it.
test("a view that changes its chart type shows the marks of the new type alone", () => {
  const settings = { axes: { x: { line: {}, labels: {} } }, annotations: [], title: { text: "Sales" } };
  const counts: [ChartType, string, number][] = [
    ["stackedBar", "pv-stacked-bar-segment", 6],
    ["clusteredBar", "pv-bar-cluster", 6],
    ["mekko", "pv-mekko-segment", 6],
    ["stackedBar100", "pv-stacked-bar-segment", 6],
  ];
  for (const [type, className, count] of counts) {
    paint(type, VALUES, settings);
    expect(drawnMarks(), type).toEqual(Array(count).fill(className));
  }
  // A set, because blocks and connectors differ in number: three columns have at most two gaps,
  // and a gap with a connector gets a visible line and a wider transparent one.
  paint("waterfall", VALUES, settings);
  expect(new Set(drawnMarks())).toEqual(
    new Set(["pv-waterfall-segment", "pv-waterfall-connector", "pv-waterfall-connector-hit pv-ghost-hit"]),
  );

  // Custom charts take the other branch of `paintChart`, which empties grid, axes and overlays and
  // then draws the captions again. The title is therefore the only text left.
  paint("custom", VALUES, settings);
  expect(drawnMarks()).toEqual([]);
  expect(svg.textContent).toBe("Sales");
});

test("after quick changes of type, side and data a view shows what a new one would", async () => {
  const shown = { visible: true };
  const axes = { x: { line: {}, labels: {} }, y: { labels: {}, grid: shown } };
  const labels = { segments: shown, totals: shown, points: shown };
  // Turns S2 into a line with markers, so bars and lines share the marks layer. The steps that
  // follow without it have to lose that line again.
  const combined = { series: { S2: { shape: "line" as const, marker: "circle" as const } } };
  const steps: Parameters<typeof paint>[] = [
    ["stackedBar", VALUES, { axes, labels, ...combined }],
    ["stackedBar", VALUES, { axes, orientation: "right" }],
    ["waterfall", VALUES, { axes, labels, orientation: "left" }],
    ["donut", [[3], [2], [1]], { donut: { sliceLabels: "callout" } }],
    ["clusteredBar", VALUES, { axes, title: { text: "Sales" } }],
    ["line", VALUES, { axes, labels, lineFill: true }],
    ["harveyBall", VALUES],
    ["stackedBar100", VALUES, { axes, labels }],
    ["scatter", VALUES, { axes }],
    ["mekko", VALUES, { axes, labels }],
    ["stackedBar", VALUES, { axes, orientation: "left" }],
    ["clusteredBar", VALUES, { axes, labels }],
    ["clusteredBar", VALUES, { axes, labels, ...combined }],
    ["clusteredBar", [[5, 0], VALUES[1]], { axes, labels }],
  ];
  for (const step of steps) {
    paint(...step);
    // Timers and frames get to run between two paints, so a step may begin while the elements of
    // the former one are still moving.
    await new Promise((wait) => setTimeout(wait, 30));
    // Compared by identity: only the very last step counts, not the other clustered bars.
    if (step[0] === "harveyBall" || step === steps.at(-1)) {
      // The expected parts are computed once, before polling starts; the used drawing is read
      // again until its transitions have brought it there.
      await expect.poll(() => drawnParts(svg)).toEqual(drawnAfresh(...step));
    }
  }
});

test("new data moves the bars that are there", () => {
  paint("stackedBar", VALUES);
  const bar = svg.querySelector('[data-qd-graphic-id="bar:S1:0"]');
  const before = bar?.getAttribute("d");
  // S1 goes from 10 to 20 in the first column. Without transitions the new path can be read
  // straight after the paint.
  withoutTransitions(() => paint("stackedBar", [[20, 20, 30], VALUES[1]]));
  // The same element, not just one with the same id: a bar that was removed and added again would
  // fail here.
  expect(svg.querySelector('[data-qd-graphic-id="bar:S1:0"]')).toBe(bar);
  expect(bar?.getAttribute("d")).not.toBe(before);
});

test("patterned bars refer to a pattern of their own SVG, and outlines are completed", () => {
  const series = { S1: { pattern: "dots" as const, outline: { dash: [2, 1] } } };
  paint("clusteredBar", VALUES, { series });
  const bar = svg.querySelector('[data-qd-graphic-id="bar:S1:0"]')!;
  // A fill that is no reference leaves this undefined, and the lookup of `pattern#undefined` then
  // finds nothing.
  const patternId = /^url\(#(.+)\)$/.exec(bar.getAttribute("fill") ?? "")?.[1];
  expect(svg.querySelector(`pattern#${patternId}`)).not.toBeNull();
  expect(bar.getAttribute("stroke-dasharray")).toBe("2 1");
  // The settings give only a dash, so the colour has to come from the default outline.
  expect(bar.getAttribute("stroke")).toBe("#000");
});

test("a mekko names its columns, however thin they are", () => {
  // The third column gets 1 of 100 parts, less than 4 px of a chart 400 px wide.
  paint("mekko", [[80, 19, 1]], { axes: { x: { labels: {} } } });
  const names = [...svg.querySelectorAll(".pv-mekko-category-label")];
  expect(names.map((name) => name.textContent)).toEqual(["A", "B", "C"]);
  // These labels lie in the overlays, which `clearOtherMarks` is not given; the label painter
  // itself has to remove them when the type changes.
  paint("stackedBar", VALUES);
  expect(svg.querySelector(".pv-mekko-category-label")).toBeNull();
});

test("the entries of a legend in a wide font keep apart", () => {
  const { table, spec } = chartOf("donut", [[1], [2], [3]], {
    text: { family: "Verdana, DejaVu Sans" },
    legend: { label: {}, groups: [{ id: "legend", position: "bc" }] },
  });
  const names = ["Industrial manufacturing", "Consumer goods", "Financial services"];
  // The names must be in the table before the layout is made, which is why this test doesn't go
  // through `paint`.
  table.series = table.series.map((series, i) => ({ ...series, name: names[i] }));
  const { model, scales } = fitChartLayout(table, spec, { width: 600, height: 240 });
  paintChart(layers, model, scales);

  const labels = [...svg.querySelectorAll(".pv-legend-attached-label")];
  const boxes = labels.map((label) => label.getBoundingClientRect());
  // A single rounded top means that all labels stand in one row, without which the horizontal
  // distances below would say nothing.
  expect(new Set(boxes.map(({ top }) => Math.round(top))).size).toBe(1);
  const swatchPx = 12;
  expect(boxes[0].right + swatchPx).toBeLessThan(boxes[1].left);
  expect(boxes[1].right + swatchPx).toBeLessThan(boxes[2].left);
});

test("figures of an axis can be read on the bubbles that cover them, and lose their rim in another type", () => {
  const axes = { x: { labels: { visible: true } }, y: { labels: { visible: true } } };
  // A label without a rim yields null. Both expectations also fail when no labels are drawn, as
  // the set would be empty.
  const rims = () => [...svg.querySelectorAll(".pv-tick-label")].map((label) => label.getAttribute("stroke"));
  paint("bubble", VALUES, { axes });
  expect(new Set(rims())).toEqual(new Set(["#FFFFFF"]));
  paint("line", VALUES, { axes });
  expect(new Set(rims())).toEqual(new Set([null]));
});
