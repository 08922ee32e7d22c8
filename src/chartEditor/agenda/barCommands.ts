// What the format bar's items do to an agenda.
import { graphicId } from "../../chart/graphicId";
import type { AgendaItemAction } from "../../chartToolbar/commands/agendaCommands";
import {
  agendaItemIdOf,
  type InsertedAgendaItem,
  insertAgendaItemAfter,
  insertChapterAfterItem,
  toggleAgendaHideOthers,
} from "../../chartToolbar/commands/agendaItems";
import type { AgendaSpec, ChartModel } from "../../kernel/model/chartModel";
import type { EditorCore } from "../core/editorCore";
import { setFocused } from "../core/selectedParts";

export function commitAgendaModel({ document }: Pick<EditorCore, "document">, model: ChartModel) {
  document.replace(model, { atOnce: true });
}

/** After the given item, else after the selected one, else at the end. */
export function agendaInsertItem(
  core: EditorCore,
  afterId = agendaItemIdOf(core.selection.primary?.id ?? ""),
) {
  startFreshAgendaItem(core, insertAgendaItemAfter(core.document.sheet, afterId));
}

export function runAgendaItemAction(core: EditorCore, action: AgendaItemAction, itemId: string) {
  const { sheet } = core.document;
  if (action === "insert") startFreshAgendaItem(core, insertChapterAfterItem(sheet, itemId));
  else commitAgendaModel(core, toggleAgendaHideOthers(sheet, itemId));
}

/** Nothing ends the preview. So does any edit or undo; `onEnd` is told either way. */
export function previewAgenda(
  { document }: Pick<EditorCore, "document">,
  agenda: AgendaSpec | undefined,
  onEnd: () => void,
) {
  if (agenda) document.preview(({ spec }) => Object.assign(spec, { agenda }), onEnd);
  else document.endPreview();
}

function startFreshAgendaItem(core: EditorCore, { model, id }: InsertedAgendaItem) {
  commitAgendaModel(core, model);
  setFocused(core.selection, [graphicId.agendaItem(id)]);
}
