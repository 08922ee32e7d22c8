// Tables as people copy them from reports and spreadsheets.
import type { Random } from "../../gallery/sweep/random";
import { sumOf } from "../../src/base/lists";
import { transpose } from "../../src/sheetGrid/chartTable/sheetData";
import { figureLines } from "./figureLines";
import {
  companyMeasures,
  type InventedTable,
  inMagnitudes,
  inventNames,
  inventTable,
  linesOf,
  partsOf,
  pasted,
  unitsOf,
  withCells,
} from "./inventedTable";
import { LANGUAGES, type Language } from "./languages";
import type { Invent } from "./tableCase";

const plainTable: Invent = (random, language) => pasted(random, [inventTable(random, language)]);

export const PASTED_TABLES: Record<string, Invent> = {
  "English tables": (random) => plainTable(random, LANGUAGES.English),
  "German tables": (random) => plainTable(random, LANGUAGES.German),
  "Swiss tables": (random) => plainTable(random, LANGUAGES.Swiss),
  "French tables": (random) => plainTable(random, LANGUAGES.French),

  "currencies and units"(random, language) {
    const unit = random.pick(language.units);
    return pasted(random, [withCells(inventTable(random, language), () => ({ unit }))]);
  },

  "thousands, millions, billions": (random, language) => pasted(random, [pressTable(random, language)]),

  /** A tax is a hundredth of the revenue, in the same unit. */
  "lines of a P&L in millions"(random, language) {
    const unit = random.pick(random.pick(language.scaled));
    const names = { ...inventNames(random, language), rows: language.measures.slice(0, 3) };
    const revenue = random.size(800, 50_000);
    const sizes = [revenue, revenue * random.size(0.1, 0.9), revenue * random.size(0.003, 0.1)];
    return pasted(random, [
      withCells(inventTable(random, language, names, sizes), () => ({ unit, decimals: 0 })),
    ]);
  },

  /** 1.234 billion beside 987 million. */
  "three decimals of billions"(random, language) {
    const table = pressTable(random, language, 3);
    return unitsOf(table.cells.flat()).length < 2 ? undefined : pasted(random, [table]);
  },

  /** 5.2 million € beside 120 people, also where only the measures have names. */
  "revenue beside staff"(random, language) {
    const [revenue, , , staff] = language.measures;
    const isHeaded = random.chance(0.4);
    const { columns } = inventNames(random, language);
    const names = { rows: [revenue, staff], columns: isHeaded ? columns : columns.map(() => "") };
    const unit = random.pick(random.pick(language.scaled));
    // "1.234 Mio." is more than a thousand.
    const decimals = language === LANGUAGES.English ? random.pick([1, 3]) : 1;
    const size = random.size(1.2, 8);
    const table = withCells(inventTable(random, language, names, [size, random.size(20, 900)]), (_, row) =>
      row === 0 ? { decimals, unit } : { decimals: 0 },
    );
    if (isHeaded) return pasted(random, [table]);
    const isTurned = random.chance(0.4);
    const around = (lines: string[][]) => (isTurned ? lines.map((line) => line.slice(1)) : lines.slice(1));
    const made = pasted(random, [table], { isTurned, around });
    return made && { ...made, read: (chart) => figureLines(chart, names.rows) };
  },

  /** Shares or growth rates. */
  percentages(random, language) {
    const names = inventNames(random, language);
    const isGrowth = random.chance(0.3);
    const sizes = names.rows.map(() => (isGrowth ? random.between(-8, 12) : random.size(2, 80)));
    const format = { unit: random.pick(language.percent), decimals: random.pick([0, 1, 1]) };
    return pasted(random, [withCells(inventTable(random, language, names, sizes), () => format)]);
  },

  "negative figures"(random, language) {
    const unit = random.chance(0.4) ? random.pick(language.units) : "#";
    const table = withCells(inventTable(random, language), ({ figure }) => ({
      unit,
      figure: random.chance(0.35) ? -figure : figure,
    }));
    return pasted(random, [table]);
  },

  "measures of different sizes": (random, language) => pasted(random, [companyMeasures(random, language)]),

  /** Prices have decimals, sometimes three or four as for fuel and currencies. Counts beside them have none. */
  "prices beside counts"(random, language) {
    // "1,085" beside "250" is a thousand to most readers.
    const decimals = random.pick(language.decimal === "." ? [2, 2, 2, 2, 2, 3, 4] : [2, 2, 4]);
    const size = decimals > 2 ? random.size(0.5, 2.5) : random.size(0.5, 300);
    const { rows, columns } = inventNames(random, language);
    const names = { rows: language.measures.slice(-2), columns: random.pick([rows, columns]) };
    const table = withCells(
      inventTable(random, language, names, [size, random.size(20, 50_000)]),
      (_, row) => ({ decimals: row === 0 ? decimals : 0 }),
    );
    // Beside "250" alone, "1.659" could as well be a thousand.
    const isUnclear = decimals === 3 && table.cells[1].every(({ figure }) => figure < 1000);
    return isUnclear ? undefined : pasted(random, [table]);
  },

  "missing figures"(random, language) {
    const table = inventTable(random, language);
    if (table.rows.length < 2 || table.columns.length < 3) return undefined;
    const missing = random.pick(language.missing);
    // The first row is whole, so that no column is empty.
    const gaps = table.cells.slice(1).map((row) => random.pick(row));
    const without = random.some(gaps, 1, gaps.length);
    return pasted(random, [withCells(table, (cell) => (without.includes(cell) ? { missing } : {}))]);
  },

  /** Also in the first row, or in all of a row. */
  "words in place of figures"(random, language) {
    const table = inventTable(random, language);
    const missing = random.pick(["tbd", "closed", "n.m.", "folgt", "confidential", "x"]);
    const rows = random.some(table.cells, 1, table.rows.length - 1);
    const gaps = rows.flatMap((row) => (random.chance(0.5) ? row : [random.pick(row)]));
    // A lone period without any figure is no column.
    if (
      table.rows.length < 2 ||
      table.columns.some((_, c) => table.cells.every((row) => gaps.includes(row[c])))
    )
      return undefined;
    return pasted(random, [withCells(table, (cell) => (gaps.includes(cell) ? { missing } : {}))]);
  },

  /** Units or states below the names. Those that all have in common are no part of them. */
  "two lines of names"(random, language) {
    const table = inventTable(random, language);
    const { columns } = table;
    if (columns.length < 2) return undefined;
    const [caption, ...words] = random.pick(language.belowNames);
    const second = columns.map((_, c) => words[c < columns.length - 1 ? 0 : words.length - 1]);
    const isTurned = random.chance(0.4);
    const withSecond = (lines: string[][]) => lines.toSpliced(1, 0, [caption, ...second]);
    const around = (lines: string[][]) =>
      isTurned ? transpose(withSecond(transpose(lines))) : withSecond(lines);
    const made = pasted(random, [table], { isTurned, around });
    const areAlike = new Set(second).size === 1;
    const names = columns.map((name, c) => (areAlike ? name : `${name} ${second[c]}`));
    return made && { ...made, means: linesOf({ ...table, columns: names }) };
  },

  /** Shops, postcodes and cost centres. */
  "names that are numbers"(random, language) {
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
    return pasted(random, [table], { isTurned: random.chance(0.15) });
  },

  "titles and notes"(random, language) {
    const blank = random.pick([[], [""]]);
    const above = random.chance(0.7) ? [random.pick(language.titles), ...blank] : [];
    const below = random.chance(0.7) ? [...blank, random.pick(language.notes)] : [];
    const around = (lines: string[][]) => [
      ...above.map((text) => lineWith(text, lines)),
      ...lines,
      ...below.map((text) => lineWith(text, lines)),
    ];
    return pasted(random, [inventTable(random, language)], { around });
  },

  /** A stack leaves out the line that adds up its parts. Anywhere else, totals are figures like others. */
  "totals rows"(random, language) {
    const parts = inventTable(random, language);
    const { rows, cells } = parts;
    if (rows.length < 2) return undefined;
    const sums = cells[0].map((cell, c) => ({ ...cell, figure: sumOf(cells.map((row) => row[c].figure)) }));
    const at = random.chance(0.8) ? rows.length : 0;
    const names = rows.toSpliced(at, 0, random.pick(language.totals));
    const table = { ...parts, rows: names, cells: cells.toSpliced(at, 0, sums) };
    const isStack = random.chance(0.6);
    const made = pasted(random, [table], { isTurned: false });
    const means = linesOf(isStack ? parts : table);
    return made && { ...made, chart: isStack ? "bar" : "clusteredBar", means };
  },

  "blank lines"(random, language) {
    const around = (lines: string[][]) => {
      const below = random.pick([0, 1, 1, random.whole(1, lines.length)]);
      const withRow = lines.toSpliced(below, 0, lineWith("", lines));
      const beside = random.pick([0, 1, lines[0].length]);
      return random.chance(0.3) ? withRow.map((line) => line.toSpliced(beside, 0, "")) : withRow;
    };
    return pasted(random, [inventTable(random, language)], { around });
  },

  /** As most spreadsheets have them: the periods lie along the axis. */
  "periods down the rows"(random, language) {
    const table = inventTable(random, language);
    // A few periods may as well be compared.
    if (table.columns.length <= table.rows.length) return undefined;
    const made = pasted(random, [table], { isTurned: true });
    const categories = `along the axis: ${table.columns.join(", ")}`;
    return (
      made && {
        ...made,
        means: [categories, ...made.means],
        read: (chart) => [`along the axis: ${chart.table.categories.join(", ")}`, ...made.read(chart)],
      }
    );
  },

  /** Figures that are copied with their headings, but without the first column. */
  "headings without names of rows"(random, language) {
    const names = inventNames(random, language);
    const columns = random.pick([names.rows, names.columns]);
    if (columns.length < 2) return undefined;
    const unit = random.chance(0.3) ? random.pick([...language.units, ...language.percent]) : "#";
    const rows = Array<string>(random.whole(1, 6)).fill("");
    const table = withCells(inventTable(random, language, { rows, columns }), () => ({ unit }));
    const around = (lines: string[][]) => lines.map((line) => line.slice(1));
    const made = pasted(random, [table], { isTurned: false, around });
    return made && { ...made, read: (chart) => figureLines(chart, columns) };
  },

  /** Perhaps without the first one. */
  "figures without names"(random, language) {
    const [rows, columns] = [2, 2].map((least) => Array<string>(random.whole(least, 6)).fill(""));
    const table = inventTable(random, language, { rows, columns });
    const gap = random.pick([table.cells[0][0], random.pick(random.pick(table.cells))]);
    const around = (lines: string[][]) => lines.slice(1).map((line) => line.slice(1));
    const made = pasted(random, [withCells(table, (cell) => (cell === gap ? { missing: "" } : {}))], {
      around,
    });
    return made && { ...made, read: (chart) => figureLines(chart, []) };
  },
};

function pressTable(random: Random, language: Language, smallDecimals?: number): InventedTable {
  const names = inventNames(random, language);
  const table = inventTable(random, language, names, partsOf(random, names.rows, random.size(2e6, 1e10)));
  return inMagnitudes(table, random.pick(language.scaled), smallDecimals);
}

const lineWith = (text: string, [first]: string[][]) => [text, ...first.slice(1).fill("")];
