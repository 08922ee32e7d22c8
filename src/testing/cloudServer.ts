/*
 * Plays the server for cloud stores in tests, keeping rows and blobs in memory. Each device is a
 * real sync client whose transport reads and writes the maps of one shared server. A device's own
 * writes are stored without telling the listeners, whereas `put` stores a row and announces it to
 * all subscribed devices.
 */
import { createCloudSync } from "../platform/cloud/cloudSync";
import { createMemoryCache } from "../platform/cloud/localCache";
import { type CloudStore, type StudioDocRow, SyncError } from "../platform/cloud/syncTypes";

/** The server behind a cloud store, for tests. What they put into it counts as another device's work. */
export class CloudServer {
  readonly rows = new Map<string, StudioDocRow>();
  readonly blobs = new Map<string, Blob>();
  isUp = true;
  /**
   * Moves on by a millisecond with each write, so that later rows always have later times.
   */
  private clock = Date.UTC(2026, 0, 1);
  private readonly listeners = new Set<(row: StudioDocRow) => void>();

  /** A device of this user. Without a user nobody is signed in there. */
  device(user: string | null | (() => string | null) = "me", cache = createMemoryCache()): CloudStore {
    const reach = () => {
      if (!this.isUp) throw new SyncError("network");
    };
    return createCloudSync({
      userId: async () => (typeof user === "function" ? user() : user),
      makeCache: () => cache,
      backoffMs: () => 5,
      transport: {
        put: async (kind, id, data, baseRev, _team, isDeleted) => {
          reach();
          const stored = this.rows.get(`${kind}/${id}`);
          // A write must build on the stored revision. If the row is at 3 and the device sends 2,
          // it is refused and gets the stored row back; a new row needs 0.
          if ((stored?.rev ?? 0) !== baseRev) return { ok: false, row: stored ?? null };
          const { rev, updated_at } = this.store(kind, id, data, {
            deleted_at: isDeleted ? "2026-01-01" : null,
          });
          return { ok: true, rev, updated_at };
        },
        pull: async () => {
          reach();
          return [...this.rows.values()];
        },
        subscribe: (onRow) => {
          this.listeners.add(onRow);
          return () => this.listeners.delete(onRow);
        },
        upload: async (path, blob) => {
          reach();
          this.blobs.set(path, blob);
        },
        download: async (path) => this.blobs.get(path) ?? null,
      },
    });
  }

  put(kind: string, id: string, data: unknown, more: Partial<StudioDocRow> = {}): void {
    const row = this.store(kind, id, data, more);
    // Goes through a copy, as a listener may unsubscribe during the call.
    for (const listener of [...this.listeners]) listener(row);
  }

  private store(kind: string, id: string, data: unknown, more: Partial<StudioDocRow>): StudioDocRow {
    const key = more.owner_id ? `${kind}/${id} of ${more.owner_id}` : `${kind}/${id}`;
    const rev = (this.rows.get(key)?.rev ?? 0) + 1;
    const updated_at = new Date(++this.clock).toISOString();
    const basics = { owner_id: "me", kind, id, team_id: null, rev, updated_at, deleted_at: null };
    // The data is cloned, so a test can go on changing its object. `more` comes last and may
    // override even the revision.
    const row = { ...basics, data: structuredClone(data), ...more };
    this.rows.set(key, row);
    return row;
  }
}
