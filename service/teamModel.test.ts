/*
 * Tests the relay to the team model from end to end: a TeamConnection talks to a running service,
 * which passes requests on to a scripted model server. Each test queues the turns that the model
 * is to play, runs the agent, and then looks at the result or at the requests that the endpoint
 * recorded. The queue, the connection and the recorded requests are shared by the tests, so a turn
 * left over or an extra request in one test disturbs those after it.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { textResult } from "../src/agent/tools/toolTypes";
import { runAgentOnce } from "../src/chat/connection/runAgentOnce";
import { TeamConnection } from "../src/chat/connection/teamConnection";
import { messagesEndpoint, type ScriptedTurn } from "../src/testing/messagesEndpoint";
import { messagesServer } from "../src/testing/messagesServer";
import { startService } from "./server";
import { takeTeamModel } from "./teamModel";

// The flag has to be set first, and the function is fetched from a new context, because a context
// that already exists doesn't gain gc from it.
setFlagsFromString("--expose-gc");
const collectGarbage: () => void = runInNewContext("gc");
const KEY = "secret-key";
const REQUEST = { prompt: "Hi", mode: "chat" } as const;
const turns: ScriptedTurn[] = [];
/**
 * With an empty queue the endpoint answers 500, so a request that no test expected fails instead
 * of waiting.
 */
const endpoint = messagesEndpoint(() => turns.shift() ?? { refuse: { status: 500 } });
let address: string;
let token: string | null;
let connection: TeamConnection;
let cleanUp: () => Promise<void>;

beforeAll(async () => {
  const folder = await mkdtemp(join(tmpdir(), "plovinta-team-"));
  const model = await messagesServer(endpoint);
  const service = await startService({
    folder,
    appOrigin: "https://app.example",
    teamModel: { url: model.url, key: KEY, model: "large-1" },
  });
  address = service.address;
  // The sign-in address carries the session's fields after its "#", in the form that
  // callbackAddress writes.
  token = new URLSearchParams((await service.signInLocally()).split("#")[1]).get("accessToken");
  connection = new TeamConnection({
    surface: "studio",
    label: "Team",
    url: `${address}/api/relay/messages`,
    getToken: async () => token,
    executor: async () => textResult("deck"),
  });
  cleanUp = async () => {
    model.close();
    await service.close();
    await rm(folder, { recursive: true, force: true });
  };
});
afterAll(() => cleanUp());

test("the model is offered to the signed-in account, and to nobody else", async () => {
  const summary = await fetch(`${address}/api/account/summary`, {
    headers: { authorization: `Bearer ${token}` },
  });
  expect(await summary.json()).toMatchObject({ aiEndpoint: { label: "large-1" } });
  await connection.refreshStatus();
  expect(connection.status.providers[0].models?.map(({ id }) => id)).toEqual(["", "large-1"]);
  // For a signed-in user this body would be refused with 400, as it has no messages. The 401 shows
  // that the account is checked before the body is read.
  expect((await fetch(`${address}/api/relay/messages`, { method: "POST", body: "{}" })).status).toBe(401);
});

test("a run is passed on with the key and the defaults, without its purpose or the user's token", async () => {
  // Three turns serve two runs. The first run takes the tool call and then the answer that follows
  // the tool's result, so the request of the second run is the third one, at index 2.
  turns.push({ tools: [{ name: "get_deck" }] }, { text: "Größe passt." }, { text: "Short." });
  expect(await runAgentOnce(connection, REQUEST)).toEqual({ ok: true, text: "Größe passt." });
  await runAgentOnce(connection, { ...REQUEST, mode: "write", textOnly: true });
  const { body, headers } = endpoint.requests[2];
  expect(body).toEqual({
    model: "large-1",
    stream: true,
    max_tokens: 8192,
    system: expect.any(String),
    messages: [{ role: "user", content: "Hi" }],
  });
  expect([headers.get("x-api-key"), headers.get("authorization")]).toEqual([KEY, null]);
});

// The cases cover a usage limit, a refused key, an error message that repeats the key, and a
// stream that breaks off. The text is expected to be empty even in the last case, where part of an
// answer had been written.
test.each<[ScriptedTurn, object]>([
  [
    { refuse: { status: 429, body: { error: { message: "Slow down" } } } },
    { error: "Slow down", code: "usage_limit" },
  ],
  [{ refuse: { status: 401 } }, { error: "The team model refused its key. Check PLOVINTA_TEAM_KEY." }],
  [{ refuse: { status: 400, body: { error: `No model for ${KEY}` } } }, { error: "No model for [key]" }],
  [{ text: "Half an answer", ending: "break" }, { error: expect.any(String) }],
])("%j fails the run", async (turn, failure) => {
  turns.push(turn);
  expect(await runAgentOnce(connection, REQUEST)).toEqual({ ok: false, text: "", ...failure });
});

test("text arrives while the model still writes, and a cancelled run ends the request behind it", async () => {
  turns.push({ text: "Half", ending: "hang" });
  const stop = new AbortController();
  const onText = () => {
    // This lets Node forget the signal of a request whose answer has begun.
    collectGarbage();
    stop.abort();
  };
  await runAgentOnce(connection, REQUEST, { signal: stop.signal, onText });
  // The abort has to travel through the service to the endpoint, which takes a moment, so the
  // check is repeated for up to ten seconds.
  await vi.waitFor(() => expect(endpoint.requests.at(-1)?.signal.aborted).toBe(true), 10_000);
});

test.each([
  ["https://models.example/v1/messages", true],
  ["http://localhost:4000/v1/messages", true],
  ["http://models.example/v1/messages", false],
])("the setting with %s is taken: %s; its key leaves the environment", (url, isTaken) => {
  // Silences the message that a refused setting logs.
  vi.spyOn(console, "error").mockImplementationOnce(() => undefined);
  const env = { PLOVINTA_TEAM_URL: url, PLOVINTA_TEAM_KEY: KEY, PLOVINTA_TEAM_MODEL: "large-1" };
  // Looks for the key among all values, whatever their names. It must be gone in the refused case
  // too, as takeTeamModel deletes it before it judges the address.
  expect([takeTeamModel(env) !== undefined, Object.values(env).includes(KEY)]).toEqual([isTaken, false]);
});
