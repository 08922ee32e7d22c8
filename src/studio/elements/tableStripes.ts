// The rows of many imported tables take turns between two looks. Rows that have moved by one place change theirs. Fills
// in tables made here are the user's, like traffic lights, and belong to their rows.

import { groupBy, maxBy } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import type { TableCell, TableElement } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { isEmptyRecord, setOrRemove } from "../../kernel/model/specOverrides";

type Cells = Record<string, TableCell>;

interface Stripes {
  first: number;
  last: number;
  /** Of the first row and those that look like it, and of the others: a cell for each column. */
  looks: [TableCell[], TableCell[]];
}

/**
 * The cells after an edit, in which the striped rows from `from` on have moved by `moved` places. `row` is one of them
 * in the table before. Cells with a look of their own keep it.
 */
export function restriped(
  table: TableElement,
  row: number,
  cells: Cells,
  from: number,
  moved: number,
): Cells {
  const stripes = findStripes(table, row);
  if (!stripes) return cells;
  const { first, last, looks } = stripes;
  const result = { ...cells };
  for (let r = Math.max(from, first); r <= last + moved; r++) {
    const now = (r - first) % 2;
    const isLastRow = r === table.rows.length + moved - 1;
    for (const [column, look] of looks[now].entries()) {
      const key = `${r},${column}`;
      const cell = withLook(result[key] ?? {}, looks[1 - now][column], look, isLastRow);
      setOrRemove(result, key, isEmptyRecord(cell) ? undefined : cell);
    }
  }
  return result;
}

/** The line below the last row is that of the whole table. */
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
 * The stripes that a row belongs to: at least four rows, of which each has the ground of the next but one alone.
 * Of three, the middle one may be highlighted. Rows whose words look different as well are headings and totals. Only
 * there do stripes end, or at a single highlighted row: several take turns for a while at most.
 */
function findStripes(table: TableElement, row: number): Stripes | undefined {
  if (!table.style.raw) return undefined;
  const columns = Array.from({ length: tableColumnCount(table) }, (_, column) => column);
  const cellAt = (r: number, column: number) => table.cells?.[`${r},${column}`] ?? {};
  const shareOf = (alike: (a: TableCell, b: TableCell) => boolean, a: number, b: number) =>
    columns.filter((column) => alike(cellAt(a, column), cellAt(b, column))).length / columns.length;
  const wordsContinue = (a: number, b: number) => shareOf(haveSameWords, a, b) >= 0.5;
  const takesTurns = (r: number) =>
    r >= 0 &&
    r + 2 < table.rows.length &&
    [r + 1, r + 2].every((other) => wordsContinue(r, other)) &&
    shareOf(haveSameGround, r, r + 2) > 0.5 &&
    shareOf(haveSameGround, r, r + 1) < 0.5;
  const start = [row - 2, row - 1, row].find(takesTurns);
  if (start === undefined) return undefined;
  let [first, last] = [start, start + 2];
  while (takesTurns(first - 1)) first--;
  while (takesTurns(last - 1)) last++;
  const isStripe = (r: number) => [first, first + 1].some((look) => shareOf(haveSameGround, r, look) >= 0.5);
  const highlighted = [...table.rows.keys()].filter((r) => wordsContinue(r, first) && !isStripe(r));
  const isEnd = (r: number, stripe: number) =>
    !wordsContinue(r, stripe) || (highlighted.length === 1 && highlighted[0] === r);
  const beginsBody = first <= 1 || isEnd(first - 1, first);
  const endsBody = last === table.rows.length - 1 || isEnd(last + 1, last);
  if (last - first < 3 || !beginsBody || !endsBody) return undefined;

  const lookOf = (offset: number) =>
    columns.map((column): TableCell => {
      const cells = [];
      for (let r = first + offset; r <= last; r += 2) cells.push(cellAt(r, column));
      const [, usual] =
        maxBy(
          groupBy(cells, ({ fill }) => fill),
          ([, each]) => each.length,
        ) ?? [];
      // The line above the first row and the one below the last may be those of the whole table.
      return { fill: usual?.[0].fill, borders: { t: cells.at(-1)?.borders?.t, b: cells[0].borders?.b } };
    });
  return { first, last, looks: [lookOf(0), lookOf(1)] };
}

function haveSameWords(a: TableCell, b: TableCell): boolean {
  return a.bold === b.bold && a.color === b.color;
}

function haveSameGround(a: TableCell, b: TableCell): boolean {
  const haveSameLine = (side: "t" | "b") => samePlain(a.borders?.[side], b.borders?.[side]);
  return a.fill === b.fill && (haveSameLine("t") || haveSameLine("b"));
}
