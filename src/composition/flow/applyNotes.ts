/*
 * Runs one agent prompt over the slides whose stickers are still open, and keeps the board current
 * meanwhile. The slide ids are fixed at the start. Each deck change strikes finished slides off
 * the waiting set, and each tool event relabels the slide that it names. Notes added to other
 * slides during the run don't enter the count.
 */
import { slideToolLabel } from "../../agent/tools/toolLabels";
import { fieldsOf } from "../../base/fieldsOf";
import type { Slide } from "../../deck/model/schemas";
import { isOpenSticker } from "../../deck/model/slideReads";
import type { FlowJob } from "./flowJob";
import { NOTES_PROMPT } from "./flowPrompts";

const LABEL = "Updating";

/** Hands the user's open review notes to the agent. */
export async function applyNotes(job: FlowJob): Promise<void> {
  const slideIds = job.deck.slides.filter(hasOpenNotes).map(({ id }) => id);
  if (slideIds.length === 0) return job.toast("No open notes to apply");
  const isDone = await job.step(
    LABEL,
    () => job.runPrompt(NOTES_PROMPT, "Apply my notes"),
    () => markSlidesWithNotes(job, slideIds),
  );
  if (isDone) job.snapshot("Iteration: notes applied");
}

function markSlidesWithNotes(job: FlowJob, slideIds: readonly string[]): () => void {
  const waiting = new Set(slideIds);
  const count = () => {
    for (const id of waiting) {
      // A slide deleted during the run has no open notes either, so it counts as done and the
      // progress can still reach its total.
      if (hasOpenNotes(job.slide(id))) continue;
      waiting.delete(id);
      job.setBusy(id, null);
    }
    job.showProgress(LABEL, { done: slideIds.length - waiting.size, total: slideIds.length });
  };
  for (const id of waiting) job.setBusy(id, "Queued");
  count();
  const leaveDeck = job.onDeckChange(count);
  const leaveConnection = job.options.connection.on((event) => {
    if (event.type !== "run.tool") return;
    const { slideId } = fieldsOf(event.args);
    if (typeof slideId === "string" && waiting.has(slideId)) job.setBusy(slideId, slideToolLabel(event.name));
  });
  return () => {
    leaveDeck();
    leaveConnection();
    // Slides whose notes are still open when the step ends would otherwise keep their busy mark.
    for (const id of waiting) job.setBusy(id, null);
  };
}

function hasOpenNotes(slide: Slide | undefined): boolean {
  return slide?.stickers.some(isOpenSticker) ?? false;
}
