import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { finishBarLabels } from "./barLabels";
import { fewestHidden, SMALLER_LOOKS } from "./crowdedLooks";
import type { LabelDatum } from "./labelDatum";
import { stackedSegmentLabels } from "./stackedLabels";
import { singleStepLabels, stackedStepLabels } from "./stepLabels";
import { totalLabels } from "./totalLabels";

/** The values of the steps, which keep clear of the totals. Those without room are ghosts. */
export const waterfallLabels = (model: RenderModel, scales: ChartScales): LabelDatum[] => [
  ...loneStepLabels(model, scales),
  ...stackedSegmentLabels(stackedStepLabels(model, scales), model, scales),
];

/** The values of columns with one block. Only these may stand beyond the end of their column of themselves. */
export const loneStepLabels = memoByModel((model, scales): LabelDatum[] => {
  if (model.spec.type !== "waterfall") return [];
  const totals = totalLabels(model, scales).filter(({ ghost }) => !ghost);
  return fewestHidden(SMALLER_LOOKS, model.spec.labels?.segments?.position, (look) =>
    finishBarLabels(model, scales, singleStepLabels(model, scales, look), { others: totals }),
  );
});
