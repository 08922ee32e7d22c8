import { samePlain } from "../../base/plainCopy";
import type { CellRect, GridData } from "../gridTypes";
import { displayedText, rectHolds } from "../model/cellStore";
import { adaptedText, boundedSelection, growRowForCell, isLockedCell, writeCell } from "./edits";
import type { EditedSheet, GridState } from "./gridState";
import { parseTsv, serializeTsv } from "./tsv";
import { webTable } from "./webTable";

/** Copy, cut and paste of the page, while the grid has the focus and no edit is open. */
export function listenToClipboard(grid: GridState): void {
  const { host } = grid.elements;
  const listen = (type: "copy" | "cut" | "paste", act: (data: DataTransfer) => boolean) =>
    document.addEventListener(
      type,
      (event) => {
        const isOurs = !grid.editing && grid.selection && host.contains(document.activeElement);
        if (isOurs && event.clipboardData && act(event.clipboardData)) event.preventDefault();
      },
      // Ahead of the page's own listeners, which can then see that the event is taken.
      { signal: grid.signal, capture: true },
    );
  for (const type of ["copy", "cut"] as const) {
    listen(type, (data) => {
      data.setData("text/plain", markSelection(grid, type === "cut"));
      return true;
    });
  }
  listen("paste", (data) => {
    const hasText = data.types.includes("text/plain");
    if (!hasText) return false;
    const rows = parseTsv(data.getData("text/plain"));
    const isRagged = rows.some(({ length }) => length !== rows[0].length);
    paste(grid, (isRagged && webTable(data.getData("text/html"))) || rows);
    return true;
  });
}

/** Shows the marquee around the selection and returns its values as text. A cut removes nothing until it is pasted. */
export function markSelection(grid: GridState, cut: boolean): string {
  const rect = boundedSelection(grid);
  const text = serializeRect(grid, rect);
  grid.clipMark = { rect, cut, text };
  grid.redraw();
  return text;
}

/** More cells than this can only be the empty space around a stray cell far out; rows then end with their last text. */
const MAX_PADDED_CELLS = 5_000_000;

function serializeRect({ model }: EditedSheet, rect: CellRect): string {
  const [height, width] = [rect.r1 - rect.r0 + 1, rect.c1 - rect.c0 + 1];
  const padding = height * width > MAX_PADDED_CELLS ? 0 : width;
  const rows: GridData = Array.from({ length: height }, () => new Array<string>(padding).fill(""));
  for (const { r, c, cell } of model.storedCells(rect)) {
    const row = rows[r - rect.r0];
    while (row.length < c - rect.c0) row.push("");
    row[c - rect.c0] = displayedText(cell);
  }
  return serializeTsv(rows);
}

export function paste(grid: EditedSheet, copied: GridData): void {
  if (copied.length === 0) return;
  const { model, options } = grid;
  const selected = boundedSelection(grid);
  const { r0, c0 } = selected;
  const isSingle = copied.length === 1 && copied[0].length === 1;
  const at = { r: r0, c: c0 };
  const cutSource = cutSourceOf(grid, copied);
  // A cut cell is moved as it is; any other single text is meant as if it were typed.
  const single = () => (cutSource ? copied : [[adaptedText(grid, at, copied[0][0])]]);

  // What the host changes in the sheet for the block is undone with it.
  model.batch(() => {
    const rows = isSingle ? single() : (options.adaptPaste?.(copied, at) ?? copied);
    const width = rows.reduce((widest, row) => Math.max(widest, row.length), 0);
    const r1 = Math.min(r0 + rows.length, model.maxRows) - 1;
    const area = isSingle ? selected : { r0, c0, r1, c1: Math.min(c0 + width, model.maxCols) - 1 };
    for (let r = r0; r <= area.r1; r++) {
      const lastCol = isSingle ? area.c1 : Math.min(area.c1, c0 + rows[r - r0].length - 1);
      for (let c = c0; c <= lastCol; c++) {
        const text = isSingle ? rows[0][0] : rows[r - r0][c - c0];
        if (text === undefined || isLockedCell(grid, r, c)) continue;
        writeCell(grid, r, c, text);
        growRowForCell(grid, r, text);
      }
    }
    for (const { r, c } of cutSource ? model.storedCells(cutSource) : []) {
      if (!rectHolds(area, r, c)) writeCell(grid, r, c, "");
    }
  });
  grid.clipMark = undefined;
  grid.changed();
}

/** The cut range, provided that it is what is pasted: the clipboard or its cells may have changed since. */
function cutSourceOf(grid: EditedSheet, pasted: GridData): CellRect | undefined {
  const mark = grid.clipMark;
  const isMoved =
    mark?.cut && samePlain(pasted, parseTsv(mark.text)) && serializeRect(grid, mark.rect) === mark.text;
  return isMoved ? mark.rect : undefined;
}
