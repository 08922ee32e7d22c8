// The two steps that plan a deck in words: its storyline and its outline.

import type { Slide } from "../../deck/model/schemas";
import { deckBrief, isStorylineSlide } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { placeCoverSlide } from "../matching/deckLayouts";
import { hasSlideTemplates } from "../matching/templateFit";
import { styledStorylineSlide } from "../templates/outlineFrames";
import type { FlowJob } from "./flowJob";
import { outlinePrompt, storylinePrompt } from "./flowPrompts";
import { chooseDeckLayout, isOutlineSlide, matchLayouts } from "./templateLayouts";

/**
 * Shown twice in one run: when the step starts, and again after the layout choice has put its own
 * text there.
 */
const WRITING_OUTLINE = "Writing outline";

/**
 * Needs a brief, and leaves a snapshot only if the agent has changed it.
 */
export async function writeStoryline(job: FlowJob): Promise<void> {
  const brief = briefOf(job);
  if (!brief) return job.toast("Write the brief first");
  // The storyline slide must exist before the run, as its id goes into the prompt and marks the
  // slide as busy.
  const { id } = storylineSlide(job, await job.style(), brief);
  // Stores the trimmed brief, the text that the comparison after the run starts from.
  job.apply([{ op: "setDeck", patch: { brief } }]);
  const isDone = await job.step(
    "Writing storyline",
    () => job.runPrompt(storylinePrompt(id), "Write the storyline", id),
    () => {
      // The returned function clears the mark again.
      job.setBusy(id, "Writing");
      return () => job.setBusy(id, null);
    },
  );
  if (!isDone) return;
  // An unchanged brief means that the run ended without writing anything.
  if (briefOf(job) === brief) job.reportFailure("No storyline was written");
  else job.snapshot("Storyline");
}

export async function writeOutline(job: FlowJob): Promise<void> {
  if (!briefOf(job)) return job.toast("Write the storyline first");
  const style = await job.style();
  // A function, not a value: the agent changes the deck during the run, so the slides must be read
  // afresh at each call.
  const hasOutline = () => job.contentSlides.some(isOutlineSlide);
  const isDone = await job.step(WRITING_OUTLINE, async () => {
    // Comes before the prompt is built, so that outlinePrompt receives a deck with its layout
    // chosen.
    if (hasSlideTemplates(style)) await chooseDeckLayout(job, style);
    job.showProgress(WRITING_OUTLINE);
    await job.runPrompt(outlinePrompt(job.deck, style), "Build the outline");
    if (!hasSlideTemplates(style) || job.isStopped || !hasOutline()) return;
    // The cover is placed first, so that the matching below reads the deck with it.
    job.apply(placeCoverSlide(style, job.deck, job.deck.theme));
    await matchLayouts(job, style);
  });
  if (!isDone) return;
  if (!hasOutline()) return job.reportFailure("No outline was produced");
  // Writing the outline again in a later phase doesn't set the deck back.
  if (job.deck.phase === "storyline") job.apply([{ op: "setDeck", patch: { phase: "outline" } }]);
  job.snapshot("Outline");
}

function briefOf({ deck }: FlowJob): string {
  return deckBrief(deck).trim();
}

/** Adds one to a deck that has none. */
function storylineSlide(job: FlowJob, style: Style | undefined, brief: string): Slide {
  // An existing storyline slide is reused as it is, so a second run adds no other.
  const existing = job.deck.slides.find(isStorylineSlide);
  if (existing) return existing;
  const slide = styledStorylineSlide(style, job.deck.theme, brief);
  job.apply([{ op: "addSlide", slide, index: 0 }]);
  return slide;
}
