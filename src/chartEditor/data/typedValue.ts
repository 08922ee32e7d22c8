import { isTotalMarker, type NumberFormat } from "../../kernel/model/chartModel";
import { typeFigure } from "../../sheetGrid/chartTable/typeFigure";
import type { EditorCore } from "../core/editorCore";

/** Writes a typed figure into the cells of all selected marks, but for the totals of a waterfall. */
export function commitFocusedValueEdit(
  { document, selection }: Pick<EditorCore, "document" | "selection">,
  text: string,
  label?: NumberFormat,
) {
  const marks = selection.focused.filter(({ context }) => context.selectionCategory === "shape");
  if (marks.length === 0) return;
  document.edit((draft) => {
    const cells = marks.flatMap(({ context: { seriesIndex: row = -1, categoryIndex: column = -1 } }) => {
      const cell = draft.table.values[row]?.[column];
      return cell === undefined || isTotalMarker(cell) ? [] : [{ row, column }];
    });
    typeFigure(draft, cells, text, label);
  });
}
