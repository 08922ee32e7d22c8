// The last touches to the texts of a slide that an agent has built from a company's template.

import { hasWords, isFixable } from "../../deck/components/elementWords";
import { neededTextHeight } from "../../deck/components/textFit";
import type { DeckOp } from "../../deck/deckOps";
import { hasBullets } from "../../deck/model/bullets";
import type { Slide, SlideElement, TextElement } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { isPlaceholderText } from "../templates/placeholderTexts";
import { isContentElement } from "../templates/templateParts";

/** A list that fills more of its room stays as it is. */
const SHORT_LIST_SHARE = 0.75;
/** How much of its room a spread list takes. */
const SPREAD_LIST_SHARE = 0.85;
/** The largest gap between points, in font sizes: that of an empty line. Sub-points stay close to their point. */
const LARGEST_GAP = 1.2;
const LARGEST_GAP_WITH_DETAILS = 0.5;
const DEFAULT_FONT_SIZE = 14;

/** Removes the boxes in which a template's neutral sample is left, such as "Text" or "Source:". */
export function sampleTextRemovals({ id: slideId, elements }: Slide): DeckOp[] {
  return ownTexts(elements)
    .filter(({ role }) => role !== "title" && role !== "footer")
    .filter((text) => isPlaceholderText(elementPlainText(text)))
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

/**
 * Puts more room between the points of short lists, as people do by hand, so that they don't crowd the top of an empty
 * page. Lists beside each other get the same gap.
 */
export function listSpacingOps({ id: slideId, elements }: Slide): DeckOp[] {
  const lists = ownTexts(elements).filter(
    ({ role, style, text }) => hasBullets(role, style) && text.includes("\n"),
  );
  const gap = Math.min(...lists.map((list) => spareGap(list, elements)));
  if (!Number.isFinite(gap) || gap < 1) return [];
  return lists.map(({ id: elementId, style }) => ({
    op: "updateElement",
    slideId,
    elementId,
    patch: { style: { ...style, paraSpacing: Math.round((style.paraSpacing ?? 0) + gap) } },
  }));
}

function spareGap(list: TextElement, elements: readonly SlideElement[]): number {
  const { x, y, w, h, text, style } = list;
  const needed = neededTextHeight(list, text);
  const below = elements.filter(
    (other) => other !== list && other.y >= y + needed / 2 && other.x < x + w && other.x + other.w > x,
  );
  const room = Math.min(h, ...below.map((other) => other.y - y));
  if (needed > SHORT_LIST_SHARE * room) return 0;
  const spacing = (style.paraSpacing ?? 0) + (style.spaceBefore ?? 0);
  const widest = text.includes("\n\t") ? LARGEST_GAP_WITH_DETAILS : LARGEST_GAP;
  const largest = widest * (style.fontSize ?? DEFAULT_FONT_SIZE) - spacing;
  return Math.min(largest, (SPREAD_LIST_SHARE * room - needed) / (text.split("\n").length - 1));
}

/** Without those that the user has written. */
function ownTexts(elements: readonly SlideElement[]): TextElement[] {
  return elementsOfKind(elements, "text").filter(
    (text) => isContentElement(text) && !text.edited && !text.locked,
  );
}
