/*
 * Drives runs from request to last event through a test relay, with a provider that does nothing
 * by itself. Each call of the provider lands in `calls` and stays open until the test finishes it,
 * fails it or stops its run, so a test controls what overlaps. `begin` starts a run and waits for
 * its call; `finish` ends it and returns the last event. Relay, client and `calls` are new for
 * each test, and long timeouts are fired by hand through the spy on `setTimeout`.
 */
import { once } from "node:events";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { textResult } from "../../agent/tools/toolTypes";
import { agentRow, startTestRelay, type TestClient, type TestRelay } from "../../testing/testRelay";
import type { AgentProvider, ProviderContext, ProviderEmit, ProviderResult } from "./providerContract";

const MINUTE = 60_000;
const PIXEL = { mimeType: "image/png", data: "AAAA" } as const;

/** A provider's call, which the test finishes. It also ends when its run is stopped. */
interface Called {
  ctx: ProviderContext;
  emit: ProviderEmit;
  finish(result?: Partial<ProviderResult>): void;
  fail(error: Error): void;
}

let relay: TestRelay;
let client: TestClient;
let calls: Called[];
const onEvent = vi.fn();

/**
 * Ending on abort lets a stopped run give its slot back. A promise settles once, so the abort that
 * follows a normal end doesn't replace the result that the test gave.
 */
const provider: AgentProvider = (ctx, emit) =>
  new Promise((resolve, fail) => {
    const finish: Called["finish"] = (result) => resolve({ text: "Answer", ...result });
    calls.push({ ctx, emit, finish, fail });
    void once(ctx.signal, "abort").then(() => finish());
  });

beforeEach(async () => {
  calls = [];
  onEvent.mockClear();
  // The spy passes calls on, so timers still run, and keeps a record for `fireTimer`. It is set
  // before the relay starts, so that the relay's timers are recorded from the beginning.
  vi.spyOn(globalThis, "setTimeout");
  const providers = { claude: provider, codex: provider };
  relay = await startTestRelay({ detect: async () => [agentRow("claude")], providers, onEvent });
  // Returning null leaves an action unanswered, so each test decides how an open tool call ends.
  client = await relay.connect({ perform: () => null });
});

afterEach(async () => {
  // Also takes back the date that `vi.setSystemTime` has set in a test.
  vi.useRealTimers();
  vi.restoreAllMocks();
  await relay.close();
});

/**
 * The request returns before the provider is called, hence the wait. A run that stays queued would
 * use up the 20 seconds; tests that queue runs call `start` directly.
 */
async function begin(request: Parameters<TestClient["start"]>[0] = {}, by = client): Promise<Called> {
  const runId = await by.start(request);
  return vi.waitUntil(() => calls.find(({ ctx }) => ctx.runId === runId), { interval: 5, timeout: 20_000 });
}

/**
 * Reads the events of the shared client, so it doesn't suit a run that was begun by another one.
 */
async function finish(call: Called, result?: Partial<ProviderResult>) {
  call.finish(result);
  return (await client.ended(call.ctx.runId)).at(-1);
}

/**
 * Calls the newest timer with exactly this delay at once. With several alike, the older ones stay
 * untouched; with none, the lookup throws and the test fails.
 */
function fireTimer(delayMs: number) {
  vi.mocked(setTimeout).mock.calls.findLast(([, delay]) => delay === delayMs)![0]();
}

// The first row has two faults and gets the prompt's error, as the prompt is checked first. Five
// images are one over the limit.
test.each([
  [{ prompt: " ", mode: "x" }, "prompt required"],
  [{ mode: "x" }, "mode must be chat, write or build"],
  [{ images: Array(5).fill(PIXEL) }, "images must be an array of at most 4"],
  [{ images: [null] }, "image mimeType must be png, jpeg, webp or gif"],
  [{ images: [{ ...PIXEL, data: "data:image/png;base64,AAAA" }] }, "image data must be base64"],
  [{ images: [{ ...PIXEL, data: "A".repeat(30_000_000) }] }, "image too large"],
])("request %# is refused", async (fields, error) => {
  const body = { clientId: client.id, prompt: "x", mode: "chat", ...fields };
  expect(await relay.call("POST", "/v1/runs", body)).toEqual({ status: 400, json: { error } });
});

// "constructor" is a name that plain objects inherit, so a careless lookup in a table of providers
// would find something under it.
test.each([
  ["", "No agent found. Install Claude Code or Codex, sign in, and try again."],
  ["plovinta", "Plovinta AI runs in the extension, not in Plovinta Desktop."],
  ["constructor", "Plovinta Desktop doesn't know this agent. Choose another one."],
])("a run on provider '%s' gets only its error", async (provider, message) => {
  const { json } = await relay.call("POST", "/v1/runs", {
    clientId: client.id,
    prompt: "x",
    mode: "chat",
    provider,
  });
  // The request itself is accepted, and the error arrives as the run's single event: the match
  // also compares the length of the array.
  expect(await client.ended(String(json.runId))).toMatchObject([{ type: "run.error", message }]);
  expect(onEvent).not.toHaveBeenCalled();
});

test("four run at once; the others wait in their order, and a cancelled one takes no slot", async () => {
  const running = await Promise.all([begin(), begin(), begin(), begin()]);
  // Started one after another, unlike the four above, because their order in the queue is what the
  // test checks.
  const [fifth, sixth, seventh] = [await client.start({}), await client.start({}), await client.start({})];
  expect(await client.next(seventh, "run.text")).toMatchObject({
    text: "Queued, waiting for a free agent slot.\n\n",
  });
  expect(relay.stopRun(fifth)).toBe(true);
  expect((await client.ended(fifth)).at(-1)).toMatchObject({ message: "Cancelled", code: "cancelled" });
  // Still the first four: the cancelled run left the queue without reaching the provider.
  expect(calls).toHaveLength(4);

  await finish(running[0]);
  // The finished run and the cancelled one are gone, so three running ones come first. The freed
  // slot went to the sixth run, while the seventh still waits.
  expect((await relay.snapshot()).runs.slice(3)).toMatchObject([
    { id: sixth, activity: "Starting" },
    { id: seventh, activity: "Queued" },
  ]);
  expect(relay.stopRun(fifth)).toBe(false);
});

// The thread remembers one session together with its provider. The switch to codex replaces it, so
// the last run on claude also starts without one.
test("a thread resumes its session only while it stays with its provider", async () => {
  const sessions = [];
  for (const provider of ["claude", "claude", "codex", "claude"] as const) {
    const call = await begin({ provider, threadId: "t" });
    sessions.push(call.ctx.sessionId);
    call.emit.session(`${provider}-session`);
    await finish(call);
  }
  expect(sessions).toEqual([undefined, "claude-session", undefined, undefined]);
});

// Here the error is thrown and ends the second run. The session is forgotten all the same, as the
// third run shows.
test("a thread whose agent has lost the session begins a new one", async () => {
  const first = await begin({ threadId: "t" });
  first.emit.session("lost");
  await finish(first);
  const second = await begin({ threadId: "t" });
  second.fail(new Error("No conversation found"));
  await client.ended(second.ctx.runId);
  const third = await begin({ threadId: "t" });
  expect([second.ctx.sessionId, third.ctx.sessionId]).toEqual(["lost", undefined]);
});

test("a message that an agent refuses for a lost session is answered without it", async () => {
  const first = await begin({ threadId: "t" });
  first.emit.session("lost");
  await finish(first);
  const refused = await begin({ threadId: "t" });
  refused.finish({ text: "", error: "No conversation found with session ID: lost" });
  // Looked up by position, because this is a second call for the same run: a search by run id
  // would find the refused one.
  const again = await vi.waitUntil(() => calls[2]);
  expect([refused.ctx.sessionId, again.ctx.sessionId]).toEqual(["lost", undefined]);
  again.finish({ text: "Here I am" });
  expect((await client.ended(again.ctx.runId)).at(-1)).toMatchObject({ type: "run.done", text: "Here I am" });
});

// The client's surface makes the difference, so the run comes from a client of its own. The images
// are dropped, and the token, one character over the limit, reads as null.
test("an add-on's rewrite is text-only without asking", async () => {
  const { ctx } = await begin(
    { mode: "write", images: [PIXEL], authToken: "t".repeat(4097) },
    await relay.connect({ surface: "docs" }),
  );
  expect([ctx.textOnly, ctx.images, await ctx.authToken()]).toEqual([true, [], null]);
});

test("the snapshot tells what a run is doing", async () => {
  const { emit } = await begin();
  const activity = async () => (await relay.snapshot()).runs[0].activity;
  emit.tool("c", "mcp__crm__find_open_deals", {});
  expect(await activity()).toBe("Find open deals");
  // The activity is the last line, trimmed and cut from 100 characters to 90. The blank piece that
  // follows leaves it as it is.
  emit.text(`First\n ${"x".repeat(100)}`);
  emit.text("\n\n");
  expect(await activity()).toBe("x".repeat(90));
});

// The first failure brings its own code and leaves no issue. The next ones have just a message,
// from which the code is worked out.
test("a provider's issue stands until it succeeds or its limit ends; a coded failure is none", async () => {
  const issues = async () => (await relay.snapshot()).issues;
  expect(await finish(await begin(), { error: "As it is", code: "auth" })).toMatchObject({
    message: "As it is",
  });
  expect(await issues()).toEqual({});
  await finish(await begin(), { error: "Please run /login" });
  expect(await issues()).toMatchObject({ claude: { code: "auth" } });
  await finish(await begin());
  expect(await issues()).toEqual({});
  await finish(await begin(), { error: "Rate limit, try again in 30s" });
  expect(await issues()).toMatchObject({ claude: { code: "usage_limit" } });
  // One second past the 30 that the message named. Only the date moves, so the issue must lapse by
  // comparing times when the snapshot is read.
  vi.setSystemTime(Date.now() + 31_000);
  expect(await issues()).toEqual({});
});

// The rows use functions because the table is built before `beforeEach` has assigned `relay`.
test.each<[string, (call: Called) => unknown, object]>([
  ["ok", (call) => call.finish(), { type: "run.done" }],
  ["cancelled", ({ ctx }) => relay.stopRun(ctx.runId), { code: "cancelled" }],
  ["cancelled", () => relay.close(), { code: "cancelled" }],
  ["error", () => fireTimer(15 * MINUTE), { message: "Timed out after 15 minutes" }],
])("an end (%s) answers the open tool call before the last event", async (outcome, end, last) => {
  const call = await begin();
  const toolCall = call.ctx.callTool("get_deck", {});
  // Without this wait the run could end before the call is open at the client, and the test would
  // miss the case it is for.
  await client.next(call.ctx.runId, "action");
  await end(call);
  const events = await client.ended(call.ctx.runId);
  // The same error for each way of ending, even a normal one: `Run.end` aborts the signal, which
  // settles open calls, before it emits the last event.
  expect(await toolCall).toEqual({ ok: false, error: "Run cancelled" });
  expect(events.slice(-2)).toMatchObject([{ type: "run.tool_result", ok: false }, last]);
  expect(onEvent).toHaveBeenLastCalledWith("relay_run_finished", expect.objectContaining({ outcome }));
});

test("nothing follows a run's last event", async () => {
  const call = await begin();
  const last = await finish(call);
  call.emit.text("late");
  expect(await call.ctx.callTool("get_deck", {})).toEqual({ ok: false, error: "Run cancelled" });
  // A whole further run gives a late event time to arrive before the first run's events are read
  // again.
  await finish(await begin());
  expect((await client.ended(call.ctx.runId)).at(-1)).toBe(last);
});

// The provider ignores its signal, so a `close` that waited for it would hang. It also records no
// call, which is why `begin` can't be used here.
test("the relay closes even when a provider never returns", async () => {
  const stuck = await startTestRelay({
    detect: async () => [],
    providers: { codex: () => new Promise(() => undefined) },
  });
  await (await stuck.connect()).start({ provider: "codex" });
  await stuck.close();
  await expect(stuck.call("GET", "/v1/status")).rejects.toThrow();
});

describe("the MCP endpoint", () => {
  const send = ({ ctx }: Called, body: unknown, method = "POST") =>
    relay.call(method, `/mcp/${ctx.runId}`, body, ctx.runToken);
  // A failed tool call is an ordinary result with `isError`, not a JSON-RPC error.
  const failed = (text: string) => ({ result: { isError: true, content: [{ type: "text", text }] } });

  // The rows cover both sides of the version choice, a notification without an answer, and a
  // batch, which is refused although the message in it would be valid alone.
  test.each<[unknown, number, object]>([
    [{ id: 1, method: "initialize" }, 200, { id: 1, result: { protocolVersion: "2025-06-18" } }],
    [
      { method: "initialize", params: { protocolVersion: "2024-11-05" } },
      200,
      { result: { protocolVersion: "2024-11-05" } },
    ],
    [{ method: "notifications/initialized" }, 202, {}],
    [[{ id: 1, method: "ping" }], 200, { error: { code: -32600, message: "Invalid request" } }],
    [{ method: "prompts/list" }, 200, { error: { code: -32601, message: "Method not found: prompts/list" } }],
    [
      { method: "tools/call", params: { name: "slides_write_text" } },
      200,
      failed('Unknown tool "slides_write_text"'),
    ],
  ])("answers %j", async (message, status, json) => {
    expect(await send(await begin(), message)).toMatchObject({ status, json });
  });

  test("offers no stream, and is gone with its run", async () => {
    const call = await begin();
    expect(await send(call, undefined, "GET")).toEqual({ status: 405, json: { error: "POST only" } });
    await finish(call);
    // The token is still the right one; the 401 comes from the run having ended.
    expect((await send(call, { method: "ping" })).status).toBe(401);
  });

  test("the relay's host answers a call of its own page, once", async () => {
    const answered = send(await begin(), { method: "tools/call", params: { name: "get_deck" } });
    const actionId = () => client.events.find((event) => event.type === "action")?.actionId;
    await expect.poll(actionId).toBeDefined();
    // The first answer removes the action from the pending ones, so the second finds nothing to
    // settle.
    expect([1, 2].map(() => relay.answerAction(actionId()!, textResult("done")))).toEqual([true, false]);
    expect((await answered).json.result).toMatchObject({ content: [{ text: "done" }] });
  });

  test("calls wait side by side; one that nobody answers times out", async () => {
    const call = await begin();
    const actionIds = () =>
      client.events.flatMap((event) => (event.type === "action" ? [event.actionId] : []));
    const answered = send(call, { method: "tools/call", params: { name: "get_deck" } });
    // The second call is sent once the first has arrived, which fixes the order: id 0 belongs to
    // `get_deck`, id 1 to `get_slide`.
    await expect.poll(actionIds).toHaveLength(1);
    const ignored = send(call, { method: "tools/call", params: { name: "get_slide" } });
    await expect.poll(actionIds).toHaveLength(2);

    // Both calls have a timer of this length; the newest belongs to `get_slide`, so `get_deck`
    // stays open.
    fireTimer(3 * MINUTE);
    expect((await ignored).json).toMatchObject(failed("Timed out waiting for Plovinta to run the tool"));
    expect((await relay.call("POST", `/v1/actions/${actionIds()[1]}`, textResult(""))).status).toBe(404);
    const text = "x".repeat(1000);
    // The null part is filtered out, and the long text must reach the agent uncut.
    await relay.call("POST", `/v1/actions/${actionIds()[0]}`, {
      ok: true,
      content: [null, { type: "text", text }],
    });
    expect((await answered).json.result).toEqual({ isError: false, content: [{ type: "text", text }] });
  });
});

test("a dispatch goes to the first client that offers it, and ends when that client goes", async () => {
  const capabilities = ["slides.exportDeck"];
  const dispatch = async () =>
    (await relay.call("POST", "/v1/dispatch", { capability: capabilities[0], tool: "export", args: 7 })).json;
  expect(await dispatch()).toEqual({ error: "No connected client offers that capability" });
  // Connected first and never answering, so the dispatch hangs on it although the second client
  // could reply at once.
  const first = await relay.connect({ capabilities, perform: () => null });
  await relay.connect({ capabilities, perform: (tool, args) => textResult([tool, args]) });

  const waiting = dispatch();
  await expect
    .poll(() => first.events)
    .toMatchObject([{ type: "action", runId: expect.stringMatching(/^dispatch-/) }]);
  await relay.call("DELETE", `/v1/clients/${first.id}`);
  // The open dispatch fails instead of moving to the other client; a new one then finds that
  // client. The number 7 shows that arguments needn't be an object.
  expect(await waiting).toEqual({ ok: false, error: "The Plovinta client disconnected" });
  expect(await dispatch()).toEqual(textResult(["export", 7]));
});
