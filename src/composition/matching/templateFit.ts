// Which of a style's slide templates suit a slide, and which of them a deck layout prefers.

import type { Slide } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import {
  type DeckTemplate,
  isPatternTemplate,
  type SlideTemplate,
  type Style,
} from "../../deck/style/styleSchema";
import { isFrameKind, slideKindById } from "../slideKinds";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import { isComponentElement } from "../templates/templateParts";

export type LayoutStep = DeckTemplate["sequence"][number];

/** The y below which an agenda's own lines begin. */
const BELOW_TITLE = 95;
const LONGEST_SECTION_NAME = 70;

export function hasSlideTemplates(style: Style | undefined): style is Style {
  return style !== undefined && style.slideTemplates.length > 0;
}

export function needsTemplateMatch(style: Style, slide: Slide, deckTemplate?: DeckTemplate): boolean {
  const template = findSlideTemplate(style, slide.templateId);
  return !template || !templateFitsSlide(style, slide, template, deckTemplate);
}

export function templateFitsSlide(
  style: Style,
  { kind, level = 1, templateConfidence }: Slide,
  template: SlideTemplate,
  deckTemplate?: DeckTemplate,
): boolean {
  if (!kind) return true;
  const ofKind = style.slideTemplates.filter((other) => other.kind === kind);
  if (!isFrameKind(kind)) {
    // Where no template suited, the slide was given one of another kind, and keeps it.
    if (templateConfidence !== undefined) return true;
    return template.kind === kind || (!isFrameKind(template.kind) && !ofKind.some(isPatternTemplate));
  }
  if (template.kind !== kind) return ofKind.length === 0;
  if (!isUsableTemplate(style, template)) return false;
  const isFromOwnDecks = (one: SlideTemplate) => sourceDeckWeight(style, one, deckTemplate) > 0;
  if (!isFromOwnDecks(template) && ofKind.some(isFromOwnDecks)) return false;
  const namesIt = ({ templateId }: LayoutStep) => templateId === template.id;
  const atLevel = stepsOfKind(deckTemplate, kind, level);
  return atLevel.length === 0 || !stepsOfKind(deckTemplate, kind).some(namesIt) || atLevel.some(namesIt);
}

/** False for an agenda that has its source deck's sections printed on its master layer, while another has none. */
export function isUsableTemplate({ slideTemplates }: Style, template: SlideTemplate): boolean {
  if (template.kind !== "agenda" || !printsSections(template)) return true;
  return !slideTemplates.some((other) => other.kind === "agenda" && !printsSections(other));
}

/** Returns, from 0 to 1, how much of the template's source comes from the decks that the layout was learned from. */
export function sourceDeckWeight(
  { sources, mapping = [] }: Style,
  template: SlideTemplate,
  deckTemplate: DeckTemplate | undefined,
): number {
  if (!deckTemplate) return 0;
  const ownIds = sources.filter(({ name }) => deckTemplate.sources?.includes(name)).map(({ id }) => id);
  const rows = ownIds.length > 0 ? mapping.filter(({ templateId }) => templateId === template.id) : [];
  if (rows.length > 0) return rows.filter(({ sourceId }) => ownIds.includes(sourceId)).length / rows.length;
  return deckTemplate.sequence.some(({ templateId }) => templateId === template.id) ? 1 : 0;
}

/**
 * Templates of the kind, then others of its family. In both groups, those that the layout names or prefers come first.
 */
export function kindTemplates(
  style: Style,
  kind: string,
  deckTemplate: DeckTemplate | undefined,
  level = 1,
): SlideTemplate[] {
  const family = slideKindById(kind)?.family;
  const named = stepsOfKind(deckTemplate, kind, level).map(({ templateId }) => templateId);
  const rank = (template: SlideTemplate) =>
    (template.kind === kind ? 4 : 0) +
    (named.includes(template.id) ? 2 : 0) +
    sourceDeckWeight(style, template, deckTemplate);
  return style.slideTemplates
    .filter(
      (template) => template.kind === kind || (family && slideKindById(template.kind)?.family === family),
    )
    .sort((a, b) => rank(b) - rank(a));
}

/** Without a level, those of every level. */
export function stepsOfKind(
  deckTemplate: DeckTemplate | undefined,
  kind: string,
  level?: number,
): LayoutStep[] {
  return (deckTemplate?.sequence ?? []).filter(
    (step) => step.kind === kind && (level === undefined || (step.level ?? 1) === level),
  );
}

function printsSections({ slide }: SlideTemplate): boolean {
  return slide.elements.some((element) => {
    if (element.kind !== "text" || element.layer !== "master" || isComponentElement(element)) return false;
    const { length } = elementPlainText(element).trim();
    return element.y > BELOW_TITLE && length > 0 && length <= LONGEST_SECTION_NAME;
  });
}
