import type { Rect } from "../../base/rect";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type AnnotationLayout, annotationLabelRect, segmentRect } from "./annotationParts";
import { layoutCagrAnnotations } from "./cagrs";
import { layoutDeltaAnnotations } from "./deltas";
import { arrowObstacles } from "./labelObstacles";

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
  const deltas = layoutDeltaAnnotations(model, scales, labelRects);
  return { deltas, cagrs: layoutCagrAnnotations(model, scales, labelRects, deltas.flatMap(takenBy)) };
}

/** The arrows of the chart as it is stored. */
export const storedArrowLayouts = memoByModel((model, scales) =>
  layoutArrows(model, scales, arrowObstacles(model, scales)),
);

/** How far arrows and their labels reach beyond the plot, on the side to which the bars grow. */
export function arrowsReach(model: RenderModel, scales: ChartScales): number {
  const { plot, orientation } = scales;
  const reachOf = ({ x, y, width, height }: Rect) =>
    ({
      bottom: plot.top - y,
      top: y + height - plot.bottom,
      right: x + width - plot.right,
      left: plot.left - x,
    })[orientation];
  const { deltas, cagrs } = storedArrowLayouts(model, scales);
  const boxes = [...deltas, ...cagrs].flatMap(({ segments, label }) => [
    ...segments.map(segmentRect),
    ...(label ? [annotationLabelRect(label)] : []),
  ]);
  return Math.max(...boxes.map(reachOf));
}

/** The line along the bars, and the label on it. */
function takenBy({ segments, label }: AnnotationLayout): Rect[] {
  const lines = segments.filter(({ key }) => key === "side").map(segmentRect);
  return label ? [...lines, annotationLabelRect(label)] : lines;
}
