/*
 * Lays out growth arrows as spans with a line, arrow head, label and drag handle. The shown arrows
 * get lanes first, then pixel positions. On a horizontal chart one x per arrow is found beside the
 * bars. Otherwise heights are worked out in an upright view, where a smaller y is higher, and
 * turned back into chart coordinates. There each lane is raised over the bars, the labels and all
 * earlier lanes, so lanes must be handled in ascending order.
 */
import { type Point, type Rect, rectsOverlap } from "../../base/rect";
import type { CAGRAnno } from "../../kernel/model/chartModel";
import { graphicId } from "../graphicId";
import { isHorizontalChart } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { AnchorPoint } from "./anchorPoints";
import {
  type AnnotationLayout,
  type AnnotationSpan,
  annotationLabelDatum,
  annotationLabelRect,
  annotationLineStyle,
  arrowHeadSize,
  isLabelShown,
  labelPoint,
  lineSegment,
  offsetHandlePoint,
  pointBetween,
  shortenAtEnd,
} from "./annotationParts";
import { type Arrow, assignLanes, resolveArrows, shownArrows, storedArrows } from "./arrows";
import { type BarTop, barTopObstacles, highestTop, liftAboveLabels, rectTop } from "./barTops";
import { placeBesideBars } from "./sideArrows";
import { uprightView } from "./uprightView";

type Cagr = Arrow<CAGRAnno>;

/** Distance between an arrow and everything under it. */
const CLEARANCE_PX = 8;
/** An arrow placed before is cleared piece by piece, as it may rise or fall. */
const ARROW_PIECES = 12;

/**
 * An arrow from bar to bar, over everything between them: bars, data labels, the boxes in `taken` and the
 * growth arrows before it.
 */
export function layoutCagrAnnotations(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[],
  taken: readonly Rect[],
): AnnotationLayout[] {
  // Lanes and positions both derive from this one list, and an arrow's `index` ties it to its
  // lane.
  const shown = shownArrows(model, storedArrows(model.spec, "cagr"));
  const lanes = assignLanes(shown);
  if (isHorizontalChart(scales)) {
    const cagrs = resolveArrows(model, scales, shown);
    // `places` runs parallel to `cagrs`: entry i is the x at which arrow i runs, so neither list
    // may be filtered or sorted in between.
    const places = placeBesideBars(model, scales, cagrs, lanes, labelRects, taken);
    return cagrs.map((cagr, i) => {
      const x = places[i];
      return cagrLayout(cagr, { start: { x, y: cagr.from.y }, end: { x, y: cagr.to.y } }, true);
    });
  }
  // Bars, labels and `taken` must all be turned into this view before heights are compared, and
  // only the finished spans are turned back.
  const view = uprightView(scales);
  const cagrs = resolveArrows(model, view.scales, shown);
  const spans = raiseOverBars(cagrs, lanes, [
    ...barTopObstacles(model, view.scales, labelRects.map(view.turnRect)),
    ...taken.map((rect) => rectTop(view.turnRect(rect))),
  ]);
  return cagrs.map((cagr) => {
    // The map is keyed by the arrow object itself, so a copied arrow would miss its entry and fall
    // back to the bare ends on its bars.
    const { start, end } = spans.get(cagr) ?? { start: cagr.from, end: cagr.to };
    return cagrLayout(cagr, { start: view.toChart(start), end: view.toChart(end) }, false);
  });
}

type Spans = Map<Cagr, AnnotationSpan>;

/** Lane by lane, each over the ones before it. */
function raiseOverBars(
  cagrs: readonly Cagr[],
  lanes: ReadonlyMap<number, number>,
  tops: readonly BarTop[],
): Spans {
  // Lanes count from 0, so a highest lane of 2 gives 3 rounds. Without arrows the result is 1, and
  // the single round places nothing.
  const laneCount = Math.max(0, ...lanes.values()) + 1;
  const placed: Spans = new Map();
  let obstacles = tops;
  for (let lane = 0; lane < laneCount; lane++) {
    const raised: Spans = new Map();
    // Arrows within a lane also clear the ones raised before them in that lane, so their order in
    // `cagrs` affects the heights.
    for (const cagr of cagrs.filter(({ index }) => lanes.get(index) === lane)) {
      raised.set(cagr, raiseOver([...obstacles, ...topsOf(raised)], cagr));
    }
    // Joining lifts some ends and thereby moves labels. If two labels of the lane then collide,
    // the whole lane keeps its unjoined spans.
    const joined = joinSharedEnds(raised);
    const spans = labelsOverlap(joined) ? raised : joined;
    for (const [cagr, span] of spans) placed.set(cagr, span);
    obstacles = [...obstacles, ...topsOf(spans)];
  }
  return placed;
}

/** The arrow rises and falls as the bars under its ends do. */
function raiseOver(obstacles: readonly BarTop[], cagr: Cagr): AnnotationSpan {
  const { from, to, annotation } = cagr;
  // An end at "top", also the default, starts above the labels on its bar. One at "bottom" starts
  // at the highest top between both bars if that is higher than its own point, and any other value
  // keeps the point's level.
  const heightOf = (point: AnchorPoint, at = "top") => {
    if (at === "top") return liftAboveLabels(point.x, point.y, obstacles);
    return at === "bottom" ? Math.min(point.y, highestTop(obstacles, from.x, to.x)) : point.y;
  };
  const base = {
    start: { x: from.x, y: heightOf(from, annotation.from.at) },
    end: { x: to.x, y: heightOf(to, annotation.to.at) },
  };
  // Measured before the lift, which is sound because arrow and label then move up by the same
  // amount.
  const label = labelBox(cagr, base);
  // The largest demand wins: the plain clearance, the line over its obstacles, or the label over
  // what lies below it. A label at y 90 with height 20 over a top at 100 needs 90 + 20 + 8 - 100 =
  // 18, which puts its lower edge at 92.
  const lift = Math.max(
    CLEARANCE_PX,
    liftOver(base, obstacles),
    label ? label.y + label.height + CLEARANCE_PX - highestTop(obstacles, label.x, label.x + label.width) : 0,
  );
  // A positive user offset raises the arrow further and a negative one lowers it. It comes after
  // the clearance, so a dragged arrow may cross obstacles.
  const raise = ({ x, y }: Point) => ({ x, y: y - lift - (annotation.offsetPx ?? 0) });
  return { start: raise(base.start), end: raise(base.end) };
}

/** The room of an arrow's label at its own place on the arrow. */
function labelBox({ text, annotation: { label, labelAt } }: Cagr, span: AnnotationSpan): Rect | undefined {
  if (!isLabelShown(text, label)) return undefined;
  return annotationLabelRect({ ...labelPoint(span, labelAt), text, label });
}

/** The upper edges of arrows that are placed already, and of their labels. */
function topsOf(spans: Spans): BarTop[] {
  return [...spans].flatMap(([cagr, span]) => {
    const label = labelBox(cagr, span);
    return [...piecesOf(span), ...(label ? [rectTop(label)] : [])];
  });
}

function labelsOverlap(spans: Spans): boolean {
  const boxes = [...spans].flatMap(([cagr, span]) => labelBox(cagr, span) ?? []);
  return boxes.some((box, i) => boxes.slice(i + 1).some((other) => rectsOverlap(box, other)));
}

/** How far a line has to rise to clear everything under it. */
function liftOver({ start, end }: AnnotationSpan, obstacles: readonly BarTop[]): number {
  const [left, right] = start.x < end.x ? [start, end] : [end, start];
  // Ends at nearly the same x would mean dividing by almost zero, so the higher end stands for the
  // whole line.
  const heightAt = (x: number) =>
    right.x - left.x < 0.001
      ? Math.min(left.y, right.y)
      : left.y + ((right.y - left.y) * (x - left.x)) / (right.x - left.x);
  return obstacles.reduce((lift, obstacle) => {
    // Obstacles that only touch an end of the arrow don't count as lying under it.
    if (obstacle.right <= left.x || obstacle.left >= right.x) return lift;
    // A straight line is lowest over an obstacle at one edge of their overlap, so two samples
    // suffice. From (0, 100) to (100, 50), over an obstacle from x 40 to 60 with top 70, the
    // heights are 80 and 70, and the lift is 80 - 70 + 8 = 18.
    const lowest = Math.max(
      heightAt(Math.max(left.x, obstacle.left)),
      heightAt(Math.min(right.x, obstacle.right)),
    );
    return Math.max(lift, lowest - obstacle.top + CLEARANCE_PX);
  }, 0);
}

function piecesOf({ start, end }: AnnotationSpan): BarTop[] {
  const pointAt = (piece: number) => pointBetween(start, end, piece / ARROW_PIECES);
  return Array.from({ length: ARROW_PIECES }, (_, piece) => {
    const [a, b] = [pointAt(piece), pointAt(piece + 1)];
    return { left: Math.min(a.x, b.x), right: Math.max(a.x, b.x), top: Math.min(a.y, b.y) };
  });
}

/** Where one arrow of a lane ends and the next one starts, both use the higher of their two levels. */
function joinSharedEnds(spans: Spans): Spans {
  const heights = new Map<number, number>();
  // An arrow within one category stays out, since sharing one height per category would flatten
  // both its ends to the same level.
  const joins = ({ annotation: { from, to } }: Cagr) => from.categoryIndex !== to.categoryIndex;
  // Keeps the smallest y per category: ends at 80 and 65 both become 65. Joining can therefore
  // raise an end but not lower it.
  const add = (categoryIndex: number, { y }: Point) =>
    heights.set(categoryIndex, Math.min(y, heights.get(categoryIndex) ?? y));
  for (const [cagr, { start, end }] of spans) {
    if (!joins(cagr)) continue;
    add(cagr.annotation.from.categoryIndex, start);
    add(cagr.annotation.to.categoryIndex, end);
  }
  const joined = (categoryIndex: number, { x, y }: Point) => ({ x, y: heights.get(categoryIndex) ?? y });
  return new Map(
    [...spans].map(([cagr, span]) => {
      const { from, to } = cagr.annotation;
      if (!joins(cagr)) return [cagr, span];
      return [
        cagr,
        { start: joined(from.categoryIndex, span.start), end: joined(to.categoryIndex, span.end) },
      ];
    }),
  );
}

function cagrLayout(
  { index, annotation, text }: Cagr,
  arrow: AnnotationSpan,
  isHorizontal: boolean,
): AnnotationLayout {
  const style = annotationLineStyle(annotation.line);
  const size = arrowHeadSize(style.strokeWidth);
  const label = annotationLabelDatum(
    text,
    annotation.label,
    labelPoint(arrow, annotation.labelAt),
    style.stroke,
  );
  const isLabelOnLine = label !== undefined && !annotation.label?.offset;
  // Only the drawn segment is shortened to make room for the head; `arrow`, `line` and `ends` keep
  // the full span.
  return {
    key: `cagr:${index}`,
    graphicId: graphicId.annotation(index, "cagr"),
    annotation,
    index,
    segments: [lineSegment("line", arrow.start, shortenAtEnd(arrow, size), style)],
    arrow: { ...arrow, fill: style.stroke, size },
    label,
    handle: { ...offsetHandlePoint(arrow, annotation.labelAt, isLabelOnLine), isHorizontal },
    line: arrow,
    ends: arrow,
  };
}
