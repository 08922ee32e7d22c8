import type { FormatValue, LineStyle, TextStyle } from "./styles";

export interface AxesSpec {
  /** The category axis; of point charts the horizontal value axis. */
  x?: AxisSpec;
  /** The value axis. */
  y?: AxisSpec;
  /** The second value axis of charts that combine bars and lines. */
  y2?: AxisSpec;
}

export type AxisName = keyof AxesSpec;

export interface AxisSpec {
  /** "category" spaces numeric categories of a line chart evenly. */
  scale?: "category" | "continuous";
  /** Scatter and bubble charts only. */
  log?: boolean;
  min?: number;
  max?: number;
  line?: AxisLine;
  ticks?: AxisTicks;
  grid?: AxisGrid;
  labels?: AxisLabels;
  title?: AxisTitleSpec;
}

export interface AxisLine {
  visible?: boolean;
  style?: LineStyle;
}

export interface AxisTicks {
  visible?: boolean;
  count?: number;
  step?: number;
}

export interface AxisGrid {
  visible?: boolean;
  style?: LineStyle;
}

export interface AxisLabels {
  visible?: boolean;
  style?: TextStyle;
  format?: FormatValue;
  /** Indexes of the categories whose axis labels are not shown. */
  hidden?: number[];
}

/** Where a title may stand on an axis beside the plot; the first is the default. */
export const SIDE_AXIS_TITLE_SLOTS = [
  "above",
  "aboveAxis",
  "besideTop",
  "besideMiddle",
  "besideBottom",
] as const;
/** Where a title may stand on an axis under or over the plot; the first is the default. */
export const BOTTOM_AXIS_TITLE_SLOTS = ["end", "endBelow", "belowStart", "belowMiddle", "belowEnd"] as const;
export type AxisTitleSlot = (typeof SIDE_AXIS_TITLE_SLOTS | typeof BOTTOM_AXIS_TITLE_SLOTS)[number];

export interface AxisTitleSpec {
  text?: string;
  style?: TextStyle;
  position?: AxisTitleSlot;
  rotation?: -90 | 0 | 90;
}

/**
 * What applies to the second value axis: its own ends, and lines, ticks, grid and label looks taken from
 * the first where it has none.
 */
export function secondaryAxisSpec(axes?: AxesSpec): AxisSpec | undefined {
  const { y, y2 } = axes ?? {};
  if (!y && !y2) return undefined;
  const labels = y2?.labels ?? (y?.labels && { visible: y.labels.visible, style: y.labels.style });
  return {
    ...y2,
    line: y2?.line ?? y?.line,
    ticks: y2?.ticks ?? y?.ticks,
    grid: y2?.grid ?? y?.grid,
    labels,
  };
}
