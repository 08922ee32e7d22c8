import { clamp01 } from "../../base/clamp";
import type { ChartSpec } from "../model/chartModel";

/** Gap between categories as a share of one bar, unless the chart sets its own. */
const DEFAULT_GAP_RATIO = 0.8;

/** Widths as shares of one category band; `seriesGapRatio` is a share of one bar. */
export interface BarRatios {
  categoryGapRatio: number;
  /** All bars of a cluster with the gaps between them. */
  clusterSpanRatio: number;
  singleBarRatio: number;
  clusterBarRatio: number;
  seriesGapRatio: number;
}

export function barRatios(spec: ChartSpec, barCount: number): BarRatios {
  const isClustered = spec.type === "clusteredBar";
  const seriesGapRatio = Math.max(0, (spec.bars?.seriesGap ?? (isClustered ? 0 : 30)) / 100);
  const gap = Math.max(0, (spec.bars?.gapWidth ?? DEFAULT_GAP_RATIO * 100) / 100);
  const barsWide = (count: number) => count + seriesGapRatio * (count - 1);
  const count = Math.max(1, barCount);
  const categoryGapRatio = clamp01(gap / (barsWide(isClustered ? count : 1) + gap));
  const clusterSpanRatio = Math.max(0, 1 - categoryGapRatio);
  return {
    categoryGapRatio,
    clusterSpanRatio,
    singleBarRatio: clusterSpanRatio,
    clusterBarRatio: clusterSpanRatio / barsWide(count),
    seriesGapRatio,
  };
}
