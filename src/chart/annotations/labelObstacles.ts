import type { LabelDatum } from "../labels/labelDatum";
import { labelRect } from "../labels/labelGeometry";
import { memoByModel } from "../labels/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { Rect } from "../rect";

/** Lays out one family of data labels as if the chart had no annotations. */
type PlainLabels = (model: RenderModel, scales: ChartScales) => readonly LabelDatum[];

const DATA_LABELS: readonly PlainLabels[] = [];

/** The boxes of the data labels, which annotations keep clear of. */
export const annotationLabelObstacles = memoByModel((model, scales): Rect[] => {
  const needed = model.spec.annotations?.some(
    ({ type, label }) =>
      type === "delta" ||
      type === "cagr" ||
      type === "level" ||
      (type === "refLine" && label?.visible !== false),
  );
  if (!needed) return [];
  return DATA_LABELS.flatMap((labels) =>
    labels(model, scales)
      .filter(({ ghost }) => !ghost)
      .map(labelRect),
  );
});
