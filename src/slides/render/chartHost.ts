// Charts drawn out of sight, fitted to the frame that they have on a slide.

import type { D3ChartAdapter } from "../../chartView/chartView";
import { createChartView, renderChartInView } from "../../chartView/createChartView";
import type { ChartElement } from "../../deck/model/schemas";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import type { Palette } from "../../kernel/model/palette";

export type FramedChart = Pick<ChartElement, "table" | "spec" | "w" | "h">;

export interface ChartHost {
  readonly chart: D3ChartAdapter;
  /** To be called by whoever opened the host. */
  dispose(): void;
}

/** Draws a chart and fits it. A custom chart is only there after `settleChart`. */
export function openChartHost({ table, spec, w, h }: FramedChart, palette: Palette): ChartHost {
  const { model } = migrateChartModel({ table, spec });
  const host = document.createElement("div");
  host.style.cssText = `position:fixed;left:-100000px;top:0;width:${w}px;height:${h}px;pointer-events:none;opacity:0`;
  document.body.append(host);
  const chart = createChartView(host, { width: w, height: h, palette });
  const dispose = () => {
    chart.dispose();
    host.remove();
  };
  try {
    renderChartInView(chart, model.table, model.spec);
    fitChart(chart, w, h);
    return { chart, dispose };
  } catch (error) {
    dispose();
    throw error;
  }
}

/** The same with all that arrives later, for whoever needs the chart complete. */
export async function openSettledChartHost(element: FramedChart, palette: Palette): Promise<ChartHost> {
  const host = openChartHost(element, palette);
  try {
    await settleChart(host.chart, element.w, element.h);
    return host;
  } catch (error) {
    host.dispose();
    throw error;
  }
}

/** Waits for a custom chart and fits what it has drawn. */
export async function settleChart(chart: D3ChartAdapter, w: number, h: number) {
  await chart.whenSettled();
  for (const _ of closerFits(chart, w, h)) await chart.whenSettled();
}

/** Lays a chart out larger or smaller until all it draws, labels outside the plot included, fills the frame. */
export function fitChart(chart: D3ChartAdapter, w: number, h: number) {
  for (const _ of closerFits(chart, w, h));
}

const MAX_FITS = 4;
const MIN_SIZE = 24;
const MIN_SHARE = 0.6;

/** Ends when the drawing fits, and when another size brought it no nearer: some texts need the room they take. */
function* closerFits(chart: D3ChartAdapter, w: number, h: number) {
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
