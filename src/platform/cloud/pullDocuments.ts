import { oneAtATime } from "../../base/oneAtATime";
import type { LocalDocuments } from "./localDocuments";
import { lostDocuments } from "./lostDocuments";
import type { SyncSession } from "./syncSession";
import { type CloudDoc, type RemoteTransport, type StudioDocRow, SyncError } from "./syncTypes";

interface PullOptions {
  documents: LocalDocuments;
  session: SyncSession;
  transport: RemoteTransport;
  signal: AbortSignal;
  /** False without a network. */
  isReachable(): boolean;
  /** Sets the status to offline and schedules a retry. */
  outOfReach(): void;
  /** Sends documents once more that the server had and has lost. */
  sendAgain(docs: readonly CloudDoc[]): Promise<void>;
}

export interface DocumentPull {
  /** Takes over what an earlier run noted beside the documents. */
  load(notes: Record<string, string>): void;
  /** Takes over what has changed on the server. */
  run(): Promise<void>;
  /** Whether the server's documents have been read, now or in an earlier run. */
  hasSynced(): boolean;
  /** The next pull compares all documents, not only those that changed. */
  compareAll(): void;
}

const CURSOR_KEY = "cursor";

export function createPull(options: PullOptions): DocumentPull {
  const { documents, session, transport, signal, isReachable, outOfReach, sendAgain } = options;
  /** When the latest document that was read from the server had changed. */
  let cursor = "";
  let hasSynced = false;
  let mayHaveLost = false;

  async function pullPass() {
    if (!(await session.isOwnAccount()) || !isReachable()) return;
    try {
      const rows = await pullRows();
      if (!(await session.isOwnAccount())) return;
      const kept = await Promise.all(rows.map((row) => documents.takeRow(row)));
      for (const { updated_at } of rows) if (updated_at > cursor) cursor = updated_at;
      // A document that couldn't be stored has to be read again after a restart.
      if (cursor && kept.every(Boolean)) void documents.note(CURSOR_KEY, cursor);
      // A server that has nothing may be new, and is no proof that the user has nothing.
      hasSynced ||= documents.isReadable || rows.length > 0;
      if (session.status === "offline") session.setStatus("active");
    } catch (error) {
      if (signal.aborted) return;
      if (!isNetworkFailure(error)) console.warn("[cloud] documents can't be read from the server:", error);
      outOfReach();
    }
  }

  /** The documents that changed last must come again with each pull. Where they don't, everything is compared. */
  async function pullRows(): Promise<StudioDocRow[]> {
    const known = documents.all();
    const latest = known.filter(({ dirty, updatedAt }) => !dirty && updatedAt >= cursor);
    const changed = await transport.pull(cursor || null);
    if (!mayHaveLost && lostDocuments(latest, changed, session.userId).length === 0) return changed;
    const rows = cursor ? await transport.pull(null) : changed;
    if (!(await session.isOwnAccount())) return [];
    mayHaveLost = false;
    cursor = "";
    await sendAgain(lostDocuments(known, rows, session.userId));
    return rows;
  }

  return {
    load(notes) {
      cursor = notes[CURSOR_KEY] ?? "";
      hasSynced = cursor !== "";
    },
    run: oneAtATime(pullPass),
    hasSynced: () => hasSynced,
    compareAll() {
      mayHaveLost = true;
    },
  };
}

/** The status already shows that the device is offline, so this isn't logged. */
function isNetworkFailure(error: unknown): boolean {
  return error instanceof SyncError && error.code === "network";
}
