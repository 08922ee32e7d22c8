/*
 * Inserts, duplicates, moves and deletes table rows of a Gantt chart. Each operation starts from
 * the drawn document and passes the changed table and settings to commitGanttModel. Insert,
 * duplicate and move then select the row by its id, which still fits after the indexes have
 * shifted. Cell settings are keyed by row id and column, so a duplicated row needs them carried
 * over to keys of its own.
 */
import { graphicId } from "../../chart/graphicId";
import { pointKey } from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import { type CellSources, followCells } from "../../models/gantt/cellSources";
import { deleteGanttRow, insertGanttRow, swapGanttRows } from "../../models/gantt/ganttEdits";
import type { EditorCore } from "../core/editorCore";
import type { CaptionInlineEdit } from "../text/captionInlineEdit";
import { commitGanttModel, selectAfterEdit } from "./editGantt";

/** Below the row with this index, else below the selected one, else at the end. Its name is typed next. */
export function ganttInsertRow(
  core: EditorCore,
  captions: CaptionInlineEdit,
  index = focusedGanttRowIndex(core),
) {
  // This comes before the table is read, because the new row is built on that table and should
  // include text from a caption that is still open.
  captions.commit();
  const { table, spec } = core.document.drawn;
  if (!spec.gantt) return;
  const inserted = insertGanttRow(table, spec.gantt, index === undefined ? table.series.length : index + 1);
  // The step opens before the row is added and ends when the name field closes, so row and name
  // are undone together. If no field opens, it ends at once and doesn't stay open.
  const step = core.document.beginStep();
  commitGanttModel(core, () => inserted);
  focusGanttRow(core, inserted.seriesId);
  if (captions.beginTyped(graphicId.gantt("row", inserted.seriesId), "")) captions.onceClosed(step.commit);
  else step.commit();
}

/** The copy stands below its row and looks like it; spans and brackets stay with the original. */
export function ganttDuplicateRow(core: EditorCore, index: number) {
  const { table: before, spec } = core.document.drawn;
  const original = before.series[index];
  if (!spec.gantt || !original) return;
  // The clone keeps the writes below away from the drawn table and settings.
  const { table, gantt, seriesId } = structuredClone(
    insertGanttRow(before, spec.gantt, index + 1, original.name),
  );
  // The copy was inserted after the original, so index still points to the original. The spread
  // gives the copy an array of its own.
  table.values[index + 1] = [...table.values[index]];
  if (table.formats) table.formats[index + 1] = structuredClone(table.formats[index] ?? []);
  // New key first, original second: each cell of the copy looks up its settings at the same column
  // of the original row.
  const sources: CellSources = new Map(
    table.categories.map((_, column) => [pointKey(seriesId, column), pointKey(original.id, column)]),
  );
  setOrRemove(gantt, "rows", followCells(gantt.rows, new Map([[seriesId, original.id]])));
  setOrRemove(gantt, "items", followCells(gantt.items, sources));
  setOrRemove(gantt, "cellKinds", followCells(gantt.cellKinds, sources));
  commitGanttModel(core, () => ({ table, gantt, sources }));
  focusGanttRow(core, seriesId);
}

export function ganttMoveRow(core: EditorCore, index: number, delta: -1 | 1) {
  const { series } = core.document.drawn.table;
  if (!series[index] || !series[index + delta]) return;
  // The swap takes the upper row of the pair: from row 3, moving up passes 2 and moving down
  // passes 3.
  commitGanttModel(core, ({ table, gantt }) => swapGanttRows(table, gantt, Math.min(index, index + delta)));
  focusGanttRow(core, series[index].id);
}

/** The last row stays. */
export function ganttDeleteRow(core: EditorCore, index: number) {
  const { series } = core.document.drawn.table;
  if (series.length < 2 || !series[index]) return;
  // The selection is cleared only if something in this row is selected, and before the row
  // disappears.
  if (core.selection.focused.some(({ context }) => context.seriesIndex === index)) core.selection.clear();
  commitGanttModel(core, ({ table, gantt }) => deleteGanttRow(table, gantt, index));
}

/** The row of the selected name, cell, bar or milestone. */
export const focusedGanttRowIndex = ({ selection }: EditorCore) => selection.primary?.context.seriesIndex;

function focusGanttRow(core: EditorCore, rowId: string) {
  selectAfterEdit(core, graphicId.gantt("row", rowId));
  core.stage.root.focus({ preventScroll: true });
}
