// Takes a table from the clipboard apart: which of its lines are names, and which are figures.

import { namesPeriod } from "../../kernel/values/categories";
import { isFigure, isYear, SUM_NAME } from "../figureText";
import type { GridData } from "../gridTypes";
import { MAGNITUDE } from "../magnitudes";
import { transpose } from "./sheetData";

/** A table whose series may lie either way. It has no names where the block had none. */
export interface BlockParts {
  corner: string;
  columnNames?: string[];
  rowNames?: string[];
  /** At least one row and one column. */
  figures: GridData;
}

export function blockParts(block: GridData): BlockParts {
  const { header, body } = headedLines(block);
  const nameCount = countNameColumns(header, body);
  return {
    corner: nameCount > 0 ? (header?.slice(0, nameCount).find(isFilled) ?? "") : "",
    ...(header && { columnNames: header.slice(nameCount) }),
    ...(nameCount > 0 && { rowNames: rowNames(transpose(body).slice(0, nameCount)) }),
    figures: body.map((line) => line.slice(nameCount)),
  };
}

/**
 * The names over all columns, if there are any, and the lines below them. Spreadsheets hand over empty lines, titles
 * and several lines of names as well.
 */
export function headedLines(block: GridData): { header?: string[]; body: GridData } {
  const lines = withoutTitles(withoutEmptyLines(block));
  const count = countHeaders(lines);
  const body = lines.slice(count).map((line) => line.map((text) => (isMeant(text) ? text : "")));
  if (count === 0) return { body };
  const headers = lines.slice(0, count);
  const corner = headers.flatMap(([first]) => first.trim() || []).join(" ");
  return { header: [corner, ...joinedNames(headers.map((line) => line.slice(1)))], body };
}

/** Tells whether the first line names the columns. */
export function hasHeader([first = [], ...others]: GridData): boolean {
  const [corner, ...cells] = first;
  const filled = cells.filter(isMeant);
  if (filled.length === 0) return others.length > 0 && isFilled(corner) && isNameOrYear(corner);
  const names = filled.filter((text) => !isFigure(text));
  if (names.length * 2 > filled.length || (names.length > 0 && filled.every(isNameOrYear))) return true;
  // Over the columns of a pivot table, "Grand Total" may follow numbers.
  if (SUM_NAME.test(cells[cells.length - 1])) return true;
  const below = others.flatMap((line) => line.slice(1));
  const beside = others.map(([name]) => name);
  // An empty first cell has names beside and below it, unless it is the missing one among figures alone.
  if (!isFilled(corner) && (isOfNames(beside, below) || [filled, beside].every(areRising))) return true;
  // Two numbers that count on may be figures, too, unless most of those below are larger.
  const least = 2 * below.filter((text) => /\d\d/.test(text)).length > below.length ? 2 : 3;
  return areBesidePeriods(corner, filled, beside) || nameOthers(filled, below, least);
}

export const isFilled = (text: string | undefined) => text !== undefined && text.trim() !== "";

export const filledRows = (block: GridData): GridData => block.filter((row) => row.some(isFilled));

export const withoutEmptyLines = (block: GridData): GridData =>
  transpose(filledRows(transpose(filledRows(block))));

/**
 * Published tables end with their source or with remarks, which are no rows. Web pages refer to them behind names and
 * figures: "545,796[2]".
 */
export function withoutNotes(block: GridData): GridData {
  const last = block.findLastIndex((line) => line.some(isFilled));
  if (last > 0 && isNote(block[last])) return withoutNotes(block.slice(0, last));
  return block.map((line) => line.map((text) => text.replace(/(?<=\S)\[[a-f\d]\d{0,2}\]/g, "")));
}

const isNote = (line: readonly string[]) => {
  const [text, ...others] = line.filter(isFilled);
  return others.length === 0 && NOTE.test(text);
};
const NOTE = /^\s*(?:(?:sources?|notes?|quellen?|anmerkung(?:en)?|hinweise?|stand)\s*:|[*†©\p{No}]|\d\))/iu;

/** "<18" may stand among age groups, but is a figure among others. */
const isNameOrYear = (text: string) => !isFigure(text) || isYear(text) || /^\s*[<>≤≥]/.test(text);

/** False for what stands for a figure that is missing: "–", "n/a" and the errors of spreadsheets. */
const isMeant = (text: string) =>
  /[\p{L}\d]|^\s*[%\p{Sc}]\s*$/u.test(text) &&
  !/^(?:n\/a|n\.\s?a\.|k\.\s?A\.|#(?:NV|N\/A|[A-Z\d/]+[!?]))$/i.test(text.trim());

/** A whole line may say "tbd" in place of its figures. Other words, such as "audited", belong to the names. */
const areStandIns = (texts: readonly string[]) =>
  new Set(texts).size === 1 &&
  /^\s*(?:tb[acd]|n\.?\s?m\.?|x|closed|pending|confidential|folgt|offen|geschlossen|vertraulich)\s*$/i.test(
    texts[0],
  );

/** A text alone in its line, over the names of the columns. Pivot tables have a second one beside it. */
function withoutTitles(lines: GridData): GridData {
  if (lines.length < 3) return lines;
  const [title, names] = lines;
  const isPivot = title.length > 2 && [title[0], title[1], names[0]].every(isFilled);
  const isAlone = title.filter(isFilled).length === (isPivot ? 2 : 1);
  // Over a single column, such a text is its name.
  const isTitle = isAlone && (isFilled(title[0]) || title.length > 2) && hasHeader(lines.slice(1));
  return isTitle ? withoutTitles(withoutEmptyLines(lines.slice(1))) : lines;
}

function countHeaders(lines: GridData): number {
  if (!hasHeader(lines)) return 0;
  let count = 1;
  let hasCorner = isFilled(lines[0][0]);
  const hasAllNames = new Set(lines[0]).size === lines[0].length;
  for (; count < lines.length - 1; count++) {
    const [corner, ...cells] = lines[count];
    const filled = cells.filter(isMeant);
    if (filled.length === 0 || areStandIns(filled) || !filled.every(isNameOrYear)) break;
    // Where the first column has a name already, a line with a name and figures is a row.
    if (hasCorner && isFilled(corner) && filled.some(isFigure)) break;
    // Years in a named row below other names are figures near 2,000, unless they follow each other.
    const areApart = filled.every((year, i) => i === 0 || Math.abs(Number(year) - Number(filled[i - 1])) > 1);
    const areFigures = (hasAllNames && isFilled(corner) && areApart) || !hasHeader(lines.slice(count));
    if (filled.every(isFigure) && areFigures) break;
    hasCorner ||= isFilled(corner);
  }
  return count;
}

/** How many of the first columns name the rows. */
export function countNameColumns(header: readonly string[] | undefined, body: GridData): number {
  const columns = transpose(body);
  const [corner = "", ...names] = header ?? [];
  const [first, figures] = [columns[0], columns.slice(1).flat()];
  const areYearsOfNames = (column: readonly string[], c: number) =>
    isOfWords(first) &&
    c < columns.length - 1 &&
    PERIOD_WORD.test(header?.[c] ?? "") &&
    column.every((text) => !isFilled(text) || isYear(text));
  const firstFigures = columns.findIndex(
    (column, c) => c > 0 && !isOfWords(column) && !areYearsOfNames(column, c),
  );
  const areNames =
    !isFilled(corner) ||
    (PERIOD_WORD.test(corner) && first.every(isWhole)) ||
    areBesidePeriods(corner, first, names) ||
    areNumbered(first, figures);
  const isNamed = header && columns.length > 1 && areNames;
  const hasNames = firstFigures > 1 || isNamed || isOfNames(first, figures);
  return hasNames ? Math.max(1, firstFigures) : 0;
}

/** "Shop" is the word for the numbers below it where periods stand beside it, and the other way round. */
function areBesidePeriods(word: string, numbers: readonly string[], others: readonly string[]): boolean {
  const isPeriod = (text: string) => (isFigure(text) ? isYear(text) : namesPeriod(text));
  const arePeriods = others.length > 0 && others.every(isPeriod);
  return arePeriods && !isPeriod(word) && numbers.length > 1 && numbers.every(isWhole);
}

/** Weeks go up by one, shops from 100 on in most steps. Accounts and postcodes lack the separators of other figures. */
function areNumbered(numbers: readonly string[], others: readonly string[]): boolean {
  const followers = numbers.slice(1).filter((text, i) => Number(text) === Number(numbers[i]) + 1);
  const isFromHundred = Number(numbers[0]) >= 100 && 2 * followers.length >= numbers.length;
  const areLong = numbers.every((text) => isWhole(text) && text.trim().length > 3);
  const haveSeparators = others.some((text) => /\d[.,'’\s]\d/.test(text));
  return areConsecutive(numbers) || isFromHundred || (areLong && haveSeparators);
}

const isWhole = (text: string) => /^\s*\d+\s*$/.test(text);

/** Numbers before names only count the rows, unless names repeat without them. The word for a sum may stand among them. */
function rowNames(columns: GridData): string[] {
  const words = joinedNames(columns.slice(Math.max(0, columns.findIndex(isOfWords))));
  const names = new Set(words).size < words.length ? joinedNames(columns) : words;
  return names.map((name, row) => name || (columns[0][row] ?? "").trim());
}

function isOfWords(column: readonly string[]): boolean {
  const filled = column.filter(isFilled);
  return filled.length > 0 && !filled.some(isFigure) && !areStandIns(filled);
}

/** Tells whether the first column names the others, whose texts are given too. */
function isOfNames(column: readonly string[], others: readonly string[]): boolean {
  const filled = column.filter(isFilled);
  return filled.some((text) => !isFigure(text)) || nameOthers(filled, others);
}

/** Numbers that are names of other figures: years, those with a unit that no other has, and 1, 2, 3, … */
function nameOthers(numbers: readonly string[], others: readonly string[], least?: number): boolean {
  const figures = others.filter((text) => isFilled(text) && isFigure(text));
  if (areYears(numbers)) return figures.length === 0 || !figures.every(isYear);
  if (numbers.length < 2 || figures.length === 0) return false;
  // Among terms such as "10Y", "3M" isn't an amount of money.
  const haveUnits = numbers.some(hasUnit) && numbers.every((text) => /\p{L}/u.test(text));
  if (haveUnits) return !figures.some(hasUnit);
  return /^[01]$/.test(numbers[0].trim()) && areConsecutive(numbers, least);
}

const areRising = (texts: readonly string[]) =>
  texts.length > 1 && texts.every((text, i) => i === 0 || Number(text) > Number(texts[i - 1]));

const areConsecutive = (texts: readonly string[], least = 3) =>
  texts.length >= least && texts.every((text, i) => Number(text) === Number.parseInt(texts[0], 10) + i);

/** A single number is a year only near the present, several are if they lie close together, or from round ones. */
function areYears(texts: readonly string[]): boolean {
  if (texts.length === 0 || !texts.every(isYear)) return false;
  const years = texts.map((text) => Number.parseInt(text, 10));
  if (years.length === 1) return years[0] >= 2000 && years[0] < 2050;
  const isRound = (year: number) => year % 5 === 0;
  const follows = (year: number, before: number) =>
    year !== before && (Math.abs(year - before) <= 10 || isRound(year) || isRound(before));
  return years.every((year, i) => i === 0 || follows(year, years[i - 1]));
}

/** Numbers under such a word are names, but those under "Last year" aren't. */
const PERIOD_WORD =
  /^\s*(?:(?:fiscal )?year|quarter|month|week|(?:geschäfts)?jahr|quartal|monat|woche|kw|année|trimestre|mois|semaine)\s*$/i;

/** "3 months", "5G" and "2024 Net sales", but no amounts of money. */
const hasUnit = (text: string) => /^\s*\d[\d.,]*[\s_|-]*\p{L}/u.test(text) && !IS_MONEY.test(text);
const IS_MONEY = new RegExp(`\\d\\s*${MAGNITUDE}?\\b\\.?\\s*(?:\\p{Sc}|[a-z]{3})?\\s*$`, "iu");

/** Names in several lines become one: "2025" over "Q1" is "2025 Q1". Lines that say the same of all say nothing. */
function joinedNames(lines: GridData): string[] {
  const texts = lines.map((line, l) => {
    let merged = "";
    return line.map((name) => {
      // Merged cells hold their text in the first one.
      merged = name.trim() || (l < lines.length - 1 ? merged : "");
      return merged;
    });
  });
  const telling = texts.filter((line) => lines.length === 1 || new Set(line).size > 1);
  return (telling.length > 0 ? telling : texts.slice(-1)).reduce((above, line) =>
    above.map((name, i) => `${name} ${line[i]}`.trim()),
  );
}
