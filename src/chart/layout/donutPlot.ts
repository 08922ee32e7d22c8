import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { fixedPlotSize } from "./fixedPlotSize";
import { hasLegendOnSide, LEGEND_EDGE_PX, LEGEND_SIDE_MARGIN_PX, legendSideExtent } from "./legendLayout";
import type { PlotInsets, PlotRect, RenderModel, Viewport } from "./renderModel";

const MIN_RADIUS_PX = 4;

/** What legends and captions take around a donut. */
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

/** The square around the ring. */
export function donutBounds(viewport: Viewport, model: RenderModel): PlotRect {
  const { left, right, top, bottom } = donutInsets(model);
  const widthPx = Math.max(10, viewport.width - left - right);
  const heightPx = Math.max(10, viewport.height - top - bottom);
  const side = fixedPlotSize(model.spec)?.width ?? Math.min(widthPx, heightPx);
  const radius = Math.max(MIN_RADIUS_PX, side / 2);
  const x = left + widthPx / 2;
  const y = top + heightPx / 2;
  return { left: x - radius, right: x + radius, top: y - radius, bottom: y + radius };
}
