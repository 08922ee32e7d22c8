/*
 * Tests the judges together: how replies are parsed, how the agent judge combines and caches asks,
 * how the fallback takes over, and how many items are spread over asks. No real service or agent
 * runs. A scripted `askText` reads the question ids back out of the prompt it is given, and a
 * failing judge plays through a list of outcomes, so the prompts sent and the answers returned
 * show which path an ask took.
 */
import { expect, test, vi } from "vitest";
import { createAgentJudge } from "./agentJudge";
import { askMany } from "./askMany";
import { withJudgeFallback } from "./fallbackJudge";
import { mockJudge } from "./fixedJudges";
import { extractJsonObject, judgePrompt, parseJudgeAnswer } from "./judgePrompt";
import { type Judge, JudgeError, type JudgeErrorCode, type JudgeQuestion } from "./judgeTypes";

const choice: JudgeQuestion = {
  type: "choice",
  instructions: "Which?",
  criteria: { cover: "Title page", agenda: "List of sections" },
};
const noul: JudgeQuestion = { type: "noul", instructions: "Is it?" };
const score: JudgeQuestion = {
  type: "score",
  instructions: "How well?",
  criteria: ["bad", "fair", "good", "best"],
};
const several = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, i) => [`q${i}`, { ...noul, instructions: `${i}` }]));
/**
 * Relies on the questions being the last part of a prompt, as JSON after the "Questions:" line.
 */
const askedIds = (prompt: string) => Object.keys(JSON.parse(prompt.split("Questions:\n")[1]));

/** An agent that says yes to everything but the questions of the second item in a combined prompt. */
function scriptedAgent() {
  // The prefix "j1:" exists only in combined prompts. An ask that travels alone keeps its plain
  // ids and gets yes throughout. The leading "Sure:" makes each reply need its JSON extracted from
  // prose.
  const askText = vi.fn(
    async (prompt: string) =>
      `Sure: ${JSON.stringify(Object.fromEntries(askedIds(prompt).map((id) => [id, !id.startsWith("j1:")])))}`,
  );
  return {
    judge: createAgentJudge(askText),
    askText,
    prompts: () => askText.mock.calls.map(([prompt]) => prompt),
  };
}

// Numbers beyond the range are clamped: 1.7 becomes 1, and 7 becomes 3, the last index of four
// criteria. A score of 1.5 puts its whole probability on level 2. Replies that fit no answer give
// undefined, not a default.
test.each<[JudgeQuestion, unknown, object | undefined]>([
  [choice, " Cover ", { choice: "cover", probabilities: { cover: 1, agenda: 0 } }],
  [choice, { answer: "agenda" }, { choice: "agenda" }],
  [choice, "table", undefined],
  [noul, "YES", { noul: 1 }],
  [noul, false, { noul: 0 }],
  [noul, "0.8", { noul: 0.8 }],
  [noul, { noul: 1.7 }, { noul: 1 }],
  [noul, null, undefined],
  [noul, "", undefined],
  [noul, "maybe", undefined],
  [score, 7, { score: 3 }],
  [score, "1.5", { score: 1.5, probabilities: { 1: 0, 2: 1 }, legend: { 2: "good" } }],
  [score, true, undefined],
])("reply %# is read leniently", (question, raw, expected) => {
  const answer = parseJudgeAnswer(question, raw);
  if (expected) expect(answer).toMatchObject(expected);
  else expect(answer).toBeUndefined();
});

test("the first record of a reply is found past prose braces and with braces in its strings", () => {
  // Neither "{this}" nor the unclosed "{open:" parses, so the search must go on past both. The
  // escaped quote and the brace inside "k" must not end the record early, and the later record is
  // ignored.
  expect(
    extractJsonObject('For {this} and {open: ```{"k": "a \\" }", "n": {"m": 1}}``` {"late": 1}'),
  ).toEqual({ k: 'a " }', n: { m: 1 } });
  expect(extractJsonObject("[1] none")).toBeUndefined();
});

test("asks of the same moment share a prompt of up to 20 questions, and each gets its own answers", async () => {
  const { judge, prompts } = scriptedAgent();
  // The first three asks make 15 questions; 12 more would exceed 20, so the fourth ask gets its
  // own prompt and keeps plain ids such as "q11".
  const answers = await Promise.all([5, 5, 5, 12].map((count, i) => judge.ask(`state ${i}`, several(count))));
  expect(answers.map(({ q0 }) => q0)).toMatchObject([{ noul: 1 }, { noul: 0 }, { noul: 1 }, { noul: 1 }]);
  expect(prompts().map((prompt) => askedIds(prompt).at(-1))).toEqual(["j2:q4", "q11"]);
  expect(prompts()[0]).toContain('State:\n{"items":{"j0":"state 0","j1":"state 1","j2":"state 2"}}');
  // Same state and questions as the second ask, so the cache answers and the prompt count stays at
  // 2.
  await judge.ask("state 1", several(5));
  expect(prompts()).toHaveLength(2);
});

test("options and rules that many questions share stand in the prompt once", () => {
  const criteria = { cover: "A page with the title. ".repeat(10), agenda: "A list" };
  const rules = "Judge by its construction. ".repeat(10);
  const about = (item: string): JudgeQuestion => ({
    type: "choice",
    instructions: { item, rules },
    criteria,
  });
  const prompt = judgePrompt("state", { a: about("a"), b: about("b") });
  const { a, b } = JSON.parse(prompt.split("Questions:\n")[1]);

  expect(a).toMatchObject({ instructions: { item: "a", rules }, options: criteria });
  // Only the repeated rules and options become references to "a"; `item` differs between the
  // questions and stays in full.
  expect(b).toMatchObject({
    instructions: { item: "b", rules: 'the same rules as in "a"' },
    options: 'the same options as in "a"',
  });
});

test("a failed run fails only its own asks, and what wasn't answered is asked again", async () => {
  const { judge, askText } = scriptedAgent();
  // Two asks of 12 questions don't fit into one prompt, so there are two runs: the first rejects,
  // the second replies without any JSON and resolves to an empty record.
  askText.mockRejectedValueOnce(new Error("limit")).mockResolvedValueOnce("I can't tell.");
  const settled = await Promise.allSettled([judge.ask("a", several(12)), judge.ask("b", several(12))]);
  expect(settled).toEqual([
    { status: "rejected", reason: new Error("limit") },
    { status: "fulfilled", value: {} },
  ]);
  // The unanswered question was not cached, so it reaches the agent again, which now gives its
  // scripted yes.
  expect((await judge.ask("b", several(1))).q0).toMatchObject({ noul: 1 });
});

/** A service that fails with these codes in turn, and answers at "ok". */
function failingJudge(outcomes: (JudgeErrorCode | "ok" | "other")[]): Judge {
  return {
    ...mockJudge,
    async ask(state, questions) {
      // Takes outcomes off the given array, so callers pass a copy if they still need the list.
      // Once it is empty, each ask succeeds.
      const outcome = outcomes.shift() ?? "ok";
      if (outcome === "ok") return mockJudge.ask(state, questions);
      // "other" yields a JudgeError without a code, which never causes a switch.
      throw new JudgeError(outcome, undefined, outcome === "other" ? undefined : outcome);
    },
  };
}

// Billing switches at once, and the same ask is already answered by the agent. Network failures
// switch at the third in a row: the "ok" after the first two resets the count, so three more are
// needed.
test.each<[Parameters<typeof failingJudge>[0], string, JudgeErrorCode]>([
  [["other", "ok", "billing", "ok"], "fail primary agent agent", "billing"],
  [
    ["network", "network", "ok", "network", "network", "network"],
    "fail fail primary fail fail agent",
    "network",
  ],
])("after %o the fallback answers for good", async (outcomes, expected, reason) => {
  const onSwitch = vi.fn();
  const judge = withJudgeFallback(failingJudge([...outcomes]), scriptedAgent().judge, onSwitch);
  const seen: string[] = [];
  for (const _ of outcomes) {
    // The value tells who answered: the mock judge gives 0.5 and the scripted agent 1.
    const answered = judge
      .ask("state", { q: noul })
      .then(({ q }) => (q?.type === "noul" && q.noul === 1 ? "agent" : "primary"));
    seen.push(await answered.catch(() => "fail"));
  }
  expect(seen.join(" ")).toBe(expected);
  expect([judge.name, judge.switched, onSwitch.mock.calls]).toEqual(["agent", reason, [[reason]]]);
});

test("many items go to a service one by one, and in tens once the agent has taken over", async () => {
  const agent = scriptedAgent();
  const judge = withJudgeFallback(failingJudge(["ok", "ok", "unavailable"]), agent.judge);
  const items = Array.from({ length: 28 }, (_, i) => ({ id: `item${i}`, state: i, question: noul }));
  const onAnswer = vi.fn();
  expect((await askMany(judge, items, { concurrency: 1, onAnswer })).size).toBe(28);
  // Two items are answered by the service. The third fails there and goes to the agent alone, and
  // the remaining 25 follow as 10, 10 and 5. With a concurrency of 1 the groups are asked in turn;
  // at the same time, two tens would share one prompt of 20.
  expect(agent.prompts().map((prompt) => askedIds(prompt).length)).toEqual([1, 10, 10, 5]);
  expect(onAnswer).toHaveBeenCalledTimes(28);
});

test("the mock judge picks the option that shares words with the slide, else the first", async () => {
  // "sections" occurs in the heading and in the description of "agenda". The plain `choice` has no
  // slide, so its options tie at zero and the first wins.
  const aboutSlide = { ...choice, instructions: { slide: { heading: "Our sections" } } };
  expect(await mockJudge.ask({}, { aboutSlide, choice, score })).toMatchObject({
    aboutSlide: { choice: "agenda" },
    choice: { choice: "cover" },
    score: { score: 1.5 },
  });
});
