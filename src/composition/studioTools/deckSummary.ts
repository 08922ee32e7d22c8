// A deck in few words: agents read all of it before every change.

import { unlessEmpty } from "../../base/lists";
import { cutText } from "../../base/words";
import { roundedFrame } from "../../deck/components/geometry";
import type { Deck, Frame, Slide, SlideElement } from "../../deck/model/schemas";
import { deckBrief, findSlide, slideTitle, visibleSlides } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { isComponentElement, parseMemberName } from "../templates/templateParts";

/** Has more fields, which depend on its kind. */
export interface ElementSummary extends Frame, Pick<SlideElement, "id" | "kind"> {
  /**
   * Undefined for an element that isn't edited, rather than false.
   */
  edited?: true;
  /** The placing of a component, or any other group. */
  group?: string;
}

/** In characters. */
const LONGEST = { text: 160, bullets: 600, shapeText: 80, cell: 24, brief: 40_000, originalBrief: 20_000 };
/**
 * More columns than this are left out of a table's summary, which gives the number of rows but not
 * of columns.
 */
const HEADER_CELLS = 6;

/**
 * Puts together what an agent reads of a whole deck: its settings, its theme, a summary of each
 * slide with its elements, and the style if there is one.
 */
export function deckOverview(deck: Deck, style: Style | undefined) {
  const { id, title, mode, phase, archetype, deckTemplateId } = deck;
  const { fontHeading, fontBody, colors, titleSize, bodySize, footer } = deck.theme;
  // The stored brief is added as the original only if it differs from this one, so the same long
  // text isn't read twice. The two have separate limits, 40,000 and 20,000 characters.
  const brief = deckBrief(deck);
  return {
    id,
    title,
    mode,
    phase,
    archetype,
    deckTemplateId,
    brief: cutText(brief, LONGEST.brief),
    originalBrief:
      deck.brief && deck.brief !== brief ? cutText(deck.brief, LONGEST.originalBrief) : undefined,
    theme: { fontHeading, fontBody, colors, titleSize, bodySize, footer },
    slides: deck.slides.map((slide, index) => ({
      id: slide.id,
      index,
      number: shownNumber(deck, slide),
      ...slideOverview(slide),
    })),
    style: style && styleOverview(style, deckTemplateId),
  };
}

/** Describes what the user is looking at, for a run's context. Null if the deck has no such slide. */
export function runSlideSummary(deck: Deck, slideId: string | null, selection: readonly string[]) {
  // No slide id and an id that the deck doesn't have both end in null.
  const slide = slideId ? findSlide(deck, slideId) : undefined;
  if (!slide) return null;
  const { id, status, archetype } = slide;
  // The mark is added to selected elements alone; spreading false adds no field to the others.
  const elements = slide.elements.map((element) => ({
    ...elementSummary(element),
    ...(selection.includes(element.id) && { selected: true }),
  }));
  return { id, number: shownNumber(deck, slide), status, archetype, title: slideTitle(slide), elements };
}

export function elementSummary(element: SlideElement): ElementSummary {
  const { id, kind, edited, groupId } = element;
  // The placing of a component goes before the group that the element is stored with, which serves
  // when no placing can be read from its name.
  const instanceId = isComponentElement(element) ? parseMemberName(element)?.instanceId : undefined;
  return {
    id,
    kind,
    ...roundedFrame(element),
    edited: edited || undefined,
    group: instanceId ?? groupId,
    ...contentSummary(element),
  };
}

/** The slide's place among those that the user sees, which include the storyline while the deck builder is open. */
function shownNumber(deck: Deck, slide: Slide): number | undefined {
  // A slide that isn't visible gives -1 + 1 = 0, which becomes undefined. The number can differ
  // from the index in the overview, which counts all slides of the deck.
  return visibleSlides(deck).indexOf(slide) + 1 || undefined;
}

/**
 * Stickers are given as the number of those still unresolved, without their words.
 */
function slideOverview(slide: Slide) {
  const { status, archetype, templateId, kind, section } = slide;
  return {
    status,
    archetype,
    templateId,
    kind,
    section,
    title: slideTitle(slide),
    openStickers: slide.stickers.filter(({ resolved }) => !resolved).length,
    elements: slide.elements.map(elementSummary),
  };
}

function styleOverview(
  { id, name, slideTemplates, deckTemplates }: Style,
  deckTemplateId: string | undefined,
) {
  // Undefined if the deck has no template or names one that this style lacks; the overview then
  // has no deck layout.
  const layout = deckTemplates.find((template) => template.id === deckTemplateId);
  // Slide templates are only counted here, while the layout that the deck uses is given with its
  // sections and steps.
  return {
    id,
    name,
    templates: slideTemplates.length,
    deckLayout: layout && {
      id: layout.id,
      name: layout.name,
      sections: layout.sections,
      agendaRepeats: Boolean(layout.agendaRepeats),
      dividers: Boolean(layout.dividers),
      steps: layout.sequence,
    },
  };
}

/**
 * Gives the fields that depend on the kind, which elementSummary spreads after the common ones.
 * Texts are cut to keep the whole deck readable: bullets at 600 characters, as they carry several
 * points, other roles at 160.
 */
function contentSummary(element: SlideElement): object {
  switch (element.kind) {
    case "text": {
      const { role, text } = element;
      return { role, text: cutText(text, role === "bullets" ? LONGEST.bullets : LONGEST.text) };
    }
    case "shape": {
      // A shape with an empty text is told like one without any.
      const { shape, preset, text } = element;
      return { shape, preset, text: text ? cutText(text, LONGEST.shapeText) : undefined };
    }
    case "chart": {
      // Gives the number of categories and the names of the series, but none of the values. Zero
      // annotations and an empty title become undefined.
      const { spec, table, name, chartInput } = element;
      return {
        chartType: spec.type,
        title: spec.title?.text || undefined,
        categories: table.categories.length,
        series: table.series.map((series) => series.name),
        name,
        highlight: chartInput?.highlight,
        annotations: spec.annotations?.length || undefined,
      };
    }
    case "table": {
      // The first row stands for the header, so the table must have at least one row. At most six
      // cells of up to 24 characters are shown.
      const header = element.rows[0].slice(0, HEADER_CELLS).map((cell) => cutText(cell, LONGEST.cell));
      return { rows: element.rows.length, header };
    }
    case "placeholder":
      return { intent: element.intent, label: element.label, notes: unlessEmpty(element.notes) };
    case "icon":
      return { iconId: element.iconId };
    case "image":
      return {};
  }
}
