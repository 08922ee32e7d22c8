// The built application for real, with a profile of its own, on a display that nobody sees.
import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { createConnection } from "node:net";
import { delimiter, join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { chromium } from "playwright";
import { createSealedEnvironment, freePort } from "./sealedEnvironment.mjs";
import { installSystemPackage, ROOT } from "./setup.mjs";
import { writeScript } from "./standIns/script.mjs";

/**
 * `folder` is the run's home: it takes the profile, and every file that pages save. Changes to `env` hold from
 * the next start on.
 */
export async function openHiddenWindow() {
  const { folder, env, remove } = await createSealedEnvironment();
  const display = await startDisplay();
  const debuggingPort = await freePort();
  Object.assign(env, {
    DISPLAY: display.name,
    PLOVINTA_DEBUGGING_PORT: String(debuggingPort),
    PLOVINTA_TEST_SAVE_DIR: folder,
  });
  const pageErrors = [];
  let application;
  let browser;
  let isFirstLook = true;

  /** Runs a command as a user would. */
  function start(program = process.execPath, args = ["dist/desktop/main.js", "--dev"]) {
    // A process group of its own, so that a signal reaches whatever the command has started.
    application = spawn(program, args, { cwd: ROOT, env, stdio: "inherit", detached: true });
    return application;
  }

  /** One connection serves a browser's whole life: ending one takes back what the application has allowed its pages. */
  async function connect() {
    browser = await chromium.connectOverCDP(`http://127.0.0.1:${debuggingPort}`).catch(() => null);
    browser?.contexts()[0].on("weberror", (thrown) => pageErrors.push(thrown.error().stack));
  }

  /** Settles when the application has ended, not only the command that started it. */
  async function stop() {
    process.kill(-application.pid, "SIGTERM");
    while (await isAnswering(join(folder, "Plovinta", "instance"))) await wait(100);
  }

  return {
    folder,
    env,
    /** Uncaught errors of the Studio's pages. */
    pageErrors,
    setAgents: (script) => writeScript(folder, script),
    get application() {
      return application;
    },
    start,
    stop,
    /** One picture of each open page; returns their files. */
    async takePictures(name) {
      const pages = browser?.isConnected() ? browser.contexts().flatMap((context) => context.pages()) : [];
      const files = pages.map((_, index) => `${name}-${index + 1}.png`);
      const taken = await Promise.allSettled(
        pages.map((page, index) => page.screenshot({ path: files[index], timeout: 10_000 })),
      );
      return files.filter((_, index) => taken[index].status === "fulfilled");
    },
    async restart() {
      await stop();
      start();
    },
    /** Starts Plovinta again while it is running, and returns the exit code. */
    startAgain() {
      const second = spawn(process.execPath, ["scripts/start.mjs"], { cwd: ROOT, env, stdio: "inherit" });
      return new Promise((resolve) => second.on("exit", resolve));
    },
    /**
     * The Studio's page, for Playwright. The browser is another one after its last window has closed. The first call
     * marks the setup as done, so that the page stays on Home; with `withSetup` the wizard opens as for a new user.
     */
    async studio({ withSetup = false } = {}) {
      for (let tries = 0; tries < 300; tries++) {
        if (!browser?.isConnected()) await connect();
        const pages = browser?.contexts().flatMap((context) => context.pages()) ?? [];
        const page = pages.find((candidate) => candidate.url().endsWith("/desktop/index.html"));
        if (page) {
          if (isFirstLook && !withSetup) await markSetupDone(page);
          isFirstLook = false;
          return page;
        }
        await wait(100);
      }
      throw new Error("The Studio window didn't open");
    },
    async close() {
      if (application?.exitCode === null && application.signalCode === null) await stop();
      display.stop();
      await remove();
    },
  };
}

async function markSetupDone(page) {
  const marked = await page.waitForFunction(() => {
    localStorage.setItem("pvs:onboarding:v1", JSON.stringify({ status: "done" }));
    return { isTooLate: document.querySelector(".pvs-ob") !== null };
  });
  if ((await marked.jsonValue()).isTooLate) await page.reload();
}

/** Whether an application takes later launches at this address. */
function isAnswering(address) {
  return new Promise((resolve) => {
    const socket = createConnection(address);
    socket.on("error", () => resolve(false));
    socket.on("connect", () => {
      socket.destroy();
      resolve(true);
    });
  });
}

async function startDisplay() {
  if (!findProgram("Xvfb")) {
    installSystemPackage("xvfb");
    if (!findProgram("Xvfb")) throw new Error("This run needs Xvfb: install the package xvfb.");
  }
  const server = spawn("Xvfb", ["-displayfd", "3", "-screen", "0", "1600x1000x24"], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const number = await new Promise((resolve) =>
    server.stdio[3].once("data", (data) => resolve(`${data}`.trim())),
  );
  return { name: `:${number}`, stop: () => server.kill() };
}

function findProgram(name) {
  return process.env.PATH.split(delimiter).some((path) => existsSync(join(path, name)));
}
