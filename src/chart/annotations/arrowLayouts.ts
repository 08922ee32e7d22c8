import { memoByModel } from "../labels/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { Rect } from "../rect";
import { type AnnotationLayout, annotationLabelRect } from "./annotationParts";
import { layoutCagrs } from "./cagrs";
import { layoutDeltas } from "./deltas";
import { annotationLabelObstacles } from "./labelObstacles";

export interface ArrowLayouts {
  deltas: AnnotationLayout[];
  cagrs: AnnotationLayout[];
}

/** Deltas keep off the data labels, and growth arrows off both. */
export function layoutArrows(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[],
): ArrowLayouts {
  const deltas = layoutDeltas(model, scales, labelRects);
  return { deltas, cagrs: layoutCagrs(model, scales, labelRects, deltas.flatMap(takenBy)) };
}

/** The arrows of the chart as it is stored. */
export const storedArrowLayouts = memoByModel((model, scales) =>
  layoutArrows(model, scales, annotationLabelObstacles(model, scales)),
);

/** The line along the bars, and the label on it. */
function takenBy({ segments, label }: AnnotationLayout): Rect[] {
  const lines = segments
    .filter(({ key }) => key === "side")
    .map(({ x1, y1, x2, y2 }) => ({
      x: Math.min(x1, x2),
      y: Math.min(y1, y2),
      width: Math.abs(x2 - x1),
      height: Math.abs(y2 - y1),
    }));
  return label ? [...lines, annotationLabelRect(label)] : lines;
}
