// What a paste writes into a chart's sheet. The block is read once, as a whole: whether it is a table of its own or a
// part of the present one, which of its lines are names (`blockParts`) and how its figures are written
// (`blockNotation`). Reading the sheet back decides nothing of that again.
import { type ChartType, chartTypeTraits, type Table } from "../../kernel/model/chartModel";
import { isFigure } from "../figureText";
import type { CellPos, GridData, ReservedLine } from "../gridTypes";
import { inNotationOfCells } from "./blockNotation";
import {
  type BlockParts,
  blockParts,
  filledRows,
  hasHeader,
  isFilled,
  withoutEmptyLines,
} from "./blockParts";
import { pointRows } from "./pastedPoints";
import { withoutSums } from "./pastedSums";
import { isFlipped, isPointLayout, transpose } from "./sheetData";

/** One category alone makes no such chart: a list has its categories in its rows. */
const LIST_TYPES: readonly ChartType[] = ["clusteredBar", "line", "waterfall"];

export interface PresentSheet {
  table: Table;
  type: ChartType;
  data: GridData;
  /** The line of the 100 % bases, if the sheet has one. */
  bases?: ReservedLine;
}

/** Cells without a text stay as they are. */
type PastedTexts = (string | undefined)[][];

/** The texts to write for a pasted block, from the same cell on. */
export function pastedTexts(block: GridData, at: CellPos, sheet: PresentSheet): PastedTexts {
  if (!isFlipped(sheet.table)) return uprightTexts(block, at, sheet);
  const texts = uprightTexts(
    transpose(block),
    { r: at.c, c: at.r },
    { ...sheet, data: transpose(sheet.data) },
  );
  return texts[0].map((_, c) => texts.map((row) => row[c]));
}

function uprightTexts(block: GridData, at: CellPos, sheet: PresentSheet): PastedTexts {
  const { table, type, data, bases } = sheet;
  const isAtCorner = at.r === 0 && at.c === 0;
  const filled = withoutEmptyLines(block);
  const isTable = isAtCorner && filled.length > 1 && filled[0].length > 1;
  if (table.textColumns || type === "custom") return isTable ? inPlaceOfAll(filled, data) : block;
  if (isTable) return inPlaceOfAll(wholeTable(inNotationOfCells(block), sheet), data);
  const part = inNotationOfCells(block, data);
  if (table.sheetLayout === "slices") return part;
  const isRowOfFigures = isAtCorner && filled.length === 1 && filled[0].length > 1 && !hasHeader(filled);
  if (isRowOfFigures) return inRowOfItsName(part[0], data, (bases?.at ?? 0) + 1);
  return bases ? pastBases(part, at, data, bases.at) : part;
}

/** The sheet opens with its corner selected, where figures don't belong: a new name stands below the others. */
function inRowOfItsName(row: readonly string[], data: GridData, firstRow: number): PastedTexts {
  const named = data.findIndex(([name], r) => r >= firstRow && name.trim() === row[0].trim());
  const place = named < 0 ? Math.max(data.length, firstRow) : named;
  return [...Array.from({ length: place }, () => row.map(() => undefined)), [...row]];
}

function wholeTable(block: GridData, { table, type, data, bases }: PresentSheet): GridData {
  if (isPointLayout(table.sheetLayout)) return pointRows(block, table, data[0]);
  const parts = blockParts(block);
  if (table.sheetLayout === "slices") return sliceRows(parts, table);
  const isList = parts.figures.length > 1 && parts.figures[0].length === 1;
  const turnsList = isList && LIST_TYPES.includes(type) && table.categories.length !== 1;
  return seriesRows(turnsList ? turned(parts) : parts, table, type, bases && (data[bases.at] ?? []), data[0]);
}

const turned = ({ corner, columnNames, rowNames, figures }: BlockParts): BlockParts => ({
  corner,
  columnNames: rowNames,
  rowNames: columnNames,
  figures: transpose(figures),
});

function sliceRows(parts: BlockParts, table: Table): GridData {
  const isLying = parts.figures.length === 1 && parts.figures[0].length > 1;
  const { corner, columnNames, rowNames, figures } = isLying ? turned(parts) : parts;
  const names = rowNames ?? presentNames(table, figures.length);
  const slices = withoutSums(
    figures.map((cells, i) => [names[i], ...cells]),
    table,
  );
  // A sheet of slices has no header of its own, so a number there would be a slice.
  const isHeader = columnNames && isFilled(columnNames[0]) && !isFigure(columnNames[0]);
  return isHeader ? [[corner, ...columnNames], ...slices] : slices;
}

function seriesRows(
  { corner, columnNames, rowNames, figures }: BlockParts,
  table: Table,
  type: ChartType,
  presentBases: readonly string[] | undefined,
  presentHeader: readonly string[] = [],
): GridData {
  const { categories } = table;
  const columns =
    columnNames ?? (categories.length === figures[0].length ? categories : figures[0].map(() => ""));
  const names = rowNames ?? presentNames(table, figures.length);
  const rows = figures.map((cells, i) => [names[i], ...cells]);
  const header = [corner, ...columns];
  if (table.sheetLayout !== "total")
    return [header, ...(chartTypeTraits(type).totals ? withoutSums(rows, table) : rows)];
  // Of a sheet that was copied whole, the line of the bases is the one without a name.
  const hasBases =
    rows.length > 1 && rows.findIndex(([name]) => !isFilled(name)) === 0 && isFilled(rows[1][0]);
  const basesOfColumns = columns.map((name) => (name && presentBases?.[presentHeader.indexOf(name)]) || "");
  const bases = hasBases ? rows[0] : ["", ...basesOfColumns];
  return [header, bases, ...withoutSums(hasBases ? rows.slice(1) : rows, table)];
}

/** Figures without names are those of the series that are there. */
const presentNames = ({ series }: Table, count: number): string[] =>
  Array.from({ length: count }, (_, i) => (series.length === count ? series[i].name : ""));

/**
 * Keeps the line of the 100 % bases out of a block that reaches over it, unless it holds one line more than the sheet
 * has series. A few rows that begin in that line are new series.
 */
function pastBases(block: GridData, { r, c }: CellPos, data: GridData, line: number): PastedTexts {
  const index = line - r;
  if (index < 0 || index >= block.length) return block;
  const [count, seriesCount] = [block.length - index, filledRows(data.slice(line + 1)).length];
  const begins = index === 0;
  const hasBases =
    c === 0
      ? !isFilled(block[index][0])
      : count === seriesCount + 1 || (begins && count === 1 && seriesCount > 1);
  const isNew = c === 0 && begins && count < seriesCount;
  if (hasBases || isNew) return block;
  const untouched = block[index].map(() => undefined);
  return [...block.slice(0, index), untouched, ...block.slice(index)];
}

/** A whole table takes the place of all that the sheet holds. */
function inPlaceOfAll(block: GridData, data: GridData): GridData {
  const width = Math.max(...block.map((row) => row.length), data[0]?.length ?? 0);
  return Array.from({ length: Math.max(block.length, data.length) }, (_, row) =>
    Array.from({ length: width }, (_, column) => block[row]?.[column] ?? ""),
  );
}
