import { setTimeout as wait } from "node:timers/promises";
import type { ShellWindow } from "./shell/shell";

const ASK_PAGE = "globalThis.__pvGetAccessToken?.() ?? null";
/** A page may have to renew its session first. One that hangs or shows a dialog never replies. */
const ANSWER_LIMIT_MS = 5000;

/** Returns the token of the first window with a signed-in user, as sessions are stored in the pages. */
export async function appAccessToken(
  windows: readonly Pick<ShellWindow, "evaluate">[],
  limitMs = ANSWER_LIMIT_MS,
): Promise<string | null> {
  for (const window of windows) {
    const answer = window.evaluate(ASK_PAGE).catch(() => null);
    const token = await Promise.race([answer, wait(limitMs, null, { ref: false })]);
    if (typeof token === "string" && token) return token;
  }
  return null;
}
