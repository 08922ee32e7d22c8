// Tables as people copy them from reports and spreadsheets.
import type { Random } from "../../gallery/sweep/random";
import { figureLines } from "./figureLines";
import {
  copied,
  type InventedTable,
  inventNames,
  inventTable,
  isAmbiguous,
  linesOf,
  measureTable,
  partsOverTime,
} from "./inventedTable";
import { LANGUAGES, type Language } from "./languages";
import type { Invent, TableCase } from "./tableCase";

const { English, German, Swiss, French } = LANGUAGES;

type InventIn = (random: Random, language: Language) => TableCase | undefined;

const plainTable: InventIn = (random, language) => pasted(random, inventTable(random, language));

const inAnyLanguage =
  (invent: InventIn): Invent =>
  (random) =>
    invent(random, random.pick([English, English, German, German, Swiss, French]));

export const PASTED_TABLES: Record<string, Invent> = {
  "English tables": (random) => plainTable(random, English),
  "German tables": (random) => plainTable(random, German),
  "Swiss tables": (random) => plainTable(random, Swiss),
  "French tables": (random) => plainTable(random, French),
  "currencies and units": inAnyLanguage((random, language) => {
    const unit = random.pick(language.units);
    return pasted(random, inventTable(random, language, { format: () => ({ unit }) }));
  }),
  "thousands, millions, billions": inAnyLanguage(inMagnitudes),
  percentages: inAnyLanguage(percentages),
  "negative figures": inAnyLanguage((random, language) => {
    const unit = random.chance(0.4) ? random.pick(language.units) : "#";
    const format = (exact: number) => ({ unit, figure: random.chance(0.35) ? -exact : exact });
    return pasted(random, inventTable(random, language, { format }));
  }),
  "measures of different sizes": inAnyLanguage(keyFigures),
  "prices beside counts": inAnyLanguage(prices),
  "missing figures": inAnyLanguage(missingFigures),
  "names that are numbers": inAnyLanguage(numberedRows),
  "titles and notes": inAnyLanguage(titlesAndNotes),
  "totals rows": inAnyLanguage(totals),
  "blank lines": inAnyLanguage(blankLines),
  "headings without names of rows": inAnyLanguage(headingsAlone),
};

type Lines = readonly (readonly string[])[];

interface Way {
  charts?: string[];
  isTurned?: boolean;
  /** Adds what stands around the table. */
  around?: (lines: Lines) => Lines;
}

function pasted(random: Random, table: InventedTable, way: Way = {}): TableCase | undefined {
  const { charts = ["clusteredBar", "clusteredBar", "column", "bar", "line"], around } = way;
  if (isAmbiguous(table)) return undefined;
  const lines = copied(table, way.isTurned ?? random.chance(0.4));
  const paste = around?.(lines) ?? lines;
  return { chart: random.pick(charts), acts: [{ paste }], means: linesOf(table), read: figureLines };
}

/** Amounts as the press prints them, each in its own magnitude. */
function inMagnitudes(random: Random, language: Language) {
  const units = random.pick(language.scaled);
  const names = inventNames(random, language);
  const figures = partsOverTime(random, names.rows.length, names.columns.length, random.size(5e6, 5e10));
  const format = (exact: number) => {
    const power = exact >= 1e9 ? 3 : exact >= 1e6 ? 2 : 1;
    const figure = Number((exact / 1000 ** power).toPrecision(2));
    return { figure, decimals: figure < 10 ? 1 : 0, unit: units[power - 1] };
  };
  return pasted(random, inventTable(random, language, { ...names, figures, format }));
}

/** Shares or growth rates. */
function percentages(random: Random, language: Language) {
  const { rows, columns } = inventNames(random, language);
  const format = { unit: random.pick(language.percent), decimals: random.pick([0, 1, 1]) };
  const isGrowth = random.chance(0.3);
  const size = () => (isGrowth ? random.between(-8, 12) : random.size(2, 80));
  const measures = rows.map((name) => ({ name, size: size(), ...format }));
  return pasted(random, measureTable(random, language, measures, columns));
}

/** What a company reports about itself. */
function keyFigures(random: Random, language: Language) {
  const [revenue, cost, profit, staff, margin, price] = language.measures;
  const size = random.size(200, 50_000);
  const measures = [
    { name: revenue, size },
    { name: cost, size: size * random.between(0.5, 0.95) },
    { name: profit, size: size * random.between(0.03, 0.2) },
    { name: staff, size: size * random.size(0.02, 2) + 5 },
    { name: price, size: random.size(1, 500), decimals: 2 },
    { name: margin, size: random.between(3, 40), decimals: 1, unit: random.pick(language.percent) },
  ].slice(0, random.pick([4, 4, 5, 6]));
  const { columns } = inventNames(random, language);
  return pasted(random, measureTable(random, language, random.some(measures, 2, measures.length), columns));
}

/** Prices have decimals, sometimes three or four as for fuel and currencies. Counts beside them have none. */
function prices(random: Random, language: Language) {
  // "1,085" beside "250" is a thousand to most readers.
  const decimals = random.pick(language.decimal === "." ? [2, 2, 2, 2, 2, 3, 4] : [2, 2, 4]);
  const size = decimals > 2 ? random.size(0.5, 2.5) : random.size(0.5, 300);
  const [price, pieces] = language.measures.slice(-2);
  const measures = [
    { name: price, size, decimals },
    { name: pieces, size: random.size(20, 50_000) },
  ];
  const { rows, columns } = inventNames(random, language);
  const table = random.chance(0.5)
    ? measureTable(random, language, measures, rows, language.headings[0])
    : measureTable(random, language, measures, columns);
  // Beside "250" alone, "1.659" could as well be a thousand.
  const isUnclear = decimals === 3 && table.cells[1].every(({ figure }) => figure < 1000);
  return isUnclear ? undefined : pasted(random, table);
}

function missingFigures(random: Random, language: Language) {
  const table = inventTable(random, language);
  const { columns, cells } = table;
  if (cells.length < 2 || columns.length < 3) return undefined;
  const text = random.pick(language.missing);
  // The first row is whole, so that no column is empty.
  for (const row of random.some(cells.slice(1), 1, cells.length - 1)) {
    const cell = random.pick(row);
    Object.assign(cell, { text, line: undefined });
  }
  return pasted(random, table);
}

/** Shops, postcodes and cost centres. */
function numberedRows(random: Random, language: Language) {
  const heading = random.pick(language.numbered);
  const isLong = /post|plz/i.test(heading);
  let number = isLong ? random.whole(10_115, 80_000) : random.pick([0, 100, 1000, 4100]);
  const rows = Array.from({ length: random.whole(2, 9) }, () => {
    number += isLong ? random.whole(3, 900) : random.pick([1, 1, 1, 1, 2, 10]);
    return `${number}`;
  });
  const measures = random.some(language.measures.slice(0, 3), 1, 3);
  const columns = random.pick([measures, inventNames(random, language).columns]);
  const table = { ...inventTable(random, language, { rows, columns }), corner: [heading, heading] };
  return pasted(random, table, { isTurned: random.chance(0.15) });
}

const lineWith = (text: string, [first]: Lines) => [text, ...first.slice(1).fill("")];

function titlesAndNotes(random: Random, language: Language) {
  const around = (lines: Lines) => {
    const blank = random.chance(0.4) ? [lineWith("", lines)] : [];
    const title = [lineWith(random.pick(language.titles), lines), ...blank];
    const note = [...blank, lineWith(random.pick(language.notes), lines)];
    return random.pick([
      [...title, ...lines],
      [...lines, ...note],
      [...title, ...lines, ...note],
    ]);
  };
  return pasted(random, inventTable(random, language), { around });
}

/** A stack leaves out the line that adds up its parts. Anywhere else, totals are figures like others. */
function totals(random: Random, language: Language) {
  const { rows, columns } = inventNames(random, language);
  if (rows.length < 2) return undefined;
  const parts = partsOverTime(random, rows.length, columns.length);
  const sums = columns.map((_, c) => parts.reduce((sum, row) => sum + row[c], 0));
  const at = random.chance(0.8) ? rows.length : 0;
  const names = rows.toSpliced(at, 0, random.pick(language.totals));
  const table = inventTable(random, language, {
    rows: names,
    columns,
    figures: parts.toSpliced(at, 0, sums),
  });
  if (random.chance(0.4)) return pasted(random, table, { charts: ["clusteredBar", "line"] });
  const made = pasted(random, table, { charts: ["bar"], isTurned: false });
  return made && { ...made, means: linesOf({ cells: table.cells.toSpliced(at, 1) }) };
}

function blankLines(random: Random, language: Language) {
  const around = (lines: Lines) => {
    const below = random.pick([0, 1, 1, random.whole(1, lines.length)]);
    const withRow = lines.toSpliced(below, 0, lineWith("", lines));
    const beside = random.pick([0, 1, lines[0].length]);
    return random.chance(0.3) ? withRow.map((line) => line.toSpliced(beside, 0, "")) : withRow;
  };
  return pasted(random, inventTable(random, language), { around });
}

/** Figures that are copied with their headings, but without the first column. */
function headingsAlone(random: Random, language: Language): TableCase | undefined {
  const names = inventNames(random, language);
  const columns = random.pick([names.rows, names.columns]);
  if (columns.length < 2) return undefined;
  const unit = random.chance(0.3) ? random.pick([...language.units, ...language.percent]) : "#";
  const rows = [...Array(random.whole(1, 6)).keys()];
  const parts = partsOverTime(random, columns.length, rows.length);
  const figures = rows.map((row) => parts.map((part) => part[row]));
  const table = inventTable(random, language, { rows, columns, figures, format: () => ({ unit }) });
  const around = (lines: Lines) => lines.map((line) => line.slice(1));
  const made = pasted(random, table, { isTurned: false, around });
  return made && { ...made, read: (chart) => figureLines(chart, columns) };
}
