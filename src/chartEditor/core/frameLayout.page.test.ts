import { expect, test } from "vitest";
import type { Rect } from "../../base/rect";
import type { ChartModel } from "../../kernel/model/chartModel";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { mountEditor } from "../../testing/mountEditor";

const FRAMES: readonly Rect[] = [
  { x: 40, y: 100, width: 858, height: 324 },
  { x: 61.3, y: 92.7, width: 417.4, height: 289.9 },
];

/** Opens the chart in its frame as the Studio does at this zoom, edits it, and returns what a slide would keep. */
function applied(model: ChartModel, frame: Rect, zoom: number, edit: (model: ChartModel) => unknown) {
  const { x, y, width, height } = frame;
  const { chart, core } = mountEditor(model, {
    rect: { x: x * zoom, y: y * zoom, width: width * zoom, height: height * zoom },
    designReferenceSize: { width, height },
    hostView: { x: 0, y: 0, zoom },
  });
  core.document.edit(edit);
  chart.flushPendingLayout();
  const rect = chart.getRect();
  const result = { model: chart.getModel(), frame: rect };
  chart.dispose();
  result.frame = { x: rect.x / zoom, y: rect.y / zoom, width: rect.width / zoom, height: rect.height / zoom };
  return result;
}

test.each(Object.entries(EDITABLE_CHARTS))(
  "a %s that is opened and applied again and again stays in its frame",
  (_, make) => {
    for (const first of FRAMES) {
      let state = { model: make(), frame: first };
      for (let round = 0; round < 6; round++) {
        const zoom = [1, 0.83, 1.27][round % 3];
        state = applied(state.model, state.frame, zoom, ({ spec }) => {
          spec.recentColors = [`#12345${round}`];
        });
      }
      for (const side of ["x", "y", "width", "height"] as const) {
        expect(state.frame[side], `${side} of ${JSON.stringify(first)}`).toBeCloseTo(first[side], 2);
      }
    }
  },
);
