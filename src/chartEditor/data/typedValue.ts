import { isTotalMarker } from "../../kernel/model/chartModel";
import { typeFigure } from "../../sheetGrid/chartTable/typeFigure";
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
  document.edit((draft) => {
    const cells = marks.flatMap(({ context: { seriesIndex: row = -1, categoryIndex: column = -1 } }) => {
      const cell = draft.table.values[row]?.[column];
      return cell === undefined || isTotalMarker(cell) ? [] : [{ row, column }];
    });
    typeFigure(draft, cells, value);
  });
}
