/*
 * Times the format bar over a mounted scatter chart: its refresh at rest, its refresh with all
 * points selected, and a colour change. The order matters, as the points are selected between the
 * two refreshes and the colour is then applied to that selection.
 */
import { Chart } from "../src/chartEditor/chart";
import { setFocused } from "../src/chartEditor/core/selectedParts";
import { manyPoints } from "./support/largeCharts";
import { medianMs } from "./support/measure";

const RECT = { x: 40, y: 160, width: 880, height: 400 };

/** The bar's own work over a scatter chart of 2,000 points, without the chart's paint. */
export async function run() {
  const chart = Chart.mount({ ...manyPoints(1), mount: document.body, rect: RECT });
  const { core, bar } = chart.editor;
  const refreshAtRest = await medianMs(bar.refresh, 40);
  // Other parts of the chart are registered in the same map, so the prefix picks out the points.
  const points = [...core.selection.parts.keys()].filter((id) => id.startsWith("scatter:"));
  setFocused(core.selection, points);
  const refresh = await medianMs(bar.refresh, 20);
  // Opening the menu and clicking its first swatch are timed together.
  const recolor = await medianMs(() => {
    bar.itemElement("color")?.click();
    document.querySelector<HTMLElement>(".pv-fbar-menu .qd-swatch")?.click();
  }, 5);
  chart.dispose();
  return [
    { name: "a refresh with nothing selected", goalMs: 2, ms: refreshAtRest },
    { name: "a refresh with 2,000 points selected", goalMs: 16, ms: refresh },
    { name: "2,000 points get a colour", goalMs: 50, ms: recolor },
  ];
}
