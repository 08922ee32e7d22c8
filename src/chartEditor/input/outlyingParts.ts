import { isTextEntry } from "../../ui/focus/focus";
import type { EditorFeatures } from "../editor";
import { CAPTION_EDIT_FIELD_CLASS } from "../text/captionInlineEdit";

/** Selects what belongs to the editor although it may lie outside its frame. */
export const OUTLYING_PARTS = [
  ".qd-popup",
  ".qd-dropdown-menu",
  ".qd-colorpicker",
  ".pv-fmt-scale-menu",
  `.${CAPTION_EDIT_FIELD_CLASS}`,
  ".pv-label-inline-edit",
  ".pv-label-format-chip",
  ".pv-ui-menu",
  ".pv-gantt-context-menu",
].join();

/** Writes what is being typed into the chart, and leaves the fields open. For `document.modelAfter` only. */
export function writeTyping({ sheet, captions, labels, popup }: EditorFeatures) {
  sheet?.writeTyping();
  captions.writeTyping();
  labels.writeTyping();
  popup.writeTyping();
}

/** Writes what is being typed on the chart, in the datasheet or in a field into the chart. Fields do so on blur. */
export function endTyping({ core, sheet, captions, labels, agendaTexts }: EditorFeatures) {
  sheet?.commitEdit();
  captions.commit();
  labels.commit();
  agendaTexts.dropAgendaFreshItemIfEmpty();
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || !isTextEntry(focused)) return;
  if (core.stage.root.contains(focused) || focused.closest(OUTLYING_PARTS)) focused.blur();
}
