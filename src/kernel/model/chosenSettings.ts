import type { AxisName } from "./axesSpec";
import type { FormatValue, NumberFormat } from "./styles";

/** What was set for other figures than the present ones. */
export interface ChosenSpec {
  /** Ends and steps of axes, lines and axis breaks. */
  numbers?: ChosenSettings<number>;
  formats?: ChosenSettings<FormatValue>;
}

/** Settings by their paths in a chart's spec: as they were chosen, and as they follow the present figures. */
export interface ChosenSettings<T> {
  chosen: Record<string, T>;
  shown: Record<string, T>;
  /** What they were chosen for. */
  figures: FiguresByAxis;
}

export type FiguresByAxis = Partial<Record<AxisName, Figures>>;

/** A summary of the figures on an axis. */
export interface Figures {
  largest: number;
  /** The median of several. */
  typical?: number;
  hasFractions: boolean;
  /** That of most cells. */
  unit: NumberFormat;
  /** What the axis has to hold. */
  range?: readonly [low: number, high: number];
}
