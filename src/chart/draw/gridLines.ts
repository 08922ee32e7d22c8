/*
 * Paints the grid behind a chart in one pass. Categories and value ticks become plain line
 * records, and a join matches these by key to the SVG lines of the grid layer. Both kinds go
 * through one helper, which picks the direction from the chart's orientation and leaves out
 * positions that are not finite.
 */
import { lineStroke } from "../../kernel/model/styles";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { GRID_COLOR } from "../inks";
import { axisGridVisible, drawnAxisSpec } from "../layout/axisParts";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { categoryCentre } from "./categoryAxis";
import type { ChartLayer } from "./layers";
import { joinByKey } from "./transitions";
import { visibleValueTicks } from "./valueAxis";

export interface GridLine {
  key: string;
  /**
   * The axis whose grid the line belongs to, not its direction: with a horizontal orientation, an
   * "x" line runs from left to right.
   */
  axis: "x" | "y";
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  stroke: string;
  strokeWidth: number;
  strokeDasharray: string | null;
}

export function drawGridLines(grid: ChartLayer, model: RenderModel, scales: ChartScales) {
  joinByKey(grid, "line.pv-axis-grid-line", gridLineItems(model, scales), (line) => ({
    class: `pv-axis-grid-line pv-axis-grid-${line.axis}`,
    x1: line.x1,
    y1: line.y1,
    x2: line.x2,
    y2: line.y2,
    fill: "none",
    stroke: line.stroke,
    "stroke-width": line.strokeWidth,
    "stroke-dasharray": line.strokeDasharray,
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.gridLine(line.axis),
  }));
}

/** One line per category and per tick of the first value axis, as far as their grids are on. */
function gridLineItems(model: RenderModel, scales: ChartScales): GridLine[] {
  const { plot, orientation } = scales;
  const isHorizontal = orientation === "left" || orientation === "right";
  const { x, y } = model.spec.axes ?? {};
  // The right axis lends its grid only when that of y is off, so the two never draw together.
  const valueAxis = axisGridVisible(y) ? y : scales.yRight && drawnAxisSpec(model, "y2");

  const line = (axis: "x" | "y", key: string, at: number): GridLine[] => {
    if (!Number.isFinite(at)) return [];
    const style = (axis === "x" ? x : valueAxis)?.grid?.style;
    const ends =
      (axis === "x") === isHorizontal
        ? { x1: plot.left, y1: at, x2: plot.right, y2: at }
        : { x1: at, y1: plot.top, x2: at, y2: plot.bottom };
    return [{ key, axis, ...ends, ...lineStroke({ ...style, color: style?.color || GRID_COLOR }, 1) }];
  };

  const centreOf = categoryCentre(model, scales);
  const ticks = axisGridVisible(valueAxis) ? visibleValueTicks(model, scales) : [];
  // The prefix keeps category 0 and tick 0 apart, as "x:0" and "y:0", in the one join they share.
  return [
    ...(axisGridVisible(x) ? model.categories.flatMap((_, i) => line("x", `x:${i}`, centreOf(i))) : []),
    ...ticks.flatMap((tick) => line("y", `y:${tick}`, scales.toPixel(0, tick))),
  ];
}
