/*
 * Draws marks, labels, axes, legends and patterns into an SVG on the page and reads the results
 * back from the DOM. Several checks need real layout, such as text boxes, screen positions and
 * computed styles. The tests share the variables for the SVG and its layers, which are set anew
 * before each test, while within a test later draws build on what earlier ones left.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { chartOf } from "../../testing/chartOf";
import { GRAPHIC_ID_ATTRIBUTE } from "../graphicId";
import { PAPER } from "../inks";
import type { LabelDatum } from "../labels/labelDatum";
import { fitChartLayout } from "../layout/fitLayout";
import { drawAxes } from "./axes";
import { measureContentBounds } from "./contentBounds";
import { ZrEventHub } from "./eventHub";
import { fillPatternOf, patternFill } from "./fillPatterns";
import { drawGhostLabels } from "./ghostLabels";
import { joinLabelGroups } from "./labels";
import { type ChartLayers, createChartLayers } from "./layers";
import { drawLegends, legendBlockSvg } from "./legend";
import { joinByKey, TRANSITION_MS, withoutTransitions } from "./transitions";

/**
 * The same size as the SVG below, so chart coordinates differ from page coordinates only by the
 * SVG's own offset.
 */
const VIEWPORT = { width: 600, height: 300 };
const SHOWN = { line: {}, ticks: {}, labels: {}, grid: { visible: true } };

let svg: SVGSVGElement;
let layers: ChartLayers;
// A new SVG also drops the styles and patterns of the test before, which some tests count.
beforeEach(() => {
  document.body.innerHTML = `<svg width="600" height="300" style="overflow:visible"></svg>`;
  svg = document.querySelector("svg") as SVGSVGElement;
  layers = createChartLayers(svg);
});

const texts = (selector: string) => [...svg.querySelectorAll(selector)].map((element) => element.textContent);

test("a mark keeps its element and glides to its new place, or stands there at once", async () => {
  // Fill depends on x, blue up to 50 and red above, so a move can change an attribute that doesn't
  // glide.
  const draw = (...marks: [key: string, x: number][]) =>
    joinByKey(
      layers.marks,
      "rect.pv-mark",
      marks.map(([key, x]) => ({ key, x })),
      ({ x }) => ({ x, fill: x > 50 ? "red" : "blue" }),
    ).nodes();
  const [a, b] = draw(["a", 0], ["b", 10]);
  // Nodes come back in the order of the data, and the key, not the position, decides which element
  // a mark gets.
  expect(draw(["b", 100], ["a", 0])).toEqual([b, a]);
  // On its way from 10 to 100 the mark is red at once, while x still lags behind.
  expect(b.getAttribute("fill")).toBe("red");
  expect(Number(b.getAttribute("x"))).toBeLessThan(100);
  await expect.poll(() => b.getAttribute("x"), { timeout: TRANSITION_MS + 5000 }).toBe("100");

  // Without transitions the new x can be read right after the call, and the mark missing from the
  // data is already gone.
  withoutTransitions(() => draw(["b", 20]));
  expect(b.getAttribute("x")).toBe("20");
  expect(a.isConnected).toBe(false);
});

test("the content bounds hold what can be seen, in whole pixels", () => {
  const bounds = (content: string) => {
    layers.marks.html(content);
    const { x, y, width, height } = measureContentBounds(svg, VIEWPORT, null);
    return [x, y, x + width, y + height];
  };
  // With neither content nor plot the viewport stands in, 0 to 600 by 0 to 300, and each side then
  // moves out by one pixel.
  expect(bounds("")).toEqual([-1, -1, 601, 301]);
  const mark = `<g transform="translate(100,50)"><rect width="20" height="10"/></g>`;
  // The shifted rectangle covers 100 to 120 and 50 to 60; one pixel more on each side gives these
  // numbers.
  expect(bounds(mark)).toEqual([99, 49, 121, 61]);
  // Each entry is left out for a reason of its own: clear fill, a line without stroke, no display,
  // the ignore mark, and a place inside defs. If one counted, the bounds would reach to the SVG's
  // corner.
  const unseen = [
    `<rect width="600" height="300" fill="rgba(0,0,0,0)"/>`,
    `<line x2="600" y2="300"/>`,
    `<rect width="600" height="300" display="none"/>`,
    `<g data-pv-bounds="ignore"><rect width="600" height="300"/></g>`,
    `<defs><pattern><rect width="8" height="8"/></pattern></defs>`,
  ];
  expect(bounds(mark + unseen.join(""))).toEqual([99, 49, 121, 61]);

  // The left side would be floor(99.5 - 1) = 98, but lies within 2 of the plot's floored 99 and
  // snaps to it. The right goes from 122 back to 121, the top from 39 to 40 and the bottom from 62
  // to 61.
  const plot = { left: 99.5, right: 121, top: 40, bottom: 61 };
  expect(measureContentBounds(svg, VIEWPORT, plot)).toEqual({ x: 99, y: 40, width: 22, height: 21 });
});

test("a label turns, wraps and points back to where it was dragged from", () => {
  const label: LabelDatum = { key: "a", graphicId: "label:totals:0", text: "1,250\n+4%", x: 100, y: 50 };
  // The key stays "a" in every draw, so each call updates the same label instead of making
  // another.
  const draw = (change: Partial<LabelDatum>) => {
    joinLabelGroups(layers.overlays, "pv-labels", "pv-label", [{ ...label, ...change }], PAPER);
    const part = (name: string) => svg.querySelector(`.pv-label-${name}`) as SVGGraphicsElement;
    return { leader: part("leader"), box: part("bg"), text: part("text") };
  };
  const plain = draw({});
  expect(texts(".pv-label tspan")).toEqual(["1,250", "+4%"]);
  expect(plain.leader).toBeNull();
  // The box is in the text's own coordinates, so a middle near 0 means the two lines together are
  // centred on the label's origin.
  const center = plain.text.getBBox().y + plain.text.getBBox().height / 2;
  expect(Math.abs(center)).toBeLessThan(3);

  const moved = draw({ leader: { dx: -80, dy: 0 }, background: "#fff", style: { rotation: 90 }, text: "1" });
  expect(moved.text).toBe(plain.text);
  expect(texts(".pv-label text")).toEqual(["1"]);
  expect(moved.leader.getAttribute("x2")).toBe("-80");
  expect(moved.box.getAttribute("fill")).toBe("#fff");
  // The sign flips: SVG turns clockwise for positive angles, so a label's rotation of 90 runs
  // counterclockwise.
  expect(moved.text.getAttribute("transform")).toMatch(/^rotate\(-90,/);
  // Leader and box must go again once the label no longer asks for them.
  expect(draw({})).toMatchObject({ leader: null, box: null });
});

test("a ghost label shows on hover only and names the label that a click pins, however many there are", () => {
  const ghosts = Array.from({ length: 300 }, (_, i) => ({
    key: String(i),
    text: String(i + 12),
    x: 50,
    y: 50,
    ghost: true,
    restoreKey: `segments:S1:${i}`,
  }));
  // Drawn twice on purpose: the second pass must not add another style element.
  drawGhostLabels(layers.overlays, "pv-ghosts", "pv-ghost", ghosts);
  drawGhostLabels(layers.overlays, "pv-ghosts", "pv-ghost", ghosts);
  expect(svg.querySelectorAll("style")).toHaveLength(1);
  // The hit areas exist, but no value is written until the pointer enters one.
  expect(texts(".pv-ghost-label").join("")).toBe("");
  // The event must bubble, as it is sent to the hit area while the listener may sit further up.
  // The first ghost has index 0 and so the text "12".
  const enter = () =>
    svg.querySelector(".pv-ghost-hit")?.dispatchEvent(new PointerEvent("pointerover", { bubbles: true }));
  enter();
  const value = svg.querySelector(".pv-ghost-value") as Element;
  expect(value.textContent).toBe("12");
  // Replaced, it would be entered again at once, and so on.
  const [text] = value.childNodes;
  enter();
  expect(value.firstChild).toBe(text);
  // A dispatched event doesn't set the browser's hover state, so the value is filled in yet stays
  // invisible.
  expect(getComputedStyle(value).opacity).toBe("0");
  expect(value.closest("[data-pv-restore-key]")?.getAttribute("data-pv-restore-key")).toBe("segments:S1:0");
});

test("a pattern is made once per SVG and colour", () => {
  const mark = layers.marks.append("rect").node();
  // Without their signs the first two colours would both read rgb12030, so an id that merely
  // dropped the signs would mix them up. The third repeats the first and must reuse its pattern.
  const fills = ["rgb(1, 20, 30)", "rgb(12, 0, 30)", "rgb(1, 20, 30)"].map((color) =>
    patternFill(mark, "diagonal", color),
  );
  expect(new Set(fills).size).toBe(2);
  expect(svg.querySelectorAll("pattern")).toHaveLength(2);
  // Cutting "url(" and ")" off the paint leaves "#" and the id, which serves as a selector.
  expect(svg.querySelector(fills[0].slice(4, -1))).not.toBeNull();
  expect(patternFill(null, "dots", "#1F4E79")).toBe("#1F4E79");

  const { spec } = chartOf("stackedBar", [[1]], {
    series: { S1: { pattern: "dots" } },
    points: { "S1:1": { pattern: "vertical" } },
  });
  // Point 1 has a pattern of its own, which wins over the dots of its series; point 0 falls back
  // to them.
  expect([fillPatternOf(spec, "S1", 0), fillPatternOf(spec, "S1", 1)]).toEqual(["dots", "vertical"]);
});

test("the category axis runs at the value 0, and a hidden category has neither text nor id", () => {
  // Values on both sides of 0 put the axis line at the 0 instead of the plot's edge.
  const { table, spec } = chartOf("clusteredBar", [[-20, 80, 30]], {
    axes: { x: { ...SHOWN, labels: { hidden: [1] } }, y: SHOWN },
  });
  const { model, scales } = fitChartLayout(table, spec, VIEWPORT);
  drawAxes(layers.grid, layers.axes, model, scales);
  const line = svg.querySelector(".pv-axis-x .domain")?.getBoundingClientRect();
  expect(line?.top).toBeCloseTo(svg.getBoundingClientRect().top + scales.toPixel(0, 0), 0);
  const labels = [...svg.querySelectorAll(".pv-axis-x text")];
  // The hidden category keeps its tick, so the third one is still number 2.
  expect(labels.map((label) => label.getAttribute(GRAPHIC_ID_ATTRIBUTE))).toEqual([
    "axis:x:cat:0",
    null,
    "axis:x:cat:2",
  ]);
  expect(texts(".pv-axis-x text")).toEqual(["A", "", "C"]);

  // Turned, the category axis is drawn under another key, so the old group has to leave and two
  // axes remain.
  const turned = fitChartLayout(table, { ...spec, orientation: "right" }, VIEWPORT);
  drawAxes(layers.grid, layers.axes, turned.model, turned.scales);
  expect(svg.querySelectorAll(".pv-axis")).toHaveLength(2);
  expect(svg.querySelector(".pv-axis-x")).toBeNull();
});

test.each([
  ["few numeric categories are ticks themselves", 6, {}, ["2015", "2016", "2017", "2018", "2019", "2020"]],
  [
    "many years get round ticks, written as years",
    16,
    {},
    ["2016", "2018", "2020", "2022", "2024", "2026", "2028", "2030"],
  ],
  ["a set number of ticks wins", 6, { ticks: { count: 2 } }, ["2016", "2018", "2020"]],
])("%s", (_, count, axis, expected) => {
  const { table, spec } = chartOf("line", [Array.from({ length: count }, (_, i) => i)], {
    axes: { x: { ...SHOWN, ...axis } },
  });
  // Years count up from 2015, so 6 categories end at 2020 and 16 at 2030. The count of 2 in the
  // last case still gives three ticks, as it only guides the choice of round steps.
  const years = table.categories.map((_, i) => String(2015 + i));
  const { model, scales } = fitChartLayout({ ...table, categories: years }, spec, {
    width: 400,
    height: 300,
  });
  drawAxes(layers.grid, layers.axes, model, scales);
  expect(texts(".pv-axis-x text")).toEqual(expected);
});

test("a legend lists its series and can be taken out as a picture of its own", () => {
  const { table, spec } = chartOf("clusteredBar", [[1], [2]]);
  const { model, scales } = fitChartLayout(table, spec, VIEWPORT);
  drawLegends(layers.overlays, model, scales);
  expect(texts(".pv-legend-attached-label")).toEqual(["Series 1", "Series 2"]);
  // The legend must start at or beyond the plot's right edge, compared in page coordinates.
  const box = (svg.querySelector(".pv-legend-group") as Element).getBoundingClientRect();
  expect(box.left).toBeGreaterThanOrEqual(svg.getBoundingClientRect().left + scales.plot.right);

  const picture = legendBlockSvg(model, "legend");
  expect(picture?.svg.getAttribute("viewBox")).toBe(`0 0 ${picture?.width} ${picture?.height}`);
  // The picture carries none of the ids that mark graphics in the chart.
  expect(picture?.svg.querySelector(`[${GRAPHIC_ID_ATTRIBUTE}]`)).toBeNull();
});

test("pointer events reach every handler once, whatever another one does", () => {
  // The hub logs what a handler throws; the spy keeps that out of the output and counts it.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const hub = new ZrEventHub(svg);
  const handler = vi.fn();
  hub.on("click", () => {
    throw new Error("broken");
  });
  hub.on("click", handler);
  // Registered twice, the handler still counts once.
  hub.on("click", handler);
  svg.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  expect(handler).toHaveBeenCalledTimes(1);
  expect(log).toHaveBeenCalledTimes(1);
  hub.dispose();
  // After disposal a new registration is ignored too, so the count stays at 1.
  hub.on("click", handler);
  svg.dispatchEvent(new MouseEvent("click"));
  expect(handler).toHaveBeenCalledTimes(1);
  log.mockRestore();
});
