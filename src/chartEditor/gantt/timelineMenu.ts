// The context menu of the empty timeline.

import {
  addGanttBracket,
  addGanttDateLine,
  addGanttRowBracket,
  addGanttShade,
  insertGanttBar,
  insertGanttChevron,
  insertGanttMilestone,
} from "../../chartToolbar/commands/ganttInserts";
import { ganttColumnKinds } from "../../kernel/values/ganttItems";
import { addGanttColumn, deleteGanttColumn } from "../../models/gantt/ganttEdits";
import type { ClientPoint, EditorCore } from "../core/editorCore";
import type { CaptionInlineEdit } from "../text/captionInlineEdit";
import { closeGanttContextMenu, type GanttMenuItem, openGanttContextMenu } from "./contextMenu";
import { commitGanttModel } from "./editGantt";
import { insertInRow, timelineHit } from "./placement";
import { ganttDeleteRow, ganttInsertRow } from "./rows";

/** Returns false on other charts. */
export function showGanttContextMenu(
  core: EditorCore,
  captions: CaptionInlineEdit,
  point: ClientPoint,
): boolean {
  const hit = timelineHit(core, point);
  if (!hit) return false;
  const { seriesIndex: row, date } = hit;
  const items = newItems(core, row, date);
  // Row and column entries appear only when the point lies on a row; elsewhere the menu ends with
  // the insertions.
  if (row !== null) {
    items.push(
      { label: "Insert row below", separatorAbove: true, run: () => ganttInsertRow(core, captions, row) },
      { label: "Delete row", run: () => ganttDeleteRow(core, row) },
      { ...columnItem(core, "Responsible"), separatorAbove: true },
      columnItem(core, "Remark"),
    );
  }
  openGanttContextMenu(point.clientX, point.clientY, items, () => {
    // The field for a new row's name would close if it lost the focus.
    if (!captions.isEditing()) core.stage.root.focus({ preventScroll: true });
  });
  return true;
}

/** The entries name rows and columns by their places, which an undo may change. */
export function closeGanttMenuOnChange(core: EditorCore) {
  core.on("rendered", closeGanttContextMenu);
  // Closes the menu together with the editor, whose core its entries still hold.
  core.signal.addEventListener("abort", closeGanttContextMenu);
}

function newItems(core: EditorCore, row: number | null, date: Date): GanttMenuItem[] {
  // Wraps an insertion as a menu action for the clicked row and date. Without a row the action
  // does nothing.
  const inRow = (insert: typeof insertGanttMilestone) => () => {
    if (row !== null) insertInRow(core, insert, row, date);
  };
  // For things that span the timeline and need a date but no row, so they work anywhere on it.
  const onTimeline = (add: typeof addGanttShade) => () =>
    commitGanttModel(core, ({ gantt }) => ({ gantt: add(gantt, date) }));
  // addGanttRowBracket returns only the settings, while insertInRow expects a table as well. The
  // wrapper hands the table through unchanged, so brackets also get the longer calendar.
  const rowBracket = inRow((table, ...place) => ({ table, gantt: addGanttRowBracket(table, ...place) }));
  return [
    { label: "New bar", run: inRow(insertGanttBar) },
    { label: "New process", run: inRow(insertGanttChevron) },
    { label: "New milestone", run: inRow(insertGanttMilestone) },
    { label: "New bracket", run: row === null ? onTimeline(addGanttBracket) : rowBracket },
    { label: "New shade", run: onTimeline(addGanttShade) },
    { label: "New date line", run: onTimeline(addGanttDateLine) },
  ];
}

function columnItem(core: EditorCore, header: string): GanttMenuItem {
  // Looked up once, when the menu is built, so label and action agree: -1 offers to add the
  // column, any other index to remove exactly that one. Closing the menu on each rendering keeps
  // the index valid.
  const column = ganttLabelColumnIndex(core, header);
  return {
    label: `${column < 0 ? "Add" : "Remove"} ${header} column`,
    run() {
      // The selection names its cells by their columns, and those behind this one move up.
      if (column >= 0) core.selection.clear();
      commitGanttModel(core, ({ table, gantt }) =>
        column < 0 ? addGanttColumn(table, gantt, "text", header) : deleteGanttColumn(table, gantt, column),
      );
    },
  };
}

/**
 * Finds the first text column with this heading, or -1. Case and outer spaces don't count, so "
 * remark " matches "Remark", but a column of another kind with the same heading doesn't.
 */
function ganttLabelColumnIndex({ document }: EditorCore, header: string): number {
  const { table, spec } = document.drawn;
  return ganttColumnKinds(table, spec.gantt).findIndex(
    (kind, column) =>
      kind === "text" && table.categories[column].trim().toLowerCase() === header.toLowerCase(),
  );
}
