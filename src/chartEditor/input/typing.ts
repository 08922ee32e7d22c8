// The clicks and keys that begin the typing of a text. `clicks.ts` and `keys.ts` have their order.

import { type GraphicId, parseGraphicId } from "../../chart/graphicId";
import { isControlTarget, isTypingTarget } from "../../chartToolbar/shortcuts/match";
import type { EditorCore } from "../core/editorCore";
import { annotationIndexOf, onlySelected, setFocused } from "../core/selectedParts";
import type { Editor } from "../editor";
import { captionText } from "../text/captionTexts";
import { isDigitKey } from "../text/labelInlineEdit";
import { annotationLabelTextId, shapeValueLabelGraphicId } from "../text/labelTargets";
import { consume, type Hit, type PointerInput } from "./rules";

/** A click on the selected value label, or on the label of the selected annotation. */
export function beginLabelTextEditAt({ core, labels }: Editor, { event, hit }: PointerInput): boolean {
  const selected = onlySelected(core.selection);
  if (!hit || !selected || event.shiftKey || event.detail >= 2) return false;
  const { part } = hit;
  const isSelected =
    part.kind === "annotation" ? annotationIndexOf(selected.context) === part.index : selected.id === hit.id;
  const id = isSelected ? clickedLabel(core, hit) : undefined;
  return id !== undefined && labels.beginAtPoint(id, event.clientX, event.clientY);
}

export function typeOverLabel({ core, labels }: Editor, { hit }: PointerInput): boolean {
  const id = hit && clickedLabel(core, hit);
  return id !== undefined && labels.beginSelectAll(id);
}

/** A value label, or the one that belongs to the clicked text or bubble of an annotation. */
function clickedLabel({ document }: EditorCore, { id, part }: Hit): GraphicId | undefined {
  if (part.kind === "valueLabel") return id;
  const isLabel = part.kind === "annotation" && /(text|bubble|label)$/.test(part.piece);
  return isLabel ? annotationLabelTextId(document.drawn.spec, part.index) : undefined;
}

/** A click on the selected text. Those of Gantt charts and agendas take a double-click. */
export function typeIntoSelectedCaption({ core, captions }: Editor, { event, hit }: PointerInput): boolean {
  if (!hit || event.shiftKey || onlySelected(core.selection)?.id !== hit.id) return false;
  if (hit.part.kind === "gantt" || hit.part.kind === "agenda") return false;
  if (!captionText(core.document.drawn, hit.id)) return false;
  if (event.detail < 2) captions.beginCaret(hit.id, event.clientX, event.clientY);
  return true;
}

export function typeIntoCaption({ core, captions }: Editor, { event, hit }: PointerInput): boolean {
  if (!hit || !captionText(core.document.drawn, hit.id)) return false;
  if (hit.part.kind === "axis") setFocused(core.selection, [hit.id]);
  captions.beginCaret(hit.id, event.clientX, event.clientY);
  return true;
}

/** A digit on selected marks begins their new value; a selected value label takes any character. */
export function handleTypedValueEdit({ core, labels }: Editor, event: KeyboardEvent): boolean {
  const { focused, primary } = core.selection;
  if (!primary || !isTypedCharacter(event)) return false;
  const part = parseGraphicId(primary.id);
  let id = part?.kind === "valueLabel" && focused.length === 1 ? primary.id : undefined;
  if (isDigitKey(event.key) && focused.every(({ context }) => context.selectionCategory === "shape")) {
    id = shapeValueLabelGraphicId(core, part);
  }
  if (id === undefined || !labels.beginTyped(id, event.key)) return false;
  consume(event);
  return true;
}

/** The character replaces the selected text. */
export function handleTypedCaptionEdit({ core, captions }: Editor, event: KeyboardEvent): boolean {
  const part = onlySelected(core.selection);
  if (!part || !isTypedCharacter(event) || !captions.beginTyped(part.id, event.key)) return false;
  consume(event);
  return true;
}

/** Whether the key types a character while no text field has the focus. On a button, Space presses it. */
export function isTypedCharacter({ key, ctrlKey, metaKey, altKey, target }: KeyboardEvent): boolean {
  if (key === " " && isControlTarget(target)) return false;
  return key.length === 1 && !ctrlKey && !metaKey && !altKey && !isTypingTarget(target);
}
