// The user's decks, wherever they are kept: in the cloud store while somebody is signed in, else in this page's
// own storage. Each call chooses afresh.

import type { CloudStore, SyncFailure } from "../../platform/cloud/syncTypes";
import { newId, type Slide, type Theme } from "../model/schemas";
import { visibleSlides, withoutStorylineSlides } from "../model/slideReads";
import {
  deleteCloudDeck,
  fetchDeckImages,
  followCloudDecks,
  isDeletedInCloud,
  listCloudDecks,
  loadCloudDeck,
  loadCloudDeckStart,
  prefetchImages,
  type SaveOptions,
  saveCloudDeck,
} from "./cloudDecks";
import { isPackedImage, storeImage, withImages } from "./deckImages";
import type { DeckRecord, DeckSummary } from "./deckRecord";
import {
  deleteLocalDeck,
  lastLocalDeck,
  listLocalDecks,
  loadLocalDeck,
  localDeckText,
  rememberLocalDeck,
  saveLocalDeck,
} from "./localDecks";

export type { DeckFork, SaveOptions } from "./cloudDecks";
export { onCloudDeckChange as onDecksChanged, onDeckFork } from "./cloudDecks";
export type { DeckBasis, DeckRecord, DeckSummary, DeckVersion } from "./deckRecord";

const LAST_DECK_KEY = "pvs:lastdeck:v1";

let bound: CloudStore | undefined;

/** Call it once, before any deck is read. */
export function bindDeckCloud(cloud: CloudStore): void {
  bound = cloud;
  followCloudDecks(cloud);
}

/** The cloud store while decks are kept there. */
export function deckCloud(): CloudStore | undefined {
  return bound?.status() === "signed-out" ? undefined : bound;
}

/** The store that holds a deck. A deck of an account stays there even if the session ends while it is open. */
export function cloudOfDeck(id: string): CloudStore | undefined {
  const isOfAccount = bound?.get("deck", id) !== undefined && localDeckText(id) === null;
  return deckCloud() ?? (isOfAccount ? bound : undefined);
}

/** A deck that is made while the session has ended lies in local storage, which the browser writes to disk late. */
export function isStoredLate(id: string): boolean {
  return bound !== undefined && cloudOfDeck(id) === undefined;
}

/** Whether the stored version of a deck was saved on this device and still has to be sent. */
export function isUnsent(id: string): boolean {
  return deckCloud()?.get("deck", id)?.dirty === true;
}

/** Newest first. */
export function listDecks(): DeckSummary[] {
  const cloud = deckCloud();
  const decks = cloud ? listCloudDecks(cloud) : listLocalDecks();
  return decks.sort((a, b) => (a.updatedAt < b.updatedAt ? 1 : a.updatedAt > b.updatedAt ? -1 : 0));
}

/** False while an account's decks can neither be read here nor asked for: `listDecks` may lack some then. */
export function areDecksKnown(): boolean {
  return deckCloud()?.synced() ?? true;
}

/** The deck to reopen. */
export function lastDeckId(): string | undefined {
  const cloud = deckCloud();
  const last = cloud
    ? (cloud.deviceNote(LAST_DECK_KEY) ?? localStorage.getItem(LAST_DECK_KEY))
    : lastLocalDeck();
  if (last && cloud?.get("deck", last)?.ownerId === null) return last;
  const decks = listDecks();
  return (decks.find(({ id }) => id === last) ?? decks[0])?.id;
}

export function rememberLastDeck(id: string): void {
  try {
    const cloud = deckCloud();
    cloud?.setDeviceNote(LAST_DECK_KEY, id);
    if (cloud) localStorage.setItem(LAST_DECK_KEY, id);
    else rememberLocalDeck(id);
  } catch {
    // The newest deck is reopened instead.
  }
}

/** Null when there is none or it can't be read. Pictures that are still on their way stay references. */
export function loadDeckRecord(id: string): DeckRecord | null {
  const cloud = deckCloud();
  return cloud ? loadCloudDeck(cloud, id) : loadLocalDeck(id);
}

/** Like `loadDeckRecord`, after one attempt at each picture: for a copy, which doesn't follow late arrivals. */
export async function loadDeckWithImages(id: string): Promise<DeckRecord | null> {
  const cloud = deckCloud();
  if (cloud) await fetchDeckImages(cloud, id);
  return loadDeckRecord(id);
}

/**
 * A deck's first slide, for a list of decks: the other slides aren't parsed, nor their pictures fetched. The slide that
 * holds the brief counts only while the deck builder has no other.
 */
export function loadDeckCover(id: string): { slide: Slide; theme: Theme } | null {
  const cloud = deckCloud();
  const deck = (cloud ? loadCloudDeckStart(cloud, id) : loadLocalDeck(id))?.deck;
  const slide = deck && (withoutStorylineSlides(deck).slides[0] ?? visibleSlides(deck)[0]);
  return slide ? { slide, theme: deck.theme } : null;
}

/** The value with pictures that have arrived since it was read. */
export const withArrivedImages = <T>(value: T): T => withImages(value);

/** Settles once this device has the picture, so that decks and notes of unsaved edits only refer to it. */
export async function storePicture(dataUrl: string): Promise<void> {
  const cloud = deckCloud();
  if (cloud && isPackedImage(dataUrl)) await storeImage(cloud, dataUrl);
}

/**
 * Stores a deck, and remembers it as the one to reopen. Resolves to whether this device has stored it. If another
 * device has changed the deck since `basis`, this version becomes a new deck, which is reported to `onDeckFork`.
 */
export function saveDeckRecord(record: DeckRecord, options: SaveOptions = {}): Promise<boolean> {
  rememberLastDeck(record.deck.id);
  return storeRecord(record, options);
}

/** Does nothing when there is no such deck. */
export async function renameDeck(id: string, title: string): Promise<boolean> {
  const record = loadDeckRecord(id);
  return !record || storeRecord({ ...record, deck: { ...record.deck, title, updatedAt: now() } });
}

/** Resolves to the copy's id, or to null if the deck can't be read or the copy can't be stored. */
export async function duplicateDeck(id: string): Promise<string | null> {
  const record = loadDeckRecord(id);
  if (!record) return null;
  const { deck, maxPhase } = record;
  const copy = {
    ...deck,
    id: newId("deck"),
    title: `${deck.title} copy`,
    createdAt: now(),
    updatedAt: now(),
  };
  return (await storeRecord({ deck: copy, versions: [], maxPhase })) ? copy.id : null;
}

/** Returns the function that restores the deck. */
export function deleteDeck(id: string): () => void {
  const cloud = deckCloud();
  return cloud ? deleteCloudDeck(cloud, id) : deleteLocalDeck(id);
}

/** False once a deck was deleted, on whichever device. */
export function deckExists(id: string): boolean {
  const cloud = deckCloud();
  return !cloud || !isDeletedInCloud(cloud, id);
}

/** Brings the pictures of these decks, or of all, the newest first, to this device. Settles after the first attempt at each. */
export async function prefetchDeckBlobs(ids?: readonly string[]): Promise<void> {
  const cloud = deckCloud();
  if (cloud) await prefetchImages(cloud, ids ?? listDecks().map(({ id }) => id));
}

/** Calls back when a deck can't be kept on this device, or is too large for the cloud. */
export function onDeckFailure(listener: (id: string, failure: SyncFailure) => void): () => void {
  return (
    bound?.onFailure((kind, id, failure) => kind === "deck" && listener(id, failure)) ?? (() => undefined)
  );
}

async function storeRecord(record: DeckRecord, options: SaveOptions = {}): Promise<boolean> {
  const cloud = cloudOfDeck(record.deck.id);
  if (cloud) return saveCloudDeck(cloud, record, options);
  const isKept = saveLocalDeck(record, options.lostVersions);
  if (isKept) options.basis?.add(record.deck.updatedAt);
  return isKept;
}

function now(): string {
  return new Date().toISOString();
}
