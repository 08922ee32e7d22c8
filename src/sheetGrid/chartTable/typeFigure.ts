import { plainCopy } from "../../base/plainCopy";
import type { ChartModel, NumberFormat } from "../../kernel/model/chartModel";
import { parseSheetCell, tableFormats } from "../typedCells";
import { inPercentOfChart, useSheetFormats } from "./applyFormats";
import { followFigures, startOfUpdate } from "./followFigures";
import { inTermsOf } from "./inTermsOf";
import { followCentre } from "./ringCentre";
import { cellText } from "./sheetData";

/**
 * Changes the draft in place: writes a figure that was typed on a label into these cells, as if it were typed into the
 * datasheet. `label` is how the label shows the present one.
 */
export function typeFigure(
  draft: ChartModel,
  cells: readonly { row: number; column: number }[],
  text: string,
  label?: NumberFormat,
): void {
  const { table } = draft;
  const previous = plainCopy(table);
  const formats = table.values.map((row, r) => row.map((_, c) => table.formats?.[r]?.[c] ?? null));
  for (const { row, column } of cells) {
    const typed = parseSheetCell(inTermsOf(cellText(previous, row, column), text, label));
    table.values[row][column] = typed.value;
    formats[row][column] = typed.format ?? null;
  }
  const stored = tableFormats(formats);
  if (stored) table.formats = stored;
  else delete table.formats;
  const { spec, start } = startOfUpdate({ table: previous, spec: draft.spec }, table);
  draft.table = inPercentOfChart(spec, table);
  draft.spec = spec;
  useSheetFormats(spec, draft.table);
  followCentre(spec, previous, draft.table);
  followFigures(spec, start, draft.table);
}
