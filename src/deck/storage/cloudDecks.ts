// Decks as documents of the cloud store: for users who are signed in, with or without a connection.

import { fieldsOf } from "../../base/fieldsOf";
import { Listeners } from "../../base/listeners";
import { samePlain } from "../../base/plainCopy";
import { referredBlobs } from "../../platform/cloud/blobRefs";
import type { CloudDocView, CloudStore } from "../../platform/cloud/syncTypes";
import { newId } from "../model/schemas";
import {
  awaitCoverImages,
  awaitImage,
  fetchImage,
  holdsManyImages,
  readPicture,
  storeImage,
  unstoredImages,
  withCoverImages,
  withImages,
  withStoredImages,
} from "./deckImages";
import {
  type DeckBasis,
  type DeckRecord,
  type DeckSummary,
  type DeckVersion,
  parseDeckRecord,
  STORED_VERSIONS,
} from "./deckRecord";
import { storedSlides, summaryOf } from "./localDecks";

/** This device's version of a deck was saved as a new deck, because another device had changed the first. */
export interface DeckFork {
  id: string;
  copyId: string;
  title: string;
}

export interface SaveOptions {
  /** The basis of whoever keeps the deck open; without it, the record replaces what is stored. */
  basis?: DeckBasis;
  /**
   * The page is closing: pictures that aren't stored yet are saved inside the deck, as there is no time to store them
   * first.
   */
  isLeaving?: boolean;
  /** Called with the number of old versions that were deleted because the page's own storage is full. */
  lostVersions?: (count: number) => void;
}

const KIND = "deck";
/** Pictures that no open deck shows yet are brought into the page while it is idle, or after this time. */
const LONGEST_PAUSE_MS = 300;

const changeListeners = new Listeners<[id: string]>("cloud");
const forkListeners = new Listeners<[fork: DeckFork]>("cloud");
/** Conflict copies that the cloud store is about to announce, by their id. */
const announcedForks = new Map<string, DeckFork>();
/** The number of each deck's latest save. A save that had to wait for pictures is skipped if there is a later one. */
const saves = new Map<string, { turn: number; isKept: Promise<boolean> }>();
const keptData = new WeakMap<object, Promise<boolean>>();
const packedVersions = new WeakMap<DeckVersion, DeckVersion>();

/** Turns conflicting versions of a deck into two decks, and notifies listeners of changes from elsewhere. */
export function followCloudDecks(cloud: CloudStore): void {
  cloud.onConflict(KIND, {
    fork({ id, data }) {
      const copy = conflictCopy(data, newId("deck"), titlesIn(cloud));
      const { id: copyId, title } = copy.deck;
      announcedForks.set(copyId, { id, copyId, title });
      return { id: copyId, data: copy };
    },
  });
  cloud.subscribe(KIND, ({ id }) => {
    const fork = announcedForks.get(id);
    announcedForks.delete(id);
    if (fork) tellFork(fork);
    tellChange(id);
  });
  cloud.onStatus(tellListChange);
}

/** Called with the id of a deck that changed elsewhere or whose picture arrived; empty after `tellListChange`. */
export const onCloudDeckChange = (listener: (id: string) => void) => changeListeners.add(listener);
/** Notifies of a change of the status, or of the list as a whole. */
export const tellListChange = () => tellChange("");
export const onDeckFork = (listener: (fork: DeckFork) => void) => forkListeners.add(listener);

export function listCloudDecks(cloud: CloudStore): DeckSummary[] {
  return cloud
    .list(KIND)
    .filter(({ ownerId }) => ownerId === null)
    .map(({ id, data, updatedAt }) => {
      const { deck, title } = fieldsOf(data);
      return summaryOf({ updatedAt, ...fieldsOf(deck), title, id });
    });
}

export function loadCloudDeck(cloud: CloudStore, id: string): DeckRecord | null {
  const stored = cloud.get(KIND, id);
  return stored ? readRecord(cloud, id, stored.data) : null;
}

/** The deck cut down to the first slide after its brief, without versions. Not to be saved. */
export function loadCloudDeckStart(cloud: CloudStore, id: string): DeckRecord | null {
  const deck = fieldsOf(fieldsOf(cloud.get(KIND, id)?.data).deck);
  if (!Array.isArray(deck.slides)) return null;
  const start = {
    ...deck,
    slides: [...storedSlides(deck.slides), ...deck.slides].slice(0, 1),
    layouts: [],
    masters: [],
  };
  const missing = new Set<string>();
  const record = parseDeckRecord({ deck: withCoverImages(start, (hash) => missing.add(hash)) });
  if (missing.size > 0) void awaitCoverImages(cloud, [...missing], id, tellChange);
  return record;
}

/** Resolves to whether this device has stored the deck, under its id or as a conflict copy. */
export async function saveCloudDeck(
  cloud: CloudStore,
  record: DeckRecord,
  { basis, isLeaving = false }: SaveOptions = {},
): Promise<boolean> {
  const { id } = record.deck;
  const turn = (saves.get(id)?.turn ?? 0) + 1;
  const save = async () => {
    if (!isLeaving && imagesToStore(record).length > 0) {
      await storeImages(cloud, record);
      const latest = saves.get(id);
      if (latest && latest.turn !== turn) return latest.isKept;
    }
    return putRecord(cloud, record, basis);
  };
  const isKept = save();
  saves.set(id, { turn, isKept });
  return isKept;
}

/** Returns the function that restores the deck. */
export function deleteCloudDeck(cloud: CloudStore, id: string): () => void {
  const stored = cloud.get(KIND, id);
  cloud.remove(KIND, id);
  return () => {
    if (stored) void cloud.put(KIND, id, stored.data);
  };
}

export function isDeletedInCloud(cloud: CloudStore, id: string): boolean {
  return cloud.isDeleted(KIND, id);
}

/** Settles after the first attempt at each picture. The page holds those of the first decks, the device all. */
export async function prefetchImages(cloud: CloudStore, ids: readonly string[]): Promise<void> {
  for (const [index, id] of ids.entries()) {
    if (index > 0) await new Promise((resolve) => setTimeout(resolve)); // reading hundreds of decks takes a while
    const hashes = referredBlobs(cloud.get(KIND, id)?.data);
    await Promise.all(hashes.map((hash) => readPicture(cloud, hash)));
    for (const hash of hashes) {
      if (holdsManyImages()) break;
      await new Promise((resolve) => requestIdleCallback(resolve, { timeout: LONGEST_PAUSE_MS }));
      await fetchImage(cloud, hash, tellChange);
    }
  }
}

/** Brings one deck's pictures into the page, however many it holds already. */
export async function fetchDeckImages(cloud: CloudStore, id: string): Promise<void> {
  const hashes = referredBlobs(cloud.get(KIND, id)?.data);
  await Promise.all(hashes.map((hash) => fetchImage(cloud, hash, tellChange)));
}

/** The record of a deck as the cloud stores it. */
export function cloudRecord({ deck, versions, maxPhase }: DeckRecord) {
  return withStoredImages({
    deck,
    versions: versions.slice(-STORED_VERSIONS).map(packedVersion),
    ...(maxPhase && { maxPhase }),
    title: deck.title,
  });
}

/** The same record as a deck of its own, under a title that isn't taken. */
export function conflictCopy(data: unknown, id: string, takenTitles: ReadonlySet<string> = new Set()) {
  const record = fieldsOf(data);
  let title = conflictTitle(summaryOf({ id, title: record.title }).title);
  while (takenTitles.has(title)) title = conflictTitle(title);
  return { ...record, title, deck: { ...fieldsOf(record.deck), id, title } };
}

/** "Plan (conflicted copy)", then "Plan (conflicted copy 2)" and so on. */
export function conflictTitle(title: string): string {
  const [suffix, count] = / \(conflicted copy(?: (\d+))?\)$/.exec(title) ?? [];
  if (suffix === undefined) return `${title} (conflicted copy)`;
  return `${title.slice(0, -suffix.length)} (conflicted copy ${Number(count ?? 1) + 1})`;
}

/** When the deck of a cloud record was last changed. */
export function changeTimeOf(data: unknown): string {
  return summaryOf({ id: "", ...fieldsOf(fieldsOf(data).deck) }).updatedAt;
}

/** Await it before `cloudRecord`, which otherwise leaves new pictures in the deck. */
export async function storeImages(cloud: CloudStore, record: DeckRecord): Promise<void> {
  await Promise.all(imagesToStore(record).map((image) => storeImage(cloud, image)));
}

function titlesIn(cloud: CloudStore): Set<string> {
  return new Set(listCloudDecks(cloud).map(({ title }) => title));
}

function readRecord(cloud: CloudStore, id: string, data: unknown): DeckRecord | null {
  return parseDeckRecord(withImages(data, (hash) => awaitImage(cloud, hash, id, tellChange)));
}

function imagesToStore({ deck, versions }: DeckRecord): string[] {
  return unstoredImages([deck, versions.filter((version) => !packedVersions.has(version))]);
}

function putRecord(cloud: CloudStore, record: DeckRecord, basis: DeckBasis | undefined): Promise<boolean> {
  const { id, updatedAt } = record.deck;
  const stored = cloud.get(KIND, id);
  const storedTime = stored && changeTimeOf(stored.data);
  const isKnown = !basis || storedTime === undefined || storedTime === updatedAt || basis.has(storedTime);
  if (cloud.isDeleted(KIND, id) || !isKnown) {
    // The other device's version stands. This one's matters only if it went on from what it knew.
    return basis && !basis.has(updatedAt) ? putCopy(cloud, record, basis) : Promise.resolve(true);
  }
  basis?.add(updatedAt);
  const data = cloudRecord(record);
  return stored && samePlain(stored.data, data) ? keptBefore(cloud, stored) : put(cloud, id, data);
}

function putCopy(cloud: CloudStore, record: DeckRecord, basis: DeckBasis): Promise<boolean> {
  const copy = conflictCopy(cloudRecord(record), newId("deck"), titlesIn(cloud));
  const { id: copyId, title } = copy.deck;
  basis.add(record.deck.updatedAt);
  const isKept = put(cloud, copyId, copy);
  tellFork({ id: record.deck.id, copyId, title });
  return isKept;
}

function put(cloud: CloudStore, id: string, data: object): Promise<boolean> {
  const isKept = cloud.put(KIND, id, data);
  keptData.set(data, isKept);
  return isKept;
}

/** A document that the store holds in memory may have found no room on the device. */
async function keptBefore(cloud: CloudStore, { id, data }: CloudDocView): Promise<boolean> {
  const isKept = typeof data === "object" && data !== null ? await keptData.get(data) : true;
  const isOnServer = cloud.get(KIND, id)?.dirty === false;
  return isKept !== false || isOnServer || put(cloud, id, { ...fieldsOf(data) });
}

/** Versions never change, and there are up to eight whole decks of them. */
function packedVersion(version: DeckVersion): DeckVersion {
  const packed = packedVersions.get(version) ?? withStoredImages(version);
  if (unstoredImages(packed).length === 0) packedVersions.set(version, packed);
  return packed;
}

function tellChange(id: string): void {
  changeListeners.emit(id);
}

function tellFork(fork: DeckFork): void {
  forkListeners.emit(fork);
}
