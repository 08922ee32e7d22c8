/*
 * Tests the remote judge together with its cache, against a scripted service instead of a network.
 * The fake client records each request and each wait, so the tests can check batch sizes, retries
 * and tokens without real delays. Scripted replies are used up in order, one per attempt, and
 * after them each question gets a yes.
 */
import { expect, test } from "vitest";
import { cachedAsk, JUDGE_CACHE_SIZE, stableHash } from "./judgeCache";
import type { JudgeQuestions } from "./judgeTypes";
import { createRemoteJudge, createSessionJudge, parseRetryAfter } from "./remoteJudge";

const YES = { type: "noul", noul: 1 } as const;
/**
 * The instructions start with the index, so questions differ in content and not only in id.
 * `length` pads them with question marks to test the size limits.
 */
const questions = (count: number, length = 0): JudgeQuestions =>
  Object.fromEntries(
    Array.from({ length: count }, (_, i) => [
      `q${i}`,
      { type: "noul", instructions: `${i}`.padEnd(length, "?") },
    ]),
  );

/** A service that gives the scripted replies first, and then says yes to everything. */
function scriptedService(...script: (Response | Error)[]) {
  const requests: { url: string; authorization: string; ids: string[] }[] = [];
  const waits: number[] = [];
  const client = {
    // Resolves at once and only notes the time, so retry tests don't really wait.
    sleep: async (ms: number) => void waits.push(ms),
    async fetch(url: string, { headers, body }: RequestInit) {
      const ids = Object.keys(JSON.parse(String(body)).questions);
      requests.push({ url, authorization: new Headers(headers).get("authorization") ?? "", ids });
      const reply = script.shift();
      if (reply instanceof Error) throw reply;
      return reply ?? Response.json({ answers: Object.fromEntries(ids.map((id) => [id, YES])) });
    },
  };
  return {
    requests,
    waits,
    client,
    judge: createRemoteJudge({ apiKey: "key", baseUrl: "http://ruk.test", ...client }),
  };
}

const refusal = (status: number, body = "", headers = {}) => new Response(body, { status, headers });

// One question more than 32 opens a second batch. Of five questions with 100,000 characters each,
// only two fit together, which gives 2, 2 and 1.
test.each([
  [questions(33), [32, 1]],
  [questions(5, 100_000), [2, 2, 1]],
])("questions are sent in batches that keep to the limits", async (asked, sizes) => {
  const { judge, requests } = scriptedService();
  expect(Object.keys(await judge.ask("state", asked)).sort()).toEqual(Object.keys(asked).sort());
  expect(requests.map(({ ids }) => ids.length)).toEqual(sizes);
  expect(requests[0]).toMatchObject({ url: "http://ruk.test/v1/marbelode", authorization: "Bearer key" });
});

test("nothing is sent when one question is too large", async () => {
  const { judge, requests } = scriptedService();
  await expect(judge.ask("x".repeat(120_000), questions(1))).rejects.toThrow("state_too_large");
  expect(requests).toEqual([]);
});

test("a known question isn't asked again, under whatever id and order of fields", async () => {
  const { judge, requests } = scriptedService();
  await judge.ask({ a: 1, b: 2 }, questions(1));
  // `questions(1)` holds one question whose instructions are "0", so this one has the same content
  // under another id. The state is equal too, apart from its field order.
  expect(await judge.ask({ b: 2, a: 1 }, { again: { instructions: "0", type: "noul" } })).toEqual({
    again: YES,
  });
  // Only q1 is new here. The next ask changes the state, so even q0 has to be sent again.
  await judge.ask({ a: 1, b: 2 }, questions(2));
  await judge.ask({ a: 1, b: 3 }, questions(1));
  expect(requests.map(({ ids }) => ids)).toEqual([["q0"], ["q1"], ["q0"]]);
  // Pins the hash, so that a change to the canonical text or the mixing shows up. The final 5 is
  // the length of the JSON text, quotes included.
  expect(stableHash("abc")).toBe("1ekhq7fq52bru5");
});

test("a full cache forgets its oldest answer", async () => {
  const cache = new Map(Array.from({ length: JUDGE_CACHE_SIZE }, (_, i) => [`old${i}`, YES]));
  await cachedAsk(cache, "model", "state", questions(1), async () => ({ q0: YES }));
  expect([cache.size, cache.has("old0"), cache.has("old1")]).toEqual([JUDGE_CACHE_SIZE, false, true]);
});

test("passing failures are tried again after growing waits, or as late as the service asks", async () => {
  const { judge, waits } = scriptedService(
    new Error("offline"),
    refusal(429, "", { "retry-after": "20" }),
    refusal(503),
  );
  expect(await judge.ask("state", questions(1))).toEqual({ q0: YES });
  // The first wait is 500 ms times a random factor from 0.75 to 1.25, so it is at most 125 ms off.
  // The third doubles the base twice, to 2000 ms, with a spread of 500.
  expect(Math.abs(waits[0] - 500)).toBeLessThanOrEqual(125);
  // A wait that the service asks for is kept exactly, without the random factor.
  expect(waits[1]).toBe(20_000);
  expect(Math.abs(waits[2] - 2000)).toBeLessThanOrEqual(500);
  expect(["", "soon", "-3", "Thu, 01 Jan 1970 00:00:00 GMT"].map(parseRetryAfter)).toEqual([
    undefined,
    undefined,
    0,
    0,
  ]);
});

// Each reply is a function because a response's body can be read only once, and every attempt
// needs a fresh one. Rows with 4 attempts are the passing failures, which use up the default
// number of attempts.
test.each([
  [() => refusal(400, "bad"), { message: "Ruk 400: bad", code: undefined }, 1],
  [() => refusal(402), { message: "Ruk 402", code: "billing" }, 1],
  [() => refusal(500, "billing_error"), { code: "billing" }, 1],
  [() => refusal(403), { code: "auth" }, 1],
  [() => refusal(503, '{"error":"judge_unavailable"}'), { code: "unavailable", status: 503 }, 1],
  [() => refusal(502, "judge_network"), { code: "network" }, 4],
  [() => new Error("offline"), { message: "offline", code: "network" }, 4],
  [() => Response.json({}), { message: 'Ruk returned no answer for "q0"', status: 502 }, 1],
])("failure %# ends the ask with %o after %i attempts", async (reply, error, attempts) => {
  const { judge, requests, waits } = scriptedService(reply(), reply(), reply(), reply());
  await expect(judge.ask("state", questions(1))).rejects.toMatchObject(error);
  // There is one wait fewer than attempts, because the last failure is thrown without waiting.
  expect([requests.length, waits.length]).toEqual([attempts, attempts - 1]);
});

test("the session judge sends the token of the moment, and nothing without one", async () => {
  const { client, requests } = scriptedService(refusal(500));
  const tokens = ["first", "renewed"];
  const judge = createSessionJudge({
    ...client,
    url: "/api/judge",
    // The first ask uses up both tokens, one for the 500 and one for the retry. The second ask
    // then gets null and never reaches the service.
    token: async () => tokens.shift() ?? null,
    available: () => tokens.length > 0,
  });
  await judge.ask("state", questions(1));
  // Another state is needed here, since the cache would answer the first one without asking for a
  // token.
  await expect(judge.ask("other", questions(1))).rejects.toMatchObject({
    message: "Ruk 401: not signed in",
    code: "auth",
  });
  expect(requests.map(({ authorization }) => authorization)).toEqual(["Bearer first", "Bearer renewed"]);
  expect(judge.available).toBe(false);
});
