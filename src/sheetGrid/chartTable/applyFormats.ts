// Figures show in the chart as they were typed, as far as the user hasn't chosen otherwise.
// `npm run counts -- importedCharts` tells how many charts stay readable with new figures: run it before and after a
// change.
import { tableOnAxis } from "../../chart/layout/axisParts";
import {
  type Cell,
  type ChartSpec,
  cellNumber,
  type FormatValue,
  type NumberFormat,
  pointKey,
  pointKeyIndex,
  pointKeySeriesId,
  type Table,
} from "../../kernel/model/chartModel";
import { hasUnit, inferColumnFormat, labelKindFormat } from "../../kernel/model/inheritedFormat";
import {
  areInSameUnit,
  isPercentFormat,
  largestOf,
  lastDigitOf,
  NO_FORMAT_DECIMALS,
  printsAlike,
  typedDecimals,
} from "../../kernel/model/numberFormat";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { isEmptyRecord, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { tableFormats } from "../typedCells";
import { unitOf } from "./blockNotation";
import { figureFormats, LARGEST_SHARE, TYPES_OF_SHARES } from "./notationChange";

/** Changes the spec in place. */
export function followTypedFormats(spec: ChartSpec, previous: Table, table: Table): void {
  const figures = table.values.flat().filter((cell) => typeof cell === "number");
  useSheetFormats(spec, table);
  const isFraction = (cell: Cell) => typeof cell === "number" && !Number.isInteger(cell);
  if (!figures.some(isFraction) || previous.values.flat().some(isFraction)) return;
  // Over whole numbers, a format that names only a unit says nothing about decimals.
  const ofSeries = Object.values(spec.series ?? {}).map(({ values }) => values?.format);
  const ofPoints = Object.values(spec.points ?? {}).map(({ label }) => label?.format);
  for (const format of [...valueLabelFormats(spec), ...ofSeries, ...ofPoints])
    if (typeof format === "object" && format.decimals === undefined && !format.magnitude)
      format.followsCells = true;
}

/** Nobody typed the decimals of 6.6000000000000005 or of a third: such results print like a number without a format. */
export function withoutComputedDigits(table: Table): Table {
  const formats = table.formats?.map((row, r) =>
    row.map((format, c) => {
      const value = table.values[r]?.[c];
      if (typeof value !== "number" || (format?.decimals ?? 0) <= NO_FORMAT_DECIMALS) return format;
      const fillsPrecision = Number(value.toPrecision(14)) !== value && !format?.magnitude;
      return fillsPrecision ? { ...format, decimals: typedDecimals(value) } : format;
    }),
  );
  return formats ? { ...table, formats } : table;
}

/**
 * Reading a sheet gives every figure the decimals of its text. Figures that had no format get none from the text that
 * the sheet itself has written for them, and rounded ones stay so.
 */
export function withKeptFormats(previous: Table, table: Table, moves: TableMoves): Table {
  if (!table.formats) return table;
  const rows = new Map(table.series.map(({ id }, row) => [id, row]));
  const formats = table.series.map((_, row) => [...(table.formats?.[row] ?? [])]);
  previous.series.forEach(({ id }, oldRow) => {
    previous.values[oldRow]?.forEach((cell, oldColumn) => {
      const key = moves.point(pointKey(id, oldColumn));
      if (key === undefined) return;
      const [row, column] = [rows.get(pointKeySeriesId(key)), pointKeyIndex(key)];
      if (row === undefined || table.values[row]?.[column] !== cell) return;
      const [stored, read] = [previous.formats?.[oldRow]?.[oldColumn], formats[row][column]];
      if (stored) formats[row][column] = read && asRounded(cell, stored, read);
      else if (isWrittenBySheet(cell, read)) formats[row][column] = null;
    });
  });
  return withFormats(table, formats);
}

/** The sheet shows all digits of a figure that the chart rounds. Retyped in another unit, the figure has new decimals. */
function asRounded(cell: Cell, { decimals = 0, magnitude }: NumberFormat, read: NumberFormat): NumberFormat {
  const digits = typeof cell === "number" ? typedDecimals(cell / 10 ** (read.magnitude ?? 0)) : 0;
  return digits > decimals && read.magnitude === magnitude ? { ...read, decimals } : read;
}

function isWrittenBySheet(cell: Cell, format: NumberFormat | null | undefined): boolean {
  const { decimals = 0, grouping, ...units } = format ?? {};
  return !grouping && isEmptyRecord(units) && typeof cell === "number" && decimals <= typedDecimals(cell);
}

/** The figures of the chart or series are percents, and no shares of 1: labels or axis only add the sign. */
export function countsInPercent(spec: ChartSpec, seriesId = ""): boolean {
  const family = seriesShape(spec, seriesId) === "line" ? "points" : "segments";
  const axis = spec.axes?.[spec.series?.[seriesId]?.axis ?? "y"];
  return [spec.formats?.value, labelKindFormat(spec, family, seriesId), axis?.labels?.format].some(
    (format) => typeof format === "object" && format.suffix === "%" && !format.magnitude,
  );
}

/** Where a series counts in percent, "18%" in a cell is 18. */
export function inPercentOfChart(spec: ChartSpec, table: Table): Table {
  const inPercent = table.series.map(({ id }) => countsInPercent(spec, id));
  if (!inPercent.includes(true)) return table;
  const isShare = (row: number, column: number) =>
    inPercent[row] && isPercentFormat(table.formats?.[row]?.[column]);
  const values = table.values.map((cells, row) =>
    cells.map((cell, column) =>
      typeof cell === "number" && isShare(row, column) ? Number((cell * 100).toPrecision(15)) : cell,
    ),
  );
  const formats = table.formats?.map((cells, row) =>
    cells.map((cell, column) =>
      cell && isShare(row, column) ? (cell.decimals ? { decimals: cell.decimals } : null) : cell,
    ),
  );
  return withFormats({ ...table, values }, formats ?? []);
}

function withFormats({ formats: _, ...table }: Table, formats: readonly (NumberFormat | null)[][]): Table {
  const stored = tableFormats(formats);
  return stored ? { ...table, formats: stored } : table;
}

/** Where cells have formats. Thousands separators alone don't count. */
function useSheetFormats(spec: ChartSpec, { formats = [] }: Table): void {
  const typed = formats.flat().filter((each) => each !== null);
  const haveUnits = typed.some(({ prefix, suffix, magnitude }) => prefix || suffix || magnitude);
  if (!haveUnits && !typed.some(({ decimals }) => decimals)) return;
  const value = spec.formats?.value;
  // A bridge has its sign from its type.
  const { followsCells, sign: _, ...chosen } = typeof value === "object" ? value : {};
  if (value !== "sheet" && isUnsetFormat(chosen) && (haveUnits || !followsCells)) {
    spec.formats = { ...spec.formats, value: "sheet" };
  }
  // An axis without a record of its labels doesn't show any, and would with one.
  const labels = spec.axes?.y?.labels;
  if (labels && isUnsetFormat(labels.format)) labels.format = "sheet";
}

export function isUnsetFormat(format: FormatValue | undefined): boolean {
  return !format || (format !== "sheet" && isEmptyRecord(withoutUnset(format)));
}

/**
 * Changes the spec in place. Where a format suited the former figures of its axis, but would print the new ones falsely,
 * these print as they were typed until it suits them again. If it would print them all alike, it gets more decimals.
 */
export function suspendFormats(spec: ChartSpec, previous: Table, table: Table): void {
  const showsShares = TYPES_OF_SHARES.includes(spec.type);
  for (const axis of ["y", "y2"] as const) {
    const formats = figureFormats(spec, axis === "y2")
      .filter((format) => typeof format === "object")
      .filter((format) => !showsShares || !isPercentFormat(format));
    if (formats.length === 0) continue;
    const [before, now] = [previous, table].map((each) => figuresOn(each, spec, axis));
    for (const format of formats) {
      // Whoever chose a format for figures that it doesn't suit wants it.
      const wereAlike = printsAlike(format, before.largest) && !format.suspended;
      const misfit = misfitOf(format, now);
      if (misfit !== misfitOf(format, before)) setOrRemove(format, "suspended", misfit !== "" || undefined);
      if (!misfit && !wereAlike && printsAlike(format, now.largest)) format.followsCells = true;
    }
  }
}

interface AxisFigures {
  /** NaN without any, which suits each format. */
  largest: number;
  /** That of most cells. */
  unit: NumberFormat;
}

function figuresOn(table: Table, spec: ChartSpec, axis: "y" | "y2"): AxisFigures {
  const onAxis = tableOnAxis(table, spec, axis);
  return {
    largest: largestOf(onAxis.values.flat().map(cellNumber)) || Number.NaN,
    unit: inferColumnFormat(onAxis) ?? {},
  };
}

/** In which way the format would print figures falsely; empty for one that suits them. */
function misfitOf(format: NumberFormat, { largest, unit }: AxisFigures): string {
  const { prefix = "", suffix = "", magnitude = 0 } = unit;
  if (hasUnit(unit) && !saysSame(format, unit)) return `other unit ${prefix} ${suffix} ${magnitude}`;
  if (isPercentFormat(format)) return !isPercentFormat(unit) && largest > LARGEST_SHARE ? "no shares" : "";
  return (format.magnitude ?? 0) > 0 && largest < lastDigitOf(format) ? "too small" : "";
}

/** "€1.2m" says the same as "€1,200,000". */
function saysSame(a: NumberFormat, b: NumberFormat): boolean {
  const currency = currencyOf(a);
  return areInSameUnit(a, b) || (currency !== "" && currency === currencyOf(b));
}

/** The currency in which the format prints full amounts; none if the figures themselves are in thousands or millions. */
function currencyOf({ prefix = "", suffix = "", magnitude = 0 }: NumberFormat): string {
  const unit = unitOf(`${prefix}1,000${suffix}`);
  return unit?.power === magnitude ? unit.currency : "";
}

export function valueLabelFormats({ formats, labels }: ChartSpec): NumberFormat[] {
  const families = [labels?.segments, labels?.points, labels?.totals].map((family) => family?.format);
  return [formats?.value, formats?.total, formats?.share, ...families].filter(
    (format) => typeof format === "object",
  );
}
