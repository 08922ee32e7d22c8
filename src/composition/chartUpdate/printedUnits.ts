// The units that a chart prints in its cells and labels. Others stand beside all figures, in the subtitle.

import { plainCopy } from "../../base/plainCopy";
import { numberPatternFor, patternFormat } from "../../chartInput/numberPatterns";
import { type Cell, type ChartModel, cellNumber, type TableSeries } from "../../kernel/model/chartModel";
import { hasUnit } from "../../kernel/model/inheritedFormat";
import { addsPercentSign } from "../../kernel/model/numberFormat";
import { figuresOf } from "../../sheetGrid/chartTable/figures";
import { followingNumbers } from "../../sheetGrid/chartTable/followAxes";
import { followingFormats } from "../../sheetGrid/chartTable/followFormats";
import { times, type Unit, unitOfFormat } from "../../sheetGrid/units";
import { labelFormat } from "./presentInput";

export interface PrintedUnit extends Unit {
  /** The power of ten in which agents read the figures: those that labels scale are told in full. */
  toldPower: number;
}

/** Labels that only add "%" print no unit of their own. */
export function printedUnits(chart: ChartModel): PrintedUnit[] {
  const { formats = [], series } = chart.table;
  const printed = [...formats.flat(), ...series.map(({ id }) => labelFormat(chart, id))];
  return printed.flatMap((format) => {
    if (!format || !hasUnit(format) || addsPercentSign(format)) return [];
    const unit = unitOfFormat(format);
    return { ...unit, toldPower: (format.magnitude ?? 0) > 0 ? 0 : unit.power };
  });
}

/** The chart with its figures in this unit, which then stands beside them. Lines stay as they are. */
export function withUnitBeside(
  chart: ChartModel,
  { sign, power }: Unit,
  lines: readonly TableSeries[],
): ChartModel {
  const { table, spec } = plainCopy(chart);
  const columns = [...table.series.keys()].filter((row) => !lines.includes(chart.table.series[row]));
  const printed = printedUnits(chart).find((unit) => unit.sign === sign);
  const change = printed ? printed.toldPower - power : 0;
  const converted = (cell: Cell) => (typeof cell === "number" ? times(cell, 10 ** change) : cell);
  for (const row of columns) table.values[row] = table.values[row].map(converted);
  const figures = columns.flatMap((row) => table.values[row].map(cellNumber));
  const { pattern } = numberPatternFor(figures, undefined, undefined);
  table.formats ??= table.values.map((cells) => cells.map(() => null));
  for (const row of columns) table.formats[row] = table.values[row].map(() => patternFormat(pattern));
  const isOfLine = (name: string) =>
    lines.some(({ id }) => name.startsWith(`series.${id}.`) || name.startsWith(`points.${id}:`));
  for (const { axis, name, value, set } of followingFormats(spec))
    if (value !== "sheet" && hasUnit(value) && axis === "y" && !isOfLine(name)) set("sheet");
  // Lines would otherwise get an axis that says "16k" for 16,000 thousands.
  const { labels } = spec.axes?.y ?? {};
  if (labels) labels.format = {};
  const [before, now] = [chart.table, table].map((each) => figuresOf(spec, each).y);
  for (const { axis, value, set, follow } of followingNumbers(spec))
    if (axis === "y") set(follow(value, { before, now, power: change }));
  return { table, spec };
}
