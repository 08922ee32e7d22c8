/*
 * Checks how questions to an agent cope with prose, broken JSON and errors, using an agent that
 * plays back a list of replies and records its prompts and log lines.
 */
import { expect, test } from "vitest";
import { AgentQuestions, extractJson } from "./agentQuestions";

function scripted(...replies: (string | Error)[]) {
  const prompts: string[] = [];
  const log: string[] = [];
  async function ask(prompt: string) {
    // push returns the new length, so the first prompt takes reply 0. An Error in the list is
    // thrown, as by an agent that fails.
    const reply = replies[prompts.push(prompt) - 1];
    if (reply instanceof Error) throw reply;
    return reply;
  }
  return { questions: new AgentQuestions({ ask }, (line) => log.push(line)), prompts, log };
}

// The fenced block wins over the valid [1] before it, and a fence without JSON falls back to the
// whole text. A cut-off outer object yields its complete inner one, and a bare number doesn't
// count.
test.each([
  ['As [requested] here: {"a": 1}. Bye', { a: 1 }],
  ['Not [1] but\n```JSON\n[{"a": 2}]\n```', [{ a: 2 }]],
  ['```\nno value\n``` but {"a": 3}', { a: 3 }],
  ['{"a": "a } and a \\" inside"}', { a: 'a } and a " inside' }],
  ['{"cut": {"a": 4}', { a: 4 }],
  ["42", undefined],
])("the JSON in %j", (reply, value) => {
  expect(extractJson(reply)).toEqual(value);
});

test("a reply without JSON is asked for once more, with a reminder", async () => {
  // Question a uses up the first two replies and b the other two, hence 4 calls.
  const { questions, prompts, log } = scripted("Sorry", "[1]", "No", "Never");
  expect(await questions.askJson("a", "Q")).toEqual([1]);
  expect(await questions.askJson("b", "Q")).toBeUndefined();

  expect(prompts[1]).toBe("Q\n\nYour last reply was not valid JSON. Reply with the JSON only.");
  expect(log).toEqual([
    "a: reply was not JSON, asking again",
    "b: reply was not JSON, asking again",
    "b: reply was not JSON",
  ]);
  expect([questions.calls, questions.isLive]).toEqual([4, true]);
});

test("two failures in a row drop the agent; an answer in between starts the count again, prose in place of JSON doesn't", async () => {
  const down = new Error("Down");
  // The error count goes 1, back to 0 after "Fine", then 1. "Prose" leaves it at 1, and the
  // repeated question of d fails and makes it 2. Question e then never reaches the agent, so calls
  // stays at 5.
  const { questions, log } = scripted(down, "Fine", down, "Prose", down);
  expect(await questions.askJson("a", "Q")).toBeUndefined();
  expect(await questions.askText("b", "Q")).toBe("Fine");
  expect(await questions.askText("c", "Q")).toBe("");
  expect(questions.isLive).toBe(true);
  await questions.askJson("d", "Q");
  await questions.askJson("e", "Q");

  expect(log.slice(-2)).toEqual([
    "d: agent error: Down",
    "agent stopped after repeated errors, continuing without it",
  ]);
  expect(questions).toMatchObject({ isLive: false, wasGiven: true, calls: 5 });
});
