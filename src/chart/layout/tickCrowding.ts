/*
 * Reports whether a value axis has become too short for the labels of its ticks. Both value axes
 * are held against the same length, that of the plot in the direction in which the values run, and
 * one axis without room is enough. Hidden labels or fewer than two ticks can't crowd.
 */
import { LABEL_GAP_PX } from "../../kernel/text/categoryLabels";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import {
  axisLabelFontSize,
  axisLabelsVisible,
  drawnAxisSpec,
  isSideAxis,
  type ValueAxisName,
  valueTickWriter,
} from "./axisParts";
import type { ChartScales, RenderModel } from "./renderModel";

/** True when captions, legends and long labels have left the plot too small for its tick labels. */
export function tickLabelsCrowd(model: RenderModel, scales: ChartScales): boolean {
  const lengthPx = valueAxisLengthPx(scales);
  return (
    needsMoreThan(lengthPx, model, "y", model.yTicks) ||
    needsMoreThan(lengthPx, model, "y2", model.yRightTicks ?? [])
  );
}

export function valueAxisLengthPx({ plot, orientation }: ChartScales): number {
  const isHorizontal = orientation === "left" || orientation === "right";
  return isHorizontal ? plot.right - plot.left : plot.bottom - plot.top;
}

function needsMoreThan(
  lengthPx: number,
  model: RenderModel,
  name: ValueAxisName,
  ticks: readonly number[],
): boolean {
  const axis = drawnAxisSpec(model, name);
  if (!axisLabelsVisible(axis) || ticks.length < 2) return false;
  const fontSize = axisLabelFontSize(axis);
  // Labels on a side axis lie above one another, so their height counts: five ticks at 10 px need
  // 10 * 1.2 * 4 = 48 px.
  if (isSideAxis(model.spec, name)) return fontSize * 1.2 * (ticks.length - 1) > lengthPx;
  const texts = ticks.map(valueTickWriter(model.table, model.spec, name, ticks));
  return (widestLineWidth(texts, fontSize) + LABEL_GAP_PX) * (ticks.length - 1) > lengthPx;
}
