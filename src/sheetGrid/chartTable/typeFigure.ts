import { plainCopy } from "../../base/plainCopy";
import type { ChartModel, NumberFormat } from "../../kernel/model/chartModel";
import { parseSheetCell, tableFormats } from "../typedCells";
import { inPercentOfChart, useSheetFormats } from "./applyFormats";
import { followFigures } from "./followFigures";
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
  const { table, spec } = draft;
  const former = plainCopy({ table, spec });
  const formats = table.values.map((row, r) => row.map((_, c) => table.formats?.[r]?.[c] ?? null));
  for (const { row, column } of cells) {
    const texts = table.values[row].map((_, c) => cellText(former.table, row, c));
    const typed = parseSheetCell(inTermsOf(texts[column], text, label, texts));
    table.values[row][column] = typed.value;
    formats[row][column] = typed.format ?? null;
  }
  const stored = tableFormats(formats);
  if (stored) table.formats = stored;
  else delete table.formats;
  draft.table = inPercentOfChart(spec, table);
  useSheetFormats(spec, draft.table);
  followCentre(spec, former.table, draft.table);
  followFigures(spec, former, draft.table);
}
