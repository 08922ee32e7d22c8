// Charts as presentation files hold them, and the next table that somebody pastes over them.
import { scaleLinear } from "d3-scale";
import type { Random } from "../../gallery/sweep/random";

/** Number formats of the workbook, and sizes of its figures. */
const KINDS = {
  numbers: {
    codes: ["General", "General", "#,##0", "#,##0.0", "0.0", "0"],
    sizes: [3, 12, 40, 90, 400, 1500, 5000, 60_000],
  },
  percentages: { codes: ["0%", "0.0%"], sizes: [6, 25, 60, 90] },
  "amounts with units": {
    codes: ['#,##0" T€"', '0.0" Mio. €"', '#,##0" €"', '#,##0.0,," Mio. €"'],
    sizes: [8, 60, 900, 4000],
  },
};
type Kind = keyof typeof KINDS;

interface Change {
  /** By what the figures grow. */
  times?: number;
  isNegative?: boolean;
  /** What they become. */
  to?: Kind;
  /** What they may have been. */
  from?: Kind[];
}

/** How the next table differs. */
const CHANGES: Record<string, Change> = {
  "the same kind": {},
  "ten times larger": { times: 10, from: ["numbers", "amounts with units"] },
  "ten times smaller": { times: 0.1 },
  "a thousand times larger": { times: 1000, from: ["numbers"] },
  "a thousand times smaller": { times: 0.001, from: ["numbers"] },
  "some negative": { isNegative: true },
  percentages: { to: "percentages", from: ["numbers", "amounts with units"] },
  "amounts with units": { to: "amounts with units" },
};

const TYPES = ["columns", "columns", "stacks", "lying bars", "line", "line over columns"];
/** Of the types that people start by hand. */
export const STARTERS: Record<string, string> = { columns: "column", stacks: "bar", line: "line" };

interface Look {
  name: string;
  /** The number format of the cells. */
  code: string;
  /** About the largest figure, as people read it: 12 for 12 % and for 12 million. */
  size: number;
  isNegative?: boolean;
  /** Over columns, on an axis of its own. */
  isLine?: boolean;
}

export interface Row extends Look {
  figures: number[];
  decimals: number;
}

/** Formats are absent where the file says nothing of them. */
export interface ChartFile {
  type: string;
  categories: string[];
  rows: Row[];
  labels: { isShown: boolean; format?: string };
  axis: { isShown: boolean; format?: string; max?: number; majorUnit?: number };
}

/** The format of labels and axes that takes that of the cells. */
export const LINKED = "linked";

const CATEGORIES = ["Q1 25", "Q2 25", "Q3 25", "Q4 25", "Q1 26", "Q2 26"];

export function inventedChart(random: Random, isByHand: boolean) {
  const kind = random.pick<Kind>(["numbers", "numbers", "numbers", "percentages", "amounts with units"]);
  const [code, size] = [random.pick(KINDS[kind].codes), random.pick(KINDS[kind].sizes)];
  const type = random.pick(TYPES.filter((name) => !isByHand || STARTERS[name]));
  const names = ["North", "Centre", "South"].slice(0, type === "stacks" ? 3 : random.whole(1, 2));
  const looks: Look[] = names.map((name) => ({ name, code, size }));
  if (type === "line over columns") looks.push({ name: "Margin", code: "0.0%", size: 20, isLine: true });
  const categories = CATEGORIES.slice(0, random.whole(3, 6));
  const rowOf = (look: Look) => inventedRow(random, categories.length, look);

  const highest = size * (type === "stacks" ? names.length : 1);
  const scale = scaleLinear([0, storedIn(code) * highest], []).nice(5);
  const [max, majorUnit] = [scale.domain()[1], scale.ticks(5)[1]];
  const hasLabels = random.chance(0.65);
  const ownFormat = kind === "numbers" ? "#,##0.0" : code;
  const file: ChartFile = {
    ...{ type, categories, rows: looks.map(rowOf) },
    labels: { isShown: hasLabels, format: random.pick([undefined, LINKED, ownFormat]) },
    axis: {
      isShown: !hasLabels || random.chance(0.6),
      format: random.pick([undefined, LINKED, code]),
      ...random.pick([{}, { max }, { max, majorUnit }, { majorUnit }]),
    },
  };

  const possible = Object.entries(CHANGES).filter(
    ([, { from, times = 1 }]) => (!from || from.includes(kind)) && size * times >= 0.3,
  );
  const [change, { to, times = 1, isNegative }] = random.pick(possible);
  const next = to
    ? { code: random.pick(KINDS[to].codes), size: random.pick(KINDS[to].sizes) }
    : { code, size: size * times * random.between(0.85, 1.15) };
  const rows = looks.map((look) => rowOf(look.isLine ? look : { ...look, ...next, isNegative }));
  return {
    kind: `${change} over ${kind}`,
    file,
    next: { ...file, rows },
    isSame: change === "the same kind",
  };
}

/** What a cell with this format shows behind the digits. */
export const unitIn = (code: string) => code.match(/"(.*)"/)?.[1] ?? (code.endsWith("%") ? "%" : "");

export const decimalsIn = (code: string) => code.match(/\.(0+)/)?.[1].length ?? 0;

/** What a cell with this format holds for a figure of 1. */
export const storedIn = (code: string) => (code.includes(",,") ? 1e6 : code.endsWith("%") ? 0.01 : 1);

function inventedRow(random: Random, count: number, look: Look): Row {
  const { code, size, isNegative } = look;
  const decimals = Math.max(decimalsIn(code), size < 1 ? 2 : size < 10 ? 1 : 0);
  const figures = Array.from({ length: count }, () => size * random.between(0.35, 1));
  // Otherwise the figures say nothing about their size.
  figures[random.whole(0, count - 1)] = size * random.between(0.9, 1);
  if (isNegative) figures[random.whole(0, count - 1)] *= -0.5;
  return { ...look, decimals, figures: figures.map((figure) => Number(figure.toFixed(decimals))) };
}

/** The table as a spreadsheet shows it. */
export function writtenTable({ categories, rows }: ChartFile): string[][] {
  const cells = rows.map(({ name, code, decimals, figures }) => {
    const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
    return [name, ...figures.map((figure) => figure.toLocaleString("en", digits) + unitIn(code))];
  });
  return [["", ...categories], ...cells];
}
