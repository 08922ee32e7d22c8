// Learns a company's style from its decks, in eight stages. Each is a function of the `LearningRun`, through which
// it logs, reports, pauses and asks, and of what the stages before it found. The agent and the judge are optional:
// without them, names, kinds and rules are derived from measurements.

import { errorMessage } from "../../base/errorMessage";
import { countNoun } from "../../base/words";
import type { AgentAsker } from "../../composition/agents/agentAsker";
import { parseStyle, type Style } from "../../deck/style/styleSchema";
import { chromeStage } from "../chrome/chromeStage";
import { componentsStage } from "../components/componentsStage";
import { deckTemplatesStage } from "../deckTemplates/deckTemplatesStage";
import { elementsStage } from "../looks/elementsStage";
import { slideTemplatesStage } from "../slideTemplates/slideTemplatesStage";
import { writingStage } from "../writing/writingStage";
import { classifyStage } from "./classifyStage";
import { LearningRun } from "./learningRun";
import type { LearnStyleOptions, SourceDeck } from "./pipelineTypes";
import { mappingStage } from "./referenceSlides";

/**
 * Returns a copy of the style with what was learned. Without sources, an unfinished run is resumed and a finished
 * one repeated. A failure doesn't reject: it ends the pipeline in "error", with what was learned until then.
 */
export async function learnStyle(
  style: Style,
  sources: readonly SourceDeck[],
  agent: AgentAsker | null | undefined,
  options: LearnStyleOptions,
): Promise<Style> {
  const run = new LearningRun(style, sources, agent ?? undefined, options);
  run.log(agent ? "agent ready" : "no agent connected: names and rules are derived from the slides");
  run.report();
  try {
    await runStages(run, sources);
    await run.yieldToPage();
    parseStyle(run.style); // one that fails this would vanish from the store
    run.setStatus("done", closingLine(run));
  } catch (error) {
    run.fail(errorMessage(error));
  }
  return run.style;
}

async function runStages(run: LearningRun, sources: readonly SourceDeck[]): Promise<void> {
  const slides = await mappingStage(run, sources);
  await classifyStage(run, slides);
  const chrome = await chromeStage(run, slides);
  const instances = await componentsStage(run, slides, chrome);
  await slideTemplatesStage(run, slides, chrome, instances);
  await deckTemplatesStage(run, slides);
  await writingStage(run, slides);
  await elementsStage(run, slides);
}

function closingLine({ style, agent }: LearningRun): string {
  const counts = [
    countNoun(style.slideTemplates.length, "slide template"),
    countNoun(style.deckTemplates.length, "deck template"),
    countNoun(style.writing.rules.filter(({ on }) => on).length, "writing rule"),
    ...(agent.calls > 0 ? [countNoun(agent.calls, "agent call")] : []),
  ];
  return `done: ${counts.join(", ")}`;
}
