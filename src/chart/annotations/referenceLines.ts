import type { AnnotationLane, RefLineAnno } from "../../kernel/model/chartModel";
import { type LineStroke, lineStroke } from "../../kernel/model/styles";
import { graphicId } from "../graphicId";
import { separateFromObstacles } from "../labels/boxSeparation";
import { lineTouchesRect } from "../labels/crossingLines";
import { labelBackground, labelTextColor } from "../labels/labelColors";
import type { LabelDatum } from "../labels/labelDatum";
import { type LineSegment, labelBox, labelRect } from "../labels/labelGeometry";
import { memoByModel } from "../labels/memoByModel";
import { barSurfaceFills, LABEL_SURFACE_WHITE, surfaceFillAt } from "../labels/surfaceFills";
import { isHorizontalChart, pointAcrossAxes } from "../layout/barGeometry";
import type { ChartScales, RenderModel } from "../layout/renderModel";
import type { Rect } from "../rect";
import { DEFAULT_FONT_FAMILY } from "../textDefaults";
import { type AnnotationSpan, annotationText } from "./annotationParts";
import { annotationLabelObstacles } from "./labelObstacles";
import { isCategoryLane, type LaneTargets, laneTargets } from "./laneTargets";

/** Between the end of a line and the label behind it. */
const LABEL_GAP_PX = 2;
/** Room for the arrow from the label to the line. */
const ARROW_PX = 7;

export interface ReferenceLine extends LineSegment {
  key: string;
  /** Position in `spec.annotations`. */
  index: number;
  stroke: LineStroke;
  /** Nothing while the label is hidden. */
  label?: LabelDatum;
  /** Points from the label's side onto the line; it goes with the label. */
  arrow: AnnotationSpan;
}

/** Lines across the whole plot. Their labels keep off the data labels and off each other. */
export const layoutReferenceLines = memoByModel((model, scales): ReferenceLine[] => {
  const { plot } = scales;
  const isHorizontal = isHorizontalChart(scales);
  const [start, end] = isHorizontal ? [plot.top, plot.bottom] : [plot.left, plot.right];
  const taken = [...annotationLabelObstacles(model, scales)];
  return (model.spec.annotations ?? []).flatMap((annotation, index): ReferenceLine[] => {
    if (annotation.type !== "refLine") return [];
    const level = scales.toPixel(0, annotation.y);
    if (!Number.isFinite(level)) return [];
    const from = pointAcrossAxes(scales, start, level);
    const to = pointAcrossAxes(scales, end, level);
    const line = { x1: from.x, y1: from.y, x2: to.x, y2: to.y };
    const label = referenceLabel(model, scales, annotation, index, level, line, taken);
    if (label) taken.push(labelRect(label));
    const lineEnd = isHorizontal ? from : to;
    const arrowStart = isHorizontal
      ? { x: lineEnd.x, y: lineEnd.y - ARROW_PX }
      : { x: lineEnd.x + ARROW_PX, y: lineEnd.y };
    const stroke = lineStroke(annotation.line);
    return [
      { key: String(index), index, ...line, stroke, label, arrow: { start: arrowStart, end: lineEnd } },
    ];
  });
});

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
    lanePosition(model, scales, lane),
  );
}

/** Past the end of the line that has room: its right end, or its upper one. */
const defaultLane = (scales: ChartScales) => (isHorizontalChart(scales) ? "left" : "right");

const labelLane = (scales: ChartScales, { labelLane: lane }: RefLineAnno): AnnotationLane =>
  lane ?? defaultLane(scales);

/** px on the category axis; "left" is its beginning. */
function lanePosition(model: RenderModel, scales: ChartScales, lane: AnnotationLane): number {
  if (isCategoryLane(model, lane)) return scales.xCat(lane);
  const { left, right, top, bottom } = scales.plot;
  const [start, end] = isHorizontalChart(scales) ? [top, bottom] : [left, right];
  return lane === "left" ? start : end;
}

function referenceLabel(
  model: RenderModel,
  scales: ChartScales,
  annotation: RefLineAnno,
  index: number,
  level: number,
  line: LineSegment,
  taken: readonly Rect[],
): LabelDatum | undefined {
  const text = annotationText(model, annotation);
  if (annotation.label?.visible === false || text === "") return undefined;
  const style = { fontFamily: DEFAULT_FONT_FAMILY, ...annotation.label?.style };
  const isHorizontal = isHorizontalChart(scales);
  const box = labelBox({ text, style });

  const lane = labelLane(scales, annotation);
  const half = (isHorizontal ? box.height : box.width) / 2;
  const gap = half + LABEL_GAP_PX + (lane === defaultLane(scales) ? ARROW_PX : 0);
  const side = lane === "right" ? 1 : lane === "left" ? -1 : 0;
  const at = pointAcrossAxes(scales, lanePosition(model, scales, lane) + side * gap, level);

  const across = isHorizontal ? "x" : "y";
  at[across] += separateFromObstacles({ ...box, x: at.x + box.x, y: at.y + box.y }, taken, across);
  const surface = surfaceFillAt(barSurfaceFills(model, scales), at.x, at.y);
  const datum: LabelDatum = {
    key: `refLine:${index}`,
    graphicId: graphicId.refLine(index, "label"),
    text,
    ...at,
    style,
    color: labelTextColor(style, "#000", surface),
  };
  const isOnLine = lineTouchesRect({ ...line, width: 1 }, labelRect(datum));
  const backdrop = isOnLine ? (surface ?? LABEL_SURFACE_WHITE) : undefined;
  return { ...datum, background: labelBackground(style) ?? backdrop };
}
