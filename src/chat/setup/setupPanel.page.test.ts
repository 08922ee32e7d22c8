/*
 * Mounts the panel in a browser page against a scripted relay and checks what the user can read
 * and press. A test changes the relay's fields or sets an answer for one route, then waits until
 * the page shows the result. Expected texts are the joined texts of an element's parts, without
 * spaces: "Claude Code2.0.14Default" is the name, the second line and the default control. `mount`
 * leaves its cleanup in `dispose`, which runs after each test because all panels share one body.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ProviderInfo } from "../../agent/protocol";
import {
  controlsNamed,
  enabledControl,
  eventually,
  expectTexts,
  pressButton,
  textsOf,
} from "../../testing/pageControls";
import { OWNER_TOKEN, providerRow, refusal, ScriptedRelay } from "../../testing/scriptedRelay";
import type { AgentSetupOptions } from "./setupContext";
import { mountAgentSetup } from "./setupPanel";

const CLAUDE = providerRow("claude", { version: "2.0.14" });
const CODEX = providerRow("codex");
/**
 * `loggedIn: null` means unknown. It goes with a missing agent here, but an installed agent with
 * null counts as ready, as a case below shows.
 */
const NO_CLAUDE = providerRow("claude", { installed: false, loggedIn: null });
const NO_CODEX = providerRow("codex", { installed: false, loggedIn: null });
const CODEX_TILE = '[aria-label="Codex"]';
/**
 * Does nothing at first, so that the cleanup also works when a test fails before it has mounted a
 * panel.
 */
let dispose = () => {};

afterEach(() => {
  // Comes before the real timers return, so that an interval made with fake timers is cleared by
  // the matching fake `clearInterval`. A test may have disposed already, so a second call must do
  // no harm.
  dispose();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** In the desktop application the page is the relay's owner; in a browser it has the token that it was given. */
async function mount(
  relay: ScriptedRelay,
  token: string | null = OWNER_TOKEN,
  options: AgentSetupOptions = {},
) {
  const desktop = token === OWNER_TOKEN;
  if (desktop) relay.offerBridge();
  const connection = await relay.connect(token);
  // The options are spread last, so a test can replace the connection or the desktop flag as well.
  const panel = mountAgentSetup(document.body, { connection, desktop, ...options });
  dispose = () => {
    panel.dispose();
    // The panel never stops a connection that it was given, so the test has to.
    connection.stop();
  };
  return connection;
}

const expectTitle = (title: string) => expectTexts(".pv-rs-status", [title]);
const expectTiles = (texts: string[]) => expectTexts(".pv-rs-tile", texts);
/**
 * Finds radios only. The "Default" pill of a page that isn't the owner reads the same but doesn't
 * count here.
 */
const chosenTiles = () =>
  [...document.querySelectorAll(".pv-rs-tile:has(:checked)")].map((tile) => tile.ariaLabel);
const choose = (name: string) => page.getByRole("group", { name }).getByRole("radio").click();

/**
 * Preferences held in memory, with null for a key that was never set.
 */
function teamOption(preferred?: string) {
  const stored = new Map(preferred ? [["provider", preferred]] : []);
  const prefs = {
    get: (key: string) => stored.get(key) ?? null,
    set: (key: string, value: string) => void stored.set(key, value),
  };
  return { label: "Acme AI", prefs };
}

describe("the tiles", () => {
  const KEYLESS = providerRow("team", { installed: false, loggedIn: null, note: "Add your key" });

  // Each row gives the case, the token, the relay's providers, the title and the tiles' texts. The
  // same missing agent has an install button for the owner, but commands to copy for a paired page
  // without a ready agent.
  test.each<[string, string, ProviderInfo[], string, string[]]>([
    [
      "the owner",
      OWNER_TOKEN,
      [CLAUDE, NO_CODEX],
      "Connected",
      ["Claude Code2.0.14Default", "CodexNot installedInstall and sign in"],
    ],
    [
      "a paired page",
      "paired",
      [CLAUDE, NO_CODEX],
      "Connected",
      ["Claude Code2.0.14Default", "CodexNot installed"],
    ],
    [
      "a paired page without an agent",
      "paired",
      [{ ...CLAUDE, loggedIn: false }, NO_CODEX],
      "No agent signed in",
      [
        "Claude CodeSigned outSign inclaude auth loginCopyRetry",
        "CodexNot installedInstallinstall codexCopySign incodex loginCopyRetry",
      ],
    ],
    [
      "an unknown sign-in",
      OWNER_TOKEN,
      [{ ...CODEX, loggedIn: null, gateway: { label: "Corp" } }],
      "Connected",
      ["CodexReady · via CorpDefault"],
    ],
    [
      "a missing key",
      OWNER_TOKEN,
      [{ ...KEYLESS, setupUrl: "https://site.example/keys" }],
      "No agent signed in",
      ["Acme AITeam endpointAdd your API key"],
    ],
    [
      "a key page that is no web address",
      OWNER_TOKEN,
      [{ ...KEYLESS, setupUrl: "javascript:0" }],
      "No agent signed in",
      ["Acme AITeam endpoint"],
    ],
  ])("for %s", async (_, token, providers, title, tiles) => {
    await mount(new ScriptedRelay(providers), token);
    await expectTitle(title);
    await expectTiles(tiles);
  });

  test("without a relay there are none, but the team's own", async () => {
    // There is neither a connection nor a bridge, so nothing has to be waited for and the checks
    // can follow at once.
    dispose = mountAgentSetup(document.body).dispose;
    expect(textsOf(".pv-rs-hero")).toEqual(["Relay not runningnpm startCopyRetry"]);
    expect(controlsNamed("Retry")[0].disabled).toBe(true);
    dispose();
    dispose = mountAgentSetup(document.body, { team: teamOption() }).dispose;
    expect([textsOf(".pv-rs-status"), chosenTiles()]).toEqual([["Connected"], ["Acme AI"]]);
  });

  test("an agent that was installed by hand is found by a new check", async () => {
    const relay = new ScriptedRelay([NO_CODEX]);
    await mount(relay, "paired");
    await enabledControl("Retry");
    // The page isn't told of this change. It shows only after Retry has asked for the status with
    // `refresh=1`.
    relay.providers = [CODEX];
    await pressButton("Retry");
    await expectTitle("Connected");
    expect(relay.sent("GET /v1/status?refresh=1")).toHaveLength(1);
  });
});

describe("a setup job", () => {
  test("leads from not installed to ready", async () => {
    const relay = new ScriptedRelay([NO_CLAUDE, NO_CODEX]);
    await mount(relay);
    await pressButton("Install and sign in", CODEX_TILE);
    await enabledControl("Cancel");
    relay.jobs.codex = { phase: "installing", line: "Downloading 40%" };
    await expectTexts(CODEX_TILE, ["CodexNot installedInstallingCancelDownloading 40%"]);
    // The row and the phase change with no await between them, so the status refresh that the new
    // phase causes already finds the new row.
    relay.providers = [NO_CLAUDE, { ...CODEX, loggedIn: false }];
    relay.jobs.codex = { phase: "signing-in" };
    await expectTexts(CODEX_TILE, ["CodexSigned outFinish signing in in your browserCancel"]);
    Object.assign(relay, { providers: [NO_CLAUDE, CODEX], defaultProvider: "codex" });
    relay.jobs.codex = { phase: "done" };
    await expectTitle("Connected");
    expect(chosenTiles()).toEqual(["Codex"]);
    // One refresh for installing to signing-in and one for signing-in to done. The new progress
    // line kept its phase and caused none.
    expect(relay.sent("GET /v1/status?refresh=1")).toHaveLength(2);
    expect(relay.sent("POST /v1/setup/codex")).toMatchObject([{ token: OWNER_TOKEN }]);
  });

  test("that ran before the panel is taken up; it can fail, be tried again and be cancelled", async () => {
    const relay = new ScriptedRelay([NO_CODEX]);
    // Set before the mount, so only the panel's first load can find this job; no button was
    // pressed.
    relay.jobs.codex = { phase: "installing" };
    await mount(relay);
    await enabledControl("Cancel");
    relay.jobs.codex = { phase: "failed", error: "No space left" };
    // After a failure the row offers the commands for doing it by hand beside the new try.
    await expectTexts(".pv-rs-row", [
      "No space leftTry againInstallinstall codexCopySign incodex loginCopyCheck again",
    ]);
    await pressButton("Try again");
    await pressButton("Cancel");
    await expectTexts(".pv-rs-row", ["Install and sign in"]);
  });

  test.each<[string, () => object, RegExp]>([
    ["runs already", () => refusal(409), /^InstallingCancel$/],
    ["is refused", () => refusal(500), /^Could not startTry again/],
    ["gets no answer", () => Promise.reject(new TypeError()), /^Plovinta is not runningTry again/],
  ])("whose start %s says so", async (_, answer, shown) => {
    const relay = new ScriptedRelay([NO_CODEX]);
    relay.answers.set("POST /v1/setup/codex", answer);
    await mount(relay);
    await enabledControl("Install and sign in");
    // From here on polls hang, so the text can come only from the reply to the start. It is set
    // after the button is enabled because the panel's first load needs a real answer.
    relay.answers.set("GET /v1/setup/codex", () => new Promise(() => undefined));
    await pressButton("Install and sign in");
    await expectTexts(".pv-rs-row", [expect.stringMatching(shown)]);
  });
});

describe("the default", () => {
  test("is kept by the relay for an agent, and by the user's preference for an unlisted team model", async () => {
    const relay = new ScriptedRelay([CLAUDE, CODEX]);
    const team = teamOption();
    await mount(relay, OWNER_TOKEN, { team });
    await choose("Acme AI");
    expect([team.prefs.get("provider"), chosenTiles()]).toEqual(["team", ["Acme AI"]]);
    await choose("Codex");
    // The match requires exactly one request, which also proves that choosing the team model
    // before sent the relay no setting.
    await eventually(() =>
      expect(relay.sent("POST /v1/settings")).toMatchObject([{ body: { defaultProvider: "codex" } }]),
    );
    expect(team.prefs.get("provider")).toBe("codex");
    await expect.poll(chosenTiles).toEqual(["Codex"]);
  });

  test("goes back when the relay refuses it", async () => {
    const relay = new ScriptedRelay([CLAUDE, CODEX]);
    relay.answers.set("POST /v1/settings", () => refusal(500));
    await mount(relay);
    await choose("Codex");
    // The click has already moved the radio in the browser, so this waits for the redraw that puts
    // it back.
    await expect.poll(chosenTiles).toEqual(["Claude Code"]);
  });
});

describe("pairing", () => {
  // The name holds markup to show that it is inserted as text. Parsed as HTML, the tags would be
  // missing from the card's text.
  const request = (pairingId: string) => ({ pairingId, code: "0042", clientName: `<b>${pairingId}</b>` });

  test("each request has one card, whose buttons decide that request; a lost decision brings it back", async () => {
    const relay = new ScriptedRelay([CLAUDE]);
    relay.pairings = [request("a"), request("b")];
    const events = [{ type: "pairing", seq: 1, pairing: request("a") }];
    // The event for "a" is held back until a card is on the page. The same request thus arrives
    // twice, once by the list and once by the event, and must not give a second card.
    relay.answers.set("GET /v1/clients/c/poll?since=0", () =>
      enabledControl("Allow").then(() => ({ events, next: 1 })),
    );
    await mount(relay);
    // The poll with `since=1` goes out only after the event was received, so the cards are counted
    // after that.
    await eventually(() => expect(relay.sent("GET /v1/clients/c/poll?since=1")).toHaveLength(1));
    const cards = ["<b>a</b>0042DenyAllow", "<b>b</b>0042DenyAllow"];
    expect(textsOf(".pv-rs-pairing")).toEqual(cards);

    controlsNamed("Deny")[0].click();
    // The first click has removed card "a" already, so the first Allow button is now that of "b".
    controlsNamed("Allow")[0].click();
    expect(textsOf(".pv-rs-pairing")).toEqual([]);
    // The relay still lists "b", as if its decision had been lost, and the next load shows the
    // card again.
    relay.pairings = [request("b")];
    await expectTexts(".pv-rs-pairing", [cards[1]]);
    const decisions = relay.requests.map(({ route }) => route).filter((route) => route.includes("/pair/"));
    expect(decisions).toEqual(["POST /v1/pair/a/deny", "POST /v1/pair/b/approve"]);
  });

  test("a browser's page asks four times in a row, then waits for the user", async () => {
    const relay = new ScriptedRelay([CLAUDE]);
    let decide = (_status: object) => {};
    relay.answers.set("POST /v1/pair", () => ({ pairingId: "p", code: "0815" }));
    relay.answers.set("GET /v1/pair/p", () => ({ status: "expired" }));
    await mount(relay, null);
    await expectTitle("Allow Plovinta to use your agent");
    await pressButton("Connect");
    await eventually(() => expect(relay.sent("GET /v1/pair/p")).toHaveLength(4));
    await expectTitle("Approval request expired");

    // This answer stays open until the test calls `decide`, which keeps the waiting state on the
    // page long enough to be read.
    relay.answers.set("GET /v1/pair/p", () => new Promise((resolve) => (decide = resolve)));
    // Gives a fifth request one turn of the event loop to go out before the count is checked.
    await new Promise((resume) => setTimeout(resume));
    expect(relay.sent("POST /v1/pair")).toHaveLength(4);
    await pressButton("Connect");
    await expectTexts(".pv-rs-hero-top", ["Approve in the Plovinta desktop appCode 0815RetryCancel"]);
    decide({ status: "approved", token: "paired" });
    await expectTitle("Connected");
  });
});

test("the settings show what holds, and the panel follows a pause and its end", async () => {
  const relay = new ScriptedRelay([CLAUDE]);
  // Differs from the true that the popover starts with, so an unchecked switch proves that the
  // relay's value was read.
  relay.keepWarm = false;
  await mount(relay);
  await pressButton("Settings");
  const switchedOn = () => textsOf(".pv-rs-switch:has(:checked)");
  const flip = (name: string) => page.getByRole("switch", { name }).click();
  await expectTexts(".pv-rs-switch", ["Open at login", "Keep Claude ready", "Pause Plovinta AI"]);
  await expect.poll(switchedOn).toEqual(["Open at login"]);
  await flip("Open at login");
  await flip("Keep Claude ready");
  await expect
    .poll(() => [relay.shell.openAtLogin, relay.keepWarm, switchedOn()])
    .toEqual([false, true, ["Keep Claude ready"]]);

  await flip("Pause Plovinta AI");
  await expectTexts(".pv-rs-hero", ["Relay not runningRetry"]);
  // Nobody is there to take this.
  await flip("Keep Claude ready");
  // The flip couldn't reach the paused relay, so the value it reported last, true, comes back.
  await expect.poll(switchedOn).toEqual(["Keep Claude ready", "Pause Plovinta AI"]);
  await flip("Pause Plovinta AI");
  await expectTitle("Connected");
  // A press outside the popover closes it, and the redraw is immediate, so the next check needn't
  // wait.
  await page.getByText("Connect an agent").click();
  expect(textsOf(".pv-rs-switch")).toEqual([]);
});

test("a disposed panel asks nothing more", async () => {
  // Only the interval functions are faked. The timeouts that other code may wait for still run.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const relay = new ScriptedRelay([NO_CODEX]);
  relay.jobs.codex = { phase: "installing" };
  await mount(relay);
  // Cancel shows that the job was taken up, so its polling interval exists before the panel is
  // disposed.
  await enabledControl("Cancel");
  dispose();
  expect([vi.getTimerCount(), textsOf(".pv-rs")]).toEqual([0, []]);
});
