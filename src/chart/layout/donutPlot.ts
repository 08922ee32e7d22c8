import { type DonutFit, fitDonutRadius, sliceLabelBoxes } from "../marks/donutFit";
import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { fixedPlotSize } from "./fixedPlotSize";
import { LEGEND_EDGE_PX, LEGEND_SIDE_MARGIN_PX } from "./legendBlock";
import { hasLegendOnSide, legendSideExtent } from "./legendLayout";
import type { PlotInsets, PlotRect, RenderModel, Viewport } from "./renderModel";

const MIN_RADIUS_PX = 4;
const MIN_ROOM_PX = 10;

/** The room that legends and captions take around a donut. */
export function donutInsets(model: RenderModel): PlotInsets {
  const beside = (side: "left" | "right") =>
    hasLegendOnSide(model, side) ? legendSideExtent(model, side) + LEGEND_SIDE_MARGIN_PX : 0;
  const beyond = (side: "top" | "bottom", captionPx: number) =>
    hasLegendOnSide(model, side)
      ? Math.max(LEGEND_EDGE_PX, captionPx) + legendSideExtent(model, side)
      : captionPx;
  return {
    left: beside("left"),
    right: beside("right"),
    top: beyond("top", captionBlockHeight(model.spec, model.width)),
    bottom: beyond("bottom", footnoteBlockHeight(model.spec, model.width)),
  };
}

/** Centre and radius in chart coordinates, as large as the labels around the donut let it be. */
export function donutLayout(viewport: Viewport, model: RenderModel): DonutFit {
  const { left, right, top, bottom } = donutInsets(model);
  const room = {
    width: Math.max(MIN_ROOM_PX, viewport.width - left - right),
    height: Math.max(MIN_ROOM_PX, viewport.height - top - bottom),
  };
  const fit = fitDonutRadius(sliceLabelBoxes(model), room, fixedPlotSize(model.spec)?.width);
  return { ...fit, cx: left + fit.cx, cy: top + fit.cy, radius: Math.max(MIN_RADIUS_PX, fit.radius) };
}

/** The square around the ring. */
export function donutBounds(viewport: Viewport, model: RenderModel): PlotRect {
  const { cx, cy, radius } = donutLayout(viewport, model);
  return { left: cx - radius, right: cx + radius, top: cy - radius, bottom: cy + radius };
}

/** The viewport that a donut of fixed size fills with its labels, legends and captions. */
export function viewportForFixedDonut(viewport: Viewport, model: RenderModel): Viewport {
  const { left, right, top, bottom } = donutInsets(model);
  const { width, height } = donutLayout(viewport, model).block;
  return { width: width + left + right, height: height + top + bottom };
}
