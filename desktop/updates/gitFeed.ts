// An update feed is a git repository, and an update one of its commits. Commits are unsigned: the feed is trusted as
// the clone's own source is.
import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { fieldsOf } from "../../src/base/fieldsOf";

export interface Update {
  version: string;
  commit: string;
}

const FETCHED = "refs/plovinta/update";
const TIMEOUT_MS = 5 * 60 * 1000;

/** Fetches without touching the working files. Null unless the feed is ahead, with a higher version, and the clone unchanged. */
export async function downloadUpdate(clone: string, feed: string): Promise<Update | null> {
  await git(clone, "fetch", "--quiet", "--no-tags", "--", feed, `+HEAD:${FETCHED}`);
  const commit = await git(clone, "rev-parse", FETCHED);
  const descends = (await git(clone, "rev-list", "--count", `${commit}..HEAD`)) === "0";
  const isUnchanged = (await git(clone, "status", "--porcelain", "--untracked-files=no")) === "";
  const [own, version] = await Promise.all([versionAt(clone, "HEAD"), versionAt(clone, commit)]);
  return descends && isUnchanged && isHigher(version, own) ? { version, commit } : null;
}

/** Rejects where it would overwrite a changed file. The next start installs packages and builds by itself. */
export async function installUpdate(clone: string, { commit }: Update): Promise<void> {
  await git(clone, "merge", "--quiet", "--ff-only", commit);
}

async function versionAt(clone: string, commit: string): Promise<string> {
  return String(fieldsOf(JSON.parse(await git(clone, "show", `${commit}:package.json`))).version);
}

function isHigher(version: string, than: string): boolean {
  return /^\d+\.\d+\.\d+$/.test(version) && version.localeCompare(than, "en", { numeric: true }) > 0;
}

/** Never prompts for a password, as nobody would see the question. */
async function git(clone: string, ...args: string[]): Promise<string> {
  const env = {
    GIT_SSH_COMMAND: "ssh -o BatchMode=yes",
    ...process.env,
    GIT_TERMINAL_PROMPT: "0",
    GIT_ALLOW_PROTOCOL: "https:ssh:file",
  };
  const { stdout } = await promisify(execFile)("git", args, { cwd: clone, env, timeout: TIMEOUT_MS });
  return stdout.trim();
}
