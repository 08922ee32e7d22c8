// An agenda is typed like an outline: Enter adds an item, Tab indents it, Backspace takes an empty one away.

import { samePlain } from "../../base/plainCopy";
import { type GraphicId, graphicId, parseGraphicId } from "../../chart/graphicId";
import {
  agendaItemIdOf,
  type InsertedAgendaItem,
  insertAgendaItemAfter,
  insertChapterAfterItem,
  removeAgendaItems,
} from "../../chartToolbar/commands/agendaItems";
import type { ChartModel } from "../../kernel/model/chartModel";
import { agendaLevel } from "../../models/agenda/agendaModel";
import type { EditorCore, Step } from "../core/editorCore";
import type { CaptionHooks } from "../text/captionEdits";
import type { CaptionInlineEdit, TextSelection } from "../text/captionInlineEdit";
import { commitAgendaModel, focusedAgendaItemIds, indentAgendaItems, selectAgendaItems } from "./items";
import { agendaNumberRect } from "./rowRects";

/** An item that was just inserted and is being named: the two are one undo step. */
interface FreshItem extends InsertedAgendaItem {
  step: Step;
}

export class AgendaTexts {
  /** Passed to the caption editor. */
  readonly hooks: CaptionHooks = {
    onSubmit: (id, text) => this.#submit(id, text),
    onTab: (id, _, shift, selection) => this.#tab(id, shift, selection),
    onBackspaceEmpty: (id) => this.#agendaBackspaceEmpty(id),
    onEnd: () => this.#followEnd(),
    undrawnBox: (id) => {
      const itemId = itemIdOf(id, "number");
      return itemId === undefined ? undefined : agendaNumberRect(this.#core, itemId);
    },
  };

  readonly #core: EditorCore;
  readonly #captions: () => CaptionInlineEdit;
  #fresh: FreshItem | undefined;
  #onNumberRunEnd: (() => void) | undefined;

  /** The caption editor is made with this object's hooks, and so comes later. */
  constructor(core: EditorCore, captions: () => CaptionInlineEdit) {
    this.#core = core;
    this.#captions = captions;
  }

  /** After the given item, else after the selected one, else at the end. */
  agendaInsertItem(afterId = agendaItemIdOf(this.#core.selection.primary?.id ?? "")) {
    this.#startFreshAgendaItem((model) => insertAgendaItemAfter(model, afterId));
  }

  /** After the whole chapter that holds the item. */
  agendaInsertChapterAfter(itemId: string) {
    this.#startFreshAgendaItem((model) => insertChapterAfterItem(model, itemId));
  }

  /** Selects the item and opens its title; the caret stands at the end unless a part of the text is given. */
  focusAgendaItem(
    itemId: string,
    { start, end }: TextSelection = { start: Infinity, end: Infinity },
  ): boolean {
    this.#core.flush();
    selectAgendaItems(this.#core, [itemId]);
    return this.#captions().beginSelection(graphicId.agendaItem(itemId), start, end);
  }

  agendaEditNumber(itemId: string): boolean {
    this.#core.flush();
    return this.#captions().beginSelectAll(graphicId.agendaNumber(itemId));
  }

  /** Enter and Tab move from number to number. `onEnd` is called when the edit ends and nothing has the focus. */
  beginNumberRun(itemId: string, onEnd: () => void) {
    this.#onNumberRunEnd = this.agendaEditNumber(itemId) ? onEnd : undefined;
  }

  /** Ends the typing of a new item: with a name it becomes an undo step, without one it is removed. */
  dropAgendaFreshItemIfEmpty() {
    const fresh = this.#fresh;
    if (!fresh || this.#captions().isEditing()) return;
    const item = this.#core.document.sheet.table.series.find(({ id }) => id === fresh.id);
    if (item?.name.trim() === "") this.#removeItem(fresh.id);
    this.#fresh = undefined;
    fresh.step.commit();
  }

  #startFreshAgendaItem(insert: (model: ChartModel) => InsertedAgendaItem) {
    const { document } = this.#core;
    if (document.sheet.spec.type !== "agenda") return;
    this.#captions().commit();
    this.dropAgendaFreshItemIfEmpty();
    const inserted = insert(document.sheet);
    this.#fresh = { ...inserted, step: document.beginStep() };
    commitAgendaModel(this.#core, inserted.model);
    // "Hide others" may leave the new item undrawn.
    if (!this.focusAgendaItem(inserted.id)) this.dropAgendaFreshItemIfEmpty();
  }

  /** Removes an item and keeps its sub-items. A new item leaves no undo step. */
  #removeItem(itemId: string) {
    const { document, selection } = this.#core;
    const without = (model: ChartModel) => removeAgendaItems(model, [itemId], { withSubItems: false });
    const rest = without(document.sheet);
    // The selection would pass to the item that moves up.
    if (focusedAgendaItemIds(selection).includes(itemId)) selection.set([]);
    const fresh = this.#fresh;
    if (fresh?.id === itemId && samePlain(rest, without(fresh.model))) fresh.step.cancel();
    else commitAgendaModel(this.#core, rest);
  }

  #submit(id: GraphicId, text: string) {
    const itemId = itemIdOf(id, "item");
    if (itemId === undefined) this.#agendaEditNumberBeside(id, 1);
    else if (text.trim()) this.agendaInsertItem(itemId);
  }

  #tab(id: GraphicId, shift: boolean, selection: TextSelection): boolean {
    const itemId = itemIdOf(id, "item");
    if (itemId === undefined) return this.#agendaEditNumberBeside(id, shift ? -1 : 1);
    indentAgendaItems(this.#core, [itemId], shift);
    this.focusAgendaItem(itemId, selection);
    return true;
  }

  #agendaBackspaceEmpty(id: GraphicId): boolean {
    const itemId = itemIdOf(id, "item");
    const ids = this.#core.document.sheet.table.series.map((item) => item.id);
    const index = itemId === undefined ? -1 : ids.indexOf(itemId);
    if (index < 0 || ids.length < 2) return false;
    this.#captions().cancel();
    this.#removeItem(ids[index]);
    this.dropAgendaFreshItemIfEmpty();
    this.focusAgendaItem(ids[index === 0 ? 1 : index - 1]);
    return true;
  }

  /** Only chapters are numbered. */
  #agendaEditNumberBeside(id: GraphicId, delta: -1 | 1): boolean {
    const { table, spec } = this.#core.document.sheet;
    const chapters = table.series.filter((item) => agendaLevel(spec.agenda ?? {}, item.id) === 1);
    const itemId = itemIdOf(id, "number");
    const index = chapters.findIndex((item) => item.id === itemId);
    const next = index < 0 ? undefined : chapters[index + delta];
    return next !== undefined && this.agendaEditNumber(next.id);
  }

  /** Waits, because the text is yet to be committed and the key's own hook may open the next field. */
  #followEnd() {
    const { signal } = this.#core;
    if (this.#fresh) queueMicrotask(() => signal.aborted || this.dropAgendaFreshItemIfEmpty());
    if (this.#onNumberRunEnd) setTimeout(() => signal.aborted || this.#endAgendaNumberRun());
  }

  #endAgendaNumberRun() {
    if (this.#captions().isEditing()) return;
    const onEnd = this.#onNumberRunEnd;
    this.#onNumberRunEnd = undefined;
    if (document.activeElement === null || document.activeElement === document.body) onEnd?.();
  }
}

function itemIdOf(id: GraphicId, text: "item" | "number"): string | undefined {
  const part = parseGraphicId(id);
  return part?.kind === "agenda" && part.part === text ? part.seriesId : undefined;
}
