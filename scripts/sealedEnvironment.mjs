// Plovinta probes, runs and configures the command-line agents that it finds. Tests, benchmarks and trials
// therefore run in an environment built from nothing, where it finds only the scripts of standIns/.
import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { delimiter, dirname, join } from "node:path";
import { findChromium } from "./chromium.mjs";
import { ROOT } from "./setup.mjs";

const STAND_INS = ["claude", "codex", "curl", "gh", "xdg-open"];
const SYSTEM_FOLDERS = ["/usr/bin", "/bin"];
/** The only variables that are handed on. */
const WANTED = ["CI", "FORCE_COLOR", "LANG", "LC_ALL", "NO_COLOR", "TERM", "TMPDIR", "TZ"];

/** Returns a throw-away home folder, and the environment variables for a process that uses it. */
export async function createSealedEnvironment() {
  const folder = mkdtempSync(join(tmpdir(), "plovinta-"));
  const relayPorts = await Promise.all([freePort(), freePort(), freePort()]);
  const env = {
    ...Object.fromEntries(
      WANTED.filter((name) => process.env[name]).map((name) => [name, process.env[name]]),
    ),
    HOME: folder,
    XDG_CONFIG_HOME: folder,
    XDG_DATA_HOME: folder,
    // Without an address, a client would look for the machine's session bus by itself.
    DBUS_SESSION_BUS_ADDRESS: `unix:path=${join(folder, "no-bus")}`,
    PATH: [installStandIns(folder), dirname(process.execPath), ...SYSTEM_FOLDERS].join(delimiter),
    PLOVINTA_BROWSER: findChromium() ?? "",
    PLOVINTA_RELAY_PORTS: relayPorts.join(","),
    PLOVINTA_SEALED: "1",
  };
  const remove = () => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  return { folder, env, remove };
}

/** Replaces this process's own variables with those of a sealed environment. */
export async function sealThisProcess() {
  const sealed = await createSealedEnvironment();
  for (const name of Object.keys(process.env)) delete process.env[name];
  Object.assign(process.env, sealed.env);
  return sealed;
}

export function freePort() {
  return new Promise((resolve) => {
    const server = createServer().listen(0, "127.0.0.1", () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });
}

/** Returns the folder of the programs. They name Node by its full path, so they run under any search path. */
function installStandIns(home) {
  const programs = join(home, "bin");
  mkdirSync(programs);
  for (const name of STAND_INS) {
    const command = [process.execPath, join(ROOT, "scripts", "standIns", `${name}.mjs`)].map(shellQuote);
    writeFileSync(join(programs, name), `#!/bin/sh\nexec ${command.join(" ")} "$@"\n`, { mode: 0o755 });
  }
  return programs;
}

function shellQuote(text) {
  return `'${text.replaceAll("'", "'\\''")}'`;
}
