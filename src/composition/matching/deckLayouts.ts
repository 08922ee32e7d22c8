// A deck layout is a company's usual order of slides for one type of deck.

import { cutText } from "../../base/words";
import type { DeckOp } from "../../deck/deckOps";
import { newOutlineSlide } from "../../deck/model/planningSlides";
import type { Deck, Theme } from "../../deck/model/schemas";
import { deckBrief, isStorylineSlide, slideTitle } from "../../deck/model/slideReads";
import { escapeRichText } from "../../deck/richText";
import type { DeckTemplate, Style } from "../../deck/style/styleSchema";
import type { ChoiceQuestion, Judge } from "../judge/judgeTypes";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import { deckTemplateOf } from "../templates/outlineContent";
import { outlineFramesOf } from "../templates/outlineFrames";
import { preparedTemplate, runningLabelOf } from "../templates/preparedTemplate";
import { askChoices } from "./askChoices";
import { LEAST_CONFIDENCE } from "./matchTemplates";
import { withoutFullStop } from "./templateLines";

const QUESTION_ID = "deckTemplate";
/**
 * Cuts the brief before it goes to the judge, so that a long brief can't swell the question.
 */
const BRIEF_LENGTH = 3000;

/** The style's first layout, unless a judge is sure of another. */
export async function chooseDeckTemplate(
  { deckTemplates }: Style,
  deck: Deck,
  judge?: Judge,
): Promise<{ id: string; confidence?: number } | undefined> {
  // With no layout or just one there is nothing to choose between, so the judge isn't asked. A
  // style with none gives undefined.
  if (deckTemplates.length === 0) return undefined;
  const first = { id: deckTemplates[0].id };
  if (deckTemplates.length === 1) return first;
  const question: ChoiceQuestion = {
    type: "choice",
    instructions:
      "Which of this company's deck layouts fits the brief best: the type of deck, its audience and its decision?",
    criteria: Object.fromEntries(deckTemplates.map((layout) => [layout.id, layoutCriterion(layout)])),
  };
  const state = { title: deck.title, brief: cutText(deckBrief(deck), BRIEF_LENGTH) };
  const answer = (await askChoices(judge, state, new Map([[QUESTION_ID, question]]))).get(QUESTION_ID);
  // The judge's choice counts only if it is sure enough and names a layout of this style, because
  // an answer may hold an id that doesn't exist. A confidence of 0.5 is taken and 0.49 isn't; an
  // unknown id falls back to the first layout even at confidence 1.
  const isTaken =
    answer && answer.confidence >= LEAST_CONFIDENCE && deckTemplates.some(({ id }) => id === answer.choice);
  // A confidence is returned just for a judged choice. The default has none, which lets a caller
  // tell the two apart.
  return isTaken ? { id: answer.choice, confidence: answer.confidence } : first;
}

/** Where the deck's layout opens with a cover, the deck does too. */
export function placeCoverSlide(style: Style, deck: Deck, theme: Theme): DeckOp[] {
  // A deck without a layout, or a layout without steps, gives undefined here and ends in an empty
  // list of ops.
  const step = deckTemplateOf(style, deck)?.sequence.at(0);
  const template = step?.kind === "cover" && findSlideTemplate(style, step.templateId);
  // Storyline slides stay in front, so the cover's place is the index of the first other slide in
  // the whole deck. A deck that holds nothing else gives -1 and gets no cover.
  const index = deck.slides.findIndex((slide) => !isStorylineSlide(slide));
  if (!template || index < 0 || deck.slides[index].kind === "cover") return [];
  const cover = deck.slides.find(({ kind }) => kind === "cover");
  // A cover further back is moved instead of a second one being added.
  if (cover) return [{ op: "moveSlide", slideId: cover.id, index }];
  // The title is escaped because it is plain text going into a rich text field. A blank deck title
  // is replaced by that of the slide which the cover will precede.
  const title = escapeRichText(deck.title.trim() || slideTitle(deck.slides[index]));
  const item = { title, bullets: [], kind: "cover", templateId: template.id };
  const frames = outlineFramesOf(preparedTemplate(template, style, runningLabelOf(deck)));
  return [{ op: "addSlide", slide: newOutlineSlide(item, theme, frames), index }];
}

function layoutCriterion({ name, usage, sections, sequence }: DeckTemplate): string {
  // A step without a kind is shown by its purpose, for example "cover > Show the trend > end".
  const steps = sequence.map(({ kind, purpose }) => kind ?? purpose).join(" > ");
  return `${name}: ${withoutFullStop(usage)}. Sections: ${sections.join(", ") || "none"}. Steps: ${steps}`;
}
