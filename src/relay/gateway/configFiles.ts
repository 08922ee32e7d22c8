import { existsSync, readFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { replaceFile } from "../files";

export function inHomeFolder(env: NodeJS.ProcessEnv, ...path: string[]): string {
  return join(env.HOME || env.USERPROFILE || homedir(), ...path);
}

/** Empty when there is no such file. */
export function readConfig(path: string): string {
  return existsSync(path) ? readFileSync(path, "utf8") : "";
}

/** Keeps the file as it was before Plovinta first changed it. */
export async function backUpOnce(path: string): Promise<void> {
  const backup = `${path}.plovinta-backup`;
  if (existsSync(path) && !existsSync(backup)) await replaceFile(backup, await readFile(path));
}
