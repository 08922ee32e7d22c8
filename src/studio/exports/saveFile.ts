import { desktopBridge } from "../../platform/desktopBridge";

export interface ExportFile {
  name: string;
  data: Uint8Array<ArrayBuffer> | Blob;
  /** Type of the bytes; a blob has its own. */
  type: string;
  /** Without the dot. */
  extension: string;
}

/** The result of an export, with the ways to use it. */
export interface ExportResult {
  name: string;
  /** Path of the file, if the desktop process has saved it. */
  path?: string;
  /** A presentation that was created elsewhere. */
  url?: string;
  /** Downloads the file once more. */
  again?: () => void;
}

/** The download has begun long before then. */
const DOWNLOAD_MS = 10_000;

/** Null when the user cancels. In a plain browser the file is downloaded. */
export async function saveExportFile({
  name,
  data,
  type,
  extension,
}: ExportFile): Promise<ExportResult | null> {
  const file = data instanceof Blob ? data : new Blob([data], { type });
  const bridge = desktopBridge();
  if (bridge) {
    const filters = [{ name: extension.toUpperCase(), extensions: [extension] }];
    const path = await bridge.saveFile({ data: await file.arrayBuffer(), defaultName: name, filters });
    return path === null ? null : { name: path.split(/[/\\]/).at(-1)!, path };
  }
  const again = () => download(file, name);
  again();
  return { name, again };
}

/** File systems take 255 bytes. The rest is for the extension, and for a number that tells files apart. */
const LONGEST_NAME_BYTES = 200;

/**
 * Keeps letters and digits of every script, and only such signs and lengths as every file system takes. Every dash
 * becomes a hyphen, or the years of "2025–2028" would run together.
 */
export function exportFileName(title: string, extension: string): string {
  const hyphened = title.normalize("NFC").replace(/\p{Pd}/gu, "-");
  const kept = hyphened.replace(/[^\p{L}\p{M}\p{N}_ -]+/gu, "");
  const bytes = new TextEncoder().encode(kept.trim()).subarray(0, LONGEST_NAME_BYTES);
  // A letter that was cut in two is left out.
  const name = new TextDecoder().decode(bytes, { stream: true }).trim();
  return `${name || "deck"}.${extension}`;
}

function download(file: Blob, name: string): void {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(file);
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(link.href), DOWNLOAD_MS);
}
