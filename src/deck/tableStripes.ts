// The rows of many imported tables take turns between two looks. Rows that have moved by one place change theirs. Fills
// in tables made here are the user's, like traffic lights, and belong to their rows.

import { groupBy, maxBy } from "../base/lists";
import { samePlain } from "../base/plainCopy";
import { isEmptyRecord, setOrRemove } from "../kernel/model/specOverrides";
import type { TableCell, TableElement } from "./model/schemas";
import { tableColumnCount } from "./model/tableColumnCount";

type Cells = Record<string, TableCell>;

interface Stripes {
  first: number;
  last: number;
  /** Of the first row and those that look like it, and of the others: a cell for each column. */
  looks: [TableCell[], TableCell[]];
}

/**
 * The cells after an edit, in which the striped rows take turns again. Rows and columns have the index of the former one
 * whose look they have. Cells with a look of their own keep it.
 */
export function restriped(
  table: TableElement,
  cells: Cells,
  rows: readonly { from: number }[],
  columns: readonly { from: number }[],
): Cells {
  const result = { ...cells };
  for (let row = 0; row < table.rows.length; row++) {
    const stripes = findStripes(table, row);
    if (!stripes) continue;
    const { first, last, looks } = stripes;
    const striped = [...rows.entries()].filter(([, { from }]) => from >= first && from <= last);
    for (const [turn, [r, { from }]] of striped.entries()) {
      const [before, now] = [looks[(from - first) % 2], looks[turn % 2]];
      for (const [c, column] of columns.entries()) {
        const key = `${r},${c}`;
        result[key] = withLook(result[key], before[column.from], now[column.from], r === rows.length - 1);
      }
    }
    row = last;
  }
  return result;
}

/** The border below the last row is that of the whole table. */
function withLook(cell: TableCell, before: TableCell, now: TableCell, isLastRow: boolean): TableCell {
  const changed = { ...cell };
  if (cell.fill === before.fill) setOrRemove(changed, "fill", now.fill);
  const borders = { ...cell.borders };
  for (const side of isLastRow ? (["t"] as const) : (["t", "b"] as const)) {
    if (samePlain(borders[side], before.borders?.[side])) setOrRemove(borders, side, now.borders?.[side]);
  }
  setOrRemove(changed, "borders", isEmptyRecord(borders) ? undefined : borders);
  return changed;
}

/**
 * The stripes that a row belongs to: at least four rows between headings and totals, whose words look different. Up to one
 * row in seven may be highlighted: of more, nobody knows whether they take turns by chance.
 */
function findStripes(table: TableElement, row: number): Stripes | undefined {
  if (!table.style.raw) return undefined;
  const columns = Array.from({ length: tableColumnCount(table) }, (_, column) => column);
  const rowAt = (r: number) => columns.map((column) => table.cells?.[`${r},${column}`] ?? {});
  const isLike = (same: (a: TableCell, b: TableCell) => boolean, a: TableCell[], b: TableCell[]) =>
    columns.filter((column) => same(a[column], b[column])).length >= columns.length / 2;
  const wordsContinue = (r: number) => isLike(haveSameWords, rowAt(r), rowAt(r + 1));
  let [first, last] = [row, row];
  while (first > 0 && wordsContinue(first - 1)) first--;
  while (last < table.rows.length - 1 && wordsContinue(last)) last++;
  // The header's words may look like the others.
  if (first === 0 && !isLike(haveSameGround, rowAt(0), rowAt(2))) first = 1;
  if (last - first < 3 || row < first) return undefined;

  const lookOf = (offset: number) =>
    columns.map((column): TableCell => {
      const cells = [];
      for (let r = first + offset; r <= last; r += 2) cells.push(rowAt(r)[column]);
      const [, usual] =
        maxBy(
          groupBy(cells, ({ fill }) => fill),
          ([, each]) => each.length,
        ) ?? [];
      // The border above the first row and the one below the last may be those of the whole table.
      return { fill: usual?.[0].fill, borders: { t: cells.at(-1)?.borders?.t, b: cells[0].borders?.b } };
    });
  const looks: Stripes["looks"] = [lookOf(0), lookOf(1)];
  const alike = groupBy(columns, (column) => `${looks[0][column].fill} ${looks[1][column].fill}`);
  // Fills that a single column has belong to their cells, like traffic lights.
  for (const [column, ...others] of columns.length > 1 ? alike.values() : [])
    if (others.length === 0) for (const look of looks) delete look[column].fill;
  const exceptions = [...table.rows.keys()]
    .slice(first, last + 1)
    .filter((r) => !isLike(haveSameGround, rowAt(r), looks[(r - first) % 2]));
  const isHighlighted = (r: number) => looks.every((look) => !isLike(haveSameGround, rowAt(r), look));
  const takeTurns =
    !isLike(haveSameGround, ...looks) &&
    exceptions.length <= (last - first) / 6 &&
    exceptions.every(isHighlighted);
  return takeTurns ? { first, last, looks } : undefined;
}

function haveSameWords(a: TableCell, b: TableCell): boolean {
  return a.bold === b.bold && a.italic === b.italic && a.color === b.color;
}

function haveSameGround(a: TableCell, b: TableCell): boolean {
  const haveSameBorder = (side: "t" | "b") => samePlain(a.borders?.[side], b.borders?.[side]);
  return a.fill === b.fill && (haveSameBorder("t") || haveSameBorder("b"));
}
