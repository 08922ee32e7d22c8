import { samePlain } from "../../base/plainCopy";
import type { Table } from "../../kernel/model/chartModel";
import type { SheetTable } from "../../sheetGrid/chartTable/readBack";
import type { CellPos } from "../../sheetGrid/gridTypes";
import { debugLog } from "../../ui/debugState";
import { CONTROLS_LOG_SCOPE, frameButton, shieldFromFrame } from "./frameControls";
import { SheetPanel, type SheetPanelOptions } from "./sheetPanel";

export interface SheetControlOptions extends Pick<SheetPanelOptions, "onFill" | "getSpec"> {
  getTable(): Table;
  /** Applies a table from the panel to the chart, before it returns. */
  onApply(table: SheetTable): void;
  title?: string;
  /** Puts an "Open Sheets" button under the frame. */
  showButton?: boolean;
}

export interface SheetControl {
  open(activeCell?: CellPos): void;
  close(): void;
  isOpen(): boolean;
  /** Call it after every redraw of the chart: the grid is refilled only when the table has changed elsewhere. */
  updateTable(table: Table): void;
  /** Applies a cell that is still being typed. */
  commitEdit(): void;
  /** The table with that cell; nothing while none is being typed. */
  typedTable(): SheetTable | undefined;
  dispose(): void;
}

/** Opens, refreshes and closes the one datasheet panel of a chart. */
export function createSheetControl(frame: HTMLElement, options: SheetControlOptions): SheetControl {
  const { getTable, onApply, onFill, title = "Edit Data", showButton = false } = options;
  let panel: SheetPanel | undefined;
  /** The chart's table when panel and chart last agreed. */
  let exchanged: Table | undefined;

  const close = () => {
    panel?.close();
    panel = undefined;
  };
  const open = (activeCell?: CellPos) => {
    close();
    debugLog(CONTROLS_LOG_SCOPE, "Opening sheet panel");
    exchanged = getTable();
    panel = new SheetPanel({
      title,
      table: exchanged,
      activeCell,
      returnFocus: frame,
      getSpec: options.getSpec,
      onFill,
      onClose: close,
      onChange(table) {
        // An agenda is redrawn before `onApply` returns.
        exchanged = undefined;
        onApply(table);
        exchanged = getTable();
      },
    });
  };
  const button = showButton ? frame.appendChild(openButton(() => (panel ? close() : open()))) : undefined;

  return {
    open,
    close,
    isOpen: () => panel !== undefined,
    updateTable(table) {
      if (!panel || !exchanged || samePlain(table, exchanged)) return;
      exchanged = table;
      panel.update(table);
    },
    commitEdit: () => panel?.commitEdit(),
    typedTable: () => panel?.typedTable(),
    dispose() {
      close();
      button?.remove();
    },
  };
}

function openButton(toggle: () => void): HTMLElement {
  const button = frameButton("Open Sheets", "Edit Data");
  shieldFromFrame(button, "Sheet control pointerdown");
  button.addEventListener("click", () => {
    debugLog(CONTROLS_LOG_SCOPE, "Sheet control click");
    toggle();
  });
  return button;
}
