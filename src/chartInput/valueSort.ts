/*
 * Reorders the categories of a donut or a one-series bar chart by value. The new order is a list
 * of old indexes, applied alike to the categories, the rows of values and the anchors of
 * annotations, so that they stay in step. The input itself comes back when nothing moves,
 * otherwise a copy.
 */
import { cellNumber } from "../kernel/model/chartModel";
import { OTHER_CATEGORY_PATTERN, PERIOD_CATEGORY_PATTERN } from "../kernel/values/categories";
import type { DataChartInput } from "./chartInputTypes";
import { moveAnchors, newPositions } from "./inputAnchors";

/** Largest first, the remainder last, unless the categories have an order of their own. */
export function sortCategoriesByValue(input: DataChartInput): DataChartInput {
  const { chart_type: type, table, sort, annotations } = input;
  const { categories, series, values } = table;
  const isOneSeriesBar = series.length === 1 && (type === "clusteredBar" || type === "stackedBar");
  if (sort === "none" || (type !== "donut" && !isOneSeriesBar)) return input;
  // A single category that looks like a step keeps the whole order, unless the sender asked for
  // "value".
  if (sort !== "value" && categories.some(isStepOfSequence)) return input;
  const isOther = (i: number) => Number(OTHER_CATEGORY_PATTERN.test(categories[i]));
  // The remainder is compared before the values: A 10, Other 50, B 30 gives B, A, Other.
  const order = categories
    .map((_, i) => i)
    .sort((a, b) => isOther(a) - isOther(b) || cellNumber(values[0][b]) - cellNumber(values[0][a]));
  if (order.every((old, i) => old === i)) return input;
  const positionOf = newPositions(order);
  const sorted: DataChartInput = {
    ...input,
    table: {
      ...table,
      categories: order.map((old) => categories[old]),
      values: values.map((row) => order.map((old) => row[old])),
    },
  };
  if (annotations) {
    sorted.annotations = moveAnchors(annotations, (anchor) => ({
      ...anchor,
      category_index: positionOf(anchor.category_index),
    }));
  }
  return sorted;
}

const STEP_PATTERN = /^\s*(?:step|stage|phase|q[1-4]|h[12]|wk|week|day)\b/i;
const WEEKDAY_PATTERN =
  /^\s*(?:mon(?:day)?|tue(?:sday)?|wed(?:nesday)?|thu(?:rsday)?|fri(?:day)?|sat(?:urday)?|sun(?:day)?)\b/i;

/**
 * Plain numbers count as a sequence. Blank text is ruled out first, because `Number("")` is 0.
 */
function isStepOfSequence(category: string): boolean {
  return (
    /[>→]/.test(category) ||
    [STEP_PATTERN, WEEKDAY_PATTERN, PERIOD_CATEGORY_PATTERN].some((pattern) => pattern.test(category)) ||
    (category.trim() !== "" && Number.isFinite(Number(category)))
  );
}
