// Single figures, typed into a table that is there.
import type { Random } from "../../gallery/sweep/random";
import { figureLines } from "./figureLines";
import {
  between,
  companyMeasures,
  copied,
  type InventedTable,
  inventTable,
  isAmbiguous,
  linesOf,
  type TableCell,
  withCells,
} from "./inventedTable";
import type { Language } from "./languages";
import { type Act, type Invent, paste, type TableCase } from "./tableCase";

export const TYPED_FIGURES: Record<string, Invent> = {
  "figures typed over others"(random, language) {
    const table = tableWithUnits(random, language);
    const changed = random.pick(table.cells.flat());
    const figure = changed.figure * random.between(0.9, 1.1);
    const next = withCells(table, (cell) => (cell === changed ? { figure } : {}));
    return typedOver(random, language, table, next);
  },

  /** The next period with its figures. */
  "figures typed beside others"(random, language) {
    const next = tableWithUnits(random, language);
    return typedOver(random, language, between(next, 0, -1), next);
  },
};

/** Parts in one unit, or measures with a unit each. */
function tableWithUnits(random: Random, language: Language): InventedTable {
  const unit = random.pick(["#", ...language.units, ...language.percent]);
  return random.chance(0.3)
    ? companyMeasures(random, language)
    : withCells(inventTable(random, language), () => ({ unit }));
}

/** Pastes a table, and types what is different in the next one. */
function typedOver(
  random: Random,
  { decimal }: Language,
  table: InventedTable,
  next: InventedTable,
): TableCase | undefined {
  // The sheet itself turns a lone row or column.
  if (isAmbiguous(table) || table.rows.length < 2 || table.columns.length < 2) return undefined;
  // People type as little as the sheet lets them: "14" among percentages, "1250" among thousands.
  const write = (cell: TableCell) =>
    random.chance(0.6) ? cell.figure.toFixed(cell.decimals).replace(".", decimal) : next.write(cell);
  const isTurned = random.chance(0.4);
  const [present, wanted, typed] = [table, next, { ...next, write }].map((each) => copied(each, isTurned));
  const acts = wanted.flatMap((line, r) =>
    line.flatMap((text, c) => (text === present[r]?.[c] ? [] : [type(r, c, typed[r][c])])),
  );
  return { chart: "clusteredBar", acts: [paste(present), ...acts], means: linesOf(next), read: figureLines };
}

const type = (r: number, c: number, text: string): Act => ({
  about: `typed in line ${r + 1}, cell ${c + 1}: ${text}`,
  perform: (sheet) => sheet.type(r, c, text),
});
