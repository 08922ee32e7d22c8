import { expect, test, vi } from "vitest";
import { chartOf } from "../testing/chartOf";
import { click, mountEditor } from "../testing/mountEditor";
import { markDraftText } from "./markDraft";

test.each([
  ["Year: 2021; Sales: 120; Cost: 80", "About Year 2021 (Sales 120, Cost 80): "],
  ["Region: North; Segment: Retail", "About North / Retail: "],
  ["Sales: 1,200", "About 1,200: "],
  [": North; Sales:120; Cost: ", undefined],
])("the mark %j starts the question %j", (label, draft) => {
  expect(markDraftText(label)).toBe(draft);
});

test("a click on a custom chart's mark hands the host a draft; one beside it doesn't", async () => {
  globalThis.__plovintaVegaChunkUrl = "/src/chart/custom/vegaChunk.ts";
  const encoding = { x: { field: "category", type: "nominal" }, y: { field: "value", type: "quantitative" } };
  const onAskAi = vi.fn();
  const { chart } = mountEditor(
    chartOf("custom", [[120, 80]], {
      custom: { grammar: "vega-lite", spec: { data: { name: "table" }, mark: "bar", encoding } },
    }),
    { onAskAi },
  );
  const { svg } = chart.chart.view;
  await vi.waitUntil(() => svg.querySelector(".pv-custom text"));
  click(svg.querySelector(".pv-custom text")!);
  click(svg.querySelector('[aria-roledescription="bar"]')!);
  expect(onAskAi.mock.calls).toEqual([[{ draft: "About A (value 120): " }]]);
});
