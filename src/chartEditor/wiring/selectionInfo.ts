import type { SelectedPart, Selection } from "../core/editorCore";
import { editTarget } from "../core/selectedParts";
import type { SelectionInfo, SelectionKind } from "../mountOptions";

/** The selection in the form that is reported to the host. */
export function selectionInfo({ focused, primary }: Selection): SelectionInfo {
  if (!primary) return { count: 0, kind: null, path: null };
  const { path } = editTarget(primary);
  return { count: focused.length, kind: kindOf(primary, focused.length > 1), path };
}

function kindOf({ context: { selectionGroup: group }, level }: SelectedPart, isMany: boolean): SelectionKind {
  if (group.startsWith("shape:")) return level === "group" ? "series" : "segment";
  if (group === "label:legend") return "legend";
  if (group === "label:totals") return isMany ? "totals" : "total";
  if (group.startsWith("label:")) return isMany ? "labels" : "label";
  if (group.startsWith("axis:")) return "axis";
  return group === "annotation" ? "annotation" : "other";
}
