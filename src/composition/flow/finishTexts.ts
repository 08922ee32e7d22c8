// The last touches to the texts of a slide that an agent has built from a company's template.

import { hasWords, isFixable } from "../../deck/components/elementWords";
import type { DeckOp } from "../../deck/deckOps";
import type { Slide, SlideElement, TextElement } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { isPlaceholderText } from "../templates/placeholderTexts";
import { isContentElement } from "../templates/templateParts";

/** Removes the boxes in which a template's neutral sample is left as it was planned, such as "Text" or "Source:". */
export function sampleTextRemovals({ id: slideId, elements }: Slide, planned: Slide): DeckOp[] {
  const isAsPlanned = ({ id, text }: TextElement) =>
    planned.elements.some((element) => element.id === id && element.kind === "text" && element.text === text);
  return ownTexts(elements)
    .filter(({ role }) => role !== "title" && role !== "footer")
    .filter((text) => isAsPlanned(text) && isPlaceholderText(elementPlainText(text)))
    .map(({ id: elementId }) => ({ op: "removeElement", slideId, elementId }));
}

/** Keeps a percent sign on the line of its number. */
export function joinedPercentOps({ id: slideId, elements }: Slide): DeckOp[] {
  return elements.flatMap((element): DeckOp[] => {
    if (!isFixable(element) || !hasWords(element)) return [];
    const text = element.text.replace(/(\d) (?=%)/g, "$1\u00a0");
    return text === element.text
      ? []
      : [{ op: "updateElement", slideId, elementId: element.id, patch: { text } }];
  });
}

/** Without those that the user has written. */
function ownTexts(elements: readonly SlideElement[]): TextElement[] {
  return elementsOfKind(elements, "text").filter(
    (text) => isContentElement(text) && !text.edited && !text.locked,
  );
}
