import type { ChartSpec, ChartType } from "../../kernel/model/chartModel";

const FIXED_PLOT_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "line",
  "scatter",
  "waterfall",
  "mekko",
  "bubble",
  "donut",
];

export interface FixedPlotSize {
  readonly width?: number;
  readonly height?: number;
}

export function supportsFixedPlotSize(spec: ChartSpec): boolean {
  return FIXED_PLOT_TYPES.includes(spec.type);
}

/** The plot size that the chart asks for in px; a side left out follows the viewport. Donuts are square. */
export function fixedPlotSize(spec: ChartSpec): FixedPlotSize | undefined {
  if (!supportsFixedPlotSize(spec)) return undefined;
  const width = positive(spec.layout?.plotWidthPx);
  const height = positive(spec.layout?.plotHeightPx);
  if (width === undefined && height === undefined) return undefined;
  if (spec.type !== "donut") return { width, height };
  const side = width ?? height;
  return { width: side, height: side };
}

const positive = (px: number | undefined) => (px !== undefined && px > 0 ? px : undefined);
