/*
 * Times the layout and painting of charts into an SVG, with vega drawing the same bars for
 * comparison. A painter owns one SVG and its layers. The "new" cases make a painter in every round
 * and so start empty, while the "changed" cases keep one and paint two models over each other.
 */
import { createChartLayers } from "../src/chart/draw/layers";
import { createSvgElement } from "../src/chart/draw/svgElements";
import { withoutTransitions } from "../src/chart/draw/transitions";
import { fitChartLayout } from "../src/chart/layout/fitLayout";
import { paintChart } from "../src/chart/paintChart";
import type { ChartModel } from "../src/kernel/model/chartModel";
import { growingBars, manyPoints } from "./support/largeCharts";
import { medianMs } from "./support/measure";
import { vegaBars } from "./support/vegaBars";

const SIZE = { width: 960, height: 540 };
const FRAME_MS = 16;

/** Charts laid out and painted: afresh, and over the chart that was there with other values. */
export async function run() {
  const bars = [1, 1.1].map(growingBars);
  const points = [1, 1.1].map(manyPoints);
  return [
    { name: "10 × 20 stacked bars, new", goalMs: FRAME_MS, ms: await medianMs(() => painter()(bars[0]), 40) },
    { name: "10 × 20 stacked bars, changed", goalMs: FRAME_MS, ms: await medianMs(alternating(bars), 40) },
    { name: "the same bars drawn by vega", ms: await medianMs(() => vegaBars(bars[0], SIZE), 20) },
    { name: "2,000 labelled points, new", ms: await medianMs(() => painter()(points[0]), 5) },
    { name: "2,000 labelled points, changed", ms: await medianMs(alternating(points), 5) },
  ];
}

/** Paints into one SVG, which replaces the one before. */
function painter(): (chart: ChartModel) => void {
  const svg = createSvgElement("svg", { ...SIZE });
  // Empties the body, so an earlier painter's SVG leaves the page as soon as another painter is
  // made.
  document.body.replaceChildren(svg);
  const layers = createChartLayers(svg);
  return ({ table, spec }) =>
    withoutTransitions(() => {
      // The layout is worked out again for each paint and is part of the measured time.
      const { model, scales } = fitChartLayout(table, spec, SIZE);
      paintChart(layers, model, scales);
    });
}

function alternating(charts: readonly ChartModel[]) {
  // Made once, before the timing, so that creating the SVG isn't counted. The very first paint
  // still meets empty layers; from the second on, the other model is there.
  const paint = painter();
  let round = 0;
  return () => paint(charts[round++ % charts.length]);
}
