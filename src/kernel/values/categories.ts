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
  return full || short ? fullYear(full ?? short) : undefined;
}

const MONTHS = "january february march april may june july august september october november december".split(
  " ",
);
/** Q1 2024, Q1/24, 2024 Q1, 1Q24, H1 FY25. */
const PART_OF_YEAR =
  /^\s*(?:([QH])\s?([1-4])|([1-4])([QH]))[\s/.-]*((?:(?:FY|CY)\s?)?['’]?\d{2}(?:\d{2})?)\s?[ABEFP]?\s*$/i;
const YEAR_BEFORE_PART = /^\s*(\d{4})[\s/.-]*([QH])\s?([1-4])\s*$/i;
/** Jan 2024, January '24, Jan-24. Without a sign before it, 24 may as well be a day. */
const MONTH = /^\s*([a-z]{3,9})\.?(?:\s+(\d{4})|[\s]?['’/-](\d{2}|\d{4}))\s*$/i;

/** The place in time that a category names: a whole year, or the start of a part of one. */
export function categoryTime(category: string): { years: number; partsOfYear: number } | undefined {
  const year = categoryYear(category);
  if (year !== undefined) return { years: year, partsOfYear: 1 };
  const part = PART_OF_YEAR.exec(category);
  if (part) return timeOfPart(part[1] ?? part[4], part[2] ?? part[3], part[5]);
  const reversed = YEAR_BEFORE_PART.exec(category);
  if (reversed) return timeOfPart(reversed[2], reversed[3], reversed[1]);
  const [, name, full, short] = MONTH.exec(category) ?? [];
  const month = name ? MONTHS.findIndex((each) => each.startsWith(name.toLowerCase())) : -1;
  return month < 0 ? undefined : { years: fullYear(full ?? short) + month / 12, partsOfYear: 12 };
}

function timeOfPart(letter: string, number: string, year: string) {
  const partsOfYear = letter.toUpperCase() === "Q" ? 4 : 2;
  return { years: fullYear(year.replace(/\D/g, "")) + (Number(number) - 1) / partsOfYear, partsOfYear };
}

const fullYear = (digits: string) =>
  digits.length === 4 ? Number(digits) : Number(digits) + (Number(digits) < 70 ? 2000 : 1900);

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
