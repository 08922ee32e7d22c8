import { samePlain } from "../../base/plainCopy";
import { tableOnAxis } from "../../chart/layout/axisParts";
import { chartStarters } from "../../kernel/factory/chartStarters";
import {
  type AxisName,
  type ChartSpec,
  cellNumber,
  type Figures,
  isNumericCell,
  pointKey,
  type Table,
} from "../../kernel/model/chartModel";
import { inferColumnFormat } from "../../kernel/model/inheritedFormat";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { hasSecondaryAxis, isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { namesPeriod } from "../../kernel/values/categories";
import { type TableMoves, withNames } from "../../kernel/values/tableMoves";
import { valueAxisMax, valueAxisMin } from "../../kernel/values/valueExtent";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { measureOf } from "../units";

/** Percents, thousands, millions and billions as powers of ten. */
const NOTATIONS = [2, 3, 6, 9, -2, -3, -6, -9];

/**
 * How far a change may be from such a power, as a decimal logarithm: from one table to the next, a figure may grow by
 * three quarters, or fall as far.
 */
const MAY_GROW = 0.25;
/** The same under wholly new names: only the very same figures, rounded at most, are in another notation there. */
const MAY_BE_ROUNDED = 0.01;

/** What new charts show. The user's own figures are in no other notation than these, whatever names were typed before. */
const SAMPLES = chartStarters.map(({ build }) => build().table.values);

export function figuresOf(spec: ChartSpec, table: Table): Record<AxisName, Figures> {
  const hasBars = !["line", "scatter", "bubble"].includes(spec.type);
  const onSecond = hasSecondaryAxis(table, spec) ? tableOnAxis(table, spec, "y2") : { ...table, values: [] };
  return {
    x: summary({ ...table, values: table.series.map(({ x = [] }) => x), formats: undefined }),
    y: summary(tableOnAxis(table, spec, "y"), hasBars ? spec : undefined),
    y2: summary(onSecond),
  };
}

/** `barsIn` is the spec if the figures are drawn as bars, which begin at 0 and may be stacked. */
function summary(part: Table, barsIn?: ChartSpec): Figures {
  const figures = part.values.flat().filter(isNumericCell).map(Number);
  const sizes = figures.flatMap((figure) => Math.abs(figure) || []).sort((a, b) => a - b);
  figures.sort((a, b) => a - b);
  return {
    largest: sizes.at(-1) ?? 0,
    typical: sizes[(sizes.length - 1) >> 1] ?? 0,
    hasFractions: sizes.some((size) => !Number.isInteger(size)),
    unit: inferColumnFormat(part) ?? {},
    range: barsIn
      ? [valueAxisMin(part, barsIn), valueAxisMax(part, barsIn)]
      : [figures[0] ?? 0, figures.at(-1) ?? 0],
  };
}

/** The powers of ten by which most figures of an axis are multiplied when they come in another notation; else 0. */
export function notationPowers(
  spec: ChartSpec,
  previous: Table,
  table: Table,
  moves: TableMoves,
): Record<AxisName, number> {
  if (SAMPLES.some((values) => samePlain(values, previous.values))) return { x: 0, y: 0, y2: 0 };
  const isBridge = spec.type === "waterfall";
  const oldNames = isBridge ? previous.categories : previous.series.map(({ name }) => name);
  // In a transposed sheet, the former series are the categories.
  const newNames = [...table.series.map(({ name }) => name), ...table.categories];
  // Figures of other things may happen to be a thousand times as large.
  const tolerance = areAllNew(newNames, oldNames) ? MAY_BE_ROUNDED : MAY_GROW;
  // From month to month, the steps of a bridge change, and the levels that they lead to hardly do.
  const compared = (each: Table) =>
    isBridge ? { ...each, values: each.series.map(() => computeWaterfall(each, spec).end) } : each;
  // When time has moved on, most months are in both tables.
  const before = compared(previous);
  const [byPlace, byName] = [moves, withNames(moves)].map((each) => formerCells(before, each));
  const former = new Map([...byPlace, ...byName]);
  const { series, values } = compared(table);
  const changes = { y: [] as number[], y2: [] as number[] };
  for (const [row, { id }] of series.entries()) {
    const axis = isSecondaryLineSeries(spec, id) ? "y2" : "y";
    for (const [column, cell] of values[row].entries()) {
      const old = former.get(pointKey(id, column));
      const change = Math.log10(Math.abs(cellNumber(cell) / cellNumber(old?.cell)));
      const isSameKind = isPercentFormat(old?.format) === isPercentFormat(table.formats?.[row]?.[column]);
      // As a percentage, 12 may have become 0.12, but no amount becomes a thousandth.
      if (Number.isFinite(change) && (isSameKind || Math.abs(change) < 2.5)) changes[axis].push(change);
    }
  }
  return { x: 0, y: powerOf(changes.y, tolerance), y2: powerOf(changes.y2, tolerance) };
}

/** A common word is enough: "Sales in €k" becomes "Net sales in €m". Former periods, such as "March", tell nothing. */
function areAllNew(names: readonly string[], oldNames: readonly string[]): boolean {
  const words = new Set(names.flatMap(wordsOf));
  const oldWords = oldNames.filter((name) => !namesPeriod(name)).flatMap(wordsOf);
  const isKept = names.some((name) => oldNames.includes(name)) || oldWords.some((word) => words.has(word));
  return oldWords.length > 0 && !isKept;
}

function wordsOf(name: string): readonly string[] {
  const measure = measureOf(name).toLowerCase();
  return measure.match(/\p{L}{3,}/gu) ?? [];
}

/** By the keys that they have after the change. */
export function formerCells({ series, values, formats }: Table, moves: TableMoves) {
  const cells = series.flatMap(({ id }, row) =>
    values[row].map((cell, column) => {
      return [moves.point(pointKey(id, column)), { cell, format: formats?.[row]?.[column] }] as const;
    }),
  );
  return new Map(cells);
}

/** The power of ten by which at least half of the figures have changed. Head counts beside amounts may stay as they are. */
function powerOf(changes: readonly number[], tolerance: number): number {
  const unchanged = changes.filter((change) => change === 0).length;
  const power = NOTATIONS.find((each) => {
    const same = changes.filter((change) => Math.abs(change - each) < tolerance).length;
    // A lone figure may be mistyped, and one of two rows corrected.
    return same > Math.max(1, unchanged) && 2 * same >= changes.length;
  });
  return power ?? 0;
}
