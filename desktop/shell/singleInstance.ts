import { createHash } from "node:crypto";
import { mkdirSync, rmdirSync, rmSync, statSync } from "node:fs";
import { createConnection, createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

export type Instance =
  | { isFirst: true }
  /** Another one is running. It has received the arguments, and may return a text to print. */
  | { isFirst: false; answer: string };

/**
 * Handles a later launch in the first instance. Returns a text to print, or null while the first instance is ending.
 */
export type OnLaunch = (args: string[]) => string | null;

/** Longer than anybody needs to clear away what a crash has left. */
const CLEARING_MS = 5000;

/** Allows one application for each user folder. The first one is notified of every later launch. */
export async function takeInstance(
  folder: string,
  args: readonly string[],
  onLaunch: OnLaunch,
): Promise<Instance> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const address = addressOf(folder);
  for (;;) {
    if (await listen(address, onLaunch)) return { isFirst: true };
    const answer = await handOver(address, args);
    if (answer !== null) return { isFirst: false, answer };
    if (await clearAndListen(address, onLaunch)) return { isFirst: true };
    await wait(50);
  }
}

/** After a crash the address stays taken. Of several launches at that moment only one may free it. */
async function clearAndListen(address: string, onLaunch: OnLaunch): Promise<boolean> {
  const lock = `${address}.clearing`;
  try {
    mkdirSync(lock);
  } catch {
    removeOldLock(lock);
    return false;
  }
  try {
    if (await isAnswering(address)) return false;
    rmSync(address, { force: true, recursive: true });
    return await listen(address, onLaunch);
  } finally {
    rmdirSync(lock);
  }
}

function removeOldLock(lock: string) {
  try {
    if (Date.now() - statSync(lock).mtimeMs > CLEARING_MS) rmSync(lock, { force: true, recursive: true });
  } catch {
    // The process that held the lock has just removed it.
  }
}

function addressOf(folder: string): string {
  if (process.platform !== "win32") return join(folder, "instance");
  return `\\\\.\\pipe\\plovinta-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`;
}

/** False when the address is taken. */
function listen(address: string, onLaunch: OnLaunch): Promise<boolean> {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = "";
    socket.on("error", () => {});
    socket.on("data", (data) => {
      text += data;
    });
    socket.on("end", () => {
      // Somebody may only have looked whether the address is taken.
      const answer = text ? onLaunch(JSON.parse(text)) : "";
      // Without a reply, the other launch waits until this process has ended, and takes its place.
      if (answer !== null) socket.end(JSON.stringify(answer));
    });
  });
  return new Promise((resolve, reject) => {
    server.on("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(false) : reject(error),
    );
    server.listen(address, () => resolve(true));
  });
}

/** Null if nobody listens, or the listener ends before it replies. */
function handOver(address: string, args: readonly string[]): Promise<string | null> {
  return new Promise((resolve) => {
    const socket = createConnection(address);
    let text = "";
    socket.on("connect", () => socket.end(JSON.stringify(args)));
    socket.on("data", (data) => {
      text += data;
    });
    socket.on("end", () => resolve(text ? JSON.parse(text) : null));
    socket.on("error", () => resolve(null));
  });
}

function isAnswering(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = createConnection(address);
    socket.on("error", () => resolve(false));
    socket.on("connect", () => {
      socket.end();
      resolve(true);
    });
  });
}
