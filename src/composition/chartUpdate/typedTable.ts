import { fullBallValue } from "../../chart/marks/harveyBallGeometry";
import { ballPercents } from "../../chartInput/chartTableToInput";
import { type Cell, type ChartModel, cellNumber, type Table } from "../../kernel/model/chartModel";
import { timestampId } from "../../models/gantt/ganttEdits";
import { keysOf } from "../../sheetGrid/chartTable/knownLines";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import { cellText } from "../../sheetGrid/chartTable/sheetData";
import type { TableKeys } from "../../sheetGrid/chartTable/tableKeys";
import { parseSheetCell, typedNumber } from "../../sheetGrid/typedCells";
import { unitIn } from "../../sheetGrid/units";
import { readTable } from "./presentInput";
import { alikeFormats, textLike, usualFigure } from "./typedFigures";

/** The chart's table with the data that was sent for it, in which cells are numbers and texts. */
export function typedTable(stored: ChartModel, sent: Table): SheetTable {
  const { table, spec } = stored;
  // A ring has one column, whatever its name.
  const isRing = spec.type === "donut";
  const [names, sentNames] = [table, sent].map(toldNames);
  const keys = {
    categories: isRing ? [0] : keysOf(table.categories, sent.categories),
    series: keysOf(names, sentNames),
  };
  const { formats: _, totals, ...others } = table;
  const typed = {
    ...others,
    ...(totals && { totals: keys.categories.map((key) => totals[key] ?? "") }),
    categories: isRing ? [""] : sent.categories,
    series: keys.series.map((key, row) => {
      const { id = timestampId("S"), name = "" } = table.series[key] ?? {};
      return { id, name: sentNames[row] === names[key] ? name : sent.series[row].name };
    }),
    keys,
  };
  if (spec.type === "harveyBall") return { ...typed, values: ballValues(stored, sent, keys) };
  const read = { ...typed, ...typedCells(stored, sent, keys) };
  return { ...read, formats: alikeFormats(stored, read, keys) };
}

/** The names by which agents know the series. */
const toldNames = ({ series }: Table) =>
  series.map(({ name }, row) => (name.trim() ? name : `Series ${row + 1}`));

/** Balls are sent in percent. Those that stay keep their values, which may be more exact. */
function ballValues({ table, spec }: ChartModel, sent: Table, keys: TableKeys): Cell[][] {
  const told = ballPercents(table, spec);
  const full = fullBallValue(spec.harveyBall, table.values.flat().map(cellNumber));
  return sent.values.map((cells, row) =>
    cells.map((percent, column) => {
      const before = table.values[keys.series[row]]?.[keys.categories[column]] ?? "";
      return told(before) === percent ? before : percent && (Number(percent) * full) / 100;
    }),
  );
}

/** A number is meant like the one in its cell, and a new one like the others of its series or of the chart. */
function typedCells(stored: ChartModel, sent: Table, keys: TableKeys) {
  const known = readTable(stored);
  const texts = known.values.map((cells, row) => cells.map((_, column) => cellText(known, row, column)));
  const ofChart = usualFigure(texts.flat());
  const cells = sent.values.map((row, r) => {
    const former = texts[keys.series[r]] ?? [];
    const usual = usualFigure(former) ?? figureNamed(sent.series[r].name, ofChart);
    return row.map((cell, c) => {
      const before = former[keys.categories[c]] ?? "";
      // Agents aren't told the words that may stand in place of a figure.
      const isUntold = cell === "" && typedNumber(before) === undefined;
      return isUntold ? { value: before } : parseSheetCell(textLike(before || usual, String(cell)));
    });
  });
  return {
    values: cells.map((row) => row.map(({ value }) => value)),
    formats: cells.map((row) => row.map(({ format = null }) => format)),
  };
}

/** What a new series is read like: the others, unless its name has a unit of its own, as "Growth, %" beside amounts. */
function figureNamed(name: string, others = ""): string {
  const { sign, power } = unitIn(others);
  return unitIn(name).sign === "%" && (sign || power) ? "0%" : others;
}
