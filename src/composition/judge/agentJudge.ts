/*
 * Turns single asks into as few agent runs as the limits allow. Questions the cache can't answer
 * wait in a queue; a timer then empties it, packs neighbouring asks into groups and sends one
 * prompt per group. The reply is split again, and each ask's own promise is settled.
 */
import { cachedAsk, type JudgeCache } from "./judgeCache";
import { judgePrompt, parseJudgeAnswers } from "./judgePrompt";
import { type Judge, type JudgeAnswers, type JudgeQuestions, questionAboutItem } from "./judgeTypes";

/** Asks that arrive within this time share their prompts. */
const AGENT_JUDGE_DELAY_MS = 30;
const AGENT_JUDGE_MAX_QUESTIONS = 20;

/** Resolves with the agent's reply to a prompt. */
type AskText = (prompt: string) => Promise<string>;

interface QueuedAsk {
  state: unknown;
  questions: JudgeQuestions;
  done(answers: JudgeAnswers): void;
  fail(error: unknown): void;
}

/** A judge that asks the user's agent. Runs are slow and cost money, so it combines questions. */
export function createAgentJudge(
  askText: AskText,
  { cache = new Map() }: { cache?: JudgeCache } = {},
): Judge {
  const queue: QueuedAsk[] = [];

  function flush() {
    // `splice(0)` empties the queue, so the next ask to arrive starts a new timer.
    for (const group of groupAsks(queue.splice(0))) {
      sendGroup(askText, group).catch((error) => {
        for (const { fail } of group) fail(error);
      });
    }
  }

  return {
    name: "agent",
    available: true,
    ask: (state, questions) =>
      cachedAsk(
        cache,
        "agent",
        state,
        questions,
        (missing) =>
          new Promise((done, fail) => {
            // Only the first ask in an empty queue sets the timer; later ones join without
            // prolonging the wait.
            if (queue.length === 0) setTimeout(flush, AGENT_JUDGE_DELAY_MS);
            queue.push({ state, questions: missing, done, fail });
          }),
      ),
  };
}

function groupAsks(asks: readonly QueuedAsk[]): QueuedAsk[][] {
  const groups: { asks: QueuedAsk[]; count: number }[] = [];
  for (const ask of asks) {
    const count = Object.keys(ask.questions).length;
    const open = groups.at(-1);
    // Only the last group is tried, which keeps the order. An ask is never split: one with 25
    // questions exceeds the limit in a group of its own.
    if (open && open.count + count <= AGENT_JUDGE_MAX_QUESTIONS) {
      open.asks.push(ask);
      open.count += count;
    } else groups.push({ asks: [ask], count });
  }
  return groups.map((group) => group.asks);
}

async function sendGroup(askText: AskText, group: readonly QueuedAsk[]): Promise<void> {
  if (group.length === 1) {
    const [{ state, questions, done }] = group;
    done(parseJudgeAnswers(await askText(judgePrompt(state, questions)), questions));
    return;
  }
  // Different asks may use the same question ids, so position n prefixes them: "q0" of the second
  // ask becomes "j1:q0".
  const items = Object.fromEntries(group.map(({ state }, n) => [`j${n}`, state]));
  const combined = group.flatMap(({ questions }, n) =>
    Object.entries(questions).map(([id, question]) => [`j${n}:${id}`, questionAboutItem(question, `j${n}`)]),
  );
  const reply = await askText(judgePrompt({ items }, Object.fromEntries(combined)));
  for (const [n, { questions, done }] of group.entries())
    done(parseJudgeAnswers(reply, questions, (id) => `j${n}:${id}`));
}
