// From a chart's document to what painters draw from. `buildRenderModel` resolves its settings, data and value axes,
// `plotInsets.ts` the room that axes, legends and captions take around the plot, and `scales.ts` the places in it.
// These depend on each other, so `fitChartLayout` repeats them until they agree.

import { samePlain } from "../../base/plainCopy";
import type { ChartSpec, Table } from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import { measuringFor } from "../../kernel/text/textMeasure";
import { shrunkFontSize, TEXT_SHARES } from "../textDefaults";
import { buildRenderModel, type RenderOptions } from "./buildRenderModel";
import { viewportForFixedDonut } from "./donutPlot";
import { fixedPlotSize, supportsFixedPlotSize } from "./fixedPlotSize";
import { LEAST_PLOT_SHARE } from "./plotBudget";
import { computePlotInsets, plotRect, roughArrowHeadroomPx, roughPlotRect } from "./plotInsets";
import type { ChartLayoutResult, ChartScales, RenderModel, Viewport } from "./renderModel";
import { scalesInPlot } from "./scales";
import { tickLabelsCrowd, valueAxisLengthPx } from "./tickCrowding";
import { usualTickRoomPx } from "./valueDomain";

type LayoutOptions = Omit<RenderOptions, "tickRoomPx" | "textShare">;

/**
 * Lays a chart out. With a plot of fixed size, the viewport grows or shrinks around it. Texts that would leave
 * hardly any plot are set smaller.
 */
export function fitChartLayout(
  table: Table,
  spec: ChartSpec,
  viewport: Viewport,
  palette?: Palette,
  options?: LayoutOptions,
): ChartLayoutResult {
  return measuringFor(spec.text?.family, () => {
    let layout = layOutTexts(table, spec, viewport, palette, options);
    for (const textShare of TEXT_SHARES.slice(1)) {
      if (!isSqueezed(layout)) break;
      layout = layOutTexts(table, withSmallerText(spec, textShare), viewport, palette, {
        ...options,
        textShare,
      });
    }
    return layout;
  });
}

function isSqueezed({ model, scales: { plot }, viewport }: ChartLayoutResult): boolean {
  if (!supportsFixedPlotSize(model.spec) || fixedPlotSize(model.spec)) return false;
  const shares = [(plot.right - plot.left) / viewport.width, (plot.bottom - plot.top) / viewport.height];
  // A donut is as wide as it is high.
  const share = model.spec.type === "donut" ? Math.max(...shares) : Math.min(...shares);
  return share < (model.spec.text?.size ? LEAST_SHARE_BESIDE_SET_TEXTS : LEAST_PLOT_SHARE);
}

/** A size that the user has set gives way only where there would be no chart left to read. */
const LEAST_SHARE_BESIDE_SET_TEXTS = 0.1;

function withSmallerText(spec: ChartSpec, share: number): ChartSpec {
  const { size } = spec.text ?? {};
  return size ? { ...spec, text: { ...spec.text, size: shrunkFontSize(size, share) } } : spec;
}

function layOutTexts(
  table: Table,
  spec: ChartSpec,
  viewport: Viewport,
  palette?: Palette,
  options?: RenderOptions,
): ChartLayoutResult {
  const build = (size: Viewport, tickRoomPx?: number) =>
    buildRenderModel(table, spec, size, palette, { ...options, tickRoomPx });
  let current = viewport;
  let model = build(current);
  // A new size may move legends and wrap labels differently, which changes the room around the plot.
  for (let round = 0; round < 2; round++) {
    const next = viewportForFixedPlot(current, model);
    if (Math.abs(next.width - current.width) < 0.5 && Math.abs(next.height - current.height) < 0.5) break;
    current = next;
    model = build(current);
  }
  // Ticks get none of the room above the plot that is kept for arrows, or raising an arrow would change the axis under
  // it.
  const headroomPx = roughArrowHeadroomPx(current, model);
  if (headroomPx > 0) {
    const underArrows = build(current, usualTickRoomPx(model.spec, current) - headroomPx);
    if (!samePlain(valueAxes(underArrows), valueAxes(model))) {
      model = underArrows;
      current = viewportForFixedPlot(current, model);
    }
    // The search for the room of arrows takes long: most crowded ticks are found before it.
    const rough = scalesInPlot(model, roughPlotRect(current, model));
    if (tickLabelsCrowd(model, rough)) model = build(current, valueAxisLengthPx(rough));
  }
  const scales = buildScales(model, current);
  if (!tickLabelsCrowd(model, scales)) return { model, scales, viewport: current };

  const sparser = build(current, valueAxisLengthPx(scales));
  return { model: sparser, scales: buildScales(sparser, current), viewport: current };
}

/** The scales of a laid out chart; enough where only the viewport has changed. */
export function buildScales(model: RenderModel, viewport: Viewport): ChartScales {
  return scalesInPlot(model, plotRect(viewport, model));
}

/** The viewport in which the plot gets the size it is fixed to. */
export function viewportForFixedPlot(viewport: Viewport, model: RenderModel): Viewport {
  const fixed = fixedPlotSize(model.spec);
  if (!fixed) return viewport;
  if (model.spec.type === "donut") return viewportForFixedDonut(viewport, model);
  const { left, right, top, bottom } = computePlotInsets(viewport, model);
  return {
    width: fixed.width ? fixed.width + left + right : viewport.width,
    height: fixed.height ? fixed.height + top + bottom : viewport.height,
  };
}

const valueAxes = (model: RenderModel) => [
  model.yDomain,
  model.yTicks,
  model.yRightDomain,
  model.yRightTicks,
];
