// The decks that were dropped for each style, stored until its analysis is done: in the user's account or, if nobody is
// signed in, in this browser's database. If that fails, they are kept until the page is closed.

import { type IDBPDatabase, openDB } from "idb";
import { fieldsOf } from "../../base/fieldsOf";
import { activeCloud } from "../../platform/cloud/cloudMirror";
import { importIntoCloud } from "../../platform/cloud/importLocal";
import type { CloudStore } from "../../platform/cloud/syncTypes";
import { fromCloudForm, type StoredDeck, storedDecksOf, toCloudForm } from "./cloudDeckForm";
import type { OnboardingDeck } from "./droppedDecks";

export interface OnboardingDeckStore {
  /** Empty when there are none, or when they can't be read. */
  load(styleId: string): Promise<OnboardingDeck[]>;
  /** Never rejects: a list that can't be stored is kept in this page. */
  save(styleId: string, decks: readonly OnboardingDeck[]): Promise<void>;
}

interface StoreOptions {
  databaseName?: string;
  getCloud?: () => Promise<CloudStore>;
}

/** The "state" record that maps style ids to their lists. */
const ONBOARDING_DECKS_RECORD = "onboardingDecks";
const OBJECT_STORE = "decks";

let shared: OnboardingDeckStore | undefined;

export function loadOnboardingDecks(styleId: string): Promise<OnboardingDeck[]> {
  shared ??= createOnboardingDeckStore();
  return shared.load(styleId);
}

export function saveOnboardingDecks(styleId: string, decks: readonly OnboardingDeck[]): Promise<void> {
  shared ??= createOnboardingDeckStore();
  return shared.save(styleId, decks);
}

export function clearOnboardingDecks(styleId: string): Promise<void> {
  return saveOnboardingDecks(styleId, []);
}

export function createOnboardingDeckStore({
  databaseName = "pvs-onboarding",
  getCloud,
}: StoreOptions = {}): OnboardingDeckStore {
  const cache = new Map<string, readonly OnboardingDeck[]>();
  const place = findPlace(databaseName, getCloud);
  // Storing a large file takes long; a later list must not be overtaken by an earlier one.
  let writing = Promise.resolve();

  return {
    async load(styleId) {
      if (!cache.has(styleId)) {
        const read = await (await place).load(styleId).catch(warnAndGoOn("can't be read"));
        if (read && !cache.has(styleId)) cache.set(styleId, read);
      }
      return [...(cache.get(styleId) ?? [])];
    },
    save(styleId, decks) {
      const list = [...decks];
      cache.set(styleId, list);
      writing = writing
        .then(async () => (await place).save(styleId, list))
        .catch(warnAndGoOn("can't be stored"));
      return writing;
    },
  };
}

async function findPlace(
  databaseName: string,
  getCloud: StoreOptions["getCloud"],
): Promise<OnboardingDeckStore> {
  const database = await openDatabase(databaseName).catch(warnAndGoOn("have no database"));
  const cloud = await activeCloud(getCloud);
  const isBound =
    cloud && (await bindOnboardingDecksToCloud(database, cloud).catch(warnAndGoOn("stay on this device")));
  return cloud && isBound ? cloudPlace(cloud) : databasePlace(database);
}

async function openDatabase(name: string): Promise<IDBPDatabase | undefined> {
  if (typeof indexedDB === "undefined") return undefined;
  return openDB(name, 1, { upgrade: (created) => void created.createObjectStore(OBJECT_STORE) });
}

/** Moves this device's lists into the account. Returns false while the account's content isn't known. */
async function bindOnboardingDecksToCloud(
  database: IDBPDatabase | undefined,
  cloud: CloudStore,
): Promise<boolean> {
  if (!cloud.synced()) return false;
  const styleIds = (await database?.getAllKeys(OBJECT_STORE))?.map(String) ?? [];
  if (!database || styleIds.length === 0) return true;

  // An import leaves a record that the account has as it is, so the lists are joined into that first.
  for (const styleId of styleIds) {
    const local = await toCloudForm(await databasePlace(database).load(styleId), cloud);
    const isLocal = (name: string) => local.some((deck) => deck.name === name);
    await putList(cloud, styleId, [...listOf(cloud, styleId).filter(({ name }) => !isLocal(name)), ...local]);
  }
  const record = { id: ONBOARDING_DECKS_RECORD, data: listsOf(cloud) };
  const cleanedUp = importIntoCloud(cloud, "state", [record], {
    cleanUp: () => database.clear(OBJECT_STORE),
  });
  void cleanedUp?.catch(warnAndGoOn("stay on this device as well"));
  return cleanedUp !== null;
}

function databasePlace(database: IDBPDatabase | undefined): OnboardingDeckStore {
  return {
    load: async (styleId) => (await database?.get(OBJECT_STORE, styleId)) ?? [],
    async save(styleId, decks) {
      await (decks.length > 0
        ? database?.put(OBJECT_STORE, decks, styleId)
        : database?.delete(OBJECT_STORE, styleId));
    },
  };
}

function cloudPlace(cloud: CloudStore): OnboardingDeckStore {
  return {
    load: (styleId) => fromCloudForm(listOf(cloud, styleId), cloud),
    save: async (styleId, decks) => putList(cloud, styleId, await toCloudForm(decks, cloud)),
  };
}

function listsOf(cloud: CloudStore): Record<string, unknown> {
  return fieldsOf(cloud.get("state", ONBOARDING_DECKS_RECORD)?.data);
}

function listOf(cloud: CloudStore, styleId: string): StoredDeck[] {
  return storedDecksOf(listsOf(cloud)[styleId]);
}

async function putList(cloud: CloudStore, styleId: string, list: readonly StoredDeck[]): Promise<void> {
  const { [styleId]: _, ...others } = listsOf(cloud);
  const isKept = await cloud.put(
    "state",
    ONBOARDING_DECKS_RECORD,
    list.length > 0 ? { ...others, [styleId]: list } : others,
  );
  if (!isKept) throw new Error("This device has no room left");
}

function warnAndGoOn(what: string): (error: unknown) => undefined {
  return (error) => void console.warn(`[onboarding] the dropped decks ${what}:`, error);
}
