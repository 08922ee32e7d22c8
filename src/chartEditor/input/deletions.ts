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

/** Each rule deletes the parts of one kind among the selected ones. */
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
  const { core } = editor;
  core.flush();
  // All are found before the first one ends the selection.
  const deletions = DELETION_RULES.flatMap((rule) => rule(editor) ?? []);
  const step = deletions.length > 1 ? core.document.beginStep() : undefined;
  for (const deletion of deletions) deletion();
  step?.commit();
  return deletions.length > 0;
}

export function canDeleteFocusedElement(editor: EditorFeatures): boolean {
  return DELETION_RULES.some((rule) => rule(editor) !== undefined);
}
