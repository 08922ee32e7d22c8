// Charts drawn out of sight, fitted to the frame that they have on a slide.

import { createPause, nextTask } from "../../base/pause";
import { createSvgElement } from "../../chart/draw/svgElements";
import { DEFAULT_FONT_FAMILY } from "../../chart/textDefaults";
import type { D3ChartAdapter } from "../../chartView/chartView";
import { createChartView } from "../../chartView/createChartView";
import { drawFitted, fittingSteps, settleChart } from "../../chartView/fitChart";
import type { ChartElement } from "../../deck/model/schemas";
import { migrateChartModel } from "../../kernel/migrations/migrateChartModel";
import type { ChartColors } from "./chartColors";

export type FramedChart = Pick<ChartElement, "table" | "spec" | "w" | "h">;

export interface ChartHost {
  readonly chart: D3ChartAdapter;
  /** Whoever opened the host must call it. */
  dispose(): void;
}

/** Draws a chart and fits it. A custom chart is only there after `settleChart`. */
export function openFittedChartHost({ table, spec, w, h }: FramedChart, colors: ChartColors): ChartHost {
  const { model } = migrateChartModel({ table, spec });
  const host = openEmptyHost(w, h, colors);
  try {
    drawFitted(host.chart, model, w, h);
    return host;
  } catch (error) {
    host.dispose();
    throw error;
  }
}

/** Like the above, but resolves after everything that loads later is drawn too. Pauses between slow steps. */
export async function openSettledChartHost(
  { table, spec, w, h }: FramedChart,
  colors: ChartColors,
): Promise<ChartHost> {
  await loadChartFont();
  const pause = createPause();
  const { model } = migrateChartModel({ table, spec });
  const host = openEmptyHost(w, h, colors);
  const { chart } = host;
  try {
    for (const _ of fittingSteps(chart, model, w, h)) await pause();
    if (chart.awaitsDrawing) await settleChart(chart, w, h);
    return host;
  } catch (error) {
    host.dispose();
    throw error;
  }
}

let isChartFontLoaded = false;

/** A page's first SVG text takes as long to lay out as a whole chart to paint: it gets a task of its own. */
async function loadChartFont() {
  if (isChartFontLoaded) return;
  isChartFontLoaded = true;
  const svg = createSvgElement("svg", { style: "position:fixed;left:-100000px;top:0" });
  for (const weight of [400, 700]) {
    const text = createSvgElement("text", { "font-family": DEFAULT_FONT_FAMILY, "font-weight": weight });
    text.textContent = "Total 0%";
    svg.append(text);
  }
  document.body.append(svg);
  svg.getBBox();
  svg.remove();
  await nextTask();
}

function openEmptyHost(w: number, h: number, colors: ChartColors): ChartHost {
  const host = document.createElement("div");
  host.style.cssText = `position:fixed;left:-100000px;top:0;width:${w}px;height:${h}px;pointer-events:none;opacity:0`;
  document.body.append(host);
  const chart = createChartView(host, { width: w, height: h, ...colors });
  const dispose = () => {
    chart.dispose();
    host.remove();
  };
  return { chart, dispose };
}
