// Where records are kept on this device, for users who aren't signed in.

import { type IDBPDatabase, openDB } from "idb";
import type { Collection } from "./cloudMirror";

export interface CollectionPlace {
  database: string;
  objectStore: string;
  /** The key in local storage, for pages without a database. */
  storageKey: string;
}

/** In the browser's database, else in its storage, else for as long as the page lives. */
export function localCollection<T extends { id: string }>(place: CollectionPlace): Collection<T> {
  if (isOffered(() => indexedDB)) return databaseCollection(place);
  if (isOffered(() => localStorage)) return storedCollection(place.storageKey);
  return memoryCollection();
}

export function storedCollection<T extends { id: string }>(key: string): Collection<T> {
  return listedCollection<T>(
    () => JSON.parse(localStorage.getItem(key) ?? "[]"),
    (records) => localStorage.setItem(key, JSON.stringify(records)),
  );
}

export function memoryCollection<T extends { id: string }>(): Collection<T> {
  let list: T[] = [];
  return listedCollection(
    () => list,
    (records) => {
      list = records;
    },
  );
}

/** Merely reading such a global throws in a page that may not use it. */
function isOffered(read: () => unknown): boolean {
  try {
    return Boolean(read());
  } catch {
    return false;
  }
}

function databaseCollection<T extends { id: string }>(place: CollectionPlace): Collection<T> {
  const { objectStore } = place;
  let opened: Promise<IDBPDatabase> | undefined;
  const database = () => {
    opened ??= openDB(place.database, 1, {
      upgrade: (created) => void created.createObjectStore(objectStore, { keyPath: "id" }),
    });
    return opened;
  };
  return {
    all: async () => (await database()).getAll(objectStore),
    async put(records) {
      const transaction = (await database()).transaction(objectStore, "readwrite");
      await Promise.all([...records.map((record) => transaction.store.put(record)), transaction.done]);
    },
    async remove(ids) {
      const transaction = (await database()).transaction(objectStore, "readwrite");
      await Promise.all([...ids.map((id) => transaction.store.delete(id)), transaction.done]);
    },
  };
}

function listedCollection<T extends { id: string }>(
  read: () => T[],
  write: (records: T[]) => void,
): Collection<T> {
  const without = (ids: readonly string[]) => read().filter(({ id }) => !ids.includes(id));
  return {
    all: async () => read(),
    put: async (records) => write([...without(records.map(({ id }) => id)), ...records]),
    remove: async (ids) => write(without(ids)),
  };
}
