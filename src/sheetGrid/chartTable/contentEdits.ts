import type { Table } from "../../kernel/model/chartModel";
import type { TableMoves } from "../../kernel/values/tableMoves";

export const contentOf = ({ categories, series, values }: Table) => [
  categories,
  series.map(({ name }) => name),
  values,
];

/** Rows and columns that were inserted or deleted don't count, unless no row is left; content written into the others does. */
export function editedBeyondOneCell(previous: Table, table: Table, moves: TableMoves): boolean {
  const columns = previous.categories.map((_, old) => moves.category(old) ?? -1);
  const rows = previous.series.map((_, old) => moves.row(old) ?? -1);
  if (rows.length > 0 && rows.every((row) => row < 0)) return true;
  const texts = [
    ...columns.map((now, old) => [previous.categories[old], table.categories[now]]),
    ...rows.flatMap((row, oldRow) => [
      [previous.series[oldRow].name, table.series[row]?.name],
      ...columns.map((now, old) => [previous.values[oldRow][old], table.values[row]?.[now]]),
    ]),
  ];
  return texts.filter(([before, now]) => now !== undefined && String(before) !== String(now)).length > 1;
}
