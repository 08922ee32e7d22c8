import { tableOnAxis } from "../../chart/layout/axisParts";
import {
  type AxisName,
  type ChartSpec,
  cellNumber,
  type Figures,
  type FiguresByAxis,
  isNumericCell,
  pointKey,
  pointKeyIndex,
  pointKeySeriesId,
  type Table,
} from "../../kernel/model/chartModel";
import { inferColumnFormat } from "../../kernel/model/inheritedFormat";
import { hasSecondaryAxis, isSecondaryLineSeries, seriesShape } from "../../kernel/model/seriesSettings";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { isScatterLike } from "../../kernel/values/pointTable";
import { stackExtent } from "../../kernel/values/stacks";
import type { TableMoves } from "../../kernel/values/tableMoves";
import { computeWaterfall } from "../../kernel/values/waterfall";

/** Percents, thousands, millions and billions as powers of ten. */
const NOTATIONS = [2, 3, 6, 9, -2, -3, -6, -9];

/** How far, as a decimal logarithm, a figure may be from its old one, as it may be rounded or updated. */
const SAME_FIGURE = 0.1;

/** Powers of ten; none where figures keep their notation. */
export type PowerByAxis = Partial<Record<AxisName, number>>;

export const AXES = ["x", "y", "y2"] as const;

export function figuresOf(spec: ChartSpec, table: Table): FiguresByAxis {
  return withoutUnset({
    x: summary(
      { ...table, values: table.series.map(({ x = [] }) => x), formats: undefined },
      extentsOn("x", table, spec),
    ),
    y: summary(tableOnAxis(table, spec, "y"), extentsOn("y", table, spec)),
    y2: hasSecondaryAxis(table, spec)
      ? summary(tableOnAxis(table, spec, "y2"), extentsOn("y2", table, spec))
      : undefined,
  });
}

/** The powers of ten by which most figures of a value axis are multiplied when they come in another notation. */
export function notationPowers(
  spec: ChartSpec,
  previous: Table,
  table: Table,
  moves: TableMoves,
): PowerByAxis {
  const rows = new Map(table.series.map(({ id }, row) => [id, row]));
  const changes = { y: [] as number[], y2: [] as number[] };
  for (const [oldRow, { id }] of previous.series.entries()) {
    for (const [index, cell] of previous.values[oldRow].entries()) {
      const key = moves.point(pointKey(id, index));
      if (key === undefined) continue;
      const now = table.values[rows.get(pointKeySeriesId(key)) ?? -1]?.[pointKeyIndex(key)];
      const axis = isSecondaryLineSeries(spec, pointKeySeriesId(key)) ? "y2" : "y";
      if (cellNumber(cell) && cellNumber(now))
        changes[axis].push(Math.log10(Math.abs(cellNumber(now) / cellNumber(cell))));
    }
  }
  return { y: powerOf(changes.y), y2: powerOf(changes.y2) };
}

function powerOf(changes: readonly number[]): number | undefined {
  return NOTATIONS.find((power) => {
    const same = changes.filter((change) => Math.abs(change - power) < SAME_FIGURE).length;
    // A lone figure may as well be mistyped.
    return same > 1 && 2 * same > changes.length;
  });
}

function summary(part: Table, extents: readonly number[]): Figures | undefined {
  const figures = part.values.flat().filter(isNumericCell).map(Number);
  if (figures.length === 0) return undefined;
  const sizes = figures.flatMap((figure) => Math.abs(figure) || []).sort((a, b) => a - b);
  return withoutUnset({
    largest: sizes.at(-1) ?? 0,
    typical: sizes.length > 1 ? sizes[(sizes.length - 1) >> 1] : undefined,
    hasFractions: sizes.some((size) => !Number.isInteger(size)),
    unit: inferColumnFormat(part) ?? {},
    range:
      extents.length > 0
        ? ([extents.reduce((a, b) => Math.min(a, b)), extents.reduce((a, b) => Math.max(a, b))] as const)
        : undefined,
  });
}

/** Where bars and points end that an axis has to hold; nothing for an axis in percent. */
function extentsOn(name: AxisName, table: Table, spec: ChartSpec): number[] {
  const numbers = (cells: Table["values"][number] = []) => cells.filter(isNumericCell).map(Number);
  if (name === "x") return isScatterLike(spec.type) ? table.series.flatMap(({ x }) => numbers(x)) : [];
  const onSecond = (id: string) => isSecondaryLineSeries(spec, id);
  const rows = (passes: (id: string) => boolean) =>
    table.series.flatMap(({ id }, row) => (passes(id) ? numbers(table.values[row]) : []));
  if (name === "y2") return rows(onSecond);
  switch (spec.type) {
    case "waterfall": {
      const { top, bottom } = computeWaterfall(table, spec);
      return [0, ...top, ...bottom];
    }
    case "stackedBar":
      return [
        ...table.categories.flatMap((_, i) => stackExtent(table, spec, i)),
        ...rows((id) => seriesShape(spec, id) === "line" && !onSecond(id)),
      ];
    case "clusteredBar":
      return [0, ...rows((id) => !onSecond(id))];
    case "line":
    case "scatter":
    case "bubble":
      return rows((id) => !onSecond(id));
    default:
      return [];
  }
}
