// A table before it is copied: its names, and for each cell the text and the line that a chart should say.
import type { Random } from "../../gallery/sweep/random";
import { digitsOf } from "../support/numbers";
import { figureLine, figureLines } from "./figureLines";
import { type Language, periodNames } from "./languages";
import type { TableCase, Texts } from "./tableCase";

interface TableCell {
  figure: number;
  decimals: number;
  unit: string;
  text: string;
  line?: string;
}

export interface InventedTable {
  language: Language;
  /** The text of the first cell, with periods across and down. */
  corner: string[];
  /** Rows without a name have a number. */
  rows: (string | number)[];
  columns: string[];
  cells: TableCell[][];
  write: (cell: Pick<TableCell, "figure" | "decimals" | "unit">) => string;
}

/** What isn't left to chance. */
interface Given {
  rows?: (string | number)[];
  columns?: string[];
  figures?: number[][];
  /** Returns what is special about a figure in a row. */
  format?: (exact: number, row: number) => { figure?: number; decimals?: number; unit?: string };
}

export const inventNames = (random: Random, { parts, months }: Language) => ({
  rows: someRows(random, parts, random.chance(0.1) ? 1 : 2),
  columns: periodNames(random, random.pick([1, 2, 3, 3, 4, 4, 5, 6, 12]), months),
});

export function someRows(random: Random, parts: readonly (readonly string[])[], fewest = 1): string[] {
  const names = random.pick(parts);
  return random.some(names, fewest, names.length);
}

/** Parts of one business: few large ones, many small ones, growing or shrinking by some percent. */
export function partsOverTime(random: Random, rows: number, columns: number, total = random.size(50, 5e6)) {
  const weights = Array.from({ length: rows }, () => random.size(0.03, 1));
  const sum = weights.reduce((a, b) => a + b);
  return weights.map((weight) => {
    const growth = random.between(0.93, 1.15);
    const figure = (i: number) => ((total * weight) / sum) * growth ** i * random.between(0.95, 1.05);
    return Array.from({ length: columns }, (_, i) => figure(i));
  });
}

/** Reports print as many decimals as their larger figures need. Some print cents everywhere. */
function usualDecimals(random: Random, figures: readonly number[][]): number {
  const largest = Math.max(...figures.flat().map(Math.abs));
  if (largest < 20) return random.pick([1, 1, 2]);
  return largest < 300 ? random.pick([0, 1]) : random.pick([0, 0, 0, 0, 0, 0, 1, 2]);
}

/** Returns a function that writes figures with the same separators and signs throughout a table. */
function figureWriter(random: Random, { thousands, decimal }: Language): InventedTable["write"] {
  const separator = random.chance(0.15) ? "" : random.pick(thousands);
  const minus = random.pick(["-", "-", "−"]);
  // "-$5", "($5)" and "$-5".
  const negative = random.pick([`${minus}?`, `${minus}?`, "(?)", "(?)", ""]);
  return ({ figure, decimals, unit }) => {
    const digits = digitsOf(figure, decimals, separator, decimal);
    if (figure >= 0) return unit.replace("#", digits);
    return negative ? negative.replace("?", unit.replace("#", digits)) : unit.replace("#", minus + digits);
  };
}

export function inventTable(random: Random, language: Language, given: Given = {}): InventedTable {
  const { rows, columns } = { ...inventNames(random, language), ...given };
  const figures = given.figures ?? partsOverTime(random, rows.length, columns.length);
  const decimals = usualDecimals(random, figures);
  const write = figureWriter(random, language);
  const cells = figures.map((row, r) =>
    row.map((exact, c) => {
      const cell = { figure: exact, decimals, unit: "#", ...given.format?.(exact, r) };
      cell.figure = Number(cell.figure.toFixed(cell.decimals)) + 0;
      return { ...cell, text: write(cell), line: figureLine([rows[r], columns[c]], cell.figure, cell.unit) };
    }),
  );
  const [ofNames, ofPeriods, ...units] = language.headings;
  const unit = given.format ? "" : random.pick(units);
  const corner = random.pick([
    ["", ""],
    [ofNames, ofPeriods],
    [unit, unit],
  ]);
  return { language, corner, rows, columns, cells, write };
}

export interface Measure {
  name: string;
  size: number;
  decimals?: number;
  unit?: string;
}

/** A row for each measure, in its own size and unit. `heading` is the word for the columns. */
export function measureTable(
  random: Random,
  language: Language,
  measures: readonly Measure[],
  columns: string[],
  heading = language.headings[1],
): InventedTable {
  const table = inventTable(random, language, {
    rows: measures.map(({ name }) => name),
    columns,
    figures: measures.map(({ size }) => columns.map((_, i) => size * 1.03 ** i * random.between(0.9, 1.1))),
    format: (_, row) => ({ decimals: measures[row].decimals ?? 0, unit: measures[row].unit ?? "#" }),
  });
  return { ...table, corner: ["", random.pick(["", heading])] };
}

/** The cells as they are copied, with periods across or down. */
export function copied({ corner, rows, columns, cells }: InventedTable, isTurned = false): Texts {
  const body = cells.map((row, r) => [`${rows[r]}`, ...row.map(({ text }) => text)]);
  const lines = [[corner[Number(isTurned)], ...columns], ...body];
  return isTurned ? lines[0].map((_, column) => lines.map((line) => line[column])) : lines;
}

export const linesOf = ({ cells }: Pick<InventedTable, "cells">) =>
  cells.flat().flatMap(({ line }) => line ?? []);

/** Where all figures are like "1.234", nobody can tell whether they are thousands. */
export function isAmbiguous({ cells }: InventedTable): boolean {
  const digits = cells.flat().flatMap(({ text }) => text.match(/\d(?:[\d.,]*\d)?/) ?? []);
  return digits.every((each) => /^[1-9]\d{0,2}\.\d{3}$/.test(each));
}

/** Tables that are pasted one over the other: the chart says the last. */
export function pastedOver(
  random: Random,
  tables: readonly InventedTable[],
  isTurned = false,
): TableCase | undefined {
  if (isAmbiguous(tables[0])) return undefined;
  return {
    chart: random.pick(["clusteredBar", "bar", "line"]),
    acts: tables.map((table) => ({ paste: copied(table, isTurned) })),
    means: linesOf(tables.at(-1)!),
    read: figureLines,
  };
}
