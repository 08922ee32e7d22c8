// What a paste writes into a chart's sheet. The block is read once, as a whole: whether it is a table of its own or a
// part of the present one, which of its lines are names (`blockParts`) and how its figures are written
// (`blockNotation`). Reading the sheet back decides nothing of that again.
// `npm run counts -- tables` tells how many tables are read as they are meant: run it before and after a change.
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
  withoutNotes,
} from "./blockParts";
import { changeTo, isUnchanged } from "./changedFigures";
import { inOneUnit } from "./inOneUnit";
import { inPlaceOfAll, inRowOfItsName, type PastedTexts, pastBases, withTexts } from "./pastedPlaces";
import { pointRows } from "./pastedPoints";
import { withoutSumColumn, withoutSums, withoutSumsBelow } from "./pastedSums";
import { pastedWords } from "./pastedWords";
import { isFlipped, isPointLayout, transpose } from "./sheetData";

/** One category alone makes no such chart: a list has its categories in its rows. */
const LIST_TYPES: readonly ChartType[] = ["clusteredBar", "line", "waterfall"];

export interface PresentSheet {
  table: Table;
  type: ChartType;
  data: GridData;
  /** Nothing of a plan's sample belongs to the user. */
  isSample?: boolean;
  /** The same block was pasted just before, and lies as it did then. */
  isAgain?: boolean;
  /** The line of the 100 % bases, if the sheet has one. */
  bases?: ReservedLine;
}

/** The texts to write for a pasted block, from the same cell on. */
export function pastedTexts(copied: GridData, at: CellPos, sheet: PresentSheet): PastedTexts {
  // In a lone column or among words, such a line is one like the others.
  const hasNotes = !sheet.table.textColumns && withoutEmptyLines(copied)[0]?.length > 1;
  const block = hasNotes ? withoutNotes(copied) : copied;
  if (!isFlipped(sheet.table)) return acrossTexts(block, at, sheet) ?? uprightTexts(block, at, sheet);
  const upright = { ...sheet, data: transpose(sheet.data) };
  const texts = uprightTexts(transpose(block), { r: at.c, c: at.r }, upright);
  return texts[0].map((_, c) => texts.map((row) => row[c]));
}

/**
 * The texts for a table with the chart's series side by side, as spreadsheets mostly have them: the chart stays as it lies.
 * Undefined for other tables. Harvey balls stand as in the table.
 */
function acrossTexts(block: GridData, at: CellPos, sheet: PresentSheet): PastedTexts | undefined {
  const flipped = { ...sheet, table: { ...sheet.table, sheetFlipped: true } };
  const mayLieAcross = at.r === 0 && at.c === 0 && isFlipped(flipped.table) && sheet.type !== "harveyBall";
  if (!mayLieAcross || !hasSeriesAcross(block, sheet.table)) return undefined;
  const texts = uprightTexts(transpose(block), at, flipped);
  return isUnchanged(texts, sheet.data) && !sheet.isAgain ? undefined : texts;
}

function hasSeriesAcross(block: GridData, { series }: Table): boolean {
  const known = new Set(series.map(({ name }) => name.trim()).filter(isFilled));
  const count = (cells: readonly string[]) => cells.filter((cell) => known.has(cell.trim())).length;
  const isHeader = ([_, ...names]: readonly string[]) =>
    count(names) * 2 >= Math.max(series.length, names.filter(isFilled).length);
  return series.length > 1 && block.some(isHeader) && count(block.map(([name = ""]) => name)) === 0;
}

function uprightTexts(block: GridData, at: CellPos, sheet: PresentSheet): PastedTexts {
  const { table, type, data, isSample, bases } = sheet;
  const isAtCorner = at.r === 0 && at.c === 0;
  const filled = withoutEmptyLines(block);
  const isTable = isAtCorner && filled.length > 1 && filled[0].length > 1;
  if (type === "custom") return isTable ? inPlaceOfAll(filled, data) : block;
  if (table.textColumns)
    return isAtCorner && filled.length > 0 ? pastedWords(filled, type, data, isSample) : block;
  if (isTable) {
    // Figures without names may be of anything, also if they get those of the present series.
    const nameless = { ...sheet, table: { ...table, series: [] } };
    const changeBy = (reading: GridData) => changeTo(wholeTable(inOneUnit(reading), nameless), data);
    return inPlaceOfAll(wholeTable(inOneUnit(inNotationOfCells(block, changeBy)), sheet), data);
  }
  const written = inNotationOfCells(block, (reading) => changeTo(withTexts(data, reading, at), data));
  const part = inOneUnit(inOneUnit(written), data);
  if (table.sheetLayout === "slices") return part;
  const firstRow = (bases?.at ?? 0) + 1;
  const isRowOfFigures = isAtCorner && filled.length === 1 && filled[0].length > 1 && !hasHeader(filled);
  if (isRowOfFigures) return inRowOfItsName(withoutEmptyLines(part)[0], data, firstRow);
  const seriesCount = filledRows(data.slice(firstRow)).length;
  const texts = chartTypeTraits(type).totals ? withoutSumsBelow(part, at, seriesCount) : part;
  return bases ? pastBases(texts, at, bases.at, seriesCount) : texts;
}

function wholeTable(block: GridData, { table, type, data, bases }: PresentSheet): GridData {
  if (isPointLayout(table.sheetLayout)) return pointRows(block, table, data[0]);
  // Titles, units and other lines of names are recognised as they were copied.
  const parts = isFlipped(table) ? turned(blockParts(transpose(block))) : blockParts(block);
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
  const rows = figures.map((cells, i) => [names[i], ...cells]);
  // Of two halves, neither is a total.
  const slices = rows.length > 2 ? withoutSums(rows, table) : rows;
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
  const { categories, series } = table;
  const continues = !rowNames || series.some(({ name }) => rowNames.includes(name));
  const present = continues && categories.length === figures[0].length ? categories : undefined;
  const columns = columnNames ?? present ?? figures[0].map(() => "");
  const names = rowNames ?? presentNames(table, figures.length);
  const rows = figures.map((cells, i) => [names[i], ...cells]);
  const header = [corner, ...columns];
  if (type === "mekko") return withoutSumColumn([header, ...withoutSums(rows, table)], table);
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
