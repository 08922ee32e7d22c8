// How edits of a chart's datasheet differ from those of any other sheet.
import type { Table } from "../../kernel/model/chartModel";
import { formatNumber, typedDecimals } from "../../kernel/model/numberFormat";
import type { CellPos, CellText, GridData, ReservedLine, SheetGridOptions } from "../gridTypes";
import { parseSheetCell, typedNumber } from "../typedCells";
import { withoutSums } from "./pastedSums";
import { isFlipped, isPointLayout, transpose } from "./sheetData";

type SheetRules = Required<
  Pick<SheetGridOptions, "reservedLine" | "adaptPaste" | "adaptTyped" | "textsToKeep">
>;

/** The column of a point sheet that names the series. */
const SERIES_NAME_COLUMN = 4;

/** `addsUp` is true if the chart itself shows the sum of its series. */
export function sheetRules(getTable: () => Table, getData: () => GridData, addsUp = () => false): SheetRules {
  const reservedLine = () => totalsLine(getTable(), getData());
  return {
    reservedLine,
    adaptPaste: (block, at) =>
      wholeTable(beyondTotals(block, at, getData(), reservedLine()), at, getTable(), getData(), addsUp()),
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

/** A table with its names, pasted at the corner, takes the place of all that the sheet holds. */
function wholeTable(
  block: GridData,
  { r, c }: CellPos,
  table: Table,
  data: GridData,
  addsUp: boolean,
): GridData {
  const width = Math.max(...block.map((row) => row.length));
  const isNamed = (names: readonly string[]) => names.length > 0 && names.every((name) => name.trim() !== "");
  const isTable = () => {
    if (block.length < 2) return false;
    if (isPointLayout(table.sheetLayout)) return width > 2;
    const names = block.map(([name = ""]) => name);
    if (table.sheetLayout === "slices") return width === 2 && isNamed(names);
    const line = totalsLine(table, data);
    const namesBut = (kind: ReservedLine["kind"], texts: readonly string[]) =>
      texts.filter((_, index) => index > 0 && !(line?.kind === kind && line.at === index));
    return isNamed(namesBut("rows", names)) && isNamed(namesBut("cols", block[0]));
  };
  if (r > 0 || c > 0 || !isTable()) return block;
  const oldWidth = data[0]?.length ?? 0;
  const shown = addsUp ? withoutSumsOf(table, block) : block;
  return Array.from({ length: Math.max(block.length, data.length) }, (_, row) =>
    Array.from({ length: Math.max(width, oldWidth) }, (_, column) => shown[row]?.[column] ?? ""),
  );
}

function withoutSumsOf(table: Table, block: GridData): GridData {
  const hasHeader = table.sheetLayout !== "slices";
  const names = table.series.map(({ name }) => name);
  return isFlipped(table)
    ? transpose(withoutSums(transpose(block), hasHeader, names))
    : withoutSums(block, hasHeader, names);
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
