import type { Viewport } from "../../chart/layout/renderModel";
import { type ChartSpec, isHorizontalSpec, type Table } from "../../kernel/model/chartModel";
import { DEFAULT_PALETTE } from "../../kernel/model/palette";
import { openFittedChartHost } from "./chartHost";

/**
 * How far the middle of each category lies from the chart's left edge; nothing for horizontal and custom charts.
 * The chart is drawn for this: fitting it to its frame moves the categories.
 */
export function chartCategoryPositions(table: Table, spec: ChartSpec, { width, height }: Viewport): number[] {
  if (isHorizontalSpec(spec) || spec.type === "custom") return [];
  const { chart, dispose } = openFittedChartHost(
    { table, spec, w: width, h: height },
    { palette: DEFAULT_PALETTE },
  );
  const scales = chart.getScales();
  const categories = chart.getRenderModel()?.categories ?? [];
  const drawn = chart.getContentBounds();
  dispose();
  if (!scales) return [];
  const scale = Math.min(width / drawn.width, height / drawn.height);
  const middle = drawn.x + drawn.width / 2;
  return categories.map((_, index) => width / 2 + (scales.xCat(index) - middle) * scale);
}
