import type { Rect } from "../../base/rect";
import type { LabelDatum } from "../labels/labelDatum";
import { labelRect } from "../labels/labelGeometry";
import { pointLabels } from "../labels/pointLabels";
import { segmentLabels } from "../labels/segmentLabels";
import { manualSegmentLabelBoxes } from "../labels/stackedSegments";
import { totalLabels } from "../labels/totalLabels";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { seriesLabelRects } from "../marks/seriesLabels";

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
export const arrowObstacles = memoByModel((model, scales): Rect[] => {
  const { type, annotations } = model.spec;
  if (!annotations?.some((annotation) => annotation.type === "delta" || annotation.type === "cagr"))
    return [];
  const isStacked = type === "stackedBar" || type === "stackedBar100";
  const segmentRects = isStacked
    ? manualSegmentLabelBoxes(model, scales)
    : rectsOf(segmentLabels(model, scales));
  return [...segmentRects, ...labelsBeyondBars(model, scales)];
});

const labelsBeyondBars = (model: RenderModel, scales: ChartScales) => [
  ...rectsOf(totalLabels(model, scales)),
  ...rectsOf(pointLabels(model, scales)),
  ...seriesLabelRects(model, scales),
];

const rectsOf = (labels: readonly LabelDatum[]) => labels.filter(({ ghost }) => !ghost).map(labelRect);
