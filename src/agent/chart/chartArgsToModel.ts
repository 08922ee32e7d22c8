import type { ChartStyleRules } from "../../deck/style/chartRules";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { AnnotationInput, ChartInput } from "../chartInputTypes";

export interface ChartArgsOptions {
  /** False refuses charts drawn from a specification of their own; true by default. */
  allowCustom?: boolean;
  /** Proposes a growth callout and an axis break where the input has no annotations; false by default. */
  autoCallout?: boolean;
  /** The unit and the axes of a bubble chart are told in the subtitle; true by default. */
  deriveCaptions?: boolean;
}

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

/** The size of the chart on its slide, in points. */
export interface ChartFrame {
  w: number;
  h: number;
}

/**
 * The finished chart of an input that `parseCreateChartInput` has checked. Throws a sentence for its sender
 * when a specification or a colour's name can't be used.
 */
export function chartArgsToModel(
  input: ChartInput,
  rules: ChartStyleRules,
  frame?: ChartFrame,
  options: ChartArgsOptions = {},
): ChartArgsResult {
  throw new Error(`Not built yet: ${input.chart_type} ${rules.series} ${frame} ${options}`);
}
