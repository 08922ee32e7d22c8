import type { Point, Rect } from "../../base/rect";
import type { Annotation, Label, LabelAt, LineStyle } from "../../kernel/model/chartModel";
import { type LineStroke, lineStroke } from "../../kernel/model/styles";
import { BOLD_WIDTH, estimateTextWidth } from "../../kernel/text/textMeasure";
import { annotationLabelFields } from "../../kernel/values/annotationValues";
import { annotationLabelText } from "../../kernel/values/labelTemplates";
import type { GraphicId } from "../graphicId";
import { type LineSegment, labelOffset, textLines } from "../labels/labelGeometry";
import type { RenderModel } from "../layout/renderModel";
import { lineHeightPx } from "../textDefaults";

export const ANNOTATION_FONT_SIZE = 12;
export const ANNOTATION_FONT_WEIGHT = "bold";
/** Distance between an anchor, or the label over it, and the line that starts or ends there. */
export const STEM_GAP_PX = 3;

/** Space kept free between a label on an arrow and the bar that the arrow points to, for its head. */
export const ARROW_ROOM_PX = 10;

/** One annotation, laid out in chart pixels. */
export interface AnnotationLayout {
  /** The kind, a colon and the index. */
  key: string;
  graphicId: GraphicId;
  annotation: Annotation;
  /** Position in `spec.annotations`. */
  index: number;
  segments: AnnotationSegment[];
  arrow?: AnnotationArrow;
  label?: AnnotationLabel;
  handle?: OffsetHandle;
  /** The part that the label slides along. */
  line?: AnnotationSpan;
  /** The points at which it meets its anchors. */
  ends?: AnnotationSpan;
}

export interface AnnotationSpan {
  start: Point;
  end: Point;
}

export interface AnnotationSegment extends LineSegment {
  key: string;
  style: LineStroke;
}

/** A filled head whose tip is at `end`. */
export interface AnnotationArrow extends AnnotationSpan {
  fill: string;
  /** Length and width of the head. */
  size: number;
}

/** A text in an ellipse around (x, y). */
export interface AnnotationLabel extends Point {
  text: string;
  label: Label | undefined;
  /** Absent: the chart's own ground. */
  background?: string;
  stroke: string;
}

/** The grip that moves an arrow off its bars. */
export interface OffsetHandle extends Point {
  /** It is dragged sideways. */
  isHorizontal: boolean;
}

/** Black and 1 px wide unless the annotation has its own line style. */
export function annotationLineStyle(line: LineStyle | undefined): LineStroke {
  return lineStroke({ ...line, color: line?.color || "#000" }, 1);
}

export function lineSegment(key: string, start: Point, end: Point, style: LineStroke): AnnotationSegment {
  return { key, x1: start.x, y1: start.y, x2: end.x, y2: end.y, style };
}

export function segmentRect({ x1, y1, x2, y2 }: LineSegment): Rect {
  return {
    x: Math.min(x1, x2),
    y: Math.min(y1, y2),
    width: Math.abs(x2 - x1),
    height: Math.abs(y2 - y1),
  };
}

const LABEL_SHARES: Readonly<Record<LabelAt, number>> = {
  start: 0,
  quarter: 0.25,
  mid: 0.5,
  threeQuarter: 0.75,
  end: 1,
};

/** Where on its line a label sits. */
export function labelPoint({ start, end }: AnnotationSpan, labelAt: LabelAt = "mid"): Point {
  return pointBetween(start, end, LABEL_SHARES[labelAt]);
}

/** The middle of a line, or a place beside the label where that sits on the line. */
export function offsetHandlePoint(
  { start, end }: AnnotationSpan,
  labelAt: LabelAt = "mid",
  hasLabel = true,
): Point {
  const share = LABEL_SHARES[labelAt];
  return pointBetween(start, end, hasLabel ? (share <= 0.5 ? share + 1 : share) / 2 : 0.5);
}

/** Shortens a line that ends in an arrow head, so that it doesn't show through the tip. */
export function shortenAtEnd({ start, end }: AnnotationSpan, headSize: number): Point {
  const length = Math.hypot(end.x - start.x, end.y - start.y);
  return length <= headSize ? start : pointBetween(end, start, (0.9 * headSize) / length);
}

export const arrowHeadSize = (strokeWidth: number) => (strokeWidth > 0 ? 3 * Math.max(strokeWidth, 2) : 0);

/** The corners of an arrow head as SVG writes them; empty where the arrow has no direction. */
export function arrowHeadPoints({ start, end }: AnnotationSpan, length: number, width = length): string {
  const distance = Math.hypot(end.x - start.x, end.y - start.y);
  if (!(distance > 0)) return "";
  const [dx, dy] = [(end.x - start.x) / distance, (end.y - start.y) / distance];
  const base = { x: end.x - dx * length, y: end.y - dy * length };
  const half = width / 2;
  return [
    end,
    { x: base.x - dy * half, y: base.y + dx * half },
    { x: base.x + dy * half, y: base.y - dx * half },
  ]
    .map(({ x, y }) => `${x},${y}`)
    .join(" ");
}

/** The text of an annotation's label: the user's own, or its computed numbers. */
export function annotationText({ table, spec }: RenderModel, annotation: Annotation): string {
  const fields = annotationLabelFields(table, spec, annotation);
  return fields ? annotationLabelText(annotation.label, fields) : "";
}

const FIRST_LINE_FACTOR = 1.08;

/** The ellipse through the corners of the text's box. */
export function annotationLabelRadii({ text, label }: Pick<AnnotationLabel, "text" | "label">): {
  rx: number;
  ry: number;
} {
  const { fontSize = ANNOTATION_FONT_SIZE, fontWeight = ANNOTATION_FONT_WEIGHT } = label?.style ?? {};
  const width = estimateTextWidth(text, fontSize) * (fontWeight === "bold" ? BOLD_WIDTH : 1);
  const height = fontSize * FIRST_LINE_FACTOR + (textLines(text).length - 1) * lineHeightPx(fontSize);
  return { rx: width * Math.SQRT1_2, ry: height * Math.SQRT1_2 };
}

/** The room of a label that stands at (x, y). */
export function annotationLabelRect(label: Pick<AnnotationLabel, "x" | "y" | "text" | "label">): Rect {
  const { rx, ry } = annotationLabelRadii(label);
  return { x: label.x - rx, y: label.y - ry, width: 2 * rx, height: 2 * ry };
}

/** Nothing for a hidden or empty label. The user's own offset is added to the place. */
export function annotationLabelDatum(
  text: string,
  label: Label | undefined,
  at: Point,
  stroke: string,
): AnnotationLabel | undefined {
  if (!isLabelShown(text, label)) return undefined;
  const { dx, dy } = labelOffset(label ?? {});
  const background = label?.style?.background?.trim() || undefined;
  return { text, label, x: at.x + dx, y: at.y + dy, background, stroke };
}

export const isLabelShown = (text: string, label: Label | undefined) =>
  label?.visible !== false && text !== "";

export function pointBetween(a: Point, b: Point, share: number): Point {
  return { x: a.x + (b.x - a.x) * share, y: a.y + (b.y - a.y) * share };
}
