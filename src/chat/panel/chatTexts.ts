// How the chat words errors and the end of a run.

import type { ProviderId } from "../../agent/protocol";

/** The prompt of a message that has only images. */
export const IMAGE_ONLY_PROMPT = "See the attached image.";

const SIGNED_OUT =
  /not logged in|please run \/login|log ?in required|authentication|unauthori[sz]ed|\b401\b/i;
const NOT_INSTALLED = /ENOENT|command not found|not installed/i;
const FIRST_PROTOCOL_WITH_IMAGES = 2;

export function rewordAgentError(text: string): string {
  if (SIGNED_OUT.test(text)) return "The agent is signed out. Sign in, then retry.";
  return NOT_INSTALLED.test(text) ? "The agent CLI is not installed." : text;
}

/** States the reset in the user's own time, in place of the message's. */
export function usageLimitText(message: string, resetsAt?: number, now = Date.now()): string {
  if (!resetsAt) return message;
  const reset = new Date(resetsAt);
  const time = reset.toLocaleTimeString(undefined, { hour: "numeric", minute: "2-digit" });
  const isToday = reset.toDateString() === new Date(now).toDateString();
  const day = isToday ? "" : ` ${reset.toLocaleDateString(undefined, { weekday: "short" })}`;
  return `${message.replace(/\s*Resets at.*$/s, "")} Resets${day} at ${time}.`;
}

export function runFooterText(costUsd: number | undefined, durationMs: number): string {
  const seconds = Math.max(1, Math.round(durationMs / 1000));
  const time = seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
  if (typeof costUsd !== "number") return time;
  return `${costUsd > 0 && costUsd < 0.01 ? "<$0.01" : `$${costUsd.toFixed(2)}`} · ${time}`;
}

/** Explains why this provider can't receive images; null when it can. */
export function imageRefusal(
  provider: ProviderId | undefined,
  protocol = FIRST_PROTOCOL_WITH_IMAGES,
): string | null {
  if (provider === "plovinta") return "Plovinta AI reads text only. Choose another model to send images.";
  return provider !== "team" && protocol < FIRST_PROTOCOL_WITH_IMAGES
    ? "Update Plovinta Desktop to send images."
    : null;
}
