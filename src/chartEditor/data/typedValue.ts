import { isTotalMarker } from "../../kernel/model/chartModel";
import { numberOf, toDotDecimal } from "../../sheetGrid/typedCells";
import type { EditorCore } from "../core/editorCore";

/** Reads separators as the datasheet does: "2,5" is two and a half. None for a text that is no number. */
export function numberOfLabel(text: string): number | undefined {
  return numberOf(toDotDecimal(text.replace(/\s/g, "")));
}

/** Writes a typed number into the cells of all selected marks, but for the totals of a waterfall. */
export function commitFocusedValueEdit(
  { document, selection }: Pick<EditorCore, "document" | "selection">,
  value: number,
) {
  const marks = selection.focused.filter(({ context }) => context.selectionCategory === "shape");
  if (marks.length === 0) return;
  document.edit(({ table }) => {
    for (const { context } of marks) {
      const cells = table.values[context.seriesIndex ?? -1];
      const { categoryIndex: index } = context;
      if (cells && index !== undefined && !isTotalMarker(cells[index])) cells[index] = value;
    }
  });
}
