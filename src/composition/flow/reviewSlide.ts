// Reviews a slide that was built from a company template: the checks correct what they can, the agent gets one run for
// the rest, and the checks examine its work again.

import { isFixable } from "../../deck/components/elementWords";
import { frameOverlap } from "../../deck/components/geometry";
import type { DeckOp } from "../../deck/deckOps";
import type { PlaceholderElement, Slide } from "../../deck/model/schemas";
import { elementsOfKind, findElement } from "../../deck/model/slideReads";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { checkSlideLayout } from "../checks/layoutCheck";
import { type LayoutFinding, mergeFixOps } from "../checks/layoutFindings";
import { checkSlideStyle } from "../checks/styleCheck";
import { openStyleFindings, type StyleFinding, styleFindingsToOps } from "../checks/styleFindings";
import { isFrameKind } from "../slideKinds";
import { preparedTemplate, runningLabelOf } from "../templates/preparedTemplate";
import { dataSlotOf } from "../templates/templateParts";
import { type ShrunkText, shrunkTexts, templateFontSizeOps } from "../templates/textBudgets";
import { joinedPercentOps, sampleTextRemovals } from "./finishTexts";
import type { FlowJob } from "./flowJob";
import { type ReviewRequest, reviewPrompt } from "./generationPrompts";

interface Review {
  job: FlowJob;
  /** The slide as it stood before the agent built it. */
  planned: Slide;
  template: SlideTemplate;
  style: Style;
}

/** What one pass of both checks has corrected and what is left. */
interface Pass {
  fixes: number;
  openStyle: StyleFinding[];
  openLayout: LayoutFinding[];
}

/** Resolves with the number of fixes that the checks made. */
export async function reviewSlide(
  job: FlowJob,
  planned: Slide,
  companyTemplate: SlideTemplate,
  style: Style,
): Promise<number> {
  const slideId = planned.id;
  // Chrome that is put back must show this deck's label and page number, not those of the deck it was learned from.
  const template = preparedTemplate(companyTemplate, style, runningLabelOf(job.deck));
  const review = { job, planned, template, style };
  job.setBusy(slideId, "Checking style");
  const first = applyFixes(review);
  await askAgent(review, first);

  const slide = job.slide(slideId);
  if (!slide) return first.fixes;
  job.tryApply(templateFontSizeOps(slide, template));
  const second = applyFixes(review);
  job.tryApply(sampleTextRemovals(job.slide(slideId) ?? slide, planned));
  job.tryApply(joinedPercentOps(job.slide(slideId) ?? slide));
  const fixes = first.fixes + second.fixes;
  const open = second.openStyle.length + second.openLayout.length;
  job.apply([{ op: "updateSlide", slideId, patch: { styleChecked: { fixes, open } } }]);
  return fixes;
}

function applyFixes({ job, planned, template, style }: Review): Pass {
  const current = () => job.slide(planned.id) ?? planned;
  const { theme } = job.deck;
  job.tryApply(filledPlaceholderRemovals(current()));
  const styleFindings = checkSlideStyle(current(), template, style, { theme });
  job.tryApply(styleFindingsToOps(current(), styleFindings));
  const options = { reference: template.slide, before: planned, textColor: theme.colors.text };
  const layoutFindings = checkSlideLayout(current(), options);
  const layoutOps = mergeFixOps(layoutFindings);
  job.tryApply(layoutOps);
  const openStyle = openStyleFindings(styleFindings);
  return {
    fixes: styleFindings.length - openStyle.length + layoutOps.length,
    openStyle,
    openLayout: layoutFindings.filter(({ fix }) => !fix),
  };
}

/** Adding a chart or a table leaves its placeholder, which would show through it. */
function filledPlaceholderRemovals({ id: slideId, elements }: Slide): DeckOp[] {
  const isFilled = (placeholder: PlaceholderElement) =>
    elements.some(
      (other) => other.kind === dataSlotOf(placeholder) && frameOverlap(other, placeholder) >= 0.5,
    );
  return elementsOfKind(elements, "placeholder")
    .filter((placeholder) => isFixable(placeholder) && isFilled(placeholder))
    .map(({ id: elementId }) => ({ op: "removeElement", slideId, elementId }));
}

async function askAgent({ job, planned, template }: Review, { openStyle, openLayout }: Pass): Promise<void> {
  const slide = job.slide(planned.id);
  if (!slide || job.isStopped) return;
  const request: ReviewRequest = {
    slideId: slide.id,
    tooLong: textsToShorten(slide, template, openStyle),
    placeless: openStyle.filter(({ area }) => area === "extra"),
    collisions: openLayout,
    isFullReview: !isFrameKind(slide.kind ?? template.kind),
  };
  const label = busyLabel(request);
  if (!label) return;
  job.setBusy(slide.id, label);
  const { ok, error } = await job.runAgent(reviewPrompt(request), slide.id);
  if (!ok && !job.isStopped) console.warn(`[deck flow] slide ${slide.id} stays unreviewed:`, error);
}

function textsToShorten(
  slide: Slide,
  template: SlideTemplate,
  findings: readonly StyleFinding[],
): ShrunkText[] {
  const shrunk = shrunkTexts(slide, template).filter(({ id }) => !findElement(slide, id)?.edited);
  const overflowing = findings.flatMap(({ elementId: id, area, budget, text = "" }): ShrunkText[] => {
    const element = findElement(slide, id);
    if (area !== "overflow" || !budget || element?.kind !== "text") return [];
    return shrunk.some((listed) => listed.id === id) ? [] : [{ id, role: element.role, text, ...budget }];
  });
  return [...shrunk, ...overflowing];
}

/** Undefined when there is nothing to ask. */
function busyLabel({ isFullReview, collisions, tooLong, placeless }: ReviewRequest): string | undefined {
  if (isFullReview) return "Reviewing";
  if (collisions.length > 0) return "Fixing layout";
  return tooLong.length + placeless.length > 0 ? "Shortening text" : undefined;
}
