import { chartOrientation, isLineSpec } from "../../kernel/model/chartModel";
import { barRatios } from "../../kernel/values/barRatios";
import { hasArrows } from "../annotations/arrows";
import { hundredMarkerReach } from "../marks/hundredMarker";
import { axisLabelsVisible } from "./axisParts";
import { lastLabelReach } from "./axisTitles";
import { endLabelOverhang } from "./labelRows";
import { hasLegendOnSide } from "./legendLayout";
import type { RenderModel } from "./renderModel";

type Side = "left" | "right";

/** Closer than this, the name of a category and an entry of the legend read as one row. */
const NAMES_GAP_PX = 20;

/** Distance between a horizontal chart and the legend on one of its sides, for the texts in between. */
export function clearanceBesideBars(model: RenderModel, side: Side): number {
  const { spec } = model;
  if (!hasLegendOnSide(model, side)) return 0;
  const isAtEnds = chartOrientation(spec) === side;
  if (!isAtEnds) return axisLabelsVisible(spec.axes?.x) ? NAMES_GAP_PX : 0;
  // Arrows stand beyond the labels, and have room of their own.
  return hasArrows(model) ? 0 : endLabelOverhang(model);
}

/** The same beside columns and lines, where the mark of the 100 % or the last name reaches out of the plot. */
export function clearanceBesideColumns(model: RenderModel, side: Side, plotWidthPx: number): number {
  if (!hasLegendOnSide(model, side)) return 0;
  const { spec, categories, series } = model;
  if (isLineSpec(spec)) return side === "right" ? Math.ceil(lastLabelReach(model, "x")) : 0;
  const slotPx = plotWidthPx / Math.max(1, categories.length);
  const besideColumnPx = (slotPx * (1 - barRatios(spec, series.length).singleBarRatio)) / 2;
  return Math.max(0, Math.ceil(hundredMarkerReach(model, side) - besideColumnPx));
}
