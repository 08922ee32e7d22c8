import type { CellPos, CellRect, GridSelection, SheetGridOptions } from "../gridTypes";
import type { SheetModel } from "../model/sheetModel";
import type { GridGeometry } from "./geometry";
import type { GridElements } from "./gridElements";

/** The range last copied or cut, which the marquee shows. */
export interface ClipMark {
  readonly rect: CellRect;
  readonly cut: boolean;
  /** The text on the clipboard. */
  readonly text: string;
}

/** The members of a grid that edits of its content need. */
export interface EditedSheet {
  readonly options: SheetGridOptions;
  readonly model: SheetModel;
  selection?: GridSelection;
  clipMark?: ClipMark;
  /** Call it after a change of the content: it recalculates, notifies the host and redraws. */
  changed(): void;
}

/** The state that the features of one grid share. They change the fields and then call `redraw` or `changed`. */
export interface GridState extends EditedSheet {
  readonly elements: GridElements;
  /** Aborted when the grid is destroyed. */
  readonly signal: AbortSignal;
  frozen: { rows: number; cols: number };
  /** Rows and columns drawn beyond the visible ones, on each side. */
  overscan: number;
  /** The cell whose editor is open. */
  editing?: CellPos;
  /** The selection that an edit, Tab or Enter has moved to. Both keys move on from it. */
  movedTo?: GridSelection;
  /** The column where a row of such moves began: Enter returns to it. */
  firstCol: number;
  /** The selection of a press on a cell. Tab moves on from it, too; from any other, it leaves the grid. */
  pressed?: GridSelection;
  /** The cells being pointed into the formula that is edited. */
  pointed?: { anchor: CellPos; active: CellPos };
  /** The area that a running fill drag covers. */
  fillGhost?: CellRect;
  /** Measures the page: call it before writing styles, not between writes. */
  geometry(): GridGeometry;
  redraw(): void;
}
