// Sums, shares and stacked segments of a table, in the units of its data. Like its neighbours in this folder, this file
// reads the document alone: axes, labels and anchors all take their figures from here, before anything is laid out.

import { sumOf } from "../../base/lists";
import { type ChartSpec, cellNumber, isNumericCell, type Table } from "../model/chartModel";
import { isZeroOfAnyUnit } from "../model/inheritedFormat";
import { isPercentFormat } from "../model/numberFormat";
import { seriesShape } from "../model/seriesSettings";
import { isScatterLike } from "./pointTable";

export interface StackSegment {
  seriesId: string;
  bottom: number;
  top: number;
}

/** Indexes of the series from the bottom of a stack upward. */
export function stackOrderIndexes(spec: ChartSpec, seriesCount: number): number[] {
  const indexes = [...Array(seriesCount).keys()];
  return spec.stackOrder === "firstAtBottom" ? indexes : indexes.reverse();
}

/** The sum of each category; with a spec, without the series that are drawn as lines. */
export function categoryTotals(table: Table, spec?: ChartSpec): number[] {
  return table.categories.map((_, i) => categoryTotal(table, spec, i));
}

/** Growth rates and margins aren't added to amounts: percentages count only where there are no amounts. */
export function categoryTotal(table: Table, spec: ChartSpec | undefined, categoryIndex: number): number {
  let amounts: number | undefined;
  let rates = 0;
  for (const [row, { id }] of table.series.entries()) {
    const cell = table.values[row]?.[categoryIndex];
    if (!isNumericCell(cell) || (spec && seriesShape(spec, id) === "line")) continue;
    if (isPercentFormat(table.formats?.[row]?.[categoryIndex])) rates += cellNumber(cell);
    else if (!isZeroOfAnyUnit(table, row, categoryIndex)) amounts = (amounts ?? 0) + cellNumber(cell);
  }
  return amounts ?? rates;
}

/** What counts as 100 % of each category. Lone bars are shares of all, as the slices of a pie are. */
export function hundredPercentBases(table: Table, spec: ChartSpec): number[] {
  const bases = table.categories.map((_, i) => hundredPercentBase(table, spec, i));
  const isLone = table.series.length === 1 && spec.type !== "stackedBar100" && !table.totals;
  return isLone ? bases.map(() => sumOf(bases.map(Math.abs))) : bases;
}

function hundredPercentBase(table: Table, spec: ChartSpec, categoryIndex: number): number {
  const base = table.totals?.[categoryIndex];
  if (typeof base === "number" && base > 0) return base;
  const total = categoryTotal(table, spec, categoryIndex);
  const size = columnSize(table, spec, categoryIndex);
  return isSameSum(Math.abs(total), size) ? total : size;
}

/** What the bars of a category add up to side by side: gains and losses both fill a column in percent. */
function columnSize(table: Table, spec: ChartSpec, categoryIndex: number): number {
  return table.series.reduce(
    (size, { id }, row) =>
      seriesShape(spec, id) === "line"
        ? size
        : size + Math.abs(cellNumber(table.values[row]?.[categoryIndex])),
    0,
  );
}

const isSameSum = (a: number, b: number) => Math.abs(a - b) <= 1e-9 * Math.max(a, b);

/** How much of its 100 % a category fills. */
export function categoryPercent(table: Table, spec: ChartSpec, categoryIndex: number): number {
  const base = hundredPercentBase(table, spec, categoryIndex);
  return base === 0 ? 100 : (columnSize(table, spec, categoryIndex) / Math.abs(base)) * 100;
}

export function maxCategoryPercent(table: Table, spec: ChartSpec): number {
  return Math.max(100, ...table.categories.map((_, i) => categoryPercent(table, spec, i)));
}

export function shareOf(value: number, total: number): number {
  return total === 0 ? 0 : value / total;
}

/** Some series has a number at the category; with a spec, series that are drawn as lines don't count. */
export function categoryHasBarValue(
  table: Table,
  spec: ChartSpec | undefined,
  categoryIndex: number,
): boolean {
  return table.series.some(
    (series, row) =>
      !(spec && seriesShape(spec, series.id) === "line") && isNumericCell(table.values[row]?.[categoryIndex]),
  );
}

/**
 * The segments of one category from the bottom of the stack upward, in data values or, for charts in
 * percent, in percent. A line gets a flat segment where it would stand in the stack.
 */
export function stackSegments(table: Table, spec: ChartSpec, categoryIndex: number): StackSegment[] {
  const base = spec.type === "stackedBar100" ? hundredPercentBase(table, spec, categoryIndex) : undefined;
  let positive = 0;
  let negative = 0;
  return stackOrderIndexes(spec, table.series.length).map((row) => {
    const seriesId = table.series[row].id;
    const value = cellNumber(table.values[row]?.[categoryIndex]);
    if (seriesShape(spec, seriesId) === "line") {
      const level = positive + negative;
      return { seriesId, bottom: level, top: level };
    }
    if (base !== undefined) {
      const bottom = positive;
      positive += Math.abs(shareOf(value, base)) * 100;
      return { seriesId, bottom, top: positive };
    }
    if (value < 0) {
      const top = negative;
      negative += value;
      return { seriesId, bottom: negative, top };
    }
    const bottom = positive;
    positive += value;
    return { seriesId, bottom, top: positive };
  });
}

/** The lowest and highest end of a category's segments, 0 included. */
export function stackExtent(table: Table, spec: ChartSpec, categoryIndex: number): [number, number] {
  let lowest = 0;
  let highest = 0;
  for (const { bottom, top } of stackSegments(table, spec, categoryIndex)) {
    lowest = Math.min(lowest, bottom, top);
    highest = Math.max(highest, bottom, top);
  }
  return [lowest, highest];
}

/** The largest or smallest value of the series that pass, 0 included. */
export function seriesValueExtreme(
  table: Table,
  spec: ChartSpec,
  kind: "max" | "min",
  passes: (seriesId: string) => boolean,
): number {
  let extreme = 0;
  table.series.forEach((series, row) => {
    if (!passes(series.id)) return;
    const cells = table.values[row] ?? [];
    const count = isScatterLike(spec.type) ? cells.length : Math.min(cells.length, table.categories.length);
    for (let i = 0; i < count; i++) extreme = Math[kind](extreme, cellNumber(cells[i]));
  });
  return extreme;
}
