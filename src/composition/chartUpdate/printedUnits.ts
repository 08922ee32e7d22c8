// The units that a chart prints in its cells and labels. Others stand beside all figures, in the subtitle.

import { plainCopy } from "../../base/plainCopy";
import { numberPatternFor, patternFormat } from "../../chartInput/numberPatterns";
import { type Cell, type ChartModel, cellNumber, type TableSeries } from "../../kernel/model/chartModel";
import { hasUnit } from "../../kernel/model/inheritedFormat";
import { NO_MOVES } from "../../kernel/values/tableMoves";
import { printAsTyped } from "../../sheetGrid/chartTable/applyFormats";
import { followNotation } from "../../sheetGrid/chartTable/notationChange";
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
  const isLine = (_: unknown, row: number) => lines.includes(chart.table.series[row]);
  const printed = printedUnits(chart).find((unit) => unit.sign === sign);
  const factor = printed ? 10 ** (printed.toldPower - power) : 1;
  const converted = (cell: Cell) => (typeof cell === "number" ? times(cell, factor) : cell);
  const values = old.values.map((cells, row) => (isLine(cells, row) ? cells : cells.map(converted)));
  const figures = values.filter((cells, row) => !isLine(cells, row)).flat();
  const { pattern } = numberPatternFor(figures.map(cellNumber), undefined, undefined);
  const formats = values.map((cells, row) =>
    cells.map((_, column) =>
      isLine(cells, row) ? (old.formats?.[row]?.[column] ?? null) : patternFormat(pattern),
    ),
  );
  const table = { ...old, values, formats };
  printAsTyped(spec, false, hasUnit);
  const { y } = spec.axes ?? {};
  // Lines would otherwise get an axis that says "16k" for 16,000 thousands.
  spec.axes = { ...spec.axes, y: { ...y, labels: { ...y?.labels, format: {} } } };
  followNotation(spec, old, table, NO_MOVES);
  return { table, spec };
}

/** Without the noise of floating point. */
export const times = (count: number, factor: number) => Number((count * factor).toPrecision(12));
