// Edits one cell of a table. Tab moves to the next.

import { findElement, slideNumber } from "../../../deck/model/slideReads";
import { EditedElement } from "../../editedElement";
import { DRAFT_MS } from "../../openEditors";
import type { CanvasParts } from "../canvasParts";
import { type CellPlace, cellText, movedCell, withCellText } from "./cellPlaces";
import { attachRichTextEditor } from "./richTextEditor";

export function startCellEdit(parts: CanvasParts, elementId: string, cell: HTMLElement): void {
  const { controller, view, field } = parts;
  const slide = controller.slide();
  const table = slide && findElement(slide, elementId);
  if (!slide || table?.kind !== "table" || parts.isDoing("cell")) return;
  let place: CellPlace = { row: Number(cell.dataset.row), column: Number(cell.dataset.col) };
  const markupBefore = cellText(table, place);
  let written = markupBefore;
  const drawn = cell.closest("table");
  const heightBefore = drawn?.offsetHeight ?? 0;
  const listening = new AbortController();
  const { signal } = listening;
  const end = parts.begin("cell");

  const edited = new EditedElement(controller, slide, table);
  let draftTimer: number | undefined;
  cell.classList.add("is-editing");
  const editor = attachRichTextEditor(cell, {
    text: markupBefore,
    bulleted: false,
    style: {},
    theme: controller.deck.theme,
    page: slideNumber(controller.deck, slide),
    zoom: () => view.zoom,
    selectAll: true,
    onInput: () => {
      draftTimer ??= window.setTimeout(keepDraft, DRAFT_MS);
    },
  });
  const before = editor.text();
  /** Writes what was typed since the last time. Returns false if there is nothing to write. */
  const write = (): boolean => {
    // A cell of one line stays one, whatever was pasted.
    const typed = editor.text();
    const shown = markupBefore.includes("\n") ? typed : typed.replaceAll("\n", " ");
    const text = shown === before ? markupBefore : shown;
    if (text === written) return false;
    written = text;
    // If the text was typed and deleted again, its undo step is removed, unless others have changed the deck since.
    if (text === markupBefore && edited.cancel()) return false;
    const height = drawn?.offsetHeight ?? 0;
    const { known, present } = edited;
    const moved = present && movedCell(known, present.element, place);
    const placeNow = moved ?? place;
    const isReplacing =
      present !== undefined && (!moved || cellText(present.element, moved) !== cellText(known, place));
    const isWritten = edited.write(({ slide, element }) => {
      // If the cell's row or column was deleted, the table is again what it was.
      const { cells, colWidths, rowHeights } = known;
      const patch = moved
        ? { rows: withCellText(element, placeNow, text) }
        : { rows: withCellText(known, placeNow, text), cells, colWidths, rowHeights };
      // The frame keeps following the rows, and never ends above the last one.
      const isFitted = Math.abs(element.h - heightBefore) < 2 || element.h < height;
      const isAsDrawn = patch.rows.length === table.rows.length;
      const target = { slideId: slide.id, elementId: element.id };
      return [
        { op: "updateElement", ...target, patch: { ...patch, ...(isFitted && isAsDrawn && { h: height }) } },
      ];
    }, isReplacing);
    if (isWritten) place = placeNow;
    return isWritten;
  };
  // Writes the unfinished text into the deck, so that it is stored even if the page is closed during the edit.
  const keepDraft = () => {
    draftTimer = undefined;
    write();
  };

  const finish = (focusTaker?: EventTarget | null) => {
    if (signal.aborted) return;
    listening.abort();
    leaveList();
    clearTimeout(draftTimer);
    editor.detach();
    end(() => write() || parts.paint());
    if (!focusTaker) field.focus({ preventScroll: true });
  };
  const leaveList = controller.editors.add({
    end: () => {
      finish();
      return true;
    },
  });
  cell.addEventListener("blur", ({ relatedTarget }) => finish(relatedTarget), { signal });
  cell.addEventListener(
    "keydown",
    (event) => {
      event.stopPropagation();
      if (event.isComposing || !["Escape", "Enter", "Tab"].includes(event.key)) return;
      event.preventDefault();
      finish();
      if (event.key === "Tab") goOn(parts, elementId, place, event.shiftKey ? -1 : 1);
    },
    { signal },
  );
}

/** Moves to the next cell in reading order, past the cells under a merged one. */
function goOn(parts: CanvasParts, elementId: string, from: CellPlace, step: 1 | -1): void {
  const cells = [...(parts.nodeFor(elementId)?.querySelectorAll<HTMLElement>("[data-row][data-col]") ?? [])];
  const current = cells.findIndex(
    ({ dataset }) => dataset.row === String(from.row) && dataset.col === String(from.column),
  );
  const next = current < 0 ? undefined : cells[current + step];
  if (next) startCellEdit(parts, elementId, next);
}
