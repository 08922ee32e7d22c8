import { readlink, realpath } from "node:fs/promises";
import { dirname, resolve } from "node:path";
import { writeWhole } from "../../service/files";
import { fieldsOf } from "../base/fieldsOf";

/** Replaces a file in one step and leaves it to its owner alone. A symbolic link stays one: its target is written. */
export async function replaceFile(path: string, content: string | Uint8Array): Promise<void> {
  await writeWhole(await followLinks(path), content);
}

async function followLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if (fieldsOf(error).code !== "ENOENT") throw error;
    // Either a new file, or a link to one.
    const target = await readlink(path).catch(() => null);
    return target === null ? path : followLinks(resolve(await realpath(dirname(path)), target));
  }
}
