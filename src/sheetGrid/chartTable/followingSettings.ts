import type { AxisName, Figures } from "../../kernel/model/chartModel";

/** A setting that is chosen for the figures of a chart, and follows when others come. */
export interface FollowingSetting<T> {
  /** By which the spec's `chosen` knows it, such as "axes.y". */
  name: string;
  /** The axis whose figures it follows. */
  axis: AxisName;
  value: T;
  set(value: T): void;
  /** What suits new figures, where this value suited the former ones. */
  follow(value: T, change: FigureChange): T;
}

export interface FigureChange {
  before: Figures;
  now: Figures;
  /** The power of ten by which the same figures are multiplied when they come in another notation; else 0. */
  power: number;
}
