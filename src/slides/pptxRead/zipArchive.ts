// Reads single files out of a zip archive, each when it is asked for: a presentation may hold a hundred pictures
// and videos that no slide needs.
import { inflateSync, strFromU8 } from "fflate";

/** No file of a presentation is larger by far, and no more than this is ever unpacked at a time. */
const MAX_FILE_BYTES = 100_000_000;
const MAX_TOTAL_BYTES = 1_000_000_000;
const MAX_FILES = 50_000;

export interface ZipArchive {
  /** Unpacked sizes by path. */
  sizes: ReadonlyMap<string, number>;
  /** Undefined when there is no such file. */
  read(path: string): Uint8Array | undefined;
}

interface ZipEntry {
  packedSize: number;
  size: number;
  isDeflated: boolean;
  headerAt: number;
}

/**
 * Throws when the bytes aren't an archive, or when the files that `isNeeded` selects would unpack to more than a page
 * can hold, which is checked before anything is unpacked.
 */
export function openZip(bytes: Uint8Array, isNeeded: (path: string) => boolean): ZipArchive {
  const entries = new Map([...readDirectory(bytes)].filter(([path]) => isNeeded(path)));
  const sizes = new Map([...entries].map(([path, { size }]) => [path, size]));
  const total = [...sizes.values()].reduce((sum, size) => sum + size, 0);
  if (entries.size > MAX_FILES || total > MAX_TOTAL_BYTES || Math.max(...sizes.values()) > MAX_FILE_BYTES) {
    throw new ArchiveTooLargeError();
  }
  return {
    sizes,
    read(path) {
      const entry = entries.get(path);
      return entry && unpack(bytes, entry);
    },
  };
}

export class ArchiveTooLargeError extends Error {
  constructor() {
    super("This presentation is too large to import. Save it with fewer or smaller pictures and try again");
  }
}

const END_SIGNATURE = 0x06054b50;
const ENTRY_SIGNATURE = 0x02014b50;
const FILE_SIGNATURE = 0x04034b50;
/** Stands in the older, shorter fields of an archive whose sizes need 64 bits. */
const IN_EXTRA_FIELD = 0xffffffff;

function* readDirectory(bytes: Uint8Array): Generator<[path: string, entry: ZipEntry]> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const end = findDirectoryEnd(view);
  const count = view.getUint16(end + 10, true);
  let at = view.getUint32(end + 16, true);
  for (let i = 0; i < count; i++) {
    if (view.getUint32(at, true) !== ENTRY_SIGNATURE) throw new Error("The archive's directory is damaged");
    const nameLength = view.getUint16(at + 28, true);
    const extraLength = view.getUint16(at + 30, true);
    const nameEnd = at + 46 + nameLength;
    const isUtf8 = (view.getUint16(at + 8, true) & 0x800) !== 0;
    const path = strFromU8(bytes.subarray(at + 46, nameEnd), !isUtf8);
    const [size, packedSize, headerAt] = fullSizes(view, nameEnd, nameEnd + extraLength, [
      view.getUint32(at + 24, true),
      view.getUint32(at + 20, true),
      view.getUint32(at + 42, true),
    ]);
    const isDeflated = view.getUint16(at + 10, true) !== 0;
    // Some programs separate folders the other way round, or begin at the root.
    yield [path.replaceAll("\\", "/").replace(/^\/+/, ""), { size, packedSize, headerAt, isDeflated }];
    at = nameEnd + extraLength + view.getUint16(at + 32, true);
  }
}

/** The directory's end stands at the end of the file, before a comment of up to 64 KB. */
function findDirectoryEnd(view: DataView): number {
  const last = view.byteLength - 22;
  for (let at = last; at >= Math.max(0, last - 0xffff); at--) {
    if (view.getUint32(at, true) === END_SIGNATURE) return at;
  }
  throw new Error("The file is not an archive");
}

/** Replaces the values that stand in an entry's extra field. */
function fullSizes(view: DataView, from: number, to: number, values: number[]): number[] {
  if (!values.includes(IN_EXTRA_FIELD)) return values;
  for (let at = from; at + 4 <= to; at += 4 + view.getUint16(at + 2, true)) {
    if (view.getUint16(at, true) !== 1) continue;
    let next = at + 4;
    return values.map((value) => {
      if (value !== IN_EXTRA_FIELD) return value;
      next += 8;
      return Number(view.getBigUint64(next - 8, true));
    });
  }
  return values;
}

function unpack(bytes: Uint8Array, { headerAt, packedSize, size, isDeflated }: ZipEntry): Uint8Array {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (view.getUint32(headerAt, true) !== FILE_SIGNATURE) throw new Error("The archive is damaged");
  const start = headerAt + 30 + view.getUint16(headerAt + 26, true) + view.getUint16(headerAt + 28, true);
  const packed = bytes.subarray(start, start + packedSize);
  // A buffer of the promised size: a file that holds more than it promised ends there.
  return isDeflated ? inflateSync(packed, { out: new Uint8Array(size) }) : packed;
}
