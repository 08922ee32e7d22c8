import type { LabelPosition, TextStyle } from "../../kernel/model/chartModel";
import { valueAxisBandPx } from "../layout/axisBands";
import { barGroupWidth, isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { labelFontSize, sideLabelGap } from "./labelGeometry";
import { measureText } from "./labelPlacement";

const GAP_PX = 4;

/**
 * Whether a label at a position has room there, before the labels and bars next to it and before what stands at the
 * edge of the plot.
 */
export function hasRoomAt(
  model: RenderModel,
  scales: ChartScales,
  position: LabelPosition = "auto",
  { text, style }: { text: string; style?: TextStyle },
): boolean {
  const roomPx = roomAt(model, scales, position);
  if (roomPx === undefined) return true;
  const fontSize = labelFontSize(style);
  const { width, height } = measureText(text, fontSize);
  if (isHorizontalChart(scales)) return height <= roomPx;
  return width + (isBeside(position) ? sideLabelGap(fontSize, GAP_PX) : 0) <= roomPx;
}

/** Across the bars; nothing where labels of any size may stand. */
function roomAt(model: RenderModel, scales: ChartScales, position: LabelPosition): number | undefined {
  const stepPx = scales.xCatBandwidth();
  const betweenPx = stepPx - barGroupWidth(model, scales);
  const isAtEnd = position === "above" || position === "below";
  if (isHorizontalChart(scales)) {
    if (!isAtEnd) return undefined;
    return position === "below" && valueAxisBandPx(model, "y") > 0 ? betweenPx / 2 : betweenPx;
  }
  if (isAtEnd) return stepPx;
  if (!isBeside(position)) return undefined;
  const isEdgeTaken = valueAxisBandPx(model, position === "left" ? "y" : "y2") > 0;
  return isEdgeTaken ? betweenPx / 2 : betweenPx;
}

export const isBeside = (position: LabelPosition | undefined): position is "left" | "right" =>
  position === "left" || position === "right";
