/*
 * Runs chrome detection as one step of a learning run. It writes the tracker found on a slide back
 * onto that slide object, and leaves the log line and the progress mark out once the step is done.
 */
import { countNoun } from "../../base/words";
import type { LearningRun } from "../pipeline/learningRun";
import type { ReferenceSlide } from "../pipeline/pipelineTypes";
import { plainText } from "./chromeTraits";
import { detectChrome } from "./detectChrome";
import type { ChromeResult } from "./recurringGroups";

const LEAST_RECURRENCES = 3;

/** Finds the chrome and gives each slide its tracker. A resumed run does so too, since the result isn't stored. */
export async function chromeStage(
  run: LearningRun,
  slides: readonly ReferenceSlide[],
): Promise<ChromeResult> {
  await run.gate();
  const chrome = await detectChrome(slides, { judge: run.judge, log: run.log });
  run.checkJudgeSwitch();
  // An empty result keeps the tracker that the slide came with.
  for (const slide of slides) slide.tracker = trackerText(chrome, slide) || slide.tracker;
  if (run.isDone("chrome")) return chrome;

  const recurring = chrome.groups.filter(({ byslide }) => byslide.size >= LEAST_RECURRENCES);
  const roles = [...new Set(recurring.flatMap(({ role }) => role ?? []))];
  const result = countNoun(recurring.length, "recurring part");
  run.log(`chrome: ${result}${roles.length > 0 ? ` (${roles.join(", ")})` : ""}`);
  run.setProgress("chrome", 1, result);
  return chrome;
}

/**
 * Parts join from left to right: "Market" at x 40 and "Size" at x 200 give "Market > Size".
 * Sorting the filtered copy leaves the slide's stacking order alone.
 */
function trackerText({ groupOf }: ChromeResult, { slide }: ReferenceSlide): string {
  return slide.elements
    .filter((element) => groupOf.get(element)?.role === "tracker")
    .sort((a, b) => a.x - b.x)
    .map(plainText)
    .filter((text) => text !== "")
    .join(" > ");
}
