import { type ChoiceAnswer, type ChoiceQuestion, isJudgeUnavailable, type Judge } from "../judge/judgeTypes";

/** The answers by question id. Without a judge, or if it fails, the result is empty: every caller has a default. */
export async function askChoices(
  judge: Judge | undefined,
  state: unknown,
  questions: ReadonlyMap<string, ChoiceQuestion>,
): Promise<Map<string, ChoiceAnswer>> {
  const choices = new Map<string, ChoiceAnswer>();
  if (!judge?.available || questions.size === 0) return choices;
  try {
    for (const [id, answer] of Object.entries(await judge.ask(state, Object.fromEntries(questions)))) {
      if (answer?.type === "choice") choices.set(id, answer);
    }
  } catch (error) {
    if (!isJudgeUnavailable(error)) console.warn("[matching] the judge gave no answer:", error);
  }
  return choices;
}
