/*
 * Checks the preferences file, the Studio flag stored in it and the shutdown routine, using real
 * temporary folders and real timers. Each test acts in steps on the same objects, so later
 * expectations depend on what earlier steps stored.
 */
import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { openPreferences } from "./preferencesFile";
import { shutDown } from "./quit";
import { openStudioFlag } from "./studioFlag";

const newFolder = () => mkdtempSync(join(tmpdir(), "plovinta-prefs-"));

test("a change keeps the other preferences, and a damaged file starts over", () => {
  // None of these nested folders exists yet; the first write has to create them.
  const folder = join(newFolder(), "made/when/missing");
  const preferences = openPreferences(folder);
  preferences.writePrefs({ studioFlag: true });
  preferences.writePrefs({ showInDock: false });
  expect(preferences.readPrefs()).toEqual({ studioFlag: true, showInDock: false });

  // Cut off in the middle, so it doesn't parse; the next write starts from an empty object.
  writeFileSync(join(folder, "shell.json"), '{"studioFlag":tr');
  expect(preferences.readPrefs()).toEqual({});
  preferences.writePrefs({ signInSkipped: true });
  expect(preferences.readPrefs()).toEqual({ signInSkipped: true });
});

test("the Studio flag follows the service, and stays as it is while that can't be reached", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const preferences = openPreferences(newFolder());
  const fetchFlags = vi.fn<() => Promise<Record<string, unknown>>>();
  const flag = openStudioFlag(null, preferences, fetchFlags);

  fetchFlags.mockRejectedValue(new Error("offline"));
  await flag.refreshStudioFlag();
  expect([flag.isOn, flag.isUnknown]).toEqual([false, true]);
  fetchFlags.mockResolvedValue({ studio: true });
  await flag.refreshStudioFlag();
  // With the service failing again, the flag must keep the value true from the last answer.
  fetchFlags.mockRejectedValue(new Error("offline"));
  await flag.refreshStudioFlag();
  expect([flag.isOn, flag.isUnknown]).toEqual([true, false]);
  // Only a real boolean turns the flag on; the text "true" turns it off.
  fetchFlags.mockResolvedValue({ studio: "true" });
  await flag.refreshStudioFlag();
  expect(flag.isOn).toBe(false);
});

test("quitting waits for every task, but not for one that hangs", async () => {
  const finished: string[] = [];
  const slow = async () => {
    await new Promise((resolve) => setTimeout(resolve, 20));
    finished.push("slow");
  };
  const failing = () => Promise.reject(new Error("no"));
  await shutDown([failing, slow], 5000);
  expect(finished).toEqual(["slow"]);
  // There is nothing to assert: the test ends only because the limit of 30 ms does.
  await shutDown([() => new Promise(() => {})], 30);
});
