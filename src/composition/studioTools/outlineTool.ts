/*
 * Replaces a deck's plan with outline slides built from a list of entries. Each entry is matched
 * to a template of the style, reduced to checked fields by `outlineItem` and turned into a slide
 * by `outlineSlide`. All slides are built before the single `call.apply`, so an entry without a
 * string title throws while the deck is still unchanged. Template references that the style
 * doesn't know are collected and reported instead of failing the call.
 */
import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { fieldsOf } from "../../base/fieldsOf";
import { fail } from "../../chartInput/inputChecks";
import type { DeckOp } from "../../deck/deckOps";
import { newOutlineSlide, type OutlineItem } from "../../deck/model/planningSlides";
import type { Slide, SlideElement, Theme } from "../../deck/model/schemas";
import { withoutStorylineSlides } from "../../deck/model/slideReads";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { getArchetype } from "../archetypes/slideArchetypes";
import { isSlideKind } from "../slideKinds";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import { outlineFramesOf } from "../templates/outlineFrames";
import { preparedTemplate, runningLabelOf } from "../templates/preparedTemplate";
import { givenText } from "./toolArguments";
import type { ToolCall } from "./toolCall";

const IGNORED_NOTE = "Not known to this style, left out: the layout is matched to the slide automatically.";

export async function setOutline(call: ToolCall): Promise<ActionResult> {
  const { slides: entries, title, archetype, deckTemplateId, label } = call.args;
  if (!Array.isArray(entries) || entries.length === 0)
    fail("slides must list one {title, bullets} per slide");
  const style = await call.style();
  // The call's label and title come first, since the deck doesn't hold them until `call.apply`
  // below and the templates should already show the new ones.
  const runningLabel = runningLabelOf({
    label: givenText(label) ?? call.deck.label,
    title: givenText(title) ?? call.deck.title,
  });
  const ignored: string[] = [];
  const slides = entries.map(fieldsOf).map((entry, i) => {
    const reference = givenText(entry.templateId);
    const template = style && findSlideTemplate(style, reference);
    // Only a reference that was given is reported. Without a style, that is every one given.
    if (reference && !template) ignored.push(`slides[${i}].templateId "${reference}"`);
    const prepared = template && preparedTemplate(template, style, runningLabel);
    return outlineSlide(outlineItem(entry, i, template), call.deck.theme, style, prepared);
  });
  const layout = style?.deckTemplates.find(({ id }) => id === deckTemplateId);
  if (givenText(deckTemplateId) && !layout) ignored.push(`deckTemplateId "${deckTemplateId}"`);

  // Fields the call doesn't give are dropped from the patch, so the deck keeps its present title,
  // archetype, template and label.
  const patch = withoutUnset({
    title: givenText(title),
    archetype: givenText(archetype),
    deckTemplateId: layout?.id,
    label: givenText(label),
  });
  // Storyline slides aren't in the list of removals, so they stay; all others make way for the new
  // ones.
  call.apply([
    ...withoutStorylineSlides(call.deck).slides.map(({ id }): DeckOp => ({ op: "removeSlide", slideId: id })),
    ...slides.map((slide): DeckOp => ({ op: "addSlide", slide })),
    { op: "setDeck", patch: { ...patch, phase: "outline" } },
  ]);
  return textResult({
    slides: slides.map(({ id }) => id),
    ...(ignored.length > 0 && { ignored, note: IGNORED_NOTE }),
  });
}

function outlineItem(entry: Record<string, unknown>, index: number, template?: SlideTemplate): OutlineItem {
  const { title, bullets, archetype, kind, level } = entry;
  if (typeof title !== "string") fail(`slides[${index}].title must be a string`);
  // Only the title is strict. Bullets that are no list become an empty one, an unknown archetype
  // becomes undefined, and the entry's own valid kind wins over the template's. Level 3 is stored
  // as 2, level 1 as undefined.
  return {
    title,
    bullets: Array.isArray(bullets) ? bullets.map(String) : [],
    archetype: getArchetype(givenText(archetype) ?? "")?.id,
    section: givenText(entry.section),
    topic: givenText(entry.topic),
    notes: givenText(entry.notes),
    templateId: template?.id,
    kind: isSlideKind(kind) ? kind : template?.kind,
    level: typeof level === "number" && level > 1 ? 2 : undefined,
  };
}

function outlineSlide(item: OutlineItem, theme: Theme, style?: Style, template?: SlideTemplate): Slide {
  const slide = newOutlineSlide(item, theme, template && outlineFramesOf(template));
  // The style's looks are applied only to slides without a template.
  if (template || !style) return slide;
  return { ...slide, elements: slide.elements.map((element) => inRoleLook(element, style)) };
}

function inRoleLook(element: SlideElement, { elements: looks }: Style): SlideElement {
  if (element.kind !== "text") return element;
  const { bullets } = element.style;
  // The role's look overrides the element's style, but `bullets` are put back last if the element
  // had them. A role without a look changes nothing.
  return {
    ...element,
    style: { ...element.style, ...looks.text[element.role], ...(bullets && { bullets }) },
  };
}
