import { samePlain } from "../../base/plainCopy";
import type { Table } from "../../kernel/model/chartModel";
import type { TableMoves } from "../../kernel/values/tableMoves";

/** Tells whether one edit of a sheet has replaced its content, which single cells never do, however many follow. */
export class ContentEdits {
  #before: unknown;

  copy(): ContentEdits {
    const copy = new ContentEdits();
    copy.#before = this.#before;
    return copy;
  }

  /** Call it for each new reading, once. True until that edit is undone. */
  isReplaced(previous: Table, table: Table, moves: TableMoves): boolean {
    if (this.#before && samePlain(this.#before, contentOf(table))) this.#before = undefined;
    else if (!this.#before && editedBeyondOneCell(previous, table, moves)) this.#before = contentOf(previous);
    return this.#before !== undefined;
  }
}

const contentOf = ({ categories, series, values }: Table) => [
  categories,
  series.map(({ name }) => name),
  values,
];

/** Rows and columns that were inserted or deleted don't count, unless no row is left; content written into the others does. */
export function editedBeyondOneCell(previous: Table, table: Table, moves: TableMoves): boolean {
  const kept = (items: readonly unknown[], move: (index: number) => number | undefined) =>
    items.flatMap((_, old) => {
      const now = move(old);
      return now === undefined ? [] : [{ old, now }];
    });
  const columns = kept(previous.categories, moves.category);
  const rows = kept(previous.series, moves.row);
  if (rows.length === 0 && previous.series.length > 0) return true;
  const texts = [
    ...columns.map(({ old, now }) => [previous.categories[old], table.categories[now]]),
    ...rows.flatMap(({ old: oldRow, now: row }) => [
      [previous.series[oldRow].name, table.series[row].name],
      ...columns.map(({ old, now }) => [previous.values[oldRow][old], table.values[row][now]]),
    ]),
  ];
  return texts.filter(([before, after]) => String(before) !== String(after)).length > 1;
}
