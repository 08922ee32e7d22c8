// What a new deck starts with.

import { applySettingsToTheme } from "../agent/userState";
import { DEFAULT_THEME, newDeck, newSlide } from "../deck/model/factories";
import { plainCopy } from "../deck/model/plainCopy";
import { type Deck, newId, type Slide, type SlideElement } from "../deck/model/schemas";
import { styleStore } from "../deck/storage/styleStore";
import { deckFromStyle } from "../deck/style/newStyle";
import type { DeckTemplate, SlideTemplate, Style } from "../deck/style/styleSchema";

/** In the user's own font and accent while no style is known. */
export function newDeckFromActiveStyle(): Deck {
  // Without an active style, the settings are applied to a copy, because the default theme is
  // shared by all callers.
  const style = styleStore().peekActive();
  return style ? deckFromStyle(style) : newDeck({ theme: applySettingsToTheme(plainCopy(DEFAULT_THEME)) });
}

export function deckFromDeckTemplate(style: Style, template: DeckTemplate): Deck {
  const deck = deckFromStyle(style);
  // If the style has none of the template's slides, the list is empty and the deck keeps the
  // slides it got from the style.
  const slides = deckTemplateSlides(style, template);
  return {
    ...deck,
    title: template.name,
    deckTemplateId: template.id,
    slides: slides.length > 0 ? slides : deck.slides,
  };
}

/** One wireframe for each step whose slide template the style has. */
export function deckTemplateSlides(style: Style, { sequence }: DeckTemplate): Slide[] {
  // The order and repeats of the sequence are kept, and unknown ids are skipped: A, X, A without a
  // template X gives two slides, whose elements have different ids.
  return sequence.flatMap(({ templateId }) => {
    const template = style.slideTemplates.find(({ id }) => id === templateId);
    if (!template) return [];
    const elements = cloneTemplateElements(template);
    return [newSlide({ status: "wireframe", ...templateArchetype(template), elements })];
  });
}

export function cloneTemplateElements({ slide }: SlideTemplate): SlideElement[] {
  // All new ids are chosen before any element is copied, because a chart can refer to a legend
  // that comes later in the list.
  const ids = new Map(slide.elements.map(({ id }) => [id, newId("el")]));
  const fresh = (id: string) => ids.get(id) ?? id;
  return slide.elements.map((element) => {
    const copy = { ...plainCopy(element), id: fresh(element.id) };
    if (copy.kind !== "chart" || !copy.legendElementIds) return copy;
    // Without this, the copied chart would still name the template's legends. An id that isn't on
    // the slide stays as it is.
    const legends = Object.entries(copy.legendElementIds).map(([group, id]) => [group, fresh(id)]);
    return { ...copy, legendElementIds: Object.fromEntries(legends) };
  });
}

function templateArchetype({ archetype }: SlideTemplate): Pick<Slide, "archetype"> {
  // Leaves the key out altogether, so that newSlide isn't handed an undefined or "custom"
  // archetype.
  return archetype && archetype !== "custom" ? { archetype } : {};
}
