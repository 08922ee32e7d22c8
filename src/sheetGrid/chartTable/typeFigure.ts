import { plainCopy } from "../../base/plainCopy";
import type { ChartModel } from "../../kernel/model/chartModel";
import { isPercentFormat, specFormat } from "../../kernel/model/numberFormat";
import { parseSheetCell, tableFormats } from "../typedCells";
import { followTypedFormats } from "./applyFormats";
import { followCentre } from "./ringCentre";
import { cellText } from "./sheetData";
import { withFormatOf } from "./sheetRules";

/**
 * Changes the draft in place: writes the number into these cells as if it were typed into the datasheet. If the chart
 * shows plain cells in percent, the number is in percent too.
 */
export function typeFigure(
  { table, spec }: ChartModel,
  cells: readonly { row: number; column: number }[],
  value: number,
): void {
  const previous = plainCopy(table);
  const formats = table.values.map((row, r) => row.map((_, c) => table.formats?.[r]?.[c] ?? null));
  const isPercent = isPercentFormat(specFormat(spec, "value")) && Math.abs(value) >= 1;
  for (const { row, column } of cells) {
    const figure = isPercent && !formats[row][column] ? value / 100 : value;
    const typed = parseSheetCell(withFormatOf(cellText(previous, row, column), String(figure)));
    const isRead = typeof typed.value === "number";
    table.values[row][column] = isRead ? typed.value : figure;
    formats[row][column] = (isRead && typed.format) || null;
  }
  const stored = tableFormats(formats);
  if (stored) table.formats = stored;
  else delete table.formats;
  followTypedFormats(spec, previous, table);
  followCentre(spec, previous, table);
}
