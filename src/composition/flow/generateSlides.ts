// Turns wireframes into finished slides: one run of the agent for each, a few at once.

import { slideToolLabel } from "../../agent/tools/toolLabels";
import { errorMessage } from "../../base/errorMessage";
import { inParallel } from "../../base/inParallel";
import { samePlain } from "../../base/plainCopy";
import { countNoun } from "../../base/words";
import type { DeckOp } from "../../deck/deckOps";
import type { OpenDeck } from "../../deck/deckStore";
import type { Slide, SlideStatus } from "../../deck/model/schemas";
import { slideTitle } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { loadIconIndex } from "../../slides/icons/iconLibrary";
import { sampleIconElements } from "../archetypes/iconContext";
import { SAMPLE_SOURCE } from "../archetypes/renderArchetype";
import { ownElements } from "../checks/layoutBoxes";
import { chooseIcons } from "../matching/chooseIcons";
import { hasSlideTemplates } from "../matching/templateFit";
import { findSlideTemplate } from "../templates/findSlideTemplate";
import type { FlowJob } from "./flowJob";
import { generationPrompt } from "./generationPrompts";
import { reviewSlide } from "./reviewSlide";
import { isOutlineSlide, lacksTemplate, layOutFromTemplate, matchLayouts } from "./templateLayouts";

/** The data that the workers share. */
interface Generation {
  job: FlowJob;
  style: Style | undefined;
  /** Once the agent has hit its usage limit or lost its sign-in, further runs would only fail. */
  stopReason?: string;
}

/**
 * The status changes as the slide moves on: it starts as the one to restore, becomes "wireframe"
 * once a template has been laid out, and "built" when `settle` records success. `finish` counts
 * the built slides from it.
 */
interface QueuedSlide {
  id: string;
  /** The status to restore if the slide isn't built. */
  status: SlideStatus;
  /** Made by the checks. */
  fixes: number;
}

const GENERATION_WORKERS = 3;
const LABEL = "Generating";
const NOTHING_BUILT = "Nothing was built";
/** A slide that is "generating" while no job runs was left so by a window that closed. */
const UNBUILT: readonly SlideStatus[] = ["wireframe", "outline", "empty", "generating"];

/**
 * Asks the user before any run starts. Only ids are handed on, because the deck can change while
 * the question is open; `generateSlides` looks the slides up again.
 */
export async function generateDeck(job: FlowJob): Promise<void> {
  const slides = unbuiltSlides(job);
  if (slides.length === 0) return job.toast("No wireframe slides to generate");
  const { connection, ui } = job.options;
  const provider = connection.status?.providers.find(({ id }) => id === job.provider)?.label ?? "the agent";
  const isConfirmed = await ui.confirmGenerate({ slides: slides.length, provider });
  if (isConfirmed && !job.isStopped)
    await generateSlides(
      job,
      slides.map(({ id }) => id),
    );
}

/**
 * Slides that are "generating" while no job runs were left so by a window that closed or opened another deck. They get
 * their earlier status back, or the samples on them would look like real figures.
 */
export function restoreInterrupted(store: OpenDeck): void {
  // Must not run during a job, as the slides that a job is working on have this status too.
  const interrupted = store.deck.slides.filter(({ status }) => status === "generating");
  if (interrupted.length > 0)
    store.applyQuiet(interrupted.map((slide) => statusOp(slide.id, statusBeforeGeneration(slide))));
}

/**
 * Runs a whole generation, for the first attempt and for retries alike: queue, preparation,
 * parallel runs, icons, then the report.
 */
async function generateSlides(job: FlowJob, slideIds: readonly string[]): Promise<void> {
  const generation: Generation = { job, style: await job.style() };
  // Ids whose slides have been deleted or built in the meantime drop out here. The status is noted
  // before `prepare` overwrites it with "generating".
  const queue = unbuiltSlides(job)
    .filter(({ id }) => slideIds.includes(id))
    .map((slide) => ({ id: slide.id, status: statusBeforeGeneration(slide), fixes: 0 }));
  if (queue.length === 0) return job.toast("No wireframe slides to generate");
  job.showSummary(null);
  try {
    await prepare(generation, queue);
    let done = 0;
    job.showProgress(LABEL, { done, total: queue.length });
    await inParallel(queue, GENERATION_WORKERS, async (queued) => {
      // A thrown error becomes a failure message for this slide alone, so the other slides still
      // get their turn.
      settle(job, queued, await buildSlide(generation, queued).catch(errorMessage));
      // Failed slides count as done too: with five queued and two failures, the bar still reaches
      // 5 of 5.
      job.showProgress(LABEL, { done: ++done, total: queue.length });
    });
    // Icons are an extra. If their error got out, `finish` would be skipped, and with it the
    // deck's new phase and the report.
    await replaceSampleIcons(job).catch((error) => console.warn("[deck flow] no icons were chosen:", error));
  } finally {
    job.hideProgress();
  }
  finish(generation, queue);
}

function unbuiltSlides(job: FlowJob): Slide[] {
  return job.contentSlides.filter(({ status }) => UNBUILT.includes(status));
}

/**
 * Infers the status from the elements, as "generating" has replaced it. No own elements gives
 * "empty", notes with or without a title gives "outline", and a title with a chart gives
 * "wireframe". A title alone is also a wireframe, because an outline needs its notes box.
 */
function statusBeforeGeneration(slide: Slide): SlideStatus {
  if (slide.status !== "generating") return slide.status;
  const ids = ownElements(slide).map(({ id }) => id);
  if (ids.length === 0) return "empty";
  return ids.includes("notes") && ids.every((id) => id === "title" || id === "notes")
    ? "outline"
    : "wireframe";
}

async function prepare({ job, style }: Generation, queue: readonly QueuedSlide[]): Promise<void> {
  // Reads the slides afresh on each call, since matching layouts takes time and can change the
  // deck. Deleted slides are left out.
  const queuedSlides = () => queue.flatMap(({ id }) => job.slide(id) ?? []);
  if (hasSlideTemplates(style)) {
    const isUnmatched = (slide: Slide) => isOutlineSlide(slide) && lacksTemplate(job.deck, slide, style);
    if (queuedSlides().some(isUnmatched)) await matchLayouts(job, style);
  }
  job.apply(queuedSlides().map(({ id }) => statusOp(id, "generating")));
  // Old failures are cleared for the queued slides only. Failures of slides outside the queue
  // stay, and `finish` reports them again.
  for (const { id } of queue) {
    job.control.failedSlideIds.delete(id);
    job.setIssue(id, null);
    job.setBusy(id, "Queued");
  }
}

/** Resolves with why the slide wasn't built; with nothing when it was. */
async function buildSlide(generation: Generation, queued: QueuedSlide): Promise<string | undefined> {
  const { job, style, stopReason } = generation;
  const { id } = queued;
  const slide = job.slide(id);
  // Checked when each slide's turn comes: after a stop or a lost sign-in, the rest of the queue
  // passes through without a run. For a deleted slide the reason doesn't matter, as `settle` shows
  // none.
  if (!slide || job.isStopped || stopReason) return stopReason ?? "Stopped";
  job.setBusy(id, "Reading deck");
  if (hasSlideTemplates(style) && queued.status === "outline" && slideTitle(slide).trim()) {
    // From now on it isn't an outline slide any more, even if the run fails.
    if (layOutFromTemplate(job, slide, style, "generating")) queued.status = "wireframe";
  }
  // Read again because the layout may just have replaced the elements. This is the state that the
  // agent's result is compared with.
  const planned = job.slide(id) ?? slide;
  const prompt = generationPrompt(job.deck, planned, queued.status === "wireframe", style);
  const { ok, text, error, code } = await job.runAgent(prompt, id, {
    onTool: (name) => job.setBusy(id, slideToolLabel(name)),
    onText: (text) => text.startsWith("Queued") && job.setBusy(id, "Queued"),
  });
  // The first reason is kept when several workers hit the limit at once.
  if (code === "usage_limit" || code === "auth") generation.stopReason ??= error;
  const built = job.slide(id);
  // A run can end well and still leave no slide to show, if it was deleted or emptied meanwhile.
  if (!ok || !built?.elements.length) return error || NOTHING_BUILT;
  // Its samples would look like real figures.
  if (showsSamples(planned) && samePlain(planned.elements, built.elements))
    return text.trim() || NOTHING_BUILT;

  const template = style && findSlideTemplate(style, built.templateId);
  if (template && !job.isStopped) queued.fixes = await reviewSlide(job, planned, template, style);
  return undefined;
}

/** Whether a planned slide has charts, or other content, that only show what is to come. */
function showsSamples({ elements }: Slide): boolean {
  // Elements that the user has edited don't count as samples. A slide of plain text that the agent
  // leaves unchanged therefore passes as built, while one with an untouched chart doesn't.
  return elements.some(
    (element) =>
      !element.edited &&
      (element.kind === "chart" ||
        element.kind === "placeholder" ||
        (element.kind === "text" && element.role === "source" && element.text === SAMPLE_SOURCE)),
  );
}

function settle(job: FlowJob, queued: QueuedSlide, failure: string | undefined): void {
  const { id } = queued;
  const slide = job.slide(id);
  if (failure === undefined) {
    queued.status = "built";
    // The outline's points are dropped together with the change to "built".
    if (slide) job.apply([{ op: "updateSlide", slideId: id, patch: { status: "built", points: null } }]);
  } else if (slide && slide.status !== queued.status) job.apply([statusOp(id, queued.status)]);
  job.setBusy(id, null);
  // Being stopped isn't a failure of the slide, so it gets its status back but no issue and no
  // retry.
  if (!slide || failure === undefined || job.isStopped) return;
  job.control.failedSlideIds.add(id);
  job.setIssue(id, { label: "Failed", detail: failure, retry: () => retrySlides(job, [id]) });
}

async function replaceSampleIcons(job: FlowJob): Promise<void> {
  const { iconIndex = loadIconIndex, judge } = job.options;
  if (job.isStopped || !job.deck.slides.some((slide) => sampleIconElements(slide).length > 0)) return;
  // A stop while the judge is thinking gives undefined, and then no icon is changed.
  const ops = await job.unlessStopped(chooseIcons(job.deck, await iconIndex(), judge?.()));
  // The user may have replaced or removed an icon while the judge was thinking.
  const isStillSample = (slide: Slide | undefined, elementId: string) =>
    slide && sampleIconElements(slide).some(({ id }) => id === elementId);
  job.apply((ops ?? []).filter(({ slideId, elementId }) => isStillSample(job.slide(slideId), elementId)));
}

/**
 * The phase changes as soon as one slide is built, and before the snapshot, so that the kept
 * version includes it.
 */
function finish({ job, stopReason }: Generation, queue: readonly QueuedSlide[]): void {
  const built = queue.filter(({ status }) => status === "built").length;
  if (built > 0) {
    job.apply([{ op: "setDeck", patch: { phase: "deck" } }]);
    job.snapshot("Generated");
  }
  const slides = job.contentSlides;
  const failedIds = slides.map(({ id }) => id).filter((id) => job.control.failedSlideIds.has(id));
  if (job.isStopped) job.toast("Generation stopped");
  else if (failedIds.length > 0 && job.options.ui.summary) {
    // Counts the whole deck, not just the queue: if seven of ten slides were built before and one
    // of the three queued fails, it shows 9 of 10 built and 1 failed.
    job.showSummary({
      built: slides.filter(({ status }) => status === "built").length,
      total: slides.length,
      failed: failedIds.length,
      reason: stopReason,
      retry: () => retrySlides(job, failedIds),
    });
  } else if (built === queue.length) job.toast(`Generated ${countNoun(built, "slide")}`);
  else job.toast(`Generated ${built} of ${queue.length} slides`);

  const fixed = queue.filter(({ fixes }) => fixes > 0);
  const fixCount = fixed.reduce((sum, { fixes }) => sum + fixes, 0);
  if (fixCount > 0) console.info(`[deck flow] Style check: ${fixCount} fixes on ${fixed.length} slides`);
}

/**
 * Needs a new job, since the old one has ended and may have been stopped. While another job runs,
 * `start` does nothing. The user isn't asked to confirm again.
 */
function retrySlides({ control }: FlowJob, slideIds: readonly string[]): void {
  control.start("generate", (job) => generateSlides(job, slideIds));
}

function statusOp(slideId: string, status: SlideStatus): DeckOp {
  return { op: "updateSlide", slideId, patch: { status } };
}
