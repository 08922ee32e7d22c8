// The pictures of decks in the cloud: each is stored once, and a deck refers to it.

import { mapTexts } from "../../base/mapTexts";
import { blobReference, LONGEST_INLINE_TEXT, referredBlob } from "../../platform/cloud/blobRefs";
import type { CloudStore } from "../../platform/cloud/syncTypes";
import { dataUrlOfBlob } from "../../platform/dataUrls";
import { isPhoto, pictureBytes, shownAddress } from "./pictureAddresses";
import { smallPhoto } from "./smallPhoto";

const FIRST_RETRY_MS = 1000;
const LONGEST_RETRY_MS = 60_000;
const MOST_RETRIES = 10;
const MOST_HELD_LENGTH = 100_000_000;

/** Pictures that this device holds as blobs, both ways. */
const hashes = new Map<string, string>();
const dataUrls = new Map<string, string>();
let heldLength = 0;
/** Addresses of the small copies that covers show, by the hash of their photo. */
const coverAddresses = new Map<string, string>();
const readingCovers = new Map<string, Promise<void>>();
const storing = new Map<string, Promise<void>>();
/** Ids of the decks that were read without a picture, by its hash. */
const waiting = new Map<string, Set<string>>();
const fetching = new Map<string, Promise<void>>();
const reading = new Map<string, Promise<Blob | null>>();

export function isPackedImage(text: string): boolean {
  return text.length > LONGEST_INLINE_TEXT && text.startsWith("data:image/");
}

/** The value with references in place of the pictures that are stored; the others stay in it. */
export function withStoredImages<T>(value: T): T {
  return mapTexts(value, (text) => {
    const hash = isPackedImage(text) ? hashes.get(text) : undefined;
    return hash ? blobReference(hash) : text;
  });
}

/** Pictures that have yet to be stored before `withStoredImages` finds them. */
export function unstoredImages(value: unknown): string[] {
  const found = new Set<string>();
  mapTexts(value, (text) => {
    if (isPackedImage(text) && !hashes.has(text)) found.add(text);
    return text;
  });
  return [...found];
}

/** A picture that can't be stored apart stays in its deck. */
export function storeImage(cloud: CloudStore, dataUrl: string): Promise<void> {
  const present = storing.get(dataUrl);
  if (present) return present;
  const store = async () => {
    try {
      const { hash, isKept } = await cloud.putBlob(pictureBytes(dataUrl));
      if (isKept) remember(hash, dataUrl);
    } catch (error) {
      console.warn("[decks] a picture can't be stored apart from its deck:", error);
    }
    storing.delete(dataUrl);
  };
  const stored = store();
  storing.set(dataUrl, stored);
  return stored;
}

/** Returns the value with all pictures that are loaded. `missing` is called with the hash of each other one. */
export function withImages<T>(value: T, missing: (hash: string) => void = () => undefined): T {
  return mapTexts(value, (text) => {
    const hash = referredBlob(text);
    if (!hash) return text;
    const url = dataUrls.get(hash);
    if (!url) missing(hash);
    return url ?? text;
  });
}

/** Like `withImages`, for slides that are only shown: photos may be addresses that end with the page. */
export function withCoverImages<T>(value: T, missing: (hash: string) => void): T {
  const withPhotos = mapTexts(value, (text) => coverAddresses.get(referredBlob(text) ?? "") ?? text);
  return withImages(withPhotos, missing);
}

/** Fetches the pictures that a cover was read without. `arrived` is called once for all its photos that are found. */
export async function awaitCoverImages(
  cloud: CloudStore,
  missing: readonly string[],
  deckId: string,
  arrived: (deckId: string) => void,
): Promise<void> {
  await Promise.all(missing.map((hash) => shared(readingCovers, hash, () => readCoverPhoto(cloud, hash))));
  for (const hash of missing) if (!coverAddresses.has(hash)) awaitImage(cloud, hash, deckId, arrived);
  if (missing.some((hash) => coverAddresses.has(hash))) arrived(deckId);
}

async function readCoverPhoto(cloud: CloudStore, hash: string): Promise<void> {
  const blob = await readPicture(cloud, hash);
  const address = blob && isPhoto(blob) && URL.createObjectURL(await smallPhoto(blob));
  if (address) coverAddresses.set(hash, address);
}

/** Fetches a picture for a deck that was read without it; `arrived` is called with each such deck. */
export function awaitImage(
  cloud: CloudStore,
  hash: string,
  deckId: string,
  arrived: (deckId: string) => void,
): void {
  const decks = waiting.get(hash) ?? new Set();
  waiting.set(hash, decks.add(deckId));
  void fetchImage(cloud, hash, arrived);
}

/** Settles after the first attempt. More follow by themselves: another device may still be sending the picture. */
export function fetchImage(
  cloud: CloudStore,
  hash: string,
  arrived: (deckId: string) => void,
): Promise<void> {
  if (dataUrls.has(hash)) return Promise.resolve();
  const present = fetching.get(hash);
  if (present) return present;

  const attempt = async (count: number) => {
    const blob = await readPicture(cloud, hash);
    if (blob) {
      const dataUrl = await dataUrlOfBlob(blob);
      shownAddress(dataUrl, blob);
      remember(hash, dataUrl);
    } else if (count < MOST_RETRIES) {
      setTimeout(() => void attempt(count + 1), Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** count));
      return;
    }
    fetching.delete(hash);
    const decks = blob ? waiting.get(hash) : undefined;
    waiting.delete(hash);
    for (const deckId of decks ?? []) arrived(deckId);
  };
  const first = attempt(0);
  fetching.set(hash, first);
  return first;
}

/** The picture with its media type. One download serves all who ask meanwhile. */
export function readPicture(cloud: CloudStore, hash: string): Promise<Blob | null> {
  return shared(reading, hash, async () => {
    const blob = await cloud.getBlob(hash).catch(() => null);
    return blob ? blob.slice(0, blob.size, await imageType(blob)) : null;
  });
}

/** One run serves all who ask for the same picture meanwhile. */
function shared<T>(running: Map<string, Promise<T>>, hash: string, run: () => Promise<T>): Promise<T> {
  const present = running.get(hash) ?? run().finally(() => running.delete(hash));
  running.set(hash, present);
  return present;
}

/** Whether the page's memory should be spared pictures that no open deck shows. */
export function holdsManyImages(): boolean {
  return heldLength > MOST_HELD_LENGTH;
}

function remember(hash: string, dataUrl: string): void {
  if (!dataUrls.has(hash)) heldLength += dataUrl.length;
  hashes.set(dataUrl, hash);
  dataUrls.set(hash, dataUrl);
}

/** Blobs of earlier versions have no media type, so it is read from their first bytes. */
async function imageType(blob: Blob): Promise<string> {
  if (blob.type.startsWith("image/")) return blob.type;
  const bytes = new Uint8Array(await blob.slice(0, 16).arrayBuffer());
  if (bytes[0] === 137 && bytes[1] === 80) return "image/png";
  if (bytes[0] === 255 && bytes[1] === 216) return "image/jpeg";
  if (bytes[0] === 71 && bytes[1] === 73) return "image/gif";
  if (bytes[0] === 82 && bytes[8] === 87) return "image/webp";
  return "image/svg+xml";
}
