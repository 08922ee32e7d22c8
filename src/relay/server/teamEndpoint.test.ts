/*
 * Checks how the default agent is chosen and how the relay handles a team model: whose report is
 * listed, when its models are fetched, and what a run sends. The table calls `chooseDefault`
 * directly; the other tests go through a relay whose team service is replaced in part. They share
 * `relay`, so `start` must come before `report` and `teamRow`, and each relay is closed after its
 * test.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import type { ProviderId, ProviderInfo } from "../../agent/protocol";
import { textResult } from "../../agent/tools/toolTypes";
import { messagesEndpoint } from "../../testing/messagesEndpoint";
import { agentRow, startTestRelay, type TestRelay } from "../../testing/testRelay";
import type { TeamService } from "./relayOptions";
import { chooseDefault, MOCK_ROW } from "./status";

const MODELS = { models: [{ id: "m1", name: "One" }] };
let relay: TestRelay;

async function start(team: Partial<TeamService> = {}) {
  // `team` is spread last, so a test overrides only what it names. By default nobody is signed in
  // to the application.
  const service = { url: "https://site.test/api/relay/messages", getAuthToken: async () => null, ...team };
  relay = await startTestRelay({ detect: async () => [], team: service });
}

afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // The table below runs without a relay, hence the optional call.
  await relay?.close();
});

const report = (team: object | null) => relay.call("PUT", "/v1/team", { team });
/**
 * No agents are detected, so the team's row, if there is one, comes first.
 */
const teamRow = async () => (await relay.snapshot()).providers.at(0);

// Each row holds a name, the listed agents, the saved choice and the expected default. With
// nothing saved, the mock agent is wanted first, then the first usable local agent.
test.each<[string, ProviderInfo[], ProviderId | null, ProviderId | null]>([
  [
    "a signed-out agent is passed over",
    [agentRow("claude", { loggedIn: false }), agentRow("codex")],
    null,
    "codex",
  ],
  ["an unknown sign-in counts", [agentRow("claude", { loggedIn: null }), agentRow("codex")], null, "claude"],
  ["the saved choice wins", [agentRow("claude"), agentRow("codex"), MOCK_ROW], "codex", "codex"],
  [
    "unless it isn't usable",
    [agentRow("claude"), agentRow("codex", { installed: false }), MOCK_ROW],
    "codex",
    "claude",
  ],
  ["the mock agent wins while none is saved", [agentRow("claude"), MOCK_ROW], null, "mock"],
  ["the team model isn't chosen unasked", [agentRow("team")], null, null],
])("the default: %s", (_, providers, saved, expected) => {
  expect(chooseDefault(providers, saved)).toBe(expected);
});

test("the latest report is listed, and only the last null clears it and the saved choice", async () => {
  await start();
  // No report has come yet, so there is no team model to choose.
  expect((await relay.call("POST", "/v1/settings", { defaultProvider: "team" })).status).toBe(400);
  await report({ label: "First" });
  const client = await relay.connect({
    team: { label: "Second", needsKey: true, keyUrl: "http://unsafe.example" },
  });
  // This client's null removes only its own entry, and it had none. "Second" stays the latest, and
  // its key address is dropped for not being https.
  await relay.connect({ team: null });
  expect(await teamRow()).toMatchObject({
    label: "Second",
    installed: false,
    note: "Add your key",
    setupUrl: undefined,
  });

  await relay.call("DELETE", `/v1/clients/${client.id}`);
  expect(await teamRow()).toMatchObject({ label: "Second" });
  // The application's "First" is still among the reports, so this null isn't the last word and
  // "team" can be chosen.
  await relay.connect({ team: null });
  expect((await relay.call("POST", "/v1/settings", { defaultProvider: "team" })).json.defaultProvider).toBe(
    "team",
  );

  // Now the last report goes, and the saved choice with it. That is why "Third" is listed below
  // but isn't the default.
  await report(null);
  expect(await teamRow()).toBeUndefined();
  await report({ label: "Third" });
  expect((await relay.snapshot()).defaultProvider).toBeNull();
});

test("models are listed with a token, seldom, and a failure keeps the old list and the token secret", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const getAuthToken = vi.fn<TeamService["getAuthToken"]>(async () => null);
  const send = vi.fn<typeof fetch>(async () => Response.json(MODELS));
  await start({ getAuthToken, fetch: send });
  await report({ label: "Acme" });
  expect((await teamRow())?.models).toBeUndefined();

  // The attempt without a token ended before `triedAt` was set, so the 30-second pause doesn't
  // hold up this one.
  getAuthToken.mockResolvedValue("app-token");
  // Both calls share the listing under way, and the third finds a fresh list: one request in all.
  await Promise.all([teamRow(), teamRow()]);
  expect((await teamRow())?.models).toMatchObject([{ label: "Default" }, { id: "m1" }]);
  expect(send.mock.calls).toMatchObject([
    ["https://site.test/api/relay/models", { headers: { authorization: "Bearer app-token" } }],
  ]);

  send.mockRejectedValue(new Error("Bearer app-token is refused"));
  // Eleven minutes exceed both the ten for which a list is fresh and the pause between attempts.
  vi.setSystemTime(Date.now() + 11 * 60_000);
  await teamRow();
  // With a list known, `teamRow` doesn't wait for the new attempt, so the warning may come later.
  await expect.poll(() => warn.mock.calls.length).toBe(1);
  expect((await teamRow())?.models).toHaveLength(2);
  // The last `teamRow` fell within the pause after the failed attempt and sent nothing.
  expect(send).toHaveBeenCalledTimes(2);
  expect(String(warn.mock.calls)).not.toContain("app-token");
});

test("a probe doesn't wait for a slow listing; a forced status does", async () => {
  let answer = (_: Response): void => undefined;
  // The listing stays open until the test calls `answer`.
  await start({ getAuthToken: async () => "t", fetch: () => new Promise((resolve) => (answer = resolve)) });
  await report({ label: "Acme" });
  // Not awaited, as it can't finish before `answer` is called.
  const forced = relay.call("GET", "/v1/status?refresh");
  expect((await relay.call("GET", "/v1/status")).json.providers).toMatchObject([{ label: "Acme" }]);
  await teamRow();
  // The probes above have waited on the listing, so `answer` is by now the resolver of the open
  // request and no longer the empty function.
  answer(Response.json(MODELS));
  expect((await forced).json.providers).toMatchObject([{ models: [{}, { id: "m1" }] }]);
});

test("a team run calls tools through the client, and its thread keeps only what succeeded", async () => {
  // The replies are used in order: two for the first run, which calls a tool in between, then one
  // for each later run.
  const { fetch, requests } = messagesEndpoint([
    { text: "Looking.", tools: [{ name: "get_deck", input: {} }] },
    { text: "Three slides." },
    { refuse: { status: 429 } },
    { text: "Shorter." },
  ]);
  await start({ fetch, getAuthToken: async () => "app-token" });
  const client = await relay.connect({ perform: () => textResult("3 slides") });
  const run = { provider: "team", threadId: "t" } as const;
  const first = await client.run({
    ...run,
    authToken: "own-token",
    images: [{ mimeType: "image/png", data: "AAAA" }],
  });
  const refused = await client.run({ ...run, prompt: "Refused" });
  await client.run({ ...run, mode: "write", textOnly: true });

  // Text events are left out, and so is the first of the others.
  expect(first.filter(({ type }) => type !== "run.text").slice(1)).toMatchObject([
    { name: "get_deck" },
    { summary: "3 slides" },
    { type: "run.done", text: "Three slides." },
  ]);
  expect(refused.at(-1)).toMatchObject({ code: "usage_limit" });
  // The second request still belongs to the first run and carries that run's own token. The third
  // is from the refused run, which brought none and gets the application's.
  expect(requests.map(({ headers }) => headers.get("authorization")).slice(1, 3)).toEqual([
    "Bearer own-token",
    "Bearer app-token",
  ]);
  const { purpose, tools, messages } = requests[3].body;
  // Four messages remain of the first run (prompt, tool call, tool result, answer), and the new
  // prompt is the fifth. The refused run adds nothing.
  expect([purpose, tools, messages.length]).toEqual(["text", [], 5]);
  expect(JSON.stringify(messages)).not.toMatch(/AAAA|Refused/);
  // Both tokens end in "-token", so one search covers them.
  expect(readFileSync(join(relay.dataDir, "relay-tokens.json"), "utf8")).not.toContain("-token");
});

test.each([
  [{}, { message: "Sign in to Plovinta in the desktop app to use the team model.", code: "auth" }],
  [{ url: "" }, { message: "The team model is not available on this relay." }],
])("a team run that can't be sent says why", async (team, failure) => {
  await start(team);
  expect((await (await relay.connect()).run({ provider: "team" })).at(-1)).toMatchObject(failure);
});
