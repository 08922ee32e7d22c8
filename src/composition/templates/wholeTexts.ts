import { isRecord } from "../../base/fieldsOf";
import type { DeckOp } from "../../deck/deckOps";
import type { Deck } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";

/** Boxes in which an agent writes draw their text smaller rather than cut it off, unless they have a way of their own. */
export function wholeTextOps(ops: readonly DeckOp[], deck: Deck): DeckOp[] {
  return ops.map((op) => {
    if (op.op === "addElement") return { ...op, element: withWholeWords(op.element, op.element) };
    if (op.op !== "updateElement" || typeof op.patch.text !== "string") return op;
    const slide = findSlide(deck, op.slideId);
    const element = slide && findElement(slide, op.elementId);
    return element ? { ...op, patch: withWholeWords(op.patch, { ...element, ...op.patch }) } : op;
  });
}

/** `element` is what the fields belong to. A malformed style passes as it is, so that applying it names the fault. */
function withWholeWords(
  fields: Record<string, unknown>,
  element: Record<string, unknown>,
): Record<string, unknown> {
  const key = element.kind === "text" ? "style" : element.kind === "shape" && element.text ? "textStyle" : "";
  const style = element[key] ?? {};
  if (key === "" || !isRecord(style) || style.autofit) return fields;
  return { ...fields, [key]: { ...style, autofit: "shrink" } };
}
