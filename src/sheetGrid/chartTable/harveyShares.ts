import { fullBallValue } from "../../chart/marks/harveyBallGeometry";
import { type ChartSpec, cellNumber, type Table } from "../../kernel/model/chartModel";

/** A percentage fills that share of its ball, whatever the value of a full one. Changes the spec in place. */
export function withBallShares(spec: ChartSpec, table: Table): Table {
  const isShare = (row: number, column: number) => table.formats?.[row]?.[column]?.suffix === "%";
  const values = table.values.flatMap((cells, row) =>
    cells.flatMap((cell, column) => (isShare(row, column) ? [] : cellNumber(cell))),
  );
  if (values.length === table.values.flat().length) return table;
  const full = fullBallValue(spec.harveyBall, values);
  spec.harveyBall = { ...spec.harveyBall, maxOverride: full };
  return {
    ...table,
    values: table.values.map((cells, row) =>
      cells.map((cell, column) =>
        isShare(row, column) ? Number((cellNumber(cell) * full).toPrecision(12)) : cell,
      ),
    ),
    formats: table.formats?.map((row) => row.map((format) => (format?.suffix === "%" ? null : format))),
  };
}
