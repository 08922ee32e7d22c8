import { ANNOTATIONS_CLASS, type ChartLayers, ensureLayerGroup } from "../draw/layers";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { Rect } from "../rect";
import { layoutArrows, storedArrowLayouts } from "./arrowLayouts";
import { layoutConnectors } from "./connectors";
import { drawAnnotations } from "./drawAnnotations";
import { drawAxisBreaks } from "./drawAxisBreaks";
import { drawReferenceLines, drawTrendlines } from "./drawPlotLines";
import { layoutLevels } from "./levels";

/** Draws everything that a chart's document lists as its annotations. */
export function paintAnnotations(layers: ChartLayers, model: RenderModel, scales: ChartScales) {
  const annotations = ensureLayerGroup(layers.overlays, ANNOTATIONS_CLASS);
  drawAxisBreaks(layers.axisBreaks, model, scales);
  drawReferenceLines(ensureLayerGroup(annotations, "pv-ref-lines"), model, scales);
  drawTrendlines(ensureLayerGroup(annotations, "pv-trendlines"), model, scales);
  repaintAnnotations(layers, model, scales);
}

/** For chart types that show no annotations, whatever their documents hold. */
export function clearAnnotations({ axisBreaks, overlays }: ChartLayers) {
  axisBreaks.selectChildren().remove();
  overlays.select(`g.${ANNOTATIONS_CLASS}`).remove();
}

/**
 * Draws connectors, levels, deltas and growth arrows. Drags call it with a changed copy of the model; they
 * pass the label boxes of the model itself, which a drag doesn't change.
 */
export function repaintAnnotations(
  { overlays }: Pick<ChartLayers, "overlays">,
  model: RenderModel,
  scales: ChartScales,
  labelRects?: readonly Rect[],
) {
  const { deltas, cagrs } = labelRects
    ? layoutArrows(model, scales, labelRects)
    : storedArrowLayouts(model, scales);
  drawAnnotations(ensureLayerGroup(overlays, ANNOTATIONS_CLASS), {
    connector: layoutConnectors(model, scales),
    level: layoutLevels(model, scales, labelRects),
    delta: deltas,
    cagr: cagrs,
  });
}
