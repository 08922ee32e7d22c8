import { type Rect, unionRect } from "../../base/rect";
import { graphicId } from "../graphicId";
import { clusteredLabels } from "../labels/clusteredLabels";
import type { LabelDatum } from "../labels/labelDatum";
import { labelRect } from "../labels/labelGeometry";
import { manualSegmentLabelBoxes } from "../labels/manualSegmentLabels";
import { pointLabels } from "../labels/pointLabels";
import { segmentLabels } from "../labels/segmentLabels";
import { totalLabels } from "../labels/totalLabels";
import { totalAnchor } from "../labels/totalPlacement";
import { loneStepLabels } from "../labels/waterfallLabels";
import { isHorizontalChart } from "../layout/barGeometry";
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
  const labels = [...segmentLabels(model, scales), ...totalLabels(model, scales)];
  return [...rectsOf(labels), ...labelsBeyondBars(model, scales)];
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
        ...totalsWithColumns(model, scales),
        ...labelsBeyondBars(model, scales),
      ]
    : [],
);

/** The totals, each down to its column: an arrow ends at the total, also where a line runs between the two. */
function totalsWithColumns(model: RenderModel, scales: ChartScales): Rect[] {
  const labels = new Map(totalLabels(model, scales).map((label) => [label.graphicId, label]));
  return model.categories.flatMap((_, index) => {
    const label = labels.get(graphicId.totalLabel(index));
    const end = totalAnchor(model, scales, index);
    if (!label || label.ghost || !end) return [];
    const box = labelRect(label);
    const foot = isHorizontalChart(scales) ? { ...box, x: end.x, width: 0 } : { ...box, y: end.y, height: 0 };
    return unionRect([box, foot]) ?? [];
  });
}

const labelsBeyondBars = (model: RenderModel, scales: ChartScales) => [
  ...rectsOf(pointLabels(model, scales)),
  ...seriesLabelRects(model, scales),
];

const rectsOf = (labels: readonly LabelDatum[]) => labels.filter(({ ghost }) => !ghost).map(labelRect);
