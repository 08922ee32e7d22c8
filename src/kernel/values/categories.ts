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

/** In English and German. */
const MONTHS = [
  "jan(?:uary?)?",
  "feb(?:ruary?)?",
  "mar(?:ch)?|märz?|mrz",
  "apr(?:il)?",
  "may|mai",
  "june?|juni",
  "july?|juli",
  "aug(?:ust)?",
  "sept?(?:ember)?",
  "o[ck]t(?:ober)?",
  "nov(?:ember)?",
  "de[cz](?:ember)?",
].map((name) => new RegExp(`(?<!\\p{L})(?:${name})(?!\\p{L})`, "iu"));

const OTHER_LANGUAGES = ["fr", "it", "es", "pt", "nl", "sv"];

/** Alone or with a year: "Gen" is January, but "Gen Z" isn't. */
const LONE_WORD = /^\s*(\p{L}{3,})\.?(?:[\s/'’-]*(?:\d\d){1,2})?\s*$/u;

/** Parts of a year by what names them, each with how many of them a year has. The number of the part is a group. */
const NUMBERED_PARTS: readonly [RegExp, number][] = [
  [/(?<!\p{L})(?:Q(?:uarter|uartal)?\s?([1-4])(?!\d)|([1-4])(?:Q|\.\s?Quartal))/iu, 4],
  [/(?<!\p{L})(?:H\s?([12])(?!\d)|([12])(?:H|\.\s?(?:HJ|Halbjahr)))/iu, 2],
  [/(?<!\p{L})(?:week|wk|w|kw|cw)\s?(\d{1,2})(?!\d)/iu, 52],
  // 31.12.2024, 12/2024 and 2024-12-31, then 31.12.24
  [/(?<!\d)(?:(?:\d{1,2}[./])?(0?\d|1[0-2])[./](?=\d{4})|(?<=\d{4})-(0\d|1[0-2])(?!\d))/u, 12],
  [/(?<!\d)\d{1,2}[./](0?\d|1[0-2])[./](?=\d\d(?!\d))/u, 12],
  [
    /^\s*(?:day|tag)\s?(\d+)|^\s*(?:(?:mon|tue|wed|thu|fri|sat|sun)(?:\p{L}*day)?|\p{L}+tag|mo|tu|we|th|fr|sa|su|di|mi|do|so)()\s*$/iu,
    365,
  ],
];

/** 2024, then FY24 and '24, then "Year 3". */
const YEAR =
  /(?<!\d)((?:1[89]|2[01])\d\d)(?!\d)|(?:(?<!\p{L})(?:FY|CY|GJ)\s?|['’])(\d\d)(?!\d)|(?<!\p{L})(?:year|jahr)\s?(\d{1,2})(?!\d)/iu;
/** The 24 of "EBIT 24" and, once the part is taken away, of "Q1 24". */
const BARE_YEAR = /(?<!\d)(\d\d)\s?[ABEFP]?\s*$/i;

export interface CategoryTime {
  /** The year with the share of it that has passed; absent where none is named. */
  years?: number;
  /** It names a month, a quarter, a week or the like. */
  isPartOfYear: boolean;
  /** 24 in "Jan 24" may as well be a day, and in "EBIT 24" a plain number. */
  isUncertain: boolean;
}

/** The place in time that a category names. */
export function categoryTime(name: string): CategoryTime {
  const part = partOfYear(name);
  const [, full, short, counted] = YEAR.exec(name) ?? [];
  const named = full ?? short;
  const bare = named || counted ? undefined : BARE_YEAR.exec(name.replace(part?.text ?? "", ""))?.[1];
  const digits = named ?? bare;
  const year = digits ? fullYear(digits) : counted ? Number(counted) : undefined;
  return {
    ...(year !== undefined && { years: year + (part?.passed ?? 0) }),
    isPartOfYear: part !== undefined,
    isUncertain: bare !== undefined,
  };
}

function partOfYear(name: string): { text: string; passed: number } | undefined {
  const month = MONTHS.findIndex((pattern) => pattern.test(name));
  if (month >= 0) return { text: MONTHS[month].exec(name)?.[0] ?? "", passed: month / 12 };
  for (const [pattern, count] of NUMBERED_PARTS) {
    const [text, ...numbers] = pattern.exec(name) ?? [];
    if (text) return { text, passed: (Number(numbers.find(Boolean) ?? 1) - 1) / count };
  }
  const [, word] = LONE_WORD.exec(name) ?? [];
  if (word === undefined) return undefined;
  otherMonths ??= monthsByName();
  const other = otherMonths.get(word.toLowerCase());
  return other === undefined ? undefined : { text: word, passed: other / 12 };
}

let otherMonths: ReadonlyMap<string, number> | undefined;

function monthsByName(): ReadonlyMap<string, number> {
  const formats = OTHER_LANGUAGES.flatMap((language) =>
    (["short", "long"] as const).map(
      (month) => new Intl.DateTimeFormat(language, { month, timeZone: "UTC" }),
    ),
  );
  const months = [...MONTHS.keys()];
  const nameOf = (month: number, { format }: Intl.DateTimeFormat) =>
    format(Date.UTC(2000, month)).replace(".", "");
  return new Map(months.flatMap((month) => formats.map((each) => [nameOf(month, each), month])));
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

/** A year, a quarter, a month or the like, also in "Plan 2027". In "Plant 14" the number is none. */
export function namesPeriod(name: string): boolean {
  const { isPartOfYear, years, isUncertain } = categoryTime(name);
  return isPartOfYear || (years !== undefined && !isUncertain);
}

/** "2027E", "Q3 2026 Forecast" and "FY27 Plan". */
export const isForecast = (name: string): boolean =>
  namesPeriod(name) && /(?:\d\s?[BEFP]|\b(?:plan|budget|forecast|fc|est))\s*$/i.test(name);

/** The same for two names of one period, such as "2025E" and "2025", or "February" and "Feb". */
export const periodKey = (name: string) => `${categoryTime(name).years} ${partOfYear(name)?.passed}`;

/**
 * Of the periods of a table before and after an edit: the last one is new and others have gone, or the other way round,
 * or the first quarters or months come again behind the last one. A year never does.
 */
export function timeHasMovedOn(before: readonly string[], now: readonly string[]): boolean {
  const last = now.at(-1);
  if (last === undefined) return false;
  const isGone = (name: string) => !now.includes(name);
  if (!before.includes(last)) return before.some(isGone);
  if (isGone(before[before.length - 1])) return !before.includes(now[0]);
  const order = [...new Set(before)];
  const start = order.indexOf(now[0]);
  const isInOrder = (name: string, index: number) => name === order[(start + index) % order.length];
  const comesAgain = start > 0 && start + now.length > before.length && now.every(isInOrder);
  return comesAgain && now.every((name) => categoryTime(name).years === undefined);
}
