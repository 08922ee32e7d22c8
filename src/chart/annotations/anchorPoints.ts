import type { Point } from "../../base/rect";
import { type Anchor, type ChartSpec, cellNumber, isTotalMarker } from "../../kernel/model/chartModel";
import { drawnLevel, isOnLine } from "../../kernel/values/anchorValues";
import { stackExtent, stackSegments } from "../../kernel/values/stacks";
import { computeWaterfall } from "../../kernel/values/waterfall";
import {
  barGroupWidth,
  clusterBarCentre,
  clusterWidths,
  pointAcrossAxes,
  shownPixel,
} from "../layout/barGeometry";
import { columnExtents } from "../layout/columnExtents";
import type { ChartScales, RenderModel, RenderSeries, ValueAxisIndex } from "../layout/renderModel";

/** An anchor's place in the drawing. */
export interface AnchorPoint extends Point {
  /** Its place on the value axis, in data units. */
  value: number;
  axis: ValueAxisIndex;
}

/** Nothing for an anchor on a category that doesn't exist, or on a value without a place. */
export function resolveAnchorPoint(
  model: RenderModel,
  scales: ChartScales,
  anchor: Anchor,
): AnchorPoint | undefined {
  const { table, spec, categories } = model;
  if (!(anchor.categoryIndex in categories)) return undefined;
  const value = drawnLevel(table, spec, anchor);
  const axis = anchorSeries(model, anchor)?.yAxis ?? 0;
  const point = finitePoint(scales, anchorCategoryPx(model, scales, anchor), shownPixel(scales, axis, value));
  return point && { ...point, value, axis };
}

/** The end of a connector: on the level that its anchor names, at the named corner of the bar. */
export function connectorAnchorPoint(
  model: RenderModel,
  scales: ChartScales,
  anchor: Anchor,
): Point | undefined {
  const point = resolveAnchorPoint(model, scales, anchor);
  if (!point) return undefined;
  const { corner } = anchor;
  const extent = anchorSegmentExtent(model, anchor);
  const at = anchor.at ?? (corner?.startsWith("bottom") ? "bottom" : "top");
  const value = !extent ? point.value : at === "middle" ? (extent.top + extent.bottom) / 2 : extent[at];
  const half = corner ? anchorHalfBarWidth(model, scales, anchor) : 0;
  const categoryPx = anchorCategoryPx(model, scales, anchor) + (corner?.endsWith("Left") ? -half : half);
  return finitePoint(scales, categoryPx, shownPixel(scales, point.axis, value));
}

/** The middle of the anchored bar or category on the category axis. */
export function anchorCategoryPx(model: RenderModel, scales: ChartScales, anchor: Anchor): number {
  const row = model.series.findIndex(({ id }) => id === anchor.seriesId);
  return model.spec.type === "clusteredBar" && model.series[row]?.shape === "bar"
    ? clusterBarCentre(model, scales, row, anchor.categoryIndex)
    : scales.xCat(anchor.categoryIndex);
}

/** 0 for points and lines. Without an anchor, half of any bar of the chart. */
export function anchorHalfBarWidth(model: RenderModel, scales: ChartScales, anchor?: Anchor): number {
  const { type } = model.spec;
  if (type === "line" || type === "scatter") return 0;
  if (anchor && anchorSeries(model, anchor)?.shape === "line") return 0;
  const width = type === "clusteredBar" ? clusterWidths(model, scales).bar : barGroupWidth(model, scales);
  return width / 2;
}

/** Stacked charts compare whole columns, whichever segment an anchor was dropped on. */
function stackTotalAnchor(spec: ChartSpec, anchor: Anchor): Anchor {
  const hasTotals = spec.type === "stackedBar" || spec.type === "stackedBar100" || spec.type === "waterfall";
  if (!hasTotals || isOnLine(spec, anchor)) return anchor;
  const { seriesId: _, ...rest } = anchor;
  return rest;
}

/** Bars of losses have their top on the axis. */
function columnTop(model: RenderModel, categoryIndex: number, level: number): number | undefined {
  if (model.spec.type === "clusteredBar") return Math.max(0, level);
  return model.spec.type === "stackedBar" ? columnExtents(model)[categoryIndex][1] : undefined;
}

/** The point of a bar at which a delta or growth arrow ends: the top of the column, even if its total is lower. */
export function arrowAnchorPoint(
  model: RenderModel,
  scales: ChartScales,
  anchor: Anchor,
): AnchorPoint | undefined {
  const end = stackTotalAnchor(model.spec, anchor);
  const point = resolveAnchorPoint(model, scales, end);
  if (!point || (end.at ?? "top") !== "top" || isOnLine(model.spec, end)) return point;
  const top = columnTop(model, end.categoryIndex, point.value);
  if (top === undefined) return point;
  const place = finitePoint(scales, anchorCategoryPx(model, scales, end), shownPixel(scales, 0, top));
  return place && { ...point, ...place };
}

/** Edges of a bar in data values; `start` and `end` follow the direction of a waterfall's step. */
interface BarExtent {
  top: number;
  bottom: number;
  start: number;
  end: number;
}

/** The anchored bar, segment or column; nothing for points and lines. */
function anchorSegmentExtent(model: RenderModel, anchor: Anchor): BarExtent | undefined {
  const { table, spec } = model;
  const { seriesId, categoryIndex } = anchor;
  if (anchorSeries(model, anchor)?.shape === "line") return undefined;
  const row = table.series.findIndex(({ id }) => id === seriesId);
  const cell = table.values[row]?.[categoryIndex];
  switch (spec.type) {
    case "clusteredBar":
      return row < 0 ? undefined : barBetween(0, cellNumber(cell));
    case "stackedBar":
    case "stackedBar100": {
      const segment = stackSegments(table, spec, categoryIndex).find((each) => each.seriesId === seriesId);
      return segment
        ? barBetween(segment.bottom, segment.top)
        : barBetween(...stackExtent(table, spec, categoryIndex));
    }
    case "waterfall": {
      const { start, end, top, bottom, assistBySeries, mainBySeries } = computeWaterfall(table, spec);
      if (row < 0) {
        return {
          top: top[categoryIndex],
          bottom: bottom[categoryIndex],
          start: start[categoryIndex],
          end: end[categoryIndex],
        };
      }
      const base = assistBySeries[row][categoryIndex];
      const block = barBetween(base, base + mainBySeries[row][categoryIndex]);
      if (isTotalMarker(cell)) return { ...block, start: 0, end: block.top === 0 ? block.bottom : block.top };
      return cellNumber(cell) < 0 ? { ...block, start: block.top, end: block.bottom } : block;
    }
    default:
      return undefined;
  }
}

function barBetween(a: number, b: number): BarExtent {
  const [bottom, top] = a < b ? [a, b] : [b, a];
  return { top, bottom, start: bottom, end: top };
}

function anchorSeries({ series }: RenderModel, { seriesId }: Anchor): RenderSeries | undefined {
  return series.find(({ id }) => id === seriesId);
}

function finitePoint(scales: ChartScales, categoryPx: number, valuePx: number): Point | undefined {
  return Number.isFinite(categoryPx) && Number.isFinite(valuePx)
    ? pointAcrossAxes(scales, categoryPx, valuePx)
    : undefined;
}
