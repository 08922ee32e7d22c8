// A dropped deck as the account keeps it: its file and its large pictures are blobs, and it refers to them.

import * as z from "zod";
import { parseDeck } from "../../deck/model/parseDeck";
import { blobRefsToDataUrls, dataUrlsToBlobRefs } from "../../platform/cloud/blobRefs";
import type { CloudStore } from "../../platform/cloud/syncTypes";
import { DECK_ERRORS, type OnboardingDeck } from "./droppedDecks";

const storedDeckSchema = z.object({
  name: z.string(),
  kind: z.enum(["pptx", "deck"]),
  slides: z.number(),
  charts: z.number(),
  error: z.enum(DECK_ERRORS).optional(),
  /** The file's blob, and its length in bytes. */
  hash: z.string().optional(),
  size: z.number().optional(),
  deck: z.unknown().optional(),
});

export type StoredDeck = z.infer<typeof storedDeckSchema>;

/** The blob of each file that went to or came from a store, so that saving a list doesn't hash its files again. */
const knownHashes = new WeakMap<CloudStore, WeakMap<Uint8Array, string>>();

/** Leaves out what is no stored deck. */
export function storedDecksOf(list: unknown): StoredDeck[] {
  return Array.isArray(list) ? list.flatMap((item) => storedDeckSchema.safeParse(item).data ?? []) : [];
}

export async function toCloudForm(
  decks: readonly OnboardingDeck[],
  cloud: CloudStore,
): Promise<StoredDeck[]> {
  const stored: StoredDeck[] = [];
  for (const { data, deck, ...facts } of decks) {
    stored.push({
      ...facts,
      ...(data && { hash: await storeFile(data, cloud), size: data.byteLength }),
      ...(deck && { deck: await dataUrlsToBlobRefs(deck, cloud) }),
    });
  }
  return stored;
}

/** A deck whose content can't be loaded gets the error "Unreadable". */
export function fromCloudForm(stored: readonly StoredDeck[], cloud: CloudStore): Promise<OnboardingDeck[]> {
  return Promise.all(
    stored.map(async ({ name, kind, slides, charts, error, hash, deck }): Promise<OnboardingDeck> => {
      const facts = { name, kind, slides, charts, ...(error && { error }) };
      try {
        if (hash !== undefined) return { ...facts, data: await fetchFile(hash, cloud) };
        return deck ? { ...facts, deck: parseDeck(await blobRefsToDataUrls(deck, cloud)) } : facts;
      } catch (failure) {
        console.warn(`[onboarding] ${name} can't be read:`, failure);
        return { ...facts, error: "Unreadable" };
      }
    }),
  );
}

async function storeFile(data: Uint8Array<ArrayBuffer>, cloud: CloudStore): Promise<string> {
  const known = hashesOf(cloud).get(data);
  if (known) return known;
  const { hash, isKept } = await cloud.putBlob(data);
  if (!isKept) throw new Error("This device has no room left");
  hashesOf(cloud).set(data, hash);
  return hash;
}

async function fetchFile(hash: string, cloud: CloudStore): Promise<Uint8Array<ArrayBuffer>> {
  const blob = await cloud.getBlob(hash);
  if (!blob) throw new Error("Its file is missing");
  const data = new Uint8Array(await blob.arrayBuffer());
  hashesOf(cloud).set(data, hash);
  return data;
}

function hashesOf(cloud: CloudStore): WeakMap<Uint8Array, string> {
  const hashes = knownHashes.get(cloud) ?? new WeakMap();
  knownHashes.set(cloud, hashes);
  return hashes;
}
