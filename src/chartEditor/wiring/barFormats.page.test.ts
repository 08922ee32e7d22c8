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
