import { richTextPlain } from "../richText";
import {
  DECK_PHASES,
  type Deck,
  type ElementKind,
  type Slide,
  type SlideElement,
  type Sticker,
  type TextElement,
  type TextRole,
} from "./schemas";

/** Whether this is the slide on which the deck flow keeps the user's brief. */
export function isStorylineSlide(slide: Pick<Slide, "kind">): boolean {
  return slide.kind === "storyline";
}

/** The deck as it is exported and presented: without the slide that holds the brief. */
export function withoutStorylineSlides(deck: Deck): Deck {
  if (!deck.slides.some(isStorylineSlide)) return deck;
  return { ...deck, slides: deck.slides.filter((slide) => !isStorylineSlide(slide)) };
}

export function visibleSlides(deck: Deck): Slide[] {
  return deck.mode === "flow" ? deck.slides : withoutStorylineSlides(deck).slides;
}

/** Whether a note still waits for the agent. */
export function isOpenSticker(sticker: Sticker): boolean {
  return !sticker.resolved && sticker.include && sticker.text.trim() !== "";
}

/** The number printed on a slide, counted from 1, and how many slides are numbered. */
export function slideNumber(deck: Deck, slide: Pick<Slide, "id">): { n: number; total: number } {
  const { slides } = withoutStorylineSlides(deck);
  return { n: Math.max(slides.findIndex(({ id }) => id === slide.id) + 1, 1), total: slides.length };
}

export function deckBrief(deck: Deck): string {
  const storyline = deck.slides.find(isStorylineSlide);
  const notes = storyline?.elements.find((element) => element.kind === "text" && element.id === "notes");
  return notes?.kind === "text" ? notes.text : deck.brief;
}

export function slideTitle(slide: Slide): string {
  return richTextPlain(firstText(slide, "title")?.text ?? "");
}

/** The tabs before a line tell its level. */
export function slideBullets(slide: Slide): string[] {
  const lines = firstText(slide, "bullets")?.text.split("\n") ?? [];
  const words = lines.filter((line) => line.trim() !== "");
  return words.map((line) => "\t".repeat(line.search(/[^\t]/)) + line.trim());
}

export function findSlide(deck: Deck, id: string): Slide | undefined {
  return deck.slides.find((slide) => slide.id === id);
}

export function findElement(slide: Slide, id: string): SlideElement | undefined {
  return slide.elements.find((element) => element.id === id);
}

export function elementsOfKind<Kind extends ElementKind>(
  elements: readonly SlideElement[],
  kind: Kind,
): Extract<SlideElement, { kind: Kind }>[] {
  return elements.filter(
    (element): element is Extract<SlideElement, { kind: Kind }> => element.kind === kind,
  );
}

/** The text of a text box or a shape without markup; undefined for other elements. */
export function elementPlainText(element: SlideElement): string {
  return element.kind === "text" || element.kind === "shape" ? richTextPlain(element.text ?? "") : "";
}

/** Phases are compared by this position; −1 for a text that is no phase. */
export function phaseIndex(phase: string): number {
  const phases: readonly string[] = DECK_PHASES;
  return phases.indexOf(phase);
}

function firstText(slide: Slide, role: TextRole): TextElement | undefined {
  return slide.elements.find(
    (element): element is TextElement => element.kind === "text" && element.role === role,
  );
}
