// The clicks that select. `clicks.ts` has their order.

import type { GraphicId } from "../../chart/graphicId";
import type { SelectedPart } from "../core/editorCore";
import { annotationIndexOf, onlySelected, selectedPart, setFocused } from "../core/selectedParts";
import type { Editor } from "../editor";
import { materializeAutoConnector } from "../selection/autoConnector";
import {
  areAllSelected,
  groupMemberIds,
  isAxisTick,
  isShape,
  isTextLabel,
  seriesShapeIds,
  shapeSeriesId,
} from "../selection/focusTargets";
import { computeRangeSelection, resolveRangeAnchor } from "../selection/range";
import type { PointerInput } from "./rules";

/** Always returns false, so that the rules behind it get the click. */
export function forgetContextClick({ clicks }: Editor): boolean {
  // `openProperties` stores this point.
  clicks.lastContextClickPoint = undefined;
  return false;
}

/**
 * The range anchor is read from the selection after the call, as the primary part then need not
 * have the id that was hit. `openProperties` uses this rule as well.
 */
export function selectAutoConnector({ core, clicks }: Editor, { hit }: PointerInput): boolean {
  if (hit?.part.kind !== "waterfallConnector") return false;
  materializeAutoConnector(core, hit.part.categoryIndex);
  clicks.rangeAnchorId = core.selection.primary?.id;
  return true;
}

/**
 * With Ctrl or Meta the click goes on to `toggleSelected`.
 */
export function selectLegend({ core }: Editor, { event, hit }: PointerInput): boolean {
  return hit?.part.kind === "legendGroup" && !togglesSelection(event) && setFocused(core.selection, [hit.id]);
}

/** All parts of one annotation count as one. */
export function toggleSelected(
  { core: { selection }, clicks }: Editor,
  { event, hit }: PointerInput,
): boolean {
  // Shift toggles parts of a Gantt chart. As this rule stands before `selectRange`, such clicks
  // never become ranges.
  if (!hit || !(togglesSelection(event) || (event.shiftKey && hit.part.kind === "gantt"))) return false;
  const clicked = selectedPart(hit.id, hit.context);
  const identity = ({ id, context }: SelectedPart) => annotationIndexOf(context) ?? id;
  const others = selection.focused.filter((part) => identity(part) !== identity(clicked));
  // A shorter list means that the clicked part, or another part of its annotation, was selected.
  // With two parts of annotation 0 selected, a click on a third part of it drops both and adds
  // nothing.
  if (others.length < selection.focused.length) {
    selection.set(others);
  } else {
    clicks.rangeAnchorId = hit.id;
    selection.set([...others, clicked], clicked);
  }
  return true;
}

export function selectRange({ core, clicks }: Editor, { event, hit }: PointerInput): boolean {
  const { selection, document } = core;
  // If no anchor can be resolved, the Shift-click goes on to the later rules.
  const anchor = hit && event.shiftKey && resolveRangeAnchor(selection, clicks.rangeAnchorId, hit.context);
  if (!anchor) return false;
  const range = computeRangeSelection(
    selection,
    document.drawn.spec,
    anchor,
    selectedPart(hit.id, hit.context),
  );
  // `rangeAnchorId` stays as it is, so the next Shift-click starts from the same anchor id and can
  // shrink the range as well as extend it.
  selection.set(
    range,
    range.find(({ id }) => id === anchor.id),
  );
  return true;
}

/** A click on a line or an area selects its whole series. */
export function selectSeries({ core: { selection } }: Editor, { event, hit }: PointerInput): boolean {
  // A shape with a category index, such as a single bar, isn't a whole series and is left to the
  // later rules.
  const seriesId = hit && hit.context.categoryIndex === undefined ? shapeSeriesId(hit.context) : undefined;
  if (event.shiftKey || seriesId === undefined) return false;
  return setFocused(selection, seriesShapeIds(selection, seriesId), "group");
}

/**
 * Takes a repeated click on the only selected part without changing anything, which keeps it from
 * `releaseWholeGroup` and `selectClicked`. Labels other than the kinds named here go on to those
 * rules.
 */
export function keepOnlySelected({ core: { selection } }: Editor, { event, hit }: PointerInput): boolean {
  if (!hit || event.shiftKey || onlySelected(selection)?.id !== hit.id) return false;
  const { context, part } = hit;
  return isShape(context) || isAxisTick(context) || part.kind === "valueLabel" || part.kind === "sliceName";
}

/** When all labels of a kind or a whole axis are selected, a click on one of them ends that selection. */
export function releaseWholeGroup({ core: { selection } }: Editor, { event, hit }: PointerInput): boolean {
  if (!hit || event.shiftKey) return false;
  const { context } = hit;
  const isAxisLine = context.selectionCategory === "axis" && !isAxisTick(context);
  if (!isAxisLine && !isTextLabel(context)) return false;
  const members = groupMemberIds(selection, context);
  // An axis line with fewer than two members isn't released, so the click reaches `selectClicked`.
  // Labels have no such minimum: a single selected label that is its whole group is cleared.
  if (!areAllSelected(selection, members) || (isAxisLine && members.length < 2)) return false;
  selection.clear();
  return true;
}

/**
 * Last in `CLICK_RULES`, so it sees only the hits that no earlier rule has taken.
 */
export function selectClicked(editor: Editor, { hit }: PointerInput): boolean {
  return hit !== undefined && selectAlone(editor, hit.id);
}

/** Handles a context click. If it hits one of several selected parts, they all stay selected. */
export function openProperties(editor: Editor, input: PointerInput): boolean {
  const { core, clicks, popup } = editor;
  const { selection } = core;
  const { event, hit } = input;
  if (!hit) return false;
  const kept = selection.focused.length > 1 ? selection.focused.find(({ id }) => id === hit.id) : undefined;
  // The clicked part moves to the front and the others keep their order: a context click on B
  // among A, B, C gives B, A, C.
  if (kept) selection.set([kept, ...selection.focused.filter((part) => part !== kept)]);
  else if (!selectAutoConnector(editor, input)) selectAlone(editor, hit.id);
  // Set after the selection is settled and before the popup opens. It lasts until
  // `forgetContextClick` runs at the next click.
  clicks.lastContextClickPoint = { clientX: event.clientX, clientY: event.clientY };
  popup.editFocusedElement();
  return true;
}

/**
 * Also makes the part the anchor for a later Shift-click, even if `setFocused` returns false.
 */
function selectAlone({ core, clicks }: Editor, id: GraphicId): boolean {
  clicks.rangeAnchorId = id;
  return setFocused(core.selection, [id]);
}

const togglesSelection = ({ ctrlKey, metaKey }: MouseEvent) => ctrlKey || metaKey;
