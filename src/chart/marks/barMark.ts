/*
 * Describes a bar as plain data and turns it into the attributes of an SVG path. The mark is built
 * first, with its place, paint and corners; the attributes are then read from it, and the path
 * from its rectangle. Rectangles have to be in pixels of the drawing already, as no scale is
 * applied here.
 */
import type { Rect } from "../../base/rect";
import { type FillPatternKind, type LineStyle, type PointKey, pointKey } from "../../kernel/model/chartModel";
import { fillPatternOf, patternFill } from "../draw/fillPatterns";
import type { ChartLayer } from "../draw/layers";
import { roundPx } from "../draw/svgElements";
import type { Attributes } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import type { RenderModel, RenderSeries } from "../layout/renderModel";
import { dashArray, markPaint } from "./markPaint";

/** A bar, or one segment of a column. */
export interface BarMark extends Rect {
  key: PointKey;
  series: RenderSeries;
  categoryIndex: number;
  /** The solid colour, also of a patterned bar: labels choose theirs by it. */
  fill: string;
  pattern?: FillPatternKind;
  outline?: LineStyle;
  /** px */
  radius: number;
  rounded: RoundedCorners;
}

/** Corners as they are seen, however the chart is turned. */
export type RoundedCorners = "none" | "top" | "all";

export function barMark(
  model: RenderModel,
  series: RenderSeries,
  categoryIndex: number,
  { x, y, width, height }: Rect,
  rounded: RoundedCorners,
): BarMark {
  const key = pointKey(series.id, categoryIndex);
  const { fill, outline } = markPaint(model, series, categoryIndex, key);
  return {
    x,
    y,
    width,
    height,
    fill,
    outline,
    key,
    series,
    categoryIndex,
    pattern: fillPatternOf(model.spec, series.id, categoryIndex),
    radius: model.spec.cornerRadius ?? 0,
    rounded,
  };
}

/** How a bar is drawn; `outline` completes an outline that leaves out its colour or width. */
export function barAttributes(
  layer: ChartLayer,
  mark: BarMark,
  outline: Required<Pick<LineStyle, "color" | "width">>,
  kind: "bar" | "waterfall" = "bar",
): Attributes {
  // An empty outline colour falls back to the given one, but a width of 0 is kept, since only a
  // missing width is replaced.
  return {
    d: roundedRectPath(mark, mark.radius, mark.rounded),
    fill: mark.pattern ? patternFill(layer.node(), mark.pattern, mark.fill) : mark.fill,
    stroke: mark.outline ? mark.outline.color || outline.color : "none",
    "stroke-width": mark.outline ? (mark.outline.width ?? outline.width) : 0,
    "stroke-dasharray": dashArray(mark.outline),
    [GRAPHIC_ID_ATTRIBUTE]: graphicId.mark(kind, mark.series.id, mark.categoryIndex),
  };
}

export function roundedRectPath(
  { x, y, width, height }: Rect,
  radius: number,
  rounded: RoundedCorners,
): string {
  const right = x + width;
  const bottom = y + height;
  // Half of the shorter side is the limit, so that two arcs can't overlap: a bar of 24 × 40 px
  // with a radius of 40 gets 12. A negative result becomes 0 and gives a plain rectangle.
  const r = Math.max(0, Math.min(radius, width / 2, height / 2));
  if (r === 0 || rounded === "none") {
    // The edges are rounded, not the width and height, so that segments with a common edge still
    // meet.
    const [left, top] = [roundPx(x), roundPx(y)];
    return `M${left},${top} H${roundPx(right)} V${roundPx(bottom)} H${left} V${top} Z`;
  }
  // With "top" the foot is 0: its arcs are left out and the lines run into square corners.
  const foot = rounded === "all" ? r : 0;
  const arc = (corner: number, endX: number, endY: number) =>
    corner > 0 ? [`A${corner},${corner} 0 0 1 ${endX},${endY}`] : [];
  return [
    `M${x + r},${y}`,
    `H${right - r}`,
    ...arc(r, right, y + r),
    `V${bottom - foot}`,
    ...arc(foot, right - foot, bottom),
    `H${x + foot}`,
    ...arc(foot, x, bottom - foot),
    `V${y + r}`,
    ...arc(r, x + r, y),
    "Z",
  ].join(" ");
}
