// Edits one cell of a table. Tab moves to the next.

import { findElement, findSlide, slideNumber } from "../../../deck/model/slideReads";
import { DRAFT_MS } from "../../openEditors";
import type { CanvasParts } from "../canvasParts";
import { attachRichTextEditor } from "./richTextEditor";

export function startCellEdit(parts: CanvasParts, elementId: string, cell: HTMLElement): void {
  const { controller, view, field } = parts;
  const slide = controller.slide();
  const edited = slide && findElement(slide, elementId);
  if (!slide || edited?.kind !== "table" || parts.isDoing("cell")) return;
  const slideId = slide.id;
  const row = Number(cell.dataset.row);
  const column = Number(cell.dataset.col);
  const markupBefore = edited.rows[row]?.[column] ?? "";
  const drawn = cell.closest("table");
  const heightBefore = drawn?.offsetHeight ?? 0;
  const listening = new AbortController();
  const { signal } = listening;
  const end = parts.begin("cell");

  const steps = controller.liveEdit();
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
  /** Replaces what this edit wrote before. Returns false if there is nothing to write. */
  const write = (): boolean => {
    // A cell of one line stays one, whatever was pasted.
    const typed = editor.text();
    const text = markupBefore.includes("\n") ? typed : typed.replaceAll("\n", " ");
    // If the text was typed and deleted again, its undo step is removed, unless others have changed the deck since.
    if (text === before && steps.cancel()) return false;
    const height = drawn?.offsetHeight ?? 0;
    let isWritten = false;
    steps.run(() => {
      const slide = findSlide(controller.deck, slideId);
      const table = slide && findElement(slide, elementId);
      if (table?.kind !== "table") return;
      const rows = table.rows.map((texts) => [...texts]);
      const texts = rows[row] ?? [];
      while (texts.length < column) texts.push("");
      texts[column] = text === before ? markupBefore : text;
      // The frame keeps following the rows, and never ends above the last one.
      const isFitted = Math.abs(table.h - heightBefore) < 2 || table.h < height;
      const patch = { rows, ...(isFitted && { h: height }) };
      isWritten = controller.apply([{ op: "updateElement", slideId, elementId, patch }]) !== null;
    });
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
      if (event.key === "Tab") goOn(parts, elementId, { row, column }, event.shiftKey ? -1 : 1);
    },
    { signal },
  );
}

/** Moves to the next cell in reading order, past the cells under a merged one. */
function goOn(
  parts: CanvasParts,
  elementId: string,
  from: { row: number; column: number },
  step: 1 | -1,
): void {
  const cells = [...(parts.nodeFor(elementId)?.querySelectorAll<HTMLElement>("[data-row][data-col]") ?? [])];
  const current = cells.findIndex(
    ({ dataset }) => dataset.row === String(from.row) && dataset.col === String(from.column),
  );
  const next = current < 0 ? undefined : cells[current + step];
  if (next) startCellEdit(parts, elementId, next);
}
