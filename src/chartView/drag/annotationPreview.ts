import { repaintAnnotations } from "../../chart/annotations/repaintAnnotations";
import { withoutTransitions } from "../../chart/draw/transitions";
import type { RenderModel } from "../../chart/layout/renderModel";
import { type AnchorEnd, isAnchoredAnnotation } from "../../kernel/model/annotationSpec";
import type { Anchor, Annotation, AnnotationLane } from "../../kernel/model/chartModel";
import type { ChartViewState } from "../chartViewState";

/** Shows an arrow at another distance from its bars. Null, here and below, shows the annotation as it is stored. */
export function previewAnnotationOffset(view: ChartViewState, index: number, offsetPx: number | null) {
  const arrow = annotationAt(view, index);
  if (arrow?.type !== "delta" && arrow?.type !== "cagr") return;
  repaintWith(view, index, offsetPx === null ? undefined : { ...arrow, offsetPx });
}

export function previewLevelLane(view: ChartViewState, index: number, lane: AnnotationLane | null) {
  const level = annotationAt(view, index);
  if (level?.type === "level") repaintWith(view, index, lane === null ? undefined : { ...level, lane });
}

export function previewAnnotationAnchor(
  view: ChartViewState,
  index: number,
  end: AnchorEnd,
  anchor: Anchor | null,
) {
  const annotation = annotationAt(view, index);
  const isMoved = anchor && isAnchoredAnnotation(annotation);
  repaintWith(view, index, isMoved ? { ...annotation, [end]: anchor } : undefined);
}

export const annotationAt = ({ renderModel }: ChartViewState, index: number): Annotation | undefined =>
  renderModel?.spec.annotations?.[index];

/** A copy of the model with one annotation replaced. */
export const withAnnotation = (model: RenderModel, index: number, annotation: Annotation): RenderModel => ({
  ...model,
  spec: { ...model.spec, annotations: model.spec.annotations?.with(index, annotation) },
});

function repaintWith({ layers, renderModel, scales }: ChartViewState, index: number, changed?: Annotation) {
  if (!renderModel || !scales) return;
  const shown = changed ? withAnnotation(renderModel, index, changed) : renderModel;
  withoutTransitions(() => repaintAnnotations(layers, shown, scales, renderModel));
}
