// The units that a chart prints in its cells and labels. Others stand beside all figures, in the subtitle.

import { plainCopy } from "../../base/plainCopy";
import { numberPatternFor, patternFormat } from "../../chartInput/numberPatterns";
import {
  type ChartModel,
  cellNumber,
  type NumberFormat,
  type TableSeries,
} from "../../kernel/model/chartModel";
import { hasUnit } from "../../kernel/model/inheritedFormat";
import { isPercentFormat } from "../../kernel/model/numberFormat";
import { NO_MOVES } from "../../kernel/values/tableMoves";
import { followNotation, formattedParts, TYPES_OF_SHARES } from "../../sheetGrid/chartTable/notationChange";
import { labelFormat } from "./presentInput";
import { type Unit, unitIn } from "./units";

export interface PrintedUnit extends Unit {
  /** The power of ten in which agents read the figures: those that labels scale are told in full. */
  toldPower: number;
}

/** Labels that add "%" to figures in percent, as in charts that agents have made, print no unit of their own. */
export function printedUnits(chart: ChartModel): PrintedUnit[] {
  const { formats = [], series } = chart.table;
  const printed = [...formats.flat(), ...series.map(({ id }) => labelFormat(chart, id))];
  return printed.flatMap((format) => {
    const { prefix = "", suffix = "", magnitude = 0 } = format ?? {};
    if (!format || !hasUnit(format) || (suffix === "%" && !magnitude)) return [];
    const unit = unitIn(`${prefix} ${suffix}`);
    return { ...unit, toldPower: magnitude > 0 ? 0 : unit.power };
  });
}

/** The chart with its figures in this unit, which then stands beside them. Lines stay as they are. */
export function withUnitBeside(
  chart: ChartModel,
  { sign, power }: Unit,
  lines: readonly TableSeries[],
): ChartModel {
  const { table: old, spec } = plainCopy(chart);
  const changed = <Cell>(rows: Cell[][], change: (cell: Cell) => Cell): Cell[][] =>
    rows.map((cells, row) => (lines.includes(chart.table.series[row]) ? cells : cells.map(change)));
  const printed = printedUnits(chart).find((unit) => unit.sign === sign);
  const factor = printed ? 10 ** (printed.toldPower - power) : 1;
  const values = changed(old.values, (cell) => (typeof cell === "number" ? times(cell, factor) : cell));
  const figures = values.flatMap((cells, row) => (lines.includes(chart.table.series[row]) ? [] : cells));
  const { pattern } = numberPatternFor(figures.map(cellNumber), undefined, undefined);
  const withoutUnit = (format: NumberFormat | null) =>
    format && hasUnit(format) ? patternFormat(pattern) : format;
  const table = { ...old, values, ...(old.formats && { formats: changed(old.formats, withoutUnit) }) };
  const showsShares = TYPES_OF_SHARES.includes(spec.type);
  for (const part of formattedParts(spec, false))
    for (const name of ["format", "value", "total"] as const) {
      const format = part[name];
      const isShare = showsShares && isPercentFormat(format);
      if (typeof format === "object" && hasUnit(format) && !isShare) part[name] = {};
    }
  const { y } = spec.axes ?? {};
  // Without a format, an axis in thousands would end at "16k".
  spec.axes = { ...spec.axes, y: { ...y, labels: { ...y?.labels, format: {} } } };
  followNotation(spec, old, table, NO_MOVES);
  return { table, spec };
}

/** Without the noise of floating point. */
export const times = (count: number, factor: number) => Number((count * factor).toPrecision(12));
