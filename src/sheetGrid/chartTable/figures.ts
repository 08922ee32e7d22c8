import { sumOf } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import { tableOnAxis } from "../../chart/layout/axisParts";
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
import { hasSecondaryAxis, isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { namesPeriod } from "../../kernel/values/categories";
import { type TableMoves, withNames } from "../../kernel/values/tableMoves";
import { valueAxisMax, valueAxisMin } from "../../kernel/values/valueExtent";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { measureOf } from "../units";

/** Percents, thousands, millions and billions as powers of ten. */
const NOTATIONS = [2, 3, 6, 9, -2, -3, -6, -9];

/** How far the usual change may be from such a power if the same figures come again, rounded or updated. */
const UPDATE_TOLERANCE = 0.075;
/** The same for figures of the next month or year. */
const NEXT_TOLERANCE = 0.3;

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
  const isBridge = spec.type === "waterfall";
  const oldNames = isBridge ? previous.categories : previous.series.map(({ name }) => name);
  // In a transposed sheet, the former series are the categories.
  const newNames = [...table.series.map(({ name }) => name), ...table.categories];
  // Figures of other things, such as the first ones after a sample, are in no other notation.
  if (areAllNew(newNames, oldNames)) return { x: 0, y: 0, y2: 0 };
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
      const times = cellNumber(cell) / cellNumber(former.get(pointKey(id, column))?.cell);
      if (times && Number.isFinite(times)) changes[axis].push(Math.log10(Math.abs(times)));
    }
  }
  // Next year's bridge may have the same steps.
  const isNext =
    isBridge || !samePlain([previous.categories, previous.series], [table.categories, table.series]);
  const tolerance = isNext ? NEXT_TOLERANCE : UPDATE_TOLERANCE;
  return { x: 0, y: powerOf(changes.y, tolerance), y2: powerOf(changes.y2, tolerance) };
}

/** First words are compared, too: "Sales in €k" becomes "Sales in €m", and "EBIT 24" "EBIT 25". */
function areAllNew(names: readonly string[], oldNames: readonly string[]): boolean {
  const [words, oldWords] = [names, oldNames].map((each) => each.flatMap(firstWord));
  const isKept =
    names.some((name) => oldNames.includes(name)) || words.some((word) => oldWords.includes(word));
  return oldWords.length > 0 && !isKept;
}

const firstWord = (name: string): readonly string[] =>
  namesPeriod(name) ? [] : (measureOf(name).match(/\p{L}{3,}/u) ?? []);

/** By the keys that they have after the change. */
export function formerCells({ series, values, formats }: Table, moves: TableMoves) {
  const cells = series.flatMap(({ id }, row) =>
    values[row].map((cell, column) => {
      return [moves.point(pointKey(id, column)), { cell, format: formats?.[row]?.[column] }] as const;
    }),
  );
  return new Map(cells);
}

/**
 * The average of the middle half of all changes tells: while single customers double and others halve, it changes little
 * unless the notation does.
 */
function powerOf(changes: readonly number[], tolerance: number): number {
  const quarter = changes.length >> 2;
  const middle = changes.toSorted((a, b) => a - b).slice(quarter, changes.length - quarter);
  const usual = sumOf(middle) / middle.length;
  // A lone figure may as well be mistyped.
  return (changes.length > 1 && NOTATIONS.find((power) => Math.abs(usual - power) < tolerance)) || 0;
}
