import type { Rect } from "../../base/rect";
import { tableToVegaRows } from "../../models/custom/customRows";
import { validateCustomSpec } from "../../models/custom/customRules";
import type { ChartLayer } from "../draw/layers";
import { computePlotInsets } from "../layout/plotInsets";
import type { RenderModel } from "../layout/renderModel";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";
import { fitDrawing, parseDrawing } from "./customSvg";
import { drawCustomChartError } from "./errorPanel";
import { loadCustomChartChunk } from "./loadVegaChunk";

/** The render that was started last in each marks layer; an older one that is still under way draws nothing. */
const latestRender = new WeakMap<SVGGElement, symbol>();

/**
 * Draws the chart that a Vega-Lite specification describes, or its errors. The former drawing stays until then.
 * `settle` is called when the drawing is done, unless a later paint has replaced it.
 */
export function renderCustomChart(marks: ChartLayer, model: RenderModel, settle?: () => void) {
  const render = Symbol();
  const layer = marks.node()!;
  latestRender.set(layer, render);
  drawingSteps(model).then((draw) => {
    if (latestRender.get(layer) !== render) return;
    marks.selectAll(".pv-custom, .pv-custom-error").remove();
    draw(marks);
    settle?.();
  });
}

/** Cancels a custom chart that is still being compiled. Every other chart that is painted into the layer calls it. */
export function cancelCustomChart(marks: ChartLayer) {
  latestRender.delete(marks.node()!);
}

/** Everything that takes time or can fail; what remains is to put the result into the layer. */
async function drawingSteps(model: RenderModel): Promise<(marks: ChartLayer) => void> {
  const { custom } = model.spec;
  const plot = customPlot(model);
  const error =
    (...lines: string[]) =>
    (marks: ChartLayer) =>
      drawCustomChartError(marks, plot, lines);
  if (custom?.grammar !== "vega-lite") return error("This custom chart is missing its Vega-Lite spec.");
  const check = validateCustomSpec(custom.spec);
  if (!check.ok) return error("This custom chart's spec was rejected:", ...check.errors);
  try {
    const { compileToSvg } = await loadCustomChartChunk();
    const markup = await compileToSvg(custom.spec, {
      rows: tableToVegaRows(model.table, custom),
      palette: customPalette(model),
      width: plot.width,
      height: plot.height,
      ground: model.ground,
      text: {
        fontFamily: model.spec.text?.family ?? DEFAULT_FONT_FAMILY,
        fontSize: model.spec.text?.size || undefined,
        color: model.spec.text?.color || undefined,
      },
    });
    const drawing = parseDrawing(markup);
    return (marks) => {
      if (!drawing) return;
      drawing.classList.add("pv-custom");
      fitDrawing(drawing, plot);
      marks.node()?.append(drawing);
    };
  } catch (failure) {
    return error(
      "Could not render this custom chart.",
      failure instanceof Error && failure.message ? failure.message : String(failure),
    );
  }
}

function customPlot(model: RenderModel): Rect {
  const { left, right, top, bottom } = computePlotInsets(model, model);
  return {
    x: left,
    y: top,
    width: Math.max(1, model.width - left - right),
    height: Math.max(1, model.height - top - bottom),
  };
}

/** The colours of the series come first. */
function customPalette({ series, palette }: RenderModel): string[] {
  return [...new Set([...series.map(({ color }) => color), ...palette])];
}
