import type { Rect } from "../../base/rect";
import { clusteredLabels } from "../labels/clusteredLabels";
import type { LabelDatum } from "../labels/labelDatum";
import { labelRect } from "../labels/labelGeometry";
import { manualSegmentLabelBoxes } from "../labels/manualSegmentLabels";
import { pointLabels } from "../labels/pointLabels";
import { segmentLabels } from "../labels/segmentLabels";
import { totalLabels } from "../labels/totalLabels";
import { loneStepLabels } from "../labels/waterfallLabels";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { seriesLabelRects } from "../marks/seriesLabels";
import { hasArrows } from "./arrows";

/** The boxes of data labels and series names, of which reference lines and levels keep clear. */
export const annotationLabelObstacles = memoByModel((model, scales): Rect[] => {
  const hasReaders = model.spec.annotations?.some(
    ({ type, label }) => type === "level" || (type === "refLine" && label?.visible !== false),
  );
  if (!hasReaders) return [];
  return [...rectsOf(segmentLabels(model, scales)), ...labelsBeyondBars(model, scales)];
});

/**
 * The same for deltas and growth arrows. The labels in a stack never leave it on the side of the arrows, unless
 * the user has moved them; finding their places takes long, and the room for arrows is searched for.
 */
export const arrowObstacles = memoByModel((model, scales): Rect[] =>
  hasArrows(model)
    ? [
        ...manualSegmentLabelBoxes(model, scales),
        ...rectsOf([...clusteredLabels(model, scales), ...loneStepLabels(model, scales)]),
        ...labelsBeyondBars(model, scales),
      ]
    : [],
);

const labelsBeyondBars = (model: RenderModel, scales: ChartScales) => [
  ...rectsOf(totalLabels(model, scales)),
  ...rectsOf(pointLabels(model, scales)),
  ...seriesLabelRects(model, scales),
];

const rectsOf = (labels: readonly LabelDatum[]) => labels.filter(({ ghost }) => !ghost).map(labelRect);
