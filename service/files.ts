import { randomBytes } from "node:crypto";
import { renameSync, rmSync, writeFileSync } from "node:fs";
import { mkdir, readdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";

/** The space that the database and the browser need as soon as they start. */
const ROOM_BYTES = 1024 * 1024;

/** Written beside its place and renamed, so that a reader or a crash never meets half a file. */
export async function writeWhole(path: string, content: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  const draft = `${path}.${randomBytes(6).toString("hex")}.part`;
  try {
    await writeFile(draft, content, { mode: 0o600, flush: true });
    await rename(draft, path);
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  }
}

/** Throws when nothing can be written in the folder, or hardly anything: then what is in it may look damaged. */
export function checkRoom(folder: string): void {
  const file = join(folder, `${randomBytes(6).toString("hex")}.part`);
  try {
    writeFileSync(file, new Uint8Array(ROOM_BYTES));
  } finally {
    rmSync(file, { force: true });
  }
}

/** Null when there is no such file. */
export async function readWhole(path: string): Promise<Buffer | null> {
  try {
    return await readFile(path);
  } catch (error) {
    if (error instanceof Error && "code" in error && error.code === "ENOENT") return null;
    throw error;
  }
}

const DAMAGED = ".damaged-";

/** Moves a damaged file or folder out of the way. It is never deleted: somebody may still rescue its content. */
export function setAside(path: string): void {
  const place = `${path}${DAMAGED}${new Date().toISOString().replace(/\D/g, "")}`;
  renameSync(path, place);
  console.warn(`[service] ${basename(path)} couldn't be read and was set aside as ${basename(place)}`);
}

/** Where the file or folder was set aside the last time; null when it never was. */
export async function lastSetAside(path: string): Promise<string | null> {
  const names = await readdir(dirname(path));
  const last = names
    .filter((name) => name.startsWith(basename(path) + DAMAGED))
    .sort()
    .at(-1);
  return last ? join(dirname(path), last) : null;
}
