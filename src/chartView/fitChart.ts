// A chart in a frame is laid out larger or smaller until all that it draws, labels outside the plot included,
// fills the frame. Slides and the chart editor both do it this way, so a chart looks the same in either.

import { type Rect, sameRect } from "../base/rect";
import type { ChartModel } from "../kernel/model/chartModel";
import { type D3ChartAdapter, inDrawnOrder, type LayoutStart } from "./chartView";
import type { ChartViewCallbacks } from "./chartViewState";

/** Draws a chart that fills a frame of this size. A custom chart is only there after `settleChart`. */
export function drawFitted(
  chart: D3ChartAdapter,
  model: ChartModel,
  w: number,
  h: number,
  callbacks?: ChartViewCallbacks,
) {
  for (const _ of fittingSteps(chart, model, w, h, callbacks));
}

/** The same in several steps, between which the caller may pause. */
export function* fittingSteps(
  chart: D3ChartAdapter,
  model: ChartModel,
  w: number,
  h: number,
  callbacks?: ChartViewCallbacks,
) {
  const drawn = inDrawnOrder(model);
  function* paint({ size, wrapWidth }: LayoutStart) {
    chart.startWrapping(wrapWidth);
    // The paint finds this layout ready.
    chart.layOut(drawn, size);
    yield;
    chart.renderFromModel(drawn.table, drawn.spec, callbacks, size);
    // In a pause a custom chart could arrive, and would be fitted once more than without one.
    if (!chart.awaitsDrawing) yield;
  }
  const key = fitKey(drawn, w, h);
  const known = fits.get(key);
  if (known) {
    yield* paint(known.start);
    // Texts have another width after their font has loaded.
    if (sameRect(chart.getContentBounds(), known.bounds)) return;
  }
  yield* paint({ size: { width: w, height: h }, wrapWidth: undefined });
  for (const _ of closerFits(chart, w, h)) if (!chart.awaitsDrawing) yield;
  if (!chart.awaitsDrawing) rememberFit(key, { start: chart.layoutStart, bounds: chart.getContentBounds() });
}

/** Fits a chart that is drawn at this size already. */
function fitChart(chart: D3ChartAdapter, w: number, h: number) {
  for (const _ of closerFits(chart, w, h));
}

/**
 * Fits a chart to another frame. Starting from the last one it mostly takes a single paint, as little changes around the
 * plot; otherwise it starts as a new drawing does, and ends like it. A plot of fixed size doesn't follow the frame.
 */
export function refitChart(chart: D3ChartAdapter, w: number, h: number) {
  const before = chart.getContentBounds();
  fitChart(chart, w, h);
  const { width, height } = chart.getContentBounds();
  const isFixed = width === before.width && height === before.height;
  if (isFixed || missPx(w - width, h - height) <= FITTING_PX) return;
  chart.resize({ width: w, height: h });
  fitChart(chart, w, h);
}

/** Waits for a custom chart and fits what it has drawn. Aborting `signal` leaves the size as it is by then. */
export async function settleChart(chart: D3ChartAdapter, w: number, h: number, signal?: AbortSignal) {
  await chart.whenSettled();
  const fits = closerFits(chart, w, h);
  while (!signal?.aborted && !fits.next().done) await chart.whenSettled();
}

const MAX_FITS = 4;
/** A drawing that misses its frame by no more fits it. */
const FITTING_PX = 1;
const MIN_SIZE = 24;
const MIN_SHARE = 0.6;

/** Ends when the drawing fits, and when another size brought it no nearer: some texts need the room they take. */
function* closerFits(chart: D3ChartAdapter, w: number, h: number) {
  let lastMiss = Number.POSITIVE_INFINITY;
  for (let fit = 0; fit < MAX_FITS; fit++) {
    const drawn = chart.getContentBounds();
    const missingWidth = w - drawn.width;
    const missingHeight = h - drawn.height;
    const miss = missPx(missingWidth, missingHeight);
    if (miss <= FITTING_PX || miss >= lastMiss) return;
    lastMiss = miss;
    const { width, height } = chart.getLayoutBounds();
    chart.resize({
      width: Math.max(MIN_SIZE, MIN_SHARE * w, width + missingWidth),
      height: Math.max(MIN_SIZE, MIN_SHARE * h, height + missingHeight),
    });
    yield;
  }
}

const missPx = (width: number, height: number) => Math.max(Math.abs(width), Math.abs(height));

interface Fit {
  start: LayoutStart;
  bounds: Rect;
}

const KEPT_FITS = 200;

/** How charts were fitted before, the oldest first. A chart that a slide shows opens for editing with one paint. */
const fits = new Map<string, Fit>();

/** The stored size is that of the last edit, and isn't drawn. */
const fitKey = ({ table, spec: { size: _, ...spec } }: ChartModel, w: number, h: number) =>
  JSON.stringify([w, h, table, spec]);

function rememberFit(key: string, fit: Fit) {
  fits.delete(key);
  fits.set(key, fit);
  const [oldest] = fits.keys();
  if (fits.size > KEPT_FITS) fits.delete(oldest);
}
