/*
 * Measures the popup editor for chart labels on a model of 200 labels, without rendering the
 * chart. A small document object holds the model, and modelAccess connects it and the selected
 * paths to the popup. The steps share one popup and build on each other: open on changing labels,
 * rerender with one selected, rerender with all, then click Bold while all are selected.
 */
import { plainCopy } from "../src/base/plainCopy";
import { modelAccess } from "../src/chartEditor/properties/modelAccess";
import { CompactEditorPopup } from "../src/chartToolbar/properties/compactEditorPopup";
import type { ModelPath } from "../src/chartView/chartViewState";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../src/kernel/model/palette";
import { chartOf } from "../src/testing/chartOf";
import { medianMs } from "./support/measure";

/** The panel of the labels of 10 × 20 stacked bars, without the drawing of the chart. */
export async function run() {
  const values = Array.from({ length: 10 }, (_, row) => Array.from({ length: 20 }, (_, i) => row + i));
  const chart = {
    drawn: chartOf("stackedBar", values, { labels: { segments: { visible: true } } }),
    edit(change: (draft: ChartModel) => void) {
      // The change goes to a copy, so each edit leaves a new model object and the previous one
      // untouched.
      chart.drawn = plainCopy(chart.drawn);
      change(chart.drawn);
    },
  };
  // One path per bar segment: row 1, index 0 gives spec, points, S2:0, label.
  const labels = values.flatMap((cells, row) =>
    cells.map((_, i) => ["spec", "points", `S${row + 1}:${i}`, "label"]),
  );
  let editPaths: ModelPath[] = labels.slice(0, 1);
  const popup = new CompactEditorPopup(
    modelAccess({ document: chart, editPaths: () => editPaths, palette: () => DEFAULT_PALETTE }),
  );
  const dock = () => ({ chart: new DOMRect(20, 20, 400, 300) });
  let next = 0;
  // Each call takes another label. With five warm-up calls and 100 timed ones, 105 of the 200
  // paths are used.
  const swap = await medianMs(() => popup.open(labels[next++], { dock }));
  popup.open(labels[0], { dock });
  const one = await medianMs(() => popup.rerender());
  // The getter handed to modelAccess returns this variable, so the open popup's selection grows
  // without opening it again.
  editPaths = labels;
  const all = await medianMs(() => popup.rerender());
  const bold = document.querySelector<HTMLElement>(".qd-editor [aria-label=Bold]");
  const write = await medianMs(() => bold?.click());
  popup.dispose();
  return [
    { name: "show the panel of another label", goalMs: 33, ms: swap },
    { name: "follow a render, one label selected", goalMs: 2, ms: one },
    { name: "follow a render, 200 labels selected", goalMs: 4, ms: all },
    { name: "make 200 labels bold", goalMs: 16, ms: write },
  ];
}
