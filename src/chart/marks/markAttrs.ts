import {
  LINE_SERIES_WIDTH,
  type LineStyle,
  type PointKey,
  type SeriesSpec,
} from "../../kernel/model/chartModel";
import type { Attributes } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, type GraphicId, graphicId } from "../graphicId";
import type { RenderSeries } from "../layout/renderModel";
import { dashArray, markerPath } from "./markPaint";

// How lines and points are written into their elements.

/** Half the width of the markers on a line. */
const LINE_MARKER_SIZE = 3;
/** Half the width of a scatter point. */
export const SCATTER_POINT_HALF_SIZE = 4;

export interface LineMark {
  series: RenderSeries;
  d: string;
  outline?: LineStyle;
}

export interface AreaMark {
  series: RenderSeries;
  d: string;
  fill: string;
}

/** A marker on a line. Series without markers have hidden ones, so that their points can be picked. */
export interface LineMarker {
  key: PointKey;
  cx: number;
  cy: number;
  color: string;
  shape: NonNullable<SeriesSpec["marker"]>;
}

export interface ScatterPoint {
  key: PointKey;
  cx: number;
  cy: number;
  /** Corner radius. */
  rx: number;
  fill: string;
  stroke: string;
  strokeWidth: number;
  dash: string | null;
}

export const lineAttributes = ({ series, d, outline }: LineMark): Attributes => ({
  d,
  stroke: series.color,
  "stroke-width": outline?.width ?? LINE_SERIES_WIDTH,
  "stroke-dasharray": dashArray(outline),
  ...withId(graphicId.line(series.id)),
});

/** Attributes of the wide, invisible line that makes a thin one easy to hit. */
export const lineHitAttributes = ({ series, d }: LineMark): Attributes => ({
  d,
  ...withId(graphicId.line(series.id)),
});

export const areaAttributes = ({ series, d, fill }: AreaMark): Attributes => ({
  d,
  fill,
  ...withId(graphicId.area(series.id)),
});

/** `roundness` 1 makes circles of square markers, as `spec.markerRadius` says. */
export const lineMarkerAttributes = (
  { key, cx, cy, color, shape }: LineMarker,
  roundness: number | undefined,
): Attributes => {
  const opacity = shape === "none" ? 0 : 1;
  return {
    d: markerPath(shape, cx, cy, LINE_MARKER_SIZE, roundness),
    fill: color,
    "fill-opacity": opacity,
    "stroke-opacity": opacity,
    ...withId(`point:${key}`),
  };
};

export const scatterPointAttributes = (point: ScatterPoint): Attributes => ({
  x: point.cx - SCATTER_POINT_HALF_SIZE,
  y: point.cy - SCATTER_POINT_HALF_SIZE,
  width: 2 * SCATTER_POINT_HALF_SIZE,
  height: 2 * SCATTER_POINT_HALF_SIZE,
  rx: point.rx,
  ry: point.rx,
  fill: point.fill,
  stroke: point.stroke,
  "stroke-width": point.strokeWidth,
  "stroke-dasharray": point.dash,
  ...withId(`scatter:${point.key}`),
});

const withId = (id: GraphicId) => ({ [GRAPHIC_ID_ATTRIBUTE]: id });
