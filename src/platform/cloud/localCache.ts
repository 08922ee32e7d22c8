/*
 * Keeps one user's documents, blobs and notes, either in IndexedDB or in memory, behind the same
 * interface. In the database, documents pass through `packed` on the way in and `unpacked` on the
 * way out, which puts off parsing until the content is read. Local changes are stored
 * unconditionally by `putDoc`, while `putServerDoc` first asks `gives` whether the stored document
 * may be replaced.
 */
import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import { lastingDatabase } from "../lastingDatabase";
import { putAtOnce } from "../putAtOnce";
import type { CloudDoc, LocalCache } from "./syncTypes";

/** Content is stored as text: a page that starts reads all of it, and parses only what it shows. */
type StoredDoc = Omit<CloudDoc, "data"> & { text: string };

interface CloudSchema extends DBSchema {
  docs: { key: string; value: StoredDoc };
  blobs: { key: string; value: Blob };
  meta: { key: string; value: string };
}

/** One key for each document: another user's copy of the same id has its own. */
export function documentKey({
  kind,
  id,
  ownerId,
}: Pick<CloudDoc, "kind" | "id"> & Partial<CloudDoc>): string {
  // Deck "a" of the user gets `["deck","a"]`, a colleague's copy `["deck","a","colleague"]`.
  // Callers that leave out `ownerId` therefore reach the user's own document.
  return JSON.stringify(ownerId ? [kind, id, ownerId] : [kind, id]);
}

export function openLocalCache(userId: string): LocalCache {
  const opened = lastingDatabase(() =>
    openDB<CloudSchema>(`pv-cloud:${userId}`, 2, {
      upgrade(database: IDBPDatabase<CloudSchema>) {
        // Documents of an earlier version are deleted here and read from the server again.
        for (const store of database.objectStoreNames) database.deleteObjectStore(store);
        for (const store of ["docs", "blobs", "meta"] as const) database.createObjectStore(store);
      },
    }),
  );

  return {
    async loadAll() {
      // One transaction covers both stores, so documents and notes belong to the same moment. Keys
      // and values both come in key order, which lets them be paired by index.
      const transaction = (await opened()).transaction(["docs", "meta"]);
      const meta = transaction.objectStore("meta");
      const [docs, names, values] = await Promise.all([
        transaction.objectStore("docs").getAll(),
        meta.getAllKeys(),
        meta.getAll(),
      ]);
      return {
        docs: docs.map(unpacked),
        meta: Object.fromEntries(names.map((name, index) => [name, values[index]!])),
      };
    },
    async putDoc(doc) {
      await putAtOnce(await opened(), "docs", packed(doc), documentKey(doc));
    },
    async putServerDoc(doc) {
      // Reading and writing share one transaction, so another tab can't store a local change
      // between the check and the put. Wait only for this transaction's own requests here: it
      // closes by itself once it is idle.
      const transaction = (await opened()).transaction("docs", "readwrite");
      const stored = await transaction.store.get(documentKey(doc));
      if (gives(stored, doc)) await transaction.store.put(packed(doc), documentKey(doc));
      await transaction.done;
    },
    async changeMeta(name, change) {
      const transaction = (await opened()).transaction("meta", "readwrite");
      // `change` gets undefined for a missing entry and must return its text at once, not a
      // promise. Changes made at the same time follow one another, so none is lost.
      await transaction.store.put(change(await transaction.store.get(name)), name);
      await transaction.done;
    },
    async getBlob(hash) {
      return (await (await opened()).get("blobs", hash)) ?? null;
    },
    async putBlob(hash, blob) {
      await (await opened()).put("blobs", blob, hash);
    },
  };
}

function packed({ data, ...doc }: CloudDoc): StoredDoc {
  // `JSON.stringify` returns undefined for undefined content, which is therefore read back as
  // null.
  return { ...doc, text: JSON.stringify(data) ?? "null" };
}

function unpacked({ text, ...doc }: StoredDoc): CloudDoc {
  let content: { text: string } | { data: unknown } = { text };
  return {
    ...doc,
    get data() {
      // The first read parses the text and replaces it with the result; later reads return the
      // same object. Spreading the document also triggers this, and damaged text throws here
      // rather than in `loadAll`.
      if ("text" in content) content = { data: JSON.parse(content.text) };
      return content.data;
    },
  };
}

/** For a page that has no user yet, and for tests. */
export function createMemoryCache(): LocalCache {
  const docs = new Map<string, CloudDoc>();
  const blobs = new Map<string, Blob>();
  const meta = new Map<string, string>();
  return {
    // Cloning here and in the puts keeps later changes to a caller's object out of the cache, as a
    // real database would.
    loadAll: async () => ({ docs: structuredClone([...docs.values()]), meta: Object.fromEntries(meta) }),
    putDoc: async (doc) => void docs.set(documentKey(doc), structuredClone(doc)),
    async putServerDoc(doc) {
      if (gives(docs.get(documentKey(doc)), doc)) docs.set(documentKey(doc), structuredClone(doc));
    },
    changeMeta: async (name, change) => void meta.set(name, change(meta.get(name))),
    getBlob: async (hash) => blobs.get(hash) ?? null,
    putBlob: async (hash, blob) => void blobs.set(hash, blob),
  };
}

/** Whether the stored document may be replaced by one from the server. */
function gives(stored: Pick<CloudDoc, "dirty" | "rev"> | undefined, doc: CloudDoc): boolean {
  // A dirty document never gives way, whatever the revs. A clean one at rev 2 gives way to rev 2
  // or 3, but not to 1, so a late answer can't bring back older content.
  return !stored || (!stored.dirty && stored.rev <= doc.rev);
}
