// Charts drawn out of sight, fitted to the frame that they have on a slide.

import type { D3ChartAdapter } from "../../chartView/chartView";
import { createChartView, renderChartInView } from "../../chartView/createChartView";
import { fitChart, settleChart } from "../../chartView/fitChart";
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
export function openFittedChartHost({ table, spec, w, h }: FramedChart, palette: Palette): ChartHost {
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
  const host = openFittedChartHost(element, palette);
  try {
    await settleChart(host.chart, element.w, element.h);
    return host;
  } catch (error) {
    host.dispose();
    throw error;
  }
}
