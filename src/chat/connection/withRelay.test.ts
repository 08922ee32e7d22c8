// The relay client against the real relay and its mock agent.
import { expect, onTestFinished, test, vi } from "vitest";
import { textResult } from "../../agent/tools/toolTypes";
import { parseAppProfile } from "../../deck/profile";
import { startTestRelay } from "../../testing/testRelay";
import { RelayClient } from "./relayClient";
import { runAgentOnce } from "./runAgentOnce";

// The steps depend on each other: the client must be paired before it can run prompts, and both
// runs must end before it leaves.
test("an outside client pairs, performs a run's tool calls, hears a failure's code and leaves", async () => {
  const relay = await startTestRelay({ mock: true, detect: async () => [] });
  onTestFinished(() => relay.close());
  const executor = vi.fn(async () => textResult("{}"));
  // With no stored token, the client can't skip pairing.
  const tokenStore = { get: () => null, set: vi.fn() };
  const client = new RelayClient({
    surface: "studio",
    label: "Outside",
    ports: [relay.port],
    executor,
    tokenStore,
  });
  // Starts again on each attempt until the client has found the relay.
  await vi.waitFor(async () => {
    await client.start();
    expect(client.state).toBe("unpaired");
  }, 10_000);

  // Not awaited yet, as it settles only after the relay's decision below. Awaiting it here would
  // block the test.
  const pairing = client.pair();
  await vi.waitFor(() => expect(client.state).toBe("pairing"));
  const [{ pairingId, code }] = (await relay.snapshot()).pairings;
  expect(client.pairCode).toBe(code);
  relay.decidePairing(pairingId, true);
  // Pairing succeeds, yet the outside client's profile is not accepted.
  expect([await pairing, await client.putProfile(parseAppProfile({}))]).toEqual([true, false]);

  const run = (prompt: string) => runAgentOnce(client, { prompt, mode: "chat" });
  // The prompt itself tells the mock agent which tool to call and with which arguments.
  expect(await run('@@mock [{"tool":"get_slide","args":{"slideId":"s"}}]')).toEqual({
    ok: true,
    text: "mock done",
  });
  expect(executor.mock.calls).toEqual([["get_slide", { slideId: "s" }]]);
  expect(await run("@@mock-error usage_limit")).toMatchObject({ ok: false, code: "usage_limit" });

  client.stop();
  // The relay learns of the departure a little later, so its list is polled.
  await vi.waitFor(async () => expect((await relay.snapshot()).clients).toEqual([]));
});
