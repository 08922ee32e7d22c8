// The clicks and keys of a Gantt chart. `clicks.ts`, `keys.ts` and `shortcuts.ts` have their order.

import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../../chart/graphicId";
import { isSelected } from "../core/selectedParts";
import type { Editor } from "../editor";
import { ganttPartOf } from "../gantt/editGantt";
import { nudgeGanttItemDate, toggleGanttCheckbox } from "../gantt/items";
import { placeGantt } from "../gantt/placement";
import { focusedGanttRowIndex, ganttDuplicateRow, ganttMoveRow } from "../gantt/rows";
import { showGanttContextMenu } from "../gantt/timelineMenu";
import { consume, type PointerInput, type Rule } from "./rules";
import { isTypedCharacter } from "./typing";

/** A double-click this soon after a placement is the same pair of clicks. */
const PLACEMENT_COOL_DOWN_MS = 500;
/**
 * Days that a nudge moves a date while Shift is held; without Shift it is one day.
 */
const BIG_STEP_DAYS = 7;

/**
 * Each command tells whether it took the key. The nudges return the answer of
 * `nudgeGanttItemDate`, with negative days for left: Shift and left gives -7. The row commands go
 * through `withFocusedRow`.
 */
export const GANTT_SHORTCUT_COMMANDS: Readonly<Record<string, Rule<KeyboardEvent>>> = {
  "gantt-nudge-left": ({ core }, { shiftKey }) => nudgeGanttItemDate(core, shiftKey ? -BIG_STEP_DAYS : -1),
  "gantt-nudge-right": ({ core }, { shiftKey }) => nudgeGanttItemDate(core, shiftKey ? BIG_STEP_DAYS : 1),
  "gantt-duplicate-row": (editor) => withFocusedRow(editor, (row) => ganttDuplicateRow(editor.core, row)),
  "gantt-move-row-up": (editor) => withFocusedRow(editor, (row) => ganttMoveRow(editor.core, row, -1)),
  "gantt-move-row-down": (editor) => withFocusedRow(editor, (row) => ganttMoveRow(editor.core, row, 1)),
};

/** The first click on a checkbox only selects its cell. */
export function toggleGanttCheckboxOnClick({ core }: Editor, { event, target, hit }: PointerInput): boolean {
  const part = ganttPartOf(hit?.id);
  // This rule stands before the selecting ones in `CLICK_RULES`, so `isSelected` is asked before
  // they act on the same click.
  if (!hit || part?.part !== "text" || !isSelected(core.selection, hit.id)) return false;
  // Clicks with a modifier are left to later rules, such as `toggleSelected` and `selectRange`.
  if (event.shiftKey || event.metaKey || event.ctrlKey || event.altKey) return false;
  return target.closest("[data-gantt-toggle]") !== null && toggleGanttCheckbox(core, part);
}

/** Handles a double-click on a row of the timeline. */
export function insertGanttBarAtPointer({ core, clicks }: Editor, { event, hit }: PointerInput): boolean {
  // Returning true swallows the double-click, so neither a second bar nor the datasheet comes of
  // it. With a placement at 1000 ms, one at 1300 is swallowed and one at 1600 goes on. Before the
  // first placement, `-Infinity` makes the difference infinite. The stored time must come from
  // `performance.now()` too.
  if (performance.now() - (clicks.lastGanttPlacementAt ?? -Infinity) <= PLACEMENT_COOL_DOWN_MS) return true;
  const part = ganttPartOf(hit?.id)?.part;
  return part !== "bar" && part !== "ms" && placeGantt(core, "gantt-bar", event);
}

/**
 * Reads the id from the DOM, since `hit` exists only for ids that `selection.parts` knows.
 */
export function openTimelineMenu({ core, captions }: Editor, { event, target }: PointerInput): boolean {
  const id = target.closest(`[${GRAPHIC_ID_ATTRIBUTE}]`)?.getAttribute(GRAPHIC_ID_ATTRIBUTE);
  return id === graphicId.ganttSingle("cell") && showGanttContextMenu(core, captions, event);
}

/**
 * When `begin` refuses the character, the key stays unconsumed and the other typing rules get it.
 */
export function handleGanttTypedLabelEdit({ ganttLabels }: Editor, event: KeyboardEvent): boolean {
  if (!isTypedCharacter(event) || !ganttLabels.begin(event.key)) return false;
  consume(event);
  return true;
}

/**
 * Returns true once `run` has been called, whatever came of it. Row 0 is valid, hence the
 * comparison with undefined.
 */
function withFocusedRow({ core, labels }: Editor, run: (row: number) => void): boolean {
  const row = focusedGanttRowIndex(core);
  if (core.document.drawn.spec.type !== "gantt" || labels.isOpen() || row === undefined) return false;
  run(row);
  return true;
}
