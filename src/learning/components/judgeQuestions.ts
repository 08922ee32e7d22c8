// Asks the judge about candidates. If a request fails, its questions stay unanswered.

import { errorMessage } from "../../base/errorMessage";
import { createPause } from "../../base/pause";
import {
  type ChoiceAnswer,
  type ChoiceQuestion,
  isJudgeUnavailable,
  type Judge,
  type JudgeQuestions,
} from "../../composition/judge/judgeTypes";
import { getKind } from "../../deck/components/kinds";
import type { Description } from "./describeCandidate";

export interface CandidateTask {
  id: string;
  /** Called when the task's turn comes: describing thousands of candidates at once would block the page. */
  describe(): Description;
  question(subject: string): ChoiceQuestion;
}

/** An answer with at least this confidence is accepted without a second question. */
export const ACCEPT_CONFIDENCE = 0.6;
const JUDGE_CONCURRENCY = 8;
const AGENT_BATCH = 10;

/** The answers by task id. `onAnswer` is called for each task, even without an answer. */
export async function askCandidateQuestions(
  judge: Judge,
  tasks: readonly CandidateTask[],
  onAnswer: () => void,
): Promise<Map<string, ChoiceAnswer>> {
  const pause = createPause();
  const answers = new Map<string, ChoiceAnswer>();
  let next = 0;
  async function work() {
    while (next < tasks.length && judge.available) {
      // The judge may switch to the agent after any question.
      const isAgent = judge.name === "agent";
      const batch = tasks.slice(next, next + (isAgent ? AGENT_BATCH : 1));
      next += batch.length;
      const given = await (isAgent ? askBatch(judge, batch) : askOne(judge, batch[0]));
      for (const { id } of batch) {
        const answer = given.get(isAgent ? id : "q");
        if (answer) answers.set(id, answer);
        onAnswer();
      }
      await pause();
    }
  }
  await Promise.all(Array.from({ length: JUDGE_CONCURRENCY }, work));
  return answers;
}

/** The choice answers by question id. */
export async function askChoices(
  judge: Judge,
  state: unknown,
  questions: JudgeQuestions,
): Promise<Map<string, ChoiceAnswer>> {
  try {
    const answers = Object.entries(await judge.ask(state, questions));
    return new Map(
      answers.flatMap(([id, answer]) => (answer?.type === "choice" ? [[id, answer] as const] : [])),
    );
  } catch (error) {
    if (!isJudgeUnavailable(error))
      console.warn("[style learning] the judge gave no answer:", errorMessage(error));
    return new Map();
  }
}

/** The most likely component kinds of an answer, the likeliest first. */
export function topChoices(answer: ChoiceAnswer | undefined, count: number): string[] {
  return Object.entries(answer?.probabilities ?? {})
    .filter(([id]) => getKind(id))
    .sort((a, b) => b[1] - a[1])
    .slice(0, count)
    .map(([id]) => id);
}

function askOne(judge: Judge, task: CandidateTask) {
  return askChoices(judge, { candidate: task.describe() }, { q: task.question("`candidate`") });
}

function askBatch(judge: Judge, batch: readonly CandidateTask[]) {
  const questions = batch.map(({ id, question }, i) => [id, question(`\`candidates[${i}]\``)]);
  return askChoices(
    judge,
    { candidates: batch.map((task) => task.describe()) },
    Object.fromEntries(questions),
  );
}
