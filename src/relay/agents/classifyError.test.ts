/*
 * Runs raw failure texts through `classifyError` with a fixed time and compares the whole result,
 * so an unexpected code or reset time fails a row too.
 */
import { expect, test } from "vitest";
import { classifyError } from "./classifyError";

const NOW = 1_800_000_000_000;
const LIMIT = "Codex usage limit reached.";
const limit = (time?: string) => ({
  code: "usage_limit",
  message: time ? `${LIMIT} Resets at ${time}.` : LIMIT,
});
/**
 * The clock time depends on the locale and time zone of the machine, so only its shape is checked,
 * while `resetsAt` must be exact.
 */
const limitUntil = (resetsAt: number) => ({
  code: "usage_limit",
  message: expect.stringMatching(/^Codex usage limit reached\. Resets at \d{1,2}\D\d\d.*\.$/),
  resetsAt,
});
const SIGNED_OUT = { code: "auth", message: "Codex is signed out. Sign in, then retry." };

// Several rows match two patterns to fix which one wins: "rate limit (401)" counts as signed out,
// and "30s" beats "3pm".
test.each([
  [" Codex is not installed\n", { code: "not_installed", message: "Codex is not installed" }],
  ["spawn codex ENOENT", { message: "spawn codex ENOENT" }],
  ["usage limit reached|1800003600", limitUntil(1_800_003_600_000)],
  ["resets 3pm, try again in 5s: limit reached | 1800003600123", limitUntil(1_800_003_600_123)],
  ["usage limit|18000036001234", limit()],
  ["Rate_limit: resets at 3pm or try again in 30s", limitUntil(NOW + 30_000)],
  ['usage_limit_reached {"resets_in_seconds": 0}', limitUntil(NOW)],
  ["Try again at 9:15 AM. You've hit your weekly limit, resets 3pm (UTC)", limit("3pm")],
  ["You exceeded your current quota. Try again at 9:15 AM.", limit("9:15 AM")],
  ["rate limit (401)", SIGNED_OUT],
  ["Invalid API key", SIGNED_OUT],
  ["slide 4012 failed", { message: "slide 4012 failed" }],
])("%s", (text, expected) => {
  expect(classifyError(text, "codex", NOW)).toEqual(expected);
});
