// Edits one cell of a table. Tab moves to the next.

import { findElement, findSlide } from "../../../deck/model/slideReads";
import { serializeRichText } from "../../../deck/richText";
import { DRAFT_MS } from "../../openEditors";
import type { CanvasParts } from "../canvasParts";

export function startCellEdit(parts: CanvasParts, elementId: string, cell: HTMLElement): void {
  const { controller, field } = parts;
  const slide = controller.slide();
  const edited = slide && findElement(slide, elementId);
  if (!slide || edited?.kind !== "table" || parts.isDoing("cell")) return;
  const slideId = slide.id;
  const row = Number(cell.dataset.row);
  const column = Number(cell.dataset.col);
  const markupBefore = edited.rows[row]?.[column] ?? "";
  const before = shownText(cell);
  const drawn = cell.closest("table");
  const heightBefore = drawn?.offsetHeight ?? 0;
  const listening = new AbortController();
  const { signal } = listening;
  const end = parts.begin("cell");

  cell.textContent = before;
  cell.classList.add("is-editing");
  cell.style.whiteSpace = "pre-wrap";
  cell.contentEditable = "plaintext-only";
  cell.spellcheck = false;
  cell.focus({ preventScroll: true });
  getSelection()?.selectAllChildren(cell);

  const steps = controller.liveEdit();
  let draftTimer: number | undefined;
  /** Replaces what this edit wrote before. Returns false if there is nothing to write. */
  const write = (): boolean => {
    // A cell of one line stays one, whatever was pasted.
    const typed = shownText(cell).replace(/\n+$/, "");
    const text = before.includes("\n") ? typed : typed.replaceAll("\n", " ");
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
      texts[column] = text === before ? markupBefore : plainMarkup(text);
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
  cell.addEventListener(
    "input",
    () => {
      draftTimer ??= window.setTimeout(keepDraft, DRAFT_MS);
    },
    { signal },
  );

  const finish = (focusTaker?: EventTarget | null) => {
    if (signal.aborted) return;
    listening.abort();
    leaveList();
    clearTimeout(draftTimer);
    cell.contentEditable = "false";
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

/** The text as deck texts hold it: signs of their markup stay signs. */
function plainMarkup(text: string): string {
  return text
    .split("\n")
    .map((line) => serializeRichText([{ text: line }]))
    .join("\n");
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

/** Paragraphs and line breaks as line feeds; a break at the end of a paragraph only gives it height. The text as typed, not in the capitals that headers are drawn in. */
function shownText(cell: HTMLElement): string {
  const paragraphs = [...cell.querySelectorAll(".pvr-p")];
  const lines = (paragraphs.length > 0 ? paragraphs : [cell]).map((node) => {
    const copy = node.cloneNode(true) as Element;
    for (const lineBreak of copy.querySelectorAll("br")) lineBreak.replaceWith("\n");
    return (copy.textContent ?? "").replace(/\n$/, "");
  });
  return lines.join("\n");
}
