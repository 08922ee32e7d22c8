/*
 * Runs the updater against real git repositories in a temporary folder: a feed, and a clone of it
 * that stands for the installed application. Each test commits a release to the feed, then checks
 * what is offered and which version the clone's package.json holds.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startAutoUpdate } from "./autoUpdate";
import { downloadUpdate } from "./gitFeed";

let folder: string;
let feed: string;
let clone: string;

/**
 * The identity is passed along because a commit needs one, and the machine may have none
 * configured.
 */
const git = (cwd: string, ...args: string[]) =>
  execFileSync("git", ["-c", "user.name=Test", "-c", "user.email=test@example.com", ...args], {
    cwd,
    stdio: "ignore",
  });

/**
 * The repository's path makes the file differ between feed and clone, so the clone can commit
 * 2.9.0 again; without a change, git commit would fail.
 */
function release(repository: string, version: string) {
  writeFileSync(join(repository, "package.json"), JSON.stringify({ version, repository }));
  git(repository, "add", ".");
  git(repository, "commit", "-m", version);
}

const installed = () => JSON.parse(readFileSync(join(clone, "package.json"), "utf8")).version;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "plovinta-update-"));
  [feed, clone] = [join(folder, "feed"), join(folder, "clone")];
  git(folder, "init", feed);
  release(feed, "2.9.0");
  git(folder, "clone", feed, clone);
});
afterEach(() => rmSync(folder, { recursive: true }));

test.each([true, false])(
  "an update is offered (restart now: %s), and installed only at the quit",
  async (isNow) => {
    // As plain text 2.10.0 sorts before 2.9.0, so this also tests the numeric comparison.
    release(feed, "2.10.0");
    const ask = vi.fn(async () => isNow);
    const restart = vi.fn();
    const updates = startAutoUpdate({ clone, feed, ask, restart });
    await expect
      .poll(() => ask)
      .toHaveBeenCalledWith(expect.objectContaining({ message: "Plovinta 2.10.0 is ready" }));
    expect([restart.mock.calls.length > 0, installed()]).toEqual([isNow, "2.9.0"]);
    await updates.install();
    expect(installed()).toBe("2.10.0");
  },
);

// Each case breaks one condition of downloadUpdate and meets the others: 3.0.0 is high enough, so
// only the changed file or the extra commit can rule it out.
test.each<[string, string, () => void]>([
  ["a lower version", "2.8.0", () => undefined],
  ["a clone with changes", "3.0.0", () => writeFileSync(join(clone, "package.json"), "{}")],
  ["a clone with commits of its own", "3.0.0", () => release(clone, "2.9.0")],
])("nothing is offered for %s", async (_, version, prepare) => {
  release(feed, version);
  prepare();
  expect(await downloadUpdate(clone, feed)).toBeNull();
});

test("a feed's address runs no command", async () => {
  // The first address names a transport that runs a command, which GIT_ALLOW_PROTOCOL leaves out.
  // The second looks like an option, but follows "--".
  for (const address of ["ext::touch hit", "--upload-pack=touch hit"])
    await expect(downloadUpdate(clone, address)).rejects.toThrow();
  expect(() => readFileSync(join(clone, "hit"))).toThrow();
});
