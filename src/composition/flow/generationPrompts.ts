// The prompts about one slide: to build it, and to review it.

import { buildSlideOpening, slidePlanLine } from "../../agent/prompts/stepOpenings";
import type { Deck, Slide } from "../../deck/model/schemas";
import {
  elementPlainText,
  slideBullets,
  slideTitle,
  withoutStorylineSlides,
} from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { getArchetype } from "../archetypes/slideArchetypes";
import type { LayoutFinding } from "../checks/layoutFindings";
import type { StyleFinding } from "../checks/styleFindings";
import { slidePrompt } from "../matching/slidePrompt";
import { hasLearnedWriting } from "../matching/stylePrompts";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import { deckTemplateOf } from "../templates/outlineContent";
import { preparedTemplate } from "../templates/preparedTemplate";
import type { ShrunkText } from "../templates/textBudgets";

/**
 * What the checks in reviewSlide could not settle themselves. The three lists become separate
 * sections of the prompt, and an empty one adds no text.
 */
export interface ReviewRequest {
  slideId: string;
  /**
   * askAgent puts the texts that shrank to fit here, without those the user edited, and adds
   * overflow findings for boxes not yet listed, so that the two sources don't ask for the same box
   * twice.
   */
  tooLong: readonly ShrunkText[];
  /** Text boxes for which the layout has no place. */
  placeless: readonly StyleFinding[];
  /**
   * Holds the layout findings that carry no fix; those with one have already been applied to the
   * slide.
   */
  collisions: readonly LayoutFinding[];
  /** The agent also looks at the slide's picture and judges it as a whole. */
  isFullReview: boolean;
}

/**
 * The fallback for a wireframe whose slide has no template in the style. It replaces the archetype
 * steps, which would lay the slide out anew and lose the frames the user has reviewed.
 */
const FILL_WIREFRAME = [
  "The user has reviewed this slide's wireframe, and its elements sit where they belong: fill them in place. Do not call apply_archetype, and move no frames.",
  "1. Call get_deck, for the brief and the theme, and get_slide.",
  "2. Call update_chart for each chart, with its real data: table, unit, and a highlight or an annotation such as delta or cagr that shows the title's point. Keep its chart_type unless the data needs another. Where the slide has two charts, or its title does not name what a chart measures (EBITDA, cost per kg), give each a short title that says it.",
  '3. With apply_ops updateElement, replace all placeholder wording and sample content (bullets, text blocks, table rows, KPI values, and stock headings such as "Top left" or, in a deck of another language, "Comments") and set the source line.',
];

// The mock agent doesn't recognise the review prompt, and adds a chart if an unknown prompt mentions one: these lines
// don't.
const FULL_REVIEW = [
  "Check the picture and the frames on five points:",
  "1. Parallel parts (columns, cards, steps) agree in their number of items, their size, their top edge and the look of their text.",
  "2. Headings share the layout's alignment.",
  "3. Nothing is orphaned, no empty stretch is larger than a quarter of the content area, and the rows of a list keep the layout's spacing.",
  "4. Boxes stand on a few shared vertical lines, and nothing crosses words.",
  "5. Every word fits its box.",
  "Fix each finding with apply_ops. Keep the words, except to shorten a box that overflows, and leave the master layer and elements marked edited:true alone. Where all is right, change nothing. After a fix, call render_slide once more, then stop. Touch only this slide, and finish with one sentence.",
];

/** `isWireframe`: the slide's elements stand in their final places. */
export function generationPrompt(
  deck: Deck,
  slide: Slide,
  isWireframe: boolean,
  style: Style | undefined,
): string {
  // A style with learned writing sets its own lengths, so both general limits give way to it: the
  // 12 words of a bullet here and the 95 characters of a title in buildFromArchetype.
  const hasOwnWriting = hasLearnedWriting(style);
  // The middle entry is false for a style with its own writing. The filter below must drop it
  // before the join, or the word "false" would land in the prompt.
  const rules = [
    "Use only figures from the brief or derived from them; where a figure is illustrative, the source line says so.",
    !hasOwnWriting && "A text block is one to three short sentences, a bullet at most 12 words.",
    "Elements marked edited:true are the user's: keep their words and their frames.",
  ];
  // Three outcomes: false for a slide that is no wireframe, the template's instructions if the
  // style has that template, else FILL_WIREFRAME. Only false makes the spread below fall through
  // to the archetype steps, since an array is truthy.
  const inPlace = isWireframe && (fillTemplate(deck, slide, style) ?? FILL_WIREFRAME);
  // The order matters to the reader of the prompt: context first, then the steps, the rules that
  // bind them, and the final look at the picture last.
  return [
    ...slideIntroduction(deck, slide, style),
    ...(inPlace || buildFromArchetype(hasOwnWriting)),
    rules.filter(Boolean).join(" "),
    "Last, call render_slide, fix what is plainly wrong in the picture (clipped or overlapping words) and stop. Other slides are being built at the same time: touch only this one.",
    "The user doesn't see your reply. What they must act on, such as a missing figure or an assumption of yours, goes onto the slide as a note: apply_ops addSticker. Finish with one sentence.",
  ].join("\n");
}

/**
 * A full review always has something to ask. A short one with three empty lists would hold no task
 * at all, so askAgent doesn't send it: busyLabel returns undefined for that case.
 */
export function reviewPrompt({
  slideId,
  tooLong,
  placeless,
  collisions,
  isFullReview,
}: ReviewRequest): string {
  // Drops the request along with its empty list, so that the agent never reads an instruction
  // without boxes. Two collisions give three lines: the request and two items.
  const task = (request: string, items: readonly string[]) =>
    items.length > 0 ? [request, ...items.map((item) => `- ${item}`)] : [];
  // JSON.stringify quotes the slide's words and writes a line break as \n. A text of two lines
  // thus stays within its one list item and can't be taken for a new instruction line.
  return [
    isFullReview
      ? `Review slide ${slideId} before it goes out, the way the company's design lead would. Read it with get_slide (frames are [x,y,w,h] on the 960x540 slide) and look at it with render_slide.`
      : `Slide ${slideId}:`,
    ...task(
      "These boxes hold fewer characters than are written in them at the template's type size, and would be set smaller. Rewrite each shorter with apply_ops updateElement {text}: the same message and figures, within its budget (get_slide has the whole of a text that is cut here).",
      tooLong.map(
        ({ id, role, chars, lines, text }) =>
          `${id} (${role}) holds ~${chars} chars in ${lines} line(s): ${JSON.stringify(text)}`,
      ),
    ),
    ...task(
      "These text boxes have no place in the layout. Remove each with apply_ops removeElement; where its words matter, move them into one of the layout's boxes first.",
      placeless.map(({ elementId, property, text }) => `${elementId} (${property}): ${JSON.stringify(text)}`),
    ),
    ...task(
      "These boxes collide or are out of place. Fix each with apply_ops: move or resize it so that it clears the other and lines up with the layout's edges, or remove it if it is a decoration with no job.",
      collisions.map(({ detail }) => detail),
    ),
    ...(isFullReview
      ? FULL_REVIEW
      : ["Touch nothing else and do not call render_slide. Finish with one sentence."]),
  ].join("\n");
}

/**
 * Gives the agent its place in the deck and the plan. Position and neighbours are counted without
 * the storyline slides: in a deck of one storyline slide and three others, the second of those is
 * number 2 of 3.
 */
function slideIntroduction(deck: Deck, slide: Slide, style: Style | undefined): string[] {
  const { slides } = withoutStorylineSlides(deck);
  // The slide must be in this list. For one that isn't, findIndex gives -1, the position would be
  // 0 and the deck's first slide would be named as the next.
  const index = slides.findIndex(({ id }) => id === slide.id);
  // Keeps two cases apart: "none" where the deck begins or ends, "untitled" for a neighbour whose
  // title is blank.
  const named = (other: Slide | undefined) => (other ? slideTitle(other).trim() || "untitled" : "none");
  const { archetype, section, templateId, kind } = slide;
  // The title is the slide's current one, while the bullets are first cleared of sample wording.
  const plan = {
    title: slideTitle(slide),
    bullets: plannedBullets(slide, style),
    archetype,
    section,
  };
  // Template and kind enter the plan line only for a slide that has a template id; spreading an
  // undefined value adds no keys. For the first slide, index - 1 is -1, which reads as undefined
  // and gives "none".
  return [
    `${buildSlideOpening(index + 1, slides.length, slide.id)} Deck: "${deck.title}".`,
    slidePlanLine({ ...plan, ...(templateId && { templateId, kind }) }),
    `Previous slide: ${named(slides[index - 1])}`,
    `Next slide: ${named(slides[index + 1])}`,
  ];
}

/** The slide's own bullets, if they aren't samples; else those of the outline. */
function plannedBullets(slide: Slide, style: Style | undefined): readonly string[] {
  const template = style && findSlideTemplate(style, slide.templateId);
  // Sample wording comes from two places: the slot labels of the archetype and the lines of the
  // template's own elements. Texts are split at line breaks because bullets are compared line by
  // line.
  const samples = new Set([
    ...(getArchetype(slide.archetype ?? "")?.slots.map(({ label }) => label) ?? []),
    ...(template?.slide.elements.flatMap((element) => elementPlainText(element).split("\n")) ?? []),
  ]);
  // The match is exact, so a sample line in which one word was changed counts as written. Of the
  // bullets "Text" and "Costs fell", with "Text" a sample, the second remains.
  const written = slideBullets(slide).filter((line) => !samples.has(line));
  // layOutFromTemplate saves the outline's bullets in points before the wireframe replaces the
  // elements, so the plan survives a slide full of samples.
  return written.length > 0 ? written : (slide.points ?? []);
}

/** Undefined for a slide without a template of the style. */
function fillTemplate(deck: Deck, slide: Slide, style: Style | undefined): string[] | undefined {
  // Needs both a style and a template found in it. Undefined is the signal for generationPrompt to
  // use FILL_WIREFRAME instead.
  const template = style && findSlideTemplate(style, slide.templateId);
  if (!template) return undefined;
  return [
    "First call get_deck, for the brief and the theme, and get_slide. Fill the slide as it stands: do not call apply_slide_template or apply_archetype.",
    slidePrompt(slide, preparedTemplate(template, style), style, deckTemplateOf(style, deck)),
    "Where the slide has charts, give each its real data with update_chart (add_chart for a placeholder): table, unit, and a highlight or an annotation such as delta or cagr that states the point. Where it has a source line (role source), replace its words with this slide's source.",
  ];
}

/**
 * For a slide whose elements don't yet stand in their final places, so the agent lays it out
 * itself.
 */
function buildFromArchetype(hasOwnWriting: boolean): string[] {
  return [
    "1. Call get_deck, for the brief and the theme.",
    `2. Call apply_archetype, without wireframe, with the plan's archetype (when it has none, the best fit from list_archetypes) and real content: the plan's title as the action title${hasOwnWriting ? "" : " (at most 95 characters)"}, a source line, and every slot filled. A chart slot takes the input of add_chart.`,
  ];
}
