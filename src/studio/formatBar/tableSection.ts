// The bar for a table. Commands are about the cell in focus; without one, about all cells or the last line.

import type { TableBorder, TableCell, TableElement } from "../../deck/model/schemas";
import { tableColumnCount } from "../../deck/model/tableColumnCount";
import {
  deleteTableColumn,
  deleteTableRow,
  insertTableColumn,
  insertTableRow,
  type TablePatch,
} from "../../deck/tableEdits";
import { measureText } from "../../slides/render/measureText";
import { renderTableElement } from "../../slides/render/tableElement";
import type { SlideCanvas } from "../canvas/slideCanvas";
import { type ElementPatch, patchSelection } from "../elements/elementCommands";
import type { StudioController } from "../studioController";
import type { BarItem } from "./barControls";
import type { CellFocus, CellPosition } from "./cellFocus";
import type { LineControl } from "./linePanels";
import { borderPanel } from "./shapeSection";
import { buildSwatchGrid, type ColorControl } from "./swatchPanel";

const DEFAULT_SIZE = 11;
const [SMALLEST, LARGEST] = [7, 24];

export interface TableSectionParts {
  controller: StudioController;
  canvas: SlideCanvas;
  focus: CellFocus;
}

export function tableItems(parts: TableSectionParts, table: TableElement): BarItem[] {
  return [
    ...lineItems(parts, table),
    "separator",
    ...cellItems(parts, table),
    "separator",
    ...sizeItems(parts.controller, table),
  ];
}

interface LineEdit {
  patch: TablePatch;
  /** The focused cell after the edit, or the one that replaces it. */
  focus: CellPosition;
  /** Index of the drawn row whose height the table gains (`grows`) or loses (`shrinks`). */
  grows?: number;
  shrinks?: number;
}

function lineItems({ controller, canvas, focus }: TableSectionParts, table: TableElement): BarItem[] {
  const rowCount = table.rows.length;
  const columnCount = tableColumnCount(table);
  const { row, column } = focus.current ?? { row: rowCount - 1, column: columnCount - 1 };
  const firstBodyRow = table.header ? 1 : 0;

  const edit = ({ patch, focus: next, grows, shrinks }: LineEdit) => {
    const drawn = canvas.nodeFor(table.id)?.querySelector("table");
    const change = (drawn && grows !== undefined && rowHeight(drawn, grows)) || 0;
    const loss = (drawn && shrinks !== undefined && rowHeight(drawn, shrinks)) || 0;
    const h = drawn && Math.round((drawn.offsetHeight + change - loss) * 10) / 10;
    if (focus.current) focus.set(next);
    patchTable(controller, () => ({ ...patch, ...(h && change !== loss && { h }) }));
  };
  const above = Math.max(firstBodyRow, row);
  return [
    {
      icon: "rowAbove",
      label: "Insert row above",
      run: () =>
        edit({ patch: insertTableRow(table, above), focus: { row: above + 1, column }, grows: above }),
    },
    {
      icon: "rowBelow",
      label: "Insert row below",
      run: () => edit({ patch: insertTableRow(table, row + 1), focus: { row, column }, grows: row }),
    },
    {
      icon: "columnLeft",
      label: "Insert column left",
      run: () => edit({ patch: insertTableColumn(table, column), focus: { row, column: column + 1 } }),
    },
    {
      icon: "columnRight",
      label: "Insert column right",
      run: () => edit({ patch: insertTableColumn(table, column + 1), focus: { row, column } }),
    },
    {
      icon: "rowDelete",
      label: "Delete row",
      isDisabled: rowCount === 1,
      run: () =>
        edit({
          patch: deleteTableRow(table, row),
          focus: { row: Math.min(row, rowCount - 2), column },
          shrinks: row,
        }),
    },
    {
      icon: "columnDelete",
      label: "Delete column",
      isDisabled: columnCount === 1,
      run: () =>
        edit({
          patch: deleteTableColumn(table, column),
          focus: { row, column: Math.min(column, columnCount - 2) },
        }),
    },
    {
      icon: "headerRow",
      label: "Header row",
      isActive: table.header,
      run: () => patchTable(controller, ({ header }) => ({ header: !header })),
    },
  ];
}

/** In points, independent of the zoom. Beyond the last row, returns the height of the last one. */
function rowHeight(drawn: HTMLTableElement, index: number): number {
  const row = drawn.rows[Math.min(index, drawn.rows.length - 1)];
  return row?.offsetHeight || drawn.offsetHeight / drawn.rows.length;
}

function cellItems({ controller, focus }: TableSectionParts, table: TableElement): BarItem[] {
  /** The look of the cell in focus, else of the first one. */
  const shownCell = (): TableCell => {
    const now = controller.elements().find((element) => element.id === table.id);
    const shown = now?.kind === "table" ? now : table;
    return shown.cells?.[targetKeys(shown, focus.current)[0]] ?? {};
  };
  const patchCells = (patchOf: (cell: TableCell) => TableCell) =>
    patchTable(controller, (now) => ({ cells: changedCells(now, focus.current, patchOf) }));
  const { rule } = controller.deck.theme.colors;
  const setFill = (color: string) =>
    patchCells(({ fill: _, ...cell }) => (color === "none" ? cell : { ...cell, fill: color }));

  const fill: ColorControl = {
    current: () => shownCell().fill ?? "none",
    noneLabel: "No fill",
    onPick: setFill,
  };
  const setBorders = (change: (border: NonNullable<TableBorder>) => TableBorder) =>
    patchCells((cell) => {
      const border = change(cell.borders?.t ?? { color: rule, width: 1 });
      return { ...cell, borders: { t: border, r: border, b: border, l: border } };
    });
  const borderColor: ColorControl = {
    current: () => shownCell().borders?.t?.color ?? "none",
    noneLabel: "No line",
    onPick: (color) =>
      setBorders((border) => (color === "none" ? null : { ...border, color, width: border.width || 1 })),
  };
  const borderLine: LineControl = {
    current: () => {
      const { color = "none", width = 0, dash } = shownCell().borders?.t ?? {};
      return { color, width, dash };
    },
    minWidth: 0,
    onWidth: (width) => setBorders((border) => (width === 0 ? null : { ...border, width })),
    onDash: (dash) => setBorders(({ dash: _, ...border }) => (dash ? { ...border, dash } : border)),
  };
  const { align } = shownCell();
  const alignment = (value: "left" | "center" | "right", label: string): BarItem => ({
    icon: ({ left: "textAlignLeft", center: "textAlignCenter", right: "textAlignRight" } as const)[value],
    label,
    isActive: align === value,
    run: () => patchCells((cell) => ({ ...cell, align: value })),
  });
  return [
    {
      icon: "fillColor",
      label: "Cell fill",
      color: fill.current(),
      panel: (button) => buildSwatchGrid(controller, button, fill),
    },
    {
      icon: "borderColor",
      label: "Cell border",
      color: borderColor.current(),
      panel: (button) => borderPanel(controller, button, borderColor, borderLine),
    },
    "separator",
    alignment("left", "Align left"),
    alignment("center", "Align centre"),
    alignment("right", "Align right"),
  ];
}

function sizeItems(controller: StudioController, { style }: TableElement): BarItem[] {
  const size = style.fontSize ?? DEFAULT_SIZE;
  const { theme } = controller.deck;
  /** The frame follows the rows. Cells that are larger or smaller than others stay so. */
  const setSize = (fontSize: number) =>
    patchTable(controller, (table) => {
      const fontFamily = table.style.fontFamily ?? theme.fontBody;
      const cells = changedCells(table, undefined, (cell) =>
        cell.fontSize ? { ...cell, fontSize: (cell.fontSize * fontSize) / size } : cell,
      );
      const style = { ...table.style, fontSize, fontFamily };
      const drawn = renderTableElement({ ...table, cells, style }, theme);
      const h = Math.round(measureText(drawn, (heightAt) => heightAt(table.w)) * 10) / 10;
      return { style: { fontSize }, ...(table.cells && { cells }), h };
    });
  const resize = (step: -1 | 1) => () => setSize(Math.min(LARGEST, Math.max(SMALLEST, size + step)));
  return [
    { icon: "minus", label: "Smaller", run: resize(-1) },
    { value: size, label: "Text size" },
    { icon: "plus", label: "Larger", run: resize(1) },
  ];
}

function patchTable(controller: StudioController, patchOf: (table: TableElement) => ElementPatch): void {
  patchSelection(controller, (element) => (element.kind === "table" ? patchOf(element) : undefined));
}

function changedCells(
  table: TableElement,
  focus: CellPosition | undefined,
  patchOf: (cell: TableCell) => TableCell,
): Record<string, TableCell> {
  const cells = { ...table.cells };
  for (const key of targetKeys(table, focus)) cells[key] = patchOf(cells[key] ?? {});
  return Object.fromEntries(Object.entries(cells).filter(([, cell]) => Object.keys(cell).length > 0));
}

/** The cell in focus, else every cell that isn't covered by a merged one. */
function targetKeys(table: TableElement, focus: CellPosition | undefined): string[] {
  if (focus) return [`${focus.row},${focus.column}`];
  const columns = Array.from({ length: tableColumnCount(table) }, (_, column) => column);
  return table.rows
    .flatMap((_, row) => columns.map((column) => `${row},${column}`))
    .filter((key) => !table.cells?.[key]?.covered);
}
