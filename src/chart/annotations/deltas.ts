import type { Point, Rect } from "../../base/rect";
import type { DeltaAnno } from "../../kernel/model/chartModel";
import { graphicId } from "../graphicId";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { type AnchorPoint, anchorHalfBarWidth } from "./anchorPoints";
import {
  type AnnotationLayout,
  annotationLabelDatum,
  annotationLineStyle,
  arrowHeadSize,
  labelPoint,
  lineSegment,
  offsetHandlePoint,
  STEM_GAP_PX,
  shortenAtEnd,
} from "./annotationParts";
import { assignLanes, categorySpan, resolveArrows, shownArrows, storedArrows } from "./arrows";
import { barTopObstacles, liftAboveLabels } from "./barTops";
import { type Delta, placeDeltas } from "./deltaPlacement";
import { outwardSign, placeBesideBars } from "./sideArrows";
import { uprightView } from "./uprightView";

/** Half the distance between an arrow that arrives at a bar and one that leaves it. */
const SHARED_END_SHIFT_PX = 5;

/**
 * Each delta starts at its first bar, runs outside of all bars in between and ends at the second one. It keeps clear
 * of `labelRects`, the boxes of the data labels, and adds its own boxes to `taken`.
 */
export function layoutDeltaAnnotations(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[],
): AnnotationLayout[] {
  return isHorizontalChart(scales)
    ? deltasBesideBars(model, scales, labelRects)
    : deltasOverBars(model, scales, labelRects);
}

function deltasOverBars(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[],
): AnnotationLayout[] {
  const view = uprightView(scales);
  const deltas = findDeltas(model, view.scales);
  const places = placeDeltas(deltas, barTopObstacles(model, view.scales, labelRects.map(view.turnRect)));
  return deltas.map((delta, i) => {
    const { from, to, annotation } = delta;
    const { fromTop, toTop, labelFromX, isShared, y: naturalY } = places[i];
    const y = naturalY - (annotation.offsetPx ?? 0);
    // An arrow dragged down among the labels starts and ends at the bars themselves.
    const footY = y < fromTop ? fromTop : from.y - STEM_GAP_PX;
    const tipY = y < toTop ? toTop : to.y - STEM_GAP_PX;
    return deltaLayout(delta, {
      foot: view.toChart({ x: from.x, y: footY }),
      corner: view.toChart({ x: from.x, y }),
      turn: view.toChart({ x: to.x, y }),
      tip: view.toChart({ x: to.x, y: tipY }),
      labelFrom: view.toChart({ x: labelFromX, y }),
      isShared,
      isHorizontal: false,
    });
  });
}

function deltasBesideBars(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[],
): AnnotationLayout[] {
  const deltas = findDeltas(model, scales);
  const places = placeBesideBars(model, scales, deltas, shortestFirstLanes(model), labelRects, []);
  const sign = outwardSign(scales);
  // In the upright view, in which all bars are vertical.
  const tops = labelRects.map(({ x, y, width, height }) => {
    const [inner, outer] = sign > 0 ? [x, x + width] : [-x - width, -x];
    return { left: y, right: y + height, top: -outer, bottom: -inner };
  });
  /** Behind the labels that stand on the bar or point. A line dragged in among these starts and ends at the bar. */
  const stemStart = ({ x, y }: Point, lineX: number): Point => {
    const start = STEM_GAP_PX - liftAboveLabels(y, -sign * x, tops);
    return { x: start < sign * lineX ? sign * start : x + sign * STEM_GAP_PX, y };
  };
  return deltas.map((delta, i) => {
    const x = places[i];
    const corner = { x, y: delta.from.y };
    return deltaLayout(delta, {
      foot: stemStart(delta.from, x),
      corner,
      turn: { x, y: delta.to.y },
      tip: stemStart(delta.to, x),
      labelFrom: corner,
      isShared: false,
      isHorizontal: true,
    });
  });
}

const shownDeltas = (model: RenderModel) => shownArrows(model, storedArrows(model.spec, "delta"));

function findDeltas(model: RenderModel, scales: ChartScales): Delta[] {
  const deltas = resolveArrows(model, scales, shownDeltas(model));
  const half = anchorHalfBarWidth(model, scales);
  const shiftPx = half > 0 ? Math.min(SHARED_END_SHIFT_PX, half / 2) : SHARED_END_SHIFT_PX;
  return partSharedEnds(deltas, isHorizontalChart(scales) ? "y" : "x", shiftPx);
}

/** Where one delta ends and another begins, moves both ends a little apart. */
function partSharedEnds(deltas: readonly Delta[], axis: "x" | "y", shiftPx: number): Delta[] {
  const placeOf = (point: AnchorPoint) => Math.round(point[axis]);
  const wayOf = ({ from, to }: Delta) =>
    Math.abs(to[axis] - from[axis]) < 0.5 ? 0 : Math.sign(to[axis] - from[axis]);
  const ways = new Map<number, Set<number>>();
  const addWay = (point: AnchorPoint, way: number) =>
    ways.set(placeOf(point), (ways.get(placeOf(point)) ?? new Set()).add(way));
  for (const delta of deltas) {
    const way = wayOf(delta);
    if (way === 0) continue;
    addWay(delta.from, way);
    addWay(delta.to, -way);
  }
  const shifted = (point: AnchorPoint, way: number) =>
    ways.get(placeOf(point))?.size === 2 ? { ...point, [axis]: point[axis] + way * shiftPx } : point;
  return deltas.map((delta) => {
    const way = wayOf(delta);
    return { ...delta, from: shifted(delta.from, way), to: shifted(delta.to, -way) };
  });
}

/** Beside the bars, shorter deltas lie nearer to them. */
function shortestFirstLanes(model: RenderModel): ReadonlyMap<number, number> {
  const lengthOf = (annotation: DeltaAnno) => {
    const [start, end] = categorySpan(annotation);
    return end - start;
  };
  return assignLanes(shownDeltas(model).sort((a, b) => lengthOf(a.annotation) - lengthOf(b.annotation)));
}

/** The way of a delta from bar to bar. */
interface DeltaPath {
  foot: Point;
  corner: Point;
  turn: Point;
  tip: Point;
  /** The label lies between this point and the turn. */
  labelFrom: Point;
  /** The line is shared with other deltas; only the part between `labelFrom` and `turn` is drawn for this one. */
  isShared: boolean;
  isHorizontal: boolean;
}

function deltaLayout({ index, annotation, text }: Delta, path: DeltaPath): AnnotationLayout {
  const { foot, corner, turn, tip } = path;
  const style = annotationLineStyle(annotation.line);
  const size = arrowHeadSize(style.strokeWidth);
  const line = { start: path.labelFrom, end: turn };
  const arrow = { start: turn, end: tip };
  const label = annotationLabelDatum(
    text,
    annotation.label,
    labelPoint(line, annotation.labelAt),
    style.stroke,
  );
  const isLabelOnLine = label !== undefined && !annotation.label?.offset;
  const start = path.isShared ? path.labelFrom : corner;
  return {
    key: `delta:${index}`,
    graphicId: graphicId.annotation(index, "delta"),
    annotation,
    index,
    segments: [
      ...(start.x === corner.x ? [lineSegment("from-stem", foot, corner, style)] : []),
      lineSegment("side", start, turn, style),
      lineSegment("to-stem", turn, shortenAtEnd(arrow, size), style),
    ],
    arrow: { ...arrow, fill: style.stroke, size },
    label,
    handle: {
      ...offsetHandlePoint(line, annotation.labelAt, isLabelOnLine),
      isHorizontal: path.isHorizontal,
    },
    line,
    ends: { start: foot, end: tip },
  };
}
