import type { ChartModel } from "../kernel/model/chartModel";
import type { AnnotationInput } from "./chartInputTypes";

/** A finished chart, with remarks for whoever sent the input. */
export interface ChartArgsResult extends ChartModel {
  /** One sentence for each argument that was left out, changed or ignored. */
  notes: string[];
  /** Findings in the data: totals, largest items, growth. */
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
