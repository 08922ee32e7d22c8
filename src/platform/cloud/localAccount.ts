// Someone who moves from the service on this machine to a hosted one finds their decks and styles there.
import { endpoints, LOCAL_SERVICE } from "../session/endpoints";
import { readStored, writeStored } from "../storedValue";
import { referredBlobs } from "./blobRefs";
import { openLocalCache } from "./localCache";
import type { CloudStore } from "./syncTypes";

const LOCAL_USER_KEY = "pv-cloud:local-user";
const TAKEN_KEY = "pv-cloud:local-user-taken";
const KINDS = ["deck", "style", "state"];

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
 * Copies the local account's documents into the first hosted account that signs in, once. A hosted account's
 * documents never go anywhere.
 */
async function takeAlongLocalAccount(cloud: CloudStore): Promise<void> {
  const user = cloud.userId();
  if (!user) return;
  if (endpoints.serviceName === LOCAL_SERVICE) return void writeStored(LOCAL_USER_KEY, user);
  const localUser = readStored(LOCAL_USER_KEY);
  if (!localUser || readStored(TAKEN_KEY) || !cloud.synced()) return;
  const cache = openLocalCache(localUser);
  const docs = (await cache.loadAll()).docs.filter(
    ({ kind, ownerId, deletedAt }) => KINDS.includes(kind) && ownerId === null && deletedAt === null,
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
  if (kept.every(Boolean)) writeStored(TAKEN_KEY, "1");
}
