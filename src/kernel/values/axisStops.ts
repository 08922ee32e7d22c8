import { type ChartSpec, cellNumber, isNumericCell, type Table } from "../model/chartModel";
import { numericCategories } from "./categories";
import { stackOrderIndexes, stackSegments } from "./stacks";
import { computeWaterfall } from "./waterfall";

/** The values at which something begins or ends on the value axis, in ascending order; always with 0. */
export function axisValueStops(spec: ChartSpec, table: Table): number[] {
  return sortedDistinct([0, ...stopsOf(spec, table)]);
}

function stopsOf(spec: ChartSpec, table: Table): number[] {
  const cells = table.values.flat();
  switch (spec.type) {
    case "waterfall": {
      const { start, end, top, bottom, assistBySeries, mainBySeries } = computeWaterfall(table, spec);
      const edges = assistBySeries.flatMap((lows, row) =>
        lows.flatMap((low, i) => [low, low + mainBySeries[row][i]]),
      );
      return [...start, ...end, ...top, ...bottom, ...edges];
    }
    case "scatter":
    case "bubble":
    case "clusteredBar":
    case "line":
      return cells.filter(isNumericCell).map(Number);
    case "stackedBar100":
      return table.categories.flatMap((_, i) => stackSegments(table, spec, i).map(({ top }) => top));
    default: {
      const upward = stackOrderIndexes(spec, table.series.length);
      return table.categories.flatMap((_, i) => {
        let sum = 0;
        return upward.map((row) => {
          sum += cellNumber(table.values[row]?.[i]);
          return sum;
        });
      });
    }
  }
}

/** The x values of the points or, in a category table, the categories where all are numbers. */
export function numericXStops(table: Table): number[] | undefined {
  if (!table.series.some((series) => series.x)) return numericCategories(table.categories);
  return sortedDistinct(
    table.series
      .flatMap((series) => series.x ?? [])
      .filter(isNumericCell)
      .map(Number),
  );
}

export function sortedDistinct(values: readonly number[]): number[] {
  return [...new Set(values)].sort((a, b) => a - b);
}
