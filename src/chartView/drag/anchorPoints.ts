import type { Point } from "../../base/rect";
import { connectorAnchorPoint, resolveAnchorPoint } from "../../chart/annotations/anchorPoints";
import { graphicId } from "../../chart/graphicId";
import type { Annotation } from "../../kernel/model/chartModel";
import type { ChartViewState } from "../chartViewState";
import { findGraphicElements } from "../graphicRegistry";

export type AnchoredAnnotation = Extract<Annotation, { type: "delta" | "cagr" | "level" | "connector" }>;

export interface AnchorEnd extends Point {
  end: "from" | "to";
}

export function isAnchoredAnnotation(annotation: Annotation | undefined): annotation is AnchoredAnnotation {
  return ["delta", "cagr", "level", "connector"].includes(annotation?.type ?? "");
}

/** The ends of an annotation in chart coordinates, "from" first. Arrows are read from their drawing, previews too. */
export function annotationAnchorPoints(view: ChartViewState, index: number): AnchorEnd[] {
  const { renderModel, scales } = view;
  const annotation = renderModel?.spec.annotations?.[index];
  if (!renderModel || !scales || !isAnchoredAnnotation(annotation)) return [];
  const { type } = annotation;
  const drawn = (type === "delta" || type === "cagr") && drawnEnds(view, graphicId.annotation(index, type));
  if (drawn) return drawn;
  const resolve = type === "connector" ? connectorAnchorPoint : resolveAnchorPoint;
  return (["from", "to"] as const).flatMap((end) => {
    const point = resolve(renderModel, scales, annotation[end]);
    return point ? [{ end, x: point.x, y: point.y }] : [];
  });
}

function drawnEnds(view: ChartViewState, id: string): AnchorEnd[] | undefined {
  const text = findGraphicElements(view, id).find(({ dataset }) => dataset.pvEnds)?.dataset.pvEnds;
  const numbers = text?.split(",").map(Number);
  if (numbers?.length !== 4 || !numbers.every(Number.isFinite)) return undefined;
  return [
    { end: "from", x: numbers[0], y: numbers[1] },
    { end: "to", x: numbers[2], y: numbers[3] },
  ];
}
