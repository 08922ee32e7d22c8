// Learns a company's reusable slide parts. Geometry proposes groups of elements (`findCandidates`) and sorts them into
// classes (`congruence`). The judge finds the kind of each promising class (`settleKinds`). Classes with a kind become
// components (`assembleComponents`), whose slots and names are checked last.

import { clamp01 } from "../../base/clamp";
import { createPause } from "../../base/pause";
import type { Judge } from "../../composition/judge/judgeTypes";
import type { Component } from "../../deck/components/model";
import type { Slide } from "../../deck/model/schemas";
import type { AskAgent } from "./agentReply";
import { assembleComponents, type RecognizedInstance } from "./assembleComponents";
import { congruenceClasses, distinctRefs } from "./congruence";
import { firstText } from "./elementTraits";
import { type ComponentCandidate, findComponentCandidates } from "./findCandidates";
import { promisingCandidates } from "./promisingCandidates";
import { nameComponents, refineSlots } from "./refineComponents";
import { type JudgedClass, settleKinds, UNSETTLED } from "./settleKinds";

export interface RecognitionSlide {
  /** Library id of the slide. */
  ref: string;
  /** Without its layout chrome. */
  slide: Slide;
  title?: string;
}

export interface RecognitionOptions {
  ask?: AskAgent;
  onProgress?(fraction: number): void;
  log?(line: string): void;
  /** Every kind that is found keeps one component, also beyond this number. */
  maxComponents?: number;
}

export interface RecognitionResult {
  components: Component[];
  instances: RecognizedInstance[];
  log: string[];
  /** There was no judge, or it gave no answer: the empty result doesn't mean that the slides have no components. */
  needsJudge: boolean;
}

const DEFAULT_MAX_COMPONENTS = 24;
/** Average number of questions for each class, second questions included. */
const QUESTIONS_PER_CLASS = 1.3;

/** Doesn't fail because of the judge or the agent: what they don't settle is no component. */
export async function recognizeComponents(
  slides: readonly RecognitionSlide[],
  judge: Judge,
  options: RecognitionOptions = {},
): Promise<RecognitionResult> {
  const { ask, maxComponents = DEFAULT_MAX_COMPONENTS } = options;
  const lines: string[] = [];
  const report = (fraction: number) => options.onProgress?.(clamp01(fraction));
  function log(line: string) {
    lines.push(line);
    options.log?.(line);
  }
  function withoutJudge(): RecognitionResult {
    log("judge unavailable: no components recognised");
    return { components: [], instances: [], log: lines, needsJudge: true };
  }
  if (!judge.available) return withoutJudge();

  const pause = createPause();
  const found: ComponentCandidate[][] = [];
  for (const { ref, slide, title = "" } of slides)
    found.push(await findComponentCandidates(ref, slide, title, pause));
  const allClasses = (await congruenceClasses(found.flat())).map(
    (cls): JudgedClass => ({ ...cls, ...UNSETTLED }),
  );
  await pause();
  const candidates = promisingCandidates(found.flat(), allClasses);
  const classes = [...new Set(candidates.map(({ cls }) => cls))].sort((a, b) => a.id - b.id);
  log(`${candidates.length} candidates on ${slides.length} slides in ${classes.length} congruence classes`);
  report(0.05);

  let answers = 0;
  const onAnswer = () =>
    report(0.05 + 0.75 * Math.min(1, ++answers / (QUESTIONS_PER_CLASS * classes.length)));
  if (!(await settleKinds(classes, judge, { ask, log, onAnswer }))) return withoutJudge();
  for (const cls of classes) {
    await pause();
    log(classLine(cls));
  }
  report(0.82);

  const { components, instances } = await assembleComponents(candidates, maxComponents, log);
  report(0.88);
  await refineSlots(judge, components, log);
  report(0.94);
  if (ask && components.length > 0) await nameComponents(ask, components, log);
  report(1);
  return { components, instances, log: lines, needsJudge: false };
}

function classLine({ id, rep, members, slides, kind, confidence, how }: JudgedClass): string {
  const found = `${rep.origin}, ${members.length} on ${slides} slides, ${rep.els.length} els`;
  const verdict = `${kind} (${confidence.toFixed(2)}, ${how})`;
  const text = firstText(rep.els).slice(0, 24);
  return `class ${id} [${found}] -> ${verdict} "${text}" refs ${distinctRefs(members).join(",")}`;
}
