import { blobSha256Hex } from "../../base/digest";
import { type LocalCache, type RemoteTransport, type StoredBlob, SyncError } from "./syncTypes";

export const PENDING_BLOBS_KEY = "blobs:pending";

interface BlobSyncOptions {
  cache(): LocalCache;
  userId(): string | null;
  transport: RemoteTransport;
}

export interface BlobSync {
  /** Takes over the hashes that an earlier run hadn't uploaded. */
  load(pending: string | undefined): void;
  put(content: Blob | Uint8Array<ArrayBuffer>): Promise<StoredBlob>;
  get(hash: string, ownerId?: string | null): Promise<Blob | null>;
  /** Uploads these once more, as far as this device has them. */
  sendAgain(hashes: readonly string[]): Promise<void>;
  /** Uploads the images that still wait; false when some couldn't be sent. */
  flush(): Promise<boolean>;
}

/** Images, kept once for each content under their SHA-256. */
export function createBlobSync({ cache, userId, transport }: BlobSyncOptions): BlobSync {
  const pending = new Set<string>();
  /** Blobs that this device couldn't store: they stay here until they're uploaded. */
  const unkept = new Map<string, Blob>();
  /** The paths that this page has uploaded. A picture that stands in a deck and in a style is put for each. */
  const uploaded = new Set<string>();

  /** Other windows keep hashes in the same list, so each changes only its own entry. */
  function notePending(hash: string, isPending: boolean) {
    const change = (text: string | undefined) => {
      const others = readHashes(text).filter((each) => each !== hash);
      return JSON.stringify(isPending ? [...others, hash] : others);
    };
    return cache()
      .changeMeta(PENDING_BLOBS_KEY, change)
      .catch((error) => console.warn("[cloud] the list of images to upload can't be stored:", error));
  }

  return {
    load(text) {
      for (const hash of readHashes(text)) pending.add(hash);
    },
    async put(content) {
      const blob = content instanceof Blob ? content : new Blob([content]);
      const hash = await blobSha256Hex(blob);
      pending.add(hash);
      try {
        await cache().putBlob(hash, blob);
        await notePending(hash, true);
        return { hash, isKept: true };
      } catch (error) {
        console.warn("[cloud] an image can't be stored on this device:", error);
        unkept.set(hash, blob);
        return { hash, isKept: false };
      }
    },
    async get(hash, ownerId) {
      const kept =
        unkept.get(hash) ??
        (await cache()
          .getBlob(hash)
          .catch(() => null));
      const owner = ownerId ?? userId();
      if (kept || !owner) return kept;
      const blob = await transport.download(`${owner}/${hash}`).catch(() => null);
      if (blob)
        cache()
          .putBlob(hash, blob)
          .catch(() => undefined); // it can be downloaded again
      return blob;
    },
    async sendAgain(hashes) {
      uploaded.clear();
      for (const hash of hashes) pending.add(hash);
      await Promise.all(hashes.map((hash) => notePending(hash, true)));
    },
    async flush() {
      const owner = userId();
      if (!owner) return pending.size === 0;
      for (const hash of [...pending]) {
        const path = `${owner}/${hash}`;
        try {
          const blob = uploaded.has(path) ? null : (unkept.get(hash) ?? (await cache().getBlob(hash)));
          if (blob) {
            await transport.upload(path, blob);
            uploaded.add(path);
          }
        } catch (error) {
          if (error instanceof SyncError && error.code === "network") return false;
          console.warn("[cloud] an image can't be uploaded:", error);
          continue; // one that the server refuses doesn't hold up the others
        }
        pending.delete(hash);
        unkept.delete(hash);
        await notePending(hash, false);
      }
      return pending.size === 0;
    },
  };
}

function readHashes(text: string | undefined): string[] {
  try {
    const value: unknown = JSON.parse(text ?? "[]");
    return Array.isArray(value) ? value.filter((hash) => typeof hash === "string") : [];
  } catch {
    return [];
  }
}
