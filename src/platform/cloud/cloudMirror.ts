import { inParallel } from "../../base/inParallel";
import { Listeners } from "../../base/listeners";
import { createPause } from "../../base/pause";
import { BlobPictures } from "./blobRefs";
import { type ImportOptions, importIntoCloud } from "./importLocal";
import type { CloudStore } from "./syncTypes";

/** Records by their id, wherever they are kept. */
export interface Collection<T extends { id: string }> {
  all(): Promise<T[]>;
  put(records: readonly T[]): Promise<void>;
  remove(ids: readonly string[]): Promise<void>;
}

export interface MirroredCollection<T extends { id: string }> extends Collection<T> {
  /** Calls back when records change on another device, or in another user's hands. */
  onChange(listener: () => void): () => void;
  /** The cloud store, once the records are kept there. */
  cloud(): CloudStore | null;
  /** Calls back as soon as the cloud is in use; never if it isn't. */
  whenCloud(callback: (cloud: CloudStore) => void): void;
}

export interface MirrorOptions<T> extends Omit<ImportOptions, "cleanUp"> {
  getCloud?: () => Promise<CloudStore>;
  /** Moves what else belongs to the records. */
  onMoved?(cloud: CloudStore): void;
  /** Checks what the cloud holds; throws for a record that can't be used. */
  parse(data: unknown): T;
}

/** Few enough that checking them doesn't hold up the page, and enough to fetch their pictures side by side. */
const RECORDS_AT_ONCE = 4;

/**
 * A collection that is stored in this page until its first use after the cloud is ready. Then its records are moved
 * there, and the cloud is used until the page is closed.
 */
export function mirrorToCloud<T extends { id: string }>(
  kind: string,
  local: Collection<T>,
  { getCloud = applicationCloud, onMoved, parse, ...importOptions }: MirrorOptions<T>,
): MirroredCollection<T> {
  const listeners = new Listeners("cloud");
  let deciding: Promise<Collection<T>> | undefined;
  let used: CloudStore | null = null;

  async function decide(): Promise<Collection<T>> {
    const cloud = await activeCloud(getCloud);
    if (!cloud?.synced()) return local;
    const records = await local.all().catch((error) => {
      console.warn(`[cloud] records of kind ${kind} can't be read from this page's storage:`, error);
      return [];
    });
    const items = [];
    const pictures = new BlobPictures(cloud);
    for (const record of records) items.push({ id: record.id, data: await pictures.toReferences(record) });
    const cleanUp = (ids: string[]) => local.remove(ids);
    const cleanedUp = importIntoCloud(cloud, kind, items, { ...importOptions, cleanUp });
    if (!cleanedUp) return local;
    cleanedUp.catch((error) =>
      console.warn(`[cloud] moved records of kind ${kind} stay here as well:`, error),
    );
    onMoved?.(cloud);
    used = cloud;
    cloud.subscribe(kind, () => listeners.emit());
    return cloudCollection(kind, cloud, parse);
  }

  const collection = () => {
    deciding ??= decide();
    return deciding;
  };
  return {
    all: async () => (await collection()).all(),
    put: async (records) => (await collection()).put(records),
    remove: async (ids) => (await collection()).remove(ids),
    onChange(listener) {
      void collection();
      return listeners.add(listener);
    },
    cloud: () => used,
    whenCloud: (callback) => void collection().then(() => used && callback(used)),
  };
}

/** One kind of the cloud's documents. Of a shared and an own record with the same id, the own one counts. */
export function cloudCollection<T extends { id: string }>(
  kind: string,
  cloud: CloudStore,
  parse: (data: unknown) => T,
): Collection<T> {
  const records = new WeakMap<object, Promise<T | null>>();
  let pictures = new BlobPictures(cloud);

  async function read(data: unknown, ownerId: string | null): Promise<T | null> {
    try {
      return parse(await pictures.toDataUrls(data, ownerId));
    } catch (error) {
      console.warn(`[cloud] a record of kind ${kind} can't be read and is left out:`, error);
      return null;
    }
  }

  return {
    async all() {
      const docs = cloud.list(kind);
      const own = new Set(docs.flatMap(({ id, ownerId }) => (ownerId === null ? [id] : [])));
      const shown = docs.filter(({ id, ownerId }) => ownerId === null || !own.has(id));
      const found: (T | null)[] = shown.map(() => null);
      const pause = createPause();
      await inParallel([...shown.entries()], RECORDS_AT_ONCE, async ([i, { data, ownerId }]) => {
        if (typeof data !== "object" || data === null) return;
        if (!records.has(data)) await pause();
        const record = records.get(data) ?? read(data, ownerId);
        records.set(data, record);
        found[i] = await record;
      });
      return found.filter((record) => record !== null);
    },
    async put(changed) {
      for (const record of changed) {
        const isKept = await cloud.put(kind, record.id, await pictures.toReferences(record));
        if (!isKept)
          throw new Error("This device has no room left. Free some space, then save the change again.");
      }
    },
    async remove(ids) {
      for (const id of ids) cloud.remove(kind, id);
      pictures = new BlobPictures(cloud); // lets go of their pictures
    },
  };
}

/** The cloud store when somebody is signed in, with or without a connection. Only the first use of an account waits for its server. */
export async function activeCloud(getCloud = applicationCloud): Promise<CloudStore | null> {
  try {
    const cloud = await getCloud();
    await cloud.loaded();
    if (!cloud.synced()) await cloud.ready();
    return cloud.userId() !== null && cloud.status() !== "signed-out" ? cloud : null;
  } catch {
    return null;
  }
}

/** Loaded late: what only reads local records needs no database client. */
async function applicationCloud(): Promise<CloudStore> {
  return (await import("./cloud")).cloud;
}
