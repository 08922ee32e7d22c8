import { isLineSpec } from "../../kernel/model/chartModel";
import { isScatterLike } from "../../kernel/values/pointTable";
import { graphicId } from "../graphicId";
import { categoryLabelPadding } from "../layout/axisBands";
import { axisHasVisibleParts, axisLabelsVisible, TICK_LABEL_PADDING_PX } from "../layout/axisParts";
import { layoutCategoryNames } from "../layout/categoryNames";
import { aboveAxisLabelRoom, belowAxisLabelRoom, besideAxisLabelRoom } from "../layout/labelRows";
import { mekkoColumns } from "../layout/mekkoColumns";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { AxisDrawing, AxisTick } from "./axisDrawing";

/** The axis under or over the columns; nothing when no part of it is visible. */
export function verticalCategoryAxis(model: RenderModel, scales: ChartScales): AxisDrawing | undefined {
  const axis = model.spec.axes?.x;
  if (!axisHasVisibleParts(axis)) return undefined;
  const isTop = scales.orientation === "top";
  const names = shownNames(model, scales);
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
    ticks: categoryTicks(model, categoryCentre(model, scales), names?.lines),
    fontSize: names?.fontSize,
    padding: categoryLabelPadding(model) + (isTop ? aboveAxisLabelRoom(model) : belowAxisLabelRoom(model)),
    rotation: names?.rotation,
    glides: false,
  };
}

/** The axis beside horizontal bars. */
export function horizontalCategoryAxis(model: RenderModel, scales: ChartScales): AxisDrawing | undefined {
  const axis = model.spec.axes?.x;
  if (!axisHasVisibleParts(axis)) return undefined;
  const isRight = scales.orientation === "left";
  const names = shownNames(model, scales);
  return {
    key: "pv-axis-horizontal-category",
    graphicId: graphicId.axis("x"),
    side: isRight ? "right" : "left",
    place: isRight ? scales.plot.right : scales.plot.left,
    from: scales.plot.top,
    to: scales.plot.bottom,
    baseline: zeroLine(model, scales),
    axis,
    ticks: categoryTicks(model, scales.xCat, names?.lines),
    fontSize: names?.fontSize,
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

/** The painter of a mekko chart writes its own names. */
const shownNames = (model: RenderModel, scales: ChartScales) =>
  model.spec.type !== "mekko" && axisLabelsVisible(model.spec.axes?.x)
    ? layoutCategoryNames(model, scales.xCatBandwidth())
    : undefined;

/** One for each name that is shown; without names, one for each category. */
function categoryTicks(
  { spec, categories }: RenderModel,
  centreOf: (index: number) => number,
  names: readonly (readonly string[])[] = categories.map(() => [""]),
): AxisTick[] {
  const hidden = spec.axes?.x?.labels?.hidden ?? [];
  const hasIds = spec.type !== "mekko";
  return names.flatMap((lines, index) => {
    const at = centreOf(index);
    if (lines.length === 0 || !Number.isFinite(at)) return [];
    const id = hasIds && !hidden.includes(index) ? graphicId.axisTick("x", index) : undefined;
    return [{ key: String(index), at, lines, graphicId: id }];
  });
}
