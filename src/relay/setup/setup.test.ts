/*
 * Checks how command-line agents are found, installed and signed in, using scripted agents in a
 * sealed home folder. `writeScript` sets how they behave, and `readLog` tells which processes ran.
 * The detection tests call the detector, whose cache lives in its module and carries over from
 * test to test, so their order matters. The setup jobs are driven through a relay's HTTP API, and
 * the last group runs single steps in a shell.
 */
import { mkdirSync, rmSync } from "node:fs";
import { delimiter, join } from "node:path";
import { afterAll, afterEach, describe, expect, test, vi } from "vitest";
import { sealThisProcess } from "../../../scripts/sealedEnvironment.mjs";
import { type AgentScript, readLog, writeScript } from "../../../scripts/standIns/script.mjs";
import { startTestRelay, survivors, type TestRelay } from "../../testing/testRelay";
import type { RelayOptions } from "../server/relayOptions";
import { cliPath, findBinary } from "./agentEnvironment";
import { detectProviders } from "./detectProviders";
import { runStep } from "./setupSteps";

/**
 * Awaited at the top level, as the tests below build their paths from `home`.
 */
const { folder: home, remove } = await sealThisProcess();
afterAll(remove);
afterEach(() => void vi.useRealTimers());

describe("detection", () => {
  test("the search path gains the installers' folders once, after its own, and the newest Node's", () => {
    // Sorted as plain text, v9.11.2 would come after v10.1.0. Only a numeric comparison picks the
    // newest.
    for (const version of ["v9.11.2", "v10.1.0"])
      mkdirSync(join(home, ".nvm/versions/node", version), { recursive: true });
    // "/usr/local/bin" is also one of the system folders, so it must appear once, at its first
    // place, and the empty entry must vanish.
    const folders = cliPath({ PATH: ["/usr/local/bin", "", "/own"].join(delimiter) }).split(delimiter);
    expect(folders.slice(0, 4)).toEqual([
      "/usr/local/bin",
      "/own",
      "/opt/homebrew/bin",
      join(home, ".local/bin"),
    ]);
    expect(folders.at(-1)).toBe(join(home, ".nvm/versions/node/v10.1.0/bin"));
    // Given folders replace the usual ones, so the program in "bin" isn't found here, but is on
    // the next line.
    expect(findBinary("claude", process.env, [home])).toBeUndefined();
    expect(findBinary("claude", process.env)).toBe(join(home, "bin/claude"));
  });

  test("an old answer is returned at once, and renewed behind it", async () => {
    // The search finds a file for claude, as the test above shows, so here it is the probe that
    // makes it count as not installed. This must be the first detection, while the cache is empty.
    expect(await detectProviders()).toMatchObject([{ installed: false }, { installed: false }]);
    writeScript(home, { claude: { signedIn: false }, codex: {} });
    // One second more than the minute for which a result is fresh.
    vi.setSystemTime(Date.now() + 61_000);
    // Still the old result, though the script has changed. This call starts the renewal that the
    // poll below waits for.
    expect(await detectProviders()).toMatchObject([{ installed: false }, { installed: false }]);
    await expect.poll(detectProviders).toMatchObject([
      { id: "claude", installed: true, version: "2.0.14", loggedIn: false },
      { id: "codex", installed: true, version: "0.46.0", loggedIn: true },
    ]);
  });

  test("those who ask at once share two detections, the second of which knows what has just changed", async () => {
    writeScript(home, { codex: {} });
    // Not awaited, so that the calls below meet a running detection.
    const first = detectProviders({ force: true });
    writeScript(home, { codex: { signedIn: false } });
    const answers = await Promise.all(Array.from({ length: 20 }, () => detectProviders({ force: true })));
    // All twenty get the very same array, that of the one detection queued behind the first.
    expect(new Set(answers).size).toBe(1);
    // The first detection may have read the old script, so its result must not be shared.
    expect(answers[0]).not.toBe(await first);
    expect(answers[0]?.[1]).toMatchObject({ id: "codex", loggedIn: false });
  });

  test("isn't started by another site's page, which can't read the answer", async () => {
    writeScript(home, { codex: {} });
    await detectProviders({ force: true });
    // The cache now says signed in and the script signed out, so the answer tells whether a new
    // detection ran.
    writeScript(home, { codex: { signedIn: false } });
    const relay = await startTestRelay();
    const isSignedIn = async (headers: Record<string, string>) => {
      const response = await fetch(`http://127.0.0.1:${relay.port}/v1/status?refresh`, { headers });
      return /"id":"codex".*?"loggedIn":true/.test(await response.text());
    };
    // This must come before the plain request, which renews the cache.
    expect(await isSignedIn({ "sec-fetch-site": "cross-site" })).toBe(true);
    expect(await isSignedIn({})).toBe(false);
    await relay.close();
  });
});

describe("a setup job", () => {
  let relay: TestRelay;
  afterEach(async () => {
    await relay.close();
    // The log is removed so that the next test reads only its own processes.
    rmSync(join(home, "stand-ins.log"), { force: true });
  });

  async function start(codex: AgentScript | undefined, options: Partial<RelayOptions> = {}) {
    writeScript(home, { codex });
    relay = await startTestRelay(options);
    // No spare agent process is kept, as it could mix with the processes that a test looks for in
    // the log.
    await relay.call("POST", "/v1/settings", { keepWarm: false });
  }

  const job = async (provider = "codex") => (await relay.call("GET", `/v1/setup/${provider}`)).json;
  async function runJob(provider = "codex") {
    // The start is answered at once, while the job goes on. Its end can only be seen by polling.
    expect((await relay.call("POST", `/v1/setup/${provider}`)).json).toEqual({
      provider,
      phase: "installing",
    });
    await expect.poll(async () => (await job(provider)).phase, { timeout: 50_000 }).toMatch(/done|failed/);
    return job(provider);
  }

  test.each(["claude", "codex"])("leads %s from not installed to ready", async (provider) => {
    const onEvent = vi.fn();
    await start(undefined, { onEvent });
    expect(await runJob(provider)).toEqual({ provider, phase: "done" });
    // Nothing was saved as the default, so the agent that has just become ready is chosen.
    expect((await relay.snapshot()).defaultProvider).toBe(provider);
    // Comparing the whole list of calls also shows that the event came only once.
    expect(onEvent.mock.calls).toEqual([["relay_provider_ready", { provider }]]);
  });

  // The rows fail at different points: during the install, after an install that brought no
  // command, and at the sign-in.
  test.each<[AgentScript, string]>([
    [{ installed: false, install: { error: "No space left" } }, "No space left"],
    [{ installed: false, install: { hasNoEffect: true } }, "Installed, but the command was not found"],
    [{ signedIn: false, signIn: { hasNoEffect: true } }, "Sign-in did not finish"],
  ])("fails with its reason: %j", async (script, error) => {
    await start(script);
    expect(await runJob()).toEqual({ provider: "codex", phase: "failed", error });
  });

  test("runs nothing of an install script that hasn't arrived whole", async () => {
    await start({ installed: false, install: { isCutOff: true } });
    // Code 18 is curl's for a transfer that ended early. The empty log then shows that no part of
    // the script started anything.
    expect(await runJob()).toMatchObject({ phase: "failed", error: expect.stringContaining("curl: (18)") });
    expect(readLog(home)).toEqual([]);
  });

  test("shows its lines, refuses a second start, and is idle again when cancelled", async () => {
    // The long pause keeps the install running while the second start is refused and the job
    // cancelled.
    await start({ installed: false, install: { lines: ["Downloading 3%"], pauseMs: 100_000 } });
    await relay.call("POST", "/v1/setup/codex");
    await expect.poll(job).toMatchObject({ phase: "installing", line: "Downloading 3%" });
    expect(await relay.call("POST", "/v1/setup/codex")).toEqual({
      status: 409,
      json: { error: "Setup already running" },
    });
    await relay.call("POST", "/v1/setup/codex/cancel");
    // Polled, since a job is idle only once its processes have ended, which may be after the reply
    // to the cancel.
    await expect.poll(job).toEqual({ provider: "codex", phase: "idle" });
    expect(await survivors(readLog(home).map(({ pid }) => pid))).toEqual([]);
  });

  test("that is only played fails once for Codex, then succeeds", async () => {
    await start(undefined, { mockSetup: 1 });
    expect(await runJob()).toMatchObject({ error: "Download failed: network unreachable" });
    // The same relay must serve both runs, as it is the second that succeeds.
    expect(await runJob()).toMatchObject({ phase: "done" });
    expect((await relay.snapshot()).providers).toMatchObject([
      { installed: false },
      { loggedIn: true, version: "0.0.0" },
    ]);
    // No scripted agent was started, although the job reported success.
    expect(readLog(home)).toEqual([]);
  });
});

describe("a step", () => {
  async function perform(program: string, timeoutMs = 50_000) {
    const lines: string[] = [];
    // `runStep` only prepares the step; the function that it returns runs it. The signal is never
    // aborted, so a step ends by itself or by its timeout.
    const step = runStep("/bin/sh", ["-c", program], process.env, timeoutMs, "Too slow");
    return {
      error: await step({ onLine: (line) => lines.push(line), signal: new AbortController().signal }),
      lines,
    };
  }

  // An undefined error means success. In the first row the title and colours are removed, the
  // carriage return splits 10% and 20% into two lines, and 150 zeros are cut to 140. In the
  // others, error output becomes the reason, and a silent failure falls back to its exit code.
  test.each([
    [
      String.raw`printf '\033]0;title\007\033[1;32m10%%\r20%%\033[0m\n%0150d\n' 0`,
      undefined,
      ["10%", "20%", "0".repeat(140)],
    ],
    ["echo 'See https://help.example' >&2; exit 1", "See https://help.example", []],
    ["exit 7", "Exited with code 7", []],
  ])("%s", async (program, error, lines) => {
    expect(await perform(program)).toEqual({ error, lines });
  });

  test("ends when its time is up", async () => {
    // The program would sleep for 100 seconds but gets 50 milliseconds.
    expect((await perform("sleep 100", 50)).error).toBe("Too slow");
  });

  test("ends with its program, and leaves the browser that it opened alone", async () => {
    // The shell prints the id of its background process and exits. The sleep, which plays the
    // browser, inherits the output, so the step must not wait for that to close.
    const { error, lines } = await perform("sleep 100 & echo $!");
    const browser = Number(lines[0]);
    expect([error, await survivors([browser], 0)]).toEqual([undefined, [browser]]);
    // The step leaves it running, so the test has to end it.
    process.kill(browser);
  });
});
