// Large pictures inside documents: kept apart as blobs, with a reference in their place.

import { mapTexts } from "../../base/mapTexts";
import { blobOfDataUrl, dataUrlOfBlob } from "../dataUrls";
import type { CloudStore } from "./syncTypes";

/** Texts up to this length stay in their document. */
export const LONGEST_INLINE_TEXT = 2000;

const PREFIX = "pv-blob:";
const REFERENCE = /^pv-blob:([0-9a-f]{64})$/;
const BASE64_URL = /^data:[^;,]*;base64,/;

export function blobReference(hash: string): string {
  return PREFIX + hash;
}

/** The hash that a text refers to, if it's a reference. */
export function referredBlob(text: string): string | undefined {
  return text.startsWith(PREFIX) ? REFERENCE.exec(text)?.[1] : undefined;
}

/** A copy with each large base64 data URL in the blob store and its reference in its place. */
export function dataUrlsToBlobRefs<T>(value: T, cloud: CloudStore): Promise<T> {
  return new BlobPictures(cloud).toReferences(value);
}

/** A copy with each reference replaced by its blob's data URL, unless the blob can't be loaded. */
export function blobRefsToDataUrls<T>(
  value: T,
  cloud: CloudStore,
  ownerId: string | null = null,
): Promise<T> {
  return new BlobPictures(cloud).toDataUrls(value, ownerId);
}

/**
 * Does the same for many documents and remembers their pictures: a logo that stands in hundreds of them is stored
 * once, read once, and held in memory once.
 */
export class BlobPictures {
  readonly #cloud: CloudStore;
  /** By data URL, for blobs of the user's own. Those of a team-mate are stored anew, so that they get uploaded. */
  readonly #references = new Map<string, string>();
  readonly #urls = new Map<string, Promise<string | undefined>>();

  constructor(cloud: CloudStore) {
    this.#cloud = cloud;
  }

  async toReferences<T>(value: T): Promise<T> {
    const references = new Map<string, string>();
    mapTexts(value, (text) => {
      if (text.length > LONGEST_INLINE_TEXT && BASE64_URL.test(text)) references.set(text, text);
      return text;
    });
    for (const url of references.keys())
      references.set(url, this.#references.get(url) ?? (await this.#store(url)));
    return references.size === 0 ? value : mapTexts(value, (text) => references.get(text) ?? text);
  }

  async toDataUrls<T>(value: T, ownerId: string | null): Promise<T> {
    const urls = new Map<string, string | undefined>();
    const read = async (hash: string) => {
      const reading = this.#urls.get(hash) ?? this.#read(hash, ownerId);
      this.#urls.set(hash, reading);
      urls.set(blobReference(hash), await reading);
    };
    await Promise.all(referredBlobs(value).map(read));
    return urls.size === 0 ? value : mapTexts(value, (text) => urls.get(text) ?? text);
  }

  /** Returns the reference, or the URL itself when it has to stay in its document. */
  async #store(url: string): Promise<string> {
    try {
      const { hash, isKept } = await this.#cloud.putBlob(blobOfDataUrl(url));
      if (!isKept) return url;
      this.#references.set(url, blobReference(hash));
      this.#urls.set(hash, Promise.resolve(url));
      return blobReference(hash);
    } catch (error) {
      console.warn("[cloud] an image can't be read and stays in its document:", error);
      return url;
    }
  }

  async #read(hash: string, ownerId: string | null): Promise<string | undefined> {
    let url: string | undefined;
    try {
      const blob = await this.#cloud.getBlob(hash, ownerId);
      url = blob ? await dataUrlOfBlob(blob) : undefined;
      return url;
    } finally {
      if (url === undefined) this.#urls.delete(hash); // it may be there next time
    }
  }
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
