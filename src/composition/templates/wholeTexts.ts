import { isRecord } from "../../base/fieldsOf";
import { textStyleOf } from "../../deck/components/elementWords";
import { estimateTextHeight, textBoxMetrics } from "../../deck/components/textFit";
import type { DeckOp } from "../../deck/deckOps";
import type { Deck, SlideElement, TextElement } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { isEmptyRecord } from "../../kernel/model/specOverrides";
import { frameWithText, refittedFrame } from "../../slides/render/textBoxHeight";
import { holdsLines } from "./labelRoom";

type Fields = Readonly<Record<string, unknown>>;

/**
 * Boxes in which an agent writes draw their text smaller rather than cut it off, unless they have a way of their own.
 * Those of the user grow with their text, as they do when the user types or makes it larger. Lines that were broken by
 * hand wrap by themselves once they are too long.
 */
export function wholeTextOps(ops: readonly DeckOp[], deck: Deck): DeckOp[] {
  return ops.map((op) => {
    if (op.op === "addElement") return { ...op, element: withWholeWords(op.element) };
    if (op.op !== "updateElement") return op;
    const { text, style = {}, w, h } = op.patch;
    const hasWords = typeof text === "string";
    const slide = findSlide(deck, op.slideId);
    const element = slide && findElement(slide, op.elementId);
    if (!element || (!hasWords && !op.patch.style && w === undefined)) return op;
    if (element.kind === "text" && isRecord(style)) {
      const written: TextElement = {
        ...element,
        ...(hasWords && { text }),
        ...(typeof w === "number" && { w }),
        style: { ...element.style, ...style },
      };
      if (!written.style.autofit && written.style.wrap !== false) {
        const fitted = hasWords ? frameWithText : refittedFrame;
        const grown = h === undefined ? fitted(element, written, deck.theme) : {};
        return { ...op, patch: { ...grown, ...op.patch } };
      }
    }
    return hasWords ? { ...op, patch: withWholeWords(op.patch, element, text) } : op;
  });
}

/** `element` is what a patch belongs to. A malformed style passes as it is, so that applying it names the fault. */
function withWholeWords(fields: Fields, element?: SlideElement, text = ""): Fields {
  const { kind } = element ?? fields;
  const key = kind === "text" ? "style" : kind === "shape" && (text || fields.text) ? "textStyle" : "";
  const given = fields[key] ?? {};
  if (key === "" || !isRecord(given)) return fields;
  const style = { ...(element && textStyleOf(element)), ...given };
  const changes = {
    ...(!style.autofit && { autofit: "shrink" }),
    ...(element && style.wrap === false && runsOutOfBox(element, text) && { wrap: true }),
  };
  return isEmptyRecord(changes) ? fields : { ...fields, [key]: { ...given, ...changes } };
}

function runsOutOfBox(element: SlideElement, text: string): boolean {
  if (element.kind !== "text" || !holdsLines(element)) return false;
  const metrics = textBoxMetrics(element);
  const unbroken = { ...metrics, inner: Number.POSITIVE_INFINITY };
  return estimateTextHeight(text, metrics) > estimateTextHeight(text, unbroken);
}
