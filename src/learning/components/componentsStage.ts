import { groupBy } from "../../base/lists";
import { countNoun } from "../../base/words";
import { isChromeElement } from "../chrome/detectChrome";
import type { ChromeResult } from "../chrome/recurringGroups";
import type { LearningRun } from "../pipeline/learningRun";
import type { ComponentInstance, ReferenceSlide } from "../pipeline/pipelineTypes";
import { mappedInstances, writeMapping } from "../pipeline/slideMapping";
import { type RecognitionSlide, recognizeComponents } from "./recognizeComponents";

/** Smallest progress worth a report: each copies the whole style, and there may be thousands of answers. */
const LEAST_PROGRESS_STEP = 0.01;

/** Returns the places of the components on the slides. Without answers of a judge, the style keeps its components. */
export async function componentsStage(
  run: LearningRun,
  slides: readonly ReferenceSlide[],
  chrome: ChromeResult,
): Promise<ComponentInstance[]> {
  const { style, agent } = run;
  if (run.isDone("components")) return mappedInstances(style);
  await run.gate();
  let reported = 0;
  const { components, instances, ...result } = await recognizeComponents(
    withoutChrome(slides, chrome),
    run.judge,
    {
      ask: agent.isLive ? (prompt) => agent.askText("components", prompt) : undefined,
      onProgress(fraction) {
        if (fraction - reported < LEAST_PROGRESS_STEP) return;
        reported = fraction;
        run.setProgress("components", fraction * 0.98);
      },
    },
  );
  // If there was nothing to ask, the earlier stages show whether the judge works.
  const needsJudge = components.length === 0 && (result.needsJudge || run.judgeAnswers === 0);
  if (!needsJudge) style.components = components;
  run.checkJudgeSwitch();

  const count = countNoun(style.components.length, "component");
  run.log(`components: ${count}, ${countNoun(instances.length, "instance")}`);
  writeMapping(style, slides, instances);
  run.setProgress("components", 1, needsJudge ? `${count} (needs a judge)` : count);
  return instances;
}

function withoutChrome(slides: readonly ReferenceSlide[], chrome: ChromeResult): RecognitionSlide[] {
  const decks = groupBy(slides, ({ source }) => source);
  return slides.map(({ libraryId, slide, title, source }) => {
    const deckSize = decks.get(source)?.length ?? 0;
    const elements = slide.elements.filter((element) => !isChromeElement(chrome, element, deckSize));
    return { ref: libraryId, slide: { ...slide, elements }, title };
  });
}
