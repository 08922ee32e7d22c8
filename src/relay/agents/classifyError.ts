/*
 * Sorts an agent's raw failure text by patterns, tried in a fixed order: not installed, signed
 * out, usage limit. Any other text is passed on trimmed, without a code. For a limit, an exact
 * moment is sought first, and a time of day in the text serves only as wording.
 */
import type { ProviderId, RunErrorCode } from "../../agent/protocol";

export interface ClassifiedError {
  message: string;
  code?: Exclude<RunErrorCode, "cancelled">;
  /** When a usage limit ends, in milliseconds since the epoch. */
  resetsAt?: number;
}

const NAMES: Record<ProviderId, string> = {
  claude: "Claude",
  codex: "Codex",
  mock: "Agent",
  team: "Agent",
  plovinta: "Plovinta AI",
};

const MISSING = /is not installed|command not found|ENOENT/i;
const LIMIT =
  /usage limit|hit your (session |weekly )?limit|limit reached|usage_limit_reached|exceeded your (current )?quota|rate.?limit/i;
const SIGNED_OUT =
  /not logged in|please run \/login|log ?in required|invalid api key|authentication[_ ]error|unauthori[sz]ed|sign in again|\b401\b/i;

/**
 * The word boundary rejects longer numbers: 14 digits give no timestamp at all.
 */
const RESET_TIMESTAMP = /\|\s*(\d{10,13})\b/;
const RESET_SECONDS = /(?:resets?_in_seconds"?\s*[:=]\s*|try again in\s+)(\d+)/i;
const TIME_OF_DAY = String.raw`(\d{1,2}(?::\d{2})?(?:\s*[ap]m)?)`;
const RESET_TIME = new RegExp(String.raw`resets?\s+(?:at\s+)?${TIME_OF_DAY}`, "i");
const RETRY_TIME = new RegExp(String.raw`try again at\s+${TIME_OF_DAY}`, "i");

/** Turns an agent's failure into what the user reads, and the code on which pages act. */
export function classifyError(raw: string, provider: ProviderId, now = Date.now()): ClassifiedError {
  const text = raw.trim();
  // Both patterns must match, so "spawn codex ENOENT" stays a plain message.
  if (/not installed/i.test(text) && MISSING.test(text)) return { message: text, code: "not_installed" };
  if (SIGNED_OUT.test(text))
    return { message: `${NAMES[provider]} is signed out. Sign in, then retry.`, code: "auth" };
  if (!LIMIT.test(text)) return { message: text };

  const resetsAt = resetMoment(text, now);
  // A bare "3pm" names neither day nor time zone, so it is quoted as it stands and `resetsAt` is
  // left out.
  const time =
    resetsAt === undefined ? (RESET_TIME.exec(text) ?? RETRY_TIME.exec(text))?.[1] : clock(resetsAt);
  return {
    message: `${NAMES[provider]} usage limit reached.${time ? ` Resets at ${time}.` : ""}`,
    code: "usage_limit",
    ...(resetsAt !== undefined && { resetsAt }),
  };
}

function resetMoment(text: string, now: number): number | undefined {
  const timestamp = Number(RESET_TIMESTAMP.exec(text)?.[1]);
  // Without a match the number is NaN, which fails this comparison. Values below 1e12 are seconds:
  // 1800003600 becomes 1800003600000.
  if (timestamp >= 0) return timestamp < 1e12 ? timestamp * 1000 : timestamp;
  const seconds = Number(RESET_SECONDS.exec(text)?.[1]);
  return seconds >= 0 ? now + seconds * 1000 : undefined;
}

function clock(ms: number): string {
  return new Date(ms).toLocaleTimeString([], { hour: "numeric", minute: "2-digit" });
}
