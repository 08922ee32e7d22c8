import { agendaDeletion } from "../agenda/items";
import type { EditorFeatures } from "../editor";
import { ganttDeletion } from "../gantt/items";
import {
  annotationDeletion,
  captionDeletion,
  categoryTickDeletion,
  type Deletion,
  focusedMarkDeletion,
  legendDeletion,
  seriesLabelDeletion,
  sliceNameDeletion,
  valueLabelDeletion,
} from "../selection/deletion";

/** The first rule that has a deletion for the selection decides. */
const DELETION_RULES: readonly ((editor: EditorFeatures) => Deletion | undefined)[] = [
  ({ core }) => captionDeletion(core),
  ({ core }) => categoryTickDeletion(core),
  ({ core }) => sliceNameDeletion(core),
  ({ core }) => ganttDeletion(core),
  ({ core }) => agendaDeletion(core),
  ({ core, options }) => focusedMarkDeletion(core, options.onDelete),
  ({ core }) => annotationDeletion(core),
  ({ core }) => seriesLabelDeletion(core),
  ({ core }) => legendDeletion(core),
  ({ core }) => valueLabelDeletion(core),
];

/** Returns false when nothing that is selected can be deleted. */
export function deleteFocusedElement(editor: EditorFeatures): boolean {
  editor.core.flush();
  for (const rule of DELETION_RULES) {
    const deletion = rule(editor);
    deletion?.();
    if (deletion) return true;
  }
  return false;
}

export function canDeleteFocusedElement(editor: EditorFeatures): boolean {
  return DELETION_RULES.some((rule) => rule(editor) !== undefined);
}
