// The commands that apply to each type of chart.
import { type ChartSpec, type ChartType, takesAnnotations } from "../../kernel/model/chartModel";
import { isScatterLike } from "../../kernel/values/pointTable";

const isOneOf =
  (...types: ChartType[]) =>
  ({ type }: ChartSpec) =>
    types.includes(type);

/** These have no series of figures, and so none of the usual labels and annotations. */
export const isSpecialChartType = isOneOf("harveyBall", "gantt", "custom", "agenda");

export const isAxisLessType = isOneOf("gantt", "custom", "agenda", "donut");

export const supportsTotals = isOneOf("stackedBar", "stackedBar100", "waterfall", "mekko");

/** Charts of bars in columns of one width. */
export const isBarType = isOneOf("stackedBar", "stackedBar100", "clusteredBar", "waterfall");

export const supportsRotation = isBarType;

export const supportsAxisBreakPlacement = takesAnnotations;

export function supportsAnnotationPlacement(spec: ChartSpec): boolean {
  return takesAnnotations(spec) && !isScatterLike(spec.type);
}
