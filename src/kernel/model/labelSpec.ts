import type { FormatValue, TextStyle } from "./styles";

/** `spec.labels`: one setting per family of labels, and the overrides of single ones. */
export interface LabelsSpec {
  totals?: TotalsLabel;
  segments?: SegmentsLabel;
  points?: PointsLabel;
  categories?: CategoryLabel;
  /** Overrides of labels that belong to no point; those of points are in `spec.points`. */
  items?: Record<LabelItemKey, Label>;
}

/** The families whose labels show numbers. */
export type LabelFamily = "totals" | "segments" | "points";

/**
 * "segments:S1:0" and "points:S1:0" address a point, "totals::0" a category, "sliceNames:S1" a donut slice.
 * In agenda charts `items` also holds row ids alone.
 */
export type LabelItemKey = string;

export interface Label {
  visible?: boolean;
  /** Shown in place of the computed text. */
  text?: string;
  template?: LabelPart[];
  format?: FormatValue;
  style?: TextStyle;
  position?: LabelPosition;
  showSeriesName?: boolean;
  /** Draws the label on a box coloured by `style.background`. */
  fill?: boolean;
  /** How far the label was dragged from its computed place. */
  offset?: LabelOffset;
  /** False hides the line from a dragged label back to its mark. */
  leaderLine?: boolean;
}

export type LabelPosition =
  | "auto"
  | "middle"
  | "above"
  | "below"
  | "left"
  | "right"
  /** Donut slices only. */
  | "outside"
  /** Totals only. */
  | "belowAxis";

export interface LabelOffset {
  dxPx: number;
  dyPx: number;
}

export interface LabelExclude {
  /** Indexes of the categories whose labels of this family are hidden. */
  categories?: number[];
}

export interface TotalsLabel extends Label {
  exclude?: LabelExclude;
}
export interface SegmentsLabel extends Label {
  exclude?: LabelExclude;
}
export interface PointsLabel extends Label {
  exclude?: LabelExclude;
}

export interface CategoryLabel extends Label {
  /** One text per category. */
  values?: string[];
}

/** One piece of a label's content. */
export type LabelPart = { kind: "text"; text: string } | { kind: LabelTokenKind };

/** Numbers ("value", "percent", "cagr"), names ("series", "category") and the dates of a Gantt item. */
export type LabelTokenKind =
  "value" | "percent" | "cagr" | "series" | "category" | "start" | "end" | "range" | "duration";

export type FieldTokenKind = "value" | "percent" | "cagr";

export function isFieldToken(kind: string): kind is FieldTokenKind {
  return kind === "value" || kind === "percent" || kind === "cagr";
}
