import type { Point } from "../../base/rect";
import { type AxisName, chartOrientation, isLeftOriented } from "../../kernel/model/chartModel";
import { lineHeightPx } from "../textDefaults";
import {
  categoryAxisBandHeight,
  categoryAxisBandWidth,
  topTickOverhang,
  valueAxisBandHeight,
  valueAxisBandPx,
  valueAxisBandWidth,
} from "./axisBands";
import { isSideAxis } from "./axisParts";
import {
  AXIS_TITLE_GAP_PX,
  axisTitleBand,
  axisTitleRotation,
  axisTitleSize,
  axisTitleSlot,
  axisTitleStyle,
  hasAxisTitle,
  lastLabelReach,
} from "./axisTitles";
import { aboveAxisLabelRoom, belowAxisLabelRoom, labelsOverColumns } from "./labelRows";
import type { PlotRect, RenderModel } from "./renderModel";
import { sideSeriesLabelWidth } from "./sideSeriesLabels";

/** The centre of a title, and the degrees it is turned by. */
export interface AxisTitlePosition extends Point {
  readonly rotate: -90 | 0 | 90;
  readonly anchor: "middle";
}

/** Where the title of an axis stands; nothing without a title. */
export function axisTitlePosition(
  model: RenderModel,
  plot: PlotRect,
  axis: AxisName,
): AxisTitlePosition | undefined {
  if (!hasAxisTitle(model, axis)) return undefined;
  const place = isSideAxis(model.spec, axis) ? sideTitlePlace : bottomTitlePlace;
  return {
    ...place(model, plot, axis),
    rotate: axisTitleRotation(model.spec, axis),
    anchor: "middle",
  };
}

/** The place outside the middle of an axis, beyond its labels. */
function defaultAxisTitleAnchor(model: RenderModel, plot: PlotRect, axis: AxisName): Point {
  const outsidePx = titleDepthPx(model, axis);
  const middle = centreOf(plot);
  const orientation = chartOrientation(model.spec);
  if (orientation === "left" || orientation === "right") {
    if (axis === "y") return { x: middle.x, y: plot.bottom + valueAxisBandHeight(model, "y") + outsidePx };
    if (axis === "y2") return { x: middle.x, y: plot.top - valueAxisBandHeight(model, "y2") - outsidePx };
    const bandPx = categoryAxisBandWidth(model, Math.max(1, plot.bottom - plot.top)) + outsidePx;
    return { x: orientation === "left" ? plot.right + bandPx : plot.left - bandPx, y: middle.y };
  }
  if (axis === "y") return { x: plot.left - valueAxisBandWidth(model, "y") - outsidePx, y: middle.y };
  if (axis === "y2") return { x: plot.right + valueAxisBandWidth(model, "y2") + outsidePx, y: middle.y };
  const bandPx = categoryAxisBandHeight(model, Math.max(1, plot.right - plot.left)) + outsidePx;
  return {
    x: middle.x,
    y:
      orientation === "top"
        ? plot.top - bandPx - aboveAxisLabelRoom(model)
        : plot.bottom + bandPx + belowAxisLabelRoom(model),
  };
}

function sideTitlePlace(model: RenderModel, plot: PlotRect, axis: AxisName): Point {
  const { spec } = model;
  const slot = axisTitleSlot(spec, axis);
  const { w, h } = axisTitleSize(spec, axis);
  const isRotated = axisTitleRotation(spec, axis) !== 0;
  const anchor = defaultAxisTitleAnchor(model, plot, axis);
  const middle = centreOf(plot);
  const outward = anchor.x > middle.x ? 1 : -1;
  const bandEdgeX = anchor.x - outward * titleDepthPx(model, axis);
  const besideX = bandEdgeX + outward * (AXIS_TITLE_GAP_PX + w / 2);
  // A turned title lies along the plot's edge; a flat one is centred on the corner.
  const insetPx = isRotated ? h / 2 : 0;
  if (slot === "besideTop") return { x: besideX, y: plot.top + insetPx };
  if (slot === "besideMiddle") return { x: besideX, y: middle.y };
  if (slot === "besideBottom") return { x: besideX, y: plot.bottom - insetPx };

  const y = plot.top - roomAbovePlot(model, plot) - AXIS_TITLE_GAP_PX - h / 2;
  if (slot === "aboveAxis") return { x: outward === 1 ? plot.right : plot.left, y };
  return { x: isRotated ? besideX : bandEdgeX - (outward * w) / 2, y };
}

function bottomTitlePlace(model: RenderModel, plot: PlotRect, axis: AxisName): Point {
  const slot = axisTitleSlot(model.spec, axis);
  const { w, h } = axisTitleSize(model.spec, axis);
  const anchor = defaultAxisTitleAnchor(model, plot, axis);
  const middle = centreOf(plot);
  const outward = anchor.y > middle.y ? 1 : -1;
  const axisY = outward === 1 ? plot.bottom : plot.top;
  const bandEdgeY = anchor.y - outward * titleDepthPx(model, axis);
  const secondAxisPx = isSideAxis(model.spec, "y2") && model.yRightDomain ? valueAxisBandPx(model, "y2") : 0;
  const namesPx = sideSeriesLabelWidth(model, "end");
  const endX = plot.right + secondAxisPx + namesPx + AXIS_TITLE_GAP_PX + w / 2;
  // There, the names of the categories stand beside the plot.
  const isBesideNames = isLeftOriented(model.spec);
  if (slot === "end" && isBesideNames) {
    return {
      x: endX + lastLabelReach(model, axis),
      y: axisY + outward * Math.max(h, Math.abs(bandEdgeY - axisY) - h / 2),
    };
  }
  if (slot === "end") return { x: endX, y: axisY };
  if (slot === "endBelow") {
    return { x: endX + lastLabelReach(model, axis), y: (axisY + bandEdgeY) / 2 };
  }

  const y = bandEdgeY + outward * (AXIS_TITLE_GAP_PX + h / 2);
  if (slot === "belowStart") return { x: plot.left + w / 2, y };
  return { x: slot === "belowEnd" ? plot.right - w / 2 : middle.x, y };
}

/** Height of everything between the plot and the titles above it. */
function roomAbovePlot(model: RenderModel, plot: PlotRect): number {
  const orientation = chartOrientation(model.spec);
  if (orientation === "bottom") return Math.max(topTickOverhang(model), labelsOverColumns(model));
  if (orientation === "top") {
    return categoryAxisBandHeight(model, Math.max(1, plot.right - plot.left)) + axisTitleBand(model, "x");
  }
  return (model.yRightDomain ? valueAxisBandHeight(model, "y2") : 0) + axisTitleBand(model, "y2");
}

/** Distance from the outer edge of an axis to the middle of a horizontal title beyond it. */
function titleDepthPx(model: RenderModel, axis: AxisName): number {
  return AXIS_TITLE_GAP_PX + lineHeightPx(axisTitleStyle(model.spec, axis).fontSize) / 2;
}

function centreOf(plot: PlotRect): Point {
  return { x: (plot.left + plot.right) / 2, y: (plot.top + plot.bottom) / 2 };
}
