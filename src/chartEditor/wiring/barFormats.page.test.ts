// What a number format chosen in the bar makes of each selected number.
import { expect, test } from "vitest";
import type { ChartModel, ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { mountBar } from "../../testing/mountBar";

const ends = { from: { categoryIndex: 0, seriesId: "S1" }, to: { categoryIndex: 1, seriesId: "S1" } };

function bars(spec: Partial<ChartSpec> = {}): ChartModel {
  return chartOf("clusteredBar", [[8, 5]], { labels: { segments: { visible: true } }, ...spec });
}

function select(model: ChartModel, ...ids: string[]) {
  const bar = mountBar(model);
  bar.select(...ids);
  return { ...bar, texts: (...shown: string[]) => shown.map((id) => bar.part(id).textContent) };
}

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
  model.table = {
    categories: ["2024", "2025", "2026"],
    series: ["S1", "S2"].map((id) => ({ id, name: id })),
    values: [[100, 120, 140], margins],
    formats: [[null, null, null], margins.map(() => PERCENT)],
  };
  return model;
}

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
  bar.pick("format", "Selected");
});
