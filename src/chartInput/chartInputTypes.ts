import { CHART_TYPES, type ChartType } from "../kernel/model/chartModel";

/**
 * A chart as its sender describes it: the data, what to point out, and little about the look. Agents, slide templates
 * and the PowerPoint import send these records. `parseCreateChartInput` makes them from raw arguments,
 * `chartArgsToModel` makes charts from them.
 */
export type ChartInput = DataChartInput | GanttChartInput | CustomChartInput;

/** In the order in which they are offered. Agendas follow the deck's sections instead. */
export const CHART_INPUT_TYPES = CHART_TYPES.filter((type) => type !== "agenda");
export type ChartInputType = (typeof CHART_INPUT_TYPES)[number];

/** Types whose bars may lie down. */
export const HORIZONTAL_TYPES: readonly ChartType[] = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "waterfall",
];
/** Types in which some series may be lines. */
export const LINE_SERIES_TYPES: readonly ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar"];
export const NO_AXIS_BREAK_TYPES: readonly ChartType[] = ["mekko", "donut", "harveyBall"];

interface CaptionInput {
  title?: string;
  subtitle?: string;
  footnote?: string;
}

export interface NativeChartInput extends CaptionInput {
  /** Acts on `HORIZONTAL_TYPES` only. */
  orientation?: "vertical" | "horizontal";
  annotations?: AnnotationInput[];
  unit?: string;
  x_unit?: string;
  size_unit?: string;
  x_axis_title?: string;
  y_axis_title?: string;
  highlight?: HighlightInput;
  /** Names of table series. */
  line_series?: string[];
  secondary_axis?: boolean;
  center_label?: { value: string; caption?: string };
  legend?: LegendInput;
  value_labels?: boolean;
  value_axis?: boolean;
  gridlines?: boolean;
  /** Keyed by the name of a series or, in a chart with one series, of a category. */
  colors?: Record<string, string>;
  sort?: "value" | "none";
}

export interface DataChartInput extends NativeChartInput {
  chart_type: Exclude<ChartInputType, "gantt" | "custom">;
  table: ChartInputTable;
}

/** Drawn from `gantt` where both are given. */
export interface GanttChartInput extends NativeChartInput {
  chart_type: "gantt";
  gantt?: GanttInput;
  table?: ChartInputTable;
}

export interface CustomChartInput extends CaptionInput {
  chart_type: "custom";
  /** A Vega-Lite specification that nobody has checked yet. */
  vega_lite: unknown;
  label?: string;
  records?: RecordsInput;
  table?: ChartInputTable;
}

/** The data of a chart, in the form that its type needs. */
export interface ChartInputData {
  table?: ChartInputTable;
  gantt?: GanttInput;
  records?: RecordsInput;
}

/** One row per series, one cell per category. */
export interface ChartInputTable {
  categories: string[];
  series: { name: string }[];
  /** Numbers, "total" in waterfalls, texts in Gantt charts, and "" for a gap in a chart that was read back. */
  values: (number | string)[][];
}

export interface HighlightInput {
  series?: string[];
  categories?: string[];
}

export const LEGEND_INPUTS = ["right", "top", "bottom", "left", "none"] as const;
export type LegendInput = (typeof LEGEND_INPUTS)[number];

/** Every date is a day, "2026-01-05", or "today". */
export interface GanttInput {
  activities: GanttActivityInput[];
  calendar?: { start?: string; end?: string };
  /** `to` is the last day covered. */
  shades?: { from: string; to: string; label?: string }[];
  dateLines?: { date: string; label?: string }[];
}

export interface GanttActivityInput {
  name: string;
  /** Given together with `end`, the bar's last day. */
  start?: string;
  end?: string;
  milestone?: string;
  /** 0..100 */
  progress?: number;
  planned?: boolean;
}

export interface RecordsInput {
  /** The field of the rows that names the category. */
  key: string;
  fields: { id: string; name?: string }[];
  rows: Record<string, number | string>[];
}

export type AnnotationInput =
  | { kind: "delta"; from: AnchorInput; to: AnchorInput; mode?: "abs" | "pct" }
  | { kind: "cagr"; from: AnchorInput; to: AnchorInput }
  | { kind: "refLine"; value: number; label?: string }
  | { kind: "band"; from: number; to: number; label?: string }
  | { kind: "level"; from: AnchorInput; to: AnchorInput; label?: string }
  /** Without a range, the largest gap between the values is broken. */
  | { kind: "axisBreak"; from?: number; to?: number };

/** Indexes into the table, counted from 0. Without a series the anchor is the total of the category. */
export interface AnchorInput {
  category_index: number;
  series_index?: number;
}
