import { chartOrientation } from "../../kernel/model/chartModel";
import { annotationHeadroom, outwardSide } from "./annotationHeadroom";
import {
  categoryAxisBandHeight,
  categoryAxisBandWidth,
  PLOT_MARGIN_PX,
  TOP_MARGIN_PX,
  topTickOverhang,
  valueAxisBandHeight,
  valueAxisBandWidth,
} from "./axisBands";
import { aboveTitleRoom, axisTitleBand, endTitleRoom } from "./axisTitles";
import { captionBlockHeight, footnoteBlockHeight } from "./captionLayout";
import { donutBounds, donutInsets } from "./donutPlot";
import { fixedPlotSize } from "./fixedPlotSize";
import { aboveAxisLabelRoom, belowAxisLabelRoom, topLabelHeadroom } from "./labelRows";
import { clearanceBesideBars, clearanceBesideColumns } from "./legendClearance";
import { legendSideExtent } from "./legendLayout";
import type { PlotInsets, PlotRect, RenderModel, Viewport } from "./renderModel";
import { scalesInPlot } from "./scales";
import { sideSeriesLabelWidth } from "./sideSeriesLabels";

const computed = new WeakMap<RenderModel, { viewport: Viewport; insets: PlotInsets }>();

/** Everything drawn around the plot, added up side by side. */
export function computePlotInsets(viewport: Viewport, model: RenderModel): PlotInsets {
  const last = computed.get(model);
  if (last && last.viewport.width === viewport.width && last.viewport.height === viewport.height) {
    return last.insets;
  }
  const insets = withAnnotationHeadroom(insetsOfParts(viewport, model), viewport, model);
  computed.set(model, { viewport, insets });
  return insets;
}

/** Where the plot stands in a viewport. */
export function plotRect(viewport: Viewport, model: RenderModel): PlotRect {
  return model.spec.type === "donut"
    ? donutBounds(viewport, model)
    : rectInside(viewport, model, computePlotInsets(viewport, model));
}

/** The room a donut and its outside labels may fill. */
export function donutPlotRect(viewport: Viewport, model: RenderModel): PlotRect {
  const { left, right, top, bottom } = donutInsets(model);
  return {
    left,
    top,
    right: Math.max(left + 1, viewport.width - right),
    bottom: Math.max(top + 1, viewport.height - bottom),
  };
}

function rectInside(
  viewport: Viewport,
  model: RenderModel,
  { left, right, top, bottom }: PlotInsets,
): PlotRect {
  const fixed = fixedPlotSize(model.spec);
  return {
    left,
    top,
    right: fixed?.width ? left + fixed.width : Math.max(left + 1, viewport.width - right),
    bottom: fixed?.height ? top + fixed.height : Math.max(top + 1, viewport.height - bottom),
  };
}

function withAnnotationHeadroom(insets: PlotInsets, viewport: Viewport, model: RenderModel): PlotInsets {
  const side = outwardSide(model.spec);
  const raised = (headroomPx: number) => ({ ...insets, [side]: insets[side] + headroomPx });
  const length = side === "top" || side === "bottom" ? "height" : "width";
  const maxPx = Math.max(viewport[length], fixedPlotSize(model.spec)?.[length] ?? 0) / 2;
  return raised(
    annotationHeadroom(model, maxPx, (headroomPx) =>
      scalesInPlot(model, rectInside(viewport, model, raised(headroomPx))),
    ),
  );
}

function insetsOfParts(viewport: Viewport, model: RenderModel): PlotInsets {
  const { spec } = model;
  const top = TOP_MARGIN_PX + captionBlockHeight(spec, viewport.width);
  const bottom = footnoteBlockHeight(spec, viewport.width);
  if (spec.type === "donut") return donutInsets(model);
  if (spec.type === "custom") {
    return { left: PLOT_MARGIN_PX, right: PLOT_MARGIN_PX, top, bottom: PLOT_MARGIN_PX + bottom };
  }
  const orientation = chartOrientation(spec);
  const around = {
    top: top + legendSideExtent(model, "top"),
    bottom: bottom + legendSideExtent(model, "bottom"),
  };
  return orientation === "left" || orientation === "right"
    ? horizontalInsets(model, orientation, around)
    : verticalInsets(viewport, model, orientation, around);
}

/** `around` is what captions and legends take at the top and the bottom. */
function horizontalInsets(
  model: RenderModel,
  orientation: "left" | "right",
  around: { top: number; bottom: number },
): PlotInsets {
  const categoryBandPx = categoryAxisBandWidth(model) + axisTitleBand(model, "x");
  const isLeft = orientation === "left";
  return {
    left:
      (isLeft ? PLOT_MARGIN_PX : categoryBandPx) +
      legendSideExtent(model, "left") +
      clearanceBesideBars(model, "left"),
    right:
      (isLeft ? categoryBandPx : PLOT_MARGIN_PX) +
      legendSideExtent(model, "right") +
      clearanceBesideBars(model, "right") +
      endTitleRoom(model),
    top: around.top + valueAxisBandHeight(model, "y2") + axisTitleBand(model, "y2") + aboveTitleRoom(model),
    bottom: around.bottom + valueAxisBandHeight(model, "y") + axisTitleBand(model, "y"),
  };
}

function verticalInsets(
  viewport: Viewport,
  model: RenderModel,
  orientation: "top" | "bottom",
  around: { top: number; bottom: number },
): PlotInsets {
  let left =
    valueAxisBandWidth(model, "y") +
    axisTitleBand(model, "y") +
    legendSideExtent(model, "left") +
    sideSeriesLabelWidth(model, "start");
  let right =
    valueAxisBandWidth(model, "y2") +
    axisTitleBand(model, "y2") +
    legendSideExtent(model, "right") +
    sideSeriesLabelWidth(model, "end") +
    endTitleRoom(model);
  const widthLeft = () => Math.max(1, viewport.width - left - right);
  left += clearanceBesideColumns(model, "left", widthLeft());
  right += clearanceBesideColumns(model, "right", widthLeft());
  const plotWidthPx = widthLeft();
  const categoryBandPx = categoryAxisBandHeight(model, plotWidthPx) + axisTitleBand(model, "x");
  const isTop = orientation === "top";
  return {
    left,
    right,
    top:
      around.top +
      topLabelHeadroom(model) +
      topTickOverhang(model) +
      aboveTitleRoom(model) +
      (isTop ? categoryBandPx + aboveAxisLabelRoom(model) : 0),
    bottom: around.bottom + belowAxisLabelRoom(model) + (isTop ? PLOT_MARGIN_PX : categoryBandPx),
  };
}
