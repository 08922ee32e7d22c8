import { computeWaterfall, waterfallBlocks, waterfallTotal } from "../../kernel/values/waterfall";
import type { ChartLayer } from "../draw/layers";
import { joinByKey } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import { barGroupWidth, barRect, hasArea, shownPixel } from "../layout/barGeometry";
import { memoByModel, memoByRenderModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type BarMark, barAttributes, barMark } from "./barMark";
import { dashArray } from "./markPaint";

const DEFAULT_CONNECTOR_STYLE = { color: "#000000", width: 0.25, dash: [2, 0.75] };
/** Width of an invisible second line: the hairline itself is too thin to hit. */
const CONNECTOR_HIT_WIDTH_PX = 8;

export function paintWaterfall(marks: ChartLayer, model: RenderModel, scales: ChartScales) {
  joinByKey(marks, "path.pv-waterfall-segment", waterfallBars(model, scales), (bar) =>
    barAttributes(marks, bar, { color: "#000", width: 1 }, "waterfall"),
  );
  const style = { ...DEFAULT_CONNECTOR_STYLE, ...model.spec.waterfallConnectorStyle };
  const connectors = waterfallConnectors(model, scales);
  const placed = ({ x1, y1, x2, y2, categoryIndex }: WaterfallConnector) => ({
    x1,
    y1,
    x2,
    y2,
    fill: "none",
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.waterfallConnector(categoryIndex),
  });
  joinByKey(marks, "line.pv-waterfall-connector", connectors, (connector) => ({
    ...placed(connector),
    stroke: style.color,
    "stroke-width": style.width,
    "stroke-dasharray": dashArray(style),
  }));
  joinByKey(marks, "line.pv-waterfall-connector-hit.pv-ghost-hit", connectors, (connector) => ({
    ...placed(connector),
    stroke: "transparent",
    "stroke-width": CONNECTOR_HIT_WIDTH_PX,
  }));
}

/** The steps of the chart's own table, computed once for all that draw or label them. */
export const waterfallSteps = memoByRenderModel(({ table, spec }) => computeWaterfall(table, spec));

/** The blocks of all columns that have a height. */
export const waterfallBars = memoByModel((model, scales): BarMark[] => {
  if (model.spec.type !== "waterfall") return [];
  const { assistBySeries, mainBySeries } = waterfallSteps(model);
  const thickness = barGroupWidth(model, scales);
  return model.series.flatMap((series, row) =>
    model.categories.flatMap((_, index) => {
      const base = assistBySeries[row][index];
      const height = mainBySeries[row][index];
      const rect = height > 0 && barRect(scales, 0, scales.xCat(index), thickness, base, base + height);
      return rect && hasArea(rect) ? [barMark(model, series, index, rect, "top")] : [];
    }),
  );
});

interface WaterfallConnector {
  key: string;
  /** The column it starts at. */
  categoryIndex: number;
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

/**
 * Lines that carry the running total from one column to the next. Where a connector annotation joins the
 * same two columns, it takes the place of the line.
 */
export function waterfallConnectors(model: RenderModel, scales: ChartScales): WaterfallConnector[] {
  const { spec, categories, series } = model;
  if (spec.type !== "waterfall" || spec.waterfallConnectors === "off" || series.length === 0) return [];
  const { end } = waterfallSteps(model);
  const halfWidth = barGroupWidth(model, scales) / 2;
  const isHorizontal = scales.orientation === "left" || scales.orientation === "right";
  return categories.slice(1).flatMap((_, index) => {
    const from = scales.xCat(index) + halfWidth;
    const to = scales.xCat(index + 1) - halfWidth;
    const level = scales.toPixel(0, end[index]);
    const isShown =
      Number.isFinite(from) && Number.isFinite(to) && level === shownPixel(scales, 0, end[index]);
    if (!isShown || isJoinedByAnnotation(model, index)) return [];
    const ends = isHorizontal
      ? { x1: level, y1: from, x2: level, y2: to }
      : { x1: from, y1: level, x2: to, y2: level };
    return [{ key: String(index), categoryIndex: index, ...ends }];
  });
}

const isJoinedByAnnotation = ({ spec }: RenderModel, index: number) =>
  spec.annotations?.some(
    (annotation) =>
      annotation.type === "connector" &&
      annotation.from.categoryIndex === index &&
      annotation.to.categoryIndex === index + 1,
  ) ?? false;

/** The value of a column's total label; undefined for a column without one. */
export function waterfallLabelValue(model: RenderModel, categoryIndex: number): number | undefined {
  return waterfallTotal(waterfallSteps(model), model.table, model.spec, categoryIndex);
}

/** How many series have a block in the column, typed zeros included. */
export function waterfallContributorCount(model: RenderModel, categoryIndex: number): number {
  return waterfallBlocks(waterfallSteps(model), model.table, categoryIndex).length;
}
