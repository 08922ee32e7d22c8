import type { Rect } from "../../base/rect";
import { memoByModel, memoByRenderModel } from "../layout/memoByModel";
import { hasChosenPlace } from "./labelText";
import { visibleSegmentLabel } from "./segmentLabelParts";
import { segmentLabelBox, stackedSegmentLabelCandidates } from "./stackedSegments";
import { stackedStepLabels } from "./stepLabels";

/** The values in stacks that stand off their segments because the user wants them there. Totals and arrows keep clear. */
export const manualSegmentLabelBoxes = memoByModel((model, scales): Rect[] =>
  hasMovedLabels(model)
    ? [...stackedSegmentLabelCandidates(model, scales), ...stackedStepLabels(model, scales)]
        .filter(({ isManual }) => isManual)
        .map((label) => segmentLabelBox(label, scales))
    : [],
);

/** Asked first, as the totals are laid out many times while the plot is fitted. */
const hasMovedLabels = memoByRenderModel((model) =>
  model.series.some(({ id }) =>
    model.categories.some((_, index) => {
      const label = visibleSegmentLabel(model, id, index);
      return label !== undefined && hasChosenPlace(label);
    }),
  ),
);
