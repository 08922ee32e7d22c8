import type { Rect } from "../../base/rect";
import type { AnnotationLane, RefLineAnno, TextStyle } from "../../kernel/model/chartModel";
import { type LineStroke, lineStroke } from "../../kernel/model/styles";
import { graphicId } from "../graphicId";
import { separateFromObstacles } from "../labels/boxSeparation";
import { segmentHitsRect } from "../labels/crossingLines";
import { labelBackground, labelTextColor } from "../labels/labelColors";
import type { LabelDatum } from "../labels/labelDatum";
import { type LineSegment, labelBox, labelRect } from "../labels/labelGeometry";
import { barSurfaceFills } from "../labels/surfaceFills";
import { isHorizontalChart, pointAcrossAxes, shownPixel } from "../layout/barGeometry";
import { memoByModel } from "../layout/memoByModel";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";
import {
  type AnnotationLayout,
  type AnnotationSpan,
  annotationLabelRect,
  annotationText,
  isLabelShown,
  segmentRect,
} from "./annotationParts";
import { annotationLabelObstacles } from "./labelObstacles";
import { isCategoryLane, type LaneTargets, laneTargets } from "./laneTargets";
import { layoutLevelAnnotations } from "./levels";
import { axisBandsBesidePlot } from "./plotSides";

/** Distance between the end of a line and the label behind it. */
const LABEL_GAP_PX = 2;
/** Gap between the rail of a level and the end of a line that runs past it. */
const RAIL_GAP_PX = 4;
/** Room for the arrow from the label to the line. */
const ARROW_PX = 7;

export interface ReferenceLine extends LineSegment {
  key: string;
  /** Position in `spec.annotations`. */
  index: number;
  stroke: LineStroke;
  /** Nothing while the label is hidden. */
  label?: LabelDatum;
  /** Arrow from the label's side to the line; drawn only with the label. */
  arrow: AnnotationSpan;
}

/** Lines across the whole plot, as the chart shows them. */
export const layoutReferenceLines = memoByModel((model, scales): ReferenceLine[] =>
  referenceLinesAround(model, scales, annotationLabelObstacles(model, scales)),
);

/** The lines with labels that keep clear of `labelRects`, the boxes of the data labels, and of each other. */
export function referenceLinesAround(
  model: RenderModel,
  scales: ChartScales,
  labelRects: readonly Rect[],
): ReferenceLine[] {
  const taken = [...labelRects];
  const bands = axisBandsBesidePlot(model);
  const rails = layoutLevelAnnotations(model, scales, labelRects).flatMap(railRects);
  return (model.spec.annotations ?? []).flatMap((annotation, index): ReferenceLine[] => {
    if (annotation.type !== "refLine") return [];
    const level = scales.toPixel(0, annotation.y);
    // Outside the range that the user has set for the axis, the line has no visible place.
    if (!Number.isFinite(level) || Math.abs(level - shownPixel(scales, 0, annotation.y)) > 1) return [];
    const content = labelContent(model, annotation);
    const lane = labelLane(scales, annotation);
    const stretch = plotStretch(scales);
    // The label lies beyond the axis at its end of the plot; the line crosses a level's rail there.
    const ends = { left: stretch.left - bands.left, right: stretch.right + bands.right };
    if (content && typeof lane === "string") {
      const pastRails = endPastRails(scales, lane, ends[lane], level, content.box, rails);
      if (pastRails !== ends[lane]) ends[lane] = stretch[lane] = pastRails;
    }

    const from = pointAcrossAxes(scales, stretch.left, level);
    const to = pointAcrossAxes(scales, stretch.right, level);
    const line = { x1: from.x, y1: from.y, x2: to.x, y2: to.y };
    const position = isCategoryLane(model, lane) ? scales.xCat(lane) : ends[lane === "left" ? lane : "right"];
    const label =
      content && placeLabel(model, scales, { ...content, index, lane, position, level, line, taken });
    if (label) taken.push(labelRect(label));
    const arrowEnd = ends[defaultLane(scales)];
    const arrow = {
      start: pointAcrossAxes(scales, arrowEnd + (isHorizontalChart(scales) ? -ARROW_PX : ARROW_PX), level),
      end: pointAcrossAxes(scales, arrowEnd, level),
    };
    return [{ key: String(index), index, ...line, stroke: lineStroke(annotation.line), label, arrow }];
  });
}

/** Where the label of a reference line may be dropped. */
export function refLineLabelLaneTargets(
  model: RenderModel,
  scales: ChartScales,
  index: number,
): LaneTargets | undefined {
  const annotation = model.spec.annotations?.[index];
  if (annotation?.type !== "refLine") return undefined;
  const level = scales.toPixel(0, annotation.y);
  if (!Number.isFinite(level)) return undefined;
  return laneTargets(model, scales, labelLane(scales, annotation), level, (lane) =>
    isCategoryLane(model, lane) ? scales.xCat(lane) : plotStretch(scales)[lane === "left" ? lane : "right"],
  );
}

/** Past the end of the line that has room: its right end, or its upper one. */
const defaultLane = (scales: ChartScales) => (isHorizontalChart(scales) ? "left" : "right");

const labelLane = (scales: ChartScales, { labelLane: lane }: RefLineAnno): AnnotationLane =>
  lane ?? defaultLane(scales);

/** The ends of a line, px on the category axis. */
function plotStretch(scales: ChartScales): Record<"left" | "right", number> {
  const { left, right, top, bottom } = scales.plot;
  return isHorizontalChart(scales) ? { left: top, right: bottom } : { left, right };
}

/** The end of a line, moved out past the rails of levels that its label would meet there. */
function endPastRails(
  scales: ChartScales,
  side: "left" | "right",
  end: number,
  level: number,
  box: Rect,
  rails: readonly Rect[],
): number {
  const isHorizontal = isHorizontalChart(scales);
  const half = (isHorizontal ? box.width : box.height) / 2;
  return rails.reduce((outermost, { x, y, width, height }) => {
    const [along, length, across, thickness] = isHorizontal ? [y, height, x, width] : [x, width, y, height];
    if (across >= level + half || across + thickness <= level - half) return outermost;
    return side === "left"
      ? Math.min(outermost, along - RAIL_GAP_PX)
      : Math.max(outermost, along + length + RAIL_GAP_PX);
  }, end);
}

function railRects({ segments, label }: AnnotationLayout): Rect[] {
  const rails = segments.filter(({ key }) => key === "rail").map(segmentRect);
  return label ? [...rails, annotationLabelRect(label)] : rails;
}

interface LabelContent {
  text: string;
  style: TextStyle;
  /** Relative to the anchor point. */
  box: Rect;
}

function labelContent(model: RenderModel, annotation: RefLineAnno): LabelContent | undefined {
  const text = annotationText(model, annotation);
  if (!isLabelShown(text, annotation.label)) return undefined;
  const style = { fontFamily: DEFAULT_FONT_FAMILY, ...annotation.label?.style };
  return { text, style, box: labelBox({ text, style }) };
}

interface LabelPlace extends LabelContent {
  index: number;
  lane: AnnotationLane;
  /** px on the category axis, of the lane. */
  position: number;
  /** px on the value axis. */
  level: number;
  line: LineSegment;
  taken: readonly Rect[];
}

function placeLabel(
  model: RenderModel,
  scales: ChartScales,
  { text, style, box, index, lane, position, level, line, taken }: LabelPlace,
): LabelDatum {
  const isHorizontal = isHorizontalChart(scales);
  const half = (isHorizontal ? box.height : box.width) / 2;
  const gap = half + LABEL_GAP_PX + (lane === defaultLane(scales) ? ARROW_PX : 0);
  const side = lane === "right" ? 1 : lane === "left" ? -1 : 0;
  const at = pointAcrossAxes(scales, position + side * gap, level);
  const [across, along] = isHorizontal ? (["x", "y"] as const) : (["y", "x"] as const);
  const rect = { ...box, x: at.x + box.x, y: at.y + box.y };
  const shiftOff = separateFromObstacles(rect, taken, across);
  const shiftAlong = separateFromObstacles(rect, taken, along);
  // On its category, a label may also be moved along the line, if that is nearer.
  if (side === 0 && Math.abs(shiftAlong) < Math.abs(shiftOff)) at[along] += shiftAlong;
  else at[across] += shiftOff;

  const surface = barSurfaceFills(model, scales)(at.x, at.y);
  const label: LabelDatum = {
    key: `refLine:${index}`,
    graphicId: graphicId.refLine(index, "label"),
    text,
    ...at,
    style,
    color: labelTextColor(style, "#000", surface),
  };
  const isOnLine = segmentHitsRect({ ...line, width: 1 }, labelRect(label));
  const backdrop = isOnLine ? (surface ?? model.ground) : undefined;
  return { ...label, background: labelBackground(style) ?? backdrop };
}
