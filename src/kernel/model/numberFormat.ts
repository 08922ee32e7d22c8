// How numbers are printed: `formatNumber` prints one by a `NumberFormat`. The format that a label without one of its own
// inherits comes from `inheritedFormat.ts`.
// To offer another format in the menu, add it to `NUMBER_FORMAT_PRESETS` in `chartToolbar/items/numberFormat.ts`. What
// formats can't express yet is a new field of `NumberFormat` (`styles.ts`), printed here and set by a control in
// `chartToolbar/numberFormat/formatControls.ts`.

import { type Cell, cellNumber, type FormatValue, type NumberFormat } from "./chartModel";

/** Decimals kept where no format says how many. */
export const NO_FORMAT_DECIMALS = 6;
const MAX_FORMAT_DECIMALS = 12;
/** A decimal number keeps this many digits in binary; the rest is noise. */
const EXACT_DIGITS = 15;

/** Shares of a stack or a donut. */
export const PERCENT_FORMAT: NumberFormat = { magnitude: -2, suffix: "%" };
/** Relative changes. */
export const CHANGE_FORMAT: NumberFormat = { magnitude: -2, sign: "always", suffix: "%" };
export const CAGR_FORMAT: NumberFormat = { magnitude: -2, sign: "always", suffix: "%" };
/** Changes in the unit of the data. */
export const DELTA_VALUE_FORMAT: NumberFormat = { decimals: 1, sign: "always", trim: true };

/** The number as every label shows it; an empty text for what is no number, and for most zeros. */
export function formatNumber(
  value: Cell | null | undefined,
  format?: FormatValue | null,
  { forceZero = false }: { forceZero?: boolean } = {},
): string {
  if (typeof value !== "number" || !Number.isFinite(value)) return "";
  if (!format || format === "sheet") return String(roundFigure(value, NO_FORMAT_DECIMALS));
  const { magnitude, sign = "negative", prefix = "", suffix = "", trim = false } = format;
  const decimals = formatDecimals(format);
  const scaled = magnitude ? value / 10 ** magnitude : value;
  const showsZero = forceZero || (format.showZero ?? (decimals > 0 && !trim));
  if (!showsZero && roundFigure(scaled, decimals) === 0) return "";

  const shown = sign === "never" ? Math.abs(scaled) : scaled;
  const fixed = fixedText(shown, decimals, format.grouping);
  const body = trim ? trimFraction(fixed, 0) : fixed;
  const signed = sign === "always" && shown >= 0 ? `+${body}` : body;
  // "-€4", but "EUR -4".
  const [before, digits] = /^\p{Sc}/u.test(prefix) ? splitSign(signed) : ["", signed];
  return `${before}${prefix}${digits}${suffix}`;
}

const splitSign = (signed: string) => (/^[+-]/.test(signed) ? [signed[0], signed.slice(1)] : ["", signed]);

/** A figure of the chart. Below 1, a format that names no decimals would make a 0 of it or leave it out. */
export function formatFigure(
  value: Cell | null | undefined,
  format?: FormatValue | null,
  options?: { forceZero?: boolean },
): string {
  const isRounded = typeof format === "object" && format?.decimals === undefined && !format?.magnitude;
  if (!isRounded || typeof value !== "number" || Math.abs(value) >= 1) {
    return formatNumber(value, format, options);
  }
  return formatNumber(value, { ...format, decimals: smallFigureDecimals([value]) }, options);
}

/** With exactly these decimals: "1,234.50". */
export function fixedText(value: number, decimals: number, grouping = true): string {
  const text = roundFigure(value, decimals).toFixed(decimals);
  const signed = /^-[0.]+$/.test(text) ? text.slice(1) : text;
  return grouping ? groupThousands(signed) : signed;
}

/** Rounds a figure for printing as spreadsheets do: halves go away from zero, and 1.005 counts as a half. */
export function roundFigure(value: number, decimals: number): number {
  const factor = 10 ** decimals;
  const scaled = Math.abs(value) * factor;
  if (Number.isInteger(value) || !(scaled < 10 ** (EXACT_DIGITS - 1))) return value;
  return (Math.sign(value) * Math.round(Number(scaled.toPrecision(EXACT_DIGITS)))) / factor;
}

/** For lengths and angles. Halves go up, toward positive infinity. */
export function roundTo(value: number, decimals: number): number {
  if (Number.isInteger(value) && decimals >= 0) return value;
  const factor = 10 ** decimals;
  const rounded = Math.round(value * factor) / factor;
  return Number.isFinite(rounded) ? rounded : value;
}

/** Drops zeros at the end of a fraction, down to `minDecimals` digits. */
function trimFraction(text: string, minDecimals: number): string {
  const point = text.indexOf(".");
  // The zero of 1.5e+30 belongs to its exponent.
  if (point < 0 || text.includes("e")) return text;
  const least = point + 1 + minDecimals;
  let end = text.length;
  while (end > least && text[end - 1] === "0") end--;
  return text.slice(0, end === point + 1 ? point : end);
}

/** How many decimals a number has when it is written out. */
export function typedDecimals(value: number): number {
  if (Number.isInteger(value)) return 0;
  return String(roundTo(value, NO_FORMAT_DECIMALS)).split(".")[1]?.length ?? 0;
}

/** The decimals that show all the figures. Of those with more than two, which may be computed, four digits are enough. */
export function neededDecimals(cells: readonly Cell[]): number {
  const decimals = cells.map((cell) => {
    const value = cellNumber(cell);
    const typed = typedDecimals(value);
    return typed > 2 ? typedDecimals(Number(value.toPrecision(4))) : typed;
  });
  return Math.max(0, ...decimals);
}

/** The size of the largest figure. */
const largestOf = (values: readonly number[]): number =>
  values.reduce((most, value) => Math.max(most, Math.abs(value)), 0);

/** The decimals that figures below 10 need, up to three digits of the largest; 0 for larger figures. */
export function smallFigureDecimals(values: readonly number[]): number {
  const largest = largestOf(values);
  if (largest === 0 || largest >= 10) return 0;
  const typed = values.reduce((most, value) => Math.max(most, typedDecimals(value)), 0);
  return Math.min(typed, 2 - Math.floor(Math.log10(largest)));
}

/** Prints a fraction as a percentage: 0.12 as "12%". */
export function isPercentFormat(format: FormatValue | null | undefined): boolean {
  return typeof format === "object" && format?.magnitude === -2;
}

/** Only adds the sign to a figure that is in percent: 12 prints as "12%". */
export function addsPercentSign(format: FormatValue | null | undefined): boolean {
  return typeof format === "object" && format?.suffix === "%" && !format.magnitude;
}

export function areInSameUnit(a: NumberFormat, b: NumberFormat): boolean {
  return (["magnitude", "prefix", "suffix"] as const).every((key) => (a[key] || "") === (b[key] || ""));
}

/** How many decimals the format prints. */
export function formatDecimals({ decimals = 0 }: NumberFormat): number {
  return Math.min(MAX_FORMAT_DECIMALS, Math.max(0, Math.round(decimals) || 0));
}

/** What the last digit that the format prints stands for. */
export const lastDigitOf = (format: NumberFormat): number =>
  10 ** ((format.magnitude ?? 0) - formatDecimals(format));

/** Rounded like this, figures up to the largest one hardly differ: 2.7 and 4.4 print as 3 and 4. */
export const isTooCoarse = (format: NumberFormat, largest: number): boolean =>
  largest < 5 * lastDigitOf(format);

function groupThousands(text: string): string {
  if (text.includes("e")) return text;
  const [whole, fraction] = text.split(".");
  const grouped = whole.replace(/\B(?=(?:\d{3})+$)/g, ",");
  return fraction === undefined ? grouped : `${grouped}.${fraction}`;
}
