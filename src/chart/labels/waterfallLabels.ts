import type { ChartScales, RenderModel } from "../layout/renderModel";
import { finishBarLabels } from "./barLabels";
import { fewestHidden, SMALLER_LOOKS } from "./crowdedLooks";
import type { LabelDatum } from "./labelDatum";
import { stackedSegmentLabels } from "./stackedLabels";
import { singleStepLabels, stackedStepLabels } from "./stepLabels";
import { totalLabels } from "./totalLabels";

/** The values of the steps, which keep clear of the totals. Those without room are ghosts. */
export function waterfallLabels(model: RenderModel, scales: ChartScales): LabelDatum[] {
  const totals = totalLabels(model, scales).filter(({ ghost }) => !ghost);
  const single = fewestHidden(SMALLER_LOOKS, (look) =>
    finishBarLabels(model, scales, singleStepLabels(model, scales, look), totals),
  );
  return [...single, ...stackedSegmentLabels(stackedStepLabels(model, scales), model, scales)];
}
