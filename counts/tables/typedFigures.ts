// Single figures and periods, typed or pasted into a table that is there.
import type { Random } from "../../gallery/sweep/random";
import { SHEET_CHARTS } from "../../src/testing/decoratedCharts";
import { figureLines } from "./figureLines";
import {
  between,
  companyMeasures,
  copied,
  type InventedTable,
  inMagnitudes,
  inventNames,
  inventTable,
  isAmbiguous,
  linesOf,
  partsOf,
  type TableCell,
  withCells,
} from "./inventedTable";
import { LANGUAGES, type Language } from "./languages";
import { type Act, type Invent, paste, type TableCase, type } from "./tableCase";

/** A table with its exact figures, and how they are printed. */
type InventFigures = (random: Random, language: Language) => [InventedTable, Print?];
type Print = (table: InventedTable) => InventedTable;

export const TYPED_FIGURES: Record<string, Invent> = {
  "figures typed over others": overOthers(tableWithUnits, typedShort),
  "figures typed beside others": besideOthers(tableWithUnits, typedShort),
  "figures pasted over others": overOthers(tableWithUnits, pasted),
  "figures pasted beside others": besideOthers(tableWithUnits, pasted),
  "millions typed over billions": overOthers(amounts, typed),
  "millions typed beside billions": besideOthers(amounts, typed),
  "millions pasted over billions": overOthers(amounts, pasted),
  "millions pasted beside billions": besideOthers(amounts, pasted),

  "figures typed over words"(random, language) {
    const [invented] = tableWithUnits(random, language);
    const table = withCells(invented, () => ({}));
    const unknown = random.pick(table.cells.flat());
    const missing = random.pick(["tbd", "n. m.", "t", ...language.missing]);
    const before = withCells(table, (cell) => (cell === unknown ? { missing } : {}));
    return entered(random, language, before, table, typedShort);
  },

  /** Rates and prices: 3.125 % over 3.25 %, and 1.102 over 1.0852. */
  "three decimals typed over others"(random, language) {
    const unit = random.pick(["#", ...language.percent]);
    const names = inventNames(random, language);
    const sizes = names.rows.map(() => random.size(1.1, 8));
    const decimals = random.pick([1, 2, 4]);
    const table = withCells(inventTable(random, language, names, sizes), () => ({ decimals, unit }));
    const changed = random.pick(table.cells.flat());
    const figure = changed.figure * random.between(0.9, 1.1);
    const next = withCells(table, (cell) => (cell === changed ? { figure, decimals: 3 } : {}));
    return entered(random, language, table, next, typedShort);
  },

  /** The first figures of a new chart have nothing in common with those of its sample. */
  "figures typed over a sample"(random) {
    const chart = random.pick(["clusteredBar", "column", "line"]);
    const { series, categories } = SHEET_CHARTS[chart]().table;
    const names = { rows: series.map(({ name }) => name), columns: categories };
    const language = random.pick([LANGUAGES.English, LANGUAGES.Swiss, LANGUAGES.French]);
    const unit = random.pick(["#", ...language.units]);
    const table = withCells(inventTable(random, language, names), () => ({ unit }));
    const acts = table.cells.flatMap((row, r) => row.map((cell, c) => type(r + 1, c + 1, table.write(cell))));
    return { chart, acts, means: linesOf(table), read: figureLines };
  },
};

/** One figure is another now, or those of one period are. */
function overOthers(invent: InventFigures, enter: Enter): Invent {
  return (random, language) => {
    const [table, print = same] = invent(random, language);
    const [at, only] = [random.whole(0, table.columns.length - 1), random.whole(0, table.rows.length - 1)];
    const isChanged = (cell: TableCell, row: number) =>
      table.cells[row][at] === cell && (enter === pasted || row === only);
    const next = withCells(table, (cell, row) =>
      isChanged(cell, row) ? { figure: cell.figure * random.size(0.5, 2) } : {},
    );
    return entered(random, language, print(table), print(next), enter);
  };
}

/** The next period with its figures. */
function besideOthers(invent: InventFigures, enter: Enter): Invent {
  return (random, language) => {
    const [whole, print = same] = invent(random, language);
    const next = print(whole);
    return entered(random, language, between(next, 0, -1), next, enter);
  };
}

const same: Print = (table) => table;

/** Parts in one unit, or measures with a unit each. */
function tableWithUnits(random: Random, language: Language): [InventedTable] {
  const unit = random.pick(["#", ...language.units, ...language.percent, ...language.scaled.flat()]);
  return random.chance(0.3)
    ? [companyMeasures(random, language)]
    : [withCells(inventTable(random, language), () => ({ unit }))];
}

function amounts(random: Random, language: Language): [InventedTable, Print] {
  const names = inventNames(random, language);
  const size = random.pick([random.size(2e6, 1e10), 6e8]);
  const table = inventTable(random, language, names, partsOf(random, names.rows, size));
  const units = random.pick(language.scaled);
  return [table, (exact) => inMagnitudes(exact, units)];
}

/** Pastes a table, and enters what is different in the next one. */
function entered(
  random: Random,
  language: Language,
  table: InventedTable,
  next: InventedTable,
  enter: Enter,
): TableCase | undefined {
  // The sheet itself turns a lone row or column.
  if (isAmbiguous(table) || table.rows.length < 2 || table.columns.length < 2) return undefined;
  const isTurned = random.chance(0.4);
  const entries = enter({ random, language, next, isTurned, present: copied(table, isTurned) });
  // An opened sheet shows "€1.2bn" in full.
  const acts = enter !== typedShort && random.chance(0.4) ? [REOPENED, ...entries] : entries;
  return {
    chart: "clusteredBar",
    acts: [paste(copied(table, isTurned)), ...acts],
    means: linesOf(next),
    read: figureLines,
  };
}

const REOPENED: Act = { about: "the datasheet closed and opened", perform: (sheet) => sheet.reopen() };

interface Entry {
  random: Random;
  language: Language;
  next: InventedTable;
  isTurned: boolean;
  /** The cells that are there. */
  present: string[][];
}
type Enter = (entry: Entry) => Act[];

function typed({ next, isTurned, present }: Entry, write = next.write): Act[] {
  const texts = copied({ ...next, write }, isTurned);
  return changedCells(present, copied(next, isTurned)).map(({ r, c }) => type(r, c, texts[r][c]));
}

/** People type as little as the sheet lets them: "14" among percentages, "1250" among thousands. */
function typedShort(entry: Entry): Act[] {
  const { random, language, next } = entry;
  return typed(entry, (cell) =>
    random.chance(0.6) ? cell.figure.toFixed(cell.decimals).replace(".", language.decimal) : next.write(cell),
  );
}

/** A period is pasted as one block. */
function pasted({ next, isTurned, present }: Entry): Act[] {
  const wanted = copied(next, isTurned);
  const cells = changedCells(present, wanted);
  if (cells.length === 0) return [];
  const [rows, columns] = [cells.map(({ r }) => r), cells.map(({ c }) => c)];
  const [r, c] = [Math.min(...rows), Math.min(...columns)];
  const block = wanted.slice(r, Math.max(...rows) + 1).map((line) => line.slice(c, Math.max(...columns) + 1));
  return [paste(block, { r, c })];
}

const changedCells = (present: string[][], wanted: string[][]) =>
  wanted.flatMap((line, r) => line.flatMap((text, c) => (text === present[r]?.[c] ? [] : [{ r, c }])));
