// The fixed phrases of the deck flow's and style learning's prompts. The prompts are built from
// them and the mock agent recognises each step by them, so neither side spells them out.

/** The first words of each step's prompt. A full stop or the rest of the sentence follows. */
export const STEP_OPENINGS = {
  outline: "Turn the brief into an outline",
  wireframe: "Turn the outline slides into a wireframe",
  iterate: "Iterate on the deck from the stickers",
} as const;

export function storylineOpening(slideId: string): string {
  return `Write the storyline for this deck from the brief. Storyline slide id: ${slideId}.`;
}
/** Group 1 is the slide's id. */
export const STORYLINE_OPENING =
  /Write the storyline for this deck from the brief\. Storyline slide id: (\S+?)\.(?!\S)/;

/** `position` counts from 1. */
export function buildSlideOpening(position: number, total: number, slideId: string): string {
  return `Build slide ${position} of ${total} for real. Slide id: ${slideId}.`;
}
/** Group 1 is the slide's id. */
export const BUILD_SLIDE_OPENING = /Build slide \d+ of \d+ for real\. Slide id: (\S+?)\.(?!\S)/;

/** Must stand on a line of its own. */
export function slidePlanLine(plan: object): string {
  return `Slide plan: ${JSON.stringify(plan)}`;
}
/** Group 1 is the plan's JSON. */
export const SLIDE_PLAN_LINE = /Slide plan: (\{[^\n]*\})/;

/** Says that a slide is to be filled in place. */
export const LAID_OUT_PHRASE = "laid out from the company's slide layout";
export const LAID_OUT = /laid out from the company.s slide layout/;

/** Follows "- text <id> (<role>)" and the box's budget in square brackets, if it has one. */
export const TEMPLATE_SAMPLE_MARK = " still template sample";
/** Groups: the element's id, its role. For `matchAll`. */
export const TEMPLATE_SAMPLE_LINES = /^- text (\S+) \(([^)]*)\)(?: \[[^\]]*\])? still template sample/gm;
/** Group 1: the component's parts, joined by "; ", each opening with its element's id. For `matchAll`. */
export const COMPONENT_LINES = /^- \S+ component, \d+ item\(s\): (.*)$/gm;

/** The first sentence of each question that style learning asks. */
export const LEARNING_OPENINGS = {
  writing: "You are reading a company's own slide text to write down how it writes.",
  deckTemplates: "You are reading a company's decks to learn its deck archetypes (storylines).",
  slideTemplates: "You are reading a company's PowerPoint slides to learn its slide templates.",
} as const;

/** A phrase that identifies each of these questions. */
export const LEARNING_PHRASES = {
  writing: "write down how it writes",
  deckTemplates: "learn its deck archetypes",
  slideTemplates: "learn its slide templates",
} as const;

/** Followed by an archetype's id, in the question about slide templates. */
export const CLOSEST_ARCHETYPE_LABEL = "Closest built-in archetype: ";

export function pipelineImageMention(imageId: string): string {
  return `image "${imageId}"`;
}
/** Group 1 is the picture's id. */
export const PIPELINE_IMAGE_MENTION = /image "(pi\d+)"/;

/** How `websiteProfilePrompt` begins. Group 1 is the address. */
export const WEBSITE_OPENING = /^Fetch (\S+) with WebFetch/;
