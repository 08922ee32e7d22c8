// Figures show in the chart as they were typed, as far as the user hasn't chosen otherwise.
// `npm run counts -- importedCharts` tells how many charts stay readable with new figures: run it before and after a
// change.
import { samePlain } from "../../base/plainCopy";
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
  formatDecimals,
  isPercentFormat,
  NO_FORMAT_DECIMALS,
  typedDecimals,
} from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries, seriesShape } from "../../kernel/model/seriesSettings";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { tableFormats } from "../typedCells";
import { figureFormats, formattedParts, TYPES_OF_SHARES } from "./notationChange";

/** Changes the spec in place. */
export function followTypedFormats(spec: ChartSpec, previous: Table, table: Table): void {
  const figures = table.values.flat().filter((cell) => typeof cell === "number");
  for (const isSecond of [false, true]) followUnits(spec, previous, table, isSecond);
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

/**
 * Where most figures of a value axis have got another unit, formats for the former one would make "1" or "0.8 T€" of
 * 81%: the figures print as they were typed.
 */
function followUnits(spec: ChartSpec, previous: Table, table: Table, isSecond: boolean): void {
  const [old, unit] = [previous, table].map((each) => unitOn(each, spec, isSecond));
  if (!hasUnit(unit) || samePlain(unit, old)) return;
  const isOfShares = (format: NumberFormat) => TYPES_OF_SHARES.includes(spec.type) && isPercentFormat(format);
  for (const part of formattedParts(spec, isSecond)) {
    for (const name of ["format", "value", "total"] as const) {
      const format = part[name];
      if (typeof format !== "object" || isOfShares(format) || samePlain(unitOf(format), unit)) continue;
      part[name] = "sheet";
    }
  }
}

const unitOn = (table: Table, spec: ChartSpec, isSecond: boolean) =>
  unitOf(inferColumnFormat(rowsOn(table, spec, isSecond)));

const unitOf = ({ prefix, suffix, magnitude }: NumberFormat = {}): NumberFormat =>
  withoutUnset({ prefix, suffix, magnitude });

function rowsOn(table: Table, spec: ChartSpec, isSecond: boolean): Table {
  const isOn = (_: unknown, row: number) => isSecondaryLineSeries(spec, table.series[row].id) === isSecond;
  return {
    ...table,
    series: table.series.filter(isOn),
    values: table.values.filter(isOn),
    formats: table.formats?.filter(isOn),
  };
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

/** Where the largest figure is smaller than this times the last printed digit, the figures look alike. */
const FEWEST_DIGITS = 5;

/**
 * Changes the spec in place. Labels in millions print small figures as they are, and not all of them as "£0.0m". A format
 * that was precise enough for the former figures gets the decimals of much smaller ones.
 */
export function showSmallFigures(spec: ChartSpec, previous: Table, table: Table): void {
  for (const isSecond of [false, true]) {
    const [before, largest] = [previous, table].map((each) => largestOn(each, spec, isSecond));
    for (const format of largest === 0 ? [] : figureFormats(spec, isSecond)) {
      if (typeof format !== "object") continue;
      const { magnitude = 0 } = format;
      const digit = 10 ** (magnitude - formatDecimals(format));
      const isLost = magnitude > 0 && largest < digit;
      for (const name of isLost ? (["magnitude", "prefix", "suffix", "decimals"] as const) : [])
        delete format[name];
      const isCoarse = format.decimals !== undefined && largest < FEWEST_DIGITS * digit;
      if (isLost || (isCoarse && before >= FEWEST_DIGITS * digit)) format.followsCells = true;
    }
  }
}

const largestOn = (table: Table, spec: ChartSpec, isSecond: boolean) =>
  rowsOn(table, spec, isSecond)
    .values.flat()
    .reduce((most: number, cell) => Math.max(most, Math.abs(cellNumber(cell))), 0);

export function valueLabelFormats({ formats, labels }: ChartSpec): NumberFormat[] {
  const families = [labels?.segments, labels?.points, labels?.totals].map((family) => family?.format);
  return [formats?.value, formats?.total, formats?.share, ...families].filter(
    (format) => typeof format === "object",
  );
}
