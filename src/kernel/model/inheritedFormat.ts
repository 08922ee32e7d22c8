// The number format that a label without one of its own inherits: from its series, its kind of label, the chart's
// `formats`, or the cell as typed.

import { samePlain } from "../../base/plainCopy";
import {
  type ChartSpec,
  cellNumber,
  type FormatRole,
  type FormatValue,
  isLineSpec,
  type LabelFamily,
  type NumberFormat,
  type Table,
} from "./chartModel";
import {
  DELTA_VALUE_FORMAT,
  formatDecimals,
  isPercentFormat,
  NO_FORMAT_DECIMALS,
  PERCENT_FORMAT,
  roundFigure,
  smallFigureDecimals,
  typedDecimals,
} from "./numberFormat";
import { seriesShape } from "./seriesSettings";

/** How one number was typed; `undefined` for texts. Typed thousands separators count only in cells with a unit. */
function cellFormat(table: Table, seriesIndex: number, categoryIndex: number): NumberFormat | undefined {
  const cell = table.values[seriesIndex]?.[categoryIndex];
  if (typeof cell !== "number") return undefined;
  const format = table.formats?.[seriesIndex]?.[categoryIndex];
  if (!format) return withDecimals({}, typedDecimals(cell));
  if (hasUnit(format)) return format;
  const { grouping: _, ...ungrouped } = format;
  return ungrouped;
}

/** A 0 without a unit, in a series without other such numbers: among percentages it is 0%, and among euros €0. */
export function isZeroOfAnyUnit({ values, formats }: Table, seriesIndex: number, index: number): boolean {
  const isPlain = (i: number) => !hasUnit(formats?.[seriesIndex]?.[i] ?? {});
  const cells = values[seriesIndex];
  return cells[index] === 0 && isPlain(index) && cells.every((cell, i) => !cellNumber(cell) || !isPlain(i));
}

/**
 * The format of a number that stands in no cell. The total of a category has all decimals of its cells; without an
 * index, the number is printed as most numbers of the table are.
 */
export function inferColumnFormat(table: Table, categoryIndex?: number): NumberFormat | undefined {
  const formats = table.values
    .flatMap((cells, row) =>
      (categoryIndex === undefined ? [...cells.keys()] : [categoryIndex]).map((i) =>
        isZeroOfAnyUnit(table, row, i) ? undefined : cellFormat(table, row, i),
      ),
    )
    .filter((format) => format !== undefined)
    // Between as many cells with a unit and without, those without win.
    .sort((a, b) => Number(hasUnit(a)) - Number(hasUnit(b)));
  const unit = mostFrequent(formats.map(unitOf));
  if (!unit) return undefined;
  const alike = formats.filter((format) => samePlain(unitOf(format), unit));
  const decimals = alike.map((format) => format.decimals ?? 0);
  // Cells below 1,000 don't tell whether their total has separators.
  const hasGroups = table.formats?.some((cells) => cells.some((format) => format?.grouping));
  const isUngrouped = !hasGroups && alike.every(({ grouping }) => grouping === false);
  return withDecimals(
    { ...unit, ...(isUngrouped && { grouping: false }) },
    categoryIndex === undefined ? (mostFrequent(decimals) ?? 0) : Math.max(...decimals),
  );
}

/**
 * Turns "sheet" into the format of the cell, or of its column or table where no cell is named. A format that follows
 * its cells prints at least the decimals that were typed there, and percentages as such.
 */
export function resolveNumberFormat(
  stored: FormatValue | null | undefined,
  table?: Table,
  seriesId?: string,
  categoryIndex?: number,
): NumberFormat | undefined {
  const format = stored ?? undefined;
  if (!table) return format === "sheet" ? undefined : format;
  const row = seriesId === undefined ? -1 : table.series.findIndex((series) => series.id === seriesId);
  if (format !== "sheet") {
    if (!format?.followsCells || categoryIndex === undefined) return format;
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
  const { formats } = spec;
  const format = formats?.[role] ?? (role === "total" ? formats?.value : undefined);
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

/** How changes are printed in the unit of the chart's values, unless their labels have a format of their own. */
export function changeValueFormat(spec: ChartSpec, table: Table, change = 0): NumberFormat {
  const value = specFormat(spec, "value");
  // Of the units in cells, only percent changes the figure. Amounts may stand beside growth rates.
  const isOfAmounts = value === "sheet" && !holdsRatesAlone(table);
  const format = (isOfAmounts ? undefined : resolveNumberFormat(value, table)) ?? {};
  const { magnitude = 0, decimals = magnitude ? 0 : smallFigureDecimals([change]) } = format;
  const usual = Math.max(isPercentFormat(format) ? 0 : 1, decimals);
  // 40 in thousands is no +0k.
  const scaled = Math.abs(change) / 10 ** magnitude;
  const isLost = scaled > 1e-9 && roundFigure(scaled, usual) === 0;
  return { ...format, ...DELTA_VALUE_FORMAT, decimals: isLost ? Math.ceil(-Math.log10(scaled)) : usual };
}

const holdsRatesAlone = (table: Table) =>
  table.values.every((cells, row) =>
    cells.every(
      (cell, i) =>
        typeof cell !== "number" ||
        isPercentFormat(table.formats?.[row]?.[i]) ||
        isZeroOfAnyUnit(table, row, i),
    ),
  );

/** With the decimals of the cell that has most of them. Those of a scaled number are no decimals of the figure. */
function withTypedDecimals(
  format: NumberFormat,
  cells: readonly (NumberFormat | null | undefined)[],
): NumberFormat {
  if (format.magnitude) return format;
  const typed = cells.map((cell) => (cell?.magnitude ? 0 : (cell?.decimals ?? 0)));
  return withDecimalsFrom(format, Math.max(0, ...typed));
}

const withDecimalsFrom = (format: NumberFormat, least: number): NumberFormat =>
  least > formatDecimals(format) ? { ...format, decimals: least } : format;

export const hasUnit = ({ prefix, suffix, magnitude }: NumberFormat): boolean =>
  Boolean(prefix || suffix || magnitude);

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
