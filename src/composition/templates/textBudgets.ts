// A slide keeps its template's boxes and type sizes, so its words must fit them.

import { roundToStep } from "../../base/roundToStep";
import { cutText } from "../../base/words";
import { textStyleOf, withFontSize } from "../../deck/components/elementWords";
import { fitTexts } from "../../deck/components/fitTexts";
import { fitElementText, textCapacity } from "../../deck/components/textFit";
import type { DeckOp } from "../../deck/deckOps";
import type { Slide, TextElement, TextRole } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { isPlaceholderText } from "./placeholderTexts";
import { contentTexts, isContentElement } from "./templateParts";

/** The amount of text that fits a box at its font size. */
export interface TextBudget {
  lines: number;
  chars: number;
}

/** How many words the company itself writes into such a box. */
export interface WordTarget {
  min: number;
  max: number;
}

export interface ShrunkText extends TextBudget {
  id: string;
  role: TextRole;
  text: string;
}

/** Shorter samples are labels, from which the length of texts can't be derived. */
const FEWEST_SAMPLE_WORDS = 8;
const CHARS_PER_WORD = 5.5;
/** In font sizes: some 18 characters beside their bullet. */
const NARROWEST_COLUMN = 9.5;
const SMALLEST_COLUMN_SIZE = 16;
export const SMALL_PRINT: readonly TextRole[] = ["source", "footer", "tracker"];

/** The element itself when the template has no box with a size in its place. */
export function withTemplateFontSize(element: TextElement, template?: SlideTemplate): TextElement {
  const fontSize = template && templateBoxOf(element, template)?.style.fontSize;
  return fontSize ? withFontSize(element, fontSize) : element;
}

export function textTarget(
  element: TextElement,
  template: SlideTemplate | undefined,
  budget: TextBudget,
): WordTarget | undefined {
  if (!template || element.role === "title") return undefined;
  const named = elementsOfKind(template.slide.elements, "text").find(
    ({ name, layer }) => name && name === element.name && layer !== "master",
  );
  const sample = named ?? templateBoxOf(element, template);
  const text = sample ? elementPlainText(sample) : "";
  const words = isPlaceholderText(text) ? 0 : countWordsAndFigures(text);
  if (words < FEWEST_SAMPLE_WORDS) return undefined;
  const max = Math.max(1, Math.min(Math.round(words * 1.2), Math.floor(budget.chars / CHARS_PER_WORD)));
  return { min: Math.min(Math.round(words * 0.8), max), max };
}

/** `sized` is the element at the font size that the budget is meant for. */
export function textBudgetOf(
  element: TextElement,
  template: SlideTemplate | undefined,
  sized = element,
): { budget: TextBudget; target?: WordTarget } {
  const budget = textCapacity(sized);
  const target = textTarget(element, template, budget);
  return { budget, ...(target && { target }) };
}

/** The texts that are too long for their boxes at the template's size. What the company wrote there itself fits. */
export function shrunkTexts(slide: Slide, template?: SlideTemplate): ShrunkText[] {
  return writtenTexts(slide)
    .filter(({ role }) => !SMALL_PRINT.includes(role))
    .filter((text) => !template || templateBoxOf(text, template)?.text !== text.text)
    .map((text) => withTemplateFontSize(text, template))
    .filter((sized) => fitElementText(sized).shrunk)
    .map((sized) => ({
      id: sized.id,
      role: sized.role,
      text: cutText(sized.text, 120),
      ...textCapacity(sized),
    }));
}

/** Puts each text back to the template's size, or as near to it as its words allow. The user's own keep theirs. */
export function templateFontSizeOps(slide: Slide, template?: SlideTemplate): DeckOp[] {
  const sizes = templateFontSizes(slide, template);
  return writtenTexts(slide).flatMap((text): DeckOp[] => {
    const { id: elementId, edited } = text;
    const fontSize = sizes.get(elementId);
    if (edited || fontSize === undefined || fontSize === text.style.fontSize) return [];
    const { style } = withFontSize(text, fontSize);
    return [{ op: "updateElement", slideId: slide.id, elementId, patch: { style } }];
  });
}

/** The size that each written text has in the template's look, by its id. */
export function templateFontSizes(slide: Slide, template?: SlideTemplate): Map<string, number | undefined> {
  const sized = writtenTexts(slide).map((text) => inItsColumn(withTemplateFontSize(text, template)));
  return new Map(fitTexts(sized).elements.map((text) => [text.id, textStyleOf(text)?.fontSize]));
}

/** A list that was moved into a narrow column, beside a chart, would break after every other word in a page's size. */
function inItsColumn(text: TextElement): TextElement {
  const { fontSize = 0 } = text.style;
  const readable = Math.max(SMALLEST_COLUMN_SIZE, roundToStep(text.w / NARROWEST_COLUMN, 0.5));
  return text.role === "bullets" && fontSize > readable ? withFontSize(text, readable) : text;
}

/** Figures like "1,250.5" and words like "year-end" count once. */
export function countWordsAndFigures(text: string): number {
  return text.match(/[\p{L}\p{N}][\p{L}\p{N}'’.,%-]*/gu)?.length ?? 0;
}

function templateBoxOf(element: TextElement, template: SlideTemplate): TextElement | undefined {
  const sides = ["x", "y", "w", "h"] as const;
  return contentTexts(template).find(
    (box) => box.role === element.role && sides.every((side) => Math.abs(box[side] - element[side]) < 2),
  );
}

function writtenTexts({ elements }: Slide): TextElement[] {
  return elementsOfKind(elements, "text").filter(
    (text) => isContentElement(text) && !text.locked && text.text.trim() !== "",
  );
}
