/*
 * Exercises the relay from outside, over real HTTP on the loopback address, together with the
 * handle that its host gets. Each test calls `start`, which puts a relay into the shared `relay`
 * variable; the helpers read that variable, so they work only after `start`, and `afterEach`
 * closes whatever it holds last. Agents are replaced by small scripted providers, and time passes
 * by moving the system clock instead of waiting. The groups cover binding a port, who is admitted
 * to what, pairing, event delivery to clients, and what survives in the state file.
 */
import { once } from "node:events";
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { createServer, request } from "node:http";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterEach, describe, expect, test, vi } from "vitest";
import { freePort } from "../../../scripts/sealedEnvironment.mjs";
import { textResult } from "../../agent/tools/toolTypes";
import { agentRow, startTestRelay, type TestRelay } from "../../testing/testRelay";
import type { RelayOptions } from "./relayOptions";

const APP = "https://plovinta.localhost";
const MINUTE = 60_000;
let relay: TestRelay;

/**
 * One detected agent, codex, is the default, so runs go to it unless a test says otherwise.
 * `options` is spread last and can replace the origins and the detection too.
 */
async function start(options: Partial<RelayOptions> = {}) {
  relay = await startTestRelay({ origins: [APP], detect: async () => [agentRow("codex")], ...options });
}

// The clock and the spies are put back first, so that closing runs in real time and nothing leaks
// into the next test even if closing fails.
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await relay.close();
});

/** `fetch` wouldn't send most of these. */
async function rawCall(
  method: string,
  path: string,
  headers: Record<string, string>,
  body?: string | Buffer,
) {
  // `once` rejects if the request emits an error before its response, so a dropped connection
  // fails the test instead of leaving it hanging.
  const [response] = await once(
    request({ port: relay.port, host: "127.0.0.1", method, path, headers }).end(body),
    "response",
  );
  return { status: response.statusCode, headers: response.headers, body: await text(response) };
}

const refusal = (status: number, error: string) => ({ status, json: { error } });
const stateFile = () => join(relay.dataDir, "relay-tokens.json");
const askToPair = async (body: object = {}) =>
  (await relay.call("POST", "/v1/pair", { surface: "docs", ...body }, "")).json;
const clientIds = async () => (await relay.snapshot()).clients.map(({ id }) => id);

/** Moves only the clock, as a sleeping machine does. A pairing request then makes the relay sweep. */
async function sweepAfter(ms: number) {
  // Fake timers aren't switched on, so this changes only what `Date` reports. Intervals and
  // sockets go on in real time, which the HTTP calls need.
  vi.setSystemTime(Date.now() + ms);
  await relay.call("POST", "/v1/pair", {});
}

test("a port of another program is skipped, and another relay ends the start", async () => {
  await start();
  const [taken, free] = [await freePort(), await freePort()];
  // Answers with valid JSON that lacks the relay's app id. The probe therefore takes it for
  // another program, and the start moves on to the next port.
  const stranger = createServer((_, response) => response.end("{}"));
  await once(stranger.listen(taken, "127.0.0.1"), "listening");
  const startOn = (...ports: number[]) => startTestRelay({ ports, detect: async () => [] });

  await expect(startOn(taken)).rejects.toThrow("No free relay port");
  // The order matters: the first port is skipped, the second answers as a relay, and the start
  // fails there although the third port is free.
  await expect(startOn(taken, relay.port, free)).rejects.toThrow(
    `A Plovinta relay is already running on port ${relay.port}`,
  );
  const second = await startOn(taken, free);
  expect(second.port).toBe(free);
  await second.close();
  stranger.close();
});

describe("admission", () => {
  test.each([
    [APP, false, 204],
    ["chrome-extension://abc", false, 204],
    ["https://evil.example", true, 403],
    ["null", true, 403],
    ["http://localhost:5173", false, 403],
    ["http://localhost:5173", true, 204],
    ["http://localhost.evil.example", true, 403],
  ])("origin %s (development: %s) gets %i", async (origin, devOrigins, expected) => {
    await start({ devOrigins });
    const { status, headers } = await rawCall("OPTIONS", "/v1/runs", { origin });
    // An admitted origin is echoed back exactly. A refused one gets no such header at all, so the
    // browser withholds the response from the page.
    expect([status, headers["access-control-allow-origin"]]).toEqual([
      expected,
      expected === 204 ? origin : undefined,
    ]);
  });

  test("malformed requests get their status and sentence, and the relay stays up", async () => {
    await start();
    const authorization = `Bearer ${relay.ownerToken}`;
    // The results are compared by position, so the two lists must stay in step. An unknown path
    // gives 401 without a token and 404 only with one. The last body is a single byte over 64 MiB,
    // 67,108,865 bytes, and is refused for its size before its content matters.
    const answers = [
      await rawCall("GET", "/v1/status", { host: `evil.example:${relay.port}` }),
      await rawCall("GET", "//[", {}),
      await rawCall("GET", "/v1/snapshot", { authorization: authorization.toLowerCase() }),
      await rawCall("GET", "/v1/status/", {}),
      await rawCall("GET", "/v1/status/", { authorization }),
      await rawCall("POST", "/v1/settings", { authorization }, "{"),
      await rawCall("POST", "/v1/pair", {}, Buffer.alloc(64 * 1024 * 1024 + 1, " ")),
    ];
    expect(answers.map(({ status, body }) => `${status} ${JSON.parse(body).error}`)).toEqual([
      "403 Host not allowed",
      "400 Malformed address",
      "401 Missing or invalid token",
      "401 Missing or invalid token",
      "404 Not found",
      "400 Body must be JSON",
      "413 Body too large",
    ]);
    // Asked without a token, this shows both that the relay survived the calls above and that the
    // status is open to everyone.
    expect((await relay.call("GET", "/v1/status", undefined, "")).json).toMatchObject({
      app: "plovinta-relay",
      protocol: 2,
    });
  });

  // The route, what a paired token gets, and what the owner gets for a body that isn't what the route expects.
  const ROUTES: [string, "403" | "same", string][] = [
    ["POST /v1/pair/x/approve", "403", "404 No pending pairing"],
    ["POST /v1/pair/x/deny", "403", "404 No pending pairing"],
    ["GET /v1/snapshot", "403", "200"],
    ["GET /v1/pairings", "403", "200"],
    ["PUT /v1/team", "403", "400 team must be {label} or null"],
    ["GET /v1/profile", "same", "200"],
    ["PUT /v1/profile", "403", "200"],
    ["GET /v1/setup/claude", "403", "200"],
    ["POST /v1/setup/team", "403", "404 No such provider"],
    ["POST /v1/setup/codex/cancel", "403", "200"],
    ["GET /v1/setup/codex/cancel", "403", "404 Not found"],
    ["PUT /v1/gateway/claude", "403", "400 baseUrl and apiKey required"],
    ["DELETE /v1/gateway/mock", "403", "404 No such provider"],
    ["POST /v1/gateway/codex/models", "403", "400 baseUrl and apiKey required"],
    ["POST /v1/gateway/codex", "same", "404 Not found"],
    ["POST /v1/settings", "same", "400 defaultProvider or keepWarm required"],
    ["POST /v1/clients", "same", "400 surface must be studio, slides, docs or sheets"],
    ["GET /v1/clients/x/poll", "same", "404 No such client"],
    ["DELETE /v1/clients/x", "same", "404 No such client"],
    ["POST /v1/runs", "same", "400 prompt required"],
    ["POST /v1/runs/x/cancel", "same", "404 No such run"],
    ["POST /v1/actions/x", "same", "404 No such action"],
    ["POST /v1/dispatch", "same", "400 capability and tool required"],
  ];

  // "same" in the second column means that a paired token gets the owner's answer. A route that
  // only the owner may use must give 403 to a paired token whatever the body, so the token is
  // checked before the body.
  test.each(ROUTES)("%s asks for its token", async (route, pairedAnswer, ownerAnswer) => {
    await start();
    const [method, path] = route.split(" ");
    const paired = await relay.pair();
    // GET gets one round without a body, the other methods six. These are valid JSON of the wrong
    // shape; `{ toString: 1 }` would make a careless conversion to a string throw. With four
    // tokens each, a POST route is called 24 times.
    for (const body of method === "GET" ? [undefined] : [undefined, null, 7, "text", [[]], { toString: 1 }]) {
      const answers = ["", "wrong", paired, relay.ownerToken].map(async (token) => {
        const { status, json } = await relay.call(method, path, body, token);
        return `${status} ${json.error ?? ""}`.trim();
      });
      // The four calls run at the same time, but `Promise.all` keeps the order of the tokens:
      // none, wrong, paired, owner.
      expect(await Promise.all(answers)).toEqual([
        "401 Missing or invalid token",
        "401 Missing or invalid token",
        pairedAnswer === "403" ? "403 Owner token required" : ownerAnswer,
        ownerAnswer,
      ]);
    }
  });

  test("a token reaches only its own clients, runs and actions; a run token only its endpoint", async () => {
    let runToken = "";
    await start({
      providers: {
        // Saves the run's token for the checks below, then waits in `callTool` until the action is
        // answered. The answer becomes the run's text, which is how the test sees whose result
        // arrived.
        codex: async (ctx) => {
          runToken = ctx.runToken;
          return { text: JSON.stringify(await ctx.callTool("get_deck", {})) };
        },
      },
    });
    const outsider = await relay.pair();
    const studio = await relay.connect({ perform: () => null });
    const addOn = await relay.connect({ token: outsider });
    const runId = await studio.start({});
    const { actionId } = await studio.next(runId, "action");

    // All of these name things that exist but belong to the owner's client. The outsider gets 404
    // rather than 403, so the answer doesn't confirm that they exist. The run's own token isn't
    // accepted on these routes at all, hence 401.
    const attempts: [string, string, object?][] = [
      ["GET", `/v1/clients/${studio.id}/poll`],
      ["DELETE", `/v1/clients/${studio.id}`],
      ["POST", "/v1/runs", { clientId: studio.id, prompt: "x", mode: "chat" }],
      ["POST", `/v1/runs/${runId}/cancel`],
      ["POST", `/v1/actions/${actionId}`, textResult("forged")],
    ];
    for (const [method, path, body] of attempts) {
      expect(await relay.call(method, path, body, outsider)).toEqual(refusal(404, "No such client"));
      expect((await relay.call(method, path, body, runToken)).status).toBe(401);
    }
    // The MCP endpoint takes nothing but the token of that run; even the owner token is turned
    // away.
    for (const token of [outsider, relay.ownerToken, ""])
      expect(await relay.call("POST", `/mcp/${runId}`, { method: "ping" }, token)).toEqual(
        refusal(401, "Invalid run token"),
      );
    // Owning the relay doesn't allow reading another token's events, but it does allow removing
    // that client.
    expect((await relay.call("GET", `/v1/clients/${addOn.id}/poll`)).status).toBe(404);
    expect((await relay.call("DELETE", `/v1/clients/${addOn.id}`)).status).toBe(200);

    // A result of the wrong shape must not use up the action: the valid answer that follows is
    // still accepted and ends the run with "real" in its text.
    expect(await relay.call("POST", `/v1/actions/${actionId}`, { ok: 1 })).toEqual(
      refusal(400, "Body must be an ActionResult"),
    );
    await relay.call("POST", `/v1/actions/${actionId}`, textResult("real"));
    expect((await studio.ended(runId)).at(-1)).toMatchObject({ text: expect.stringContaining("real") });
    expect(addOn.events).toEqual([]);
  });
});

describe("pairing", () => {
  test("only the owner hears of a request, and the first decision holds", async () => {
    const [onPairingRequest, onEvent] = [vi.fn(), vi.fn()];
    await start({ onPairingRequest, onEvent });
    const [studio, addOn] = [await relay.connect(), await relay.connect({ token: await relay.pair() })];
    // A name of 100 characters is cut to 80, as the expected pairing below shows.
    const { pairingId, code } = await askToPair({ clientName: "n".repeat(100) });
    const pairing = {
      pairingId,
      code: expect.stringMatching(/^\d{4}$/),
      clientName: "n".repeat(80),
      origin: "local",
    };
    await expect.poll(() => studio.events.at(-1)).toMatchObject({ type: "pairing", pairing });
    expect(onPairingRequest).toHaveBeenLastCalledWith(expect.objectContaining({ code }));
    expect(addOn.events).toEqual([]);

    // Sent before the decisions but awaited only after them, so the requester's own question is
    // under way while the host decides.
    const waiting = relay.call("GET", `/v1/pair/${pairingId}`, undefined, "");
    // Three decisions at once. `allSettled` keeps the rejections as results: the first approval
    // counts, and both the denial and the second approval are rejected.
    const decisions = await Promise.allSettled(
      [true, false, true].map((approve) => relay.decidePairing(String(pairingId), approve)),
    );
    expect(decisions.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "rejected"]);
    expect((await waiting).json).toEqual({
      status: "approved",
      token: expect.stringMatching(/^[\da-f]{48}$/),
    });
    expect(onEvent).toHaveBeenLastCalledWith("relay_paired", { client_surface: "docs" });
  });

  test("ten requests can wait; a denied one gets no token and makes room", async () => {
    await start();
    // `Promise.all` returns the answers in the order of the calls. These ten fill every place, so
    // the next request gets an error instead of a code until one is denied.
    const [first] = await Promise.all(Array.from({ length: 10 }, () => askToPair()));
    expect(await askToPair()).toEqual({ error: "Too many pending pairing requests" });
    await relay.call("POST", `/v1/pair/${first.pairingId}/deny`);
    expect((await relay.call("GET", `/v1/pair/${first.pairingId}`)).json).toEqual({ status: "denied" });
    expect(await askToPair()).toHaveProperty("code");
  });

  test("a request expires after five minutes and is forgotten after ten", async () => {
    await start();
    const path = `/v1/pair/${(await askToPair()).pairingId}`;
    // One millisecond past the limit. No sweep has been triggered here, so the approval itself
    // must check the age, and the requester can still learn that the request expired.
    vi.setSystemTime(Date.now() + 5 * MINUTE + 1);
    expect(await relay.call("POST", `${path}/approve`)).toEqual(refusal(404, "No pending pairing"));
    expect((await relay.call("GET", path)).json).toEqual({ status: "expired" });
    // Brings the age to ten minutes and one millisecond, and the sweep then removes the entry. The
    // answer changes from "expired" to 404.
    await sweepAfter(5 * MINUTE);
    expect(await relay.call("GET", path)).toEqual(refusal(404, "No such pairing"));
  });

  test("an approval that can't be saved hands out no token, and can be given again", async () => {
    await start();
    const path = `/v1/pair/${(await askToPair()).pairingId}`;
    // A folder in the file's place makes saving fail. The approval then answers 500 but leaves the
    // request pending, so it succeeds once the folder is gone.
    mkdirSync(stateFile());
    expect((await relay.call("POST", `${path}/approve`)).status).toBe(500);
    rmSync(stateFile(), { recursive: true });
    expect((await relay.call("POST", `${path}/approve`)).status).toBe(200);
    // Exactly one entry: the failed attempt must not have left a token behind in memory that the
    // second save would write too.
    expect(JSON.parse(readFileSync(stateFile(), "utf8")).paired).toHaveLength(1);
  });
});

describe("clients", () => {
  // Only registers, without polling as `relay.connect` does. That makes it suitable for clients
  // that fall silent.
  const register = async (fields = {}) =>
    (await relay.call("POST", "/v1/clients", { surface: "docs", ...fields })).json.clientId;

  test("polls only read: `since` replays, up to the newest 500 events", async () => {
    await start({
      providers: {
        codex: async (_, emit) => {
          // These 598 results and two further events of the run make 600, the last being
          // "run.done" with `seq` 600.
          for (let piece = 0; piece < 598; piece++) emit.toolResult(String(piece), true, "");
          return { text: "" };
        },
      },
    });
    const client = await relay.connect();
    await client.run({});
    const poll = async (since: string) =>
      (await relay.call("GET", `/v1/clients/${client.id}/poll?since=${since}`)).json;
    // The client has already received all of this during the run. Getting events 599 and 600 again
    // shows that a poll doesn't remove what it returns.
    expect(await poll("598")).toMatchObject({
      events: [{ seq: 599 }, { seq: 600, type: "run.done" }],
      next: 600,
    });
    // A `since` that isn't a number replays everything still kept. Of the 600 events that is the
    // newest 500, so the oldest 100 are gone.
    expect((await poll("nonsense")).events).toHaveLength(500);
  });

  test("an answer that comes faster than its client asks arrives whole", async () => {
    // Five times as many pieces as a client's 500 kept events. Sent one by one, the first words
    // would be lost before the client could ask for them.
    const words = Array.from({ length: 2500 }, (_, i) => `word${i} `);
    await start({
      providers: {
        codex: async (_, emit) => {
          // The loop never awaits, so no poll can be answered in between. The pieces have to be
          // joined into larger events, which the limit of 100 events below confirms.
          for (const word of words) emit.text(word);
          emit.toolResult("c", true, "");
          return { text: "" };
        },
      },
    });
    const client = await relay.connect();
    const events = await client.run({});
    expect(events.map((event) => (event.type === "run.text" ? event.text : "")).join("")).toBe(
      words.join(""),
    );
    expect(events.length).toBeLessThan(100);
  });

  test("the sweep drops silent clients and broken polls, but never one whose poll is parked", async () => {
    await start();
    const [parked, silent, broken] = [await relay.connect(), await register(), await register()];
    const headers = { authorization: `Bearer ${relay.ownerToken}` };
    const signal = AbortSignal.timeout(500);
    // With no events to deliver, the relay holds the poll open until the signal aborts it after
    // half a second. To the relay this is a connection that broke in the middle of a poll.
    await expect(
      fetch(`http://127.0.0.1:${relay.port}/v1/clients/${broken}/poll`, { headers, signal }),
    ).rejects.toThrow();

    // Every attempt moves the clock another 11 seconds and sweeps, because the relay may notice
    // the broken connection a little late. The client that never polled is given more time than
    // the one whose poll broke.
    await expect
      .poll(() => sweepAfter(11_000).then(clientIds), { interval: 500 })
      .toEqual([parked.id, silent]);
    // An hour is too long for the silent client as well. The parked one stays, however far the
    // clock jumps, because its poll is still open.
    await sweepAfter(60 * MINUTE);
    expect(await clientIds()).toEqual([parked.id]);
  });

  test("only what looks like a user's id reaches the host, whose failure changes nothing", async () => {
    // The relay logs the host's failure; the mock keeps this expected error out of the test
    // output.
    vi.spyOn(console, "error").mockImplementation(() => undefined);
    const onIdentity = vi.fn(() => {
      throw new Error("broken host");
    });
    await start({ onIdentity });
    // The first id has seven characters, one too few, and the second contains letters beyond f.
    // Only the third reaches the callback, and although that throws, the registration still
    // returns an id.
    for (const userId of ["abc1234", "abcdefgh", "AB12-cd34"])
      expect(await register({ userId })).toBeTypeOf("string");
    expect(onIdentity.mock.calls).toEqual([["AB12-cd34"]]);
  });
});

describe("the state file", () => {
  test("keeps tokens and settings for the next start, for the user's eyes only", async () => {
    await start();
    const token = await relay.pair();
    await relay.call("PUT", "/v1/team", {
      team: { label: "Acme", needsKey: true, keyUrl: "https://keys.example" },
    });
    await relay.call("PUT", "/v1/profile", { name: "Nordhavn" });
    await relay.call("POST", "/v1/settings", { defaultProvider: "team", keepWarm: false });
    await relay.close();

    // `relay` still refers to the closed relay while this argument is evaluated, so the second one
    // opens the same folder. `afterEach` then closes only the second.
    await start({ dataDir: relay.dataDir });
    // The mask drops the file type bits and leaves the permissions: read and write for the owner,
    // nothing for anyone else.
    expect(statSync(stateFile()).mode & 0o777).toBe(0o600);
    expect((await relay.call("GET", "/v1/profile", undefined, token)).status).toBe(200);
    expect(await relay.snapshot()).toMatchObject({
      defaultProvider: "team",
      keepWarm: false,
      profileName: "Nordhavn",
    });
  });

  // Text that isn't JSON, JSON that isn't an object, and an object whose known keys hold values of
  // the wrong type. The relay has to start with its defaults in each case, for example with
  // `keepWarm` true although the file says "no".
  test.each(["{", "null", '{"paired":[null,{"token":""}],"keepWarm":"no","team":7}'])(
    "%s reads as empty",
    async (content) => {
      await start();
      await relay.close();
      writeFileSync(stateFile(), content);
      await start({ dataDir: relay.dataDir });
      expect(await relay.snapshot()).toMatchObject({
        keepWarm: true,
        profileName: null,
        providers: [{ id: "codex" }],
      });
      // The third file lists a paired entry with an empty token. It must be dropped on reading, or
      // a call with an empty token would match it and be let in.
      expect((await relay.call("GET", "/v1/profile", undefined, "")).status).toBe(401);
    },
  );
});
