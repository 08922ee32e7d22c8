import { type ChartSpec, isLineSpec } from "../../kernel/model/chartModel";
import {
  CATEGORY_TICK_PADDING_PX,
  categoryLabelRotation,
  fitLabelStride,
  labelStride,
  labelStrideIndices,
  TICK_LINE_HEIGHT_EM,
  topAxisTickPadding,
  wrapCategoryLabels,
} from "../../kernel/text/categoryLabels";
import { minHyphenWidth } from "../../kernel/text/textMeasure";
import { isScatterLike } from "../../kernel/values/pointTable";
import { graphicId } from "../graphicId";
import {
  axisHasVisibleParts,
  axisLabelFontSize,
  axisLabelsVisible,
  TICK_LABEL_PADDING_PX,
} from "../layout/axisParts";
import { categoryNameLines, categoryNames } from "../layout/categoryNames";
import { aboveAxisLabelRoom, belowAxisLabelRoom, besideAxisLabelRoom } from "../layout/labelRows";
import { mekkoColumns } from "../layout/mekkoColumns";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { AxisDrawing, AxisTick } from "./axisDrawing";

/** The axis under or over the columns; nothing when no part of it is visible. */
export function verticalCategoryAxis(model: RenderModel, scales: ChartScales): AxisDrawing | undefined {
  const { spec } = model;
  const axis = spec.axes?.x;
  if (!axisHasVisibleParts(axis)) return undefined;
  const isTop = scales.orientation === "top";
  const fontSize = axisLabelFontSize(axis);
  const labels = categoryNames(model);
  const { rotation, stride, linesOf } = categoryLabels(model, labels, scales.xCatBandwidth());
  const place = isTop ? scales.plot.top : scales.plot.bottom;
  return {
    key: "pv-axis-x",
    graphicId: graphicId.axis("x"),
    side: isTop ? "top" : "bottom",
    place,
    from: scales.plot.left,
    to: scales.plot.right,
    baseline: zeroLine(model, scales),
    axis,
    ticks: categoryTicks(
      spec,
      labelStrideIndices(labels.length, stride),
      categoryCentre(model, scales),
      linesOf,
    ),
    padding: isTop
      ? topAxisTickPadding(labels, fontSize) + aboveAxisLabelRoom(model)
      : CATEGORY_TICK_PADDING_PX + belowAxisLabelRoom(model),
    rotation,
    glides: false,
  };
}

/** The axis beside horizontal bars. */
export function horizontalCategoryAxis(model: RenderModel, scales: ChartScales): AxisDrawing | undefined {
  const { spec } = model;
  const axis = spec.axes?.x;
  if (!axisHasVisibleParts(axis)) return undefined;
  const isRight = scales.orientation === "left";
  const slotPx = scales.xCatBandwidth();
  const labels = categoryNames(model).map((name) => categoryNameLines(model, name, "width", slotPx));
  const lineCount = Math.max(1, ...labels.map((lines) => lines.length));
  const labelHeight = lineCount * axisLabelFontSize(axis) * TICK_LINE_HEIGHT_EM;
  const stride = axisLabelsVisible(axis) ? labelStride(labelHeight, slotPx) : 1;
  return {
    key: "pv-axis-horizontal-category",
    graphicId: graphicId.axis("x"),
    side: isRight ? "right" : "left",
    place: isRight ? scales.plot.right : scales.plot.left,
    from: scales.plot.top,
    to: scales.plot.bottom,
    baseline: zeroLine(model, scales),
    axis,
    ticks: categoryTicks(spec, labelStrideIndices(labels.length, stride), scales.xCat, (i) => labels[i]),
    padding: TICK_LABEL_PADDING_PX + besideAxisLabelRoom(model),
    glides: false,
  };
}

/** With values below 0, the line of the category axis runs at the 0: there the bars begin. */
export function zeroLine({ yDomain: [low, high], spec }: RenderModel, scales: ChartScales) {
  const hasBars = !isLineSpec(spec) && !isScatterLike(spec.type);
  return low < 0 && (high > 0 || (high === 0 && hasBars)) ? scales.toPixel(0, 0) : undefined;
}

/** Middle of a category, which in mekko charts has a width of its own. */
export function categoryCentre(model: RenderModel, scales: ChartScales): (index: number) => number {
  if (model.spec.type !== "mekko") return scales.xCat;
  const columns = mekkoColumns(model, scales);
  return (index) => (columns[index] ? columns[index].x + columns[index].width / 2 : Number.NaN);
}

/** How the labels fit into their slots: turned, thinned out or wrapped. */
function categoryLabels(model: RenderModel, labels: readonly string[], slotPx: number) {
  const { spec, wrapMaxWidthHint } = model;
  const axis = spec.axes?.x;
  // The categories of a mekko chart are written by its painter.
  if (spec.type === "mekko" || !axisLabelsVisible(axis)) return { stride: 1, linesOf: () => [] };
  const fontSize = axisLabelFontSize(axis);
  const storedRotation = axis?.labels?.style?.rotation;
  const rotation = categoryLabelRotation(storedRotation, labels, slotPx, fontSize);
  if (rotation) {
    const linesOf = (index: number) => categoryNameLines(model, labels[index], "height", slotPx);
    return { rotation, stride: 1, linesOf };
  }

  const isKeptFlat = storedRotation === 0;
  const stride = isKeptFlat
    ? labelStride(minHyphenWidth(fontSize), slotPx)
    : fitLabelStride(labels, slotPx, fontSize);
  const lines = wrapCategoryLabels(labels, slotPx, stride, fontSize, wrapMaxWidthHint, isKeptFlat);
  return { stride, linesOf: (index: number) => lines[index] };
}

function categoryTicks(
  spec: ChartSpec,
  indexes: readonly number[],
  centreOf: (index: number) => number,
  linesOf: (index: number) => readonly string[],
): AxisTick[] {
  const hidden = spec.axes?.x?.labels?.hidden ?? [];
  const hasIds = spec.type !== "mekko";
  return indexes.flatMap((index) => {
    const at = centreOf(index);
    if (!Number.isFinite(at)) return [];
    const id = hasIds && !hidden.includes(index) ? graphicId.axisTick("x", index) : undefined;
    return [{ key: String(index), at, lines: linesOf(index), graphicId: id }];
  });
}
