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
import { type TableMoves, withNames } from "../../kernel/values/tableMoves";
import { valueAxisMax, valueAxisMin } from "../../kernel/values/valueExtent";
import { computeWaterfall } from "../../kernel/values/waterfall";

/** Percents, thousands, millions and billions as powers of ten. */
const NOTATIONS = [2, 3, 6, 9, -2, -3, -6, -9];

/** How far, as a decimal logarithm, a figure may be from its old one, as it may be rounded or updated. */
const SAME_FIGURE = 0.1;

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
  // From month to month, the steps of a bridge change, and the levels that they lead to hardly do.
  const isNextBridge =
    spec.type === "waterfall" && table.categories.some((name) => previous.categories.includes(name));
  const compared = (each: Table) =>
    isNextBridge ? { ...each, values: each.series.map(() => computeWaterfall(each, spec).end) } : each;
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
  return { x: 0, y: powerOf(changes.y), y2: powerOf(changes.y2) };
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

function powerOf(changes: readonly number[]): number {
  const power = NOTATIONS.find((each) => {
    const same = changes.filter((change) => Math.abs(change - each) < SAME_FIGURE).length;
    // A lone figure may as well be mistyped.
    return same > 1 && 2 * same > changes.length;
  });
  return power ?? 0;
}
