import { samePlain } from "../../base/plainCopy";
import type { Table } from "../../kernel/model/chartModel";
import { buildTableFromSheet, type SheetTable } from "../../sheetGrid/chartTable/readBack";
import { buildGridData, flipSheet } from "../../sheetGrid/chartTable/sheetData";
import { type ChartSheetHost, sheetGridOptions } from "../../sheetGrid/chartTable/sheetOptions";
import { SheetReading } from "../../sheetGrid/chartTable/sheetReading";
import { type FormulaBarHandle, mountFormulaBar } from "../../sheetGrid/formulaBar";
import { createSheetGrid } from "../../sheetGrid/grid/sheetGrid";
import type { CellPos, GridContent, GridData, SheetGridHandle } from "../../sheetGrid/gridTypes";
import { element } from "../../ui/element";
import { returnFocusTo } from "../../ui/focus/modalFocus";
import { showToast } from "../../ui/messages/toast";
import { stopEvent } from "../../ui/stopEvent";
import { mountPanelFrame } from "./sheetPanelFrame";
import { injectSheetPanelStyles } from "./sheetPanelStyles";

export interface SheetPanelOptions extends Pick<ChartSheetHost, "getSpec"> {
  title: string;
  table: Table;
  activeCell?: CellPos;
  /** Gets the focus when the panel closes while it has it. */
  returnFocus?: HTMLElement;
  /** The whole new table, after each change made in the panel. */
  onChange(table: SheetTable): void;
  /** The grid has been filled from the chart. Its former content can't be restored by an undo any more. */
  onFill?(): void;
  /** The user has pressed the close button. */
  onClose(): void;
}

const FIRST_COLUMN_WIDTH_PX = 160;

/** A value typed far from the data adds no more empty categories than this. */
const MAX_EMPTY_LINES = 50;

/** Drawing more values than this would hang the page for minutes. */
const MAX_CHART_CELLS = 20_000;

/** The floating window in which a chart's table is edited. */
export class SheetPanel {
  readonly #options: SheetPanelOptions;
  readonly #lifetime = new AbortController();
  readonly #root: HTMLElement;
  readonly #formulaBar: FormulaBarHandle;
  readonly #grid: SheetGridHandle;
  #table: Table;
  #reading: SheetReading;
  /** The texts from which `#table` was read. */
  #data: GridData = [];
  /** A chart that arrives larger than the limit can still be edited. */
  #maxCells = MAX_CHART_CELLS;

  constructor(options: SheetPanelOptions) {
    injectSheetPanelStyles();
    const { signal } = this.#lifetime;
    this.#options = options;
    this.#table = options.table;
    this.#reading = new SheetReading(options.table);

    const close = element("button", "pv-sheet-panel__close", "×");
    Object.assign(close, { type: "button", ariaLabel: "Close" });
    const head = element(
      "div",
      "pv-sheet-panel__head",
      element("h2", "pv-sheet-panel__title", options.title),
      close,
    );
    const barHost = element("div", "pv-sheet-panel__formulabar");
    const gridHost = element("div", "pv-sheet-panel__grid");
    this.#root = element("div", "pv-sheet-panel", head, barHost, gridHost);
    Object.assign(this.#root, { role: "dialog", ariaLabel: options.title });
    this.#root.dataset.qdNoDrag = "true";
    for (const type of ["keydown", "keyup", "keypress", "pointerdown", "mousedown"]) {
      this.#root.addEventListener(type, stopEvent, { signal });
    }
    const closeByButton = () => {
      this.close();
      options.onClose();
    };
    close.addEventListener("click", closeByButton, { signal });
    mountPanelFrame(this.#root, head, signal);

    this.#formulaBar = mountFormulaBar(barHost);
    this.#grid = createSheetGrid(gridHost, {
      ...this.#chartOptions(),
      menuHost: this.#root,
      onChange: () => this.#readBack(),
      onActiveCellChange: this.#formulaBar.onActiveCellChange,
      onEditInput: this.#formulaBar.onEditInput,
    });
    this.#formulaBar.attachGrid(this.#grid);
    this.#grid.setColWidth(0, FIRST_COLUMN_WIDTH_PX);
    this.update(options.table);
    // Filled by now: in the page, each step would lay the grid out anew.
    document.body.append(this.#root);
    if (options.activeCell) this.#grid.selectCell(options.activeCell.r, options.activeCell.c);
    gridHost.focus({ preventScroll: true });
  }

  /** Refills the grid, without calling `onChange`. Its formulas and its undo history end here. */
  update(table: Table): void {
    this.#table = table;
    this.#grid.setFrozen(this.#chartOptions().frozenRows ?? 0, 1);
    this.#data = buildGridData(table);
    this.#grid.setData(this.#data);
    const content = this.#content();
    this.#data = content.data;
    this.#reading = new SheetReading(table, content);
    this.#options.onFill?.();
    this.#maxCells = Math.max(MAX_CHART_CELLS, areaOf(this.#data));
  }

  /** The table that `onChange` would get if the user left the cell that is being typed; nothing without one. */
  typedTable(): SheetTable | undefined {
    const content = this.#grid.getTypedContent({ maxGap: MAX_EMPTY_LINES });
    if (!content || areaOf(content.data) > this.#maxCells) return undefined;
    return buildTableFromSheet(content.data, this.#table, this.#reading.copy(), content);
  }

  /** Ends the edit of a cell as if the user had left it. */
  commitEdit(): void {
    this.#grid.commitEdit();
  }

  /** A cell that is being typed is reported first. Doesn't call `onClose`. */
  close(): void {
    if (this.#lifetime.signal.aborted) return;
    this.commitEdit();
    if (this.#root.contains(document.activeElement)) returnFocusTo(this.#options.returnFocus);
    this.#lifetime.abort();
    this.#grid.destroy();
    this.#formulaBar.destroy();
    this.#root.remove();
  }

  #chartOptions() {
    return sheetGridOptions({
      getTable: () => this.#table,
      getData: () => this.#data,
      getSpec: this.#options.getSpec,
      onFlip: () => {
        this.#grid.flip(() => {
          this.#table = flipSheet(this.#table);
        });
        this.#grid.selectCell(0, 0);
      },
    });
  }

  #content(): GridContent {
    return this.#grid.getContent({ maxGap: MAX_EMPTY_LINES });
  }

  #readBack(): void {
    const content = this.#content();
    const { data } = content;
    // Reading gives the cells the formats of their texts, so a resized column alone must not be read.
    if (samePlain(data, this.#data)) return;
    if (areaOf(data) > this.#maxCells) {
      this.#grid.revertChange();
      // The sheet may have been swapped for what was pasted. Now it lies as before, and so must the chart's table.
      this.#readBack();
      const message = `That is more than a chart can show. Keep the data within ${MAX_CHART_CELLS.toLocaleString("en")} cells.`;
      showToast({ look: "snackbar", variant: "error", message, durationMs: 5200 });
      return;
    }
    this.#data = data;
    const table = buildTableFromSheet(data, this.#table, this.#reading, content);
    this.#table = table;
    this.#options.onChange(table);
  }
}

const areaOf = (data: GridData) => data.length * (data[0]?.length ?? 0);
