// Large pictures inside documents: kept apart as blobs, with a reference in their place.

import { mapTexts } from "../../base/mapTexts";
import type { CloudStore } from "./syncTypes";

/** Texts up to this length stay in their document. */
export const LONGEST_INLINE_TEXT = 2000;

const PREFIX = "pv-blob:";
const REFERENCE = /^pv-blob:([0-9a-f]{64})$/;
const BASE64_URL = /^data:[^;,]*;base64,/;
const BYTES_AT_ONCE = 32_768;

export function blobReference(hash: string): string {
  return PREFIX + hash;
}

/** The hash that a text refers to, if it's a reference. */
export function referredBlob(text: string): string | undefined {
  return text.startsWith(PREFIX) ? REFERENCE.exec(text)?.[1] : undefined;
}

/** A copy with each large base64 data URL in the blob store and its reference in its place. */
export async function dataUrlsToBlobRefs<T>(value: T, cloud: CloudStore): Promise<T> {
  const references = new Map<string, string>();
  mapTexts(value, (text) => {
    if (text.length > LONGEST_INLINE_TEXT && BASE64_URL.test(text)) references.set(text, text);
    return text;
  });
  for (const url of references.keys()) {
    try {
      const { hash, isKept } = await cloud.putBlob(blobOfDataUrl(url));
      if (isKept) references.set(url, blobReference(hash));
    } catch (error) {
      console.warn("[cloud] an image can't be read and stays in its document:", error);
    }
  }
  return mapTexts(value, (text) => references.get(text) ?? text);
}

/** A copy with each reference replaced by its blob's data URL. One whose blob can't be had stays. */
export async function blobRefsToDataUrls<T>(
  value: T,
  cloud: CloudStore,
  ownerId: string | null = null,
): Promise<T> {
  const urls = new Map<string, string>();
  const read = async (hash: string) => {
    const blob = await cloud.getBlob(hash, ownerId);
    if (blob) urls.set(blobReference(hash), await dataUrlOfBlob(blob));
  };
  await Promise.all(referredBlobs(value).map(read));
  return mapTexts(value, (text) => urls.get(text) ?? text);
}

export function referredBlobs(value: unknown): string[] {
  const hashes = new Set<string>();
  mapTexts(value, (text) => {
    const hash = referredBlob(text);
    if (hash) hashes.add(hash);
    return text;
  });
  return [...hashes];
}

export function blobOfDataUrl(url: string): Blob {
  const comma = url.indexOf(",");
  const header = url.slice("data:".length, comma);
  const content = url.slice(comma + 1);
  const type = header.split(";")[0] || "application/octet-stream";
  if (!header.endsWith(";base64")) return new Blob([percentDecoded(content)], { type });
  const characters = atob(content);
  const bytes = new Uint8Array(characters.length);
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i);
  return new Blob([bytes], { type });
}

/** `type` stands in for a media type that the blob lacks. */
export async function dataUrlOfBlob(blob: Blob, type = blob.type || "application/octet-stream") {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  let characters = "";
  for (let start = 0; start < bytes.length; start += BYTES_AT_ONCE) {
    characters += String.fromCharCode(...bytes.subarray(start, start + BYTES_AT_ONCE));
  }
  return `data:${type};base64,${btoa(characters)}`;
}

/** Drawings are often written into the address as they are, lone percent signs included. */
function percentDecoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
