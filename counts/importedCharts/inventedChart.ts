// Charts as presentation files hold them, and the next table that somebody pastes over them.
import type { Random } from "../../gallery/sweep/random";
import { digitsOf } from "../support/numbers";

/** One of 12 in millions of euros stands for 12,000,000 €. */
export interface Unit {
  sign: string;
  factor: number;
  /** What a cell says behind the digits. */
  text: string;
}

const PERCENT: Unit = { sign: "%", factor: 1, text: "%" };
const UNITS: Unit[] = [
  PERCENT,
  { sign: "€", factor: 1e3, text: " T€" },
  { sign: "€", factor: 1e6, text: " Mio. €" },
  { sign: "€", factor: 1, text: " €" },
];

/** Number formats of the workbook. */
const CELLS = {
  numbers: ["General", "General", "#,##0", "#,##0.0", "0.0", "0"],
  percentages: ["0%", "0.0%"],
  "amounts with units": ['#,##0" T€"', '0.0" Mio. €"', '#,##0 "€"', '#,##0.0,," Mio. €"'],
};
const SIZES = {
  numbers: [3, 12, 40, 90, 400, 1500, 5000, 60_000],
  percentages: [6, 25, 60, 90],
  "amounts with units": [8, 60, 900, 4000],
};
type Kind = keyof typeof CELLS;

interface Change {
  /** By what the figures grow. */
  times?: number;
  isNegative?: boolean;
  /** What they become. */
  kind?: Kind;
  /** What they may have been. */
  from?: Kind[];
  atLeast?: number;
}

/** How the next table differs. */
const CHANGES: Record<string, Change> = {
  "the same kind": {},
  "ten times larger": { times: 10, from: ["numbers", "amounts with units"] },
  "ten times smaller": { times: 0.1 },
  "a thousand times larger": { times: 1000, from: ["numbers"] },
  "a thousand times smaller": { times: 0.001, from: ["numbers"], atLeast: 400 },
  "some negative": { isNegative: true },
  percentages: { kind: "percentages", from: ["numbers", "amounts with units"] },
  "amounts with units": { kind: "amounts with units" },
};

const TYPES = ["columns", "columns", "stacks", "lying bars", "line", "line over columns"];
/** Of the types that people start by hand. */
export const STARTERS: Record<string, string> = { columns: "column", stacks: "bar", line: "line" };

export interface Row {
  name: string;
  unit: Unit;
  decimals: number;
  figures: number[];
  /** Over columns, on an axis of its own. */
  isLine?: boolean;
}

export interface Figures {
  categories: string[];
  rows: Row[];
}

const LINKED: Format = { code: "General", isLinked: true };

/** What a chart's file has chosen. */
export interface ChartFile extends Figures {
  type: string;
  cell: CellFormat;
  /** Absent where the chart has no labels, or the file says nothing of their format. */
  labels?: { format?: Format };
  axis: { isShown: boolean; format?: Format; min?: number; max?: number; majorUnit?: number };
}

export interface Format {
  code: string;
  /** To the cells. */
  isLinked?: boolean;
}

export interface InventedChart {
  kind: string;
  file: ChartFile;
  next: Figures & { table: string[][] };
  /** What the next figures, being of the same kind, shouldn't change: the decimals of labels and the end of the axis. */
  chosen?: { decimals?: number; max?: number };
}

export function inventedChart(random: Random, isByHand: boolean): InventedChart {
  const kind = random.pick<Kind>(["numbers", "numbers", "numbers", "percentages", "amounts with units"]);
  const size = random.pick(SIZES[kind]);
  const file = inventedFile(random, kind, size, isByHand ? TYPES.filter((name) => STARTERS[name]) : TYPES);
  const possible = Object.entries(CHANGES).filter(
    ([, { from, atLeast = 0 }]) => (!from || from.includes(kind)) && size >= atLeast,
  );
  const [name, change] = random.pick(possible);
  const { code } = file.labels?.format ?? LINKED;
  const { max } = file.axis;
  const chosen = {
    decimals: code === "General" || file.labels?.format?.isLinked ? undefined : cellFormat(code).decimals,
    max: max && exact(max / file.cell.stored),
  };
  return {
    kind: `${isByHand ? "by hand: " : ""}${name} over ${kind}`,
    file,
    next: nextTable(random, file, size, change),
    ...(!isByHand && name === "the same kind" && { chosen }),
  };
}

function inventedFile(random: Random, kind: Kind, size: number, types: readonly string[]): ChartFile {
  const type = random.pick(types);
  const cell = cellFormat(random.pick(CELLS[kind]));
  const { code, unit, stored } = cell;
  // Cells may hold more decimals than they show.
  const isRounded = cell.decimals === 0 && size < 1000;
  const decimals = isRounded ? random.pick([0, 0, 1, 2]) : (cell.decimals ?? usualDecimals(random, size));
  const categories = ["Q1 25", "Q2 25", "Q3 25", "Q4 25", "Q1 26", "Q2 26"].slice(0, random.whole(3, 6));
  const counts: Record<string, number[]> = { stacks: [2, 3], "line over columns": [1] };
  const names = ["North", "Centre", "South"].slice(0, random.pick(counts[type] ?? [1, 2]));
  const columns = names.map((name) => inventedRow(random, name, categories.length, { unit, decimals, size }));

  const tops = categories.map((_, i) => columns.map(({ figures }) => figures[i]));
  const highest = Math.max(...tops.map((own) => (type === "stacks" ? sum(own) : Math.max(...own))));
  const max = exact(niceOver(highest * 1.02) * stored);
  const majorUnit = exact([4, 5, 6, 3].map((steps) => max / steps).find(isRound) ?? max / 5);
  const ends = random.pick([{}, {}, { max }, { min: 0, max }, { max, majorUnit }, { majorUnit }]);

  const ownLabels = kind === "numbers" ? random.pick(["#,##0", "0.0", code]) : code;
  const labels = random.chance(0.65)
    ? { format: random.pick([undefined, LINKED, { code: ownLabels }]) }
    : undefined;
  // Nobody leaves an axis at 0.2 beside 20 %.
  const plain = { code: stored === 1 ? "General" : code };
  const format = random.pick([undefined, LINKED, LINKED, { ...LINKED, code }, plain, { code }]);
  const margin = type === "line over columns" ? [marginRow(random, categories.length)] : [];
  const axis = { isShown: !labels || random.chance(0.6), format, ...ends };
  return { type, cell, categories, rows: [...columns, ...margin], labels, axis };
}

function nextTable(random: Random, { cell, categories, rows }: ChartFile, size: number, change: Change) {
  const { kind, times = 1, isNegative } = change;
  const { unit, code, decimals: shown } = kind ? cellFormat(random.pick(CELLS[kind])) : cell;
  const nextSize = (kind ? random.pick(SIZES[kind]) : size * times) * random.between(0.85, 1.15);
  const typed = kind || times !== 1 || shown === undefined ? usualDecimals(random, nextSize) : shown;
  const decimals = nextSize < 1 ? 2 : nextSize < 10 ? Math.max(1, typed) : typed;
  const years = random.pick([0, 1]);
  const next = {
    categories: categories.map((name) => name.replace(/\d+$/, (year) => `${Number(year) + years}`)),
    rows: rows.map(({ name, isLine, figures: { length } }) =>
      isLine
        ? marginRow(random, length)
        : inventedRow(random, name, length, { unit, decimals, size: nextSize, isNegative }),
    ),
  };
  return { ...next, table: writtenTable(next, random.chance(0.5), !["General", "0"].includes(code)) };
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
const exact = (value: number) => Number(value.toPrecision(12));

/** What a number format shows. `stored` is what a cell holds for a figure of 1. */
function cellFormat(code: string) {
  const unit = UNITS.find(({ text }) => code.includes(text.trim())) ?? { sign: "", factor: 1, text: "" };
  const decimals = code === "General" ? undefined : (code.match(/\.(0+)/)?.[1].length ?? 0);
  return { code, unit, decimals, stored: code.includes(",,") ? 1e6 : unit === PERCENT ? 0.01 : 1 };
}

type CellFormat = ReturnType<typeof cellFormat>;

interface Look extends Pick<Row, "unit" | "decimals"> {
  size: number;
  isNegative?: boolean;
}

function inventedRow(random: Random, name: string, count: number, { size, isNegative, ...look }: Look): Row {
  const figures = Array.from({ length: count }, () => size * random.between(0.35, 1));
  // Otherwise the figures say nothing about their size.
  figures[random.whole(0, count - 1)] = size * random.between(0.9, 1);
  if (isNegative) figures[random.whole(0, count - 1)] *= -0.5;
  return { name, ...look, figures: figures.map((value) => Number(value.toFixed(look.decimals))) };
}

const marginRow = (random: Random, count: number): Row => ({
  ...inventedRow(random, "Margin", count, { unit: PERCENT, decimals: 1, size: 20 }),
  isLine: true,
});

const usualDecimals = (random: Random, size: number) =>
  size < 1 ? 2 : size < 10 ? 1 : size < 1000 ? random.pick([0, 1]) : 0;

function niceOver(value: number): number {
  const power = 10 ** Math.floor(Math.log10(value));
  const ends = [1, 1.2, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10].map((factor) => exact(factor * power));
  return ends.find((end) => end >= value) ?? value;
}

const isRound = (step: number) => /^(1|2|5|2\.5)e/.test(Number(step.toPrecision(6)).toExponential());

/** The table as a spreadsheet shows it. */
export function writtenTable({ categories, rows }: Figures, isGerman = false, isGrouped = true): string[][] {
  const [separator, decimalSign, percent] = isGerman ? [".", ",", " %"] : [",", ".", "%"];
  const cell = (value: number, { decimals, unit }: Row) => {
    const digits = digitsOf(value, decimals, isGrouped ? separator : "", decimalSign);
    return `${value < 0 ? "-" : ""}${digits}${unit === PERCENT ? percent : unit.text}`;
  };
  const cells = rows.map((row) => [row.name, ...row.figures.map((value) => cell(value, row))]);
  return [["", ...categories], ...cells];
}
