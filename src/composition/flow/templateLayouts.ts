// The steps that the flow performs without an agent if the style has slide templates.

import type { DeckOp } from "../../deck/deckOps";
import type { Deck, Slide, SlideStatus } from "../../deck/model/schemas";
import { findSlide, slideBullets } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { chooseDeckTemplate } from "../matching/deckLayouts";
import { matchSlideTemplate, type TemplateMatch } from "../matching/matchTemplates";
import { needsTemplateMatch } from "../matching/templateFit";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import { deckSections, deckTemplateOf } from "../templates/outlineContent";
import { applyOutlineFrames, outlineFramesOf } from "../templates/outlineFrames";
import { preparedTemplate, runningLabelOf } from "../templates/preparedTemplate";
import { templateWireframe } from "../templates/templateWireframe";
import type { FlowJob } from "./flowJob";

export function isOutlineSlide({ status }: Slide): boolean {
  return status === "outline";
}

/** Leaves a deck alone whose type the user has chosen. */
export async function chooseDeckLayout(job: FlowJob, style: Style): Promise<void> {
  // Also stops for a style without deck templates, and for a deck that already has one of them, so
  // a repeated outline run keeps the earlier choice.
  if (style.deckTemplates.length === 0 || job.deck.archetype || deckTemplateOf(style, job.deck)) return;
  job.showProgress("Choosing a deck layout");
  // The judge is optional; without one the matcher receives undefined. No result, as after a stop,
  // leaves the deck unchanged.
  const chosen = await job.unlessStopped(chooseDeckTemplate(style, job.deck, job.options.judge?.()));
  if (chosen) job.apply([{ op: "setDeck", patch: { deckTemplateId: chosen.id } }]);
}

/**
 * The deck's template is passed along because the answer can depend on it as well as on the slide.
 */
export function lacksTemplate(deck: Deck, slide: Slide, style: Style): boolean {
  return needsTemplateMatch(style, slide, deckTemplateOf(style, deck));
}

/** Gives each slide its template. Outline slides take on its chrome. */
export async function matchLayouts(job: FlowJob, style: Style): Promise<void> {
  job.showProgress("Matching layouts");
  const matches = await job.unlessStopped(matchSlideTemplate(style, job.deck, job.options.judge?.()));
  // The operations of all matches are worked out first and go in as one change. Without matches
  // the list is empty.
  job.apply((matches ?? []).flatMap((match) => matchOps(job.deck, match, style)));
}

/** Turns an outline slide into its template's wireframe. False when it has no template; throws when the layout fails. */
export function layOutFromTemplate(job: FlowJob, slide: Slide, style: Style, status: SlideStatus): boolean {
  const template = findSlideTemplate(style, slide.templateId);
  if (!template) return false;
  const { deck } = job;
  // The slide must be the very object held in deck.slides, because indexOf compares identity. A
  // copy would give -1, and the first slide would pass for the following one. After the last slide
  // there is none.
  const following = deck.slides.at(deck.slides.indexOf(slide) + 1);
  const { elements, patch } = templateWireframe(template, style, slide, {
    sections: deckSections(deck, deckTemplateOf(style, deck)),
    next: following?.kind === "agenda" ? undefined : following?.section,
    label: runningLabelOf(deck),
  });
  const slideId = slide.id;
  // The bullets are read from the slide as passed in, before its elements are replaced, and kept
  // as points. plannedBullets falls back on them once the slide shows sample wording.
  job.apply(
    [
      { op: "setElements", slideId, elements },
      { op: "updateSlide", slideId, patch: { ...patch, status, points: slideBullets(slide) } },
    ],
    "agent",
  );
  return true;
}

/**
 * Turns one match into changes. An outline slide takes on frames as well; for others the template
 * is just recorded.
 */
function matchOps(
  deck: Deck,
  { slideId, templateId, how, confidence }: TemplateMatch,
  style: Style,
): DeckOp[] {
  // Matching takes time, so the slide may be gone by now; a missing slide or template yields no
  // change.
  const template = findSlideTemplate(style, templateId);
  const slide = findSlide(deck, slideId);
  if (!slide || !template) return [];
  // A kind the slide already has wins over the template's. For "named" the confidence key is left
  // out; for "sequence" it is present but undefined; otherwise it carries the match's value.
  const patch = {
    templateId,
    kind: slide.kind ?? template.kind,
    ...(how !== "named" && { templateConfidence: how === "sequence" ? undefined : confidence }),
  };
  // Elements stay untouched here, so a slide that is past the outline keeps its content.
  if (!isOutlineSlide(slide) || how === "named") return [{ op: "updateSlide", slideId, patch }];
  const frames = outlineFramesOf(preparedTemplate(template, style, runningLabelOf(deck)));
  const { elements, ...background } = applyOutlineFrames(slide, frames);
  return [
    { op: "updateSlide", slideId, patch: { ...patch, ...background } },
    { op: "setElements", slideId, elements },
  ];
}
