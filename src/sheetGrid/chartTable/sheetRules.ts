// How edits of a chart's datasheet differ from those of any other sheet.
import type { ChartType, Table } from "../../kernel/model/chartModel";
import { formatNumber, typedDecimals } from "../../kernel/model/numberFormat";
import type { CellPos, CellText, GridData, ReservedLine, SheetGridOptions } from "../gridTypes";
import { parseSheetCell, typedNumber } from "../typedCells";
import { pastedTable } from "./pastedTable";
import { isFlipped, isPointLayout, transpose } from "./sheetData";

type SheetRules = Required<
  Pick<SheetGridOptions, "reservedLine" | "adaptPaste" | "adaptTyped" | "textsToKeep">
>;

/** The column of a point sheet that names the series. */
const SERIES_NAME_COLUMN = 4;

export function sheetRules(
  getTable: () => Table,
  getData: () => GridData,
  getType: () => ChartType = () => "custom",
): SheetRules {
  const reservedLine = () => totalsLine(getTable(), getData());
  return {
    reservedLine,
    adaptPaste(block, at) {
      const whole = at.r === 0 && at.c === 0 ? pastedTable(block, getTable(), getType()) : undefined;
      const placed = beyondTotals(whole ?? block, at, getData(), reservedLine());
      return whole ? inPlaceOfAll(placed, getData()) : placed;
    },
    adaptTyped: (cell, text, before) => (isFigureCell(getTable(), cell) ? withFormatOf(before, text) : text),
    textsToKeep: (kind, at, count) =>
      kind === "rows" && isPointLayout(getTable().sheetLayout) ? seriesNameBelow(getData(), at, count) : [],
  };
}

/** The line of the 100 % bases. With a name it is a series, as in a sheet that was pasted without it. */
export function totalsLine(table: Table, data: GridData): ReservedLine | undefined {
  if (table.sheetLayout !== "total") return undefined;
  const flipped = isFlipped(table);
  const name = flipped ? data[0]?.[1] : data[1]?.[0];
  return name?.trim() ? undefined : { kind: flipped ? "cols" : "rows", at: 1 };
}

/**
 * A series is never pasted into the line of the totals: it and those behind it stand one line further. The totals
 * follow their categories.
 */
function beyondTotals(block: GridData, { r, c }: CellPos, data: GridData, line?: ReservedLine): GridData {
  if (line?.kind === "cols") {
    const [turned, turnedData] = [transpose(block), transpose(data)];
    return transpose(beyondTotals(turned, { r: c, c: r }, turnedData, { kind: "rows", at: line.at }));
  }
  const index = line && c === 0 ? line.at - r : -1;
  if (!line || !block[index]?.[0]?.trim()) return block;
  const [headers, totals] = [data[0], data[line.at] ?? []];
  const moved = r > 0 ? totals : block[0].map((header) => (header && totals[headers.indexOf(header)]) || "");
  return block.toSpliced(index, 0, moved);
}

/** A whole table takes the place of all that the sheet holds. */
function inPlaceOfAll(block: GridData, data: GridData): GridData {
  const width = Math.max(block[0].length, data[0]?.length ?? 0);
  return Array.from({ length: Math.max(block.length, data.length) }, (_, row) =>
    Array.from({ length: width }, (_, column) => block[row]?.[column] ?? ""),
  );
}

function isFigureCell({ sheetLayout, textColumns }: Table, { r, c }: CellPos): boolean {
  if (textColumns || c === 0) return false;
  return sheetLayout === "slices"
    ? c === 1
    : r > 0 && !(isPointLayout(sheetLayout) && c === SERIES_NAME_COLUMN);
}

/** A plain number typed over "€1,300" or "11%" is meant in euro or in percent, where 0.14 is a share. */
export function withFormatOf(before: string, text: string): string {
  const { value: old, format } = parseSheetCell(before);
  const typed = parseSheetCell(text);
  const isPlain = /^[+-]?[\d.,\s'’]+$/.test(text.trim()) && typeof typed.value === "number";
  if (!isPlain || !(format?.prefix || format?.suffix)) return text;
  const isPercent = format.suffix === "%" && format.magnitude === -2;
  const value = Number(typed.value);
  const meant = isPercent && Math.abs(value) >= 1 ? value / 100 : value;
  const ownDecimals = (figure: number) => typedDecimals(figure / 10 ** (format.magnitude ?? 0));
  // "11.5%" and "€12.00" show how many decimals such figures have; "€12.5" has them only because of its value.
  const fixed = format.decimals ?? 0;
  const isFixed = Boolean(format.magnitude) || fixed > ownDecimals(Number(old));
  const decimals = Math.max(isFixed ? fixed : 0, ownDecimals(meant));
  // A number below 1,000 doesn't show whether the figures have thousands separators.
  const grouping = Math.abs(Number(old)) < 1000 ? !isPercent : format.grouping;
  const formatted = formatNumber(meant, { ...format, decimals, grouping }, { forceZero: true });
  return typedNumber(formatted)?.toPrecision(12) === meant.toPrecision(12) ? formatted : text;
}

/** The name of a series is in its first row. When that row is deleted, the next row of the series takes it over. */
function seriesNameBelow(data: GridData, at: number, count: number): CellText[] {
  const nameOf = (r: number) => data[r]?.[SERIES_NAME_COLUMN]?.trim();
  const names = Array.from({ length: count }, (_, i) => nameOf(at + i)).filter(Boolean);
  const r = at + count;
  const isOrphan = names.length > 0 && data[r]?.some((text) => text.trim()) && !nameOf(r);
  return isOrphan ? [{ r, c: SERIES_NAME_COLUMN, text: names[names.length - 1] ?? "" }] : [];
}
