// Draws what a document lists under `spec.annotations`. Each kind has a module that computes plain records (`deltas`,
// `cagrs`, `levels`, `connectors`, `referenceLines`, `trendlines`, `axisBreaks`) and one of the `draw…` modules that
// joins them to SVG. Arrows are laid out last: their lines and labels keep clear of everything else.

import type { AnnotationType } from "../../kernel/model/chartModel";
import { ANNOTATIONS_CLASS, type ChartLayers, ensureLayerGroup } from "../draw/layers";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { layoutArrows, storedArrowLayouts } from "./arrowLayouts";
import { layoutConnectorAnnotations } from "./connectors";
import { drawAnnotations } from "./drawAnnotations";
import { drawAxisBreaks } from "./drawAxisBreaks";
import { drawReferenceLines, drawTrendlines } from "./drawPlotLines";
import { annotationLabelObstacles, arrowObstacles } from "./labelObstacles";
import { layoutLevelAnnotations } from "./levels";

/** Which of the three functions below draws a kind; drags use the same one for their previews. */
export const ANNOTATION_LAYERS: Readonly<Record<AnnotationType, "axisBreaks" | "plotLines" | "arrows">> = {
  axisBreak: "axisBreaks",
  refLine: "plotLines",
  trendline: "plotLines",
  connector: "arrows",
  level: "arrows",
  delta: "arrows",
  cagr: "arrows",
};

/** Draws everything that a chart's document lists as its annotations. */
export function paintAnnotations(layers: ChartLayers, model: RenderModel, scales: ChartScales) {
  drawAxisBreaks(layers.axisBreaks, model, scales);
  repaintPlotLines(layers, model, scales);
  repaintAnnotations(layers, model, scales);
}

/** Draws reference lines and trendlines. */
export function repaintPlotLines({ overlays }: ChartLayers, model: RenderModel, scales: ChartScales) {
  const annotations = ensureLayerGroup(overlays, ANNOTATIONS_CLASS);
  drawReferenceLines(ensureLayerGroup(annotations, "pv-ref-lines"), model, scales);
  drawTrendlines(ensureLayerGroup(annotations, "pv-trendlines"), model, scales);
}

/** For chart types that show no annotations, whatever their documents hold. */
export function clearAnnotations({ axisBreaks, overlays }: ChartLayers) {
  axisBreaks.selectChildren().remove();
  overlays.select(`g.${ANNOTATIONS_CLASS}`).remove();
}

/**
 * Draws connectors, levels, deltas and growth arrows. Drags call it with a changed copy of the model, and with
 * the model itself as `labelled`: its data labels have their places already, and a drag doesn't move them.
 */
export function repaintAnnotations(
  { overlays }: Pick<ChartLayers, "overlays">,
  model: RenderModel,
  scales: ChartScales,
  labelled = model,
) {
  const { deltas, cagrs } =
    labelled === model
      ? storedArrowLayouts(model, scales)
      : layoutArrows(model, scales, arrowObstacles(labelled, scales));
  const layouts = {
    connector: layoutConnectorAnnotations(model, scales),
    level: layoutLevelAnnotations(model, scales, annotationLabelObstacles(labelled, scales)),
    delta: deltas,
    cagr: cagrs,
  };
  drawAnnotations(ensureLayerGroup(overlays, ANNOTATIONS_CLASS), layouts, model.ground);
}
