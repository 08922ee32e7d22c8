// The folders that are searched for command-line agents, and the environment in which they run. A desktop application
// isn't started from a login shell, so its own search path lacks the folders into which agents are installed.
import { existsSync, readdirSync } from "node:fs";
import { homedir } from "node:os";
import { delimiter, join } from "node:path";

const SYSTEM_FOLDERS = ["/opt/homebrew/bin", "/usr/local/bin"];
const HOME_FOLDERS = [
  ".local/bin",
  ".claude/local",
  ".npm-global/bin",
  ".bun/bin",
  ".volta/bin",
  "Library/pnpm",
];
const EXTENSIONS = process.platform === "win32" ? [".exe", ".cmd", ".bat", ""] : [""];

/** Plovinta's own variables stay behind: the owner token and the team model's key are among them. */
export function cliEnv(base: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv {
  // Windows spells the search path "Path".
  const handedOn = Object.entries(base).filter(([name]) => !/^(PLOVINTA_|Path$)/.test(name));
  return { ...Object.fromEntries(handedOn), PATH: cliPath(base), HOME: base.HOME || homedir() };
}

export function cliPath(env: NodeJS.ProcessEnv): string {
  return searchFolders(env).join(delimiter);
}

export function findBinary(
  name: string,
  env: NodeJS.ProcessEnv,
  folders = searchFolders(env),
): string | undefined {
  return folders
    .flatMap((folder) => EXTENSIONS.map((extension) => join(folder, name + extension)))
    .find((path) => existsSync(path));
}

function searchFolders(env: NodeJS.ProcessEnv): string[] {
  const own = (env.PATH ?? "").split(delimiter);
  const inHome = HOME_FOLDERS.map((folder) => join(homedir(), folder));
  const all = [...own, ...SYSTEM_FOLDERS, ...inHome, env.NVM_BIN ?? "", newestNodeFolder()];
  return [...new Set(all.filter(Boolean))];
}

function newestNodeFolder(): string {
  const versions = join(homedir(), ".nvm", "versions", "node");
  try {
    const newest = readdirSync(versions)
      .sort((a, b) => a.localeCompare(b, "en", { numeric: true }))
      .at(-1);
    return newest ? join(versions, newest, "bin") : "";
  } catch {
    return ""; // most machines have no such folder
  }
}
