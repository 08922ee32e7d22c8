// The prompts of the steps that concern the whole deck. Each has its goal, the tools in their order, what must stay
// untouched and when to stop. Their first phrases identify them to the mock agent.

import { STEP_OPENINGS, storylineOpening } from "../../agent/prompts/stepOpenings";
import type { Deck } from "../../deck/model/schemas";
import { withoutStorylineSlides } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { DECK_ARCHETYPES } from "../archetypes/deckArchetypes";
import { hasLearnedWriting, stylePrompt } from "../matching/stylePrompts";
import { hasSlideTemplates } from "../matching/templateFit";
import { deckTemplateOf } from "../templates/outlineContent";

/**
 * Shared by both outline variants. The template variant adds a sentence about the deck layout on
 * the same line, so this text has to end as a complete sentence.
 */
const STORY_RULES =
  "Read in order, the titles alone must tell a clear storyline: the answer first, then the arguments for it, then the next steps. Respect any number of slides that the brief asks for. Where the brief lists its slides, keep their order and the meaning of their titles.";
/**
 * Follows the steps of either variant. The closing sentence it asks for is the one that
 * `replacedSlides` refers to with "your sentence", so that warning has to come after it.
 */
const OUTLINE_END =
  "Use only the brief's figures and names. Lay nothing out yet and leave the storyline slide as it is: stop after set_outline, and finish with one sentence.";

/**
 * A constant, as nothing from the deck goes into it: the agent fetches the notes and the step of
 * each slide with its first call. The ids title and notes matter beyond this prompt. After an
 * interrupted generation, `statusBeforeGeneration` recognises an outline slide by having no own
 * elements but these, which is one reason to edit their text and not replace the elements.
 */
export const NOTES_PROMPT = [
  `${STEP_OPENINGS.iterate}: the review notes that the user has left on its slides.`,
  "1. Call read_stickers. Each note comes with the step that its slide has reached: storyline, outline, wireframe, built or edited. In a thread, the user's newest reply is the instruction.",
  "2. Change the slide that each note sits on, in the way of its step:",
  "- storyline: apply_ops updateElement on its notes box (id notes).",
  "- outline: apply_ops updateElement on its title (id title) and its notes box (id notes, one point per line).",
  "- wireframe: move or edit its elements with apply_ops and update_chart. It stays a wireframe; use apply_archetype, with wireframe:true, only when the note asks for another layout.",
  "- built or edited: apply_ops or update_chart; apply_archetype when the note asks for another layout.",
  "3. Call resolve_sticker for each note that you have carried out, with a one-line reply for its thread that says what you changed. Where the deck and the brief don't hold what a note asks for, invent nothing and leave the note open: say in its thread what is missing, with apply_ops addStickerReply.",
  "Never use apply_archetype, apply_slide_template or setElements on a storyline or outline slide. A note on an earlier step does not rewrite the slides of later steps unless it asks for that. Use no other connected tools unless a note asks for their data. Leave slides without notes untouched.",
  "Stop when every note has its reply, and finish with one sentence.",
].join("\n");

/**
 * The slide's id appears only in the opening line, and "that slide" in step 2 refers back to it.
 * The text takes the brief's place, so a figure or request dropped here would be lost to the steps
 * that follow; hence the demand to keep them all.
 */
export function storylinePrompt(slideId: string): string {
  return [
    storylineOpening(slideId),
    "The storyline is the deck's argument in plain words. The user reads and corrects it before any slide is planned.",
    "1. Call get_deck, and read the brief, the style and the company's way of writing.",
    "2. Call apply_ops once, with one updateElement that sets the text of the element notes on that slide. Write, in this order: the situation and the audience; the answer, before any argument; the supporting arguments, in the order in which the deck will make them; the next steps.",
    "Write plain sentences, one point per line, without markdown, and few enough to be read on one slide. Where the brief lists its slides, keep their order. Your text takes the brief's place, so keep every figure, name and request of the brief, and invent none.",
    "Touch no other element and add no slides. Finish with one sentence.",
  ].join("\n");
}

/**
 * Joins a shared opening, the steps of one variant, the shared ending and, where needed, a warning
 * about slides that will be replaced. A style with slide templates gets `templateOutline`, which
 * needs a style; without them, or without a style, the general archetypes are used. An empty list
 * from `replacedSlides` adds no line.
 */
export function outlinePrompt(deck: Deck, style: Style | undefined): string {
  return [
    `${STEP_OPENINGS.outline}: one slide for each point of the story, each a title over its bullets. The user reviews the outline before anything is laid out.`,
    ...(hasSlideTemplates(style) ? templateOutline(deck, style) : archetypeOutline(deck, style)),
    OUTLINE_END,
    ...replacedSlides(deck),
  ].join("\n");
}

/** Slides that aren't planned ones may be the user's own work. */
function replacedSlides(deck: Deck): string[] {
  // Counts slides that have elements and have gone beyond the outline, wireframes included. With a
  // storyline slide, two outline slides, one slide without elements and three built ones, the
  // warning speaks of 3.
  const own = withoutStorylineSlides(deck).slides.filter(
    ({ status, elements }) => status !== "outline" && elements.length > 0,
  );
  if (own.length === 0) return [];
  return [
    `set_outline replaces the ${own.length} slide(s) that the deck has now. Say so in your sentence, and that "Versions" at the top brings them back.`,
  ];
}

/**
 * The deck isn't passed in, since the agent reads it with get_deck. Only slides still in status
 * outline are to be laid out, so a repeated run carries on where an earlier one ended. The phase
 * changes last, after the slides. Placeholder values in charts are acceptable here because
 * generation later refuses a slide whose unedited charts came back with nothing on the slide
 * changed.
 */
export function wireframePrompt(style: Style | undefined): string {
  return [
    `${STEP_OPENINGS.wireframe}: every slide in its final shape, made of real, editable elements, for the user to review before the content is finished.`,
    "1. Call get_deck; get_slide has a slide's points whole where get_deck cuts them short.",
    `2. For every slide that is still in status outline (the others are done) except the storyline slide, in the deck's order, call apply_archetype with wireframe:true, the slide's archetype (when it has none, the best fit from list_archetypes) and this content:`,
    "- the title, exactly as it is written;",
    `- the slide's bullets as real text: fragments${hasLearnedWriting(style) ? "" : " of at most 12 words"}, never a slot's own label;`,
    "- in chart slots, the real categories and series names with rough placeholder values. They are drawn greyed, as sample data, until the slide is generated. When the result lists sampleCharts, give each of them a table with update_chart;",
    "- in table slots, the real header row and row labels;",
    "- in kpis, their real labels, four of them where the slide has as many figures;",
    "- in steps, their real headings, each with one to three lines of detail below it.",
    "Elements marked edited:true keep the user's words.",
    '3. Call apply_ops with setDeck {phase:"wireframe"}.',
    "Do not call render_slide, and do not add, remove or reorder slides. Finish with one sentence.",
  ].join("\n");
}

/**
 * The variant for a style with its own slide templates. It sets no fixed lengths: titles follow
 * the budget of their template, and the rest follows what `stylePrompt` says for the deck template
 * that `deckTemplateOf` finds for this deck.
 */
function templateOutline(deck: Deck, style: Style): string[] {
  return [
    "1. Call get_deck, for the brief, the theme and the style's deck layout.",
    "2. Call list_slide_templates.",
    "3. Call set_outline once, with title (a short deck title, only where the deck is untitled), deckTemplateId and slides. Each slide has:",
    "- title: written the way the company writes titles;",
    "- bullets: fragments that name the figures to show; one that begins with a tab is a sub-point;",
    "- kind, templateId and section, as described below;",
    "- topic: one or two words for the layout's tracker.",
    stylePrompt(style, deckTemplateOf(style, deck)),
    `${STORY_RULES} The deck layout only adds what the brief leaves open: cover, dividers, closing pages. Keep each title within its template's title budget, the characters given under \`holds\`.`,
  ];
}

/**
 * The variant without slide templates. A style may still have learned writing, which is why it is
 * passed in.
 */
function archetypeOutline({ archetype }: Deck, style: Style | undefined): string[] {
  // Fixed lengths give way to a learned way of writing. Without one, the title line ends in "a
  // number, at most 95 characters;", with one just in "a number;". Each limit brings its own comma
  // or space, so that no gap is left when it is dropped.
  const limit = (text: string) => (hasLearnedWriting(style) ? "" : text);
  // Each archetype becomes its id with its sections in order, like "id (first > second)". The
  // section line of the prompt relies on this list for the names to choose from.
  const archetypes = DECK_ARCHETYPES.map(({ id, sections }) => `${id} (${sections.join(" > ")})`);
  // Without a choice by the user, "below" points to the "Deck archetypes:" line near the end of
  // the prompt, so that line has to stay after this one.
  const chosen = archetype ? `the user has chosen ${archetype}` : "the one below that suits the brief";
  return [
    "1. Call get_deck, for the brief and the theme.",
    "2. Call list_archetypes, for the slide archetypes.",
    `3. Call set_outline once, with title (a short deck title, only where the deck is untitled), archetype (the deck archetype's id: ${chosen}) and slides. Each slide has:`,
    `- title: an action title, that is the slide's takeaway as a full sentence with a verb and a number${limit(", at most 95 characters")};`,
    `- bullets: 2-4 supporting points, fragments${limit(" of at most 12 words")} that name the figures;`,
    "- archetype: a slide archetype that fits: chart-comments or two-charts for trends, bridge for a walk between two totals, options-table or harvey-matrix for choices, options-table for risks and what is done about each, timeline for a plan, icon-list for decisions to take and for steps that need only a line each, summary3 or kpis for the answer;",
    "- section: one of the deck archetype's sections, translated for a deck in another language.",
    "Unless the brief says otherwise, the first slide is the cover: archetype title, the deck's title, and its audience and date as the one bullet.",
    `Deck archetypes: ${archetypes.join("; ")}`,
    STORY_RULES,
  ];
}
