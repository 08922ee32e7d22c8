import { AgendaTexts } from "../agenda/texts";
import type { EditorCore } from "../core/editorCore";
import { createGanttLabelTyping } from "../gantt/typedLabels";
import { hideLabelItems } from "../selection/deletion";
import { createCaptionEditor } from "../text/captionEdits";
import { createLabelEditor } from "../text/labelEdits";

/** Fills what the inline editors need of other features. */
export function createTextEditors(core: EditorCore) {
  const agendaTexts: AgendaTexts = new AgendaTexts(core, () => captions);
  const labels = createLabelEditor(core, (keys) => hideLabelItems(core, keys));
  const captions = createCaptionEditor(core, agendaTexts.hooks);
  return { labels, captions, agendaTexts, ganttLabels: createGanttLabelTyping(core, { labels, captions }) };
}
