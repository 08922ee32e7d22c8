import type { FormatValue, NumberFormat } from "./styles";

/** What was set for other figures than the present ones. Settings are named like "axes.y" and "formats.value". */
export interface ChosenSpec {
  numbers?: Record<string, ChosenSetting<AxisNumbers>>;
  formats?: Record<string, ChosenSetting<FormatValue>>;
}

export interface ChosenSetting<T> {
  chosen: T;
  /** What it was chosen for. */
  figures: Figures;
  /** How it follows the present figures. */
  shown: T;
}

/** The ends and steps of an axis, the level of a line, or the edges of an axis break. */
export type AxisNumbers = Partial<Record<"min" | "max" | "step" | "count" | "y" | "from" | "to", number>>;

/** A summary of the figures on an axis. */
export interface Figures {
  largest: number;
  /** The median. */
  typical: number;
  hasFractions: boolean;
  /** That of most cells. */
  unit: NumberFormat;
  /** What the axis has to hold. */
  range: readonly [low: number, high: number];
}
