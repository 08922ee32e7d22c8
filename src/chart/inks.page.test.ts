/*
 * Draws charts in a page and measures whether their texts and lines stand out from the ground,
 * then checks the colour rules on their own. `lostParts` renders a chart with `createChartView`
 * and returns a description of each failure, so an empty list means success and a failed test
 * shows the colours concerned. Other tests call `inkedSpec`, `readableInk` and `inkOn` directly,
 * without drawing.
 */
import { expect, test } from "vitest";
import { contrastRatio, mixColor, parseColor, withAlpha } from "../base/color";
import { createChartView } from "../chartView/createChartView";
import type { ChartSpec } from "../kernel/model/chartModel";
import { EDITABLE_CHARTS } from "../testing/editableCharts";
import { withoutTransitions } from "./draw/transitions";
import { BRIDGE_TOTAL, GRID_COLOR, inkOn, LINE_INK, readableInk } from "./inks";
import { restyleChartText } from "./layout/chartText";
import { inkedSpec } from "./layout/inkedSpec";

const DARK = "#101828";
const SIZE = { width: 640, height: 400 };

/** The texts that can't be read on what is drawn under them, and the lines that can't be seen. */
function lostParts(spec: ChartSpec, name: string, ground: string): string[] {
  // Removes the chart of the previous call. `elementsFromPoint` passes over elements without
  // pointer events, so the style turns them on throughout the drawing.
  document.body.innerHTML = "<style>svg * { pointer-events: all !important }</style>";
  const view = createChartView(document.body, { ...SIZE, ground });
  withoutTransitions(() => view.renderFromModel(EDITABLE_CHARTS[name]().table, spec));
  const lines = [...view.view.svg.querySelectorAll("line, path, polyline")].filter((line) => {
    const stroke = parseColor(line.getAttribute("stroke") ?? "none");
    // A shape with a fill may be seen by that, so its stroke is judged only where there is nothing
    // else to see.
    const isOnlyStroke = line.tagName === "line" || line.getAttribute("fill") === "none";
    return (
      stroke?.alpha &&
      isOnlyStroke &&
      !line.closest("[display=none], .pv-editor-only") &&
      contrastRatio(line.getAttribute("stroke") ?? "", ground) < 1.1
    );
  });
  const texts = [...view.view.svg.querySelectorAll("text")].flatMap((text) => {
    const { left, top, width, height } = text.getBoundingClientRect();
    if (width === 0 || text.closest(".pv-editor-only, [display=none]")) return [];
    // The list runs from the topmost element down, so it is folded from its end: starting with the
    // ground, each fill is mixed over what lies below it. Text elements aren't geometry elements
    // and drop out.
    const under = document
      .elementsFromPoint(left + width / 2, top + height / 2)
      .filter((part) => part instanceof SVGGeometryElement && !part.closest(".pv-editor-only"))
      .map((part) => part.getAttribute("fill") ?? "none")
      .reduceRight((below, fill) => {
        const alpha = parseColor(fill)?.alpha ?? 0;
        return alpha > 0 ? mixColor(below, withAlpha(fill, 1), alpha) : below;
      }, ground);
    const ink = text.getAttribute("fill") ?? "";
    const seen = mixColor(under, withAlpha(ink, 1), parseColor(ink)?.alpha ?? 1);
    return contrastRatio(seen, under) < 2.5 ? [`${text.textContent}: ${ink} on ${under}`] : [];
  });
  return [...texts, ...lines.map((line) => line.outerHTML)];
}

const NAMES = Object.keys(EDITABLE_CHARTS);

test.each(NAMES)("all texts of a chart can be read on any ground: %s", (name) => {
  const { spec } = EDITABLE_CHARTS[name]();
  const stored = (color: string) =>
    restyleChartText({ ...spec, title: spec.title && { ...spec.title, color } }, (style) => ({
      ...style,
      color,
    }));
  for (const ground of ["#ffffff", "#fdf3dc", DARK, "#1d4ed8"]) {
    expect(lostParts(spec, name, ground), ground).toEqual([]);
  }
  // Charts that come from slides of the other kind.
  expect(lostParts(stored("#0f172a"), name, DARK)).toEqual([]);
  // This near-white has a contrast of about 1.05 on white, below the 1.3 that `readableInk` asks
  // of a stored text colour.
  expect(lostParts(stored("#f8fafc"), name, "#ffffff")).toEqual([]);
});

test("a new border can be seen on a dark ground; one that its user made black stays black", () => {
  const { spec } = EDITABLE_CHARTS[NAMES[0]]();
  const series = {
    A: { outline: { width: 1, color: LINE_INK } },
    B: { outline: { color: "rgba(0,0,0,1)" } },
  };
  // For `LINE_INK`, `inkOn` adds 17 + 24 + 39 = 80 and mixes in 1 - 80 / 765, about 0.9, of white.
  const drawn = inkedSpec({ ...spec, series }, DARK).series;
  expect(contrastRatio(drawn?.A.outline?.color ?? "", DARK)).toBeGreaterThan(10);
  expect(drawn?.B).toEqual(series.B);
});

test("the totals of a bridge that nobody coloured stand out from any ground", () => {
  const { spec } = EDITABLE_CHARTS[NAMES[0]]();
  const points = { "A:0": { fill: BRIDGE_TOTAL }, "A:1": { fill: "#1e293b" } };
  const drawnOn = (ground: string) => inkedSpec({ ...spec, points }, ground).points;
  // White is no dark ground, so `inkOn` returns the designed colour unchanged.
  expect(drawnOn("#ffffff")).toEqual(points);
  for (const ground of [DARK, "#000000", "#1d4ed8"]) {
    const drawn = drawnOn(ground);
    expect(contrastRatio(String(drawn?.["A:0"].fill), ground)).toBeGreaterThan(3);
    expect(drawn?.["A:1"]).toEqual(points["A:1"]);
  }
});

// Each shade is the opposite of its ground, so an ink chosen for the ground alone would be lost on
// the rows.
test("texts of a plan can be read on shaded rows", () => {
  for (const [shade, ground] of [
    ["#f1f5f9", DARK],
    ["#0f172a", "#ffffff"],
  ]) {
    const { table, spec } = EDITABLE_CHARTS.gantt();
    const rows = Object.fromEntries(table.series.map(({ id }) => [id, { shade }]));
    const lost = lostParts({ ...spec, gantt: { ...spec.gantt, rows } }, "gantt", ground);
    // `lostParts` returns lines as markup that begins with "<"; they are left out, as only texts
    // are judged here.
    expect(lost.filter((part) => !part.startsWith("<"))).toEqual([]);
  }
});

test("a colour that the user has set stays where it can be seen", () => {
  for (const color of ["#f59e0b", "#94a3b8", "#bfbfbf"]) {
    // The closest case is "#bfbfbf" on white: its contrast of about 1.8 is still above the limit
    // of 1.3.
    for (const ground of [DARK, "#ffffff"]) expect(readableInk("text", ground, color, "#000")).toBe(color);
  }
  // The contrast is about 1.7: enough for a line, which needs 1.15 on a dark ground, but not for a
  // text, which needs 2.
  expect(readableInk("line", DARK, "#334155", "#000")).toBe("#334155");
  expect(readableInk("text", DARK, "rgba(0,0,0,1)", "#000")).toBe("#FFFFFF");
});

test("a line that got its colour with its width can be seen on any dark ground", () => {
  for (const ground of ["#000000", "#1f2937", "#1d4ed8"]) {
    expect(contrastRatio(readableInk("line", ground, LINE_INK, "#000"), ground)).toBeGreaterThan(4);
    // A stored colour equal to the designed one counts as a default, so it is converted without a
    // look at its contrast.
    expect(readableInk("line", ground, GRID_COLOR, GRID_COLOR)).toBe(inkOn(ground, GRID_COLOR));
  }
});

test("lines keep their weight: grids stay faint on a dark ground, axes strong", () => {
  // The darker the design, the more white is mixed in: "#e5e7eb" gets 1 - 695 / 765, about 0.09,
  // and "#333" gets 1 - 153 / 765 = 0.8.
  const contrast = (designed: string) => contrastRatio(inkOn(DARK, designed), DARK);
  expect(contrast("#e5e7eb")).toBeLessThan(1.5);
  expect(contrast("#333")).toBeGreaterThan(7);
});
