import { tableOnAxis } from "../../chart/layout/axisParts";
import {
  type AxisName,
  type ChartSpec,
  type Figures,
  type FiguresByAxis,
  isNumericCell,
  type Table,
} from "../../kernel/model/chartModel";
import { inferColumnFormat } from "../../kernel/model/inheritedFormat";
import { hasSecondaryAxis, isSecondaryLineSeries, seriesShape } from "../../kernel/model/seriesSettings";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { isScatterLike } from "../../kernel/values/pointTable";
import { stackExtent } from "../../kernel/values/stacks";
import { computeWaterfall } from "../../kernel/values/waterfall";

/** Percents, thousands, millions and billions as powers of ten. */
const NOTATIONS = [2, 3, 6, 9];

/** How far, as decimal logarithms, new figures may be from the old ones. Only percents are easily mistaken for others. */
const SAME_PERCENTS = 0.1;
const SAME_AMOUNTS = 0.4;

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

/** What figures are multiplied by in their new notation; 1 for other figures. */
export function notationFactor(before: Figures | undefined, now: Figures | undefined): number {
  if (!before?.typical || !now?.typical) return 1;
  const changes = [now.typical / before.typical, now.largest / before.largest].map(Math.log10);
  const power = Math.round(changes[0]);
  const most = Math.abs(power) === 2 ? SAME_PERCENTS : SAME_AMOUNTS;
  const areSame = changes.every((change) => Math.abs(change - power) < most);
  return areSame && NOTATIONS.includes(Math.abs(power)) ? 10 ** power : 1;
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
