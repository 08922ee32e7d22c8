/*
 * Turns the connector annotations of a chart into layouts with one straight line each. Both ends
 * are resolved to points on their bars, then moved along the category axis to the facing bar sides
 * unless a corner is set.
 */
import type { Point } from "../../base/rect";
import { type ConnectorAnno, isHorizontalSpec } from "../../kernel/model/chartModel";
import { graphicId } from "../graphicId";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { anchorCategoryPx, anchorHalfBarWidth, connectorAnchorPoint } from "./anchorPoints";
import { type AnnotationLayout, annotationLineStyle, lineSegment } from "./annotationParts";

/** Straight lines from bar to bar. */
export function layoutConnectorAnnotations(model: RenderModel, scales: ChartScales): AnnotationLayout[] {
  const { spec } = model;
  if (spec.type === "waterfall" && spec.waterfallConnectors === "off") return [];
  // `index` counts all annotations, not just connectors, and goes into key and graphic id.
  // Filtering the list first would shift these numbers.
  return (spec.annotations ?? []).flatMap((annotation, index) => {
    const ends = annotation.type === "connector" && connectorEnds(model, scales, annotation);
    if (!ends) return [];
    return [
      {
        key: `connector:${index}`,
        graphicId: graphicId.annotation(index, "connector"),
        annotation,
        index,
        segments: [lineSegment("line", ends.start, ends.end, annotationLineStyle(annotation.line))],
      },
    ];
  });
}

/** An end without a corner lies on the side of its bar that faces the other end. */
function connectorEnds(model: RenderModel, scales: ChartScales, { from, to }: ConnectorAnno) {
  const start = connectorAnchorPoint(model, scales, from);
  const end = connectorAnchorPoint(model, scales, to);
  // A connector with an end that can't be resolved is left out entirely.
  if (!start || !end) return undefined;
  // Is 1, -1 or, within one category, 0, which leaves both ends unshifted. With centers at 100 and
  // 200 and half widths of 20, the line runs from 120 to 180.
  const way = Math.sign(anchorCategoryPx(model, scales, to) - anchorCategoryPx(model, scales, from));
  const shifted = (point: Point, px: number): Point =>
    isHorizontalSpec(model.spec) ? { ...point, y: point.y + px } : { ...point, x: point.x + px };
  return {
    start: from.corner ? start : shifted(start, way * anchorHalfBarWidth(model, scales, from)),
    end: to.corner ? end : shifted(end, -way * anchorHalfBarWidth(model, scales, to)),
  };
}
