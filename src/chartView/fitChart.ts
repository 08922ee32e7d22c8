// A chart in a frame is laid out larger or smaller until all that it draws, labels outside the plot included,
// fills the frame. Slides and the chart editor both do it this way, so a chart looks the same in either.

import type { D3ChartAdapter } from "./chartView";

export function fitChart(chart: D3ChartAdapter, w: number, h: number) {
  for (const _ of closerFits(chart, w, h));
}

/** Waits for a custom chart and fits what it has drawn. Aborting `signal` leaves the size as it is by then. */
export async function settleChart(chart: D3ChartAdapter, w: number, h: number, signal?: AbortSignal) {
  await chart.whenSettled();
  const fits = closerFits(chart, w, h);
  while (!signal?.aborted && !fits.next().done) await chart.whenSettled();
}

const MAX_FITS = 4;
const MIN_SIZE = 24;
const MIN_SHARE = 0.6;

/** Ends when the drawing fits, and when another size brought it no nearer: some texts need the room they take. */
export function* closerFits(chart: D3ChartAdapter, w: number, h: number) {
  let lastMissPx = Number.POSITIVE_INFINITY;
  for (let fit = 0; fit < MAX_FITS; fit++) {
    const drawn = chart.getContentBounds();
    const missingWidth = w - drawn.width;
    const missingHeight = h - drawn.height;
    const missPx = Math.max(Math.abs(missingWidth), Math.abs(missingHeight));
    if (missPx <= 1 || missPx >= lastMissPx) return;
    lastMissPx = missPx;
    const { width, height } = chart.getLayoutBounds();
    chart.resize({
      width: Math.max(MIN_SIZE, MIN_SHARE * w, width + missingWidth),
      height: Math.max(MIN_SIZE, MIN_SHARE * h, height + missingHeight),
    });
    yield;
  }
}
