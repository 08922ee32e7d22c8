import type { ChildProcess } from "node:child_process";
import { browserKeysScript } from "./browserKeys";
import { awaitEarlierBrowser, launchWindow, removeForeignLock, startBrowser } from "./browserProcess";
import { BrowserWindow } from "./browserWindow";
import { BrowserEnded, connectDevtools, type Devtools, type DevtoolsEvent } from "./devtools";
import { notify } from "./notifications";
import { SaveDialogs } from "./saveDialogs";
import type { PageReply, Shell, ShellOptions, ShellWindow, WindowOptions } from "./shell";
import { createTray } from "./tray";

const OPEN_TIMEOUT_MS = 20_000;
const CLOSE_TIMEOUT_MS = 3000;
const GRANTED = [
  "loopbackNetwork",
  "clipboardReadWrite",
  "clipboardSanitizedWrite",
  "notifications",
  "durableStorage",
];

interface RunningBrowser {
  child: ChildProcess;
  devtools: Devtools;
  ended: Promise<void>;
}

interface Opening {
  options: WindowOptions;
  done(window: ShellWindow): void;
}

/** Windows of the application in an installed browser of the Chromium family. */
export function createBrowserShell(program: string, options: ShellOptions): Shell {
  const { appOrigin, profileFolder, debuggingPort } = options;
  const start = { program, profileFolder, debuggingPort };
  const windows = new Map<string, BrowserWindow>();
  const saveDialogs = new SaveDialogs(appOrigin);
  let browser: RunningBrowser | null = null;
  let opening: Opening | null = null;
  let lastOpening: Promise<unknown> = Promise.resolve();
  let isClosing = false;

  async function openWindow(windowOptions: WindowOptions): Promise<ShellWindow> {
    // A window that ends the last one takes the browser with it, and a launch into an ending browser is lost.
    if (browser && windows.size === 0) await endBrowser(browser);
    if (!browser) {
      await awaitEarlierBrowser(profileFolder);
      removeForeignLock(profileFolder);
    }
    let timer: NodeJS.Timeout | undefined;
    let launch: ChildProcess | undefined;
    try {
      return await new Promise<ShellWindow>((done, reject) => {
        opening = { options: windowOptions, done };
        timer = setTimeout(() => reject(new Error("The browser opened no window")), OPEN_TIMEOUT_MS);
        if (browser) {
          launch = launchWindow(start, windowOptions.address).on("error", reject);
        } else {
          browser = runBrowser(windowOptions);
          browser.child.on("error", reject);
          browser.child.on("exit", (code) => reject(new Error(`The browser ended at once (${code})`)));
        }
      });
    } finally {
      opening = null;
      clearTimeout(timer);
      // A launch that found no browser to hand its window to would become one of its own.
      launch?.kill();
    }
  }

  function runBrowser(firstWindow: WindowOptions): RunningBrowser {
    const { child, input, output } = startBrowser(start, firstWindow);
    const devtools = connectDevtools(input, output, (event) => handle(event, devtools));
    const ended = new Promise<void>((resolve) => {
      child.on("error", () => resolve());
      child.on("exit", () => resolve());
    }).then(() => {
      if (browser === running) browser = null;
      // Windows that were closed are forgotten already; any left here were lost with their browser.
      for (const window of [...windows.values()]) forget(window, !isClosing);
    });
    const running = { child, devtools, ended };
    const command = (method: string, params: object) => {
      devtools.send(method, params).catch((error) => {
        if (!(error instanceof BrowserEnded)) console.error(`[shell] ${method}:`, error.message);
      });
    };
    command("Fetch.enable", { patterns: interceptedRequests(options) });
    command("Browser.grantPermissions", { origin: appOrigin, permissions: GRANTED });
    command("Browser.setDownloadBehavior", { behavior: "default", eventsEnabled: true });
    command("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: "page" }, { exclude: true }],
    });
    return running;
  }

  function handle({ method, params, sessionId }: DevtoolsEvent, devtools: Devtools) {
    if (method === "Target.attachedToTarget") attach(params.targetInfo, params.sessionId, devtools);
    else if (method === "Target.detachedFromTarget") {
      const window = windows.get(params.sessionId);
      if (window) forget(window);
    } else if (method === "Fetch.requestPaused") void answerRequest(params, devtools);
    else if (method.startsWith("Browser.download")) saveDialogs.handle(method, params);
    else if (sessionId) windows.get(sessionId)?.handle(method, params);
  }

  function attach(
    target: { targetId: string; url: string; openerId?: string },
    sessionId: string,
    devtools: Devtools,
  ) {
    if (target.url.startsWith("devtools://")) {
      void devtools.send("Runtime.runIfWaitingForDebugger", {}, sessionId);
      return;
    }
    if (!opening || target.openerId) {
      // A page or a key combination asked for a browser window; this application has none to give.
      void devtools.send("Target.closeTarget", { targetId: target.targetId });
      return;
    }
    const { options: windowOptions, done } = opening;
    opening = null;
    const window = new BrowserWindow(
      devtools,
      sessionId,
      target.targetId,
      appOrigin,
      windowOptions,
      saveDialogs,
    );
    // The browser gives every later window the size of its first.
    if (windows.size > 0) window.resize();
    windows.set(sessionId, window);
    window.start(options.showsBrowser ? undefined : browserKeysScript(process.platform === "darwin"));
    done(window);
  }

  function forget(window: BrowserWindow, hasFailed = false) {
    windows.delete(window.sessionId);
    window.markClosed(hasFailed);
    // Some systems keep a browser without windows running.
    if (windows.size === 0 && !opening) void browser?.devtools.send("Browser.close").catch(() => {});
  }

  // biome-ignore lint/suspicious/noExplicitAny: the browser's own protocol
  async function answerRequest(params: any, devtools: Devtools) {
    const { requestId, frameId, resourceType, responseStatusCode } = params;
    const url = new URL(params.request.url);
    // The browser cancels the requests of closed pages, and rejects replies to them.
    const respond = (method: string, fields: object = {}) =>
      devtools.send(method, { requestId, ...fields }).catch(() => {});

    if (responseStatusCode !== undefined) {
      const responseHeaders = options.rewriteHeaders?.(params.responseHeaders ?? []);
      return respond("Fetch.continueResponse", { responseCode: responseStatusCode, responseHeaders });
    }
    const window = [...windows.values()].find(({ targetId }) => targetId === frameId);
    if (resourceType === "Document" && window && !window.allows(url.href))
      return respond("Fetch.failRequest", { errorReason: "Aborted" });
    if (url.origin !== appOrigin) return respond("Fetch.continueRequest");

    const reply = saveDialogs.answer(url) ?? (await answerSafely(url));
    return respond("Fetch.fulfillRequest", {
      responseCode: reply.status,
      responseHeaders: reply.headers,
      body: Buffer.from(reply.body).toString("base64"),
    });
  }

  async function answerSafely(url: URL): Promise<PageReply> {
    try {
      return await options.answer(url);
    } catch (error) {
      console.error("[shell]", url.pathname, error);
      return { status: 500, headers: [], body: Buffer.from("This page can't be read") };
    }
  }

  async function endBrowser({ child, devtools, ended }: RunningBrowser) {
    isClosing = true;
    // If the browser were told to exit, its pages would have no time to store unfinished typing. It exits with its last
    // window.
    for (const window of windows.values()) void window.leave().catch(() => {});
    if (windows.size === 0) devtools.send("Browser.close").catch(() => {});
    const timer = setTimeout(() => child.kill("SIGKILL"), CLOSE_TIMEOUT_MS);
    await ended;
    isClosing = false;
    clearTimeout(timer);
  }

  return {
    openWindow(windowOptions) {
      // The browser doesn't say which launch a window belongs to, so there is one at a time.
      const opened = lastOpening.then(() => openWindow(windowOptions));
      lastOpening = opened.catch(() => {});
      return opened;
    },
    createTray,
    notify,
    async close() {
      if (browser) await endBrowser(browser);
    },
  };
}

function interceptedRequests({ appOrigin, rewrittenOrigin }: ShellOptions): object[] {
  return [
    { urlPattern: `${appOrigin}/*` },
    { urlPattern: "*", resourceType: "Document" },
    ...(rewrittenOrigin ? [{ urlPattern: `${rewrittenOrigin}/*`, requestStage: "Response" }] : []),
  ];
}
