import { isLineSpec, isTopOriented } from "../../kernel/model/chartModel";
import { categoryTickPadding, topAxisTickPadding } from "../../kernel/text/categoryLabels";
import { widestLineWidth } from "../../kernel/text/textMeasure";
import { isScatterLike } from "../../kernel/values/pointTable";
import {
  axisHasVisibleParts,
  axisLabelFontSize,
  axisLabelsVisible,
  drawnAxisSpec,
  TICK_LABEL_PADDING_PX,
  tickLengthPx,
  type ValueAxisName,
  valueTickWriter,
} from "./axisParts";
import { axisTitleBand } from "./axisTitles";
import { categoryNames, layoutCategoryNames } from "./categoryNames";
import { besideAxisLabelRoom } from "./labelRows";
import { LABEL_MARGIN_PX } from "./labelSizes";
import { layoutMekkoNames } from "./mekkoNames";
import { memoByRenderModel } from "./memoByModel";
import type { RenderModel } from "./renderModel";
import { categoryStepPx } from "./scales";

/** Margin of the plot where no axis stands, and the least room of one. */
export const PLOT_MARGIN_PX = 8;
/** Over the captions, and over everything else without them. */
export const TOP_MARGIN_PX = 4;

/** Width of a value axis beside the plot: its ticks and their labels. */
export function valueAxisBandWidth(model: RenderModel, name: ValueAxisName): number {
  const axis = drawnAxisSpec(model, name);
  if (!axisLabelsVisible(axis)) return PLOT_MARGIN_PX;
  const ticks = name === "y" ? model.yTicks : (model.yRightTicks ?? []);
  const texts = ticks.map(valueTickWriter(model.table, model.spec, name, ticks));
  const labelsPx = widestLineWidth(texts, axisLabelFontSize(axis));
  return bandPx(labelsPx + tickLengthPx(axis) + TICK_LABEL_PADDING_PX);
}

/** Height of a value axis under or over the plot of a horizontal chart. */
export function valueAxisBandHeight(model: RenderModel, name: ValueAxisName): number {
  const axis = drawnAxisSpec(model, name);
  if (!axisHasVisibleParts(axis)) return name === "y2" ? 0 : PLOT_MARGIN_PX;
  if (!axisLabelsVisible(axis)) return PLOT_MARGIN_PX;
  return bandPx(axisLabelFontSize(axis) * 1.2 + tickLengthPx(axis) + TICK_LABEL_PADDING_PX);
}

/** Width of the category axis beside the plot of a horizontal chart. */
export function categoryAxisBandWidth(model: RenderModel, plotHeightPx: number): number {
  const axis = model.spec.axes?.x;
  const besidePx = besideAxisLabelRoom(model);
  if (!axisLabelsVisible(axis)) return PLOT_MARGIN_PX + besidePx;
  const slotPx = categoryStepPx(model.spec, model.categories.length, plotHeightPx);
  const { depthPx } = layoutCategoryNames(model, slotPx);
  return bandPx(depthPx + tickLengthPx(axis) + TICK_LABEL_PADDING_PX) + besidePx;
}

/** Height of the category axis under or over the plot. */
export function categoryAxisBandHeight(model: RenderModel, plotWidthPx: number): number {
  const { spec } = model;
  const axis = spec.axes?.x;
  if (!axisLabelsVisible(axis)) return PLOT_MARGIN_PX;
  const fontSize = axisLabelFontSize(axis);
  const besideLabelsPx = tickLengthPx(axis) + categoryLabelPadding(model);
  if (isScatterLike(spec.type)) return bandPx(fontSize * 1.2 + besideLabelsPx);
  if (spec.type === "mekko") return bandPx(layoutMekkoNames(model, plotWidthPx).depthPx + besideLabelsPx);
  const slotPx = categoryStepPx(spec, model.categories.length, plotWidthPx);
  return bandPx(layoutCategoryNames(model, slotPx).depthPx + besideLabelsPx);
}

/** Distance from the ticks of a category axis under or over the plot to its names. */
export function categoryLabelPadding(model: RenderModel): number {
  const { spec } = model;
  const fontSize = axisLabelFontSize(spec.axes?.x);
  if (!isTopOriented(spec)) return categoryTickPadding(fontSize);
  // The first name over a line stands beside the topmost figure.
  const isInCorner = isLineSpec(spec) && axisLabelsVisible(spec.axes?.y);
  return topAxisTickPadding(categoryNames(model), fontSize) + (isInCorner ? fontSize / 2 : 0);
}

/** How far the topmost label of a value axis reaches over the plot, beyond the top margin. */
export function topTickOverhang(model: RenderModel): number {
  const overhangs = (["y", "y2"] as const)
    .map((name) => drawnAxisSpec(model, name))
    .filter(axisLabelsVisible)
    .map((axis) => Math.ceil((axisLabelFontSize(axis) * 1.2) / 2 + 1 - TOP_MARGIN_PX));
  return Math.max(0, ...overhangs);
}

/** Width that the labels and the title of a value axis take beside the plot; 0 when it has neither. */
export const valueAxisBandPx = (model: RenderModel, name: ValueAxisName) => valueAxisBands(model)[name];

/** Asked for by each label beside an axis. */
const valueAxisBands = memoByRenderModel((model): Record<ValueAxisName, number> => {
  const bandOf = (name: ValueAxisName) => {
    const titlePx = axisTitleBand(model, name);
    const hasLabels = axisLabelsVisible(drawnAxisSpec(model, name));
    return hasLabels || titlePx > 0 ? valueAxisBandWidth(model, name) + titlePx : 0;
  };
  return { y: bandOf("y"), y2: bandOf("y2") };
});

function bandPx(contentPx: number): number {
  return Math.max(PLOT_MARGIN_PX, Math.ceil(contentPx + LABEL_MARGIN_PX));
}
