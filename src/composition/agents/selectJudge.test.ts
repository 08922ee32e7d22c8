/*
 * Follows the choice between the service's judge, the agent, the mock and no judge at all. The
 * service is a stubbed `fetch` that refuses every question, and a flag decides whether there is a
 * session. The judges under test remember a refusal in module state for as long as one
 * registration lasts, so the tests register a connection of their own to start afresh.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { providerRow, ScriptedConnection } from "../../testing/scriptedConnection";
import { noJudge } from "../judge/fixedJudges";
import { onAgentConnectionChange, setAgentConnection } from "./agentRegistry";
import { judgeFallbackLabel, selectJudge } from "./selectJudge";

/**
 * Vitest moves `vi.mock` above the imports; a variable that its factory reads has to be hoisted
 * with it.
 */
const account = vi.hoisted(() => ({ isSignedIn: true }));
vi.mock("../../platform/session/storedSession", () => ({
  currentSession: () => (account.isSignedIn ? {} : null),
}));
vi.mock("../../platform/session/session", () => ({ getAccessToken: async () => "token" }));

/**
 * Builds a new response for each call, since the body of a response can be read only once.
 */
const service = vi.fn(async () => Response.json({ error: "judge_unavailable" }, { status: 503 }));
const questions = { q: { type: "noul", instructions: "Is it?" } } as const;

beforeEach(() => {
  account.isSignedIn = true;
  service.mockClear();
  vi.stubGlobal("fetch", service);
});

afterEach(() => {
  setAgentConnection(null);
  vi.unstubAllGlobals();
});

test("without a session the agent judges, or nobody", () => {
  account.isSignedIn = false;
  expect(selectJudge()).toBe(noJudge);
  setAgentConnection(new ScriptedConnection());
  expect(selectJudge().name).toBe("agent");
});

test("the agent judges from the service's first refusal until the connection is registered again", async () => {
  const connection = new ScriptedConnection();
  connection.beforeStart = () => connection.emit({ type: "run.done", text: '{"q": "yes"}', durationMs: 1 });
  setAgentConnection(connection);
  const listener = vi.fn();
  const unsubscribe = onAgentConnectionChange(listener);
  expect(await selectJudge().ask("first", questions)).toMatchObject({ q: { noul: 1 } });
  await selectJudge().ask("second", questions);
  // One call to the service for two questions: the second goes straight to the agent. The
  // listener's one call is the switch itself, as it was added after the registration.
  expect([service.mock.calls.length, listener.mock.calls.length, judgeFallbackLabel()]).toEqual([
    1,
    1,
    "Claude Code",
  ]);
  unsubscribe();
  // The same connection, but a new registration object, so the kept judges are dropped and the
  // service gets another try.
  setAgentConnection(connection);
  expect([judgeFallbackLabel(), selectJudge().name]).toEqual([null, "ruk"]);
});

test("on a machine without an agent, that refusal reads as having no judge", async () => {
  const connection = new ScriptedConnection([providerRow("claude", { installed: false })]);
  setAgentConnection(connection);
  const judge = selectJudge();
  await expect(judge.ask("state", questions)).rejects.toMatchObject({ message: "judge_unavailable" });
  // The judge picked before the refusal and one picked after it must agree, because both are the
  // one kept for this registration.
  for (const each of [judge, selectJudge()])
    expect([each.name, each.available, each.switched]).toEqual(["none", false, undefined]);
  expect(connection.requests).toEqual([]);
});

test("beside the mock agent the mock judge answers, even when signed in", async () => {
  setAgentConnection(new ScriptedConnection([providerRow("mock")]));
  expect(await selectJudge().ask("state", questions)).toMatchObject({ q: { noul: 0.5 } });
  expect(service).not.toHaveBeenCalled();
});
