// Puts new data into a stored table. An agent's data lacks some of what a table holds: formats, ids, the names of
// points. A cell changes only if the new data has another figure.

import { fullBallValue } from "../../chart/marks/harveyBallGeometry";
import { ballPercents } from "../../chartInput/chartTableToInput";
import {
  type Cell,
  type ChartModel,
  cellNumber,
  isNumericCell,
  type Table,
} from "../../kernel/model/chartModel";
import { typedDecimals } from "../../kernel/model/numberFormat";
import { isSecondaryLineSeries } from "../../kernel/model/seriesSettings";
import { hasPointX } from "../../kernel/values/pointTable";
import { isUnsetFormat } from "../../sheetGrid/chartTable/applyFormats";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { tableFormats } from "../../sheetGrid/typedCells";
import { formatFor, isSameFigure } from "./figures";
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
  const reading = type === "harveyBall" && spec.type === type ? ballReading(table, spec) : PLAIN_READING;
  const isPlain = reading === PLAIN_READING;
  const looksTyped = isPlain && followsTyping({ table, spec });
  const oldFormats = isPlain
    ? withoutSpareDecimals({ table, spec }, { series, values: built.values })
    : table.formats;
  // New cells look like their neighbours: "7.0" beside "6.3".
  const formatAt = (row: number, column: number) => {
    const formats = oldFormats?.[Math.max(row, 0)];
    return (column < 0 ? formats?.findLast(Boolean) : formats?.[column]) ?? null;
  };
  const grid = built.values.map((sent, row) => {
    const from = rows[row] ?? -1;
    const old = columns.map((column = -1) => table.values[from]?.[column]);
    const isKept = sent.map((cell, i) => old[i] !== undefined && isSameFigure(reading.told(old[i]), cell));
    // Of a computed figure, four digits are enough.
    const typed = sent.map((cell, i) => (isKept[i] ? 0 : Number(cellNumber(cell).toPrecision(4))));
    return columns.map((column = -1, i) => {
      const format = formatAt(from, column);
      if (isKept[i]) return { value: old[i], format };
      const value = reading.stored(sent[i]);
      return {
        value,
        format: formatFor(value, format, isPlain && (format || looksTyped) ? mostDecimals(typed) : 0),
      };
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
    keys: { categories: keysOf(columns, table.categories.length), series: keysOf(rows, table.series.length) },
  };
}

/** Whether new figures look as typed: where no format was chosen, and whole numbers left none to keep to. */
function followsTyping({ table, spec }: ChartModel): boolean {
  const format = spec.formats?.value;
  if (format === "sheet") return true;
  const isWhole = (cell: Cell) => typeof cell !== "number" || Number.isInteger(cell);
  return isUnsetFormat(format) && table.values.flat().every(isWhole);
}

function mostDecimals(figures: readonly number[]): number {
  return figures.reduce((most, figure) => Math.max(most, typedDecimals(figure)), 0);
}

/** The formats of a table for new figures: in another unit, these may need fewer decimals than the former ones. */
function withoutSpareDecimals({ table, spec }: ChartModel, now: Pick<Table, "series" | "values">) {
  const isOnSecondAxis = ({ series }: Pick<Table, "series">, row: number) =>
    isSecondaryLineSeries(spec, series[row].id);
  const [decimals, before] = [now, table].map((each) =>
    mostDecimals(
      each.values.flatMap((cells, row) => (isOnSecondAxis(each, row) ? [] : cells.map(cellNumber))),
    ),
  );
  if (decimals >= before) return table.formats;
  return table.formats?.map((formats, row) =>
    formats.map((format) => {
      if (!format?.decimals || format.magnitude || isOnSecondAxis(table, row)) return format;
      return { ...format, decimals: Math.min(format.decimals, decimals) };
    }),
  );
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
