// The parts of prompts that describe a company's style, for planning a deck, and its way of writing.

import {
  type DeckTemplate,
  isPatternTemplate,
  type SlideTemplate,
  type Style,
} from "../../deck/style/styleSchema";
import { isFrameKind } from "../slideKinds";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import { findRunningLabels } from "../templates/runningLabels";
import { type LayoutStep, sourceDeckWeight } from "./templateFit";
import { templateCapacity, templateLine, withoutFullStop } from "./templateLines";

/**
 * In a plain string `\\` stands for one backslash, so the prompt shows a single one before the
 * characters it names.
 */
const MARKUP_LINE =
  "Texts take inline markup: **bold**, *italic*, {#rrggbb:coloured} and {14:sized} runs; a backslash before *, {, } or \\ writes that character itself.";

/** Whether the style itself has rules for the length of titles and bullets. Prompts then set no limits of their own. */
export function hasLearnedWriting(style: Style | undefined): boolean {
  if (!style) return false;
  const { titleExamples, rules } = style.writing;
  // Example titles count by themselves, while a learned rule counts only while it is on. A style
  // with no titles and one learned rule that is switched off gives false.
  return titleExamples.length > 0 || rules.some(({ id, on }) => on && id.startsWith("learned-"));
}

/** The deck layout and the slide templates, for the outline step. */
export function stylePrompt(style: Style, deckTemplate?: DeckTemplate): string {
  // The opening sentence is always there. Without a deck template only the numbered steps drop
  // out, and templateList then ranks by strength alone.
  return [
    `This deck is built in the company's own style "${style.name}": its deck layout, slide layouts and components. Every outline entry therefore also carries \`kind\`, \`templateId\` and \`section\`.`,
    ...(deckTemplate ? layoutLines(style, deckTemplate) : []),
    ...runningLabelLines(style),
    ...templateList(style, deckTemplate),
  ].join("\n");
}

export function writingRulesPrompt({ writing, elements }: Style): string {
  // A rule shows its example only when both halves exist: "Use verbs" with "Growth" and "Sales
  // grew" becomes `Use verbs (not "Growth", use "Sales grew")`. With just one half, the bare rule
  // is sent.
  const rules = writing.rules
    .filter(({ on }) => on)
    .map(({ rule, bad, good }) => (bad && good ? `${rule} (not "${bad}", use "${good}")` : rule));
  // Empty lists vanish with their headings, but the sentence on lead-ins and the markup line are
  // always sent. Titles after the fifth and bullets after the fourth never reach the prompt.
  return [
    ...listed("Writing rules, follow every one:", rules),
    ...listed("Real titles from its decks, match their length and voice:", writing.titleExamples.slice(0, 5)),
    ...listed("Real commentary bullets:", writing.commentaryExamples.slice(0, 4)),
    writing.boldLeadIns
      ? 'Bullets open with a bold lead-in, written "**Lead-in** rest of the point".'
      : "Bullets are plain text, without bold lead-ins.",
    ...(elements.text.bullets?.levels?.length
      ? ["The company details its bullets with sub-points: these are lines that begin with a tab."]
      : []),
    MARKUP_LINE,
  ].join("\n");
}

function layoutLines(style: Style, layout: DeckTemplate): string[] {
  const { id, name, usage, sections, sequence, dividers, agendaRepeats } = layout;
  // Conditional entries may come out false or undefined, and are filtered away before the join. A
  // step without a level counts as level 1, so the advice on two levels appears only if some step
  // goes deeper.
  const advice = [
    "Follow these steps as the deck's skeleton, but where the brief lists its own slides, that list and its order win. Where the steps don't suit the brief, use only their cover and closing pages.",
    "Use an optional step only when the story needs it, and repeat a step of a section when that section has more to say.",
    dividers && "Each section opens with a divider slide, titled with the section's name.",
    sequence.some(({ level = 1 }) => level > 1) &&
      "Dividers come in two levels: one that opens a sub-section gets `level: 2` and the template of the level-2 step.",
    agendaRepeats
      ? "The agenda opens the deck and returns before each later section, with `section` set to the section that follows."
      : "An agenda appears once, with the section names as its bullets.",
    "The cover carries the deck's title and one bullet, its subtitle; an end page has a title and no bullets.",
  ];
  // The usage loses its full stop because a bracket and more of the sentence follow it.
  return [
    `Deck layout "${name}" (${withoutFullStop(usage)}), deckTemplateId ${id}. Sections: ${sections.join(", ") || "as the story needs"}. Steps, in order:`,
    ...sequence.map((step, i) => `${i + 1}. ${stepText(style, step)}`),
    advice.filter(Boolean).join(" "),
  ];
}

/**
 * An optional level-2 step of kind section-divider, with the purpose "Opens a topic" and the
 * section Market, reads "section-divider (level 2): Opens a topic [section Market] (optional)",
 * followed by its template.
 */
function stepText(style: Style, step: LayoutStep): string {
  const { kind = "content", level = 1, purpose, section, optional, titleWords } = step;
  // When the lookup finds nothing, the arrow at the end is left out, so the step names no id that
  // the style cannot resolve.
  const template = findSlideTemplate(style, step.templateId);
  const parts = [
    `${kind}${level > 1 ? " (level 2)" : ""}: ${purpose}`,
    section && `[section ${section}]`,
    optional && "(optional)",
    titleWords && `(titles here are labels of at most ${titleWords} words, not action sentences)`,
    template && `-> templateId ${template.id}`,
  ];
  return parts.filter(Boolean).join(" ");
}

function runningLabelLines(style: Style): string[] {
  const quoted = findRunningLabels(style).examples.map((example) => `"${example}"`);
  // With no examples there is no form to copy, so the agent is not asked for a label at all.
  if (quoted.length === 0) return [];
  return [
    `The company prints a running label on every slide, such as ${quoted.join(", ")}. Set \`label\` on set_outline to this deck's own in the same form: its customer or subject, and the date. Where the brief uses a placeholder such as "[COMPANY NAME]", keep the placeholder.`,
  ];
}

function templateList(style: Style, layout: DeckTemplate | undefined): string[] {
  const isInSteps = ({ id }: SlideTemplate) => layout?.sequence.some(({ templateId }) => templateId === id);
  // Decks outweigh slides as long as a template has fewer than 10,000 slides: 3 decks and 5 slides
  // give 30,005, ahead of 2 decks and 900 slides with 20,900. A template without a strength scores
  // 0 and sinks to the end of its group.
  const strengthOf = ({ strength }: SlideTemplate) =>
    strength ? strength.decks * 10_000 + strength.slides : 0;
  // A template gets in as a pattern, as a frame kind or because a step names it, so every template
  // id in the steps is also in this list. Any weight above 0 makes it the layout's own, and
  // strength decides only within each group. The sort works on a new array, which leaves the
  // style's own order alone.
  const offered = style.slideTemplates
    .filter((template) => isPatternTemplate(template) || isFrameKind(template.kind) || isInSteps(template))
    .map((template) => ({ template, isOwn: sourceDeckWeight(style, template, layout) > 0 }))
    .sort((a, b) => Number(b.isOwn) - Number(a.isOwn) || strengthOf(b.template) - strengthOf(a.template));
  const lead = [
    "Give every slide one `templateId` from the list below: a cover, agenda, divider or end page the one named in the steps (without steps, one of its kind); a content slide the one whose layout fits its points, with as many bullets as a repeating component has items.",
    "A slide that needs a chart, a table or a drawing for which no template has a place takes the plainest one with a title: these are added when the slide is built.",
    "The list runs strongest pattern first.",
    offered.some(({ isOwn }) => isOwn) &&
      "Those drawn in the layout's own decks come first: prefer one of them when two fit equally well.",
  ];
  // The id leads each line because the outline must return it as `templateId`. templateLine ends
  // without a full stop, so the note on own decks can begin with one. If nothing is offered, the
  // instructions above disappear as well.
  return listed(
    lead.filter(Boolean).join(" "),
    offered.map(
      ({ template, isOwn }) =>
        `${template.id}: ${templateLine(template)}${isOwn ? ". Drawn in the layout's own decks" : ""}; holds ${templateCapacity(template, style)}`,
    ),
  );
}

/** No heading over an empty list. */
function listed(heading: string, items: readonly string[]): string[] {
  // An empty array lets callers spread the result without a check; the items "a" and "b" give the
  // heading, "- a" and "- b".
  return items.length > 0 ? [heading, ...items.map((item) => `- ${item}`)] : [];
}
