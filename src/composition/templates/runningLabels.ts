// Master texts that differ from deck to deck, like the customer or the date: a new deck writes its own label there.

import { groupBy } from "../../base/lists";
import { normalizeLabel } from "../../deck/components/agendaTracker";
import type { SlideElement, TextElement } from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { escapeRichText, richTextPlain } from "../../deck/richText";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";

interface Spot {
  x: number;
  y: number;
}

export interface RunningLabels {
  spots: Spot[];
  /** In lower case, with single blanks. */
  texts: Set<string>;
  /** Up to three, as they are written. */
  examples: string[];
}

interface Candidate {
  element: TextElement;
  text: string;
  /** Equal for templates that were learned from the same decks. */
  sources: string;
}

const SAME_SPOT = 4;
const MONTH = /^(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)/;

/** Master texts that contain a source deck's name, or that have other words in other decks. */
export function findRunningLabels(style: Style): RunningLabels {
  const deckNames = style.sources.map(({ name }) => tellingWords(name));
  const candidates = labelCandidates(style);
  const labels = candidates.filter(({ element, text, sources }) => {
    const words = [...tellingWords(text)];
    if (deckNames.some((name) => words.filter((word) => name.has(word)).length >= 2)) return true;
    return candidates.some(
      (other) => other.sources !== sources && other.text !== text && isSameSpot(other.element, element),
    );
  });
  const spots: Spot[] = [];
  for (const { element } of labels) {
    if (!spots.some((spot) => isSameSpot(spot, element))) spots.push({ x: element.x, y: element.y });
  }
  const written = new Map(labels.map(({ text, element }) => [text, elementPlainText(element).trim()]));
  return { spots, texts: new Set(written.keys()), examples: [...written.values()].slice(0, 3) };
}

export function isRunningLabel({ spots, texts }: RunningLabels, element: SlideElement): boolean {
  if (element.kind !== "text" || element.layer !== "master" || isPageNumberText(element.text)) return false;
  return texts.has(normalizeLabel(element.text)) || spots.some((spot) => isSameSpot(spot, element));
}

export function isPageNumberText(text: string): boolean {
  return /^(?:\d{1,3}|\{page\})$/i.test(richTextPlain(text).trim());
}

/** The template with page numbers that follow their slide, and with the deck's label, a plain text, where one is given. */
export function applyRunningLabels(template: SlideTemplate, style: Style, label?: string): SlideTemplate {
  const labels = label ? findRunningLabels(style) : undefined;
  return withElements(template, (element) => {
    if (element.kind !== "text" || element.layer !== "master") return element;
    if (/^\d{1,3}$/.test(elementPlainText(element).trim()))
      return { ...element, text: "{page}", role: "footer" };
    return label && labels && isRunningLabel(labels, element)
      ? { ...element, text: escapeRichText(label) }
      : element;
  });
}

/** Moves elements to the master layer if they have the same text as a master text of any of the style's templates. */
export function promoteSharedMasterTexts(template: SlideTemplate, style: Style): SlideTemplate {
  const keyOf = (element: SlideElement) => elementPlainText(element).trim().toLowerCase();
  const shared = new Set(
    style.slideTemplates
      .flatMap(masterTexts)
      .map(keyOf)
      .filter((text) => text.length > 3),
  );
  const isShared = (element: SlideElement) => element.layer !== "master" && shared.has(keyOf(element));
  if (!template.slide.elements.some(isShared)) return template;
  return withElements(template, (element) => (isShared(element) ? { ...element, layer: "master" } : element));
}

function labelCandidates({ slideTemplates, mapping = [] }: Style): Candidate[] {
  const mapped = groupBy(mapping, ({ templateId }) => templateId);
  return slideTemplates.flatMap((template) => {
    const sourceIds = new Set(mapped.get(template.id)?.map(({ sourceId }) => sourceId));
    const sources = JSON.stringify([...sourceIds].sort());
    return masterTexts(template)
      .map((element) => ({ element, text: normalizeLabel(element.text), sources }))
      .filter(({ element, text }) => text !== "" && !isPageNumberText(element.text));
  });
}

function masterTexts({ slide }: SlideTemplate): TextElement[] {
  return elementsOfKind(slide.elements, "text").filter(({ layer }) => layer === "master");
}

/** Months are left out, as they don't identify a deck. */
function tellingWords(text: string): Set<string> {
  return new Set(
    text
      .toLowerCase()
      .match(/\p{L}{3,}/gu)
      ?.filter((word) => !MONTH.test(word)),
  );
}

function isSameSpot(a: Spot, b: Spot): boolean {
  return Math.abs(a.x - b.x) <= SAME_SPOT && Math.abs(a.y - b.y) <= SAME_SPOT;
}

function withElements(
  template: SlideTemplate,
  change: (element: SlideElement) => SlideElement,
): SlideTemplate {
  return { ...template, slide: { ...template.slide, elements: template.slide.elements.map(change) } };
}
