/*
 * Drives the menu bar's controller with a fake shell and a fake relay, and checks the plain
 * functions that place the popover and word its texts. The fakes write what the controller shows
 * and opens into one `seen` object, and read the snapshot and the pause from it, so a test changes
 * `seen` and then looks there for the effect. The controller tests run on a fake clock, which
 * `menuBar` turns on and the hook after each test turns off.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { ProviderInfo, RelaySnapshot } from "../../src/agent/protocol";
import type { RelayHandle } from "../../src/relay/server/relayOptions";
import type { ShellWindow, TrayLook, TrayOptions, WindowOptions } from "../shell/shell";
import { activityPhrase, agentState, clientTitle } from "./agentState";
import { createMenuBar } from "./controller";
import { iconImage } from "./iconImages";
import { popoverBounds, popoverHeight } from "./popoverPlace";

afterEach(() => void vi.useRealTimers());

/**
 * The label equals the id, so the texts expected below contain ids such as "claude".
 */
const provider = (id: string, more: Partial<ProviderInfo> = {}) =>
  ({ id, label: id, installed: true, loggedIn: true, ...more }) as ProviderInfo;
/**
 * `more` is spread last and replaces whole fields: a test that passes `providers` gets just those,
 * without claude and codex.
 */
const snapshotOf = (more: object = {}): RelaySnapshot => ({
  ...{
    port: 1,
    providers: [provider("claude"), provider("codex")],
    defaultProvider: "claude",
    keepWarm: false,
  },
  ...{ clients: [], runs: [], pairings: [], profileName: null, issues: {}, ...more },
});

function menuBar() {
  const seen = {
    snapshot: snapshotOf(),
    isPaused: false,
    looks: [] as TrayLook[],
    windows: [] as WindowOptions[],
  };
  // One object stands for each window that is opened, so `close` counts the calls over all of
  // them.
  const window = {
    close: vi.fn(async () => undefined),
    send: async () => undefined,
  } as unknown as ShellWindow;
  const relay = { port: 1, snapshot: async () => seen.snapshot, stopRun: vi.fn() } as unknown as RelayHandle;
  let tray!: TrayOptions;
  const done = async () => undefined;
  const bar = createMenuBar({
    shell: {
      createTray(options) {
        tray = options;
        return { show: (look) => void seen.looks.push(look), destroy: done };
      },
      async openWindow(options) {
        seen.windows.push(options);
        return window;
      },
    },
    ...{
      address: "",
      bridgeScript: "",
      version: "2.0.0",
      test: false,
      isStudio: () => true,
      getRelayError: () => null,
    },
    ...{ showEditor: done, openSetup: done, openProfile: done, quit: done, setPref: done },
    getRelay: () => (seen.isPaused ? null : relay),
    isPaused: () => seen.isPaused,
    setPaused: async (paused) => void Object.assign(seen, { isPaused: paused }),
    getPrefs: () => ({ openAtLogin: false, showInDock: false }),
  });
  // Doesn't await the action itself. Moving the fake clock, even by 0 ms, lets the promises it
  // started settle.
  const after = async (action: () => unknown, ms = 0) => {
    action();
    await vi.advanceTimersByTimeAsync(ms);
  };
  // Speaks through the bridge of the window opened last. If none has been opened, the message is
  // dropped without an error.
  const say = (message: object, from = window) =>
    after(() => seen.windows.at(-1)?.bridge?.onMessage(from, JSON.stringify(message), done));
  vi.useFakeTimers();
  return {
    bar,
    seen,
    relay,
    window,
    say,
    after,
    click: (ms = 0) => after(() => tray.onClick({ x: 0, y: 0 }), ms),
  };
}

// The expected looks show two changes of the working picture within the first 1400 ms. After
// "attention" another 1400 ms add no look, although the run is still in the snapshot.
test("the icon blinks while agents work, shows attention before that, and is grey when paused", async () => {
  const { bar, seen, after } = menuBar();
  seen.snapshot = snapshotOf({ runs: [{}] });
  await after(bar.refresh, 1400);
  seen.snapshot = snapshotOf({ runs: [{}], pairings: [{}] });
  await after(bar.refresh, 1400);
  // Taken from the first look, so the item of an old menu must still work after later looks.
  const pause = seen.looks[0].menu[1];
  await after(() => pause !== "separator" && pause.run());
  const pictures = ["working", "workingAlt", "attention", "offline"] as const;
  // Images are compared by identity, which works because `iconImage` keeps one image for each
  // picture.
  expect(seen.looks.map(({ image }) => pictures.find((each) => iconImage(each) === image))).toEqual([
    "working",
    "workingAlt",
    "working",
    "attention",
    "offline",
  ]);
  expect(seen.looks.at(-1)).toMatchObject({
    tooltip: "Plovinta AI paused",
    menu: [{}, { label: "Resume Plovinta AI" }, "separator", {}],
  });
});

test("the click that closes the popover doesn't open it again, and only the popover's page is heard", async () => {
  const { seen, relay, window, say, click } = menuBar();
  await click();
  const stop = { channel: "pv:menu-action", action: { type: "stop-run", runId: "r1" } };
  // The copy has the same methods but is another object, so this stop must be ignored. The single
  // call expected below comes from the next line.
  await say(stop, { ...window });
  await say(stop);
  expect(relay.stopRun).toHaveBeenCalledExactlyOnceWith("r1");
  await say({ channel: "pv:menu-blur" });
  // This click falls in the same fake moment as the blur and opens nothing. The 300 ms pass after
  // it, so that the next click opens a second window.
  await click(300);
  expect([vi.mocked(window.close).mock.calls.length, seen.windows.length]).toEqual([1, 1]);
  await click();
  expect(seen.windows).toHaveLength(2);
});

test("the popover stays within its sizes and the work area", () => {
  const area = { x: 0, y: 30, width: 1600, height: 940 };
  // 5000 is cut to 620, "abc" becomes NaN, then 0, then the least height of 120, and 200.2 is
  // rounded up.
  expect([5000, "abc", 200.2].map(popoverHeight)).toEqual([620, 120, 201]);
  // Centring gives x = 1590 - 158 = 1432, beyond the limit of 1600 - 316 - 8 = 1276. The icon is
  // above the middle at 500, so y = 15 + 20 = 35, raised to 30 + 8 = 38.
  expect(popoverBounds({ x: 1590, y: 15 }, 300, area)).toMatchObject({ x: 1276, y: 38 });
  // Here the icon is in the lower half, so y = 985 - 20 - 300 = 665, just within the limit of 30 +
  // 940 - 300 - 4 = 666.
  expect(popoverBounds({ x: 5, y: 985 }, 300, area)).toMatchObject({ x: 8, y: 665 });
});

const limit = (message: string) => ({ issues: { claude: { code: "usage_limit", message } } });

// The columns are the changed snapshot fields, the text, the label of the offered button and the
// id of the assistant to use instead. A provider "mock" alone counts as none, and a limit's reset
// time appears only if its message names one.
test.each<[object, string, string | undefined, string | undefined]>([
  [{}, "claude · signed in", undefined, undefined],
  [{ providers: [provider("mock")] }, "No AI assistant found", "Set up", undefined],
  [limit("Limit. Resets at 5pm · upgrade"), "claude · usage limit reached · resets 5pm", undefined, "codex"],
  [limit("Limit"), "claude · usage limit reached", undefined, "codex"],
  [{ providers: [provider("claude", { loggedIn: false })] }, "Sign in to claude", "Sign in", undefined],
  [
    { providers: [provider("claude", { installed: false }), provider("team")] },
    "Install claude",
    "Set up",
    "team",
  ],
])("%j reads %j", (more, text, action, alternative) => {
  const state = agentState(snapshotOf(more));
  expect([state.text, state.action, state.alternative?.id]).toEqual([text, action, alternative]);
});

test("clients and activities are named in plain words", () => {
  const clients = [
    ["slides", "Google Slides: Q3"],
    ["slides", "slides"],
    ["sheets", "Budget"],
    ["studio", "Mine"],
  ];
  // A label equal to the surface adds nothing and is left out, and the studio's label is dropped
  // altogether.
  expect(clients.map(([surface, label]) => clientTitle({ surface, label }))).toEqual([
    "Google Slides – Q3",
    "Google Slides",
    "sheets – Budget",
    "Studio",
  ]);
  // "constructor" is a name that plain objects inherit, so a careless lookup would return a
  // function. An unknown activity must come back as it is.
  expect(["Get deck", "constructor"].map(activityPhrase)).toEqual(["Reading the deck", "constructor"]);
});
