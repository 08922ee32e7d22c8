import type { ChartModel } from "../kernel/model/chartModel";
import type { AnnotationInput } from "./chartInputTypes";

/** A finished chart, and what its sender should know about it. */
export interface ChartArgsResult extends ChartModel {
  /** What was left out, forced or ignored, in sentences for whoever sent the input. */
  notes: string[];
  /** What the data says: totals, largest items, growth. */
  facts: string[];
  /** Set when a growth callout was proposed and drawn. */
  autoCallout?: "cagr" | "delta";
  callout?: AnnotationInput;
  /** Set when an axis break was proposed and drawn. */
  axisBreak?: AnnotationInput;
}

export interface StyleReport {
  notes: string[];
  facts: string[];
}
