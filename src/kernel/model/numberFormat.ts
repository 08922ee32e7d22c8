// How numbers are printed. `formatNumber` prints one by a `NumberFormat`; the functions below it find the format that a
// label without one of its own inherits: from its series, its kind of label, the chart's `formats`, or the cell as typed.
// To offer another format in the menu, add it to `NUMBER_FORMAT_PRESETS` in `chartToolbar/items/numberFormat.ts`. What
// formats can't express yet is a new field of `NumberFormat` (`styles.ts`), printed here and set by a control in
// `chartToolbar/numberFormat/formatControls.ts`.

import { samePlain } from "../../base/plainCopy";
import {
  type Cell,
  type ChartSpec,
  type FormatRole,
  type FormatValue,
  isLineSpec,
  type LabelFamily,
  type NumberFormat,
  type Table,
} from "./chartModel";
import { seriesShape } from "./seriesSettings";

/** Decimals kept where no format says how many. */
export const NO_FORMAT_DECIMALS = 6;
export const MAX_FORMAT_DECIMALS = 12;
/** A decimal number keeps this many digits in binary; the rest is noise. */
const EXACT_DIGITS = 15;

/** Shares of a stack or a donut. */
export const PERCENT_FORMAT: NumberFormat = { magnitude: -2, suffix: "%" };
/** Relative changes. */
export const CHANGE_FORMAT: NumberFormat = { magnitude: -2, sign: "always", suffix: "%" };
export const CAGR_FORMAT: NumberFormat = { magnitude: -2, sign: "always", suffix: "%" };
/** Changes in the unit of the data. */
export const DELTA_VALUE_FORMAT: NumberFormat = { decimals: 1, sign: "always", trim: true };

/** How changes are printed in the unit of the chart's values, unless their labels have a format of their own. */
export function changeValueFormat(spec: ChartSpec, change = 0): NumberFormat {
  const format = specFormat(spec, "value");
  if (!format || format === "sheet") return DELTA_VALUE_FORMAT;
  const usual = Math.max(isPercentFormat(format) ? 0 : 1, format.decimals ?? 0);
  // 40 in thousands is no +0k.
  const scaled = Math.abs(change) / 10 ** (format.magnitude ?? 0);
  const isLost = scaled > 1e-9 && roundFigure(scaled, usual) === 0;
  const decimals = isLost ? Math.ceil(-Math.log10(scaled)) : usual;
  return { ...format, ...DELTA_VALUE_FORMAT, decimals };
}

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
  const showsZero = format.showZero || forceZero || (decimals > 0 && !trim);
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
export function trimFraction(text: string, minDecimals: number): string {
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

/** The decimals that figures below 10 need, up to three digits of the largest; 0 for larger figures. */
export function smallFigureDecimals(values: readonly number[]): number {
  const largest = values.reduce((most, value) => Math.max(most, Math.abs(value)), 0);
  if (largest === 0 || largest >= 10) return 0;
  const typed = values.reduce((most, value) => Math.max(most, typedDecimals(value)), 0);
  return Math.min(typed, 2 - Math.floor(Math.log10(largest)));
}

export function isPercentFormat(format: FormatValue | null | undefined): boolean {
  return typeof format === "object" && format?.magnitude === -2;
}

/** How one number was typed; `undefined` for texts. Typed thousands separators count only in cells with a unit. */
export function cellFormat(
  table: Table,
  seriesIndex: number,
  categoryIndex: number,
): NumberFormat | undefined {
  const cell = table.values[seriesIndex]?.[categoryIndex];
  if (typeof cell !== "number") return undefined;
  const format = table.formats?.[seriesIndex]?.[categoryIndex];
  if (!format) return withDecimals({}, typedDecimals(cell));
  if (hasUnit(format)) return format;
  const { grouping: _, ...ungrouped } = format;
  return ungrouped;
}

/**
 * The format of a number that stands in no cell. The total of a category has all decimals of its cells; without an
 * index, the number is printed as most numbers of the table are.
 */
export function inferColumnFormat(table: Table, categoryIndex?: number): NumberFormat | undefined {
  const formats = table.values
    .flatMap((cells, row) =>
      categoryIndex === undefined
        ? cells.map((_, i) => cellFormat(table, row, i))
        : [cellFormat(table, row, categoryIndex)],
    )
    .filter((format) => format !== undefined)
    // Between as many cells with a unit and without, those without win.
    .sort((a, b) => Number(hasUnit(a)) - Number(hasUnit(b)));
  const unit = mostFrequent(formats.map(unitOf));
  if (!unit) return undefined;
  const alike = formats.filter((format) => samePlain(unitOf(format), unit));
  const decimals = alike.map((format) => format.decimals ?? 0);
  const isUngrouped = alike.every(({ grouping }) => grouping === false);
  return withDecimals(
    { ...unit, ...(isUngrouped && { grouping: false }) },
    categoryIndex === undefined ? (mostFrequent(decimals) ?? 0) : Math.max(...decimals),
  );
}

/**
 * Turns "sheet" into the format of the cell, or of its column or table where no cell is named. A format that follows
 * its cells gets the decimals that were typed there, and the sign of a percentage.
 */
export function resolveNumberFormat(
  format: FormatValue | null | undefined,
  table?: Table,
  seriesId?: string,
  categoryIndex?: number,
): NumberFormat | undefined {
  if (!table) return format === "sheet" ? undefined : (format ?? undefined);
  const row = seriesId === undefined ? -1 : table.series.findIndex((series) => series.id === seriesId);
  if (format !== "sheet") {
    if (!format?.followsCells || categoryIndex === undefined) return format ?? undefined;
    const own = table.formats?.[row]?.[categoryIndex];
    if (isPercentFormat(own) && !hasUnit(format)) return { ...format, decimals: 0, ...own };
    const rows = row >= 0 ? [table.formats?.[row]] : table.formats;
    return withTypedDecimals(format, rows?.map((formats) => formats?.[categoryIndex]) ?? []);
  }
  return row >= 0 && categoryIndex !== undefined
    ? cellFormat(table, row, categoryIndex)
    : inferColumnFormat(table, categoryIndex);
}

/**
 * The chart's own format for a role. The steps of a waterfall print without a sign unless it asks for one;
 * a level, such as a total column, keeps its minus. "sheet" is resolved by `figureFormat`.
 */
export function specFormat(
  spec: ChartSpec,
  role: FormatRole,
  { isLevel = false } = {},
): FormatValue | undefined {
  const format = spec.formats?.[role] ?? (role === "total" ? spec.formats?.value : undefined);
  const isUnsigned = spec.type === "waterfall" && !isLevel && (role === "value" || role === "total");
  if (!isUnsigned || !format || format === "sheet" || format.sign) return format;
  return { ...format, sign: "never" };
}

/** The chart's own format for the figure of one cell or, without a series, for the total of a category. */
export function figureFormat(
  spec: ChartSpec,
  role: FormatRole,
  { isLevel, ...cell }: { table?: Table; seriesId?: string; categoryIndex: number; isLevel: boolean },
): NumberFormat | undefined {
  const format = specFormat(spec, role, { isLevel });
  // A level adds up the cells of several columns.
  if (isLevel && format === "sheet") {
    return { ...resolveNumberFormat(format, cell.table), decimals: NO_FORMAT_DECIMALS, trim: true };
  }
  if (isLevel && typeof format === "object" && format.followsCells) {
    const summed = cell.table?.formats?.flatMap((formats) => formats.slice(0, cell.categoryIndex + 1));
    return withTypedDecimals(format, summed ?? []);
  }
  if (!format || (format !== "sheet" && !format.followsCells)) return format;
  const table = cell.table && cell.seriesId === undefined ? summedRows(cell.table, spec) : cell.table;
  const typed = resolveNumberFormat(format, table, cell.seriesId, cell.categoryIndex);
  if (format !== "sheet") return typed;
  return spec.type === "waterfall" && !typed?.sign ? { ...typed, sign: "never" } : typed;
}

/** Totals leave out the lines over their bars. */
function summedRows(table: Table, spec: ChartSpec): Table {
  const isBar = (_: unknown, row: number) => seriesShape(spec, table.series[row]?.id) !== "line";
  if (isLineSpec(spec) || table.series.every((series, row) => isBar(series, row))) return table;
  const { series, values, formats } = table;
  return {
    ...table,
    series: series.filter(isBar),
    values: values.filter(isBar),
    formats: formats?.filter(isBar),
  };
}

export function labelFormatRole(spec: ChartSpec, family: LabelFamily): "total" | "share" | "value" {
  if (family === "totals") return "total";
  const showsShares = spec.type === "stackedBar100" || spec.type === "mekko" || spec.type === "donut";
  return family === "segments" && showsShares ? "share" : "value";
}

/** The format of a value label without one of its own, with the sign of negative numbers. Totals have no series. */
export function labelKindFormat(
  spec: ChartSpec,
  family: LabelFamily,
  seriesId = "",
): FormatValue | undefined {
  const role = labelFormatRole(spec, family);
  const ofSeries = spec.series?.[seriesId]?.values?.format;
  const format = ofSeries ?? spec.labels?.[family]?.format ?? specFormat(spec, role, { isLevel: true });
  return format ?? (role === "share" ? PERCENT_FORMAT : undefined);
}

/** The chart's own format for shares, unless that prints no percent. */
export function shareFormatOf(spec: ChartSpec): NumberFormat {
  const format = specFormat(spec, "share");
  return typeof format === "object" && isPercentFormat(format) ? format : PERCENT_FORMAT;
}

/** With the decimals of the cell that has most of them. Those of a scaled number are no decimals of the figure. */
function withTypedDecimals(
  format: NumberFormat,
  cells: readonly (NumberFormat | null | undefined)[],
): NumberFormat {
  if (format.magnitude) return format;
  const typed = cells.map((cell) => (cell?.magnitude ? 0 : (cell?.decimals ?? 0)));
  const decimals = Math.max(0, ...typed);
  return decimals > formatDecimals(format) ? { ...format, decimals } : format;
}

function formatDecimals({ decimals = 0 }: NumberFormat): number {
  return Math.min(MAX_FORMAT_DECIMALS, Math.max(0, Math.round(decimals) || 0));
}

function groupThousands(text: string): string {
  if (text.includes("e")) return text;
  const [whole, fraction] = text.split(".");
  const grouped = whole.replace(/\B(?=(?:\d{3})+$)/g, ",");
  return fraction === undefined ? grouped : `${grouped}.${fraction}`;
}

const hasUnit = ({ prefix, suffix, magnitude }: NumberFormat) => Boolean(prefix || suffix || magnitude);

const unitOf = ({ decimals: _, grouping: __, ...unit }: NumberFormat): NumberFormat => unit;

const withDecimals = (format: NumberFormat, decimals: number): NumberFormat =>
  decimals > 0 ? { ...format, decimals } : format;

/** Returns the first of several that are equally frequent. */
function mostFrequent<T>(values: readonly T[]): T | undefined {
  const groups: { value: T; count: number }[] = [];
  for (const value of values) {
    const group = groups.find((each) => samePlain(each.value, value));
    if (group) group.count++;
    else groups.push({ value, count: 1 });
  }
  return groups.sort((a, b) => b.count - a.count)[0]?.value;
}
