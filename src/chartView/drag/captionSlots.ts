/*
 * Lists the alignments to which a caption can be dragged, and redraws the captions for a trial
 * alignment. Both functions stop early until the view holds a render model and a `captionRest`.
 * The preview draws from a shallow copy of the spec, so the model keeps its own alignment, and a
 * call with null draws that one again.
 */
import { drawCaptions } from "../../chart/draw/captions";
import { withoutTransitions } from "../../chart/draw/transitions";
import type { CaptionKind } from "../../chart/graphicId";
import {
  type CaptionAlign,
  type CaptionAlignTarget,
  captionAlignTargets,
} from "../../chart/layout/captionLayout";
import type { ChartViewState } from "../chartViewState";

export interface CaptionDragInfo {
  current: CaptionAlign;
  targets: CaptionAlignTarget[];
}

/** Nothing for a caption without a text. */
export function captionDragInfo(
  { renderModel, captionRest }: ChartViewState,
  kind: CaptionKind,
): CaptionDragInfo | undefined {
  if (!renderModel || !captionRest) return undefined;
  const targets = captionAlignTargets(renderModel.spec, kind, captionRest);
  // With fewer than two targets there is nothing to choose between, so no drag is offered.
  return targets.length < 2 ? undefined : { current: renderModel.spec[kind]?.align ?? "left", targets };
}

/** Shows a caption with another alignment; title and subtitle rise or sink together. Null shows them as painted. */
export function previewCaptionDrag(
  { layers, renderModel: model, captionRest }: ChartViewState,
  kind: CaptionKind,
  target: CaptionAlignTarget | null,
) {
  if (!model || !captionRest) return;
  const spec = target ? { ...model.spec, [kind]: { ...model.spec[kind], align: target.align } } : model.spec;
  withoutTransitions(() => drawCaptions(layers.overlays, { ...model, spec }, captionRest));
}
