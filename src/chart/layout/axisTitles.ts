import {
  type AxisName,
  type AxisTitleSlot,
  BOTTOM_AXIS_TITLE_SLOTS,
  type ChartSpec,
  isLeftOriented,
  isLineSpec,
  SIDE_AXIS_TITLE_SLOTS,
} from "../../kernel/model/chartModel";
import { resolveNumberFormat, specFormat } from "../../kernel/model/inheritedFormat";
import { formatNumber } from "../../kernel/model/numberFormat";
import { estimateTextWidth, widestLineWidth, wrapText } from "../../kernel/text/textMeasure";
import { isScatterLike } from "../../kernel/values/pointTable";
import { DEFAULT_FONT_FAMILY, DEFAULT_FONT_SIZE, lineHeightPx, TEXT_BLACK } from "../textDefaults";
import { axisLabelFontSize, isSideAxis, valueTickWriter } from "./axisParts";
import { formatTickNumber, numericXTicks } from "./numericTicks";
import type { RenderModel } from "./renderModel";

/** Distance between an axis title and what it stands beside. */
export const AXIS_TITLE_GAP_PX = 4;

/** The widest line of a flat title beside its axis. */
const MOST_BESIDE_EM = 7;
/** Half the width of a short number under a scatter or bubble chart. */
const NUMBER_REACH_PX = 20;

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

/** The title's rotation in degrees. */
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

function axisTitleText(spec: ChartSpec, axis: AxisName): string {
  return spec.axes?.[axis]?.title?.text?.trim() ?? "";
}

/** A long title that lies flat beside its axis is wrapped, or it would take most of the plot's width. */
export function axisTitleLines(spec: ChartSpec, axis: AxisName): string[] {
  const text = axisTitleText(spec, axis);
  const isFlatBeside = axisTitleRotation(spec, axis) === 0 && axisTitleSlot(spec, axis).startsWith("beside");
  const { fontSize } = axisTitleStyle(spec, axis);
  return isFlatBeside ? wrapText(text, MOST_BESIDE_EM * fontSize, fontSize) : [text];
}

export function hasAxisTitle({ spec, yRightDomain }: RenderModel, axis: AxisName): boolean {
  return (axis !== "y2" || yRightDomain !== undefined) && axisTitleText(spec, axis) !== "";
}

/** Width and height of the title as it is drawn. */
export function axisTitleSize(spec: ChartSpec, axis: AxisName): { w: number; h: number } {
  const { fontSize } = axisTitleStyle(spec, axis);
  const lines = axisTitleLines(spec, axis);
  const length = Math.ceil(widestLineWidth(lines, fontSize));
  const height = lineHeightPx(fontSize) * lines.length;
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
  const besideLabels = isLeftOriented(model.spec) ? (["end", "endBelow"] as const) : (["endBelow"] as const);
  const reaches = AXES.filter((axis) => hasTitleIn(model, axis, besideLabels)).map((axis) =>
    lastLabelReach(model, axis),
  );
  return widestTitle(model, ["end", "endBelow"], "w") + Math.max(0, ...reaches);
}

/** How far the last label of an axis under the plot reaches beyond the end of the axis. */
export function lastLabelReach(model: RenderModel, axis: AxisName): number {
  const { spec, table, categories, width, yTicks } = model;
  const fontSize = axisLabelFontSize(spec.axes?.[axis]);
  if (axis !== "x") {
    return widestLineWidth(yTicks.map(valueTickWriter(table, spec, "y", yTicks)), fontSize) / 2;
  }
  if (isScatterLike(spec.type)) {
    return Math.max(NUMBER_REACH_PX, estimateTextWidth(lastNumber(model), fontSize) / 2);
  }
  if (!isLineSpec(spec) || categories.length < 2) return 0;
  const slotPx = width / (categories.length - 1);
  return Math.min(slotPx, estimateTextWidth(categories[categories.length - 1], fontSize)) / 2;
}

/** The last number under a scatter or bubble chart, about as it will be drawn. */
function lastNumber(model: RenderModel): string {
  const { table, spec, width, height } = model;
  const { domain, decimals, grouping } = numericXTicks(model, {
    left: 0,
    right: width,
    top: 0,
    bottom: height,
  });
  const format = resolveNumberFormat(spec.axes?.x?.labels?.format, table) ?? specFormat(spec, "x");
  return format
    ? formatNumber(domain[1], format, { forceZero: true })
    : formatTickNumber(domain[1], decimals, grouping);
}

function widestTitle(model: RenderModel, slots: readonly AxisTitleSlot[], extent: "w" | "h"): number {
  const rooms = AXES.filter((axis) => hasTitleIn(model, axis, slots)).map(
    (axis) => axisTitleSize(model.spec, axis)[extent] + AXIS_TITLE_GAP_PX,
  );
  return Math.max(0, ...rooms);
}

const hasTitleIn = (model: RenderModel, axis: AxisName, slots: readonly AxisTitleSlot[]) =>
  hasAxisTitle(model, axis) && slots.includes(axisTitleSlot(model.spec, axis));
