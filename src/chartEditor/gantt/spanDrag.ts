// The handle under a selected text cell, which draws the cell out over the empty ones below it.

import { clamp } from "../../base/clamp";
import { ganttLayoutOf, nearestGanttRowEnd } from "../../chart/gantt/ganttHit";
import { ganttSpanRect } from "../../chart/gantt/ganttLayoutTypes";
import { renderGanttSpanHandle } from "../../chartView/overlay/ganttSpanHandle";
import { type PointKey, pointKey } from "../../kernel/model/chartModel";
import { ganttColumnKinds } from "../../kernel/values/ganttItems";
import { ganttCellSpans, maxGanttCellSpan } from "../../models/gantt/ganttCells";
import type { Drag, EditorCore } from "../core/editorCore";
import { commitGanttModel, onlySelectedGanttPart, rowIndexOf } from "./editGantt";

interface SpanCell {
  key: PointKey;
  row: number;
  column: number;
  /** How many rows it reaches over, and how many it could. */
  rows: number;
  /**
   * Upper bound for a drag, from maxGanttCellSpan.
   */
  limit: number;
}

export function showGanttSpanHandle(core: EditorCore) {
  const { view } = core.stage.chart;
  // Set only during a drag. It then takes the place of the cell's own span, so the handle follows
  // the pointer while the document is still unchanged.
  let draggedRows: number | undefined;
  let isShown = false;

  // Draws the handle at the middle of the cell's lower edge. Without a suitable cell or layout it
  // removes the handle, but only if one was shown, so frequent events cause no needless work.
  function updateGanttSpanHandle() {
    const cell = focusedGanttSpanCell(core);
    const drawn = cell && ganttLayoutOf(view.svg);
    const box = drawn && ganttSpanRect(drawn.layout, cell.row, draggedRows ?? cell.rows, cell.column);
    if (box) {
      renderGanttSpanHandle(view, {
        x: box.x + box.width / 2,
        y: box.y + box.height + drawn.captionTop,
        dragging: draggedRows !== undefined,
        onPointerDown: (press) => core.gestures.track(press, beginGanttSpanDrag, { thresholdPx: 0 }),
      });
    } else if (isShown) {
      renderGanttSpanHandle(view, null);
    }
    isShown = Boolean(box);
  }

  function beginGanttSpanDrag(): Drag | undefined {
    const cell = focusedGanttSpanCell(core);
    if (!cell) return undefined;
    let rows = cell.rows;
    const cancel = () => {
      draggedRows = undefined;
    };
    return {
      move(_, { clientX, clientY }) {
        const last = nearestGanttRowEnd(view.svg, clientX, clientY) ?? cell.row;
        // Counts from the cell's own row, both ends included. From row 2 to row 5 that is 4 rows,
        // which a limit of 3 cuts to 3; a pointer above the cell gives 1.
        rows = draggedRows = clamp(last - cell.row + 1, 1, cell.limit);
      },
      drop() {
        // Ends the preview first; the result survives in rows. An unchanged span then leaves
        // without an edit.
        cancel();
        if (rows === cell.rows) return;
        // The document drops a span of one row.
        commitGanttModel(core, ({ gantt }) => ({
          gantt: { ...gantt, cellSpans: { ...gantt.cellSpans, [cell.key]: rows } },
        }));
        core.flush();
      },
      cancel,
    };
  }

  // The handle depends on the selection, the drawn layout and the drag, so it is placed again
  // whenever one of these changes.
  for (const event of ["selection", "painted", "dragged", "gesture"] as const)
    core.on(event, updateGanttSpanHandle);
}

function focusedGanttSpanCell({ selection, document }: EditorCore): SpanCell | undefined {
  const part = onlySelectedGanttPart(selection);
  const { table, spec } = document.drawn;
  const { gantt } = spec;
  if (part?.part !== "text" || !gantt) return undefined;
  const { seriesId, column } = part;
  const key = pointKey(seriesId, column);
  const row = rowIndexOf(table, seriesId);
  // A cell with an entry in cellKinds, such as a checkbox, gets no handle even in a text column.
  if (row < 0 || ganttColumnKinds(table, gantt)[column] !== "text" || gantt.cellKinds?.[key])
    return undefined;
  // A cell without a recorded span covers just its own row.
  const rows = ganttCellSpans(table, gantt).spans.get(key) ?? 1;
  return { key, row, column, rows, limit: maxGanttCellSpan(table, gantt, row, column) };
}
