// Moves decks and styles of the local account when the user changes to a hosted service, or when the local service has
// lost its files and created a new account.
import { endpoints, LOCAL_SERVICE } from "../session/endpoints";
import { readStored, writeStored } from "../storedValue";
import { referredBlobs } from "./blobRefs";
import { openLocalCache } from "./localCache";
import type { CloudStore } from "./syncTypes";

const LOCAL_USER_KEY = "pv-cloud:local-user";
const TAKEN_KEY = "pv-cloud:local-user-taken";
const KINDS_FOR_HOSTED = ["deck", "style", "state"];

/** The store is ready only once they have arrived: an account that looks empty would be set up anew. */
export function withLocalAccount<Store extends CloudStore>(cloud: Store): Store {
  let taking: Promise<void> | undefined;
  return {
    ...cloud,
    async ready() {
      const status = await cloud.ready();
      taking ??= takeAlongLocalAccount(cloud).catch((error) =>
        console.warn("[cloud] the local account's documents weren't taken along:", error),
      );
      await taking;
      return status;
    },
  };
}

/**
 * Copies the local account's documents into the next local account, or once into the first hosted account that signs
 * in. Documents of a hosted account are never copied.
 */
async function takeAlongLocalAccount(cloud: CloudStore): Promise<void> {
  const user = cloud.userId();
  const localUser = readStored(LOCAL_USER_KEY);
  if (!user) return;
  if (endpoints.serviceName === LOCAL_SERVICE) {
    const isSame = !localUser || localUser === user;
    if (isSame || (cloud.synced() && (await copyDocuments(localUser, cloud))))
      writeStored(LOCAL_USER_KEY, user);
  } else if (localUser && !readStored(TAKEN_KEY) && cloud.synced()) {
    if (await copyDocuments(localUser, cloud, KINDS_FOR_HOSTED)) writeStored(TAKEN_KEY, "1");
  }
}

/** Leaves alone what the account knows already. Returns whether this device has kept all of it. */
async function copyDocuments(fromUser: string, cloud: CloudStore, kinds?: string[]): Promise<boolean> {
  const cache = openLocalCache(fromUser);
  const docs = (await cache.loadAll()).docs.filter(
    ({ kind, ownerId, deletedAt }) =>
      (kinds?.includes(kind) ?? true) && ownerId === null && deletedAt === null,
  );
  for (const hash of new Set(docs.flatMap(({ data }) => referredBlobs(data)))) {
    const blob = await cache.getBlob(hash);
    if (blob) await cloud.putBlob(blob);
  }
  const isKnown = (kind: string, id: string) =>
    cloud.get(kind, id) !== undefined || cloud.isDeleted(kind, id);
  const kept = await Promise.all(
    docs.map(({ kind, id, data }) => isKnown(kind, id) || cloud.put(kind, id, data)),
  );
  return kept.every(Boolean);
}
