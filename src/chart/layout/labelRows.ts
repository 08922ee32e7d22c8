import {
  type ChartType,
  chartOrientation,
  isHorizontalSpec,
  isLeftOriented,
  isTopOriented,
  type LabelPosition,
  pointKey,
} from "../../kernel/model/chartModel";
import { labelItem } from "../../kernel/model/labelItems";
import { seriesLabelKind } from "../../kernel/model/seriesSettings";
import { barRatios } from "../../kernel/values/barRatios";
import { valueAxisMax } from "../../kernel/values/valueExtent";
import { waterfallSteps } from "../marks/waterfall";
import { columnExtents } from "./columnExtents";
import {
  LABEL_MARGIN_PX,
  labelRowHeight,
  segmentRowHeight,
  totalRowHeight,
  valueWidths,
  widestTotal,
  widestValue,
} from "./labelSizes";
import { hasLegendOnSide, legendSideExtent } from "./legendLayout";
import { memoByRenderModel } from "./memoByModel";
import { LEAST_PLOT_SHARE } from "./plotBudget";
import type { RenderModel } from "./renderModel";

/** Distance from the end of a horizontal bar to its label. */
const SIDE_LABEL_GAP_PX = 9;
/** Usual share of the plot in a chart's width and height. */
const USUAL_PLOT_SHARE = 0.8;

const BAR_TYPES: readonly ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar", "waterfall"];

/** Height below the plot, over the names of the categories, kept for data labels that stand under their bars. */
export function belowAxisLabelRoom(model: RenderModel): number {
  const { spec } = model;
  if (isHorizontalSpec(spec)) return 0;
  return Math.max(
    segmentRowsPx(model, "below"),
    hasBelowAxisTotals(model) ? totalRowHeight(model) : 0,
    isTopOriented(spec) ? 0 : negativeLabelHeight(model),
  );
}

/** The same over the plot of a chart whose category axis stands at the top. */
export const aboveAxisLabelRoom = (model: RenderModel) =>
  isTopOriented(model.spec) ? Math.max(segmentRowsPx(model, "above"), negativeLabelHeight(model)) : 0;

/** Width beside the category axis of a horizontal chart, kept for data labels that stand there. */
export function besideAxisLabelRoom(model: RenderModel): number {
  if (!isHorizontalSpec(model.spec)) return 0;
  const axisSide = isLeftOriented(model.spec) ? "right" : "left";
  const widest = Math.max(
    hasBelowAxisTotals(model) || hasNegativeTotals(model) ? widestTotal(model) : 0,
    hasNegativeClusterLabels(model) ? widestValue(model, (value) => value < 0) : 0,
    segmentRowsAt(model, axisSide) > 0 ? widestValue(model) : 0,
  );
  return widest > 0 ? Math.ceil(widest + 2 * LABEL_MARGIN_PX) : 0;
}

/** How far labels at the ends of bars and over the points of lines reach over the edge of the plot to which the bars grow. */
export function endLabelOverhang(model: RenderModel): number {
  const { spec, table, yDomain } = model;
  const lengthPx = endLabelPx(model);
  if (lengthPx === 0) return 0;
  const isHorizontal = isHorizontalSpec(spec);
  const [low, high] = yDomain;
  const freeShare = spec.type === "mekko" ? 0 : Math.max(0, high - valueAxisMax(table, spec)) / (high - low);
  const freePx = freeShare * LEAST_PLOT_SHARE * (isHorizontal ? model.width : model.height);
  return Math.max(0, Math.ceil(lengthPx + (isHorizontal ? SIDE_LABEL_GAP_PX : 0) - freePx));
}

/** Length of these labels in the direction of the bars. */
function endLabelPx(model: RenderModel): number {
  const { spec } = model;
  const { totals, segments } = spec.labels ?? {};
  const hasTotals = totals?.visible === true && [...BAR_TYPES, "mekko"].includes(spec.type);
  const hasValues = segments?.visible === true && spec.type === "clusteredBar";
  return isHorizontalSpec(spec)
    ? Math.max(hasTotals ? widestTotal(model) : 0, hasValues ? widestValue(model) : 0)
    : Math.max(
        hasTotals ? totalRowHeight(model) : 0,
        hasValues ? clusterLabelHeight(model) : 0,
        spec.type === "line" ? pointRowHeight(model) : 0,
      );
}

/** Values of lines stand farther from their points than totals from their columns. */
function pointRowHeight({ spec, series }: RenderModel): number {
  const { points } = spec.labels ?? {};
  const hasValues = points?.visible === true && series.some(({ shape }) => shape === "line");
  return hasValues ? labelRowHeight(points) + LABEL_MARGIN_PX : 0;
}

/** The same over the plot of upright charts. */
export const labelsOverColumns = (model: RenderModel) =>
  chartOrientation(model.spec) === "bottom" ? endLabelOverhang(model) : 0;

function segmentRowsPx(model: RenderModel, side: LabelPosition): number {
  const rowCount = segmentRowsAt(model, side);
  if (rowCount === 0) return 0;
  return (
    rowCount * (model.spec.type === "clusteredBar" ? clusterLabelHeight(model) : segmentRowHeight(model))
  );
}

/** The values of clustered bars that are thinner than their figures stand upright. */
const clusterLabelHeight = memoByRenderModel((model): number => {
  const { spec, series, categories, width } = model;
  const rowPx = segmentRowHeight(model);
  const besideLegendsPx = width - legendSideExtent(model, "left") - legendSideExtent(model, "right");
  const slotPx = (USUAL_PLOT_SHARE * besideLegendsPx) / Math.max(1, categories.length);
  const barPx = barRatios(spec, series.length).clusterBarRatio * slotPx;
  const [widestPx = 0, nextPx = 0] = valueWidths(model);
  // Labels of a lone series are free to reach over the gaps, up to the next bar and its label.
  const freePx = series.length === 1 ? 2 * slotPx - Math.max(barPx, nextPx) : barPx;
  return widestPx > freePx ? Math.max(rowPx, widestPx + LABEL_MARGIN_PX) : rowPx;
});

const negativeLabelHeight = (model: RenderModel) =>
  Math.max(
    hasNegativeClusterLabels(model) ? clusterLabelHeight(model) : 0,
    hasNegativeTotals(model) ? totalRowHeight(model) : 0,
  );

/** Height over the plot of upright charts that keeps a legend at the top clear of the labels above the highest marks. */
export const topLabelHeadroom = (model: RenderModel) =>
  hasLegendOnSide(model, "top") ? Math.max(endLabelPx(model), pointRowHeight(model)) : 0;

/** Rows of values beyond upright stacks may take this share of the chart's height. */
const MOST_ROWS_SHARE = 0.35;

/** Whether the values of whole stacks have room one above the other, beyond the ends of their columns. */
export const stackRowsFit = (model: RenderModel) =>
  isHorizontalSpec(model.spec) ||
  model.series.length * segmentRowHeight(model) <= MOST_ROWS_SHARE * model.height;

/** How many rows of values lie on this side of the bars. */
function segmentRowsAt(model: RenderModel, side: LabelPosition): number {
  const { spec, series, categories } = model;
  const family = spec.labels?.segments;
  const isStacked = spec.type === "stackedBar" || spec.type === "stackedBar100";
  const isBeyondBars = isStacked
    ? !isHorizontalSpec(spec)
    : ["clusteredBar", "waterfall"].includes(spec.type);
  if (family?.visible !== true || !isBeyondBars) return 0;
  const shared = family.position && (!isStacked || stackRowsFit(model)) ? family.position : undefined;
  const rows = categories.map(
    (_, i) =>
      series.filter(({ id }, row) => {
        const hasOwnPositions = seriesLabelKind(spec, id) === "segments";
        const own = hasOwnPositions ? labelItem(spec, `segments:${pointKey(id, i)}`)?.position : undefined;
        return (own ?? shared) === side && (spec.type !== "waterfall" || endsAtAxis(model, row, i));
      }).length,
  );
  return Math.min(isStacked ? series.length : 1, Math.max(0, ...rows));
}

/** Whether a value under this block of a waterfall would reach the axis. Under a block higher up it has room in the plot. */
function endsAtAxis(model: RenderModel, row: number, index: number): boolean {
  const { width, height, yDomain } = model;
  const [low, high] = yDomain;
  const isHorizontal = isHorizontalSpec(model.spec);
  const plotPx = USUAL_PLOT_SHARE * (isHorizontal ? width : height);
  const roomPx = ((waterfallSteps(model).assistBySeries[row][index] - low) / (high - low)) * plotPx;
  return roomPx < (isHorizontal ? widestValue(model) + SIDE_LABEL_GAP_PX : segmentRowHeight(model));
}

function hasBelowAxisTotals({ spec, categories }: RenderModel): boolean {
  const family = spec.labels?.totals;
  if (family?.visible !== true || !BAR_TYPES.includes(spec.type) || isTopOriented(spec)) return false;
  return categories.some(
    (_, i) => (labelItem(spec, `totals::${i}`)?.position ?? family.position) === "belowAxis",
  );
}

function hasNegativeClusterLabels({ spec, series }: RenderModel): boolean {
  if (spec.type !== "clusteredBar" || spec.labels?.segments?.visible !== true) return false;
  return series.some(({ shape, values }) => shape === "bar" && values.some((value) => value < 0));
}

/** Totals of columns that end below zero hang under them. */
function hasNegativeTotals(model: RenderModel): boolean {
  const { spec } = model;
  if (spec.labels?.totals?.visible !== true) return false;
  if (spec.type === "waterfall") {
    const { start, end } = waterfallSteps(model);
    return end.some((level, i) => level < 0 && level <= start[i]);
  }
  if (spec.type !== "stackedBar") return false;
  return columnExtents(model).some(([lowest, highest]) => lowest < 0 && highest <= 0);
}
