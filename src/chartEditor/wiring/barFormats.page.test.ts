// What a number format chosen in the bar makes of each selected number.
import { expect, test } from "vitest";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { mountBar } from "../../testing/mountBar";

/**
 * From 8 to 5 in the figures of `bars`: a difference of -3, or -37.5% of 8.
 */
const ends = { from: { categoryIndex: 0, seriesId: "S1" }, to: { categoryIndex: 1, seriesId: "S1" } };

/**
 * `spec` is spread last, so a `labels` given there replaces the default as a whole and must name
 * the segments again if they are to show.
 */
function bars(spec: Partial<ChartSpec> = {}): ChartModel {
  return chartOf("clusteredBar", [[8, 5]], { labels: { segments: { visible: true } }, ...spec });
}

function select(model: ChartModel, ...ids: string[]) {
  const bar = mountBar(model);
  bar.select(...ids);
  return { ...bar, texts: (...shown: string[]) => shown.map((id) => bar.part(id).textContent) };
}

// The decimal added in one mode must not carry over to the other. After both presses the rate is
// back at -38%, which is -37.5% without decimals.
test.each(["delta", "level"] as const)(
  "a %s that shows the other number prints it in its own format",
  (type) => {
    const bar = select(bars({ annotations: [{ type, ...ends }] }), `annotation:0:${type}`);
    const label = () => bar.texts(`annotation:0:${type}`)[0];
    bar.press("decimals-more");
    bar.pick("show-as", "Absolute");
    expect(label()).toContain("-3");
    bar.press("decimals-more");
    bar.pick("show-as", "Percent");
    expect(label()).toContain("-38%");
  },
);

/**
 * A magnitude of -2 multiplies by 100, so a stored 0.12 is shown as 12%.
 */
const PERCENT = { magnitude: -2, suffix: "%" };

/** Revenue as bars and a margin in percent as a line, as they were pasted. */
function revenueAndMargin(): ChartModel {
  const margins = [0.1, 0.12, 0.15];
  const model = bars({
    formats: { value: "sheet" },
    labels: { segments: { visible: true }, points: { visible: true } },
    series: { S2: { shape: "line", axis: "y2" } },
    axes: { y: { line: { visible: true }, labels: { visible: true, format: "sheet" } } },
  });
  // Replaces the table that `bars` made, which has one series and two categories. Here the format
  // belongs to the cells: none for the revenue, percent for the margins.
  model.table = {
    categories: ["2024", "2025", "2026"],
    series: ["S1", "S2"].map((id) => ({ id, name: id })),
    values: [[100, 120, 140], margins],
    formats: [[null, null, null], margins.map(() => PERCENT)],
  };
  return model;
}

// The expected texts are those of two labels of S1 and one of the line S2. Each wider scope
// reaches further: first 100.0 alone, then 120.0 too, and with all labels also 10.0%, which keeps
// its percent.
test.each([
  ["Selected", "100.0", "120", "10%"],
  ["Series", "100.0", "120.0", "10%"],
  ["All labels", "100.0", "120.0", "10.0%"],
  ["Whole chart", "100.0", "120.0", "10.0%"],
])("with a format applied to: %s, each number keeps its unit", (scope, ...expected) => {
  const bar = select(revenueAndMargin(), "label:segments:S1:0");
  const texts = () => bar.texts("label:segments:S1:0", "label:segments:S1:1", "label:points:S2:0");
  bar.pick("format", scope);
  bar.press("decimals-more");
  expect(texts()).toEqual(expected);
  bar.press("undo");
  expect(texts()).toEqual(["100", "120", "10%"]);
  // Sets the scope back to the narrowest, so that the later tests here don't depend on what was
  // picked in this one.
  bar.pick("format", "Selected");
});

test("each axis counts in the unit of its own figures, also with another decimal", () => {
  const model = revenueAndMargin();
  // Without axis settings, the press on `yaxis` below has to bring up both value axes by itself.
  delete model.spec.axes;
  const bar = select(model);
  const ticks = (side: string) =>
    [...bar.core.stage.chart.view.svg.querySelectorAll(`.pv-axis-y-${side} text`)].map(
      ({ textContent }) => textContent,
    );
  bar.press("yaxis");
  expect([ticks("left"), ticks("right")]).toEqual([
    expect.arrayContaining(["100"]),
    expect.arrayContaining(["10%"]),
  ]);
  bar.select("axis:y", "axis:y2");
  bar.press("decimals-more");
  expect([ticks("left"), ticks("right")]).toEqual([
    expect.arrayContaining(["100.0"]),
    expect.arrayContaining(["10.0%"]),
  ]);
});

test("the panel of both axes changes both, each in its own unit", () => {
  const model = revenueAndMargin();
  const labels = { visible: true, style: { fontSize: 17 } };
  // Only the left axis has settings. The right one must still end up with the same font size and
  // visibility, plus a decimal on its own percent format.
  model.spec.axes = { y: { labels } };
  const bar = select(model, "axis:y", "axis:y2");
  bar.press("more");
  // A popup of an earlier test may still be in the page, so the last match is taken, which is the
  // newest.
  [...document.querySelectorAll<HTMLElement>('.qd-popup [aria-label="More decimals"]')].at(-1)?.click();
  bar.core.flush();
  expect(bar.spec().axes).toEqual({
    y: { labels: { ...labels, format: { decimals: 1 } } },
    y2: { labels: { ...labels, format: { ...PERCENT, decimals: 1 } } },
  });
});

test("a rate and a difference gain a decimal each, and only the difference is scaled", () => {
  const annotations = [
    { type: "delta", ...ends },
    { type: "delta", mode: "abs", ...ends },
  ] as const;
  const ids = ["annotation:0:delta", "annotation:1:delta"];
  // Copied because the array is shared and declared constant, while the model needs one that can
  // be changed.
  const bar = select(bars({ annotations: structuredClone([...annotations]) }), ...ids);
  bar.press("decimals-more");
  expect(bar.texts(...ids)).toEqual(["-37.5%", "-3.0"]);
  expect(bar.item("scale").disabled).toBe(true);
  // With the rate selected first, the scale was disabled. With the difference first it can be
  // used, and ×10 turns -3.0 into -30.0 while the rate stays at -37.5%.
  bar.select(...ids.toReversed());
  bar.pick("scale", "×10");
  expect(bar.texts(...ids)).toEqual(["-37.5%", "-30.0"]);
});

// The line's 33.3 is already a percentage. The preset may round it to 33% but must not multiply it
// by 100 again.
test("a line among percentages stays one with a preset for percent", () => {
  const model = chartOf("stackedBar100", [[1], [3]], { annotations: [{ type: "refLine", y: 33.3 }] });
  const bar = select(model, "refLine:0:line");
  bar.pick("format", "12%");
  expect(bar.texts("refLine:0:label")).toEqual(["33%"]);
});

// The share is 4 of 4 + 12, so 25%. Another decimal goes to the value and leaves the share as it
// is.
test.each(["stackedBar100", "mekko", "donut"] as const)(
  "a label of a %s says the value beside its share",
  (type) => {
    const model = chartOf(type, [[4], [12]], { labels: { segments: { visible: true } } });
    const bar = select(model, "label:segments:S1:0");
    bar.pick("content", "Value (%)");
    expect(bar.texts("label:segments:S1:0")).toEqual(["4 (25%)"]);
    bar.press("decimals-more");
    expect(bar.texts("label:segments:S1:0")).toEqual(["4.0 (25%)"]);
  },
);

test("the panel of several parts changes each in its own unit, and offers no scale for a rate", () => {
  const annotations = [
    { type: "delta", ...ends },
    { type: "delta", mode: "abs", ...ends },
  ] as const;
  const ids = ["annotation:0:delta", "annotation:1:delta"];
  const bar = select(bars({ annotations: structuredClone([...annotations]) }), ...ids);
  bar.press("more");
  const control = (name: string) =>
    [...document.querySelectorAll<HTMLButtonElement>(`.qd-popup [aria-label="${name}"]`)].at(-1)!;
  expect(control("Scale").disabled).toBe(true);
  control("More decimals").click();
  bar.core.flush();
  expect(bar.texts(...ids)).toEqual(["-37.5%", "-3.0"]);
  // One undo takes the decimal from both labels, so the panel wrote them as a single step.
  bar.press("undo");
  expect(bar.texts(...ids)).toEqual(["-38%", "-3"]);
});
