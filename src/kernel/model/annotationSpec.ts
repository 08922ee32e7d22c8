// The annotations of a chart, as `spec.annotations` lists them.
//
// To add a kind, add its record to `Annotation` and follow the type errors: they lead to its layer, look, label, drags,
// bar items and property panel, and to what becomes of it when the table changes. They don't reach
// - the drawing: a module in `chart/annotations`, called from `paintAnnotations.ts`, whose elements carry a `graphicId`;
//   its room in `annotationExtents.ts`; in `chart/layout/valueDomain.ts`, a value that the axis has to show
// - the ways to add it: `chartToolbar/commands/placementTools.ts`, `chartToolbar/shortcuts/records.ts`, and
//   `annotationActions` in `chartEditor/selection/actions.ts`
// - agents: `chartInput/chartInputSchema.ts`, `parseAnnotations.ts` and `annotationSpecs.ts`
// - the guide: `chat/guide/articles/annotations.ts`

import type { Label } from "./labelSpec";
import type { LineStyle } from "./styles";

/** One entry of `spec.annotations`; its index there is its identity. */
export type Annotation =
  DeltaAnno | CAGRAnno | LevelAnno | RefLineAnno | ConnectorAnno | AxisBreakAnno | TrendlineAnno;

export type AnnotationType = Annotation["type"];

interface AnnotationBase {
  line?: LineStyle;
  label?: Label;
}

/** The change between two anchors, as an arrow beside or above the bars. */
export interface DeltaAnno extends AnnotationBase {
  type: "delta";
  from: Anchor;
  to: Anchor;
  /** The series of a stack whose own values the label compares, although the arrow stands over the columns. */
  comparedSeriesId?: string;
  mode?: ChangeMode;
  labelAt?: LabelAt;
  /** How far the user dragged the arrow. */
  offsetPx?: number;
}

/** The compound growth rate from one category to another. */
export interface CAGRAnno extends AnnotationBase {
  type: "cagr";
  from: Anchor;
  to: Anchor;
  /** The series of a stack whose own values the label compares, although the arrow stands over the columns. */
  comparedSeriesId?: string;
  labelAt?: LabelAt;
  offsetPx?: number;
}

/** The difference between two levels, each drawn out by a guide line. */
export interface LevelAnno extends AnnotationBase {
  type: "level";
  from: Anchor;
  to: Anchor;
  mode?: ChangeMode;
  lane?: AnnotationLane;
}

export interface RefLineAnno extends AnnotationBase {
  type: "refLine";
  y: number;
  /** The line follows the data; absent: it stays at `y`. */
  source?: "mean" | "median";
  labelLane?: AnnotationLane;
}

export interface ConnectorAnno extends AnnotationBase {
  type: "connector";
  from: Anchor;
  to: Anchor;
}

/** Cuts the values between `from` and `to` out of an axis. */
export interface AxisBreakAnno extends AnnotationBase {
  type: "axisBreak";
  from: number;
  to: number;
  axis?: "x" | "y";
  /** px */
  gap?: number;
  style?: "slash" | "wave";
}

export interface TrendlineAnno extends AnnotationBase {
  type: "trendline";
  seriesId: string;
  equation?: boolean;
  rSquared?: boolean;
  labelAt?: LabelAt;
}

/** A place on the data: a series at a category, or the whole category without `seriesId`. */
export interface Anchor {
  categoryIndex: number;
  seriesId?: string;
  at?: AnchorAt;
  /** Connectors only; absent: centred on the bar. */
  corner?: "topLeft" | "topRight" | "bottomLeft" | "bottomRight";
}

export type AnchorAt = "top" | "middle" | "bottom" | "start" | "end";

/** Relative change in percent, or the difference in the unit of the data. */
export type ChangeMode = "pct" | "abs";

/** Where along its line a label sits. */
export type LabelAt = "start" | "quarter" | "mid" | "threeQuarter" | "end";

/** A category index, a half index between two categories, or an end of the plot. */
export type AnnotationLane = number | "left" | "right";

export const ANNOTATION_STROKE_WIDTHS: Readonly<Record<Exclude<AnnotationType, "axisBreak">, number>> = {
  cagr: 1,
  delta: 1,
  level: 1,
  connector: 1,
  refLine: 1.5,
  trendline: 1.5,
};

export type LabelledAnnotation = CAGRAnno | DeltaAnno | LevelAnno | RefLineAnno;

/** The kinds whose label text is computed from the data. */
export function isLabelledAnnotation(annotation: Annotation): annotation is LabelledAnnotation {
  return ["cagr", "delta", "level", "refLine"].includes(annotation.type);
}

export type AnchoredAnnotation = DeltaAnno | CAGRAnno | LevelAnno | ConnectorAnno;

export type AnchorEnd = "from" | "to";

export function isAnchoredAnnotation(annotation: Annotation | undefined): annotation is AnchoredAnnotation {
  return ["delta", "cagr", "level", "connector"].includes(annotation?.type ?? "");
}

export const sameAnchor = (a: Anchor, b: Anchor) =>
  a.categoryIndex === b.categoryIndex &&
  (a.seriesId ?? "") === (b.seriesId ?? "") &&
  (a.at ?? "top") === (b.at ?? "top") &&
  a.corner === b.corner;
