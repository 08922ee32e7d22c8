/*
 * Drives one RelayClient through discovery, registration, polling, runs, pairing and dispatch
 * against a transport that answers nothing by itself. Each request waits in a list until a test
 * answers it by port and path, so the test decides the order in which replies arrive. The helpers
 * build on each other: connecting leaves a poll open, and pushing events needs that open poll.
 * Time is faked, and every answer lets pending promises run before and after it, so the next
 * assertion sees the client's reaction.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ConnectionEvent, RelayEventBody } from "../../agent/protocol";
import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { providerRow, statusOf } from "../../testing/scriptedConnection";
import { CONNECTION_LOST_MESSAGE, RelayClient, type RelayClientOptions } from "./relayClient";
import type { RelayReply, RelayRequest } from "./relayRequest";

const STATUS = statusOf(providerRow("claude"));
const REQUEST = { prompt: "Hi", mode: "chat" } as const;
const ok = (json: unknown): RelayReply => ({ status: 200, json });
/**
 * Even 0 ms matters: it runs the promise callbacks that are waiting, which carry the client on to
 * its next request.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A client whose requests wait until the test answers them. */
function setup(storedToken: string | null = "token", options: Partial<RelayClientOptions> = {}) {
  const open: { request: RelayRequest; resolve(reply: RelayReply): void; reject(error: Error): void }[] = [];
  const store = { token: storedToken };
  const events: ConnectionEvent[] = [];
  const client = new RelayClient({
    surface: "studio",
    label: "Studio",
    ports: [1, 2, 3],
    // The text tells this executor apart from the one for dispatched calls.
    executor: async () => textResult("own"),
    tokenStore: {
      get: () => store.token,
      set: (token) => {
        store.token = token;
      },
    },
    // With a transport of its own, the client adds no pagehide listener and sends no DELETE when
    // it stops, so neither shows up among the open requests.
    transport: (request) => new Promise((resolve, reject) => open.push({ request, resolve, reject })),
    ...options,
  });
  client.on((event) => events.push(event));
  const named = ({ request }: (typeof open)[number]) => `${request.port}${request.path}`;

  /** Answers the open request whose port and path begin with `start`; null fails it. */
  async function answer(start: string, reply: RelayReply | null): Promise<RelayRequest> {
    // Lets the client get as far as sending the request that is looked for.
    await settle();
    // The oldest match wins, and a short prefix also fits longer paths: "1/v1/clients" would match
    // an open poll of client c too.
    const index = open.findIndex((each) => named(each).startsWith(start));
    if (index < 0) throw new Error(`No request for ${start} among: ${open.map(named)}`);
    const [{ request, resolve, reject }] = open.splice(index, 1);
    if (reply) resolve(reply);
    else reject(new Error("Failed to fetch"));
    await settle();
    return request;
  }
  // Replies are given in port order, and a port without one fails. They are delivered from port 3
  // down to 1, so the first port is the last to answer.
  async function discover(...replies: (RelayReply | null)[]) {
    for (const port of [3, 2, 1])
      expect((await answer(`${port}/v1/status`, replies[port - 1] ?? null)).token).toBeUndefined();
  }
  async function connect() {
    // Not awaited, since start can't finish before the answers below arrive.
    void client.start();
    await discover(ok(STATUS));
    // Without a stored token the client stays unpaired and sends no registration.
    if (store.token) await answer("1/v1/clients", ok({ clientId: "c" }));
  }
  async function startRun() {
    void client.startRun(REQUEST);
    await answer("1/v1/runs", ok({ runId: "r", threadId: "t" }));
  }
  // Sequence numbers count from 1, but the next position is 7 each time, so the poll that follows
  // asks for since=7.
  const push = (...bodies: RelayEventBody[]) =>
    answer(
      "1/v1/clients/c/poll",
      ok({ events: bodies.map((body, index) => ({ ...body, seq: index + 1 })), next: 7 }),
    );
  return { client, store, events, answer, discover, connect, startRun, push, waiting: () => open.map(named) };
}

test("the first relay in port order wins, and another program's answer counts for nothing", async () => {
  const { client, discover } = setup(null);
  void client.start();
  await discover(
    ok({ app: "other" }),
    ok({ ...STATUS, providers: [{ id: "odd" }, ...STATUS.providers] }),
    ok(STATUS),
  );
  // Port 3 answered first, yet port 2 is chosen, because the map keeps the order of the port list.
  expect([client.state, client.port, [...client.relays.keys()]]).toEqual(["unpaired", 2, [2, 3]]);
  expect(client.status).toEqual(STATUS);
});

// Port 1 refuses the token and port 2 fails, which doesn't end the search. If port 3 accepts, the
// client moves there and keeps the token; if it refuses as well, the port stays 1 and the token is
// dropped.
test.each([
  [ok({ clientId: "c" }), "ready", 3, "token"],
  [{ status: 401, json: null }, "unpaired", 1, null],
])("a refused token is tried on the other relays (%#)", async (third, state, port, token) => {
  const { client, store, discover, answer } = setup();
  void client.start();
  await discover(ok(STATUS), ok(STATUS), ok(STATUS));
  await answer("1/v1/clients", { status: 401, json: null });
  await answer("2/v1/clients", null);
  await answer("3/v1/clients", third);
  expect([client.state, client.port, store.token]).toEqual([state, port, token]);
});

test("three failed polls end the own runs; after 10 s the ports are asked for anew", async () => {
  const ports = vi.fn(async () => [1, 2, 3]);
  const { client, events, connect, startRun, answer, waiting } = setup("token", { ports });
  await connect();
  await startRun();
  // The pause is 500 ms times 2 to the number of failures: 1000 after the first, 2000 after the
  // second. One millisecond earlier no poll is open yet.
  for (const pause of [1000, 2000]) {
    await answer("1/v1/clients/c/poll", null);
    await settle(pause - 1);
    expect([client.state, waiting()]).toEqual(["ready", []]);
    await settle(1);
  }
  // A reply with status 500 counts as a failure like no reply at all, and the third one takes the
  // client offline without a pause.
  await answer("1/v1/clients/c/poll", { status: 500, json: null });
  expect(client.state).toBe("offline");
  expect(events).toMatchObject([{ type: "run.error", runId: "r", message: CONNECTION_LOST_MESSAGE }]);
  await expect(client.startRun(REQUEST)).rejects.toThrow("Not connected to the relay");
  await settle(10_000);
  expect([client.state, ports.mock.calls.length]).toEqual(["searching", 2]);
});

test("a client that the relay forgot ends its runs, registers again and polls from 0", async () => {
  const { client, events, connect, startRun, push, answer, waiting } = setup();
  await connect();
  await startRun();
  await push();
  // The catch is attached at once, so the later rejection is handled and its message can be
  // compared.
  const late = client.startRun(REQUEST).catch((error) => error.message);
  await answer("1/v1/clients/c/poll?since=7", { status: 404, json: null });
  // The start was sent as client c, whose id is gone by now, so even a successful reply rejects.
  // That run gets no error event, as it was never counted as running.
  await answer("1/v1/runs", ok({ runId: "late", threadId: "t" }));
  await answer("1/v1/clients", ok({ clientId: "d" }));
  expect(events).toMatchObject([{ type: "run.error", runId: "r" }]);
  expect([await late, client.state, waiting()]).toEqual([
    CONNECTION_LOST_MESSAGE,
    "ready",
    ["1/v1/clients/d/poll?since=0"],
  ]);
});

test("a run whose events overtake its start uses the own executor and ends only once", async () => {
  const capabilityExecutor = async () => {
    throw new Error("other");
  };
  const { client, events, connect, push, answer } = setup("token", { capabilityExecutor });
  await connect();
  void client.startRun(REQUEST);
  // Both events arrive while the start is in flight. Any run may be the client's own then, so the
  // action goes to the own executor, and the end is remembered until the start returns.
  await push(
    { type: "action", runId: "r", actionId: "a", tool: "get_deck", args: {} },
    { type: "run.done", runId: "r", text: "", durationMs: 1 },
  );
  expect((await answer("1/v1/actions/a", ok({}))).body).toEqual(textResult("own"));
  await answer("1/v1/runs", ok({ runId: "r", threadId: "t" }));
  // No start is in flight any more and this run is unknown, so the call goes to the capability
  // executor.
  await push({ type: "action", runId: "dispatch-b", actionId: "b", tool: "export", args: {} });
  expect((await answer("1/v1/actions/b", null)).body).toEqual({ ok: false, error: "other" });
  // Starting again leaves the ready state, which ends the runs still counted as running. Run r
  // isn't among them, so no run.error follows its run.done.
  void client.start();
  expect(events.map(({ type }) => type)).toEqual(["run.done"]);
});

test("a slow tool doesn't hold up the poll, and after stop nothing is read or asked", async () => {
  const { client, events, connect, push, waiting } = setup("token", {
    executor: () => new Promise<ActionResult>(() => {}),
  });
  await connect();
  await push({ type: "action", runId: "r", actionId: "a", tool: "render_slide", args: {} });
  client.stop();
  // That a poll is open to be answered shows that the pending tool didn't block it. The reply
  // belongs to an older generation and is dropped.
  await push({ type: "run.text", runId: "r", text: "late" });
  await settle(60_000);
  expect([events, waiting()]).toEqual([[], []]);
});

test("callers share one pairing, whose token is stored and registered", async () => {
  const { client, store, connect, answer } = setup(null);
  await connect();
  const both = Promise.all([client.pair(), client.pair()]);
  await answer("1/v1/pair", ok({ pairingId: "p", code: "4821" }));
  // A pending status makes the client ask again on the same path.
  await answer("1/v1/pair/p", ok({ status: "pending" }));
  expect([client.state, client.pairCode, client.pairAttempts]).toEqual(["pairing", "4821", 1]);
  await answer("1/v1/pair/p", ok({ status: "approved", token: "new" }));
  expect((await answer("1/v1/clients", ok({ clientId: "c" }))).token).toBe("new");
  expect([await both, store.token, client.pairCode, client.pairAttempts]).toEqual([
    [true, true],
    "new",
    null,
    0,
  ]);
});

test.each([
  ["expires", ok({ status: "expired" }), "unpaired", true],
  ["is denied", ok({ status: "denied" }), "unpaired", false],
  ["loses the relay", null, "offline", false],
  ["is cancelled", ok({ status: "approved", token: "late" }), "unpaired", false],
])("a pairing that %s leaves no code and no token", async (name, reply, state, hasExpired) => {
  const { client, store, connect, answer } = setup(null);
  await connect();
  const pairing = client.pair();
  await answer("1/v1/pair", ok({ pairingId: "p", code: "4821" }));
  // The status request stays open after cancelling, so the approval still arrives, but its token
  // is neither stored nor registered.
  if (name === "is cancelled") client.cancelPair();
  await answer("1/v1/pair/p", reply);
  expect([await pairing, client.state, client.pairExpired, client.pairCode, store.token]).toEqual([
    false,
    state,
    hasExpired,
    null,
    null,
  ]);
});

// In turn: a proper result passes through, the relay's error text is used, the status code stands
// in for a missing text, and a failed request gives its own message.
test.each([
  [ok(textResult("done")), textResult("done")],
  [
    { status: 404, json: { error: "No add-on" } },
    { ok: false, error: "No add-on" },
  ],
  [
    { status: 500, json: null },
    { ok: false, error: "Dispatch failed (500)" },
  ],
  [null, { ok: false, error: "Failed to fetch" }],
])("a dispatch always gives a result (%#)", async (reply, result) => {
  const { client, connect, answer } = setup();
  await connect();
  const dispatch = client.dispatch({ capability: "slides.exportDeck", tool: "export_deck" }, 300_000);
  expect((await answer("1/v1/dispatch", reply)).timeoutMs).toBe(300_000);
  expect(await dispatch).toEqual(result);
});

test("a tool call of a run that was stopped is refused", async () => {
  const executor = vi.fn(async () => textResult("own"));
  const { client, connect, startRun, push, answer } = setup("token", { executor });
  await connect();
  await startRun();
  // The run is marked as cancelled before the cancel request is answered, so the tool call is
  // refused although that request is still open.
  void client.cancel("r");
  await push({ type: "action", runId: "r", actionId: "a", tool: "apply_ops", args: {} });
  expect((await answer("1/v1/actions/a", ok({}))).body).toMatchObject({ ok: false });
  expect(executor).not.toHaveBeenCalled();
});

// A rejection counts like false: the result is then posted to the relay.
test.each([
  ["takes", async () => true, []],
  ["doesn't know", async () => false, ["1/v1/actions/a"]],
  ["fails with", () => Promise.reject(new Error("gone")), ["1/v1/actions/a"]],
])("a result that the shorter way %s reaches the relay once", async (_, answerAction, posted) => {
  const { connect, push, waiting } = setup("token", { answerAction });
  await connect();
  await push({ type: "action", runId: "r", actionId: "a", tool: "get_deck", args: {} });
  expect(waiting().filter((request) => request.includes("actions"))).toEqual(posted);
});
