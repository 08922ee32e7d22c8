import { tableOnAxis } from "../../chart/layout/axisParts";
import {
  type ChartSpec,
  cellNumber,
  type Figures,
  type FiguresByOwner,
  isNumericCell,
  type Table,
} from "../../kernel/model/chartModel";
import { inferColumnFormat } from "../../kernel/model/inheritedFormat";
import { largestOf } from "../../kernel/model/numberFormat";
import { hasSecondaryAxis, isSecondaryLineSeries, seriesShape } from "../../kernel/model/seriesSettings";
import { isScatterLike } from "../../kernel/values/pointTable";
import { stackExtent } from "../../kernel/values/stacks";
import { computeWaterfall } from "../../kernel/values/waterfall";
import { followingFormats } from "./notationChange";

/** The figures of each axis, and of each series with formats of its own. */
export function figuresOf(spec: ChartSpec, table: Table): FiguresByOwner {
  const axes = hasSecondaryAxis(table, spec) ? ["x", "y", "y2"] : ["x", "y"];
  const owners = new Set([...axes, ...followingFormats(spec).map(({ owner }) => owner)]);
  return Object.fromEntries(
    [...owners].flatMap((owner) => {
      const figures = summary(partOf(spec, table, owner), extentsOn(owner, table, spec));
      return figures ? [[owner, figures]] : [];
    }),
  );
}

/** The cells that an axis or series shows. */
export function partOf(spec: ChartSpec, table: Table, owner: string): Table {
  if (owner === "x") return { ...table, values: table.series.map(({ x = [] }) => x), formats: undefined };
  if (owner === "y" || owner === "y2") return tableOnAxis(table, spec, owner);
  const isOwn = (_: unknown, row: number) => owner === `series ${table.series[row].id}`;
  const { series, values, formats } = table;
  return {
    ...table,
    series: series.filter(isOwn),
    values: values.filter(isOwn),
    formats: formats?.filter(isOwn),
  };
}

function summary(part: Table, extents: readonly number[]): Figures | undefined {
  const sizes = part.values.flatMap((cells) => cells.flatMap((cell) => Math.abs(cellNumber(cell)) || []));
  if (sizes.length === 0) return undefined;
  const range = extents.length > 0 && {
    range: [extents.reduce((a, b) => Math.min(a, b)), extents.reduce((a, b) => Math.max(a, b))] as const,
  };
  const typical = sizes.toSorted((a, b) => a - b)[(sizes.length - 1) >> 1];
  const hasFractions = sizes.some((size) => !Number.isInteger(size));
  return { largest: largestOf(sizes), typical, hasFractions, unit: inferColumnFormat(part) ?? {}, ...range };
}

/** Where bars and points end that an axis has to hold; nothing for an axis in percent. */
function extentsOn(name: string, table: Table, spec: ChartSpec): number[] {
  const numbers = (cells: Table["values"][number] = []) => cells.filter(isNumericCell).map(Number);
  if (name === "x") return isScatterLike(spec.type) ? table.series.flatMap(({ x }) => numbers(x)) : [];
  const onSecond = (id: string) => isSecondaryLineSeries(spec, id);
  const rows = (passes: (id: string) => boolean) =>
    table.series.flatMap(({ id }, row) => (passes(id) ? numbers(table.values[row]) : []));
  if (name === "y2") return rows(onSecond);
  if (name !== "y") return [];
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
