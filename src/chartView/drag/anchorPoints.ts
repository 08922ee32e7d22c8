/*
 * Locates the two ends of an anchored annotation in the painted chart. Delta and CAGR arrows are
 * taken from the span recorded on their drawing, because a preview moves that drawing while the
 * stored model stays as it was. Other kinds are computed from their anchors and the scales.
 */
import { connectorAnchorPoint, resolveAnchorPoint } from "../../chart/annotations/anchorPoints";
import { graphicId } from "../../chart/graphicId";
import { isAnchoredAnnotation } from "../../kernel/model/annotationSpec";
import type { ChartViewState } from "../chartViewState";
import type { AnchorDot } from "../overlay/anchorDots";
import { drawnSpan } from "./drawnParts";

/** The ends of an annotation in chart coordinates, "from" first. Arrows are read from their drawing, previews too. */
export function annotationAnchorPoints(view: ChartViewState, index: number): AnchorDot[] {
  const { renderModel, scales } = view;
  const annotation = renderModel?.spec.annotations?.[index];
  if (!renderModel || !scales || !isAnchoredAnnotation(annotation)) return [];
  const { type } = annotation;
  const isArrow = type === "delta" || type === "cagr";
  const drawn = isArrow && drawnSpan(view, graphicId.annotation(index, type), "data-pv-ends");
  const resolve = type === "connector" ? connectorAnchorPoint : resolveAnchorPoint;
  return (["from", "to"] as const).flatMap((end) => {
    const point = drawn
      ? drawn[end === "from" ? "start" : "end"]
      : resolve(renderModel, scales, annotation[end]);
    // An end without a point is left out, so callers may get one dot or none.
    return point ? [{ end, x: point.x, y: point.y }] : [];
  });
}
