import { samePlain } from "../../base/plainCopy";
import {
  type LegendGroup,
  type LegendPosition,
  type LineStyle,
  pointKey,
  type SeriesSpec,
} from "../../kernel/model/chartModel";
import { legendGroups, normalizeLegendPosition, seriesLegendGroup } from "../../kernel/model/legendGroups";
import { type MarkPaint, markPaint } from "../marks/markPaint";
import { memoByRenderModel } from "./memoByModel";
import type { RenderModel, RenderSeries } from "./renderModel";
import { renderSeriesPlace, showsSideSeriesLabels } from "./sideSeriesLabels";

const NO_POINT = -1;

/** One legend group as it is drawn. */
export interface LegendView {
  id: string;
  spec: LegendGroup;
  items: readonly LegendEntry[];
  detached: boolean;
  position: LegendPosition;
}

export interface LegendEntry {
  /** The series id. */
  key: string;
  text: string;
  fill: string;
  swatch: "rect" | "dot" | "line";
  /** Used by line swatches. */
  marker?: SeriesSpec["marker"];
  /** Used by rect and dot swatches. */
  outline?: LineStyle;
}

/** The legend groups that list at least one series, the default group first. */
export const legendViews = memoByRenderModel((model): LegendView[] => {
  const listed = model.series.filter((series) => series.name && isListed(model, series));
  return legendGroups(model.spec).flatMap((spec) => {
    const items = listed
      .filter((series) => seriesLegendGroup(model.spec, series.id) === spec.id)
      .map((series) => legendEntry(model, series));
    if (items.length === 0) return [];
    const position = normalizeLegendPosition(spec.position);
    return [{ id: spec.id, spec, items, detached: spec.detached !== undefined, position }];
  });
});

export const isSideLegend = ({ position }: LegendView) => position[0] === "l" || position[0] === "r";

/** 0..1 along the group's edge: as stored, else the start, middle or end that its position names. */
export function legendAlong(group: LegendGroup): number {
  if (group.along !== undefined && Number.isFinite(group.along)) return Math.min(1, Math.max(0, group.along));
  const place = normalizeLegendPosition(group.position)[1];
  if (place === "c" || place === "m") return 0.5;
  return place === "r" || place === "b" ? 1 : 0;
}

function isListed(model: RenderModel, series: RenderSeries): boolean {
  const place = renderSeriesPlace(model, series);
  return place === "legend" || (place !== "hidden" && !showsSideSeriesLabels(model));
}

function legendEntry(model: RenderModel, series: RenderSeries): LegendEntry {
  const { type } = model.spec;
  const entry = { key: series.id, text: series.name };
  const isPointChart = type === "scatter" || type === "bubble";
  if (series.shape === "line" && !isPointChart) {
    const marker = model.spec.series?.[series.id]?.marker;
    return { ...entry, fill: series.color, swatch: "line", marker };
  }
  const { fill, outline } = commonPaint(model, series);
  return { ...entry, fill: fill || series.color, swatch: isPointChart ? "dot" : "rect", outline };
}

/** The paint that all bars or points share, else that of the series: a single highlighted one doesn't count. */
function commonPaint(model: RenderModel, series: RenderSeries): MarkPaint {
  const first = markPaint(model, series, 0);
  // A doughnut has one slice per series.
  const isOnly = model.spec.type === "donut" || model.spec.points?.[pointKey(series.id, 0)] === undefined;
  const isShared = () => series.values.every((_, index) => samePlain(markPaint(model, series, index), first));
  return isOnly || isShared() ? first : markPaint(model, series, NO_POINT);
}
