import { toDotDecimal } from "../../sheetGrid/typedCells";
import type { EditorCore } from "../core/editorCore";

/** Writes a typed number into the cells of all selected marks. A text that is no number changes nothing. */
export function commitFocusedValueEdit(
  { document, selection }: Pick<EditorCore, "document" | "selection">,
  text: string,
) {
  const digits = toDotDecimal(text.replace(/\s/g, "")).replaceAll(",", "");
  const value = Number(digits);
  const marks = selection.focused.filter(({ context }) => context.selectionCategory === "shape");
  if (digits === "" || !Number.isFinite(value) || marks.length === 0) return;
  document.edit(({ table }) => {
    for (const { context } of marks) {
      const cells = table.values[context.seriesIndex ?? -1];
      if (cells && context.categoryIndex !== undefined) cells[context.categoryIndex] = value;
    }
  });
}
