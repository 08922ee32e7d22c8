// Lays out slides from the company's templates if possible. The agent lays out the others from built-in archetypes.

import { errorMessage } from "../../base/errorMessage";
import { countNoun } from "../../base/words";
import type { Slide } from "../../deck/model/schemas";
import { slideTitle } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { hasSlideTemplates } from "../matching/templateFit";
import type { FlowJob } from "./flowJob";
import { wireframePrompt } from "./flowPrompts";
import { isOutlineSlide, lacksTemplate, layOutFromTemplate, matchLayouts } from "./templateLayouts";

const LABEL = "Building wireframe";

/**
 * Templates come first because they need no agent. Whatever is still in outline afterwards goes to
 * one agent run, and the phase and the version follow only if the step was completed.
 */
export async function buildWireframe(job: FlowJob): Promise<void> {
  if (!job.contentSlides.some((slide) => slideTitle(slide).trim()))
    return job.toast("Build the outline first");
  const style = await job.style();
  const failedIds = new Set<string>();
  const isDone = await job.step(
    LABEL,
    async () => {
      if (hasSlideTemplates(style)) await layOutAll(job, style, failedIds);
      // A slide whose template failed doesn't start an agent run by itself. With two slides, one
      // laid out and one failed, the step ends here.
      if (!job.contentSlides.some((slide) => isOutlineSlide(slide) && !failedIds.has(slide.id))) return;
      await job.runPrompt(wireframePrompt(style), "Build the wireframe");
    },
    () => markWaitingSlides(job),
  );
  if (!isDone) return;
  const failed = failedIds.size;
  const slides = job.contentSlides;
  // Where all slides are finished, the step has nothing to do.
  if (slides.some(isOutlineSlide) && !slides.some(({ status }) => status === "wireframe")) {
    // One slide in wireframe status is enough to avoid this failure; the slides that failed are
    // then named in the toast below.
    return job.reportFailure(
      failed > 0 ? `No slide could be laid out (${failed} unplaced)` : "No wireframe was produced",
    );
  }
  if (job.deck.phase !== "wireframe") job.apply([{ op: "setDeck", patch: { phase: "wireframe" } }]);
  job.snapshot("Wireframe");
  if (failed > 0) job.toast(`${countNoun(failed, "slide")} could not be laid out and stay in the outline`);
}

async function layOutAll(job: FlowJob, style: Style, failedIds: Set<string>): Promise<void> {
  const isUnmatched = (slide: Slide) => isOutlineSlide(slide) && lacksTemplate(job.deck, slide, style);
  // Matching covers the whole deck at once, so it has to come before the loop that lays out slide
  // by slide.
  if (job.contentSlides.some(isUnmatched)) await matchLayouts(job, style);
  for (const { id } of job.contentSlides) {
    if (job.isStopped) return;
    if (!tryLayout(job, id, style)) failedIds.add(id);
    // The board shows each slide as it is laid out.
    await new Promise((resume) => setTimeout(resume));
  }
}

/** Returns false if the template doesn't fit the slide; its card then shows the reason. */
function tryLayout(job: FlowJob, slideId: string, style: Style): boolean {
  const slide = job.slide(slideId);
  try {
    // A slide that was deleted or has already left the outline is passed over and counts as a
    // success, which also clears an old issue.
    if (slide && isOutlineSlide(slide)) layOutFromTemplate(job, slide, style, "wireframe");
    job.setIssue(slideId, null);
    return true;
  } catch (error) {
    const retry = () =>
      job.control.start("wireframe", async (next) => {
        // The style is read again, as it may have changed since the failure. Going through the
        // control keeps to one step at a time, and another failure puts a new retry on the card.
        tryLayout(next, slideId, (await next.style()) ?? style);
      });
    job.setIssue(slideId, { label: "Layout failed", detail: errorMessage(error), retry });
    return false;
  }
}

function markWaitingSlides(job: FlowJob): () => void {
  const show = () => {
    const slides = job.contentSlides;
    const done = slides.filter((slide) => !isOutlineSlide(slide)).length;
    job.showProgress(LABEL, { done, total: slides.length });
    for (const slide of slides) job.setBusy(slide.id, isOutlineSlide(slide) ? "Laying out" : null);
  };
  show();
  const unsubscribe = job.onDeckChange(show);
  return () => {
    // Unsubscribing comes first, so that no later deck change can mark slides as busy again.
    unsubscribe();
    for (const { id } of job.contentSlides) job.setBusy(id, null);
  };
}
