/*
 * Sets the kind on the given slide objects themselves and records the result in the style's
 * mapping. A first run reports progress, logs a summary and writes the mapping. A resumed run that
 * had finished this stage restores the stored kinds, still passes the slides through
 * classifySlides, and then returns before the summary so that it isn't logged twice.
 */
import { isRecord } from "../../base/fieldsOf";
import { countNoun } from "../../base/words";
import { type ClassifyCounts, classifySlides } from "../../composition/classify/classifySlides";
import { isSlideKind } from "../../composition/slideKinds";
import type { LearningRun } from "./learningRun";
import type { ReferenceSlide } from "./pipelineTypes";
import { writeMapping } from "./slideMapping";

/** Gives every slide its kind. A resumed run takes the kinds it has from the style's mapping. */
export async function classifyStage(run: LearningRun, slides: readonly ReferenceSlide[]): Promise<void> {
  const wasDone = run.isDone("classify");
  if (wasDone) restoreKinds(run, slides);

  async function askAgent(prompt: string) {
    const reply = await run.agent.askJson("classify", prompt);
    return isRecord(reply) ? reply : undefined;
  }
  // Without a live agent the agent key is left out altogether, as spreading false adds nothing.
  const counts = await classifySlides(slides, {
    judge: run.judge,
    ...(run.agent.isLive && { agent: askAgent }),
    gate: run.gate,
    log: run.log,
    onProgress(done, total) {
      // Scaled so that the stage stays short of full until the mapping is written: 5 of 10 slides
      // give 0.49, and all of them 0.98.
      if (!wasDone) run.setProgress("classify", (done / total) * 0.98);
    },
  });
  run.checkJudgeSwitch();
  if (wasDone) return;

  const kinds = countNoun(new Set(slides.map(({ kind }) => kind)).size, "kind");
  const slideCount = countNoun(slides.length, "slide");
  run.log(`classify: ${kinds} over ${slideCount}${readersNote(run, counts)}`);
  // Comes before the progress of 1, so that a stage reported as complete has a mapping for
  // restoreKinds to read.
  writeMapping(run.style, slides, []);
  run.setProgress("classify", 1, `${slideCount}, ${kinds}${counts.ruk === 0 ? " (rules)" : ""}`);
}

/**
 * Slides and entries meet by library id. A slide without an entry, or with a kind that is no
 * longer valid, is left as it came.
 */
function restoreKinds({ style }: LearningRun, slides: readonly ReferenceSlide[]): void {
  const entries = new Map(style.mapping?.map((entry) => [entry.ref, entry]));
  for (const slide of slides) {
    const entry = entries.get(slide.libraryId);
    if (!entry || !isSlideKind(entry.kind)) continue;
    slide.kind = entry.kind;
    slide.kindConfidence = entry.kindConfidence;
  }
}

/**
 * With 9 slides judged by Ruk and 2 of them read twice, this gives ", 9 slides by Ruk, 2 reread".
 */
function readersNote({ judge }: LearningRun, { ruk: judged, second }: ClassifyCounts): string {
  if (judged === 0) return " (by rules)";
  const reader = judge.name === "agent" ? "the agent" : "Ruk";
  return `, ${countNoun(judged, "slide")} by ${reader}${second > 0 ? `, ${second} reread` : ""}`;
}
