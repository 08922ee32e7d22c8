/*
 * Starts the desktop process and connects its parts. A later launch hands its arguments to the
 * first one and exits; the first checks for room, then opens windows, or serves the pages to a
 * plain browser when it can't. Both ways open the web service and host the relay, and both replace
 * `onLaunch` so that later launches are answered. Parts that need the service's address get
 * functions instead of values, since it is known only once `service.addresses()` resolves.
 * Clean-up is registered through `beforeQuit` as each part is made.
 */
import { spawn } from "node:child_process";
import { readFileSync, watch } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { findChromium } from "../scripts/chromium.mjs";
import { checkRoom } from "../service/files";
import { initAnalytics } from "./analytics";
import { appAccessToken } from "./appAccessToken";
import { appFiles, POPOVER_PAGE, withAppOrigin } from "./appFiles";
import { createMenuBar } from "./menuBar/controller";
import { servePages } from "./pageServer";
import { answerPage, pageServices } from "./pageServices";
import { PairingPrompts } from "./pairingPrompts";
import { openPreferences } from "./preferencesFile";
import { askInWindow } from "./questions";
import { atOrdinaryQuit, beforeQuit, isQuitting, quit } from "./quit";
import { RelayHost } from "./relayHost";
import { APP_ORIGIN, AUTH_SCHEME, PAGE_PORT, readSettings } from "./settings";
import { createBrowserShell } from "./shell/browserShell";
import { notifyOnce } from "./shell/notifications";
import type { PageBridge, Shell } from "./shell/shell";
import { takeInstance } from "./shell/singleInstance";
import { loginItem, registerScheme } from "./shell/systemEntries";
import { shellPreferences } from "./shellPreferences";
import { createSignIn } from "./signIn";
import { startProblem } from "./startProblem";
import { fetchFeatureFlags, openStudioFlag } from "./studioFlag";
import { askPairingsInTerminal } from "./terminalPairing";
import { startAutoUpdate } from "./updates/autoUpdate";
import { openWebService, type WebService } from "./webService";
import { AppWindows } from "./windows";

const FLAG_REFRESH_MS = 30 * 60 * 1000;
const RELAY_DELAY_MS = 1500;
const RELOAD_DELAY_MS = 150;
const NOTICE_LIMIT_MS = 2000;
/**
 * Both paths are relative to this module: the pages lie in a folder beside its own, the clone two
 * levels above its own.
 */
const APP_ROOT = fileURLToPath(new URL("../app", import.meta.url));
const CLONE = fileURLToPath(new URL("../..", import.meta.url));

const settings = readSettings(process.argv.slice(2), process.env);

// The process carries the agents' relay, which must outlive any one failure.
process.on("uncaughtException", (error) => console.error("[main] uncaught exception:", error));
process.on("unhandledRejection", (reason) => console.error("[main] unhandled rejection:", reason));
for (const signal of ["SIGTERM", "SIGINT", "SIGHUP"])
  process.on(signal, () => void quit({ isSignalled: true }));

/** Handles a later launch in this process. The returned text is printed by that launch. */
let onLaunch = (_args: string[]): string => "";
/**
 * `onLaunch` is looked up at each call, so launches reach whichever handler is set by then. Until
 * a start has set one, the answer is an empty text. While quitting it is null, as this process
 * can't serve the launch any more.
 */
const instance = await takeInstance(settings.userFolder, process.argv.slice(2), (args) =>
  isQuitting() ? null : onLaunch(args),
).catch(giveUp);
// Leaves before the service, the relay or the browser profile is touched, as these belong to the
// first process.
if (!instance.isFirst) {
  if (instance.answer) console.log(instance.answer);
  process.exit(0);
}

try {
  // A browser that starts without room loses what pages have stored in it.
  checkRoom(settings.userFolder);
} catch (error) {
  // `giveUp` ends the process, so nothing below runs after a failed check.
  await giveUp(error);
}

const reason = whyWithoutWindows();
if (reason) await startWithoutWindows(reason).catch(giveUp);
else
  await startWithWindows().catch((error) => {
    // A problem that `startProblem` knows is reported and ends the start. Any other failure to
    // open a window falls back to serving the pages, with the error's message as the reason.
    if (startProblem(error, settings.userFolder)) return giveUp(error);
    return startWithoutWindows(`its window didn't open: ${error?.message ?? error}`).catch(giveUp);
  });

/** Ends a start that can't open a window, with a sentence that tells the user what to do. */
async function giveUp(error: unknown): Promise<never> {
  // A known problem is printed as its sentence, an unknown one as the raw error. Only the sentence
  // is also shown as a notification, and the race keeps one that never settles from holding up the
  // exit for more than two seconds.
  const problem = startProblem(error, settings.userFolder);
  console.error(problem ?? error);
  // A user who didn't start it in a terminal only sees the notification.
  if (problem) await Promise.race([notifyOnce("Plovinta can't start", problem), wait(NOTICE_LIMIT_MS)]);
  process.exit(1);
}

/**
 * Null means that windows can be opened. macOS and Windows set no display variable, so only other
 * systems are asked for DISPLAY or WAYLAND_DISPLAY.
 */
function whyWithoutWindows(): string | null {
  if (!findChromium()) return "no Chromium, Chrome or Edge is installed";
  const needsDisplay = process.platform !== "darwin" && process.platform !== "win32";
  const hasDisplay = process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  return needsDisplay && !hasDisplay ? "there is no display" : null;
}

async function startWithoutWindows(reason: string) {
  const address = `http://127.0.0.1:${PAGE_PORT}`;
  const service = openWebService(settings.apiBase, settings.userFolder, address);
  await servePages(PAGE_PORT, appFiles(APP_ROOT, settings.apiBase, service.addresses));
  // Here a later launch prints the address instead of opening something.
  onLaunch = () => `Plovinta is open at ${address}`;
  console.log(`Plovinta is open at ${address} (in a browser, because ${reason})`);
  // A page in a plain browser has no bridge: it pairs, and sends its user's token along with its runs.
  const relayHost = hostRelay(service, address, async () => null);
  askPairingsInTerminal(relayHost);
  void relayHost.launchRelay();
}

/**
 * Shared by both starts. They differ in the origin that the pages have and in whether a user's
 * token can be fetched from a window.
 */
function hostRelay(service: WebService, appOrigin: string, accessToken: () => Promise<string | null>) {
  const apiBase = async () => (await service.addresses()).apiBase;
  const relayHost = new RelayHost({ settings, appOrigin, apiBase, accessToken });
  beforeQuit(() => relayHost.close());
  return relayHost;
}

async function startAnalytics(service: WebService, relayHost: RelayHost) {
  const analytics = await initAnalytics({
    isActive: settings.collectsUsage,
    userFolder: settings.userFolder,
    apiBaseUrl: async () => (await service.addresses()).apiBase,
    appVersion: settings.version,
  });
  // The relay reports events and user changes through these sets, so it needs no knowledge of
  // analytics.
  relayHost.analyticsEvents.add(analytics.track);
  relayHost.identities.add((userId) => analytics.setIdentity({ userId }));
  beforeQuit(analytics.flushAnalytics);
  return analytics;
}

async function startWithWindows() {
  // The command that starts this application again, used for the sign-in scheme and for the login
  // item.
  const command = [process.execPath, process.argv[1]!];
  if (!settings.test) registerScheme(AUTH_SCHEME, command);

  const service = openWebService(settings.apiBase, settings.userFolder, APP_ORIGIN);
  const fetchFlags = async () => fetchFeatureFlags((await service.addresses()).apiBase);
  const siteOrigin = async () => (await service.addresses()).siteOrigin;
  const preferences = openPreferences(settings.userFolder);
  const studioFlag = openStudioFlag(settings.studioPin, preferences, fetchFlags);
  const loginChoice = shellPreferences(
    preferences,
    settings.allowLoginItem ? loginItem(command) : null,
    () => studioFlag.isOn,
  );

  // Only an https address gives an origin whose reply headers are rewritten. For a plain http
  // address or none, `rewrittenOrigin` stays undefined.
  const isHostedSafely = settings.apiBase?.startsWith("https:");
  const shell = createBrowserShell(findChromium()!, {
    appOrigin: APP_ORIGIN,
    answer: appFiles(APP_ROOT, settings.apiBase, service.addresses),
    rewrittenOrigin: isHostedSafely ? new URL(settings.apiBase!).origin : undefined,
    rewriteHeaders: (headers) => withAppOrigin(headers, APP_ORIGIN),
    profileFolder: join(settings.userFolder, "browser"),
    debuggingPort: settings.debuggingPort,
    showsBrowser: settings.dev,
  });
  beforeQuit(() => shell.close());

  const bridge: PageBridge = {
    script: bridgeScript("pageBridge"),
    // `services` is assigned further down. This works because the callback runs only once a page
    // sends a message, so no window may open before that assignment.
    onMessage: (window, message, reply) => void answerPage(services, window, message, reply),
  };
  const windows = new AppWindows({ shell, bridge, isStudio: () => studioFlag.isOn });
  // The windows are listed anew for each request, so a token can come from one opened later.
  const relayHost = hostRelay(service, APP_ORIGIN, () => appAccessToken(windows.appWindows()));
  new PairingPrompts({ relayHost, windows, shell });
  const analytics = await startAnalytics(service, relayHost);
  const signIn = createSignIn({
    shell,
    windows,
    siteOrigin,
    signInSilently: settings.test ? testCallback : service.signInSilently,
    admit: service.admit,
    testPage: settings.testSignInWindow ? "about:blank" : null,
  });
  const services = pageServices({
    preferences,
    shellPreferences: loginChoice,
    relayHost,
    analytics,
    feedbackRepo: settings.feedbackRepo,
    quit: () => void quit(),
    siteOrigin,
    openInBrowser: service.openInBrowser,
    fetchFlags,
    signIn: signIn.start,
    editorReady: (window) => windows.editorReady(window),
    takePendingSetup: () => windows.takePendingSetup(),
    saveFolder: settings.testSaveFolder,
  });

  // The kind of window depends on the flag, so an unknown flag is fetched before the first window
  // opens.
  const showWindow = async () => {
    if (studioFlag.isUnknown) await studioFlag.refreshStudioFlag();
    await windows.showEditor();
  };
  // A launch with an address such as `${AUTH_SCHEME}://auth#...` carries the result of a sign-in.
  // Other launches bring up the window. The empty text makes the launching process print nothing.
  onLaunch = (args) => {
    const address = args.find((arg) => arg.startsWith(`${AUTH_SCHEME}://`));
    if (address) signIn.deliverAuthUrl(address);
    else showWindow().catch((error) => console.error("[main] the window didn't open:", error.message));
    return "";
  };

  // Only macOS starts without a window at login. With no page to slow down, the relay then starts
  // without the delay.
  const staysHidden = process.platform === "darwin" && process.argv.includes("--at-login");
  if (!staysHidden) await showWindow();
  // Loading it and probing the agents would hold up the page's scripts. A page that needs it sooner starts it.
  setTimeout(() => void relayHost.launchRelay(), staysHidden ? 0 : RELAY_DELAY_MS);
  // The menu bar gets functions because the relay, its error and the flag change while the process
  // runs.
  const menuBar = createMenuBar({
    shell,
    address: APP_ORIGIN + POPOVER_PAGE,
    bridgeScript: bridgeScript("menuBridge"),
    version: settings.version,
    getRelay: () => relayHost.relay,
    getRelayError: () => relayHost.error,
    isPaused: () => relayHost.isPaused,
    setPaused: (paused) => relayHost.setRelayPaused(paused),
    showEditor: showWindow,
    isStudio: () => studioFlag.isOn,
    openSetup: () => windows.openRelaySetupInEditor(),
    openProfile: () => windows.openProfileInEditor(),
    quit: () => void quit(),
    getPrefs: () => loginChoice,
    setPref: loginChoice.set,
    test: settings.test,
  });
  relayHost.refreshes.add(() => void menuBar.refresh());
  beforeQuit(async () => menuBar.destroy());
  // The menu bar is refreshed after the flag, so it shows the new value.
  setInterval(() => void studioFlag.refreshStudioFlag().then(menuBar.refresh), FLAG_REFRESH_MS);
  if (settings.dev) reloadWhenRebuilt(() => windows.reloadAll());
  if (settings.updateFeed) offerUpdates(shell, settings.updateFeed);
}

function offerUpdates(shell: Shell, feed: string) {
  const startAgain = async () => {
    const start = join(CLONE, "scripts", "start.mjs");
    // Detached, without shared streams and unreferenced, the new process can outlive this one.
    spawn(process.execPath, [start], { cwd: CLONE, detached: true, stdio: "ignore" }).unref();
  };
  const updates = startAutoUpdate({
    clone: CLONE,
    feed,
    ask: (question) => askInWindow(shell, question),
    restart() {
      // Registered before quitting, so that the application starts again only when the user agreed
      // to a restart.
      atOrdinaryQuit(startAgain);
      void quit();
    },
  });
  atOrdinaryQuit(updates.install);
}

/**
 * Puts the start values in front of the bridge's code as a constant, so the script can read them
 * as soon as it runs.
 */
function bridgeScript(name: "pageBridge" | "menuBridge"): string {
  const start = { platform: process.platform, dev: settings.dev };
  return `const plovintaStart = ${JSON.stringify(start)};\n${readFileSync(new URL(`${name}.js`, import.meta.url), "utf8")}`;
}

/**
 * Stands in for the silent sign-in in tests. The session goes after the "#", form-encoded, so "@"
 * becomes "%40", and expires 24 hours from now in milliseconds.
 */
async function testCallback(): Promise<string | null> {
  if (settings.testSignInWindow) return null;
  const expiresAt = String(Date.now() + 24 * 60 * 60 * 1000);
  const session = { accessToken: "test-access", refreshToken: "test-refresh", email: "test@plovinta.test" };
  return `${AUTH_SCHEME}://auth#${new URLSearchParams({ ...session, expiresAt })}`;
}

/** One rebuild writes several files. */
function reloadWhenRebuilt(reload: () => void) {
  // Each change restarts the timer. Writes at 0, 100 and 200 ms cause a single reload at 350 ms.
  let timer: NodeJS.Timeout | undefined;
  watch(APP_ROOT, { recursive: true }, () => {
    clearTimeout(timer);
    timer = setTimeout(reload, RELOAD_DELAY_MS);
  });
}
