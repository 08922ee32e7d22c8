/*
 * Puts one SVG into the host and returns a function that lays out, paints and then crops a chart
 * in it. Later calls reuse the same SVG and layers, so the latest chart sets the final size.
 */
import { drawCaptions } from "../src/chart/draw/captions";
import { measureContentBounds } from "../src/chart/draw/contentBounds";
import { createChartLayers } from "../src/chart/draw/layers";
import { createSvgElement } from "../src/chart/draw/svgElements";
import { withoutTransitions } from "../src/chart/draw/transitions";
import { fitChartLayout } from "../src/chart/layout/fitLayout";
import type { Viewport } from "../src/chart/layout/renderModel";
import { paintChart } from "../src/chart/paintChart";
import type { ChartModel } from "../src/kernel/model/chartModel";

/** A chart as an editor shows it. The same figure can draw one document after the other. */
export function chartFigure(host: HTMLElement, size: Viewport): (chart: ChartModel) => void {
  const svg = host.appendChild(createSvgElement("svg", { ...size, overflow: "visible" }));
  const layers = createChartLayers(svg);
  return ({ table, spec }) => {
    const { model, scales, viewport } = fitChartLayout(table, spec, size);
    paintChart(layers, model, scales);
    // Bounds are measured on the drawn SVG, so painting has to come first. Captions are drawn
    // through the callback, once a frame is known.
    const { x, y, width, height } = measureContentBounds(svg, viewport, scales.plot, (frame) =>
      withoutTransitions(() => drawCaptions(layers.overlays, model, frame)),
    );
    svg.setAttribute("width", String(width));
    svg.setAttribute("height", String(height));
    // The viewBox has the same width and height as the element, which keeps the scale at 1 while x
    // and y move the origin.
    svg.setAttribute("viewBox", `${x} ${y} ${width} ${height}`);
  };
}
