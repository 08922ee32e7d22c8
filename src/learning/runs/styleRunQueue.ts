// The page's queue of analyses. The wizard adds styles to it, and it learns them one after another from their dropped
// decks (`onboardingDecks`), storing the style after each step. The wizard, Home's banner and the Sources tab subscribe
// to it.

import { Listeners } from "../../base/listeners";
import { styleStore } from "../../deck/storage/styleStore";
import type { Style } from "../../deck/style/styleSchema";
import { isStageDone, isUnfinished } from "../pipeline/pipelineState";
import type { OnboardingDeck } from "./droppedDecks";
import { clearOnboardingDecks, loadOnboardingDecks, saveOnboardingDecks } from "./onboardingDecks";
import { type AgentGetter, pageRunOptions, withStyleLock } from "./pageRuns";
import { runSaves } from "./runSaves";

export interface StyleRunJob {
  styleId: string;
  status: "queued" | "running" | "done" | "error";
  /** The style as the run reported it last. Absent before the run starts, and after the style was deleted. */
  style?: Style;
}

const jobs = new Map<string, StyleRunJob>();
const listeners = new Listeners("style runs");
let isPaused = false;
let chain = Promise.resolve();

/** Styles that are queued or running already are left as they are. `getAgent` is asked when each run starts. */
export function queueStyleRuns(styleIds: readonly string[], getAgent: AgentGetter): void {
  for (const styleId of styleIds) {
    if (isJobActive(jobs.get(styleId))) continue;
    const job: StyleRunJob = { styleId, status: "queued" };
    jobs.set(styleId, job);
    const deletion = watchDeletion(job);
    chain = chain
      .then(() => withStyleLock(styleId, () => runQueuedStyle(job, getAgent, deletion.signal)))
      .catch((error) => {
        console.error("[style runs] an analysis failed:", error);
        updateJob(job, { status: "error" });
      })
      .finally(deletion.stopWatching);
  }
  listeners.emit();
}

/** A job stays after it has ended, until its style is queued again. */
export function styleRunJob(styleId: string): Readonly<StyleRunJob> | undefined {
  return jobs.get(styleId);
}

export function isJobActive(job: Readonly<StyleRunJob> | undefined): boolean {
  return job?.status === "queued" || job?.status === "running";
}

export function isStyleAnalysisActive(): boolean {
  return [...jobs.values()].some(isJobActive);
}

/** Hears every change of a job and of the paused flag. Returns the function that unsubscribes. */
export function onStyleRunsChange(listener: () => void, signal?: AbortSignal): () => void {
  return listeners.add(listener, signal);
}

export function isStyleRunPaused(): boolean {
  return isPaused;
}

/** Holds the running analysis at its next gate, and every later one at its first. */
export function setStyleRunPaused(flag: boolean): void {
  isPaused = flag;
  listeners.emit();
}

async function runQueuedStyle(job: StyleRunJob, getAgent: AgentGetter, deleted: AbortSignal): Promise<void> {
  const { learnStyle } = await import("../pipeline/learnStyle"); // Home watches the queue at every start
  const dropped = (await loadOnboardingDecks(job.styleId)).filter(({ error }) => !error);
  const style = await styleStore().get(job.styleId);
  const isResuming = style !== undefined && canResume(style, dropped);
  if (!style || deleted.aborted || (!isResuming && dropped.length === 0))
    return updateJob(job, { status: "error" });

  updateJob(job, { status: "running", style });
  const saves = runSaves(styleStore(), style, deleted);
  const learned = await learnStyle(style, isResuming ? [] : dropped, getAgent()?.agent, {
    ...pageRunOptions(),
    signal: deleted,
    shouldPause: isStyleRunPaused,
    onUpdate(reported) {
      if (deleted.aborted) return;
      updateJob(job, { style: reported });
      saves.report(reported);
    },
  });
  const stored = await saves.finish(learned);
  if (!stored) return updateJob(job, { status: "error" });

  const isDone = stored.pipeline?.status === "done";
  if (isDone) await forgetDecks(job.styleId, dropped);
  updateJob(job, { status: isDone ? "done" : "error", style: stored });
}

/** A resumed run reads no decks, so it won't do when one of them isn't filed yet. */
function canResume({ pipeline, sources }: Style, dropped: readonly OnboardingDeck[]): boolean {
  const isFiled = (deck: OnboardingDeck) => sources.some(({ name }) => name === deck.name);
  return isUnfinished(pipeline) && isStageDone(pipeline, "mapping") && dropped.every(isFiled);
}

/** Decks that were dropped during the run stay for the next one. */
async function forgetDecks(styleId: string, analysed: readonly OnboardingDeck[]): Promise<void> {
  const later = (await loadOnboardingDecks(styleId)).filter(
    (deck) => !deck.error && !analysed.includes(deck),
  );
  await (later.length > 0 ? saveOnboardingDecks(styleId, later) : clearOnboardingDecks(styleId));
}

/** Ends the job as soon as its style leaves the store. */
function watchDeletion(job: StyleRunJob): { signal: AbortSignal; stopWatching: () => void } {
  const deletion = new AbortController();
  const stopWatching = styleStore().subscribe(() => {
    if (deletion.signal.aborted || styleStore().peek(job.styleId)) return;
    deletion.abort(new Error("The style was deleted"));
    delete job.style;
    updateJob(job, { status: "error" });
  });
  return { signal: deletion.signal, stopWatching };
}

function updateJob(job: StyleRunJob, fields: Partial<StyleRunJob>): void {
  Object.assign(job, fields);
  listeners.emit();
}
