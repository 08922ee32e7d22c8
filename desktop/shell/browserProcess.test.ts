/*
 * Checks on a temporary profile that a lock naming another host is removed along with its cookie,
 * while one naming this host stays.
 */
import { mkdtempSync, readdirSync, symlinkSync } from "node:fs";
import { hostname, tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { removeForeignLock } from "./browserProcess";

test.each([
  ["this computer under an earlier name", "old-name-4711", []],
  ["this computer", `${hostname()}-4711`, ["SingletonCookie", "SingletonLock"]],
])("the lock of a killed browser on %s", (_, owner, left) => {
  const profile = mkdtempSync(join(tmpdir(), "plovinta-"));
  // The link's target needn't exist: only its text is read, as HOST-PID.
  symlinkSync(owner, join(profile, "SingletonLock"));
  symlinkSync("123", join(profile, "SingletonCookie"));
  removeForeignLock(profile);
  expect(readdirSync(profile)).toEqual(left);
});
