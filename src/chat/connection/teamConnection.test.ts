/*
 * Runs a TeamConnection against a scripted messages endpoint and checks it from three sides: the
 * result that runAgentOnce returns, the events that listeners hear, and the request bodies that
 * were sent. The first three tests use the connection alone, for threads, text-only runs and the
 * model list. The last two put it behind an AgentConnection next to a scripted relay, to check
 * which provider is picked and which side a cancellation reaches.
 */
import { expect, test } from "vitest";
import type { ConnectionEvent, ProviderId } from "../../agent/protocol";
import { textResult } from "../../agent/tools/toolTypes";
import { parseAppProfile } from "../../deck/profile";
import { type MessagesScript, messagesEndpoint } from "../../testing/messagesEndpoint";
import { providerRow, ScriptedConnection } from "../../testing/scriptedConnection";
import { AgentConnection } from "./agentConnection";
import { runAgentOnce } from "./runAgentOnce";
import { TeamConnection, type TeamConnectionOptions } from "./teamConnection";

/**
 * The data is a plain word, so that a search of the serialized messages shows whether an image was
 * sent.
 */
const IMAGES = [{ mimeType: "image/png" as const, data: "PICTURE" }];

/**
 * The options are spread last, so a test can replace any default, even the scripted fetch. The
 * listener is added before a run can start, so the first event is recorded too.
 */
function team(script: MessagesScript, options: Partial<TeamConnectionOptions> = {}) {
  const { fetch, requests } = messagesEndpoint(script);
  const connection = new TeamConnection({
    surface: "studio",
    label: "Nordhav AI",
    url: "https://service.example/api/relay/messages",
    getToken: async () => "token",
    // For "get_deck" this gives 8 × 40 = 320 characters. The summary expected below has 8 × 25 =
    // 200, which shows that the event carries a shortened result.
    executor: async (name) => textResult(name.repeat(40)),
    fetch,
    ...options,
  });
  const events: ConnectionEvent[] = [];
  connection.on((event) => events.push(event));
  return { connection, requests, events };
}

// The first run uses two replies, the tool call and then the text; the second run gets the 429 and
// the third "Again.". The third run's request is therefore requests[3].
test("a run reports its tools and text; its thread goes on without images and failed runs", async () => {
  const profile = parseAppProfile({ name: "Nordhav" });
  const { connection, requests, events } = team(
    [{ tools: [{ name: "get_deck" }] }, { text: "Done." }, { refuse: { status: 429 } }, { text: "Again." }],
    { profile: () => profile },
  );
  const request = { mode: "chat", threadId: "t", context: { slide: 1, profile } } as const;
  expect(await runAgentOnce(connection, { ...request, prompt: "First", images: IMAGES })).toEqual({
    ok: true,
    text: "Done.",
  });
  expect(events).toMatchObject([
    { type: "run.started", provider: "team", seq: 1 },
    { type: "run.tool", name: "get_deck" },
    { type: "run.tool_result", ok: true, summary: "get_deck".repeat(25) },
    { type: "run.text" },
    { type: "run.done", seq: 5 },
  ]);
  expect(requests[0].body.system).toContain("Company: Nordhav");
  expect(await runAgentOnce(connection, { ...request, prompt: "Second" })).toMatchObject({
    code: "usage_limit",
  });
  await runAgentOnce(connection, { ...request, prompt: "Third" });
  // "PICTURE" is missing because images aren't kept in the thread, and "Second" because its run
  // failed. "Nordhav" is missing because the profile goes into the system prompt, not into the
  // messages.
  const words = JSON.stringify(requests[3].body.messages).match(/First|Second|Third|PICTURE|Nordhav/g);
  expect(words).toEqual(["First", "Third"]);
});

test("a text-only run sends no tools, images or token limit", async () => {
  const { connection, requests } = team(() => ({ text: "Short." }));
  // Both runs are given the image, so only textOnly can explain the difference in content. The 20
  // is the number of tools sent for the studio surface and changes with the tool catalogue.
  for (const textOnly of [true, false])
    await runAgentOnce(connection, { prompt: "Shorten", mode: "write", textOnly, images: IMAGES });
  const sent = requests.map(({ body }) => [
    body.purpose,
    body.tools?.length,
    body.max_tokens,
    typeof body.messages[0].content,
  ]);
  expect(sent).toEqual([
    ["text", 0, undefined, "string"],
    ["chat", 20, 8192, "object"],
  ]);
});

test("a key that is added is noticed by a refresh, which loads the models", async () => {
  const replies = [new Response(null, { status: 409 }), Response.json({ models: [{ id: "m" }] })];
  const { connection } = team([], {
    keyUrl: "https://keys.example",
    fetch: async () => replies.shift() ?? Response.error(),
  });
  // The two calls must share one request. If each sent its own, the second would already take the
  // model list from the replies, and the missing key would not show.
  await Promise.all([connection.refreshStatus(), connection.refreshStatus()]);
  expect(connection.status.providers).toMatchObject([
    { installed: false, note: "Add your key", setupUrl: "https://keys.example" },
  ]);
  await connection.refreshStatus(true);
  expect(connection.status.providers).toEqual([
    providerRow("team", {
      label: "Nordhav AI",
      models: [
        { id: "", label: "Default" },
        { id: "m", label: "m" },
      ],
    }),
  ]);
});

// The columns are whether the relay is ready, the saved choice, the expected pick and the expected
// list. A saved "codex" is kept while the relay is offline, but gives way to the default "claude"
// once the relay reports it as logged out.
test.each<[boolean, string | null, ProviderId, string]>([
  [false, null, "team", "claude: Not connected, codex: Not connected, team: Nordhav AI"],
  [false, "codex", "codex", "claude: Not connected, codex: Not connected, team: Nordhav AI"],
  [true, null, "claude", "claude: Claude Code, codex: Codex, team: Nordhav AI"],
  [true, "codex", "claude", "claude: Claude Code, codex: Codex, team: Nordhav AI"],
  [true, "team", "team", "claude: Claude Code, codex: Codex, team: Nordhav AI"],
])("router: relay ready %s, saved %s, picks %s", (isReady, saved, picked, listed) => {
  // The relay has a team row of its own, yet the list names the team once, under the cloud
  // connection's label.
  const relay = new ScriptedConnection([
    providerRow("claude"),
    providerRow("codex", { loggedIn: false }),
    providerRow("team"),
  ]);
  relay.status.defaultProvider = "claude";
  if (!isReady) relay.setState("offline");
  const router = new AgentConnection({ relay, clouds: [team([]).connection], choice: () => saved });
  expect([router.state, router.pick()]).toEqual(["ready", picked]);
  expect(router.status.providers.map(({ id, note, label }) => `${id}: ${note ?? label}`).join(", ")).toBe(
    listed,
  );
});

test("the router cancels a team run on the team connection, which ends its request", async () => {
  const relay = new ScriptedConnection();
  // The reply stays open after "Half", so the run can only end through the abort in onText.
  const { connection, requests } = team([{ text: "Half", ending: "hang" }]);
  const router = new AgentConnection({ relay, clouds: [connection], choice: () => null });
  const stop = new AbortController();
  const result = await runAgentOnce(
    router,
    { prompt: "Hi", mode: "chat" },
    { signal: stop.signal, onText: () => stop.abort() },
  );
  expect(result).toEqual({ ok: false, text: "", error: "Cancelled", code: "cancelled" });
  // The empty relay.cancelled shows that the cancellation didn't go to the relay, and the zero
  // that no event listener is left on it.
  expect([requests[0].signal.aborted, relay.cancelled, relay.eventListeners.size]).toEqual([true, [], 0]);
});
