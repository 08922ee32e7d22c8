/*
 * Checks the registry and the asker together against a scripted connection that records requests
 * and cancelled runs. The registry part replaces one connection with another and counts
 * notifications; the asker part lets a question run out of time before its run has started.
 */
import { afterEach, expect, test, vi } from "vitest";
import { PIPELINE_IMAGE_MENTION } from "../../agent/prompts/stepOpenings";
import { providerRow, ScriptedConnection } from "../../testing/scriptedConnection";
import { agentAsker } from "./agentAsker";
import { agentForJudging, onAgentConnectionChange, setAgentConnection } from "./agentRegistry";
import { pipelineImageResult } from "./pipelineImages";

// The registration is module state and would otherwise reach into the next test.
afterEach(() => setAgentConnection(null));

test("the registry follows the registered connection only, and lends its ready agent", async () => {
  const [old, connection] = [
    new ScriptedConnection(),
    new ScriptedConnection([providerRow("claude", { loggedIn: false }), providerRow("codex")]),
  ];
  setAgentConnection(old);
  const listener = vi.fn();
  const unsubscribe = onAgentConnectionChange(listener);
  setAgentConnection(connection);
  old.setState("offline");
  // The one call comes from registering the second connection. The old one's change isn't heard,
  // as its subscriptions ended with the replacement.
  expect(listener).toHaveBeenCalledTimes(1);

  connection.beforeStart = () => connection.emit({ type: "run.done", text: "Yes", durationMs: 1 });
  // The first provider is logged out, so the label and the request below are those of the second.
  expect(agentForJudging()?.label).toBe("Codex");
  expect(await agentForJudging()?.agent.ask("Is it?")).toBe("Yes");
  expect(connection.requests).toEqual([{ provider: "codex", mode: "write", prompt: "Is it?" }]);

  connection.setState("offline");
  expect([listener.mock.calls.length, agentForJudging()]).toEqual([2, null]);
  unsubscribe();
});

test("a question that times out releases its pictures and cancels the run, whose id came late", async () => {
  const connection = new ScriptedConnection();
  let answerStart = () => {};
  connection.beforeStart = () =>
    new Promise<void>((resolve) => {
      answerStart = resolve;
    });
  const asking = agentAsker(connection, 5).ask("Which?", { images: ["data:image/jpeg;base64,AAAA"] });
  // The request can be read without waiting, because `ask` runs synchronously up to its race.
  const id = PIPELINE_IMAGE_MENTION.exec(connection.requests[0].prompt)?.[1] ?? "";
  expect(pipelineImageResult(id)).toEqual({
    ok: true,
    content: [{ type: "image", mimeType: "image/jpeg", data: "AAAA" }],
  });
  await expect(asking).rejects.toThrow("The agent took too long to answer");
  expect(pipelineImageResult(id).ok).toBe(false);
  // The run starts only now, long after the abort, and must still be cancelled.
  answerStart();
  await vi.waitFor(() => expect(connection.cancelled).toEqual(["run-1"]));
});
