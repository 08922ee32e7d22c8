// The order of the series. Their settings are kept by id, and follow by themselves.

import type { Cell, ChartModel } from "../../kernel/model/chartModel";

export type SortDirection = "asc" | "desc";

/** Nothing when there is no such place. */
export function swapSeries(model: ChartModel, index: number, delta: number): ChartModel | undefined {
  const { series } = model.table;
  const target = index + delta;
  if (!(index in series) || !(target in series)) return undefined;
  const order = [...series.keys()];
  [order[index], order[target]] = [target, index];
  return withSeriesOrder(model, order);
}

/** "desc" puts the largest segment of this category at the bottom. Returns the same model when nothing moves. */
export function sortSeriesAtCategory(
  model: ChartModel,
  category: number,
  direction: SortDirection = "desc",
): ChartModel {
  const { table, spec } = model;
  const sign = spec.stackOrder === "firstAtBottom" ? 1 : -1;
  const valueIn = (row: number) => toFiniteNumber(table.values[row]?.[category]);
  const order = [...table.series.keys()].sort(
    (a, b) => sign * compareByDirection(valueIn(a), valueIn(b), direction),
  );
  return order.every((row, place) => row === place) ? model : withSeriesOrder(model, order);
}

function toFiniteNumber(cell: Cell | undefined): number {
  const value = Number(cell);
  return Number.isFinite(value) ? value : 0;
}

const compareByDirection = (a: number, b: number, direction: SortDirection) =>
  direction === "desc" ? b - a : a - b;

function withSeriesOrder({ table, spec }: ChartModel, order: readonly number[]): ChartModel {
  const { series, values, formats } = table;
  return {
    spec,
    table: {
      ...table,
      series: order.map((row) => series[row]),
      values: order.map((row) => values[row] ?? []),
      ...(formats && { formats: order.map((row) => formats[row] ?? []) }),
    },
  };
}
