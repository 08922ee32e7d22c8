// Figures show in the chart as they were typed, as far as the user hasn't chosen otherwise.
import {
  type Cell,
  type ChartSpec,
  type FormatValue,
  type NumberFormat,
  pointKey,
  type Table,
} from "../../kernel/model/chartModel";
import { labelKindFormat } from "../../kernel/model/inheritedFormat";
import {
  addsPercentSign,
  isPercentFormat,
  NO_FORMAT_DECIMALS,
  typedDecimals,
} from "../../kernel/model/numberFormat";
import { seriesShape } from "../../kernel/model/seriesSettings";
import { isEmptyRecord, withoutUnset } from "../../kernel/model/specOverrides";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { tableFormats } from "../typedCells";
import { formerCells } from "./figures";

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
  const former = formerCells(previous, moves);
  const formats = table.formats?.map((cells, row) =>
    cells.map((read, column) => {
      const cell = table.values[row][column];
      const known = former.get(pointKey(table.series[row].id, column));
      if (known?.cell !== cell) return read;
      if (known.format) return read && asRounded(cell, known.format, read);
      return isWrittenBySheet(cell, read) ? null : read;
    }),
  );
  return formats ? withFormats(table, formats) : table;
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
    addsPercentSign,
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

/** Changes the spec in place where cells have formats. Thousands separators alone don't count. */
export function useSheetFormats(spec: ChartSpec, { formats = [] }: Table): void {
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
