/*
 * Shows an annotation as it would look during a drag by repainting it from a changed copy of the
 * render model. The specific previews look up the stored annotation, check its kind, replace one
 * setting and pass the copy to the general one. The view's own model is never replaced, so each
 * preview starts from the stored state, not from the previous preview, and passing null restores
 * the painting.
 */
import {
  ANNOTATION_LAYERS,
  repaintAnnotations,
  repaintPlotLines,
} from "../../chart/annotations/paintAnnotations";
import { withoutTransitions } from "../../chart/draw/transitions";
import type { RenderModel } from "../../chart/layout/renderModel";
import { type AnchorEnd, isAnchoredAnnotation } from "../../kernel/model/annotationSpec";
import type { Anchor, Annotation, AnnotationLane } from "../../kernel/model/chartModel";
import type { ChartViewState } from "../chartViewState";

/** Draws a changed copy of the drawn annotation in its place. Null, here and below, shows it as it is stored. */
export function previewAnnotation(view: ChartViewState, index: number, changed: Annotation | null) {
  const { layers, renderModel, scales } = view;
  if (!renderModel || !scales) return;
  // Stops an index outside the list here, since the array's "with" would throw a RangeError for
  // it.
  const drawn = annotationAt(view, index);
  if (!drawn) return;
  const shown = changed ? withAnnotation(renderModel, index, changed) : renderModel;
  withoutTransitions(() => {
    // The layer follows the type of the stored annotation, so the changed copy must keep that
    // type.
    if (ANNOTATION_LAYERS[drawn.type] === "plotLines") repaintPlotLines(layers, shown, scales);
    else repaintAnnotations(layers, shown, scales, renderModel);
  });
}

export function previewAnnotationOffset(view: ChartViewState, index: number, offsetPx: number | null) {
  const arrow = annotationAt(view, index);
  if (arrow?.type !== "delta" && arrow?.type !== "cagr") return;
  // Compared with null because 0 is a real offset.
  previewAnnotation(view, index, offsetPx === null ? null : { ...arrow, offsetPx });
}

export function previewLevelLane(view: ChartViewState, index: number, lane: AnnotationLane | null) {
  const level = annotationAt(view, index);
  // Lane 0 is a valid lane too, so only null restores the stored one.
  if (level?.type === "level") previewAnnotation(view, index, lane === null ? null : { ...level, lane });
}

export function previewRefLineValue(view: ChartViewState, index: number, y: number | null) {
  const line = annotationAt(view, index);
  if (line?.type === "refLine")
    previewAnnotation(view, index, y === null ? null : { ...line, y, source: undefined });
}

export function previewRefLineLabelLane(
  view: ChartViewState,
  index: number,
  labelLane: AnnotationLane | null,
) {
  const line = annotationAt(view, index);
  if (line?.type === "refLine")
    previewAnnotation(view, index, labelLane === null ? null : { ...line, labelLane });
}

export function previewAnnotationAnchor(
  view: ChartViewState,
  index: number,
  end: AnchorEnd,
  anchor: Anchor | null,
) {
  const annotation = annotationAt(view, index);
  const isMoved = anchor && isAnchoredAnnotation(annotation);
  // Without an anchor, or for an annotation that has none, this repaints the stored state.
  previewAnnotation(view, index, isMoved ? { ...annotation, [end]: anchor } : null);
}

export const annotationAt = ({ renderModel }: ChartViewState, index: number): Annotation | undefined =>
  renderModel?.spec.annotations?.[index];

/** A copy of the model with one annotation replaced. */
export const withAnnotation = (model: RenderModel, index: number, annotation: Annotation): RenderModel => ({
  ...model,
  spec: { ...model.spec, annotations: model.spec.annotations?.with(index, annotation) },
});
