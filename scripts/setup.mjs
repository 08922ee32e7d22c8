// Brings a fresh clone to the point where the other scripts can run. Uses Node's own modules only.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { findChromium } from "./chromium.mjs";

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));
const INSTALLED_MARK = join(ROOT, "node_modules", ".installed-lock");

/** Installs the packages when the lock file is not the one installed last, and a browser when there is none. */
export function ensureSetup() {
  installPackages();
  if (!findChromium()) installChromium();
}

function installPackages() {
  const lock = createHash("sha256")
    .update(readFileSync(join(ROOT, "package-lock.json")))
    .digest("hex");
  if (existsSync(INSTALLED_MARK) && readFileSync(INSTALLED_MARK, "utf8") === lock) return;
  console.log("Installing packages…");
  const npm = process.platform === "win32" ? "npm.cmd" : "npm";
  const args = ["install", "--no-audit", "--no-fund", "--loglevel=error"];
  const result = spawnSync(npm, args, { cwd: ROOT, stdio: "inherit", shell: process.platform === "win32" });
  if (result.status !== 0)
    stop("The packages could not be installed. Check the connection to the npm registry and try again.");
  const installed = createHash("sha256")
    .update(readFileSync(join(ROOT, "package-lock.json")))
    .digest("hex");
  writeFileSync(INSTALLED_MARK, installed);
}

function installChromium() {
  const mayInstall =
    process.platform === "linux" && process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
  if (mayInstall) {
    console.log("Installing Chromium…");
    installSystemPackage("chromium");
  }
  if (!findChromium()) stop("Plovinta needs Chromium, Chrome or Edge: install one of them and start again.");
}

/** Installs a Debian package. Where that fails, it prints why. */
export function installSystemPackage(name) {
  // What `update` says matters only if the package can't be found afterwards, and then `install` says so.
  aptGet("update");
  const { status, errors } = aptGet("install", "-y", "--no-install-recommends", name);
  if (status !== 0) console.error(errors.trimEnd().split("\n").at(-1));
}

/** Waits up to five minutes for an installation that is running already, such as a new system's first updates. */
function aptGet(...args) {
  const latest = Date.now() + 300_000;
  for (;;) {
    const { status, stderr, error } = spawnSync("apt-get", ["-qq", ...args], {
      encoding: "utf8",
      env: { ...process.env, DEBIAN_FRONTEND: "noninteractive", LC_ALL: "C" },
    });
    const errors = error?.message ?? stderr;
    if (!errors.includes("Could not get lock") || Date.now() > latest) return { status, errors };
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 2_000);
  }
}

function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}
