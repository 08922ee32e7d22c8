import { barRatios } from "../../kernel/values/barRatios";
import type { ChartScales, RenderModel } from "./renderModel";

/** Thickness of all bars at one category with the gaps between them. */
export function barGroupWidth({ spec, series }: RenderModel, scales: ChartScales): number {
  const bandWidth = scales.xCatBandwidth();
  const { clusterBarRatio, seriesGapRatio, singleBarRatio } = barRatios(spec, series.length);
  if (spec.type !== "clusteredBar") return Math.max(0, singleBarRatio * bandWidth);
  const bar = Math.max(0, clusterBarRatio * bandWidth);
  return series.length * bar + Math.max(0, series.length - 1) * seriesGapRatio * bar;
}
