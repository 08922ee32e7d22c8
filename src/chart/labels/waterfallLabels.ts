import type { ChartScales, RenderModel } from "../layout/renderModel";
import { finishBarLabels } from "./barLabels";
import type { LabelDatum } from "./labelDatum";
import { stackedSegmentLabels } from "./stackedLabels";
import { waterfallStepLabels } from "./stepLabels";

/** The values of the steps. Those without room are ghosts. */
export function waterfallLabels(model: RenderModel, scales: ChartScales): LabelDatum[] {
  const { single, stacked } = waterfallStepLabels(model, scales);
  return [...finishBarLabels(model, scales, single), ...stackedSegmentLabels(stacked, model, scales)];
}
