import { zipSync } from "fflate";
import type { PackageParts } from "./pictureParts";

const DIRECTORY_END_BYTES = 22;

/**
 * Packs one part after the other, with pauses in between. Sizes are written before each part, not after it, as some
 * readers of the format need that.
 */
export async function zipPackage(parts: PackageParts, pause: () => Promise<void>): Promise<Uint8Array> {
  const files: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let length = 0;
  for (const [path, bytes] of Object.entries(parts)) {
    const isPacked = /\.(?:png|jpeg|gif)$/.test(path);
    // An archive of one part: the part itself, its entry in the directory, and the directory's end.
    const archive = zipSync({ [path]: bytes }, { level: isPacked ? 0 : 6 });
    const end = new DataView(archive.buffer, archive.byteOffset + archive.length - DIRECTORY_END_BYTES);
    const entryAt = end.getUint32(16, true);
    const entry = archive.slice(entryAt, entryAt + end.getUint32(12, true));
    new DataView(entry.buffer).setUint32(42, length, true);
    files.push(archive.subarray(0, entryAt));
    directory.push(entry);
    length += entryAt;
    await pause();
  }
  return joined([...files, ...directory, directoryEnd(directory, length)], pause);
}

function directoryEnd(entries: readonly Uint8Array[], directoryAt: number): Uint8Array {
  const end = new DataView(new ArrayBuffer(DIRECTORY_END_BYTES));
  end.setUint32(0, 0x06054b50, true);
  end.setUint16(8, entries.length, true);
  end.setUint16(10, entries.length, true);
  end.setUint32(12, byteCount(entries), true);
  end.setUint32(16, directoryAt, true);
  return new Uint8Array(end.buffer);
}

async function joined(pieces: readonly Uint8Array[], pause: () => Promise<void>): Promise<Uint8Array> {
  const all = new Uint8Array(byteCount(pieces));
  let at = 0;
  for (const piece of pieces) {
    all.set(piece, at);
    at += piece.length;
    await pause();
  }
  return all;
}

function byteCount(pieces: readonly Uint8Array[]): number {
  return pieces.reduce((sum, { length }) => sum + length, 0);
}
