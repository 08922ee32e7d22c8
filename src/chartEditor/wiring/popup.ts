import type { EditorCore } from "../core/editorCore";
import type { ChartMountOptions } from "../mountOptions";
import { createPropertyPopup, type PropertyPopup } from "../properties/popup";
import type { LabelInlineEdit } from "../text/labelInlineEdit";
import { labelInlineEditTarget } from "../text/labelTargets";
import { selectionInfo } from "./selectionInfo";

/** Fills what the property panel needs of the host and of other features. */
export function createPopup(
  core: EditorCore,
  options: ChartMountOptions,
  labels: LabelInlineEdit,
): PropertyPopup {
  const popup = createPropertyPopup(core, {
    getDocumentColors: options.getDocumentColors,
    labelInlineEdit: {
      target: (path) => labelInlineEditTarget(core, path),
      begin: (id) => labels.beginCaret(id),
    },
    onOpen: (path) => options.onPopupOpen?.({ path, selection: selectionInfo(core.selection) }),
  });
  if (options.openPanel) {
    requestAnimationFrame(() => core.signal.aborted || popup.isOpen() || popup.editFocusedElement());
  }
  return popup;
}
