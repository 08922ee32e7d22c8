import { type ChildProcess, spawn } from "node:child_process";

/** Time between the polite and the forced end of a process tree. */
export const FORCE_AFTER_MS = 3000;

const isWindows = process.platform === "win32";
/** The options of `spawn` with which `killTree` reaches all that a process starts. */
export const AS_TREE = { detached: !isWindows, windowsHide: true };

/** The trees that are forced to end when this process exits, and whether each has been asked to end. */
const trees = new Map<ChildProcess, "running" | "ending">();
process.on("exit", () => {
  for (const child of trees.keys()) {
    if (isWindows) child.kill();
    else signalGroup(child, "SIGKILL");
  }
});

/** Ends what a process leaves behind when it exits, and all of it when this process exits first. */
export function leaveNothingBehind(child: ChildProcess): void {
  if (child.pid === undefined) return;
  trees.set(child, "running");
  child.once("exit", () => killTree(child));
}

/** Ends a process and its descendants, also those that have outlived it. */
export function killTree(child: ChildProcess): void {
  if (child.pid === undefined || trees.get(child) === "ending") return;
  trees.delete(child);
  if (isWindows) {
    if (child.exitCode !== null) return;
    const args = ["/pid", String(child.pid), "/T", "/F"];
    spawn("taskkill", args, { stdio: "ignore", windowsHide: true }).on("error", () => child.kill());
    return;
  }
  if (!signalGroup(child, "SIGTERM")) return;
  trees.set(child, "ending");
  setTimeout(() => {
    trees.delete(child);
    signalGroup(child, "SIGKILL");
  }, FORCE_AFTER_MS).unref();
}

/** Makes "close" follow "exit" within the given time, even when a descendant keeps the output open. */
export function closeAfterExit(child: ChildProcess, graceMs: number): void {
  child.once("exit", () => {
    const timer = setTimeout(() => {
      child.stdout?.destroy();
      child.stderr?.destroy();
    }, graceMs);
    child.once("close", () => clearTimeout(timer));
  });
}

/** Returns false when there is no process left to signal. */
function signalGroup(child: ChildProcess, signal: NodeJS.Signals): boolean {
  try {
    return process.kill(-child.pid!, signal);
  } catch {
    return child.kill(signal);
  }
}
