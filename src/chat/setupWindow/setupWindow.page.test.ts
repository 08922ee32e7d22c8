/*
 * Runs the whole setup window against a scripted relay and a stubbed desktop bridge, pressing its
 * buttons and reading the texts on the page. The first tests boot the window and cover skipping,
 * signing in and out, and a paused relay. The last two call the browser sign-in directly, since
 * they need control over the clock and over the moment at which a reply arrives.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installChromeStub } from "../../platform/extension/chromeStub";
import { signOut } from "../../platform/session/session";
import { currentSession } from "../../platform/session/storedSession";
import { enabledControl, eventually, expectTexts, pressButton, textsOf } from "../../testing/pageControls";
import { providerRow, ScriptedRelay } from "../../testing/scriptedRelay";
import { element, withAttributes } from "../../ui/element";
import { bootRelaySetupWindow } from "./bootSetupWindow";
import { SIGN_IN_DEADLINE_MS, SIGN_IN_POLL_MS, startBrowserSignIn } from "./browserSignIn";

const CLAUDE = providerRow("claude");
const SESSION = {
  accessToken: "access",
  refreshToken: "r",
  email: "ada@acme.example",
  expiresAt: Date.now() + 3_600_000,
};
let relay: ScriptedRelay;
let bridge: ReturnType<ScriptedRelay["offerBridge"]>;

installChromeStub();

beforeEach(() => {
  // The window's own timers would outlast a test.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  // Each test gets a new relay, so that answers, providers and shell settings changed by one don't
  // reach the next.
  relay = new ScriptedRelay([CLAUDE]);
  bridge = relay.offerBridge();
});
afterEach(() => {
  // The session outlives the page's elements, and a later `boot` would find it and pass over the
  // gate.
  signOut();
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function boot() {
  document.body.replaceChildren(withAttributes(element("div"), { id: "app" }));
  return bootRelaySetupWindow();
}

/** The route at which the sign-in that was opened last hands its session over. */
function handOverRoute(): string {
  // Reading the parameter undoes the encoding of `return_to`. The id is random, so this route is
  // known only once the sign-in page has been opened.
  const returnTo = new URL(bridge.openExternal.mock.lastCall?.[0]).searchParams.get("return_to");
  const id = /^\/addin\/authDone\.html\?pair=([\da-f]{32})$/.exec(returnTo ?? "")?.[1];
  return `GET /api/addin/pair/${id ?? expect.unreachable(`No pairing id in ${returnTo}`)}`;
}

test("the gate is shown until it is skipped, which the next start remembers; the window never registers", async () => {
  await boot();
  await pressButton("Sign in with Google");
  await expectTexts(".pv-rs-gate-form", ["Finish signing in in your browserCancel"]);
  await pressButton("Cancel");
  await pressButton("Skip");
  await expectTexts(".pv-rs-status", ["Connected"]);
  expect(textsOf(".pv-rs-gate")).toEqual([]);

  // The second start uses the same relay, whose shell settings still hold the skip.
  await boot();
  await expectTexts(".pv-rs-head", ["PlovintaSign in"]);
  expect([...relay.sent("POST /v1/clients"), ...relay.sent("POST /v1/pair")]).toEqual([]);
});

test("a sign-in brings the team's model, and signing out takes it away without the gate coming back", async () => {
  relay.answers.set("GET /api/account/summary", () => ({
    authState: "authenticated",
    aiEndpoint: { label: "Acme AI" },
  }));
  // The relay lists the team's model only while the window reports a team, so the tiles below show
  // that both signing in and signing out were reported.
  relay.answers.set("PUT /v1/team", ({ body }) => {
    relay.providers = body.team ? [CLAUDE, providerRow("team")] : [CLAUDE];
    return { ok: true };
  });
  await boot();
  await pressButton("Sign in with Google");
  relay.answers.set(handOverRoute(), () => SESSION);
  // Only the interval functions are faked here: the sign-in loop waits its two seconds in real
  // time before it asks for the session.
  await expectTexts(".pv-rs-account", [SESSION.email]);
  await expectTexts(".pv-rs-name > b", ["Claude Code", "Acme AI"]);

  await pressButton("Settings");
  await pressButton("Sign out");
  await expectTexts(".pv-rs-name > b", ["Claude Code"]);
  await enabledControl("Sign in");
  // Signing out also counts as a skip, which keeps the gate from coming back.
  expect([currentSession(), relay.shell.signInSkipped]).toEqual([null, true]);
});

test("opened during a pause, it says so, and finds the relay when that ends", async () => {
  Object.assign(relay.shell, { paused: true, signInSkipped: true });
  await boot();
  await expectTexts(".pv-rs-hero", ["Relay not runningRetry"]);
  await pressButton("Settings");
  await expectTexts(".pv-rs-switch:has(:checked)", ["Open at login", "Pause Plovinta AI"]);
  document.querySelector<HTMLElement>('[data-key="paused"]')?.click();
  await expectTexts(".pv-rs-status", ["Connected"]);
});

test("a reply without a token is no session, and the wait ends at its deadline", async () => {
  // The loop has to wait for real, while `setSystemTime` moves only the date. The first reply has
  // no token, so the loop goes on; the second pushes the date past the deadline, and the loop ends
  // after two requests.
  vi.useRealTimers();
  const { done } = startBrowserSignIn();
  const route = handOverRoute();
  relay.answers.set(route, () => {
    if (relay.sent(route).length === 2) vi.setSystemTime(Date.now() + SIGN_IN_DEADLINE_MS);
    return { email: SESSION.email };
  });
  expect([await done, relay.sent(route).length, currentSession()]).toEqual([null, 2, null]);
});

test("a session that arrives after Cancel isn't taken", async () => {
  // Now `setTimeout` is faked too, so the loop asks only when the test moves the clock.
  vi.useFakeTimers();
  let handOver = (_session: object) => {};
  const signIn = startBrowserSignIn();
  const reply = Response.json({});
  // The body stays unread until `handOver` is called, which holds the loop inside its request
  // while the sign-in is cancelled.
  const read = vi
    .spyOn(reply, "json")
    .mockImplementation(() => new Promise((resolve) => (handOver = resolve)));
  relay.answers.set(handOverRoute(), () => reply);
  await vi.advanceTimersByTimeAsync(SIGN_IN_POLL_MS);
  await eventually(() => expect(read).toHaveBeenCalled());
  signIn.cancel();
  // `done` settles although the request is still open, because the cancellation wins the race.
  expect(await signIn.done).toBeNull();
  handOver(SESSION);
  // Gives the loop time to take in the late reply, and to poll again if it were still running.
  await vi.advanceTimersByTimeAsync(SIGN_IN_POLL_MS);
  expect(currentSession()).toBeNull();
});
