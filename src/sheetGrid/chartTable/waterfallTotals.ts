import { sumOf } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import {
  type ChartModel,
  type ChartSpec,
  cellNumber,
  isTotalMarker,
  type PointSpec,
  pointKey,
  type Table,
} from "../../kernel/model/chartModel";
import { typedDecimals } from "../../kernel/model/numberFormat";
import { patchPointSpec, patchPointSpecs } from "../../kernel/model/specOverrides";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { computeWaterfall, isSameFigure } from "../../kernel/values/waterfall";
import { SUM_NAME } from "../figureText";

/** What the chart has stored of its totals. */
export type ReportedTotals = readonly (readonly [key: string, Pick<PointSpec, "reported">])[];

type Figures = Pick<Table, "categories" | "values">;

/**
 * Spreadsheets write a total as a number. Where the chart had one, at the end of a bridge that ended in one, or under a
 * name that says so, and if the number is what the bridge has come to, it stays a total and doesn't become a step of
 * that size. So do those without which the bridge wouldn't come to its last figure, such as the gross profit.
 */
export function keepTotals<T extends Figures>(
  previous: Figures,
  table: T,
  moves: Pick<TableMoves, "category">,
): T {
  const totals = totalCells(previous);
  const wasTotal = new Set(totals.map(({ column }) => moves.category(column)));
  const end = table.categories.length - 1;
  const endedInTotal = end > 1 && totals.some(({ column }) => column === previous.categories.length - 1);
  if (endedInTotal) wasTotal.add(end);
  const isSum = (column: number) => column > 1 && SUM_NAME.test(table.categories[column]);
  const kept = withTotals(table, (column) => wasTotal.has(column) || isSum(column));
  const isClosed = ({ values }: Figures) => values.some((cells) => isTotalMarker(cells[end]));
  if (!endedInTotal || isClosed(kept)) return kept;
  const closed = withTotals(table, (column) => column > 1);
  return isClosed(closed) ? closed : kept;
}

/** Marks the totals among the columns that may be some. */
function withTotals<T extends Figures>(table: T, mayBeTotal: (column: number) => boolean): T {
  const values = table.values.map((cells) => [...cells]);
  // Spreadsheets round the figures and their total apart from each other, each by half of the last digit.
  const figures = values.flat().filter((cell) => typeof cell === "number");
  const halfDigit = 0.5 / 10 ** Math.max(0, ...figures.map(typedDecimals));
  let running = 0;
  let count = 0;
  for (const column of table.categories.keys()) {
    const sum = values.reduce((total, cells) => total + cellNumber(cells[column]), 0);
    count += values.filter((cells) => typeof cells[column] === "number").length;
    const isSameTotal = sum !== 0 && Math.abs(sum - running) < halfDigit * count;
    if (isSameTotal && mayBeTotal(column)) {
      // Each series has the mark, so that the total outlives any of them.
      for (const cells of values) if (typeof cells[column] === "number") cells[column] = "e";
    } else if (!values.some((cells) => isTotalMarker(cells[column]))) running += sum;
  }
  return { ...table, values };
}

/** Changes the spec in place: totals that were written as figures go on showing them. `known` are those of earlier edits. */
export function keepReported(spec: ChartSpec, written: Table, table: Table, known: ReportedTotals): void {
  const { start } = computeWaterfall(table, spec);
  const found = totalCells(table).flatMap(({ row, column }): ReportedTotals => {
    const cells = written.values.map((each) => each[column]);
    if (cells.some(isTotalMarker)) return [];
    const [total, sum] = [sumOf(cells.map(cellNumber)), start[column]];
    const reported = isSameFigure(total, sum) ? undefined : { total, sum };
    return [[pointKey(table.series[row].id, column), { reported }]];
  });
  patchPointSpecs(spec, [...known, ...found]);
}

/**
 * A fill that all bars on the axis share, the first one and the totals, follows them to their new places. In a bridge of
 * several series, the first bar has the colours of these.
 */
export function carryTotalFill(
  spec: ChartSpec,
  { table: previous, spec: oldSpec }: ChartModel,
  table: Table,
  moves: TableMoves,
): void {
  const keysOnAxis = (holder: Table) => {
    const totals = totalCells(holder).filter(({ column }) => column > 0);
    const first = holder.series.length === 1 ? [{ row: 0, column: 0 }] : [];
    return [...first, ...totals].map(({ row, column }) => pointKey(holder.series[row].id, column));
  };
  const before = keysOnAxis(previous);
  const fill = oldSpec.points?.[before[0]]?.fill;
  if (!fill || !before.every((key) => samePlain(oldSpec.points?.[key]?.fill, fill))) return;
  for (const key of before.flatMap((old) => moves.point(old) ?? []))
    patchPointSpec(spec, key, { fill: undefined });
  for (const key of keysOnAxis(table)) patchPointSpec(spec, key, { fill: spec.points?.[key]?.fill ?? fill });
}

/** Changes the spec in place: where the sums of all steps are hidden, so are those of the new ones. */
export function hideStepSums(spec: ChartSpec, before: ChartModel, table: Table): void {
  const stepsOf = ({ categories, values }: Figures) =>
    [...categories.keys()].filter((c) => c > 0 && !values.some((cells) => isTotalMarker(cells[c])));
  const hidden = before.spec.labels?.totals?.exclude?.categories;
  if (hidden && spec.labels?.totals && stepsOf(before.table).every((column) => hidden.includes(column)))
    spec.labels.totals.exclude = { categories: stepsOf(table) };
}

/** The mark of each total that the chart shows: of several in a column, the first. */
function totalCells({ categories, values }: Figures) {
  return categories.flatMap((_, column) => {
    const row = values.findIndex((cells) => isTotalMarker(cells[column]));
    return row < 0 ? [] : [{ row, column }];
  });
}
