// Editing an agenda. The toolbar's `agendaItems` computes each new outline; the modules of this folder commit it and
// keep selection, typing and undo steps in line with it. `input/agenda.ts` has the presses and keys.

import { graphicId } from "../../chart/graphicId";
import {
  agendaItemIdOf,
  deletableAgendaItemIds,
  removeAgendaItems,
  shiftAgendaLevel,
  toggleAgendaHideOthers,
} from "../../chartToolbar/commands/agendaItems";
import type { AgendaSpec, ChartModel } from "../../kernel/model/chartModel";
import type { EditorCore, Selection } from "../core/editorCore";
import { setFocused } from "../core/selectedParts";

/** One undo step, drawn at once: a text of the new outline may be typed next. */
export function commitAgendaModel({ document }: Pick<EditorCore, "document">, model: ChartModel) {
  if (model !== document.sheet) document.replace(model, { atOnce: true });
}

export const focusedAgendaItemIds = ({ focused }: Selection): string[] => [
  ...new Set(focused.flatMap(({ id }) => agendaItemIdOf(id) ?? [])),
];

/** The first is the primary. */
export function selectAgendaItems({ selection }: EditorCore, itemIds: readonly string[]) {
  setFocused(selection, itemIds.map(graphicId.agendaItem));
}

/** Each item moves with its sub-items, as far as the outline allows. */
export function indentAgendaItems(core: EditorCore, itemIds: readonly string[], outdents: boolean) {
  const shifted = shiftAgendaLevel(core.document.sheet, itemIds, outdents ? -1 : 1);
  if (shifted === core.document.sheet) return;
  commitAgendaModel(core, shifted);
  selectAgendaItems(core, itemIds);
}

export function toggleHideOthers(core: EditorCore, itemId: string) {
  commitAgendaModel(core, toggleAgendaHideOthers(core.document.sheet, itemId));
}

/**
 * Returns the function that deletes the selected items. It also exists when none of them can be deleted, so that no
 * other rule is tried.
 */
export function agendaDeletion(core: EditorCore): (() => void) | undefined {
  if (focusedAgendaItemIds(core.selection).length === 0) return undefined;
  return () => {
    const rest = withoutSelectedItems(core);
    if (rest === core.document.sheet) return;
    core.selection.clear();
    commitAgendaModel(core, rest);
  };
}

/** The document's own model when none of the selected items can be deleted. */
export function withoutSelectedItems({ document: { sheet }, selection }: EditorCore): ChartModel {
  return removeAgendaItems(sheet, deletableAgendaItemIds(sheet, focusedAgendaItemIds(selection)));
}

/** Undefined ends the preview, as does any edit or undo. `onEnd` is called in each case. */
export function previewAgenda(
  { document }: Pick<EditorCore, "document">,
  agenda: AgendaSpec | undefined,
  onEnd: () => void,
) {
  if (agenda) document.preview(({ spec }) => Object.assign(spec, { agenda }), onEnd);
  else document.endPreview();
}
