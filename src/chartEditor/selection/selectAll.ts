// Select all widens the selection a step at a time: from a bar to its series to all marks, from a label to its kind.

import type { GraphicId } from "../../chart/graphicId";
import type { SelectAllScope } from "../../chartToolbar/host";
import type { Selection } from "../core/editorCore";
import { setFocused } from "../core/selectedParts";
import {
  areAllSelected,
  groupMemberIds,
  isAxisTick,
  isShape,
  labelRangeSubtype,
  memberIds,
  seriesShapeIds,
  shapeSeriesId,
} from "./focusTargets";

interface SelectAllRung {
  scope: SelectAllScope;
  ids: GraphicId[];
}

/** The scope that the next step selects; undefined when it would add nothing. */
export function selectAllScope(selection: Selection): SelectAllScope | undefined {
  if (!selection.primary) return undefined;
  const { scope, ids } = selectAllRung(selection);
  const isOffered = scope === "labels" || selection.focused.every(({ context }) => isShape(context));
  return isOffered && !areAllSelected(selection, ids) ? scope : undefined;
}

/** Returns whether it selected anything. */
export function selectAllStep(selection: Selection): boolean {
  const { scope, ids } = selectAllRung(selection);
  if (scope !== "labels") return setFocused(selection, ids, "group");
  if (ids.length > 0) selection.cancelLabelTyping();
  return setFocused(selection, ids);
}

function selectAllRung(selection: Selection): SelectAllRung {
  const context = selection.primary?.context;
  if (context?.selectionCategory === "label") {
    const kind = labelRangeSubtype(context);
    return { scope: "labels", ids: memberIds(selection, (other) => labelRangeSubtype(other) === kind) };
  }
  if (context?.selectionCategory === "axis") {
    return { scope: "labels", ids: isAxisTick(context) ? groupMemberIds(selection, context) : [] };
  }
  const seriesId = context && shapeSeriesId(context);
  const ids = seriesId === undefined ? [] : seriesShapeIds(selection, seriesId);
  return areAllSelected(selection, ids)
    ? { scope: "marks", ids: memberIds(selection, isShape) }
    : { scope: "series", ids };
}
