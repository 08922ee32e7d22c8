/*
 * Two judges that need no service or agent. One refuses each ask; the other derives its answers
 * from the questions alone, so equal questions get equal answers whatever the state.
 */
import { maxBy } from "../../base/lists";
import { choiceAnswer, scoreAnswer } from "./judgePrompt";
import {
  type ChoiceQuestion,
  JUDGE_UNAVAILABLE,
  type Judge,
  type JudgeAnswer,
  JudgeError,
  type JudgeQuestion,
  judgeText,
} from "./judgeTypes";

export const noJudge: Judge = {
  name: "none",
  available: false,
  // Rejects instead of throwing, so callers handle it like any other failed ask.
  ask: () => Promise.reject(new JudgeError(JUDGE_UNAVAILABLE)),
};

/** Serves beside the relay's mock agent, without any service. */
export const mockJudge: Judge = {
  name: "ruk",
  available: true,
  ask: async (_state, questions) =>
    Object.fromEntries(Object.entries(questions).map(([id, question]) => [id, mockAnswer(question)])),
};

function mockAnswer(question: JudgeQuestion): JudgeAnswer {
  if (question.type === "noul") return { type: "noul", noul: 0.5 };
  // The middle of the scale, which may fall between two levels: four criteria give 1.5.
  if (question.type === "score") return scoreAnswer(question.criteria, (question.criteria.length - 1) / 2);
  return choiceAnswer(Object.keys(question.criteria), mockChoice(question));
}

/** The option whose description shares the most words with the slide. */
function mockChoice({ instructions, criteria }: ChoiceQuestion): string {
  // Without a slide no words are shared, all counts are zero and the first option is taken.
  const slideWords = longWords(typeof instructions === "string" ? undefined : instructions.slide);
  const sharedCount = (option: string) =>
    [...longWords(criteria[option])].filter((word) => slideWords.has(word)).length;
  return maxBy(Object.keys(criteria), sharedCount) ?? "";
}

function longWords(value: unknown): Set<string> {
  // `match` returns null when no word has four letters, and a Set built from null is empty.
  return new Set(
    judgeText(value)
      .toLowerCase()
      .match(/[a-z]{4,}/g),
  );
}
