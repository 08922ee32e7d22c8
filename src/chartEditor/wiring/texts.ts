import type { EditorCore } from "../core/editorCore";
import { hideLabelItems } from "../selection/deletion";
import { createCaptionEditor } from "../text/captionEdits";
import { createLabelEditor } from "../text/labelEdits";

/** Fills what the inline editors need of other features. */
export function createTextEditors(core: EditorCore) {
  return {
    labels: createLabelEditor(core, (keys) => hideLabelItems(core, keys)),
    captions: createCaptionEditor(core),
  };
}
