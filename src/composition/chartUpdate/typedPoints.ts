import type { ChartModel } from "../../kernel/model/chartModel";
import { timestampId } from "../../models/gantt/ganttEdits";
import { keysOf } from "../../sheetGrid/chartTable/knownLines";
import { buildTableFromSheet, type SheetTable } from "../../sheetGrid/chartTable/readBack";
import { buildGridData, type ShownTable, sheetTable } from "../../sheetGrid/chartTable/sheetData";
import { SheetReading } from "../../sheetGrid/chartTable/sheetReading";
import { firstKeys } from "../../sheetGrid/chartTable/tableKeys";
import { readTable } from "./presentInput";
import { alikeFormats, textLike, usualFigure } from "./typedFigures";

/** The chart's table after the points that were sent have been typed into its datasheet. */
export function typedPoints(stored: ChartModel, sent: ChartModel): SheetTable {
  const known = sheetTable({ ...stored, table: readTable(stored) });
  const isBubble = known.sheetLayout === "bubbles";
  const before = pointRows(known);
  const after = pointRows(sheetTable(sent)).filter(([, , y]) => y !== "");
  const isNamed = after.some(([name]) => name);
  const toldName = ([name, x, , , series]: string[], i: number) =>
    isBubble ? name || `Bubble ${i + 1}` : JSON.stringify([series, isNamed ? name : x.replace("%", "")]);
  const [names, sentNames] = [before.map(toldName), after.map(toldName)];
  const keys = keysOf(names, sentNames, false);

  const usual = [1, 2, 3].map((column) => usualFigure(before.map((row) => row[column])));
  let group = before[0]?.[4] ?? "";
  const rows = after.map(([name, x, y, size, series], i) => {
    const former = before[keys[i]] ?? [];
    // Agents know bubbles by their names alone, so these stay in their series; a new one belongs to that before it.
    if (isBubble) group = former[4] ?? group;
    return [
      sentNames[i] === names[keys[i]] ? former[0] : name,
      ...[x, y, size].map((text, axis) => textLike(former[axis + 1] || usual[axis], text)),
      isBubble ? group : series,
    ];
  });
  const order = [...rows.keys()];
  if (keys.every((key) => key < before.length)) order.sort((a, b) => keys[a] - keys[b]);
  const [header] = buildGridData(known);
  const lines = { rows: [0, ...order.map((i) => keys[i] + 1)], cols: [...header.keys()] };
  const sheet = [header, ...order.map((i) => rows[i])];
  const read = buildTableFromSheet(sheet, known, new SheetReading(known), lines);
  const typedKeys = read.keys ?? firstKeys(read);
  const series = read.series.map((each, row) => {
    const { id = timestampId("S") } = known.series[typedKeys.series[row]] ?? {};
    return { ...each, id };
  });
  const typed = { ...read, series };
  return { ...typed, formats: stored.table.formats && alikeFormats(stored, typed, typedKeys) };
}

/** The datasheet's rows: name, x, y, size and series, which is named in each of its rows. */
function pointRows(table: ShownTable): string[][] {
  const [, ...rows] = buildGridData(table);
  let series = "";
  return rows.map((row) => {
    series = row[4] || series;
    return row.with(4, series);
  });
}
