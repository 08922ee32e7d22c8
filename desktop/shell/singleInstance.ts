import { createHash } from "node:crypto";
import { mkdirSync, rmSync } from "node:fs";
import { createConnection, createServer, type Server } from "node:net";
import { join } from "node:path";

export type Instance =
  | { isFirst: true }
  /** Another one runs; it has been handed the arguments and may have something to tell. */
  | { isFirst: false; answer: string };

/** One application for each user folder. The first hears of every later launch. */
export async function takeInstance(
  folder: string,
  args: readonly string[],
  onLaunch: (args: string[]) => string,
): Promise<Instance> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const address = addressOf(folder);
  if (await listen(address, onLaunch)) return { isFirst: true };
  const answer = await handOver(address, args);
  if (answer !== null) return { isFirst: false, answer };
  // Nobody answers: the last one ended without cleaning up.
  rmSync(address, { force: true });
  if (await listen(address, onLaunch)) return { isFirst: true };
  return { isFirst: false, answer: (await handOver(address, args)) ?? "" };
}

function addressOf(folder: string): string {
  if (process.platform !== "win32") return join(folder, "instance");
  return `\\\\.\\pipe\\plovinta-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`;
}

/** False when the address is taken. */
function listen(address: string, onLaunch: (args: string[]) => string): Promise<boolean> {
  const server: Server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = "";
    socket.on("error", () => {});
    socket.on("data", (data) => {
      text += data;
    });
    socket.on("end", () => socket.end(onLaunch(JSON.parse(text))));
  });
  return new Promise((resolve, reject) => {
    server.on("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(false) : reject(error),
    );
    server.listen(address, () => resolve(true));
  });
}

/** Null when nobody listens. */
function handOver(address: string, args: readonly string[]): Promise<string | null> {
  return new Promise((resolve) => {
    const socket = createConnection(address);
    let text = "";
    socket.on("connect", () => socket.end(JSON.stringify(args)));
    socket.on("data", (data) => {
      text += data;
    });
    socket.on("end", () => resolve(text));
    socket.on("error", () => resolve(null));
  });
}
