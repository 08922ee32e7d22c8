import { tableColumnCount } from "../../deck/model/tableColumnCount";
import { isElement } from "../../ui/focus/focus";
import type { SlideCanvas } from "../canvas/slideCanvas";
import type { StudioController } from "../studioController";

export interface CellPosition {
  row: number;
  column: number;
}

export interface CellFocus {
  /** Nothing unless a table is all that is selected, and one of its cells was pressed. */
  readonly current: CellPosition | undefined;
  set(cell: CellPosition | undefined): void;
  /** Marks the cell on the slide, which is drawn anew with every change. */
  mark(): void;
}

const MARK = "pvs-ctx-cell";

/**
 * The cell that table commands are about. The press that selects a table is not one on its cell, the next one is;
 * editing on to other cells takes the focus along.
 */
export function trackCellFocus(
  controller: StudioController,
  canvas: SlideCanvas,
  onChange: () => void,
): CellFocus {
  let focused: { id: string; cell: CellPosition } | undefined;
  const isOnlySelected = (id: string) => {
    const { selection } = controller.state;
    return selection.length === 1 && selection[0] === id;
  };
  /** The selection is another one, or undo took the cell away. */
  const forgetLost = () => {
    const [table] = controller.elements();
    const isThere =
      focused &&
      isOnlySelected(focused.id) &&
      table?.kind === "table" &&
      focused.cell.row < table.rows.length &&
      focused.cell.column < tableColumnCount(table);
    if (!isThere) focused = undefined;
  };
  controller.on("state", forgetLost);
  controller.on("deck", forgetLost);
  const focus: CellFocus = {
    get current() {
      return focused?.cell;
    },
    set: (cell) => {
      const [id] = controller.state.selection;
      focused = cell && { id, cell };
    },
    mark: () => {
      for (const marked of canvas.el.querySelectorAll(`.${MARK}`)) marked.classList.remove(MARK);
      const cell = focus.current;
      if (!cell || !focused) return;
      const selector = `[data-row="${cell.row}"][data-col="${cell.column}"]`;
      canvas.nodeFor(focused.id)?.querySelector(selector)?.classList.add(MARK);
    },
  };
  const follow = ({ target }: Event) => {
    const node = target && isElement(target) ? target.closest<HTMLElement>("[data-row][data-col]") : null;
    const id = node?.closest<HTMLElement>("[data-el-id]")?.dataset.elId;
    const before = focus.current;
    const isCell = node && id && isOnlySelected(id);
    focused = isCell
      ? { id, cell: { row: Number(node.dataset.row), column: Number(node.dataset.col) } }
      : undefined;
    if (before?.row !== focused?.cell.row || before?.column !== focused?.cell.column) onChange();
  };
  canvas.el.addEventListener("pointerdown", follow, { capture: true });
  canvas.el.addEventListener("focusin", (event) => {
    if (canvas.isEditing()) follow(event);
  });
  return focus;
}
