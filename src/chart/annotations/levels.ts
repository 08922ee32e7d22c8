/*
 * Lays out level annotations as plain records of segments, arrow and label, which are drawn
 * elsewhere. Both anchors are first resolved to a pixel level and the two sides of their bar. From
 * these the geometry step derives the rail, the arrow head's size and an ordered list of label
 * places, and the layout step turns positions and levels into points and picks the place least
 * covered by other labels. The lane targets for dragging reuse the same geometry, so a dropped
 * rail lands where its candidate was shown.
 */
import type { Rect } from "../../base/rect";
import type { Anchor, AnnotationLane, LevelAnno } from "../../kernel/model/chartModel";
import { graphicId } from "../graphicId";
import { overlapArea } from "../labels/labelPlacement";
import { clusterBarCentre, isHorizontalChart, pointAcrossAxes } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { sideSeriesLabelWidth } from "../layout/sideSeriesLabels";
import { anchorCategoryPx, anchorHalfBarWidth, resolveAnchorPoint } from "./anchorPoints";
import {
  type AnnotationLayout,
  annotationLabelDatum,
  annotationLabelRadii,
  annotationLabelRect,
  annotationLineStyle,
  annotationText,
  arrowHeadSize,
  isLabelShown,
  lineSegment,
  shortenAtEnd,
} from "./annotationParts";
import { annotationLabelObstacles } from "./labelObstacles";
import { isCategoryLane, type LaneTargets, laneTargets } from "./laneTargets";
import { axisBandsBesidePlot } from "./plotSides";

/** Distance between the outermost bar and what stands on a rail beside it. */
const RAIL_GAP_PX = 6;
/** Distance between the arrow and a label beside it. */
const LABEL_GAP_PX = 4;
const GUIDE_WIDTH = 0.5;
const GUIDE_DASH = [2, 1.5];

/**
 * Two levels drawn out to a common rail, with an arrow on it from one to the other. Guides run along the
 * category axis, the arrow along the value axis. A label without room on the arrow keeps off `labelRects`, the
 * boxes of the data labels.
 */
export function layoutLevelAnnotations(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[] = annotationLabelObstacles(model, scales),
): AnnotationLayout[] {
  // `index` counts all annotations, not only levels, because the key and graphic id must lead back
  // to the entry in the document. A level with an end that can't be resolved yields nothing.
  return (model.spec.annotations ?? []).flatMap((annotation, index) => {
    const geometry = annotation.type === "level" && levelGeometry(model, scales, annotation);
    return geometry ? [levelLayout(scales, annotation, index, geometry, labelRects)] : [];
  });
}

/** Where the rail of a level may be dropped. */
export function levelLaneTargets(
  model: RenderModel,
  scales: ChartScales,
  index: number,
): LaneTargets | undefined {
  const annotation = model.spec.annotations?.[index];
  const geometry = annotation?.type === "level" && levelGeometry(model, scales, annotation);
  if (!geometry) return undefined;
  const { lane } = annotation;
  // Mirrors the fallback in `railAt`: a lane that is unset, or a number that is no category lane,
  // counts as "right".
  const current = lane === "left" || isCategoryLane(model, lane) ? lane : "right";
  return laneTargets(model, scales, current, (geometry.from.level + geometry.to.level) / 2, geometry.railAt);
}

/** Positions are px on the category axis, levels px on the value axis. */
interface LevelGeometry {
  from: LevelEnd;
  to: LevelEnd;
  rail: number;
  railAt: (lane: AnnotationLane | undefined) => number;
  text: string;
  headSize: number;
  /** Where the label may stand: positions and levels, the best one first. */
  labelPlaces: LabelPlace[];
}

interface LabelPlace {
  position: number;
  level: number;
}

interface LevelEnd {
  level: number;
  /** The two sides of the bar. */
  low: number;
  high: number;
}

function levelGeometry(
  model: RenderModel,
  scales: ChartScales,
  annotation: LevelAnno,
): LevelGeometry | undefined {
  const from = levelEnd(model, scales, annotation.from);
  const to = levelEnd(model, scales, annotation.to);
  if (!from || !to) return undefined;

  const text = annotationText(model, annotation);
  const headSize = arrowHeadSize(annotationLineStyle(annotation.line).strokeWidth);
  // A hidden label gets zero radii, so it takes no room in the sums below and the rail moves
  // closer to the bars.
  const radii = isLabelShown(text, annotation.label)
    ? annotationLabelRadii({ text, label: annotation.label })
    : { rx: 0, ry: 0 };
  const isHorizontal = isHorizontalChart(scales);
  // `labelHalf` is measured along the category axis and `labelLength` along the value axis, so the
  // two radii swap roles when the chart is horizontal.
  const labelHalf = isHorizontal ? radii.ry : radii.rx;
  const labelLength = 2 * (isHorizontal ? radii.rx : radii.ry);
  // The label may stand on the arrow only if the head still has room: a label 14 px long and a 6
  // px head need levels at least 20 px apart.
  const fits = Math.abs(to.level - from.level) >= labelLength + headSize;

  const sides = outerSides(model, scales);
  const low = Math.min(from.low, to.low, sides.low);
  const high = Math.max(from.high, to.high, sides.high);
  // Half the width of what stands on the rail. With a 6 px head and a label half of 20, it is 20
  // if the label fits on the arrow and 3 if not; a right rail then stands 26 or 9 px beyond
  // `high`.
  const reach = fits ? Math.max(headSize / 2, labelHalf) : headSize / 2;
  const railAt = (lane: AnnotationLane | undefined) => {
    if (isCategoryLane(model, lane)) return scales.xCat(lane);
    return lane === "left" ? low - RAIL_GAP_PX - reach : high + RAIL_GAP_PX + reach;
  };
  const rail = railAt(annotation.lane);

  const middle = { position: rail, level: (from.level + to.level) / 2 };
  // Shift that clears the head as well as the label's own half: 6 / 2 + 4 + 20 = 27 px from the
  // rail.
  const aside = headSize / 2 + LABEL_GAP_PX + labelHalf;
  const beside = [aside, -aside].map((shift) => ({ ...middle, position: rail + shift }));
  const past = labelLength / 2 + LABEL_GAP_PX;
  // The place at the smaller pixel value comes first, which is above the arrow in a vertical chart
  // and left of it in a horizontal one.
  const pastEnds = [Math.min(from.level, to.level) - past, Math.max(from.level, to.level) + past];
  // The order matters, since a tie in overlap goes to the earlier place. A rail at or before `low`
  // tries the side facing away from the bars first. The four places off the arrow are there in
  // either case, so the list is not empty.
  const labelPlaces = [
    ...(fits ? [middle] : []),
    ...(rail <= low ? beside.reverse() : beside),
    ...pastEnds.map((level) => ({ position: rail, level })),
  ];
  return { from, to, rail, railAt, text, headSize, labelPlaces };
}

function levelEnd(model: RenderModel, scales: ChartScales, anchor: Anchor): LevelEnd | undefined {
  const point = resolveAnchorPoint(model, scales, anchor);
  if (!point) return undefined;
  // Only the sides come from this bar; the level stays that of the anchor as given.
  const bar = highestBarAnchor(model, anchor);
  const centre = anchorCategoryPx(model, scales, bar);
  const half = anchorHalfBarWidth(model, scales, bar);
  const level = isHorizontalChart(scales) ? point.x : point.y;
  return { level, low: centre - half, high: centre + half };
}

/** The top of a whole cluster is that of its highest bar. */
function highestBarAnchor({ spec, series }: RenderModel, anchor: Anchor): Anchor {
  const { seriesId, at = "top", categoryIndex } = anchor;
  if (spec.type !== "clusteredBar" || seriesId !== undefined || at !== "top") return anchor;
  // Values that are not finite are left out first, as a comparison with NaN would upset the
  // search. On equal values the earlier series wins.
  const bars = series.filter(
    ({ shape, values }) => shape === "bar" && Number.isFinite(values[categoryIndex]),
  );
  if (bars.length === 0) return anchor;
  const highest = bars.reduce((a, b) => (b.values[categoryIndex] > a.values[categoryIndex] ? b : a));
  return { ...anchor, seriesId: highest.id };
}

/** The sides of the outermost bars, or of the axis and the series names that stand beside them. */
function outerSides(model: RenderModel, scales: ChartScales): { low: number; high: number } {
  // One reach serves both ends of the axis. Where an axis or series names stand beside the plot,
  // the edge of the plot plus their width is used in its place.
  const reach = columnReach(model, scales);
  const { plot } = scales;
  const [start, end] = isHorizontalChart(scales) ? [plot.top, plot.bottom] : [plot.left, plot.right];
  const axes = axisBandsBesidePlot(model);
  const before = axes.left + sideSeriesLabelWidth(model, "start");
  const behind = axes.right + sideSeriesLabelWidth(model, "end");
  return {
    low: before > 0 ? start - before : scales.xCat(0) - reach,
    high: behind > 0 ? end + behind : scales.xCat(model.categories.length - 1) + reach,
  };
}

/** Distance from the middle of a category to the outer side of its last bar. */
function columnReach(model: RenderModel, scales: ChartScales): number {
  const half = anchorHalfBarWidth(model, scales);
  if (model.spec.type !== "clusteredBar") return half;
  // Measured on the last series in category 0: if its bar's centre lies 30 px from the category's
  // middle and half a bar is 10 px, the reach is 40.
  return clusterBarCentre(model, scales, model.series.length - 1, 0) - scales.xCat(0) + half;
}

function levelLayout(
  scales: ChartScales,
  annotation: LevelAnno,
  index: number,
  { from, to, rail, text, headSize, labelPlaces }: LevelGeometry,
  labelRects: readonly Rect[],
): AnnotationLayout {
  const stroke = annotationLineStyle(annotation.line);
  const arrowStyle = { ...stroke, strokeDasharray: null };
  const guideStyle = {
    ...stroke,
    strokeWidth: GUIDE_WIDTH,
    strokeDasharray: stroke.strokeDasharray ?? GUIDE_DASH.join(" "),
  };
  const point = (position: number, level: number) => pointAcrossAxes(scales, position, level);
  const arrow = { start: point(rail, from.level), end: point(rail, to.level) };
  const guide = (key: string, { low, high, level }: LevelEnd) => {
    // A guide starts at the bar's side towards the rail and runs half a head past it. For a bar
    // from 100 to 140 and a 6 px head, a rail at 170 gives 140 to 173, and a rail at 80 gives 100
    // to 77. If the rail runs through the bar at 120, the guide goes from 140 back to 117.
    const start = (low + high) / 2 <= rail ? high : low;
    const overhang = start <= rail ? headSize / 2 : -headSize / 2;
    return lineSegment(key, point(start, level), point(rail + overhang, level), guideStyle);
  };
  const places = labelPlaces.map(({ position, level }) => point(position, level));
  // Sums the area that the label would share with the obstacles at each place. Sums of 12, 0 and 0
  // choose the second place, because `indexOf` finds the first minimum.
  const coverAt = places.map((place) => {
    const rect = annotationLabelRect({ ...place, text, label: annotation.label });
    return labelRects.reduce((sum, other) => sum + overlapArea(rect, other), 0);
  });
  const labelAt = places[coverAt.indexOf(Math.min(...coverAt))];
  return {
    key: `level:${index}`,
    graphicId: graphicId.annotation(index, "level"),
    annotation,
    index,
    segments: [
      lineSegment("rail", arrow.start, shortenAtEnd(arrow, headSize), arrowStyle),
      guide("from-guide", from),
      guide("to-guide", to),
    ],
    arrow: { ...arrow, fill: stroke.stroke, size: headSize },
    label: annotationLabelDatum(text, annotation.label, labelAt, stroke.stroke),
  };
}
