// The presses and keys of an agenda. `presses.ts`, `clicks.ts`, `keys.ts` and `shortcuts.ts` have their order.

import { parseGraphicId } from "../../chart/graphicId";
import { agendaItemIdOf } from "../../chartToolbar/commands/agendaItems";
import { isControlTarget, isTypingTarget } from "../../chartToolbar/shortcuts/match";
import { focusedAgendaItemIds, indentAgendaItems } from "../agenda/items";
import { beginAgendaRowDrag } from "../agenda/rowDrag";
import type { Editor } from "../editor";
import { OUTLYING_PARTS } from "./outlyingParts";
import { consume, type PointerInput } from "./rules";

/**
 * Anything inside an agenda item, as `agendaItemIdOf` sees it, drags that item's row. Other
 * presses go to `agendaGrips`, whose answer decides whether `dragPart` gets them. For an item the
 * rule returns true as soon as the press is tracked, so `dragPart` doesn't see it even if no drag
 * follows.
 */
export function dragAgendaItem(
  { core, agendaGrips }: Editor,
  { event, target, hit }: PointerInput<PointerEvent>,
): boolean {
  const itemId = hit && agendaItemIdOf(hit.id);
  if (itemId === undefined) return agendaGrips.track(event, target);
  core.gestures.track(event, () => beginAgendaRowDrag(core, itemId));
  return true;
}

/**
 * Returning false for a hit outside the agenda passes the context click on to `openProperties`.
 */
export function openAgendaItemMenu({ agendaItemMenu }: Editor, { event, hit }: PointerInput): boolean {
  const itemId = hit && agendaItemIdOf(hit.id);
  if (itemId !== undefined) agendaItemMenu.open(itemId, { x: event.clientX, y: event.clientY });
  return itemId !== undefined;
}

/** Opens the selected title, number or cell. */
export function handleAgendaEnterKey({ core, captions, agendaTexts }: Editor, event: KeyboardEvent): boolean {
  if (!isChartKey(event, "Enter") || event.shiftKey || event.repeat || isControlTarget(event.target))
    return false;
  const id = core.selection.primary?.id ?? "";
  const part = parseGraphicId(id);
  // This comes before `consume`, so the key stays untouched for the rules behind this one, such as
  // `handleChartShortcut`.
  if (part?.kind !== "agenda" || part.part === "separators") return false;
  consume(event);
  if (part.part === "number") agendaTexts.agendaEditNumber(part.seriesId);
  else if (part.part === "item") agendaTexts.focusAgendaItem(part.seriesId);
  else captions.beginSelection(id, Infinity, Infinity);
  return true;
}

/** In the property panel, Tab moves between controls. */
export function handleAgendaIndentKey({ core }: Editor, event: KeyboardEvent): boolean {
  const { target } = event;
  if (!isChartKey(event, "Tab") || (target instanceof Element && target.closest(OUTLYING_PARTS)))
    return false;
  const itemIds = focusedAgendaItemIds(core.selection);
  // Without a focused agenda item, Tab isn't consumed and can still move the focus.
  if (itemIds.length === 0) return false;
  consume(event);
  indentAgendaItems(core, itemIds, event.shiftKey);
  return true;
}

/**
 * Takes only the first of the focused items as the place to insert after. It declines while a
 * caption is being edited.
 */
export function insertAgendaChapter({ core, captions, agendaTexts }: Editor): boolean {
  const [itemId] = focusedAgendaItemIds(core.selection);
  if (itemId === undefined || captions.isEditing()) return false;
  agendaTexts.agendaInsertChapterAfter(itemId);
  return true;
}

/**
 * Shift isn't checked here, because the callers differ: Enter declines it, while Tab passes it on
 * to `indentAgendaItems`.
 */
const isChartKey = ({ key, ctrlKey, metaKey, altKey, target }: KeyboardEvent, wanted: string) =>
  key === wanted && !ctrlKey && !metaKey && !altKey && !isTypingTarget(target);
