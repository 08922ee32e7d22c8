import type { ChartLayers } from "../draw/layers";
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
  drawAxisBreaks(layers.axisBreaks, model, scales);
  drawReferenceLines(layers.overlays, model, scales);
  drawTrendlines(layers.overlays, model, scales);
  repaintAnnotations(layers, model, scales);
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
  drawAnnotations(overlays, "connector", layoutConnectors(model, scales));
  drawAnnotations(overlays, "level", layoutLevels(model, scales));
  drawAnnotations(overlays, "delta", deltas);
  drawAnnotations(overlays, "cagr", cagrs);
}
