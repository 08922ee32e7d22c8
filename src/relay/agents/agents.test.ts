// The scripted stand-ins, started by the real relay and speaking MCP through the official client.
import { existsSync, rmSync } from "node:fs";
import { join } from "node:path";
import { afterAll, afterEach, describe, expect, test } from "vitest";
import { sealThisProcess } from "../../../scripts/sealedEnvironment.mjs";
import {
  type AgentScript,
  type LogEntry,
  readLog,
  type Step,
  writeScript,
} from "../../../scripts/standIns/script.mjs";
import type { RunEvent } from "../../agent/protocol";
import { STUDIO_TOOLS } from "../../agent/tools/studioTools";
import { textResult } from "../../agent/tools/toolTypes";
import { agentRow, startTestRelay, survivors, type TestRelay } from "../../testing/testRelay";

/**
 * Awaited at the top level, so the folder exists before any test writes a script to it or reads
 * the log in it.
 */
const sealed = await sealThisProcess();
const PIXEL = { mimeType: "image/png", data: "aGVsbG8=" } as const;
/**
 * Set anew by `start`, which each test calls before anything else. The tables of endings below
 * read it inside functions, because it is still unset when those tables are built.
 */
let relay: TestRelay;

// The order matters: the relay closes first, then all processes that the log names must have
// ended, and only then is the log deleted, as it is the only list of their ids. An empty log also
// makes `logged("start")[0]` the first process of the next test.
afterEach(async () => {
  await relay.close();
  expect(await survivors(processIds())).toEqual([]);
  rmSync(join(sealed.folder, "stand-ins.log"), { force: true });
  rmSync(join(sealed.folder, ".claude"), { recursive: true, force: true });
});
afterAll(() => sealed.remove());

/** No agent counts as the default, so no spare is started unless a test asks for one. */
async function start(agent: AgentScript, steps?: Step[], usable: "claude"[] = []) {
  const script = { ...agent, replies: steps && [{ steps }] };
  // Both agents get the same script, so a test picks one by the provider of its run alone.
  writeScript(sealed.folder, { claude: script, codex: script });
  relay = await startTestRelay({ detect: async () => usable.map((id) => agentRow(id)) });
}

/**
 * The type guard narrows the entries to one kind of event, so callers can read fields such as
 * `pid` or `args` without a cast.
 */
function logged<Name extends LogEntry["event"]>(name: Name) {
  return readLog(sealed.folder).filter((entry): entry is LogEntry & { event: Name } => entry.event === name);
}

/**
 * Children are listed beside the agents that started them, since a child can outlive its parent.
 * The log is read on each call, so call it after the run in question.
 */
const processIds = () => [
  ...logged("start").map(({ pid }) => pid),
  ...logged("child").map(({ childPid }) => childPid),
];
const streamedText = (events: RunEvent[]) =>
  events.map((event) => (event.type === "run.text" ? event.text : "")).join("");
/**
 * Null means that the option is missing, which differs from an option with an empty value. With
 * `["-p", "--model", "big"]`, "--model" gives "big".
 */
const argumentAfter = (args: string[], option: string) =>
  args.includes(option) ? args[args.indexOf(option) + 1] : null;

describe.each(["claude", "codex"] as const)("%s", (provider) => {
  test("streams its answer and gets its tool calls answered by the client", async () => {
    // The placeholders are filled in while the script runs: the first becomes "s-1" from the
    // answer to `get_deck`, the second "s-9" from the context of the run. The assertions on `args`
    // below depend on both.
    await start({}, [
      { text: "Reading the deck." },
      { tool: "get_deck" },
      { tool: "render_slide", args: { slideId: "{{result.slides.0.id}}" } },
      { tool: "get_slide", args: { slideId: "{{context.currentSlideId}}" } },
      { server: "crm", otherTool: "search", args: { q: "ships" }, fails: true },
      { print: "not JSON" },
      { text: "Größe: 5 €" },
    ]);
    const client = await relay.connect({
      perform: (tool) => {
        // The three tools cover the three kinds of answer: text, a picture and a refusal. A
        // refusal goes back to the agent as a failed tool result, and the run goes on.
        if (tool === "get_deck") return textResult({ slides: [{ id: "s-1" }] });
        // The agent echoes this picture as one line of its output.
        if (tool === "render_slide")
          return { ok: true, content: [{ type: "image", ...PIXEL, data: "A".repeat(3_000_000) }] };
        return { ok: false, error: "No such slide" };
      },
    });
    const events = await client.run({ provider, context: { currentSlideId: "s-9" } });

    // The blank line separates two blocks of text. The line that isn't JSON leaves no trace and
    // doesn't end the run.
    expect(streamedText(events)).toBe("Reading the deck.\n\nGröße: 5 €");
    // The final text is only the last block, whereas the stream above contains both.
    expect(events.at(-1)).toMatchObject({ type: "run.done", text: "Größe: 5 €", ttftMs: expect.any(Number) });
    // The client's own tools appear under their bare names, while a tool of another server keeps
    // the name that the agent gives it, which differs between the two.
    expect(events.filter(({ type }) => type === "run.tool")).toMatchObject([
      { name: "get_deck" },
      { name: "render_slide", args: { slideId: "s-1" } },
      { name: "get_slide", args: { slideId: "s-9" } },
      { name: provider === "claude" ? "mcp__crm__search" : "crm.search", args: { q: "ships" } },
    ]);
    expect(events.filter(({ type }) => type === "run.tool_result")).toMatchObject([
      { ok: true },
      { ok: true, summary: "[image]" },
      { ok: false, summary: "No such slide" },
      { ok: false },
    ]);
    // `toEqual` compares the order too, so the agent must be offered exactly these tools in
    // exactly this order.
    expect(logged("tools")[0].names).toEqual(STUDIO_TOOLS.map(({ name }) => name));
    // The first entry, the answer to `get_deck`, is skipped. Both lists must have the same length,
    // so the call to "crm" may not show up here.
    expect(logged("toolResult").slice(1)).toMatchObject([
      { isError: false, content: [{ type: "image", data: expect.stringMatching(/^A{1000}/) }] },
      { isError: true, content: [{ type: "text", text: "No such slide" }] },
    ]);
  });

  test("gets images, model and profile, resumes its thread, and never sees Plovinta's secrets", async () => {
    // Set before the relay starts and deleted after both runs, so that later tests don't inherit
    // it.
    process.env.PLOVINTA_RELAY_TOKEN = "owner-secret";
    await start({});
    await relay.call("PUT", "/v1/profile", { name: "Nordhavn Shipping" });
    const client = await relay.connect();
    // The pictures share their data and differ only in type, so a swapped order or a lost type
    // would be noticed.
    const images = [{ ...PIXEL, mimeType: "image/jpeg" as const }, PIXEL];
    await client.run({
      provider,
      threadId: "t",
      images,
      model: "big",
      context: { deck: "A", profile: "twice" },
    });
    await client.run({ provider, threadId: "t", prompt: "Again" });
    delete process.env.PLOVINTA_RELAY_TOKEN;

    const [first, second] = logged("prompt");
    expect(first).toMatchObject({ images, isResumed: false });
    // The `profile` given in the context must be gone: the pattern ends right after
    // `{"deck":"A"}`.
    expect(first.prompt).toMatch(/Hello\n\nContext \(what the user is looking at\):\n\{"deck":"A"\}$/);
    expect(first.system ?? first.prompt).toContain("Nordhavn Shipping");
    expect(argumentAfter(first.args, provider === "claude" ? "--model" : "-m")).toBe("big");
    expect(first.variables).not.toContain("PLOVINTA_RELAY_TOKEN");
    expect(first.args.join(" ")).not.toMatch(/[\da-f]{48}/);
    // Arguments may name files in the run's private folders, but none of these may still exist
    // once the run is over.
    expect(first.args.filter((arg) => /plovinta-(images|run)-/.test(arg) && existsSync(arg))).toEqual([]);
    // The second run shares the thread, so it continues the session of the first, and the earlier
    // pictures aren't sent again.
    expect(second).toMatchObject({ images: [], isResumed: true, sessionId: first.sessionId });
  });

  // Each row gives the script, its steps and what the last event must contain. In the crash, "
  // boom" and its line feed take 6 of the 1500 characters kept from the error output, which leaves
  // 1494 of the 9000 x's; trimming then removes the line feed. The silent agent prints no error,
  // so its name and exit code form the message.
  test.each<[string, AgentScript, Step[] | undefined, object]>([
    ["not installed", { installed: false }, undefined, { code: "not_installed" }],
    ["signed out", { signedIn: false }, undefined, { code: "auth" }],
    ["at its limit", { usageLimit: true }, undefined, { code: "usage_limit", resetsAt: expect.any(Number) }],
    [
      "crashing",
      {},
      [{ exit: 3, stderr: `${"x".repeat(9000)} boom\n` }],
      { message: `${"x".repeat(1494)} boom` },
    ],
    [
      "silent",
      {},
      [{ exit: 3 }],
      { message: expect.stringMatching(/^(Claude Code|Codex) exited with code 3$/) },
    ],
  ])("%s, ends the run with the reason", async (_, script, steps, failure) => {
    await start(script, steps);
    const events = await (await relay.connect()).run({ provider });
    expect(events.at(-1)).toMatchObject({ type: "run.error", ...failure });
  });
});

test("Codex's notes on reconnecting are no failure, and a call that is only reported at its end is announced", async () => {
  // Its start is never printed, so this one line has to produce both the announcement and the
  // result.
  const item = { id: "c", type: "mcp_tool_call", server: "crm", tool: "find", status: "completed" };
  await start({}, [
    { print: { type: "error", message: "Reconnecting... 1/5" } },
    { print: { type: "item.completed", item } },
  ]);
  const events = await (await relay.connect()).run({ provider: "codex" });
  // The lengths must match as well, so a `run.error` caused by the reconnecting note would fail
  // here.
  expect(events.slice(1)).toMatchObject([{ name: "crm.find" }, { ok: true }, { type: "run.done" }]);
});

test("Claude Code's reasons for a failure are told, not its name for them", async () => {
  const errors = ["The reply was too long", "Try a shorter one"];
  // There is no `result` text, so the message comes from `errors`, joined by line feeds; the
  // subtype would be used only if both were missing.
  const print = { type: "result", subtype: "error_during_execution", is_error: true, errors };
  // The exit code 0 doesn't turn the reported failure into a success.
  await start({}, [{ print }, { exit: 0 }]);
  const events = await (await relay.connect()).run({ provider: "claude" });
  expect(events.at(-1)).toMatchObject({ type: "run.error", message: errors.join("\n") });
});

test("Claude Code's sub-agents stay unheard, and it may not touch the user's files", async () => {
  // The delta is a normal one except for the parent id on its line, which alone must keep "aside"
  // out of the answer.
  const event = { type: "content_block_delta", delta: { type: "text_delta", text: "aside" } };
  await start({}, [{ print: { type: "stream_event", parent_tool_use_id: "p", event } }, { text: "Answer" }]);
  expect(streamedText(await (await relay.connect()).run({ provider: "claude" }))).toBe("Answer");
  expect(logged("prompt")[0].args.join(" ")).toContain(
    "--disallowedTools Bash Edit Write NotebookEdit MultiEdit",
  );
});

describe("nothing stays behind", () => {
  test.each<[string, AgentScript]>([
    ["lingers after its answer", { lingers: true }],
    ["leaves a child that holds its output", { leavesChild: "holdingOutput" }],
    ["leaves a child in the background", { leavesChild: "detachedFromOutput" }],
  ])("when the agent %s", async (_, script) => {
    await start(script);
    const events = await (await relay.connect()).run({ provider: "claude" });
    expect(events.at(-1)).toMatchObject({ type: "run.done", text: "Done." });
    // Checked here as well as in `afterEach`, because there the relay has closed by then: the end
    // of the run itself must clear the processes.
    expect(await survivors(processIds())).toEqual([]);
  });

  type Ending = (run: { runId: string; clientId: string }) => unknown;
  test.each<[string, Ending]>([
    ["the run is cancelled", ({ runId }) => relay.call("POST", `/v1/runs/${runId}/cancel`)],
    ["the agent is killed", () => process.kill(logged("start")[0].pid, "SIGKILL")],
    ["the client goes", ({ clientId }) => relay.call("DELETE", `/v1/clients/${clientId}`)],
  ])("when %s during a tool call, and SIGTERM is ignored", async (_, end) => {
    // SIGTERM has no effect and the wait far exceeds the test, so the agent can't end by itself in
    // time.
    await start({ ignoresSigterm: true, leavesChild: "holdingOutput" }, [
      { tool: "get_deck" },
      { waitMs: 100_000 },
    ]);
    const client = await relay.connect({ perform: () => null });
    const runId = await client.start({ provider: "claude" });
    // Once the action arrives, the agent is running and inside its tool call, so its entry in the
    // log exists for the ending that kills it by id.
    const { actionId } = await client.next(runId, "action");
    await end({ runId, clientId: client.id });

    await expect.poll(async () => (await relay.snapshot()).runs).toEqual([]);
    expect(await survivors(processIds())).toEqual([]);
    // The pending action ends with its run, so a late answer is refused.
    expect((await relay.call("POST", `/v1/actions/${actionId}`, textResult(""))).json.error).toBe(
      "No such action",
    );
  });

  // The profile is passed to Claude Code as an argument. Linux refuses a single argument above 128
  // KiB, and Node refuses one with a NUL, so both rows fail before the agent starts.
  test.each([
    ["is too long", "x".repeat(200_000), /too long/],
    ["holds a NUL", "a\0b", /NUL/],
  ])("when a profile %s for a command line", async (_, positioning, message) => {
    await start({});
    await relay.call("PUT", "/v1/profile", { name: "A", positioning });
    const events = await (await relay.connect()).run({ provider: "claude" });
    expect(events.at(-1)).toMatchObject({ type: "run.error", message: expect.stringMatching(message) });
  });
});

describe("the spare process", () => {
  const rewrite = { mode: "write", textOnly: true, model: "haiku" } as const;
  // Counts all starts since the log was last cleared, including processes that have been used or
  // have ended, so each further spare or run raises the number by one.
  const awaitSpare = async (count: number) => {
    await expect.poll(() => logged("start").length).toBe(count);
    return logged("start")[count - 1];
  };

  test("serves the next text-only run, is replaced at once, and ends when it is switched off", async () => {
    await start({}, undefined, ["claude"]);
    const spare = await awaitSpare(1);
    await (await relay.connect()).run(rewrite);
    // The same process id shows that the waiting process took the prompt, and the single entry
    // that no other did.
    expect(logged("prompt")).toMatchObject([{ pid: spare.pid, prompt: "Hello" }]);
    expect(argumentAfter(spare.args, "--tools")).toBe("");
    expect(logged("tools")).toEqual([]);

    // No second run was requested, so this start can only be the replacement.
    const next = await awaitSpare(2);
    await relay.call("POST", "/v1/settings", { keepWarm: false });
    expect(await survivors([next.pid])).toEqual([]);
  });

  test("leaves no session behind for the thread's next run", async () => {
    await start({});
    const client = await relay.connect();
    await client.run({ ...rewrite, provider: "claude", threadId: "t" });
    await client.run({ provider: "claude", threadId: "t" });
    // The first run used the same thread but was text-only and reported no session, so the second
    // has nothing to resume.
    expect(logged("prompt")).toMatchObject([{ isResumed: false }, { isResumed: false }]);
  });

  test("is never used with an old profile, another model or without the gateway", async () => {
    await start({}, undefined, ["claude"]);
    await awaitSpare(1);
    // This change and the next each outdate the waiting process, so a new one starts each time:
    // the second with the profile, the third with the gateway too.
    await relay.call("PUT", "/v1/profile", { name: "Nordhavn Shipping" });
    await awaitSpare(2);
    await relay.call("PUT", "/v1/gateway/claude", {
      baseUrl: "https://llm.example",
      apiKey: "k",
      model: "small",
    });
    const spare = await awaitSpare(3);
    const client = await relay.connect();
    await client.run(rewrite);
    const next = await awaitSpare(4);
    // The fourth process waits with the model "small", so it doesn't fit this run, which needs a
    // process of its own.
    await client.run({ ...rewrite, model: "large-2" });

    const [first, second] = logged("prompt");
    expect(first).toMatchObject({ pid: spare.pid, system: expect.stringContaining("Nordhavn Shipping") });
    expect(first.variables).toContain("ANTHROPIC_AUTH_TOKEN");
    // The gateway's "small" replaces the "haiku" that `rewrite` asks for, while "large-2" is
    // passed on unchanged.
    expect([first, second].map(({ args }) => argumentAfter(args, "--model"))).toEqual(["small", "large-2"]);
    expect(second.pid).not.toBe(next.pid);
  });
});
