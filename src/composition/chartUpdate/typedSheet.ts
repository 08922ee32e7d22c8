// What an agent reads of a cell is what the datasheet shows, and what it sends goes into the cell as if typed there.

import { fullBallValue } from "../../chart/marks/harveyBallGeometry";
import { ballPercents } from "../../chartInput/chartTableToInput";
import { type ChartModel, cellNumber, type Table } from "../../kernel/model/chartModel";
import { hasUnit } from "../../kernel/model/inheritedFormat";
import { isPercentFormat, neededDecimals } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { timestampId } from "../../models/gantt/ganttEdits";
import { isUnsetFormat } from "../../sheetGrid/chartTable/applyFormats";
import { inTermsOf } from "../../sheetGrid/chartTable/inTermsOf";
import { keysOf } from "../../sheetGrid/chartTable/knownLines";
import { buildTableFromSheet, type SheetTable } from "../../sheetGrid/chartTable/readBack";
import { buildGridData, isPointLayout, sheetTable } from "../../sheetGrid/chartTable/sheetData";
import { SheetReading } from "../../sheetGrid/chartTable/sheetReading";
import { firstKeys } from "../../sheetGrid/chartTable/tableKeys";
import { tableFormats, typedNumber } from "../../sheetGrid/typedCells";
import { unitIn } from "../../sheetGrid/units";
import { labelFormat, readTable } from "./presentInput";

/** The chart's table after the one that was sent, whose cells are numbers and texts, has been typed over it. */
export function typedTable(stored: ChartModel, sent: ChartModel): SheetTable {
  const { spec } = stored;
  const { sheetFlipped, ...table } = readTable(stored);
  const known = sheetTable({ table, spec });
  const isPoints = isPointLayout(known.sheetLayout);
  const isNamed = sent.table.series.some(({ pointLabels }) => pointLabels?.some(Boolean));
  const [before, after] = [{ table, spec }, sent].map((chart) => rowsOf(chart, isNamed));
  const rows = keysOf(before.names, after.names, !isPoints);
  const hasHeader = !isPoints && known.sheetLayout !== "slices";
  const [old, now] = [before, after].map(({ grid }) => grid[0].slice(1));
  const columns = [0, ...(hasHeader ? keysOf(old, now) : [...now.keys()]).map((key) => key + 1)];
  const firstRow = before.grid.length - table.series.length;
  const full = fullBallValue(spec.harveyBall, table.values.flat().map(cellNumber));
  const told = spec.type === "harveyBall" ? ballPercents(table, spec) : undefined;
  const ofColumns = old.map((_, c) => usualFigure(before.grid.map((cells) => cells[c + 1])));
  const ofChart = usualFigure(before.grid.slice(firstRow).flatMap((cells) => cells.slice(1)));
  let group = before.grid[1]?.[4] ?? "";
  const grid = after.grid.map((row, r) => {
    if (isPoints && r === 0) return before.grid[0];
    const former = before.grid[rows[r]] ?? [];
    const ofRow = usualFigure(former.slice(1)) ?? figureNamed(after.names[r], ofChart);
    const cells = row.map((text, c) => {
      const old = former[columns[c]] ?? "";
      // Agents don't see the totals of shares.
      if (hasHeader && r > 0 && r < firstRow) return old;
      const isName = hasHeader ? r === 0 || c === 0 : c === 0 || c === 4;
      if (isName) return c === 0 && (text === "" || after.names[r] === before.names[rows[r]]) ? old : text;
      const figure = typedNumber(old);
      if (told && text !== "" && told(figure ?? "") === Number(text)) return old;
      if (told) return text && String((Number(text) * full) / 100);
      const typed = typedFigure(old || (hasHeader ? ofRow : ofColumns[c - 1]) || "", text);
      return typedNumber(typed) === figure && typed !== "e" ? old : typed;
    });
    // Agents know bubbles by their names alone, so these stay in their series; a new one belongs to that before it.
    if (known.sheetLayout === "bubbles") cells[4] = group = former[4] ?? group;
    return cells;
  });
  const order = [...grid.keys()];
  if (isPoints && rows.every((key) => key < before.grid.length)) order.sort((a, b) => rows[a] - rows[b]);
  const lines = { rows: order.map((i) => rows[i]), cols: columns };
  const sheet = order.map((i) => grid[i]);
  const read = buildTableFromSheet(sheet, known, new SheetReading(known), lines);
  const idOf = (row: number) => table.series[read.keys?.series[row] ?? -1]?.id ?? timestampId("S");
  const series = read.series.map((each, row) => ({ ...each, id: idOf(row) }));
  const formats = table.formats || !(isPoints || told) ? alikeFormats(stored, read) : undefined;
  return withoutUnset({ ...read, series, formats, sheetFlipped });
}

/** A number that is sent is meant like the one that agents read in its cell. */
function typedFigure(before: string, text: string): string {
  if (!Number.isFinite(Number(text || "-"))) return text;
  // The point of a sent 2.095 separates no thousands.
  return before.endsWith("%") ? `${text}%` : inTermsOf(before, text.replace(/^-?\d+\.\d{3}$/, "$&0"));
}

/** What new cells are read like: any of the figures if they have one unit, else an empty text. */
function usualFigure(cells: readonly string[]): string | undefined {
  const figures = cells.filter((text) => typedNumber(text) !== undefined);
  const units = new Set(figures.map((text) => JSON.stringify(unitIn(text))));
  return units.size > 1 ? "" : figures[0];
}

/** What a new series is read like: the others, unless its name has a unit of its own, as "Growth, %" beside amounts. */
function figureNamed(name: string, others = ""): string {
  const { sign, power } = unitIn(others);
  return unitIn(name).sign === "%" && (sign || power) ? "0%" : others;
}

/** The rows of the datasheet with the names by which agents know them. */
function rowsOf(chart: ChartModel, isNamed: boolean): { grid: string[][]; names: string[] } {
  const table = sheetTable(chart);
  let series = "";
  const isPoints = isPointLayout(table.sheetLayout);
  const grid = buildGridData(table).flatMap((row) => {
    series = row[4] || series;
    if (!isPoints) return [row];
    return row[2] === "" ? [] : [[...row.slice(0, 4), series]];
  });
  const first = grid.length - table.series.length;
  const names = grid.map(([name, x], r) => {
    if (table.sheetLayout === "bubbles") return name || `Bubble ${r}`;
    if (table.sheetLayout === "points")
      return JSON.stringify([grid[r][4], isNamed ? name : x.replace("%", "")]);
    return name.trim() || r < first ? name : `Series ${r - first + 1}`;
  });
  return { grid, names };
}

/** The new figures of a series show as many decimals as its former ones, unless they need more, or all figures fewer. */
function alikeFormats(stored: ChartModel, read: SheetTable) {
  const figures = ({ values, formats }: Table) =>
    values.map((cells, r) => cells.map((value, c) => ({ value, format: formats?.[r]?.[c] ?? null })));
  const { keys = firstKeys(read), series } = read;
  const old = figures(stored.table);
  const printed = stored.spec.formats?.value === "sheet" ? undefined : stored.spec.formats?.value;
  const now = figures(read).map((cells, r) => {
    const former = old[keys.series[r]] ?? old[0] ?? [];
    const label = labelFormat(stored, series[r].id);
    return cells.map(({ value, format: typed }, c) => {
      const isNew = !(keys.series[r] < old.length);
      const present = isNew ? former.findLast((each) => each.value !== "") : former[keys.categories[c]];
      // New cells look like their neighbours: "7.0" beside "6.3".
      const isGap = !present || present.value === "";
      const format = (isGap ? former.findLast((each) => each.format) : present)?.format ?? null;
      // A total changes with the others.
      const isKept = !isNew && typeof value === "number" && present?.value === value;
      const takesFormat = format !== null || (!isKept && isUnsetFormat(label ?? printed));
      const shown = format ?? label ?? {};
      const hasNewUnit = typed !== null && hasUnit(typed) && !hasUnit(shown);
      const isSameUnit = !hasNewUnit && isPercentFormat(typed) === isPercentFormat(shown);
      return { value, format: isSameUnit ? format : typed, former, isKept, takesFormat };
    });
  });
  const formats = now.map((row) =>
    row.map(({ value, format, former, isKept, takesFormat }) => {
      const { magnitude = 0, decimals: own = 0 } = format ?? {};
      if (magnitude > 0 || !takesFormat || !(format || typeof value === "number")) return format;
      const alike = (cells: typeof former) =>
        cells.filter((each) => (each.format?.magnitude ?? 0) === magnitude);
      const needed = (cells: typeof former) => neededDecimals(alike(cells).map((each) => each.value));
      let shown = Math.max(
        0,
        ...alike(former).map(
          ({ value, format }) => (format ? (format.decimals ?? 0) : neededDecimals([value])) - magnitude,
        ),
      );
      if (needed(row) > needed(former)) shown = Math.max(shown, needed(row));
      else if (needed(now.flat()) < needed(old.flat())) shown = Math.min(shown, needed(now.flat()));
      const decimals = Math.max(0, (isKept ? Math.min(own - magnitude, shown) : shown) + magnitude);
      const isPlain = format ? decimals === own : decimals === 0 && Number.isInteger(value);
      return isPlain ? format : { ...format, decimals };
    }),
  );
  return tableFormats(formats);
}
