/*
 * Builds the axes of a chart from its scales and hands them on for drawing. The orientation of the
 * scales decides which builder makes the category axis, the value axes join it in one list, and
 * grid lines and the plot box are drawn beforehand. Titles come last, in a group of their own
 * within the axes layer. Box and titles are joined by key, so a repaint updates what is there and
 * removes what is no longer listed.
 */
import { showsPlotBox } from "../../kernel/model/chartModel";
import { lineStroke } from "../../kernel/model/styles";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { axisTitlePosition } from "../layout/axisTitlePosition";
import { axisTitleLines, axisTitleStyle } from "../layout/axisTitles";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { drawAxisGroups } from "./axisDrawing";
import { horizontalCategoryAxis, verticalCategoryAxis } from "./categoryAxis";
import { drawGridLines } from "./gridLines";
import { type ChartLayer, ensureLayerGroup } from "./layers";
import { setMultilineText } from "./svgText";
import { joinByKey } from "./transitions";
import { numericXAxis, valueAxes } from "./valueAxis";

/** Draws grid lines, axes, their titles and the box around the plot. */
export function drawAxes(grid: ChartLayer, axes: ChartLayer, model: RenderModel, scales: ChartScales) {
  const isHorizontal = scales.orientation === "left" || scales.orientation === "right";
  const categoryAxis = isHorizontal
    ? horizontalCategoryAxis(model, scales)
    : scales.xNumeric
      ? numericXAxis(model, scales)
      : verticalCategoryAxis(model, scales);

  drawGridLines(grid, model, scales);
  drawPlotBox(axes, model, scales);
  // One call has to get all the axes, because it removes those that aren't in its list; the
  // category axis may be missing.
  const drawings = [...(categoryAxis ? [categoryAxis] : []), ...valueAxes(model, scales)];
  // Bubbles near the ends of the axes cover some of their figures.
  drawAxisGroups(axes, drawings, model.spec.type === "bubble" ? model.ground : undefined);
  drawAxisTitles(axes, model, scales);
}

/**
 * An empty list takes away the box of an earlier paint. The line style of the x axis counts first,
 * that of the y axis only where x has none.
 */
function drawPlotBox(layer: ChartLayer, { spec }: RenderModel, { plot }: ChartScales) {
  const { left, top, right, bottom } = plot;
  const { stroke, strokeWidth, strokeDasharray } = lineStroke(
    spec.axes?.x?.line?.style ?? spec.axes?.y?.line?.style,
    1,
  );
  joinByKey(layer, "path.pv-plot-box", showsPlotBox(spec) ? [{ key: "box" }] : [], () => ({
    d: `M${left},${top}H${right}V${bottom}H${left}Z`,
    fill: "none",
    stroke,
    "stroke-width": strokeWidth,
    "stroke-dasharray": strokeDasharray,
  }));
}

function drawAxisTitles(layer: ChartLayer, model: RenderModel, scales: ChartScales) {
  // An axis without a position for its title drops out here, which also removes a title drawn
  // earlier.
  const titles = (["x", "y", "y2"] as const).flatMap((axis) => {
    const position = axisTitlePosition(model, scales.plot, axis);
    return position ? [{ key: axis, position }] : [];
  });
  joinByKey(ensureLayerGroup(layer, "pv-axis-titles"), "text.pv-axis-title", titles, ({ key, position }) => {
    const { x, y, rotate } = position;
    const style = axisTitleStyle(model.spec, key);
    return {
      transform: `translate(${x},${y})${rotate ? ` rotate(${rotate})` : ""}`,
      "text-anchor": "middle",
      "dominant-baseline": "central",
      fill: style.color,
      "font-size": style.fontSize,
      "font-family": style.fontFamily,
      "font-weight": style.fontWeight,
      [GRAPHIC_ID_ATTRIBUTE]: graphicId.axisTitle(key),
    };
  }).each(function ({ key }) {
    const size = axisTitleStyle(model.spec, key).fontSize;
    // The transform already puts the origin at the title's place, so the lines stand at x 0.
    setMultilineText(this, { text: axisTitleLines(model.spec, key).join("\n"), size, x: 0 });
  });
}
