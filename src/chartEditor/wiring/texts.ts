import type { EditorCore } from "../core/editorCore";
import { createCaptionEditor } from "../text/captionEdits";

/** Fills what the inline editors need of other features. */
export function createTextEditors(core: EditorCore) {
  return { captions: createCaptionEditor(core) };
}
