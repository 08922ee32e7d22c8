// What a paste writes into a chart's sheet. The block is read once, as a whole: whether it is a table of its own or a
// part of the present one, which of its lines are names (`blockParts`) and how its figures are written
// (`blockNotation`). Reading the sheet back decides nothing of that again.
// `npm run counts -- tables` tells how many tables are read as they are meant: run it before and after a change.
import { type ChartType, chartTypeTraits, type Table } from "../../kernel/model/chartModel";
import { categoryTime, namesPeriod } from "../../kernel/values/categories";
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
import { changeTo } from "./changedFigures";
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
  /** The line of the 100 % bases, if the sheet has one. */
  bases?: ReservedLine;
}

/** The texts to write for a pasted block, from the same cell on. */
export function pastedTexts(copied: GridData, at: CellPos, sheet: PresentSheet): PastedTexts {
  // In a lone column or among words, such a line is one like the others.
  const hasNotes = !sheet.table.textColumns && withoutEmptyLines(copied)[0]?.length > 1;
  const block = hasNotes ? withoutNotes(copied) : copied;
  if (!isFlipped(sheet.table)) return uprightTexts(block, at, sheet);
  const upright = { ...sheet, data: transpose(sheet.data) };
  const texts = uprightTexts(transpose(block), { r: at.c, c: at.r }, upright);
  return texts[0].map((_, c) => texts.map((row) => row[c]));
}

/**
 * Tells whether a table has its series side by side: those of the chart, or else what isn't a period. Undefined where its
 * names leave that open. Harvey balls always stand as they do in the table.
 */
export function hasSeriesAcross(copied: GridData, table: Table, type: ChartType): boolean | undefined {
  const block = withoutEmptyLines(withoutNotes(copied));
  if (type === "harveyBall" || block.length < 2 || block[0].length < 2) return undefined;
  const parts = blockParts(block);
  if (!hasOneLine(parts) || !LIST_TYPES.includes(type)) {
    const isAcross = hasKnownSeriesAcross(parts, table, type) ?? hasPeriodsDown(parts, type);
    return isAcross ?? (liesAsInNewChart(parts, table, type) ? false : undefined);
  }
  // The next month then goes below the others.
  const isListOfPeriods =
    parts.figures.length > 1 && parts.rowNames?.some(namesPeriod) && table.categories.length !== 1;
  return isListOfPeriods || undefined;
}

/** A list, down or across. */
const hasOneLine = ({ figures }: BlockParts) => figures.length === 1 || figures[0].length === 1;

function hasKnownSeriesAcross(
  { columnNames = [], rowNames = [] }: BlockParts,
  { series, categories }: Table,
  type: ChartType,
): boolean | undefined {
  const present = new Set(series.map(({ name }) => name).filter(isFilled));
  const [isKnownAcross, isKnownDown] = [columnNames, rowNames].map((names) => {
    const known = names.filter((name) => present.has(name)).length;
    return known > 0 && 2 * known >= Math.max(series.length, names.length);
  });
  // A lone "Sales" may be the sample's.
  const isOwn = series.length > 1 || [...columnNames, ...rowNames].some((name) => categories.includes(name));
  if (!isOwn || isKnownAcross === isKnownDown) return undefined;
  const [known, others] = isKnownAcross ? [columnNames, rowNames] : [rowNames, columnNames];
  const suitsAxis = (name: string) => categories.includes(name) || namesPeriod(name) || IS_STEP.test(name);
  // Years may be lines along months, a scale or the present categories. Beside other names, they lie along the axis.
  const mayBeSeries = type !== "line" || !known.every(namesPeriod) || others.some(suitsAxis);
  return mayBeSeries ? isKnownAcross : undefined;
}

/** Tells whether the periods down the rows belong along the axis, with what stands beside them as series. */
function hasPeriodsDown(parts: BlockParts, type: ChartType): boolean | undefined {
  const { columnNames = [], rowNames = [] } = parts;
  const [across, down] = periodsIn(parts);
  // Each year may have its line or its bars, with the months along the axis.
  if ((type === "line" || type === "clusteredBar") && across > 0 && down > 0)
    return areMonths(rowNames) && !areMonths(columnNames);
  if (across > 0 === down > 0) return undefined;
  // Alone, a series would be all of each bar in a chart of shares.
  if (hasOneLine(parts) && type !== "stackedBar") return false;
  // Bars may compare a few years or two other periods, such as 2024 and 2025 in each region, and lines do so along a scale.
  const [periods, others] = down > 0 ? [rowNames, columnNames] : [columnNames, rowNames];
  const count = Math.max(across, down);
  const areFew = count <= others.length;
  if (type === "clusteredBar" && areFew && (count < 3 || !areMonths(periods))) return undefined;
  if (type === "line" && areFew && columnNames.every((name) => IS_STEP.test(name))) return false;
  return down > 1;
}

/**
 * A sheet that was swapped for the periods in its rows says nothing of a table without them. But where each period of a
 * list was a bar, so is each name of the next list.
 */
function liesAsInNewChart(parts: BlockParts, { categories }: Table, type: ChartType): boolean {
  const [across, down] = periodsIn(parts);
  const hasOtherRows = parts.rowNames !== undefined && (across > 0 || down === 0);
  const isListOfBars = type === "stackedBar" && parts.figures[0].length === 1;
  return categories.some(namesPeriod) && hasOtherRows && !isListOfBars;
}

/** How many periods stand across and down. */
function periodsIn({ columnNames = [], rowNames = [] }: BlockParts): [across: number, down: number] {
  return [periodsAmong(columnNames, rowNames), periodsAmong(rowNames, columnNames)];
}

/**
 * Where most names are others, "FR" is a country and no Friday, but the "2025" beside "Budget" is a year. If the other side
 * has years, too, only those are periods: "Target 2030" is one more series beside them.
 */
function periodsAmong(names: readonly string[], otherSide: readonly string[]): number {
  const periods = names.filter(namesPeriod);
  if (2 * periods.length > names.length) return periods.length;
  return otherSide.some(hasYear) ? 0 : names.filter(hasYear).length;
}

const hasYear = (name: string) => namesPeriod(name) && categoryTime(name).years !== undefined;

/** Or quarters, weeks and the like. A sum may stand among months, and "FR" is a Friday, but also a country among others. */
const areMonths = (names: readonly string[]) =>
  3 * names.filter((name) => categoryTime(name).isPartOfYear).length > 2 * names.length;

/** A step of a scale: "10Y", "M3" or "Month 3" after a start, "08:00" or "20–29", but not "Shop 3". */
const IS_STEP = /^\W*(?:\p{L}|month|monat)?\W?\d/iu;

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
  // In a swapped sheet, such a row is a column here.
  const column = transpose(filled);
  if (isAtCorner && isFlipped(table) && filled.length > 1 && !hasHeader(column)) {
    const c = inRowOfItsName(column[0], transpose(data), 1).length - 1;
    return uprightTexts(filled, { r: 0, c }, sheet).map((row) => [...Array<undefined>(c), ...row]);
  }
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
