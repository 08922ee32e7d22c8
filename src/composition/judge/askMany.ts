import { inParallel } from "../../base/inParallel";
import { chunksOf } from "../../base/lists";
import { type Judge, type JudgeAnswer, type JudgeQuestion, questionAboutItem } from "./judgeTypes";

export interface JudgeItem {
  id: string;
  state: unknown;
  question: JudgeQuestion;
}

export interface AskManyOptions {
  concurrency?: number;
  /** Called once for each item, even without an answer. */
  onAnswer?(id: string, answer: JudgeAnswer | undefined): void;
}

export const ITEMS_PER_AGENT_ASK = 10;

/** The answers by item id. A service is asked item by item, an agent about several at once. Rejects when an ask fails. */
export async function askMany(
  judge: Judge,
  items: readonly JudgeItem[],
  { concurrency = 6, onAnswer }: AskManyOptions = {},
): Promise<Map<string, JudgeAnswer>> {
  const answers = new Map<string, JudgeAnswer>();
  function record(id: string, answer: JudgeAnswer | undefined) {
    if (answer) answers.set(id, answer);
    onAnswer?.(id, answer);
  }

  const forAgent: JudgeItem[] = [];
  await inParallel(items, concurrency, async (item) => {
    const { id, state, question } = item;
    if (judge.name === "agent") forAgent.push(item);
    else record(id, (await judge.ask(state, { [id]: question }))[id]);
  });
  // Asked at the same time, groups share runs.
  await inParallel(chunksOf(forAgent, ITEMS_PER_AGENT_ASK), concurrency, async (group) => {
    const states = Object.fromEntries(group.map(({ id, state }) => [id, state]));
    const questions = Object.fromEntries(
      group.map(({ id, question }) => [id, questionAboutItem(question, id)]),
    );
    const given = await judge.ask({ items: states }, questions);
    for (const { id } of group) record(id, given[id]);
  });
  return answers;
}
