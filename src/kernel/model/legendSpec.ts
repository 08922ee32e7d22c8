import type { TextStyle } from "./styles";

/** The group that always exists: series in the legend show there unless they name another. */
export const DEFAULT_LEGEND_GROUP = "legend";

export interface LegendSpec {
  label?: LegendLabel;
  groups?: LegendGroup[];
}

export interface LegendLabel {
  visible?: boolean;
  text?: string;
  style?: TextStyle;
}

export interface LegendGroup {
  id: string;
  position?: LegendPosition;
  /** 0..1 along the edge of `position`. */
  along?: number;
  /** Stacks the entries; groups beside the plot always do. */
  layout?: "column";
  /** Fixed size in px. */
  width?: number;
  height?: number;
  /** Where a free-floating legend box stands; takes the place of `position`. */
  detached?: DetachedLegendRect;
}

export interface DetachedLegendRect {
  xPx: number;
  yPx: number;
  width: number;
  height: number;
}

/** Above and below the plot (t, b: left, centre, right), then beside it (l, r: top, middle, bottom). */
export const LEGEND_POSITIONS = [
  "tl",
  "tc",
  "tr",
  "bl",
  "bc",
  "br",
  "lt",
  "lm",
  "lb",
  "rt",
  "rm",
  "rb",
] as const;
export type LegendPosition = (typeof LEGEND_POSITIONS)[number];
