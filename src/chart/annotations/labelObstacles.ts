import { labelRect } from "../labels/labelGeometry";
import { memoByModel } from "../labels/memoByModel";
import { pointLabels } from "../labels/pointLabels";
import { segmentLabels } from "../labels/segmentLabels";
import { totalLabels } from "../labels/totalLabels";
import { seriesLabelRects } from "../marks/seriesLabels";
import type { Rect } from "../rect";

/** The boxes of the data labels and series names, which annotations keep clear of. */
export const annotationLabelObstacles = memoByModel((model, scales): Rect[] => {
  const needed = model.spec.annotations?.some(
    ({ type, label }) =>
      type === "delta" ||
      type === "cagr" ||
      type === "level" ||
      (type === "refLine" && label?.visible !== false),
  );
  if (!needed) return [];
  const dataLabels = [segmentLabels, totalLabels, pointLabels].flatMap((labels) => labels(model, scales));
  return [...dataLabels.filter(({ ghost }) => !ghost).map(labelRect), ...seriesLabelRects(model, scales)];
});
