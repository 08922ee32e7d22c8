// A deck in a company's style follows one of its deck layouts (`deckLayouts`), and each slide one of its slide
// templates (this file). A judge chooses where there is one; plain rules do without it. Nothing here changes the deck.

import { maxBy } from "../../base/lists";
import { cutText } from "../../base/words";
import type { Deck, Slide } from "../../deck/model/schemas";
import { deckBrief, slideBullets, slideTitle, withoutStorylineSlides } from "../../deck/model/slideReads";
import {
  type DeckTemplate,
  isPatternTemplate,
  type SlideTemplate,
  type Style,
} from "../../deck/style/styleSchema";
import type { ChoiceAnswer, ChoiceQuestion, Judge } from "../judge/judgeTypes";
import { isFrameKind, slideKindName } from "../slideKinds";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import { deckSections, deckTemplateOf, drawnItemCount, sectionKey } from "../templates/outlineContent";
import { plainestTextTemplate } from "../templates/outlineFrames";
import { componentInstances, contentTexts, isFreeText } from "../templates/templateParts";
import { titleFitsTemplate } from "../templates/templateWireframe";
import { askChoices } from "./askChoices";
import {
  isUsableTemplate,
  kindTemplates,
  type LayoutStep,
  sourceDeckWeight,
  stepsOfKind,
  templateFitsSlide,
} from "./templateFit";
import { templateCapacity, templateLine } from "./templateLines";

/**
 * Links a slide to a template by their ids. The confidence is 1 for a certain match, the judge's
 * own figure where its answer led to a template, and 0 where no answer could be used.
 */
export interface TemplateMatch {
  slideId: string;
  templateId: string;
  /** From 0 to 1. */
  confidence: number;
  /** "named": the slide's own template fits. "sequence": a frame slide took the one that the layout or its kind gives. */
  how: "named" | "sequence" | "judge" | "archetype" | "words";
}

/**
 * What the helpers below need to know of the company. The layout is undefined if the deck has
 * none, and the choice then rests on the slide templates.
 */
interface Company {
  style: Style;
  layout: DeckTemplate | undefined;
}

/** If a judge's confidence is lower, the default is used. */
export const LEAST_CONFIDENCE = 0.5;
/** A template of the layout's own decks wins with this share of the probability of one from elsewhere. */
const OWN_DECKS_SHARE = 0.75;
/** A judge's answer when no template suits a slide. */
const NO_TEMPLATE = "none";
const BRIEF_LENGTH = 1500;
const TASK =
  "Which slide template of this company fits this slide of the deck? Match the shape of its content: a chart with comments, columns, a step sequence, a table, a statement.";

/** The matches that are certain come first, then those that were judged or guessed. */
export async function matchSlideTemplate(style: Style, deck: Deck, judge?: Judge): Promise<TemplateMatch[]> {
  const company = { style, layout: deckTemplateOf(style, deck) };
  // Storyline slides get no match, and the positions told to the judge don't count them.
  const { slides } = withoutStorylineSlides(deck);
  const certain = slides.flatMap((slide) => certainMatch(slide, company) ?? []);
  // What is already certain is left out of the questions, so the judge is asked only about the
  // remaining slides.
  const open = slides.filter(({ id }) => !certain.some(({ slideId }) => slideId === id));
  const offered = offeredTemplates(style);
  // The check for an empty offer also protects `templateByWords`, which needs at least one
  // template to return.
  if (open.length === 0 || offered.length === 0) return certain;

  // All questions share these criteria, keyed by template id, with the extra answer "none" at the
  // end. A judge can so choose a template that `bestMatch` has ruled out for one slide; that
  // choice is then not found in the slide's pool.
  const criteria = {
    ...Object.fromEntries(
      offered.map((template) => [
        template.id,
        `${templateLine(template)}; holds ${templateCapacity(template, style)}`,
      ]),
    ),
    [NO_TEMPLATE]:
      "None of these has a place for this content. The slide gets the plainest page and is composed anew.",
  };
  const questions = new Map(
    open.map((slide): [string, ChoiceQuestion] => [
      slide.id,
      {
        type: "choice",
        instructions: { task: TASK, slide: slideInQuestion(slide, slides, company) },
        criteria,
      },
    ]),
  );
  // Tells the judge about the deck as a whole, so that it can see a slide among its neighbours.
  // The slides are numbered from 1, as in each question's position.
  const state = {
    deck: deck.title,
    brief: cutText(deckBrief(deck), BRIEF_LENGTH),
    layout: company.layout?.name,
    sections: deckSections(deck, company.layout),
    slides: slides.map((slide, i) => ({ n: i + 1, title: slideTitle(slide), section: slide.section })),
  };
  // A slide without an answer is still matched: `bestMatch` takes undefined and goes by archetype
  // or words.
  const answers = await askChoices(judge, state, questions);
  return [...certain, ...open.map((slide) => bestMatch(slide, offered, answers.get(slide.id), company))];
}

function certainMatch(slide: Slide, company: Company): TemplateMatch | undefined {
  const { style, layout } = company;
  // The template that the slide already names comes first, if it still fits. This keeps an earlier
  // choice, so that matching again doesn't change the slide or ask the judge anew.
  const named = findSlideTemplate(style, slide.templateId);
  if (named && templateFitsSlide(style, slide, named, layout)) {
    return { slideId: slide.id, templateId: named.id, confidence: 1, how: "named" };
  }
  // Frame slides, such as covers and dividers, are settled by rule. If no template is found for
  // one, undefined leaves it open for the judge along with the content slides.
  const template = slide.kind && isFrameKind(slide.kind) && frameTemplate(slide, slide.kind, company);
  return template
    ? { slideId: slide.id, templateId: template.id, confidence: 1, how: "sequence" }
    : undefined;
}

/**
 * Looks for a frame template first in the layout's steps, then among the style's templates for the
 * kind. Each test after that is a preference which gives way if nothing passes it, apart from the
 * title test on templates of another kind.
 */
function frameTemplate(slide: Slide, kind: string, { style, layout }: Company): SlideTemplate | undefined {
  const { level = 1 } = slide;
  // Steps asked for with the slide's level come before those asked for without one, so a level 2
  // divider takes the template of a level 2 step if there is one. A slide without a level counts
  // as level 1.
  const ofSteps = [...stepsOfKind(layout, kind, level), ...stepsOfKind(layout, kind)].flatMap(
    ({ templateId }) => findSlideTemplate(style, templateId) ?? [],
  );
  // Only the first step's template is kept, at the head of the list, so it wins wherever the tests
  // below don't separate the candidates.
  const candidates = [...ofSteps.slice(0, 1), ...kindTemplates(style, kind, layout, level)];
  // The candidates may include templates of a related kind: an appendix divider can end up with
  // the plain divider. Those of the exact kind are preferred.
  const ofKind = candidates.filter((template) => template.kind === kind);
  const usable = narrowed(ofKind, (template) => isUsableTemplate(style, template));
  const pool = narrowed(usable, (template) => sourceDeckWeight(style, template, layout) > 0);
  const holdsTitle = (template: SlideTemplate) => titleFitsTemplate(template, style, slideTitle(slide));
  // With templates of the exact kind, one is returned even if the title fits none of them. With
  // only related ones the title has to fit, or the result is undefined and the slide stays open.
  return pool.length > 0 ? narrowed(pool, holdsTitle)[0] : candidates.find(holdsTitle);
}

function offeredTemplates({ slideTemplates }: Style): readonly SlideTemplate[] {
  const forContent = slideTemplates.filter(({ kind }) => !isFrameKind(kind));
  // Frame templates aren't offered for content, and pattern templates are preferred among the
  // rest. A style that has nothing but frame templates offers them all, as some template is better
  // than none.
  return forContent.length > 0 ? narrowed(forContent, isPatternTemplate) : slideTemplates;
}

function slideInQuestion(slide: Slide, slides: readonly Slide[], { layout }: Company) {
  const index = slides.indexOf(slide);
  const steps = layout?.sequence ?? [];
  // Both sections must be filled in, otherwise a step and a slide that both lack one would count
  // as the same section.
  const isInSection = ({ section }: LayoutStep) =>
    Boolean(section && slide.section) && sectionKey(section ?? "") === sectionKey(slide.section ?? "");
  // The step at the slide's own position is trusted only if its kind or section agrees, because a
  // deck may have more or fewer slides than the layout has steps. Otherwise the first content step
  // of the same section gives the purpose, and without one the purpose is undefined.
  const inPlace = steps.at(index);
  const step =
    inPlace && (inPlace.kind === slide.kind || isInSection(inPlace))
      ? inPlace
      : steps.find((other) => !isFrameKind(other.kind) && isInSection(other));
  return {
    title: slideTitle(slide),
    bullets: slideBullets(slide),
    section: slide.section,
    kind: slide.kind && slideKindName(slide.kind),
    purpose: step?.purpose,
    position: `${index + 1} of ${slides.length}`,
  };
}

function bestMatch(
  slide: Slide,
  offered: readonly SlideTemplate[],
  answer: ChoiceAnswer | undefined,
  company: Company,
): TemplateMatch {
  const hasContentKind = Boolean(slide.kind) && !isFrameKind(slide.kind);
  // For a slide without a content kind the test fails for every template, so `narrowed` hands back
  // the whole offer.
  const ofKind = narrowed(offered, ({ kind }) => hasContentKind && kind === slide.kind);
  const hasPoints = slideBullets(slide).length > 0;
  // Kind, room for points and title are tried in this order, each on what the last one left. An
  // earlier test therefore outweighs a later one: a template of the right kind stays even if the
  // title is too long for it.
  const withRoom = narrowed(ofKind, (template) => !hasPoints || holdsPoints(template));
  const pool = narrowed(withRoom, (template) =>
    titleFitsTemplate(template, company.style, slideTitle(slide)),
  );
  // The answer is looked up in the narrowed pool. If a judge picks "chart" for a process slide and
  // the style has a process template, the choice isn't found and the plain rules decide.
  const judged = answer && judgedTemplate(answer, pool, company);
  // This stays the judge's confidence in its own answer, even if the match then goes to a rival
  // template or to one of the same archetype.
  const confidence = judged ? answer.confidence : 0;
  const alike = pool.find(({ archetype }) => archetype === slide.archetype && archetype !== "custom");
  const match = ({ id }: SlideTemplate, how: TemplateMatch["how"]) => ({
    slideId: slide.id,
    templateId: id,
    confidence,
    how,
  });
  // An unsure judge gives way to a template of the same archetype, but still beats counting words.
  // At 0.4 its choice is taken only if no archetype agrees.
  if (judged && (confidence >= LEAST_CONFIDENCE || !alike)) return match(judged, "judge");
  return alike ? match(alike, "archetype") : match(templateByWords(slide, pool), "words");
}

/** Whether a template has a box or a repeating component for an outline's points. */
function holdsPoints(template: SlideTemplate): boolean {
  const hasBox = contentTexts(template).some((text) => text.role === "bullets" || isFreeText(text));
  return (
    hasBox || componentInstances(template.slide.elements).some((instance) => drawnItemCount(instance) > 0)
  );
}

function judgedTemplate(
  { choice, probabilities }: ChoiceAnswer,
  pool: readonly SlideTemplate[],
  { style, layout }: Company,
): SlideTemplate | undefined {
  // This page is taken from the whole style, not from the pool, so it may be of another kind than
  // the slide.
  if (choice === NO_TEMPLATE) return plainestTextTemplate(style);
  const chosen = pool.find(({ id }) => id === choice);
  const fromOwnDecks = pool.filter((template) => sourceDeckWeight(style, template, layout) > 0);
  if (!chosen || fromOwnDecks.includes(chosen)) return chosen;
  // A template that the judge gave no probability counts as 0.
  const probability = ({ id }: SlideTemplate) => probabilities[id] ?? 0;
  const rival = maxBy(fromOwnDecks, probability);
  // At a probability of 0.4 for the chosen template a rival needs 0.4 * 0.75 = 0.3: one with 0.32
  // takes its place, one with 0.29 doesn't. The test above 0 keeps out rivals that the judge never
  // rated, which would otherwise pass if the chosen one had no probability either.
  const isClose =
    rival && probability(rival) > 0 && probability(rival) >= OWN_DECKS_SHARE * probability(chosen);
  return isClose ? rival : chosen;
}

function templateByWords(slide: Slide, pool: readonly SlideTemplate[]): SlideTemplate {
  // A set, so a word that the slide repeats doesn't weigh more. Repeats on the template's side do
  // count, each time they occur.
  const slideWords = new Set(wordsOf([slideTitle(slide), ...slideBullets(slide), slide.section]));
  // The titles seen in use stand for the template; its example title steps in only if there are
  // none.
  const score = ({ name, usage, titles, titleExample }: SlideTemplate) =>
    wordsOf([name, usage, ...(titles?.length ? titles : [titleExample])]).filter((word) =>
      slideWords.has(word),
    ).length;
  return maxBy(pool, score) ?? pool[0];
}

function wordsOf(texts: readonly (string | undefined)[]): string[] {
  // Takes runs of three or more letters or digits in any script, so "of" and "Q3" are passed over.
  // A missing text, or one without such a run, adds nothing.
  return texts.flatMap((text) => text?.toLowerCase().match(/[\p{L}\p{N}]{3,}/gu) ?? []);
}

/** The items that pass the test; if none does, all of them. */
function narrowed<T>(items: readonly T[], test: (item: T) => boolean): readonly T[] {
  // An empty list stays empty, so a caller that takes the first item has to know beforehand that
  // there is one.
  const passed = items.filter(test);
  return passed.length > 0 ? passed : items;
}
