import { JudgeError, type JudgeQuestion, type JudgeQuestions, judgeText } from "./judgeTypes";

export const JUDGE_MAX_QUESTIONS = 32;
/** Estimated tokens of one request. */
const JUDGE_TOTAL_BUDGET = 60_000;
/** Estimated tokens of the state with any single question. */
const JUDGE_LONGEST_BUDGET = 30_000;

interface BatchLimits {
  maxQuestions?: number;
  totalBudget?: number;
  longestBudget?: number;
}

/** The questions, in order, cut into requests that the service accepts. Throws when one fits into none. */
export function batchQuestions(
  state: unknown,
  questions: JudgeQuestions,
  {
    maxQuestions = JUDGE_MAX_QUESTIONS,
    totalBudget = JUDGE_TOTAL_BUDGET,
    longestBudget = JUDGE_LONGEST_BUDGET,
  }: BatchLimits = {},
): JudgeQuestions[] {
  const stateCost = estimateTokens(state);
  const batches: { entries: [string, JudgeQuestion][]; cost: number }[] = [];
  for (const [id, question] of Object.entries(questions)) {
    const cost = estimateTokens(question) + estimateTokens(id);
    if (stateCost + cost > Math.min(longestBudget, totalBudget)) throw new JudgeError("state_too_large");
    const open = batches.at(-1);
    if (open && open.entries.length < maxQuestions && open.cost + cost <= totalBudget) {
      open.entries.push([id, question]);
      open.cost += cost;
    } else batches.push({ entries: [[id, question]], cost: stateCost + cost });
  }
  return batches.map(({ entries }) => Object.fromEntries(entries));
}

function estimateTokens(value: unknown): number {
  return Math.ceil(judgeText(value).length / 4);
}
