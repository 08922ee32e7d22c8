import {
  type AxisName,
  type AxisTitleSlot,
  BOTTOM_AXIS_TITLE_SLOTS,
  type ChartSpec,
  SIDE_AXIS_TITLE_SLOTS,
} from "../../kernel/model/chartModel";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_SIZE, lineHeightPx, TEXT_BLACK } from "../textDefaults";
import { isSideAxis } from "./axisParts";
import type { RenderModel } from "./renderModel";

/** Between an axis title and what it stands beside. */
export const AXIS_TITLE_GAP_PX = 4;

const AXES: readonly AxisName[] = ["x", "y", "y2"];

export interface AxisTitleStyle {
  readonly fontSize: number;
  readonly fontFamily: string;
  readonly fontWeight: "normal" | "bold";
  readonly color: string;
}

export function axisTitleStyle(spec: ChartSpec, axis: AxisName): AxisTitleStyle {
  const { title, labels } = spec.axes?.[axis] ?? {};
  return {
    fontSize: title?.style?.fontSize || DEFAULT_FONT_SIZE,
    fontFamily: title?.style?.fontFamily || labels?.style?.fontFamily || DEFAULT_FONT_FAMILY,
    fontWeight: title?.style?.fontWeight ?? "normal",
    color: title?.style?.color || labels?.style?.color || TEXT_BLACK,
  };
}

/** In degrees. */
export function axisTitleRotation(spec: ChartSpec, axis: AxisName): -90 | 0 | 90 {
  const rotation = spec.axes?.[axis]?.title?.rotation;
  return rotation === 90 || rotation === -90 ? rotation : 0;
}

/** Where the title of an axis may stand; the first slot is the default. */
export function axisTitleSlots(spec: ChartSpec, axis: AxisName): readonly AxisTitleSlot[] {
  if (!isSideAxis(spec, axis)) return BOTTOM_AXIS_TITLE_SLOTS;
  const isRotated = axisTitleRotation(spec, axis) !== 0;
  return SIDE_AXIS_TITLE_SLOTS.filter((slot) => isRotated || slot !== "aboveAxis");
}

export function axisTitleSlot(spec: ChartSpec, axis: AxisName): AxisTitleSlot {
  const slots = axisTitleSlots(spec, axis);
  const stored = spec.axes?.[axis]?.title?.position;
  return stored && slots.includes(stored) ? stored : slots[0];
}

export function axisTitleText(spec: ChartSpec, axis: AxisName): string {
  return spec.axes?.[axis]?.title?.text?.trim() ?? "";
}

export function hasAxisTitle({ spec, yRightDomain }: RenderModel, axis: AxisName): boolean {
  return (axis !== "y2" || yRightDomain !== undefined) && axisTitleText(spec, axis) !== "";
}

/** Width and height of the title as it is drawn. */
export function axisTitleSize(spec: ChartSpec, axis: AxisName): { w: number; h: number } {
  const { fontSize } = axisTitleStyle(spec, axis);
  const length = Math.ceil(estimateTextWidth(axisTitleText(spec, axis), fontSize));
  const height = lineHeightPx(fontSize);
  return axisTitleRotation(spec, axis) === 0 ? { w: length, h: height } : { w: height, h: length };
}

/** Room that a title takes beyond the labels of its axis. */
export function axisTitleBand(model: RenderModel, axis: AxisName): number {
  if (!hasAxisTitle(model, axis)) return 0;
  const slot = axisTitleSlot(model.spec, axis);
  const { w, h } = axisTitleSize(model.spec, axis);
  if (slot.startsWith("below")) return h + AXIS_TITLE_GAP_PX;
  const isRotated = axisTitleRotation(model.spec, axis) !== 0;
  const standsBeside = slot.startsWith("beside") || (slot === "above" && isRotated);
  return standsBeside ? w + AXIS_TITLE_GAP_PX : 0;
}

/** Room over the plot for titles that stand above their axis. */
export function aboveTitleRoom(model: RenderModel): number {
  return widestTitle(model, ["above", "aboveAxis"], "h");
}

/** Room right of the plot for titles that stand at the end of their axis. */
export function endTitleRoom(model: RenderModel): number {
  return widestTitle(model, ["end", "endBelow"], "w");
}

function widestTitle(model: RenderModel, slots: readonly AxisTitleSlot[], extent: "w" | "h"): number {
  const rooms = AXES.filter(
    (axis) => hasAxisTitle(model, axis) && slots.includes(axisTitleSlot(model.spec, axis)),
  ).map((axis) => axisTitleSize(model.spec, axis)[extent] + AXIS_TITLE_GAP_PX);
  return Math.max(0, ...rooms);
}
