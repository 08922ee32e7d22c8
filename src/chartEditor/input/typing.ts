// The clicks and keys that begin the typing of a text. `clicks.ts` and `keys.ts` have their order.

import { isTypingTarget } from "../../chartToolbar/shortcuts/match";
import { onlySelected, setFocused } from "../core/selectedParts";
import type { Editor } from "../editor";
import { captionText } from "../text/captionTexts";
import { consume, type PointerInput } from "./rules";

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

/** The character replaces the selected text. */
export function handleTypedCaptionEdit({ core, captions }: Editor, event: KeyboardEvent): boolean {
  const part = onlySelected(core.selection);
  if (!part || !isTypedCharacter(event) || !captions.beginTyped(part.id, event.key)) return false;
  consume(event);
  return true;
}

/** Whether the key writes a character that no field takes. */
export function isTypedCharacter({ key, ctrlKey, metaKey, altKey, target }: KeyboardEvent): boolean {
  return key.length === 1 && !ctrlKey && !metaKey && !altKey && !isTypingTarget(target);
}
