/*
 * Looks at a chart input and proposes an annotation where its table gives grounds for one, else
 * undefined. Both functions first rule out chart types and tables that don't suit, then judge the
 * categories or the heights of the bars. Neither changes the input.
 */
import { cellNumber } from "../kernel/model/chartModel";
import { PERIOD_CATEGORY_PATTERN, YEAR_CATEGORY_PATTERN } from "../kernel/values/categories";
import type { AnnotationInput, DataChartInput } from "./chartInputTypes";

const MIN_CATEGORIES = 3;
const OUTLIER_FACTOR = 4;

export type GrowthCallout = Extract<AnnotationInput, { kind: "cagr" | "delta" }>;

/** Growth from the first period to the last, for charts whose categories are periods. */
export function proposeGrowthCallout(input: DataChartInput): GrowthCallout | undefined {
  const { chart_type: type, table, sort, line_series, highlight } = input;
  const { categories, series } = table;
  if (type !== "stackedBar" && type !== "clusteredBar" && type !== "line") return undefined;
  // Once sorted by value, the first and last columns need not be the first and last periods.
  if (categories.length < MIN_CATEGORIES || sort === "value" || line_series) return undefined;
  const isYear = (category: string) => YEAR_CATEGORY_PATTERN.test(category);
  const isPeriod = (category: string) =>
    PERIOD_CATEGORY_PATTERN.test(category) || /^\s*(?:wk|week)\b/i.test(category);
  if (!categories.every(isYear) && !categories.every(isPeriod)) return undefined;

  const highlighted = series.findIndex(({ name }) => highlight?.series?.includes(name));
  // A highlighted series goes first. Without one, a stacked bar gets anchors that name no series,
  // and the other types use the first.
  const series_index = highlighted >= 0 ? highlighted : type === "stackedBar" ? undefined : 0;
  const anchor = (category_index: number) => ({
    category_index,
    ...(series_index !== undefined && { series_index }),
  });
  const ends = { from: anchor(0), to: anchor(categories.length - 1) };
  return categories.every(isYear) ? { kind: "cagr", ...ends } : { kind: "delta", ...ends, mode: "pct" };
}

/** Proposes an axis break when one bar is far longer than all others. */
export function proposeAxisBreak(input: DataChartInput): AnnotationInput | undefined {
  const { chart_type: type, table, line_series } = input;
  const { categories, values } = table;
  if (type !== "stackedBar" && type !== "clusteredBar") return undefined;
  if (categories.length < MIN_CATEGORIES || line_series) return undefined;
  // Both branches build a new array, so the sort below leaves the table alone.
  const heights =
    type === "clusteredBar"
      ? values.flat().map(cellNumber)
      : categories.map((_, i) => values.reduce((sum, row) => sum + cellNumber(row[i]), 0));
  const [first, second] = heights.sort((a, b) => b - a);
  // Heights of 50, 10 and 8 give a break, since 50 > 4 × 10; 40 in place of 50 doesn't. With a
  // runner-up of zero, any positive bar would pass, hence the first test.
  return second > 0 && first > OUTLIER_FACTOR * second ? { kind: "axisBreak" } : undefined;
}
