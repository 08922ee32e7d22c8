import {
  type ChartSpec,
  cellNumber,
  isTotalMarker,
  isZeroCell,
  pointKey,
  type Table,
} from "../model/chartModel";
import { stackOrderIndexes } from "./stacks";

/** The steps of a waterfall per category, and the block of every series in them. */
export interface WaterfallModel {
  /** The running total before and after each step. */
  start: number[];
  end: number[];
  top: number[];
  bottom: number[];
  isTotal: boolean[];
  /** Lower edge of each series' block, by series index and category. */
  assistBySeries: number[][];
  /** Height of each series' block, never negative. */
  mainBySeries: number[][];
}

export function computeWaterfall(table: Table, spec: ChartSpec): WaterfallModel {
  const count = table.categories.length;
  const zeros = () => new Array<number>(count).fill(0);
  const model: WaterfallModel = {
    start: zeros(),
    end: zeros(),
    top: zeros(),
    bottom: zeros(),
    isTotal: new Array<boolean>(count).fill(false),
    assistBySeries: table.series.map(zeros),
    mainBySeries: table.series.map(zeros),
  };
  const upward = stackOrderIndexes(spec, table.series.length);

  let running = 0;
  for (let i = 0; i < count; i++) {
    model.start[i] = running;
    const totalRow = table.series.findIndex((_, row) => isTotalMarker(table.values[row]?.[i]));
    if (totalRow >= 0) {
      const { reported } = spec.points?.[pointKey(table.series[totalRow].id, i)] ?? {};
      const total = reported && isSameFigure(reported.sum, running) ? reported.total : running;
      model.isTotal[i] = true;
      model.assistBySeries[totalRow][i] = Math.min(0, total);
      model.mainBySeries[totalRow][i] = Math.abs(total);
      model.bottom[i] = Math.min(0, total);
      model.top[i] = Math.max(0, total);
      model.end[i] = total;
    } else {
      let above = 0;
      let below = 0;
      for (const row of upward) {
        const value = cellNumber(table.values[row]?.[i]);
        if (value < 0) below += value;
        model.assistBySeries[row][i] = running + (value < 0 ? below : above);
        model.mainBySeries[row][i] = Math.abs(value);
        if (value > 0) above += value;
      }
      model.bottom[i] = running + below;
      model.top[i] = running + above;
      running += above + below;
      model.end[i] = running;
    }
  }
  return model;
}

/** Sums of decimals differ from them in their last binary digits. */
export const isSameFigure = (a: number, b: number) => a.toPrecision(12) === b.toPrecision(12);

/**
 * The value of a column's total label: its step, or where it ends. A floating step of one series has no total, as the
 * label of its only block shows the same number.
 */
export function waterfallTotal(
  steps: WaterfallModel,
  table: Table,
  { waterfallTotals }: ChartSpec,
  index: number,
): number | undefined {
  const { start, end, isTotal } = steps;
  if (isTotal[index] || waterfallTotals === "running") return end[index];
  if (start[index] !== 0 && waterfallBlocks(steps, table, index).length === 1) return undefined;
  return end[index] - start[index];
}

/** The rows of the series that have a block in the column, typed zeros included. */
export function waterfallBlocks(
  { mainBySeries }: WaterfallModel,
  { values }: Table,
  index: number,
): number[] {
  return [...mainBySeries.keys()].filter(
    (row) => mainBySeries[row][index] > 0 || isZeroCell(values[row]?.[index]),
  );
}
