import { plainCopy } from "../../base/plainCopy";
import type { ChartModel, Table } from "../../kernel/model/chartModel";
import { inferColumnFormat } from "../../kernel/model/inheritedFormat";
import { formatDecimals } from "../../kernel/model/numberFormat";
import type { Palette } from "../../kernel/model/palette";
import { hasPointX } from "../../kernel/values/pointTable";
import { followTable, type TableMoves } from "../../kernel/values/tableMoves";
import { applyTableToChart } from "../../sheetGrid/chartTable/applyTable";
import { firstKeys, movesBetween } from "../../sheetGrid/chartTable/tableKeys";
import { followDecimals } from "./labelDecimals";
import { matchSeries } from "./matches";
import { withNewData } from "./newData";

/** A chart and where the parts of its former table stand in it. */
export interface MovedChart extends ChartModel {
  moves: TableMoves;
}

/** The stored chart over the data of the built one, as if its user had typed that into the datasheet. */
export function overNewData(stored: ChartModel, built: ChartModel, palette: Palette): MovedChart {
  const retyped = { table: stored.table, spec: { ...stored.spec, type: built.spec.type } };
  if (!hasSameForm(stored, built)) return overOtherForm(retyped, built);
  const known = firstKeys(stored.table);
  const data = withNewData(stored, built);
  const {
    table,
    spec = retyped.spec,
    known: found,
  } = applyTableToChart(retyped, data, palette, undefined, known);
  const moves = movesBetween([stored.table, known], [table, found]);
  const chart = { table, spec: plainCopy(spec) };
  const shown = built.spec.formats?.value;
  const needed = typeof shown === "object" && !shown.magnitude ? formatDecimals(shown) : 0;
  followDecimals(chart, stored.table, moves, needed);
  return { ...chart, moves };
}

/** Whether rows and columns of the tables mean the same. */
function hasSameForm(stored: ChartModel, built: ChartModel): boolean {
  const formOf = ({ table, spec: { type } }: ChartModel) => {
    if (type === "gantt" || type === "custom") return type;
    return hasPointX(table) ? "points" : "cells";
  };
  if (formOf(stored) !== formOf(built)) return false;
  // The slices of a ring may be the series of a chart, or the categories of its only one.
  const isRing = ({ spec }: ChartModel) => spec.type === "donut";
  return isRing(stored) === isRing(built) || stored.table.series.length === built.table.series.length;
}

/** Series and the unit of the cells stay what they are. What was set for single points has no place in the new table. */
function overOtherForm(
  { table: before, spec }: ChartModel,
  { table: built, spec: look }: ChartModel,
): MovedChart {
  const { rows, series } = matchSeries(before, built.series);
  const format = inferColumnFormat(before) ?? {};
  const hasUnit = format.prefix || format.suffix || format.magnitude;
  const table: Table = {
    ...built,
    series: built.series.map((each, row) => ({ ...each, id: series[row].id })),
    ...(hasUnit && { formats: built.values.map((cells) => cells.map(() => format)) }),
  };
  const row = (index: number) => {
    const place = rows.indexOf(index);
    return place < 0 ? undefined : place;
  };
  const moves: TableMoves = {
    category: () => undefined,
    point: () => undefined,
    row,
    series: (id) => table.series[row(before.series.findIndex((each) => each.id === id)) ?? -1]?.id,
  };
  const kept = Object.entries(spec.series ?? {}).filter(([id]) => moves.series(id) !== undefined);
  // Without formats, cells print no thousands separators: there, the format of a new chart counts.
  const formats = { ...(!hasUnit && look.formats), ...spec.formats };
  return { table, spec: { ...followTable(spec, moves), formats, series: Object.fromEntries(kept) }, moves };
}
