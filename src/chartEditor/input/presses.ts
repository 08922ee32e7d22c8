import { tagEvent } from "../../ui/popups/dismiss";
import { dragPart } from "../drags/partDrags";
import type { Editor } from "../editor";
import { dragAgendaItem } from "./agenda";
import { OUTLYING_PARTS } from "./outlyingParts";
import type { PointerInput, Rule } from "./rules";

/**
 * Rules for presses of the main button on the chart. A rule starts a drag with `gestures.track`. If no rule applies
 * and no part was hit, the press moves the frame. The chart view itself drags the parts of a Gantt chart.
 */
export const PRESS_RULES: readonly Rule<PointerInput<PointerEvent>>[] = [dragAgendaItem, dragPart];

/** A press elsewhere in the page clears the selection. Its tags tell the host that the press had this effect. */
export function handleOutsidePress({ core: { selection, stage }, bar }: Editor, press: PointerEvent) {
  const isInside = (node: EventTarget) =>
    node === stage.root || (node instanceof Element && node.matches(OUTLYING_PARTS));
  if (press.composedPath().some(isInside)) return;
  if (bar.closeMenu()) tagEvent(press, "panel");
  if (selection.focused.length > 0) tagEvent(press, "selection");
  selection.clear();
}
