// Finds the component kind of each class: the judge is asked, and asked again if it is unsure; the agent gets the rest.

import { fieldsOf } from "../../base/fieldsOf";
import { createPause } from "../../base/pause";
import type { Judge } from "../../composition/judge/judgeTypes";
import { COMPONENT_KINDS, getKind } from "../../deck/components/kinds";
import { type AskAgent, askAgentForJson } from "./agentReply";
import type { CongruenceClass } from "./congruence";
import { describeCandidate } from "./describeCandidate";
import { ACCEPT_CONFIDENCE, askCandidateQuestions, topChoices } from "./judgeQuestions";
import { kindQuestion, narrowingQuestion } from "./judgeVocabulary";

export interface Verdict {
  /** A judge may name one that doesn't exist. */
  kind: string;
  /**
   * The judge's own figure for "choice" and "narrowed", the constant `AGENT_CONFIDENCE` for the
   * agent, and 0 while unsettled. `slideInstances` ranks overlapping candidates by it, so it
   * matters beyond this step.
   */
  confidence: number;
  /** How the kind was found: by the judge's first or second answer, by the agent, or not at all. */
  how: "choice" | "narrowed" | "dovrant" | "dropped";
}

export type JudgedClass = CongruenceClass & Verdict;

export interface SettleOptions {
  ask: AskAgent | undefined;
  log(line: string): void;
  /** Called for each question that the judge was asked. */
  onAnswer(): void;
}

/** The initial verdict of a class. */
export const UNSETTLED: Verdict = { kind: "decoration", confidence: 0, how: "dropped" };

const NARROW_CONFIDENCE = 0.5;
const AGENT_CONFIDENCE = 0.55;
const LIKELY_KINDS = 3;

/** Writes the verdicts into the classes. Returns false, without any verdict, if the judge answered no question. */
export async function settleKinds(
  classes: readonly JudgedClass[],
  judge: Judge,
  { ask, log, onAnswer }: SettleOptions,
): Promise<boolean> {
  // A function rather than a list, because the open classes shrink as verdicts are written. It
  // goes by `how`, so classes have to arrive with the `UNSETTLED` verdict: one with another `how`
  // would reach neither the second question nor the agent.
  const openClasses = () => classes.filter(({ how }) => how === "dropped");
  const firstTasks = classes.map((cls) => ({
    id: `c${cls.id}`,
    describe: () => describe(cls),
    question: kindQuestion,
  }));
  const first = await askCandidateQuestions(judge, firstTasks, onAnswer);
  // Without a single answer, going on makes sense only if there is an agent and the judge still
  // counts as available; the agent then gets all the classes. An empty list of classes isn't a
  // failure.
  if (classes.length > 0 && first.size === 0 && !(ask && judge.available)) return false;
  for (const cls of classes) {
    const answer = first.get(`c${cls.id}`);
    if (answer && answer.confidence >= ACCEPT_CONFIDENCE)
      settle(cls, answer.choice, answer.confidence, "choice");
  }
  // Fixed here, before the second round, so that the log line, the narrowing tasks and the loop
  // over their answers all refer to the same classes.
  const uncertain = openClasses();
  log(
    `${classes.length - uncertain.length} accepted at confidence >= ${ACCEPT_CONFIDENCE}, ${uncertain.length} uncertain`,
  );

  const likelyKinds = ({ id }: JudgedClass) => topChoices(first.get(`c${id}`), LIKELY_KINDS);
  // Narrowing needs at least two likely kinds to choose between. Classes with fewer skip the
  // second question and stay open for the agent.
  const narrowingTasks = uncertain
    .filter((cls) => likelyKinds(cls).length >= 2)
    .map((cls) => ({
      id: `n${cls.id}`,
      describe: () => describe(cls),
      // "none" is offered as well, so the judge isn't forced to pick a kind. If it chooses "none"
      // with enough confidence, that settles the class too, and the agent doesn't see it.
      question: (subject: string) => narrowingQuestion(subject, [...likelyKinds(cls), "none"]),
    }));
  const second = await askCandidateQuestions(judge, narrowingTasks, onAnswer);
  for (const cls of uncertain) {
    const answer = second.get(`n${cls.id}`);
    if (answer && answer.confidence >= NARROW_CONFIDENCE)
      settle(cls, answer.choice, answer.confidence, "narrowed");
  }

  if (ask) await settleByAgent(openClasses(), likelyKinds, ask);
  // Success means that the judge answered in the first round or that at least one class was
  // settled. If the judge gave no answer and the agent settled 2 of 10 classes, 8 < 10 gives true.
  // If the agent settled none, the result is false and the classes still hold their initial
  // verdicts.
  return classes.length === 0 || first.size > 0 || openClasses().length < classes.length;
}

async function settleByAgent(
  classes: readonly JudgedClass[],
  likelyKinds: (cls: JudgedClass) => string[],
  ask: AskAgent,
): Promise<void> {
  if (classes.length === 0) return;
  const pause = createPause();
  const candidates = [];
  for (const cls of classes) {
    await pause();
    // The likely kinds from the judge's first answer go along as a hint; the agent may reply with
    // a kind outside them.
    candidates.push({ id: `c${cls.id}`, likely: likelyKinds(cls), ...describe(cls) });
  }
  const kinds = Object.fromEntries(COMPONENT_KINDS.map(({ id, description }) => [id, description]));
  const reply = await askAgentForJson(ask, [
    "Classify each candidate slide part into one reusable component kind, or `none` when it is not a reusable part (running text, chart labels, a one-off drawing). Judge by construction first.",
    `Kinds: ${JSON.stringify(kinds)}`,
    `Candidates: ${JSON.stringify(candidates)}`,
    'Reply with one JSON object mapping each candidate id to a kind id, for example {"c3":"tag-pill","c9":"none"}. Nothing else.',
  ]);
  const given = fieldsOf(reply);
  for (const cls of classes) {
    const kind = given[`c${cls.id}`];
    // A class stays "dropped" if the reply lacks its id, gives something other than a string or
    // names a kind that `getKind` doesn't know. The agent states no confidence, so a fixed one is
    // used.
    if (typeof kind === "string" && getKind(kind)) settle(cls, kind, AGENT_CONFIDENCE, "dovrant");
  }
}

function describe({ rep, slides }: CongruenceClass) {
  return describeCandidate(rep, slides);
}

/**
 * Changes the class object itself. Candidates that refer to the same object therefore see the
 * verdict without being rebuilt.
 */
function settle(cls: JudgedClass, kind: string, confidence: number, how: Verdict["how"]): void {
  Object.assign(cls, { kind, confidence, how });
}
