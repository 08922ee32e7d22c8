import type { Point } from "../../base/rect";
import { cellNumber, type LabelPosition } from "../../kernel/model/chartModel";
import { categoryPercent, categoryTotal, stackSegments } from "../../kernel/values/stacks";
import { barGroupWidth, isHorizontalChart, pointAcrossAxes, shownPixel } from "../layout/barGeometry";
import { columnExtents } from "../layout/columnExtents";
import { mekkoColumns } from "../layout/mekkoColumns";
import { memoByRenderModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { waterfallLabelValue, waterfallSteps } from "../marks/waterfall";
import { labelFontSize, scaleByFontSize, sideLabelGap } from "./labelGeometry";
import type { LabelPlace } from "./labelPlacement";
import { type ItemLabel, isCategoryExcluded, isLabelVisible, resolveItemLabel } from "./labelText";

export const TOTAL_LABEL_POSITIONS = [
  "auto",
  "left",
  "right",
  "below",
  "belowAxis",
] as const satisfies readonly LabelPosition[];

const GAP_PX = 4;
/** The least length of a bar that has room for its total and a value. */
const LEAST_INSIDE_EM = 4.75;
/** Enough where lines run through the totals outside. */
const LEAST_INSIDE_UNDER_LINES_EM = 3.2;

/** The end of a category's bar, where its total belongs. */
export interface TotalAnchor extends Point {
  value: number;
  /** Away from the bar: −1 towards smaller pixels, 1 towards larger ones. */
  direction: -1 | 1;
  /** Length of the bar that ends there. */
  lengthPx?: number;
  /** Half the width of the columns of a mekko, which stand side by side. */
  halfColumn?: number;
}

/**
 * The settings of each category's total; nothing for those that the user doesn't want to see. Totals are laid out many
 * times while the plot is fitted, and their formats may depend on the whole table.
 */
export const shownTotals = memoByRenderModel((model): readonly (ItemLabel | undefined)[] => {
  const totals = model.spec.labels?.totals;
  return model.categories.map((_, index) => {
    if (totals?.visible !== true || isCategoryExcluded(totals, index)) return undefined;
    const label = resolveItemLabel(model, totals, "totals", "", index);
    return isLabelVisible(label) ? label : undefined;
  });
});

export const totalLabelShown = (model: RenderModel, categoryIndex: number) =>
  shownTotals(model)[categoryIndex] !== undefined;

/** Nothing where the chart has no total to show. */
export function totalAnchor(
  model: RenderModel,
  scales: ChartScales,
  categoryIndex: number,
): TotalAnchor | undefined {
  const { table, spec } = model;
  if (spec.type === "mekko") {
    const column = mekkoColumns(model, scales)[categoryIndex];
    if (!(column?.total > 0)) return undefined;
    const halfColumn = column.width / 2;
    const { top, bottom } = scales.plot;
    const lengthPx = (bottom - top) * (1 - outerFeet(model)[categoryIndex] / column.total);
    const x = column.x + halfColumn;
    return { x, y: top, value: column.total, direction: -1, lengthPx, halfColumn };
  }
  const end = barEnd(model, categoryIndex);
  if (!end) return undefined;
  const valuePx = shownPixel(scales, 0, end.level);
  const point = pointAcrossAxes(scales, scales.xCat(categoryIndex), valuePx);
  if (!Number.isFinite(point.x) || !Number.isFinite(point.y)) return undefined;
  const value = end.value ?? categoryTotal(table, spec, categoryIndex);
  const lengthPx = Math.abs(valuePx - shownPixel(scales, 0, end.foot ?? 0));
  return { ...point, value, direction: awayFromBar(scales, valuePx, end.isFalling), lengthPx };
}

interface BarEnd {
  /** Position on the value axis. */
  level: number;
  /** Start of the bar, if it isn't 0. */
  foot?: number;
  /** Absent: the sum of the category. */
  value?: number;
  isFalling?: boolean;
}

function barEnd(model: RenderModel, categoryIndex: number): BarEnd | undefined {
  const { table, spec, series } = model;
  switch (spec.type) {
    case "clusteredBar": {
      const values = series.map(({ yAxis }, row) =>
        yAxis === 0 ? cellNumber(table.values[row]?.[categoryIndex]) : 0,
      );
      return { level: outerEnd(Math.min(0, ...values), Math.max(0, ...values)) };
    }
    case "stackedBar":
      return {
        level: outerEnd(...columnExtents(model)[categoryIndex]),
        foot: outerFeet(model)[categoryIndex],
      };
    case "stackedBar100":
      return { level: categoryPercent(table, spec, categoryIndex), foot: outerFeet(model)[categoryIndex] };
    case "waterfall": {
      const value = waterfallLabelValue(model, categoryIndex);
      if (value === undefined) return undefined;
      const { top, bottom, start, end, isTotal } = waterfallSteps(model);
      const isFalling = end[categoryIndex] < (isTotal[categoryIndex] ? 0 : start[categoryIndex]);
      // Below the end of the axis, only totals below 0 have room over the names.
      const roomBelow = bottom[categoryIndex] - model.yDomain[0];
      const hangs = isFalling && (roomBelow > 0 || (roomBelow === 0 && bottom[categoryIndex] < 0));
      const [level, foot] = hangs ? [bottom, top] : [top, bottom];
      return { level: level[categoryIndex], foot: foot[categoryIndex], value, isFalling: hangs };
    }
    default:
      return undefined;
  }
}

/** Start of the outermost segment of each column: a total inside the column shares this segment with a value. */
const outerFeet = memoByRenderModel(({ table, spec, categories }) =>
  categories.map((_, index) => {
    const segments = stackSegments(table, spec, index);
    const highest = segments.reduce((most, each) => (each.top > most.top ? each : most), segments[0]);
    return highest?.top > 0 ? highest.bottom : 0;
  }),
);

const outerEnd = (lowest: number, highest: number) => (highest > 0 ? highest : lowest);

/** Totals stand on the far side of zero, and those of steps where the step leads. */
function awayFromBar(scales: ChartScales, valuePx: number, isFalling?: boolean): -1 | 1 {
  const zeroPx = scales.toPixel(0, 0);
  const isUpward = scales.orientation === "bottom" || scales.orientation === "left";
  if (isFalling !== undefined) return isFalling === isUpward ? 1 : -1;
  if (valuePx === zeroPx) return isUpward ? -1 : 1;
  return valuePx < zeroPx ? -1 : 1;
}

export interface TotalPlace extends LabelPlace {
  halo: boolean;
}

export function totalLabelPlacement(
  model: RenderModel,
  scales: ChartScales,
  { x, y, direction, lengthPx = 0, halfColumn }: TotalAnchor,
  position: LabelPosition = "auto",
  fontSize: number,
  isUnderLines = false,
): TotalPlace {
  const { plot, orientation } = scales;
  const gap = scaleByFontSize(fontSize, GAP_PX);
  const sideGap = sideLabelGap(fontSize, GAP_PX);
  const halfBar = barGroupWidth(model, scales) / 2;
  const centred = { textAnchor: "middle", verticalAnchor: "middle", halo: false } as const;
  const isBelowAxis = position === "belowAxis" && model.spec.type !== "mekko" && orientation !== "top";

  if (isHorizontalChart(scales)) {
    const outward = { ...centred, textAnchor: direction > 0 ? "start" : "end" } as const;
    if (isBelowAxis) {
      return orientation === "left"
        ? { ...centred, x: plot.right + gap, y, textAnchor: "start" }
        : { ...centred, x: plot.left - gap, y, textAnchor: "end" };
    }
    switch (position) {
      case "left":
        return { ...centred, x: x - sideGap, y, textAnchor: "end" };
      case "right":
        return { ...centred, x: x + sideGap, y, textAnchor: "start" };
      case "above":
        return { ...outward, x: x + direction * sideGap, y: y - halfBar - gap, verticalAnchor: "bottom" };
      case "below":
        return { ...outward, x: x + direction * sideGap, y: y + halfBar + gap, verticalAnchor: "top" };
      default:
        return { ...outward, x: x + direction * sideGap, y };
    }
  }

  if (isBelowAxis) return { ...centred, x, y: plot.bottom + gap, verticalAnchor: "top" };
  if (halfColumn !== undefined && (position === "left" || position === "right")) {
    const over = { ...centred, y: y - gap, verticalAnchor: "bottom" } as const;
    return position === "left"
      ? { ...over, x: x - halfColumn, textAnchor: "start" }
      : { ...over, x: x + halfColumn, textAnchor: "end" };
  }
  // In a short bar, a total inside would cover the value or the name under it.
  const leastEm = isUnderLines ? LEAST_INSIDE_UNDER_LINES_EM : LEAST_INSIDE_EM;
  if (position === "below" && lengthPx >= leastEm * fontSize) {
    const verticalAnchor = direction > 0 ? "bottom" : "top";
    return { ...centred, x, y: y - direction * 2 * gap, verticalAnchor, halo: true };
  }
  switch (position) {
    case "left":
      return { ...centred, x: x - halfBar - sideGap, y, textAnchor: "end" };
    case "right":
      return { ...centred, x: x + halfBar + sideGap, y, textAnchor: "start" };
    default:
      return { ...centred, x, y: y + direction * gap, verticalAnchor: direction > 0 ? "top" : "bottom" };
  }
}

/** Where the total of a category would stand at each position, for dragging it there. */
export function totalLabelTargets(model: RenderModel, scales: ChartScales, categoryIndex: number) {
  const anchor = totalAnchor(model, scales, categoryIndex);
  if (!anchor) return [];
  const totals = model.spec.labels?.totals;
  const fontSize = labelFontSize(
    totals && resolveItemLabel(model, totals, "totals", "", categoryIndex).style,
  );
  return TOTAL_LABEL_POSITIONS.filter(
    (position) => position !== "belowAxis" || model.spec.type !== "mekko",
  ).map((position) => {
    const { x, y } = totalLabelPlacement(model, scales, anchor, position, fontSize);
    return { position, x, y };
  });
}
