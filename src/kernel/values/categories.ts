import { type ChartSpec, isHorizontalSpec, isLineSpec } from "../model/chartModel";

/** The categories as numbers, when every one is a number. */
export function numericCategories(categories: readonly string[]): number[] | undefined {
  if (categories.length === 0) return undefined;
  const numbers = categories.map((category) => (category.trim() === "" ? Number.NaN : Number(category)));
  return numbers.every(Number.isFinite) ? numbers : undefined;
}

/** The x values of a line chart that spaces its points by value, not evenly. */
export function numericXValues(spec: ChartSpec, categories: readonly string[]): number[] | undefined {
  const canBeNumeric = isLineSpec(spec) && !isHorizontalSpec(spec) && spec.axes?.x?.scale !== "category";
  return canBeNumeric ? numericCategories(categories) : undefined;
}

export function hasNumericXAxis(spec: ChartSpec, categories: readonly string[]): boolean {
  return numericXValues(spec, categories) !== undefined;
}

/** Begins like a period: FY24, Q1 2025, H2 '26, Week 12, 2024 or a month. */
export const PERIOD_CATEGORY_PATTERN =
  /^\s*(?:FY|Q[1-4]|H[12]|CY|W(?:eek)?)?\s*'?\d{2,4}|^(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sep(?:t(?:ember)?)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)\b/i;

/** A year and nothing else: 2024, FY24, '25, 2025E. */
export const YEAR_CATEGORY_PATTERN = /^\s*(?:FY|CY)?\s*'?\d{2}(?:\d{2})?[AEFP]?\s*$/i;

/** The year that a category names, if it names nothing finer. Two digits count only as in FY25 or '25. */
export function categoryYear(category: string): number | undefined {
  const [, full, short] =
    /^\s*(?:(?:FY|CY)?\s*((?:1[89]|2[01])\d\d)|(?:(?:FY|CY)\s*['’]?|['’])(\d\d))\s?[ABEFP]?\s*$/i.exec(
      category,
    ) ?? [];
  if (full) return Number(full);
  return short ? Number(short) + (Number(short) < 70 ? 2000 : 1900) : undefined;
}

/** The category that holds the remainder. */
export const OTHER_CATEGORY_PATTERN = /^(?:other|others|rest|remaining)\b/i;

/** Most of the named categories are periods, so that growth over them means something. */
export function categoriesArePeriods(categories: readonly string[]): boolean {
  const named = categories.filter((category) => category.trim() !== "");
  return named.filter((category) => PERIOD_CATEGORY_PATTERN.test(category)).length > named.length / 2;
}

export function categoriesAreYears(categories: readonly string[]): boolean {
  const named = categories.filter((category) => category.trim() !== "");
  return named.length > 0 && named.every((category) => YEAR_CATEGORY_PATTERN.test(category));
}
