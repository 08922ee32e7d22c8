// A table before it is copied: its names and figures, and how they are written.
import type { Random } from "../../gallery/sweep/random";
import { transpose } from "../../src/sheetGrid/chartTable/sheetData";
import { digitsOf } from "../support/numbers";
import { figureLine, figureLines } from "./figureLines";
import { type Language, periodNames } from "./languages";
import { paste, type TableCase } from "./tableCase";

export interface TableCell {
  figure: number;
  decimals: number;
  unit: string;
  /** Stands in place of the figure. */
  missing?: string;
}

export interface InventedTable {
  /** The text of the first cell, with periods across and down. */
  corner: string[];
  rows: string[];
  columns: string[];
  cells: TableCell[][];
  write: (cell: TableCell) => string;
}

export const inventNames = (random: Random, { parts, months }: Language) => ({
  rows: random.some(parts, random.chance(0.1) ? 1 : 2, parts.length),
  columns: periodNames(random, random.pick([1, 2, 3, 3, 4, 4, 5, 6, 12]), months),
});

/** `sizes` are those of the figures in each row. */
export function inventTable(
  random: Random,
  language: Language,
  { rows, columns } = inventNames(random, language),
  sizes = partsOf(random, rows, random.size(20, 2e6)),
): InventedTable {
  const figures = sizes.map((size) => columns.map((_, i) => size * 1.02 ** i * random.between(0.95, 1.05)));
  const decimals = usualDecimals(random, figures);
  const [ofNames, ofPeriods, ...units] = language.headings;
  const unit = random.pick(units);
  const corner = random.pick([
    ["", ""],
    [ofNames, ofPeriods],
    [unit, unit],
  ]);
  const cells = figures.map((row) => row.map((figure) => ({ figure, decimals, unit: "#" })));
  return { corner, rows, columns, cells, write: figureWriter(random, language) };
}

/** Sizes of the parts of one business. */
export const partsOf = (random: Random, parts: readonly string[], size: number) =>
  parts.map(() => size * random.size(0.3, 3));

/** Reports print as many decimals as their larger figures need. Some print cents everywhere. */
function usualDecimals(random: Random, figures: readonly number[][]): number {
  const largest = Math.max(...figures.flat().map(Math.abs));
  if (largest < 20) return random.pick([1, 1, 2]);
  return largest < 300 ? random.pick([0, 1]) : random.pick([0, 0, 0, 0, 0, 0, 1, 2]);
}

/** Returns a function that writes figures with the same separators and signs throughout a table. */
export function figureWriter(random: Random, { thousands, decimal }: Language): InventedTable["write"] {
  const separator = random.chance(0.15) ? "" : random.pick(thousands);
  const minus = random.pick(["-", "-", "−"]);
  // "-$5", "($5)" and "$-5".
  const negative = random.pick([`${minus}?`, `${minus}?`, "(?)", "(?)", ""]);
  return ({ figure, decimals, unit, missing }) => {
    if (missing !== undefined) return missing;
    const digits = digitsOf(figure, decimals, separator, decimal);
    if (Number(figure.toFixed(decimals)) >= 0) return unit.replace("#", digits);
    return negative ? negative.replace("?", unit.replace("#", digits)) : unit.replace("#", minus + digits);
  };
}

/** Changes how figures are written, or the figures. */
export function withCells(
  table: InventedTable,
  change: (cell: TableCell, row: number) => Partial<TableCell>,
): InventedTable {
  const cells = table.cells.map((cells, row) => cells.map((cell) => ({ ...cell, ...change(cell, row) })));
  // A unit in the corner would be that of all figures.
  const corner = table.corner[0] === table.corner[1] ? ["", ""] : table.corner;
  return { ...table, cells, corner };
}

/** Amounts as the press prints them, each in its own magnitude: "€1.2bn" beside "€930m", or "€1.234bn" beside "€931m". */
export const inMagnitudes = (table: InventedTable, units: readonly string[], smallDecimals = 1) =>
  withCells(table, ({ figure: exact }) => {
    const power = exact >= 1e9 ? 3 : exact >= 1e6 ? 2 : 1;
    const size = exact / 1000 ** power;
    const decimals = size < 10 ? smallDecimals : 0;
    return { figure: Number(size.toFixed(decimals)), decimals, unit: units[power - 1] };
  });

export const unitsOf = (cells: readonly TableCell[]) => [...new Set(cells.map(({ unit }) => unit))];

/** The columns from one up to another. */
export const between = (table: InventedTable, from: number, to?: number): InventedTable => ({
  ...table,
  columns: table.columns.slice(from, to),
  cells: table.cells.map((row) => row.slice(from, to)),
});

/** What a company reports about itself, each in its own size. */
export function companyMeasures(random: Random, language: Language): InventedTable {
  const [revenue, cost, profit, staff, margin, price] = language.measures;
  const size = random.size(200, 50_000);
  const all = [
    { name: revenue, size },
    { name: cost, size: size * random.between(0.5, 0.95) },
    { name: profit, size: size * random.between(0.03, 0.2) },
    { name: staff, size: size * random.size(0.02, 2) + 5 },
    { name: price, size: random.size(1, 500), decimals: 2 },
    { name: margin, size: random.between(3, 40), decimals: 1, unit: random.pick(language.percent) },
  ];
  const measures = random.some(all, 2, all.length);
  const names = { ...inventNames(random, language), rows: measures.map(({ name }) => name) };
  const sizes = measures.map((measure) => measure.size);
  return withCells(inventTable(random, language, names, sizes), (_, row) => {
    const { decimals = 0, unit = "#" } = measures[row];
    return { decimals, unit };
  });
}

/** The cells as they are copied, with periods across or down. */
export function copied({ corner, rows, columns, cells, write }: InventedTable, isTurned = false): string[][] {
  const body = cells.map((row, r) => [rows[r], ...row.map(write)]);
  const lines = [[corner[Number(isTurned)], ...columns], ...body];
  return isTurned ? transpose(lines) : lines;
}

/** What a chart should say of the table. */
export const linesOf = ({ rows, columns, cells }: InventedTable) =>
  cells.flatMap((row, r) =>
    row.flatMap(({ figure, decimals, unit, missing }, c) =>
      missing === undefined
        ? [figureLine([rows[r], columns[c]], Number(figure.toFixed(decimals)), unit)]
        : [],
    ),
  );

/** Where all figures are like "1.234", nobody can tell whether they are thousands. */
export function isAmbiguous({ cells, write }: InventedTable): boolean {
  const digits = cells.flat().flatMap((cell) => write(cell).match(/\d(?:[\d.,]*\d)?/) ?? []);
  return digits.every((each) => /^[1-9]\d{0,2}\.\d{3}$/.test(each));
}

/** Tables that are pasted one over the other: the chart says the last. `around` adds what stands around them. */
export function pasted(
  random: Random,
  tables: readonly InventedTable[],
  { isTurned = random.chance(0.4), around = (lines: string[][]) => lines } = {},
): TableCase | undefined {
  if (isAmbiguous(tables[0])) return undefined;
  return {
    chart: random.pick(["clusteredBar", "clusteredBar", "column", "bar", "line"]),
    acts: tables.map((table) => paste(around(copied(table, isTurned)))),
    means: linesOf(tables.at(-1)!),
    read: figureLines,
  };
}
