// A template as it was learned still belongs to the deck that it came from. New slides are made from this form of it.

import { maxBy } from "../../base/lists";
import { inReadingOrder, sharedArea } from "../../deck/components/geometry";
import type { Deck, SlideElement, TextElement } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { withRoomForWords } from "./labelRoom";
import { withWholeRows } from "./partialRows";
import { PLACEHOLDER_TEXTS } from "./placeholderTexts";
import { applyRunningLabels, promoteSharedMasterTexts } from "./runningLabels";
import { contentTexts, isFreeText } from "./templateParts";

/** The template with this deck's label and page numbers, and with a title box of fixed height. */
export function preparedTemplate(template: SlideTemplate, style: Style, label?: string): SlideTemplate {
  const slide = { ...template.slide, elements: withWholeRows(template.slide.elements) };
  const labelled = applyRunningLabels(promoteSharedMasterTexts({ ...template, slide }, style), style, label);
  const elements = withOneTitle(withTitleBox(labelled, style))
    .map((element) => (isTitleBox(element) ? withFixedHeight(element) : element))
    .map((element, _, all) => withRoomForWords(element, all))
    .map((element) => (isSourceLine(element) ? neutralSource(element) : element));
  return { ...labelled, slide: { ...labelled.slide, elements } };
}

export function runningLabelOf({ label, title }: Pick<Deck, "label" | "title">): string {
  return label || title;
}

export function isTitleBox(element: SlideElement): element is TextElement {
  return element.kind === "text" && element.role === "title" && element.layer !== "master";
}

/** Sources often stand in plain text boxes: these must neither take a slide's points nor keep another deck's source. */
function isSourceLine(element: SlideElement): element is TextElement {
  return (
    element.kind === "text" && isFreeText(element) && /^\s*sources?\s*:/i.test(elementPlainText(element))
  );
}

function neutralSource(text: TextElement): TextElement {
  return { ...text, role: "source", text: PLACEHOLDER_TEXTS.source };
}

/** A box that grows with its words never overflows, so a long title would run into the content unnoticed. */
function withFixedHeight(box: TextElement): TextElement {
  return box.style.autofit === "resize" ? { ...box, style: { ...box.style, autofit: "shrink" } } : box;
}

/** Learning may take a text for a second title, which would say the slide's title twice. The topmost stays. */
function withOneTitle(elements: readonly SlideElement[]): SlideElement[] {
  const [title] = inReadingOrder(elements.filter(isTitleBox));
  return elements.map((element) =>
    isTitleBox(element) && element !== title
      ? { ...element, role: element.style.bullets ? "bullets" : "body" }
      : element,
  );
}

/**
 * Without a box for it, a slide would lose its title. The template borrows the style's most used one; a text that
 * stands in its place becomes the title instead.
 */
function withTitleBox(template: SlideTemplate, { slideTemplates }: Style): SlideElement[] {
  const { elements } = template.slide;
  if (elements.some(isTitleBox)) return elements;
  const titled = slideTemplates.filter((other) => contentTexts(other).some(isTitleBox));
  const lender = maxBy(titled, ({ referenceIds }) => referenceIds.length);
  const borrowed = lender && contentTexts(lender).find(isTitleBox);
  if (!borrowed) return elements;
  const inPlace = contentTexts(template).find(
    (text) => text.role !== "bullets" && sharedArea(text, borrowed) > 0,
  );
  if (inPlace)
    return elements.map((element) => (element === inPlace ? { ...inPlace, role: "title" } : element));
  const bottom = borrowed.y + borrowed.h;
  const below = elements.map((element) =>
    element.kind === "text" && element.role === "bullets" && sharedArea(element, borrowed) > 0
      ? { ...element, y: bottom, h: Math.max(1, element.y + element.h - bottom) }
      : element,
  );
  return [...below, { ...borrowed, id: "borrowed-title" }];
}
