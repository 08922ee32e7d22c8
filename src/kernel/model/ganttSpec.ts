import type { Label } from "./labelSpec";
import type { LineStyle } from "./styles";

/** A day as text, "2026-01-05". */
export type DateText = string;

/**
 * The settings of a Gantt chart. Items, spans and cell kinds are keyed by row id, a colon and the column
 * index; fills and outlines of items are in `spec.points` under the same keys.
 */
export interface GanttSpec {
  /** One entry per table column. */
  columns?: GanttColumn[];
  calendar?: GanttCalendar;
  rows?: Record<string, GanttRow>;
  items?: Record<string, GanttItemStyle>;
  /** How many rows a text cell reaches down, 2 or more. */
  cellSpans?: Record<string, number>;
  cellKinds?: Record<string, GanttCellKind>;
  shades?: GanttShade[];
  brackets?: GanttBracket[];
  footer?: GanttFooter;
  dateFormat?: string;
  /** Share of the row height given to bars. */
  barWeight?: number;
  labelColumnPx?: number;
  /** True: an end cell holds a bar's last day; else the day after the bar. */
  inclusiveEnds?: boolean;
  /** True while the chart still shows its starter content. */
  sample?: boolean;
}

export type GanttColumnKind = "start" | "end" | "milestone" | "text";
export type GanttCellKind = "checkbox" | "harvey";

export interface GanttColumn {
  kind: GanttColumnKind;
}

export interface GanttCalendar {
  start: DateText;
  /** The first day after the timeline. */
  end: DateText;
  /** 0 Sunday … 6 Saturday; Monday when absent. */
  weekStartsOn?: number;
  weekends?: "plain" | "shaded" | "hidden";
  scales?: Partial<Record<GanttScaleKind, GanttScale>>;
  separators?: GanttSeparators;
  /** When set, a rule stands above every row but the first. */
  rowSeparators?: LineStyle;
}

export type GanttScaleKind = "year" | "quarter" | "month" | "week" | "day";

export interface GanttScale {
  /** Absent: chosen by the room there is. */
  show?: boolean;
  format?: string;
  /** Stands in the label column on the scale's row. */
  label?: string;
}

/** Vertical lines between periods; null draws none. */
export interface GanttSeparators {
  primary?: LineStyle | null;
  secondary?: LineStyle | null;
}

export interface GanttRow {
  separatorAbove?: boolean;
  /** A CSS colour across the whole row. */
  shade?: string;
  /** 0..2 steps. */
  indent?: number;
}

export interface GanttItemStyle {
  /** Bars. */
  form?: "box" | "chevron" | "dashed";
  /** Bars: the filled share, 0..100. */
  progress?: number;
  /** Milestones. */
  marker?: GanttMarker;
}

export type GanttMarker = "triangle" | "circle" | "diamond";

export interface GanttShade {
  id: string;
  /** A day or "today". */
  from: DateText;
  /** The first day after the shade, or "today". */
  to: DateText;
  fill?: string;
  label?: Label;
}

export interface GanttBracket {
  id: string;
  /** Row id; absent: the bracket stands under the timeline. */
  row?: string;
  from: DateText;
  /** The first day after the bracket. */
  to: DateText;
  label?: Label;
}

export interface GanttFooter {
  milestones?: GanttFooterMilestone[];
}

export interface GanttFooterMilestone {
  id: string;
  /** A day or "today". */
  date: DateText;
  label?: Label;
  marker?: GanttMarker | "none";
  /** The vertical date line: dashed when absent, none when null. */
  line?: LineStyle | null;
}
