// Where the parts of a drawn chart may be dragged to, with previews. Queries return plain records in chart coordinates,
// which are valid until the next paint. Previews change the drawing, never the model.

import { distanceBetween, type Point } from "../../base/rect";
import {
  anchorHalfBarWidth,
  arrowAnchorPoint,
  connectorAnchorPoint,
  resolveAnchorPoint,
} from "../../chart/annotations/anchorPoints";
import type { LineSegment } from "../../chart/labels/labelGeometry";
import type { ChartScales, RenderModel } from "../../chart/layout/renderModel";
import {
  type AnchorEnd,
  type AnchoredAnnotation,
  isAnchoredAnnotation,
  sameAnchor,
} from "../../kernel/model/annotationSpec";
import type { Anchor } from "../../kernel/model/chartModel";
import { isOnLine } from "../../kernel/values/anchorValues";
import type { ChartViewState } from "../chartViewState";
import { annotationAnchorPoints } from "./anchorPoints";
import { annotationAt } from "./annotationPreview";

/** A point of the data on which an end of an annotation may be dropped. */
export interface AnchorCandidate extends Point {
  anchor: Anchor;
}

const CORNERS = ["topLeft", "topRight", "bottomLeft", "bottomRight"] as const;
const MIN_LEADER_PX = 1;

/** If several anchors share a pixel, only the first is offered. */
export function annotationAnchorTargets(
  view: ChartViewState,
  index: number,
  end: AnchorEnd,
): AnchorCandidate[] {
  const { renderModel: model, scales } = view;
  const annotation = annotationAt(view, index);
  if (!model || !scales || !isAnchoredAnnotation(annotation)) return [];
  const fixed = annotation[end === "from" ? "to" : "from"];
  const resolve = ANCHOR_POINTS[annotation.type];
  const takenPixels = new Set<string>();
  return model.categories
    .flatMap((_, categoryIndex) => anchorsOfCategory(model, scales, annotation, categoryIndex, fixed))
    .flatMap((anchor) => {
      const isFixed = sameAnchor(anchor, fixed);
      // A level between two anchors on one pixel would have no height: its fixed end keeps the pixel to itself.
      const point = isFixed && annotation.type !== "level" ? undefined : resolve(model, scales, anchor);
      const pixel = point && `${Math.round(point.x)},${Math.round(point.y)}`;
      if (!pixel || takenPixels.has(pixel)) return [];
      takenPixels.add(pixel);
      return isFixed ? [] : [{ anchor, x: point.x, y: point.y }];
    });
}

const ANCHOR_POINTS = {
  connector: connectorAnchorPoint,
  level: resolveAnchorPoint,
  delta: arrowAnchorPoint,
  cagr: arrowAnchorPoint,
};

/** The lines from the marks that a growth arrow measures to its ends. */
export function annotationLeaders(view: ChartViewState, index: number): LineSegment[] {
  const { renderModel: model, scales } = view;
  const arrow = annotationAt(view, index);
  if (!model || !scales || arrow?.type !== "cagr") return [];
  return annotationAnchorPoints(view, index).flatMap(({ end, x, y }) => {
    const mark = arrowAnchorPoint(model, scales, arrow[end]);
    const isApart = mark && distanceBetween(mark, { x, y }) >= MIN_LEADER_PX;
    return isApart ? [{ x1: mark.x, y1: mark.y, x2: x, y2: y }] : [];
  });
}

function anchorsOfCategory(
  model: RenderModel,
  scales: ChartScales,
  { type }: AnchoredAnnotation,
  categoryIndex: number,
  fixed: Anchor,
): Anchor[] {
  const ofSeries = model.series.map(({ id }) => ({ seriesId: id, categoryIndex }));
  if (type === "connector") {
    return [{ categoryIndex }, ...ofSeries].flatMap((bar) => CORNERS.map((corner) => ({ ...bar, corner })));
  }
  const tops = ofSeries.map((bar): Anchor => ({ ...bar, at: "top" }));
  if (type === "level") {
    return tops.flatMap((top) =>
      anchorHalfBarWidth(model, scales, top) > 0 ? [top, { ...top, at: "bottom" }] : [top],
    );
  }
  if (model.spec.type === "clusteredBar" || model.spec.type === "line") return tops;
  if (categoryIndex === fixed.categoryIndex) return [];
  return [isOnLine(model.spec, fixed) ? { ...fixed, categoryIndex } : { categoryIndex, at: "top" }];
}
