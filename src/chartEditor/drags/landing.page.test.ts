// The preview of a drag equals the result of its drop: every kind of text, dragged into each of its slots.

import { describe, expect, test } from "vitest";
import { deltaBetween, distanceBetween } from "../../base/rect";
import type { ChartModel, ChartOrientation } from "../../kernel/model/chartModel";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { centreOf, mountEditor, press } from "../../testing/mountEditor";

/** Sizes are whole pixels, and the room around the plot is searched for. */
const TOLERANCE_PX = 2;

function chartNamed(name: string, orientation?: ChartOrientation): ChartModel {
  const model = EDITABLE_CHARTS[name]();
  if (orientation) model.spec.orientation = orientation;
  return model;
}

/**
 * An id that ends in a colon is a prefix and stands for the first graphic that begins with it. The
 * others name one graphic exactly.
 */
const TURNED: [chart: string, id: string][] = [
  ["stackedBar", "label:segments:B:3"],
  ["stackedBar", "label:totals:0"],
  ["stackedBar", "axisTitle:y"],
  ["clusteredBar", "label:segments:A:1"],
  ["waterfall", "label:segments:"],
  ["line", "label:points:B:1"],
  ["annotations", "refLine:3:label"],
  ["annotations", "annotation:0:cagr:text"],
  ["annotations", "annotation:1:delta:text"],
];

const CASES: [chart: string, id: string, orientation?: ChartOrientation][] = [
  ...(["bottom", "top", "left", "right"] as const).flatMap((orientation) =>
    TURNED.map(([chart, id]): [string, string, ChartOrientation] => [chart, id, orientation]),
  ),
  ["stackedBar", "title"],
  ["stackedBar", "footnote"],
  ["stackedBar100", "label:segments:"],
  ["annotations", "annotation:2:level:text"],
  ["mekko", "label:segments:"],
  ["mekko", "label:totals:"],
  ["scatter", "label:points:"],
  ["scatter", "annotation:0:label"],
  ["bubble", "label:points:"],
  ["donut", "label:segments:"],
  ["donut", "label:categories:"],
  ["gantt", "label:points:"],
  ["gantt", "gantt-shadeLabel:"],
];

// The second group takes every fourth case to save time. As there are nine turned cases per
// orientation, a step of four still meets each of the nine once, at indices 0 to 32, though in one
// orientation only.
describe.each([
  ["as it opens", CASES, {}],
  [
    "enlarged and turned",
    CASES.filter((_, index) => index % 4 === 0),
    { rect: { x: 100, y: 60, width: 720, height: 450 }, rotation: 30 },
  ],
])("a chart %s", (_, cases, options) => {
  test.each(cases)("%s: %s lands where it was shown (%s)", async (chartName, prefix, orientation) => {
    const { chart, core, part } = mountEditor(chartNamed(chartName, orientation), options);
    const id =
      chart.chart.allGraphicIds().find((each) => prefix.endsWith(":") && each.startsWith(prefix)) ?? prefix;
    // These marks exist only during a drag: the list is expected to be empty again after a cancel.
    const slotCentres = () => [...chart.chart.view.svg.querySelectorAll(".pv-anchor-shadow")].map(centreOf);
    const start = centreOf(part(id));
    const untouched = core.document.drawn;

    const look = press(part(id));
    // A small first movement is enough to start the drag and make its slots appear.
    await look.moveBy(4, 0);
    const slots = slotCentres();
    look.cancel();
    // With a single slot the loop below would prove little, as the label might never leave its
    // place.
    expect(slots.length).toBeGreaterThan(1);
    expect([centreOf(part(id)), slotCentres(), core.document.drawn]).toEqual([start, [], untouched]);

    const landed = new Set<string>();
    for (const [index, slot] of slots.entries()) {
      const pointer = press(part(id));
      await pointer.moveBy(4, 0);
      const { x, y } = deltaBetween(start, slot);
      await pointer.moveBy(x, y);
      // Must be measured before the release, while the label is still drawn by the preview.
      const shown = centreOf(part(id));
      pointer.release();
      landed.add(JSON.stringify(core.document.drawn.spec));
      // A soft expectation lets the loop go on after a miss, so that one run reports every slot
      // that is off.
      expect.soft(distanceBetween(shown, centreOf(part(id))), `slot ${index}`).toBeLessThan(TOLERANCE_PX);
      // Each slot has to start from the same chart. The layout is flushed so that the next press
      // finds the label back at its starting place.
      core.history.undo();
      chart.flushPendingLayout();
      expect(core.document.drawn).toEqual(untouched);
    }
    // Every slot must lead to a spec of its own. The slot the label already holds counts too, with
    // the unchanged spec.
    expect(landed.size).toBe(slots.length);
  });
});
