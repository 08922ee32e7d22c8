// The content that an outline slide, a title and bullets, gives a template.

import { inReadingOrder, isNear } from "../../deck/components/geometry";
import type { ComponentKindId } from "../../deck/components/kinds";
import {
  type Component,
  type ComponentContent,
  hasBoldLeadItems,
  type ItemContent,
} from "../../deck/components/model";
import { textCapacity } from "../../deck/components/textFit";
import type { Deck, Slide, TextElement, TextRole } from "../../deck/model/schemas";
import { elementsOfKind, slideBullets, slideTitle } from "../../deck/model/slideReads";
import { escapeRichText } from "../../deck/richText";
import type { DeckTemplate, SlideTemplate, Style } from "../../deck/style/styleSchema";
import { styleComponents } from "../components/styleComponents";
import { slideKindById } from "../slideKinds";
import type { TemplateContent } from "./templateContent";
import {
  type ComponentInstance,
  componentInstances,
  contentTexts,
  isComponentElement,
  isFreeText,
  parseMemberName,
  staysAsWritten,
} from "./templateParts";

export interface OutlineContext {
  /** The deck's sections, in order. */
  sections?: readonly string[];
  /** The section of the following slide, unless that is an agenda. */
  next?: string;
  /** The deck's running label, else its title. */
  label?: string;
}

/** A slide's position among the deck's sections. */
interface Place {
  sections: readonly string[];
  /** Counted from 1. */
  current: number | undefined;
}

/** Components whose items aren't statements. */
const KINDS_WITHOUT_BULLETS: readonly ComponentKindId[] = [
  "value-chips",
  "legend",
  "logo-row",
  "agenda-list",
  "tracker-breadcrumb",
];
/**
 * The limit for the last component that takes bullets, if it sets no `maxItems` of its own.
 */
const MOST_ITEMS = 12;
/** A box for fewer characters holds a number. */
const SHORTEST_WORDS = 6;
/**
 * A subtitle isn't among these roles, so a cover with nothing else below its title gives all lines
 * to the subtitle.
 */
const BODY_TEXTS: readonly TextRole[] = ["bullets", "body", "callout", "label"];
/** A hyphen before a digit is a minus sign. */
const BOLD_LEAD = /^\*\*(.+?)\*\*\s*(?:[:–—]|-(?!\d))?\s*(.*)$/s;
/**
 * The space after the colon is required, so a time such as 10:30 isn't split.
 */
const PLAIN_LEAD = /^([^:]{2,40}):\s+(.*)$/s;

/**
 * Works out the slide's place among the sections, then chooses the lines to show: sections for an
 * agenda, none for a divider, bullets otherwise. Components are offered the lines first. If none
 * shows them, they go to a bullet list, or else over the free boxes.
 */
export function outlineToTemplateContent(
  template: SlideTemplate,
  style: Style,
  slide: Slide,
  { sections = [], next }: OutlineContext = {},
): TemplateContent {
  const kind = slide.kind ?? template.kind;
  const isDivider = slideKindById(kind)?.family === "divider";
  const { section } = slide;
  // An agenda without a section of its own points to the section that follows it.
  const currentSection = section || (kind === "agenda" ? next : undefined);
  // Names are compared without case and outer spaces: " Market " among "Intro" and "market" is
  // found at index 1, so `current` becomes 2.
  const position = currentSection ? sections.map(sectionKey).indexOf(sectionKey(currentSection)) : -1;
  const place = { sections, current: position < 0 ? undefined : position + 1 };
  const roles = contentTexts(template).map(({ role }) => role);
  const bullets = slideBullets(slide);

  const content: TemplateContent = {
    title: escapeRichText((isDivider && section?.trim()) || slideTitle(slide)),
  };
  // Without a topic the section's name stands in for it, so that both fields are filled.
  if (section) Object.assign(content, { tracker: section, topic: slide.topic || section });
  const hasOtherTexts = roles.some((role) => BODY_TEXTS.includes(role));
  // A cover's only box below its title takes all that the outline says there.
  const subtitles = hasOtherTexts ? bullets.slice(0, 1) : bullets;
  if (kind === "cover" && bullets.length > 0) {
    content.subtitle = subtitles.map((line) => line.trim()).join("\n");
  }
  if (kind === "agenda" && place.current) content.current = place.current;

  let lines: readonly string[] = bullets;
  // This must stay the same array as `place.sections`, because `componentEntries` recognizes an
  // agenda's lines by identity.
  if (kind === "agenda") lines = sections;
  else if (isDivider) lines = [];
  else if (kind === "cover" && roles.includes("subtitle")) lines = bullets.slice(1);

  const { entries, hasLines } = componentEntries(template, style, slide, place, lines);
  // Entries are matched to components by position, so undefined ones stay in the list as gaps.
  if (entries.some(Boolean)) content.components = entries;
  if (hasLines || lines.length === 0) return content;
  // List lines keep their leading tabs, which mark sub-points; lines for boxes are trimmed.
  if (roles.includes("bullets")) content.bullets = lines;
  else if (!hasBulletsInComponent(template)) {
    content.text = spreadOverBoxes(
      lines.map((line) => line.trim()),
      template,
    );
  }
  return content;
}

/** A line's lead, bold or before a colon, becomes the item's title where the item has one. */
export function itemContentFromText(component: Component, line: string): ItemContent {
  const slots = new Set(component.slots.filter(({ itemScoped }) => itemScoped).map(({ slot }) => slot));
  // Items with a bold lead count as having a title, even if the component lists no such slot.
  if (hasBoldLeadItems(component)) slots.add("title");
  const text = line.trim();
  // Without a title slot the line stays whole and goes to the first of body, label or value that
  // exists.
  if (!slots.has("title")) {
    const slot = (["body", "label", "value"] as const).find((name) => slots.has(name));
    return { [slot ?? "title"]: text };
  }
  const { lead = text, rest } = splitLead(text) ?? {};
  return rest && slots.has("body") ? { title: lead, body: rest } : { title: lead };
}

/** The deck's sections in order, without subsections; the deck template's while no slide names one. */
export function deckSections({ slides }: Pick<Deck, "slides">, deckTemplate?: DeckTemplate): string[] {
  const subsections = slides.filter(({ kind, level = 1 }) => kind === "section-divider" && level >= 2);
  // The empty key skips slides without a section. Names of subsections are excluded from the
  // start, so they don't appear even if a slide before their divider has them.
  const seen = new Set(["", ...subsections.map(({ section = "" }) => sectionKey(section))]);
  const sections: string[] = [];
  for (const { section = "" } of slides) {
    if (!seen.has(sectionKey(section))) sections.push(section);
    seen.add(sectionKey(section));
  }
  return sections.length > 0 ? sections : [...(deckTemplate?.sections ?? [])];
}

export function deckTemplateOf(
  style: Style | undefined,
  deck: Pick<Deck, "deckTemplateId">,
): DeckTemplate | undefined {
  return style?.deckTemplates.find(({ id }) => id === deck.deckTemplateId);
}

export function sectionKey(section: string): string {
  return section.trim().toLowerCase();
}

/** One entry for each component of the template, and whether these show the lines. */
function componentEntries(
  template: SlideTemplate,
  style: Style,
  slide: Slide,
  place: Place,
  lines: readonly string[],
) {
  const components = styleComponents(style);
  const placed = componentInstances(template.slide.elements).map((instance) => ({
    instance,
    component: components.find(({ id }) => id === instance.id),
  }));
  // Known in advance because the last one takes what the others leave, up to its limit.
  const lastCarrier = placed.findLast(({ component }) => component && carriesBullets(component))?.instance;
  // A copy, since items are cut from its front. `lines` must keep its length for the comparison at
  // the end.
  const waiting = [...lines];
  const entries = placed.map(({ instance, component }): ComponentContent | undefined => {
    if (!component) return undefined;
    if (!carriesBullets(component)) return navigationContent(instance, component, slide, place);
    // Earlier components take as many lines as they have items drawn, or all waiting ones if no
    // items are recognized. With five lines, one that draws three takes three, and the last gets
    // two.
    const count =
      instance === lastCarrier
        ? (component.maxItems ?? MOST_ITEMS)
        : drawnItemCount(instance) || waiting.length;
    const items = waiting.splice(0, count).map((line) => itemContentFromText(component, line));
    return items.length > 0 ? { items } : undefined;
  });
  // An agenda list shows the sections without taking any from `waiting`, so it has to be
  // recognized separately.
  const listsSections =
    lines === place.sections && placed.some(({ component }) => component?.kind === "agenda-list");
  return { entries, hasLines: listsSections || waiting.length < lines.length };
}

/** Content of components that show the slide's position in the deck. */
function navigationContent(
  instance: ComponentInstance,
  component: Component,
  slide: Slide,
  { sections, current }: Place,
): ComponentContent | undefined {
  const listed = (items: ItemContent[]) =>
    items.length > 0 ? { items, ...(current && { current }) } : undefined;
  switch (component.kind) {
    case "agenda-list":
      return listed(sections.map((section) => itemContentFromText(component, section)));
    case "tracker-breadcrumb": {
      const tabs = elementsOfKind(instance.elements, "shape").filter(({ text }) => text?.trim());
      // Two tabs or fewer show the section and topic; more tabs list all sections and mark the
      // current one.
      if (tabs.length <= 2 && slide.section)
        return { items: [{ label: slide.section }, { label: slide.topic || slide.section }] };
      return listed(sections.map((label) => ({ label })));
    }
    case "divider-panel":
      return { title: escapeRichText(slideTitle(slide)) };
    default:
      return undefined;
  }
}

/**
 * An item needs a place for words: one with just an icon and a number can't carry a line.
 */
function carriesBullets(component: Component): boolean {
  if (!component.item || KINDS_WITHOUT_BULLETS.includes(component.kind)) return false;
  return (
    hasBoldLeadItems(component) ||
    component.slots.some(({ slot, itemScoped }) => itemScoped && slot !== "icon" && slot !== "number")
  );
}

export function drawnItemCount({ elements }: ComponentInstance): number {
  // An item can consist of several elements, so distinct item numbers are counted.
  return new Set(elements.flatMap((element) => parseMemberName(element)?.item ?? [])).size;
}

/**
 * One line for each box, and all remaining ones in the last. If headings are above bodies, a line's lead goes into the
 * heading; boxes too narrow for a word get the item's number. Null leaves a box unchanged.
 */
function spreadOverBoxes(lines: readonly string[], template: SlideTemplate): readonly (string | null)[] {
  const boxes = inReadingOrder(contentTexts(template).filter(isFreeText));
  const open = boxes.filter((box) => !staysAsWritten(box, template));
  // If all boxes stay as written, they are used after all. Number boxes and vertical ones take no
  // lines.
  const wide = (open.length > 0 ? open : boxes).filter((box) => !isNumberBox(box) && !box.style.vertical);
  const items = cardsOf(wide) ?? wide.map((body) => ({ heading: undefined, body }));
  if (items.length === 0) return lines;
  const texts = new Map<TextElement, string | null>();
  for (const [i, { heading, body }] of items.entries()) {
    // Three boxes and five lines give one, one and three lines. With fewer lines than boxes, the
    // loop stops at the first box without one.
    const own = i === items.length - 1 ? lines.slice(i).join("\n") : lines.at(i);
    if (!own) break;
    const { lead, rest = own } = (heading && splitLead(own)) ?? {};
    // A line without a lead leaves the heading unchanged and goes into the body whole.
    if (heading) texts.set(heading, lead ?? null);
    texts.set(body, rest);
  }
  const numbers = boxes.filter(isNumberBox).slice(0, lines.length);
  for (const [i, box] of numbers.entries()) texts.set(box, String(i + 1));
  const last = boxes.findLastIndex((box) => texts.has(box));
  // Gaps become null so that later texts keep their positions; boxes after the last filled one are
  // left out.
  return boxes.slice(0, last + 1).map((box) => texts.get(box) ?? null);
}

/** A row of headings, each with the text under it; empty if there is none. */
function cardsOf(boxes: readonly TextElement[]): { heading: TextElement; body: TextElement }[] | undefined {
  // The box below must start within 6 of the heading's left edge, be about as wide, and overlap it
  // by at most 4. It must also be taller, or equal boxes in a stack would pass for cards.
  const cards = boxes.flatMap((heading) => {
    const under = boxes.find(
      ({ x, y, w, h }) =>
        Math.abs(x - heading.x) < 6 &&
        isNear(w, heading.w, 0.1, 6) &&
        y >= heading.y + heading.h - 4 &&
        h > heading.h,
    );
    return under ? { heading, body: under } : [];
  });
  // A single pair isn't a row, and one heading at another height rules out cards altogether.
  const isRow =
    cards.length > 1 && cards.every(({ heading }) => Math.abs(heading.y - cards[0].heading.y) < 6);
  return isRow ? cards : undefined;
}

function isNumberBox(box: TextElement): boolean {
  return !box.style.vertical && textCapacity(box).chars < SHORTEST_WORDS;
}

function hasBulletsInComponent({ slide }: SlideTemplate): boolean {
  return elementsOfKind(slide.elements, "text").some(
    (text) => text.role === "bullets" && isComponentElement(text),
  );
}

function splitLead(line: string): { lead: string; rest: string } | undefined {
  const bold = BOLD_LEAD.exec(line);
  const match = bold ?? PLAIN_LEAD.exec(line);
  // A plain lead may have up to six words, so that a clause before a colon isn't taken for a
  // heading. Bold leads have no such limit.
  if (!match || (!bold && match[1].trim().split(/\s+/).length > 6)) return undefined;
  // The colon can also stand inside the bold part: "**Price:** Forty lanes" gives "Price" and
  // "Forty lanes".
  return { lead: match[1].replace(/\s*[:–—-]\s*$/, "").trim(), rest: match[2] };
}
