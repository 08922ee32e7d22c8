import { tagEvent } from "../../ui/popups/dismiss";
import { dragPart } from "../drags/partDrags";
import type { Editor } from "../editor";
import { dragAgendaItem } from "./agenda";
import { OUTLYING_PARTS } from "./outlyingParts";
import type { PointerInput, Rule } from "./rules";

/**
 * For presses of the main button on the chart. A rule hands the press to `gestures.track`; one that no rule takes
 * moves the frame where it hit no part. The chart view drags the parts of a Gantt chart by itself.
 */
export const PRESS_RULES: readonly Rule<PointerInput<PointerEvent>>[] = [dragAgendaItem, dragPart];

/** A press elsewhere in the page clears the selection. Its tags tell the host that it has done something. */
export function handleOutsidePress({ core: { selection, stage }, bar }: Editor, press: PointerEvent) {
  const isInside = (node: EventTarget) =>
    node === stage.root || (node instanceof Element && node.matches(OUTLYING_PARTS));
  if (press.composedPath().some(isInside)) return;
  if (bar.closeMenu()) tagEvent(press, "panel");
  if (selection.focused.length > 0) tagEvent(press, "selection");
  selection.clear();
}
