/*
 * Stands in for a judge in tests: a given function weighs the options of each choice question, and
 * the likeliest option becomes the answer, with its probability as the confidence.
 */
import { maxBy } from "../base/lists";
import type { Judge, JudgeAnswers } from "../composition/judge/judgeTypes";

/** A judge that answers choice questions with the probabilities that `weigh` returns, and no others. */
export function choosingJudge(weigh: (options: string[], state: unknown) => Record<string, number>): Judge {
  return {
    name: "ruk",
    available: true,
    async ask(state, questions) {
      const answers: JudgeAnswers = {};
      for (const [id, question] of Object.entries(questions)) {
        if (question.type !== "choice") continue;
        const probabilities = weigh(Object.keys(question.criteria), state);
        // Weights of 0.7 and 0.3 give the first option with confidence 0.7.
        const [choice, confidence] = maxBy(
          Object.entries(probabilities),
          ([, probability]) => probability,
        ) ?? ["", 0];
        answers[id] = { type: "choice", choice, probabilities, confidence };
      }
      return answers;
    },
  };
}
