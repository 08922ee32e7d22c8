// Single figures, typed into a table that is there.
import type { Random } from "../../gallery/sweep/random";
import { figureLine, figureLines } from "./figureLines";
import { copied, type InventedTable, isAmbiguous, linesOf, measureTable, someRows } from "./inventedTable";
import { anyLanguage, periodNames } from "./languages";
import type { Invent } from "./tableCase";

export const TYPED_FIGURES: Record<string, Invent> = {
  "figures typed over others": (random) => {
    const table = tableWithUnits(random);
    if (isAmbiguous(table)) return undefined;
    const [r, c] = [table.rows, table.columns].map((names) => random.whole(0, names.length - 1));
    const old = table.cells[r][c];
    const figure = Number((old.figure * random.between(0.9, 1.1)).toFixed(old.decimals));
    const at = [`${table.rows[r]}`, table.columns[c]];
    const means = linesOf(table).map((line) => (line === old.line ? figureLine(at, figure, old.unit) : line));
    const typed = { type: typedText(random, table, { ...old, figure }), at };
    return { chart: "clusteredBar", acts: [pasted(random, table), typed], means, read: figureLines };
  },
  /** The next period with its figures. */
  "figures typed beside others": (random) => {
    const whole = tableWithUnits(random);
    const { rows, columns, cells } = whole;
    const table = { ...whole, columns: columns.slice(0, -1), cells: cells.map((row) => row.slice(0, -1)) };
    if (isAmbiguous(table)) return undefined;
    const [last, added] = columns.slice(-2);
    const figures = cells.map((row, r) => ({
      type: typedText(random, whole, row.at(-1)!),
      at: [`${rows[r]}`, added],
    }));
    const acts = [pasted(random, table), { type: added, behind: last }, ...figures];
    return { chart: "clusteredBar", acts, means: linesOf(whole), read: figureLines };
  },
};

const pasted = (random: Random, table: InventedTable) => ({ paste: copied(table, random.chance(0.4)) });

/** Parts in one unit, or measures with a unit each. */
function tableWithUnits(random: Random): InventedTable {
  const language = anyLanguage(random);
  const [revenue, , , staff, margin] = language.measures;
  const measures = [
    { name: revenue, size: random.size(20, 90_000), unit: random.pick(language.units.slice(0, 3)) },
    { name: staff, size: random.size(300, 900_000) },
    {
      name: margin,
      size: random.between(5, 60),
      unit: random.pick(language.percent),
      decimals: random.pick([0, 1]),
    },
  ];
  const measure = random.pick(measures);
  const parts = someRows(random, language.parts).map((name) => ({ ...measure, name }));
  const columns = periodNames(random, random.whole(2, 6), language.months);
  return measureTable(random, language, random.chance(0.3) ? random.some(measures, 2, 3) : parts, columns);
}

/** People type as little as the sheet lets them: "14" among percentages, "1250" among thousands. */
function typedText(
  random: Random,
  { write, language }: InventedTable,
  cell: InventedTable["cells"][0][0],
): string {
  return random.chance(0.6) ? cell.figure.toFixed(cell.decimals).replace(".", language.decimal) : write(cell);
}
