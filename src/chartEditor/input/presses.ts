import { tagEvent } from "../../ui/popups/dismiss";
import type { Editor } from "../editor";
import type { PointerInput, Rule } from "./rules";

/**
 * For presses of the main button on the chart. A rule hands the press to `gestures.track`; one that no rule takes
 * moves the frame where it hit no part. The chart view drags the parts of a Gantt chart by itself.
 */
export const PRESS_RULES: readonly Rule<PointerInput<PointerEvent>>[] = [];

/** What belongs to the editor although it lies outside its frame. */
const INSIDE = [
  ".qd-popup",
  ".qd-dropdown-menu",
  ".qd-colorpicker",
  ".pv-fmt-scale-menu",
  ".pv-caption-inline-edit",
  ".pv-label-inline-edit",
  ".pv-label-format-chip",
  ".pv-ui-menu",
].join();

/** A press elsewhere in the page clears the selection. Its tags tell the host that it has done something. */
export function handleOutsidePress({ core: { selection, stage } }: Editor, press: PointerEvent) {
  const isInside = (node: EventTarget) =>
    node === stage.root || (node instanceof Element && node.matches(INSIDE));
  if (press.composedPath().some(isInside)) return;
  if (selection.focused.length > 0) tagEvent(press, "selection");
  selection.clear();
}
