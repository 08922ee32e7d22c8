/*
 * Renders whole slides with one chart each and reads the labels back as the browser laid them out.
 * `chart` builds a model, `draw` puts its slide into the page, and the helpers below find texts
 * and the boxes behind them. Geometry and computed styles only exist for nodes in the page, so a
 * slide has to be appended before anything is measured.
 */
import { beforeEach, expect, test } from "vitest";
import { growRect, rectsOverlap } from "../../base/rect";
import { newDeck, newSlide } from "../../deck/model/factories";
import { buildChartModel } from "../../kernel/factory/buildChartModel";
import type { Cell, ChartModel, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { renderSlide } from "./slideRenderer";

beforeEach(() => document.body.replaceChildren());

function draw(model: ChartModel): HTMLElement {
  const slide = newSlide({ elements: [{ id: "c", kind: "chart", x: 0, y: 0, w: 420, h: 280, ...model }] });
  return document.body.appendChild(renderSlide(slide, newDeck().theme, { mode: "static" }));
}

function chart(chartType: ChartType, values: Cell[][], changes: Partial<ChartSpec>): ChartModel {
  const { table, spec } = buildChartModel({ chartType, table: chartOf(chartType, values).table });
  return { table, spec: { ...spec, ...changes } };
}

const textsIn = (slide: Element, pattern: RegExp) =>
  [...slide.querySelectorAll("text")].filter(({ textContent }) => pattern.test(textContent ?? ""));
/**
 * The computed fill of an opaque colour starts with "rgb(", that of a translucent one with
 * "rgba(", so only a solid, visible rect beside the text counts as its box.
 */
const boxBehind = (text: Element) =>
  [...(text.parentElement?.querySelectorAll(":scope > rect") ?? [])].find((rect) => {
    const { fill, display, opacity } = getComputedStyle(rect);
    return fill.startsWith("rgb(") && display !== "none" && opacity !== "0";
  });

test.each(["inside", "outside"] as const)(
  "the %s labels of many thin slices don't cover each other",
  (sliceLabels) => {
    // The shares add up to 100, and six of the nine are 3 or less, so their labels compete for the
    // same short arc.
    const shares = [52, 24, 14, 3, 2.5, 2, 1.2, 1, 0.3].map((share) => [share]);
    const slide = draw(chart("donut", shares, { donut: { holePercent: 50, sliceLabels } }));
    const boxes = textsIn(slide, /%$/).map((text) => {
      const { x, y, width, height } = (boxBehind(text) ?? text).getBoundingClientRect();
      return growRect({ x, y, width, height }, boxBehind(text) ? 0 : -2);
    });
    // Without this, a chart that had dropped its labels would pass the overlap check with an empty
    // list.
    expect(boxes.length).toBeGreaterThan(4);
    expect(boxes.filter((box) => boxes.some((other) => other !== box && rectsOverlap(box, other)))).toEqual(
      [],
    );
    expect(textsIn(slide, /^$/)).toEqual([]);
  },
);

test("the label of a thin segment of a lying bar stands on its own colour", () => {
  const slide = draw(chart("stackedBar100", [[60], [2], [38]], { orientation: "left" }));
  expect(
    textsIn(slide, /%$/)
      .filter(boxBehind)
      .map(({ textContent }) => textContent),
  ).toEqual(["2%"]);
});

test("a text that reads like markup is drawn as it is", () => {
  // The title holds the very characters that are rewritten in tags when ids are made unique, so a
  // replacement that also reached texts would change it.
  const slide = draw(chart("line", [[1, 2]], { title: { text: 'a id="x' } }));
  expect(textsIn(slide, /^a id="x$/)).toHaveLength(1);
});
