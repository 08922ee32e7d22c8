/*
 * Exercises RelayHost with real relays on local ports: its settings, pausing, retried starts and
 * closing, then the access token lookup and pairing in a terminal. createHost records each host so
 * that the cleanup after each test can close it and free its port for the next one. Several tests
 * leave a call unawaited on purpose, so that another action overlaps it.
 */
import { PassThrough } from "node:stream";
import { afterAll, afterEach, expect, test, vi } from "vitest";
import { sealThisProcess } from "../scripts/sealedEnvironment.mjs";
import { fieldsOf } from "../src/base/fieldsOf";
import { relayRequest } from "../src/chat/connection/relayRequest";
import { appAccessToken } from "./appAccessToken";
import { RelayHost } from "./relayHost";
import { APP_ORIGIN, readSettings } from "./settings";
import { askPairingsInTerminal } from "./terminalPairing";

const sealed = await sealThisProcess();
const hosts: RelayHost[] = [];

afterAll(() => sealed.remove());
afterEach(async () => {
  vi.restoreAllMocks();
  // Splicing empties the shared list while closing, so no host is closed again after a later test.
  await Promise.all(hosts.splice(0).map((host) => host.close()));
});

function createHost(retryPauseMs?: number) {
  const settings = readSettings(["--dev"], process.env);
  // The web service fails throughout, so these tests also show that a relay starts without it.
  const apiBase = () => Promise.reject(new Error("The web service didn't start"));
  hosts.push(
    new RelayHost({ settings, appOrigin: APP_ORIGIN, apiBase, accessToken: async () => null, retryPauseMs }),
  );
  return hosts.at(-1)!;
}

test("the relay's switches count only in development", () => {
  const env = {
    PLOVINTA_RELAY_PORTS: "5, x,-1,2.5,7",
    PLOVINTA_RELAY_MOCK: "1",
    PLOVINTA_RELAY_MOCK_SETUP: "0",
  };
  // Of the ports, "x", -1 and 2.5 are dropped. The setup switch is on although its text is "0".
  expect(readSettings(["--dev"], env)).toMatchObject({
    relayPorts: [5, 7],
    relayMock: true,
    relayMockSetup: true,
  });
  expect(readSettings([], env)).toMatchObject({
    relayPorts: undefined,
    relayMock: false,
    relayMockSetup: false,
  });
});

test("a pause frees the port, and pages keep their token after it", async () => {
  const host = createHost();
  const before = await host.info();
  const snapshot = () => relayRequest({ method: "GET", path: "/v1/snapshot", ...before });
  await host.setRelayPaused(true);
  await expect(host.info()).rejects.toThrow("Relay is not running");
  await expect(snapshot()).rejects.toThrow();

  // The calls aren't awaited, so they overlap; the last one decides, and info must again give the
  // same port and token.
  for (const paused of [false, true, false]) void host.setRelayPaused(paused);
  expect(await host.info()).toEqual(before);
  expect((await snapshot()).status).toBe(200);
});

test("a start is tried until the old process has gone, but not for ever, and again when a page asks", async () => {
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const old = createHost();
  const { port } = await old.info();
  // A pause of 1 ms uses up the tries quickly, while the old relay still holds the port.
  const late = createHost(1);
  await expect(late.info()).rejects.toThrow(`A Plovinta relay is already running on port ${port}`);

  const host = createHost();
  // Left pending on purpose: this start has to fail at least once, then succeed after the old host
  // closes.
  const info = host.info();
  await expect.poll(() => host.error).toContain("already running");
  await old.close();
  expect([(await info).port, host.error]).toEqual([port, null]);
  await host.close();
  // This host had given up before; asking for its info starts it anew.
  expect((await late.info()).port).toBe(port);
});

test("a quit during the start leaves no relay", async () => {
  const host = createHost();
  const starting = host.launchRelay();
  // Closes while the launch is still under way; awaiting the launch afterwards proves that it
  // leaves no relay behind.
  await host.close();
  await starting;
  expect(host.relay).toBeNull();
});

test("the access token is that of the first window that has one; a page that hangs is passed over", async () => {
  // In order: one that never answers and is left after 20 ms, one that fails, one with an empty
  // token, and the one whose token counts.
  const answers = [
    () => new Promise(() => undefined),
    () => Promise.reject(new Error("gone")),
    async () => "",
    async () => "second",
  ];
  expect(
    await appAccessToken(
      answers.map((evaluate) => ({ evaluate })),
      20,
    ),
  ).toBe("second");
});

test("without windows, pairing is asked in the terminal: only a yes allows", async () => {
  const host = createHost();
  const [input, output] = [new PassThrough(), new PassThrough()];
  let shown = "";
  output.on("data", (text) => (shown += text));
  askPairingsInTerminal(host, input, output);
  const { port } = await host.info();

  async function pair(answer: (pairingId: string) => unknown) {
    shown = "";
    // The name carries an escape character, which could control the terminal; the expected prompt
    // shows a space in its place.
    const body = { surface: "studio", clientName: "Add-on\u001b[2J" };
    const { pairingId, code } = fieldsOf(
      (await relayRequest({ method: "POST", path: "/v1/pair", body, port })).json,
    );
    await expect
      .poll(() => shown)
      .toBe(`Add-on [2J wants to connect (from local).\nCode ${code}. Allow? [y/N] `);
    await answer(String(pairingId));
    return fieldsOf((await relayRequest({ method: "GET", path: `/v1/pair/${pairingId}`, port })).json).status;
  }

  // Decided at the relay while the terminal still waits, so the prompt must say that its question
  // has lapsed.
  expect(await pair((pairingId) => host.relay?.decidePairing(pairingId, false))).toBe("denied");
  await expect.poll(() => shown).toContain("no longer waiting");
  // A bare Enter takes the default, No; the next line shows that a capital Y is accepted too.
  expect(await pair(() => input.write("\n"))).toBe("denied");
  expect(await pair(() => input.write("Y\n"))).toBe("approved");
});
