/*
 * Runs the tool loop against a scripted endpoint that is passed in as `fetch`, so request
 * building, stream reading and block assembly are exercised together. The cases cover a run with
 * tools, the message and code of each kind of failure, cancelling, and continuing a conversation
 * after an empty or cut reply. Separate tests call the event reader, the thread store and the
 * model menu directly, without the loop.
 */
import { expect, test, vi } from "vitest";
import { type MessagesScript, messagesEndpoint, type ScriptedTurn } from "../../testing/messagesEndpoint";
import { type ActionResult, textResult } from "../tools/toolTypes";
import { readEventStream } from "./eventStream";
import { type TeamMessage, TeamThreads, toolResultBlock, userContent } from "./messages";
import { runTeamLoop, type TeamLoopOptions } from "./teamLoop";
import { teamModelChoices } from "./teamModels";

/**
 * `changes` is spread last and so replaces any default. The returned `messages` is the very array
 * that the loop extends, and `run` can be called again to continue the same conversation with the
 * script's next turn.
 */
function loop(script: MessagesScript, changes: Partial<TeamLoopOptions> = {}) {
  const endpoint = messagesEndpoint(script);
  const options = {
    url: "https://service.example/api/relay/messages",
    fetch: endpoint.fetch,
    getToken: async () => "token",
    signal: new AbortController().signal,
    purpose: "chat",
    system: "Be brief.",
    tools: [],
    messages: [{ role: "user", content: "Hello" }],
    onText: vi.fn(),
    runTool: vi.fn(async () => textResult("done")),
    ...changes,
  } satisfies TeamLoopOptions;
  return { ...options, requests: endpoint.requests, run: () => runTeamLoop(options) };
}

test("tools run in order, their results go back, and the last reply is the answer", async () => {
  const pieces: string[] = [];
  // Umlauts, the euro sign and the emoji take several bytes each in UTF-8, so the comparison with
  // `input` below also checks that they survive encoding and decoding.
  const input = { slideId: "s-1", title: "Umsätze € 😀 ".repeat(9) };
  const runTool = vi.fn(async (_id: string, name: string): Promise<ActionResult> => {
    // A tool that throws must not end the run: the loop turns the error into a failed result and
    // still calls the next tool.
    if (name === "get_deck") throw new Error("No deck");
    return { ok: true, content: [{ type: "image", mimeType: "image/png", data: "AA==" }] };
  });
  const { run, requests } = loop(
    [
      { text: "Größe 😀 first. ", tools: [{ name: "get_deck" }, { name: "add_chart", input }] },
      { text: "Added it." },
    ],
    { runTool, onText: (text) => pieces.push(text) },
  );
  // Only the last reply is returned, while `onText` received both, with the blank line that the
  // loop puts between blocks.
  expect(await run()).toBe("Added it.");
  expect(pieces.join("")).toBe("Größe 😀 first. \n\nAdded it.");
  expect(runTool.mock.calls).toEqual([
    ["call-0-0", "get_deck", {}],
    ["call-0-1", "add_chart", input],
  ]);
  expect(requests[0].headers.get("authorization")).toBe("Bearer token");
  // The second request carries the user's message, the assistant's reply with its two calls, and
  // then the results at index 2.
  expect(requests[1].body.messages[2].content).toMatchObject([
    { tool_use_id: "call-0-0", is_error: true, content: "No deck" },
    { is_error: false, content: [{ type: "image", source: { media_type: "image/png", data: "AA==" } }] },
  ]);
});

test.each<[ScriptedTurn, string, string | undefined]>([
  [{ refuse: { status: 403 } }, "Request failed (403)", "auth"],
  [{ refuse: { status: 429, body: { error: "Slow down" } } }, "Slow down", "usage_limit"],
  [
    { refuse: { status: 409, body: { error: "Add a key", code: "needs_personal_key" } } },
    "Add a key",
    "auth",
  ],
  [{ refuse: { status: 409 } }, "Request failed (409)", undefined],
  [{ text: "Half", ending: { type: "rate_limit_error", message: "Limit" } }, "Limit", "usage_limit"],
  [{ ending: { type: "overloaded_error" } }, "The model endpoint failed", undefined],
  [{ text: "Half", ending: "break" }, "The connection broke", undefined],
  [{ tools: [{ name: "get_deck", json: '{"a":' }] }, "The model sent malformed tool arguments", undefined],
  [{ tools: [{ name: "get_deck" }] }, "Stopped after 25 tool rounds", undefined],
])("%j fails with %s", async (turn, message, code) => {
  // The script is a function that gives the same turn for every request, which the last case needs
  // to use up all 25 rounds. The `catch` turns the rejection into a value; a run that succeeded
  // would yield a string without a `message` and fail the comparison.
  const failure = await loop(() => turn)
    .run()
    .catch((error) => error);
  expect([failure.message, failure.code]).toEqual([message, code]);
});

test("a run that is cancelled during a tool call makes no further one", async () => {
  const abort = new AbortController();
  const runTool = vi.fn(async () => {
    // The abort happens while "a" is running, and its result still comes back. The loop checks the
    // signal after each result, so it throws before "b" is called.
    abort.abort();
    return textResult("done");
  });
  const { run } = loop([{ tools: [{ name: "a" }, { name: "b" }] }], { signal: abort.signal, runTool });
  await expect(run()).rejects.toMatchObject({ code: "cancelled" });
  expect(runTool).toHaveBeenCalledOnce();
});

// An empty reply adds no assistant message at all. In the second case the stop reason isn't
// "tool_use", so the call is dropped without being run and only the text "Cut" is kept; otherwise
// the next request would hold a tool use without its result.
test.each<ScriptedTurn>([
  { text: "" },
  { text: "Cut", tools: [{ name: "get_deck" }], stopReason: "max_tokens" },
])("a conversation goes on after the reply %j", async (turn) => {
  const { run, messages } = loop([turn, { text: "Again" }]);
  await run();
  messages.push({ role: "user", content: "Go on" });
  expect(await run()).toBe("Again");
});

test("an event's data lines are joined, and the last event needs no blank line", async () => {
  const events = [];
  // The first frame has no data line and yields nothing. The second joins to `{"a":1}`, and the
  // third is still in the buffer when the stream ends, which makes it a complete frame.
  const body = new Blob([': note\n\nevent: x\ndata: {"a":\ndata: 1}\n\ndata:{"b":2}']).stream();
  for await (const event of readEventStream(body)) events.push(event);
  expect(events).toEqual([{ a: 1 }, { b: 2 }]);
});

test("threads keep no images, and the least recently finished of 51 is forgotten", () => {
  const image = { type: "image", mimeType: "image/png", data: "SECRET" } as const;
  const messages: TeamMessage[] = [
    { role: "user", content: userContent("Look", [image]) },
    { role: "user", content: [toolResultBlock("c", { ok: true, content: [image] })] },
  ];
  const threads = new TeamThreads();
  // Ids 0 to 49 fill the store, keeping 0 again moves it behind 49, and 50 is one too many. That
  // leaves 1 as the oldest, so it goes and 0 stays.
  for (const id of [...Array(50).keys(), 0, 50]) threads.keep(String(id), messages);
  expect(threads.read("1")).toEqual([]);
  // The two matches stand for the attached image and the one inside the tool result; any image
  // data left over would appear as a further match.
  expect(JSON.stringify(threads.read("0")).match(/\[image\]|SECRET/g)).toEqual(["[image]", "[image]"]);
});

test("the model menu lists the default, the models, then the connections that need a key", () => {
  const connections = [
    { id: "c", label: "Gateway", needsKey: true },
    { id: "d", label: "Open" },
  ];
  const models = [{ id: "m1", name: "One", family: "GPT" }, { id: "m2" }, { id: "" }, null];
  // The model without a name is labelled with its id, the entries with an empty id or null are
  // left out, and the connection that needs no key gets no entry.
  expect(teamModelChoices({ models, connections }, "https://keys.example")).toEqual([
    { id: "", label: "Default" },
    { id: "m1", label: "One", group: "GPT" },
    { id: "m2", label: "m2" },
    { id: "needs-key:c", label: "Add your key", group: "Gateway", setupUrl: "https://keys.example" },
  ]);
  // Without models and without a key page there is nothing to choose, so even the default entry is
  // absent.
  expect(teamModelChoices({ models: [], connections })).toEqual([]);
});
