// Where company styles are kept for users who aren't signed in.

import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import type { Collection } from "../../platform/cloud/cloudMirror";
import type { Style } from "../style/styleSchema";

interface StyleDatabase extends DBSchema {
  styles: { key: string; value: Style };
}

const STYLES_KEY = "pvs:styles:v1";

/** In the browser's database, else in its storage, else for as long as the page lives. */
export function localStyles(): Collection<Style> {
  if (typeof indexedDB !== "undefined") return databaseStyles();
  if (typeof localStorage !== "undefined") return storedStyles();
  // Each call makes its own list, so two collections made here share nothing.
  return listedStyles(memoryList());
}

function databaseStyles(): Collection<Style> {
  let opened: Promise<IDBPDatabase<StyleDatabase>> | undefined;
  const database = () => {
    // The promise is kept, not the database, so calls that come while it is still opening share
    // one connection.
    opened ??= openDB<StyleDatabase>("pvs-styles", 1, {
      // Runs only where the browser has no version 1 yet. With `id` as the key path, a put
      // replaces the style of the same id.
      upgrade: (created) => void created.createObjectStore("styles", { keyPath: "id" }),
    });
    return opened;
  };
  return {
    all: async () => (await database()).getAll("styles"),
    async put(styles) {
      const transaction = (await database()).transaction("styles", "readwrite");
      // `done` settles once the transaction is committed. Waiting for the requests alone would
      // report success too early.
      await Promise.all([...styles.map((style) => transaction.store.put(style)), transaction.done]);
    },
    async remove(ids) {
      const transaction = (await database()).transaction("styles", "readwrite");
      await Promise.all([...ids.map((id) => transaction.store.delete(id)), transaction.done]);
    },
  };
}

export function storedStyles(): Collection<Style> {
  return listedStyles({
    read: () => JSON.parse(localStorage.getItem(STYLES_KEY) ?? "[]"),
    write: (styles) => localStorage.setItem(STYLES_KEY, JSON.stringify(styles)),
  });
}

interface StyleList {
  read(): Style[];
  write(styles: Style[]): void;
}

function memoryList(): StyleList {
  let list: Style[] = [];
  return {
    read: () => list,
    write(styles) {
      list = styles;
    },
  };
}

/**
 * Builds a collection on a list that can only be read and written whole, so every change rewrites
 * all styles.
 */
function listedStyles({ read, write }: StyleList): Collection<Style> {
  const without = (ids: readonly string[]) => read().filter(({ id }) => !ids.includes(id));
  return {
    all: async () => read(),
    // Replaced styles move to the end: putting a new b into [a, b, c] gives [a, c, b].
    put: async (styles) => write([...without(styles.map(({ id }) => id)), ...styles]),
    remove: async (ids) => write(without(ids)),
  };
}
