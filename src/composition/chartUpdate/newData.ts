// Puts new data into a stored table. An agent's data lacks some of what a table holds: formats, ids, the names of
// points. A cell changes only if the new data has another figure.

import { fullBallValue } from "../../chart/marks/harveyBallGeometry";
import { ballPercents } from "../../chartInput/chartTableToInput";
import {
  type Cell,
  type ChartModel,
  cellNumber,
  isNumericCell,
  type NumberFormat,
  type Table,
} from "../../kernel/model/chartModel";
import { isPercentFormat, neededDecimals } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { hasPointX } from "../../kernel/values/pointTable";
import { isUnsetFormat } from "../../sheetGrid/chartTable/applyFormats";
import { notationFactor } from "../../sheetGrid/chartTable/notationChange";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { firstKeys, movesBetween } from "../../sheetGrid/chartTable/tableKeys";
import { tableFormats } from "../../sheetGrid/typedCells";
import { isSameFigure, shownDecimals, times, withDecimals } from "./figures";
import { keysOf, matchNames, matchSeries } from "./matches";
import { withNewPlan } from "./newPlan";
import { withNewPoints } from "./newPoints";

/** The stored table with the figures of the built one. Both have the same rows and columns. */
export function withNewData(stored: ChartModel, built: ChartModel): SheetTable {
  const { type } = built.spec;
  if (type === "custom") return built.table;
  if (type === "gantt") return withNewPlan(stored, built);
  if (hasPointX(stored.table)) return withNewPoints(stored.table, built.table, type === "bubble");
  return withNewCells(stored, built);
}

function withNewCells({ table, spec }: ChartModel, { table: built, spec: { type } }: ChartModel): SheetTable {
  // A ring shows the first column of its table.
  const isRing = type === "donut";
  const columns = isRing ? [0] : matchNames(table.categories, built.categories);
  const { rows, series } = matchSeries(table, built.series);
  const isBall = type === "harveyBall" && spec.type === type;
  const reading = isBall ? ballReading(table, spec) : PLAIN_READING;
  const printsCells = spec.formats?.value === "sheet" || isUnsetFormat(spec.formats?.value);
  const keys = {
    categories: keysOf(columns, table.categories.length),
    series: keysOf(rows, table.series.length),
  };
  const sent: Table = { categories: built.categories, series, values: built.values };
  const factor = notationFactor(spec, table, sent, movesBetween([table, firstKeys(table)], [sent, keys]));
  const now = {
    series,
    values: built.values.map((cells, row) =>
      inUnitsOf(table.formats?.[Math.max(rows[row] ?? -1, 0)] ?? [], cells, factor),
    ),
  };
  const grid = now.values.map((cells, row) => {
    const from = rows[row] ?? -1;
    // New cells look like their neighbours: "7.0" beside "6.3".
    const formats = table.formats?.[Math.max(from, 0)] ?? [];
    const formatAt = (i: number) => {
      const column = columns[i] ?? -1;
      const likely = (column < 0 ? formats.findLast(Boolean) : formats[column]) ?? null;
      const isKnown = (table.values[from]?.[column] ?? "") !== "";
      const own = isKnown || !built.formats ? likely : built.formats[row][i];
      return isPercentFormat(own) === isPercentFormat(likely) ? likely : own;
    };
    return columns.map((column = -1, i) => {
      const old = table.values[from]?.[column];
      const isKept = old !== undefined && isSameFigure(reading.told(old), cells[i]);
      const value = isKept ? old : reading.stored(cells[i]);
      const format = formatAt(i);
      // Beside 14%, 131 needs no decimals.
      const isAlike = (other: NumberFormat | null = null) => other?.magnitude === format?.magnitude;
      const decimals = newDecimals({ table, spec }, now, row, {
        formats: formats.filter(isAlike),
        before: table.values[from]?.filter((_, at) => isAlike(formats[at])) ?? [],
        after: now.values[row].filter((_, at) => isAlike(formatAt(at))),
      });
      if (isBall || typeof value !== "number" || !(format || printsCells)) return { value, format };
      // Without a format, a cell prints all its digits.
      const needsNone = isKept || (decimals === 0 && Number.isInteger(value));
      if (!format && needsNone) return { value, format };
      const shown = isKept ? Math.min(shownDecimals(format), decimals) : decimals;
      return { value, format: withDecimals(format, shown) };
    });
  });
  const formats = tableFormats(grid.map((cells) => cells.map(({ format }) => format)));
  return {
    ...table,
    categories: isRing ? table.categories.slice(0, 1) : built.categories,
    series,
    values: grid.map((cells) => cells.map(({ value }) => value)),
    ...((formats || table.formats) && { formats }),
    ...(table.totals && { totals: columns.map((column = -1) => table.totals?.[column] ?? "") }),
    keys,
  };
}

/** Cells hold "1.2M" in full, also when an agent sends 1.2. */
function inUnitsOf(formats: readonly (NumberFormat | null)[], cells: Cell[], factor: number): Cell[] {
  const isHeldInFull = formats.some((format) => format?.magnitude && 10 ** -format.magnitude === factor);
  if (factor > 1 || !isHeldInFull) return cells;
  return times(cells, 1 / factor);
}

/**
 * New figures show as many decimals as the former ones, unless they need more, or all figures on their axis fewer.
 * `alike` has those of the row that are printed in the same magnitude.
 */
function newDecimals(
  { table, spec }: ChartModel,
  now: Pick<Table, "series" | "values">,
  row: number,
  alike: { formats: (NumberFormat | null)[]; before: Cell[]; after: Cell[] },
): number {
  const shown = Math.max(0, ...alike.formats.map(shownDecimals));
  const needed = neededDecimals(alike.after);
  if (needed > neededDecimals(alike.before)) return Math.max(shown, needed);
  const isSecond = ({ id }: { id: string }) => isSecondaryLineSeries(spec, id);
  const [before, after] = [table, now].map(({ series, values }) =>
    neededDecimals(values.filter((_, i) => isSecond(series[i]) === isSecond(now.series[row])).flat()),
  );
  return after < before ? Math.min(shown, after) : shown;
}

/** Converts a chart's cells for agents, and back for storage. */
interface Reading {
  told(cell: Cell): Cell;
  stored(cell: Cell): Cell;
}

const PLAIN_READING: Reading = { told: (cell) => cell, stored: (cell) => cell };

/** Agents get and send the values of Harvey balls in percent. */
function ballReading(table: Table, spec: ChartModel["spec"]): Reading {
  const full = fullBallValue(spec.harveyBall, table.values.flat().map(cellNumber));
  return {
    told: ballPercents(table, spec),
    stored: (percent) => (isNumericCell(percent) ? (Number(percent) * full) / 100 : percent),
  };
}
