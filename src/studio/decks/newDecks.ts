// The initial content of a new deck.

import { plainCopy, samePlain } from "../../base/plainCopy";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import {
  type Deck,
  newId,
  type Slide,
  type SlideElement,
  type SlideStatus,
  type Theme,
} from "../../deck/model/schemas";
import { styleStore } from "../../deck/storage/styleStore";
import { deckFromStyle } from "../../deck/style/newStyle";
import { presentStyle } from "../../deck/style/presentStyle";
import type { DeckTemplate, SlideTemplate, Style } from "../../deck/style/styleSchema";
import { getStudioSettings } from "../../platform/userState";

export function newDeckFromActiveStyle(): Deck {
  const style = styleStore().peekActive();
  return style
    ? deckFromStyle(withUserDefaults(style))
    : newDeck({ theme: applySettingsToTheme(plainCopy(DEFAULT_THEME)) });
}

/** A style that has no look of its own yet gives new decks the font and accent from the user's settings. */
export function withUserDefaults(style: Style): Style {
  const hasOwnLook = style.sources.length > 0 || !samePlain(style.theme, DEFAULT_THEME);
  return hasOwnLook ? style : { ...style, theme: applySettingsToTheme(plainCopy(style.theme)) };
}

export function deckFromDeckTemplate(style: Style, template: DeckTemplate): Deck {
  const deck = deckFromStyle(style);
  const slides = deckTemplateSlides(style, template);
  return {
    ...deck,
    title: template.name,
    deckTemplateId: template.id,
    slides: slides.length > 0 ? slides : deck.slides,
  };
}

/** One slide for each step whose slide template the style has. */
export function deckTemplateSlides(style: Style, { sequence }: DeckTemplate): Slide[] {
  const { slideTemplates } = presentStyle(style);
  return sequence.flatMap(({ templateId }) => {
    const template = slideTemplates.find(({ id }) => id === templateId);
    if (!template) return [];
    const elements = cloneTemplateElements(template);
    const { background } = template.slide;
    return [newSlide({ ...templateArchetype(template), elements, ...(background && { background }) })];
  });
}

/**
 * The status of a slide that gets a layout. A wireframe is drawn and exported in grey until the deck flow has built it,
 * so outside the flow one starts from the finished look.
 */
export function laidOutStatus({ mode }: Deck): SlideStatus {
  return mode === "flow" ? "wireframe" : "empty";
}

export function cloneTemplateElements({ slide }: SlideTemplate): SlideElement[] {
  const ids = new Map(slide.elements.map(({ id }) => [id, newId("el")]));
  const fresh = (id: string) => ids.get(id) ?? id;
  return slide.elements.map((element) => {
    const copy = { ...plainCopy(element), id: fresh(element.id) };
    if (copy.kind !== "chart" || !copy.legendElementIds) return copy;
    const legends = Object.entries(copy.legendElementIds).map(([group, id]) => [group, fresh(id)]);
    return { ...copy, legendElementIds: Object.fromEntries(legends) };
  });
}

function templateArchetype({ archetype }: SlideTemplate): Pick<Slide, "archetype"> {
  return archetype && archetype !== "custom" ? { archetype } : {};
}

/** Changes the theme in place. */
export function applySettingsToTheme(theme: Theme): Theme {
  const { font, accent } = getStudioSettings();
  if (font) Object.assign(theme, { fontHeading: font, fontBody: font });
  if (accent) {
    theme.colors.accent = accent;
    theme.colors.series[1] = accent;
  }
  return theme;
}
