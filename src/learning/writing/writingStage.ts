/*
 * Runs the writing step of a learning run: it measures the slides, asks the agent for rules, and
 * stores the outcome in the run's style. The measurements serve twice, as figures in the question
 * and as the source of derived rules when the reply has no usable ones. The stored section is
 * rebuilt from the learned rules, the user's own rules and evenly picked samples. Progress and log
 * lines tell whether the rules came from the agent or from the numbers.
 */
import { LEARNING_OPENINGS } from "../../agent/prompts/stepOpenings";
import { countNoun } from "../../base/words";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { DEFAULT_WRITING_RULES } from "../../deck/style/newStyle";
import type { WritingRule } from "../../deck/style/styleSchema";
import type { LearningRun } from "../pipeline/learningRun";
import { percentText, sampleEvenly } from "../statistics";
import {
  hasBoldLeadIns,
  measureWriting,
  type WritingMeasurements,
  type WritingSamples,
  writingSamples,
} from "./measureWriting";
import { deriveWritingRules, LEARNED_PREFIX, parseAgentWritingRules, writingSummary } from "./writingRules";

/** Learns the writing rules: the agent's where it gives any, else those that follow from the measurements. */
export async function writingStage(run: LearningRun, slides: readonly SlideDescription[]): Promise<void> {
  if (run.isDone("writing")) return;
  const measured = measureWriting(slides);
  const samples = writingSamples(slides);
  run.setProgress("writing", 0.2);
  run.log(
    `writing: ${countNoun(measured.titles, "action title")} and ${countNoun(measured.bullets, "bullet")} read`,
  );
  await run.gate();

  // Without a measured title the agent isn't asked. The reply is then undefined, which parses to
  // no answer and leads to the derived rules without the log line about an unusable reply.
  const reply =
    measured.titles > 0 ? await run.agent.askJson("writing", writingQuestion(measured, samples)) : undefined;
  const answer = parseAgentWritingRules(reply);
  if (reply !== undefined && !answer) run.log("writing: reply had no usable rules, using derived rules");
  const learned = answer?.rules ?? deriveWritingRules(measured, samples);

  const { style } = run;
  const { rules, summary } = style.writing;
  // The whole section is replaced, so `boldLeadIns` disappears when these slides don't show the
  // habit. With nothing learned the old rules stay untouched, defaults included; otherwise only
  // the user's own are kept, behind the learned ones. An empty summary falls through to the
  // measured one, then to the old one.
  style.writing = {
    rules: learned.length > 0 ? [...learned, ...rules.filter(isUsersRule)] : rules,
    titleExamples: sampleEvenly(samples.titles, 10),
    commentaryExamples: sampleEvenly(samples.bullets, 12),
    summary: answer?.summary || writingSummary(measured) || summary,
    ...(hasBoldLeadIns(measured) && { boldLeadIns: true }),
  };
  // A tone that is already set wins over the agent's.
  if (answer && style.company.tone.length === 0) style.company.tone = answer.tone;

  const count = countNoun(learned.length, "rule");
  run.log(`writing: ${count}${answer ? "" : ", derived from the numbers"}`);
  run.setProgress("writing", 1, `${count}${answer ? "" : " (derived)"}`);
}

function isUsersRule({ id }: WritingRule): boolean {
  // The id alone decides: a default rule counts as a default even if its text was edited.
  return !id.startsWith(LEARNED_PREFIX) && !DEFAULT_WRITING_RULES.some((rule) => rule.id === id);
}

/**
 * The keys named in the reply format are the ones `parseAgentWritingRules` reads, so the two have
 * to change together. The 6-10 rules asked for stay below the twelve it keeps.
 */
function writingQuestion(measured: WritingMeasurements, { titles, bullets }: WritingSamples): string {
  const { titleWordsMean, titleWordsP90, sentence, verbFirst, withNumber, titleCase } = measured;
  const { bulletWordsMean, bulletPeriod, sourceLine } = measured;
  return [
    LEARNING_OPENINGS.writing,
    `Measured: titles average ${titleWordsMean.toFixed(1)} words (90% under ${titleWordsP90}); ${percentText(sentence)} contain a verb, ${percentText(verbFirst)} start with one, ${percentText(withNumber)} contain a number, ${percentText(titleCase)} use Title Case.`,
    `Bullets average ${bulletWordsMean.toFixed(1)} words; ${percentText(bulletPeriod)} end with a period. ${percentText(sourceLine)} of content slides have a source line.`,
    "Action titles:",
    ...titles.map((title) => `- ${title}`),
    "Commentary bullets:",
    ...bullets.map((bullet) => `- ${bullet}`),
    'Reply with one JSON object and nothing else: {"summary": string, "tone": string[], "rules": [{"rule": string, "bad": string, "good": string}]}',
    'rules: 6-10 rules that describe how THIS company writes, each checkable (length, structure, numbers, case, vocabulary, what bullets contain). "good" is a real title or bullet copied from above; "bad" is a plausible way to break the rule. summary: 2-3 plain sentences. tone: 3-5 adjectives.',
  ].join("\n");
}
