import { oneAtATime } from "../../base/oneAtATime";
import { referredBlobs } from "./blobRefs";
import type { BlobSync } from "./blobSync";
import { documentKey } from "./localCache";
import type { LocalDocuments } from "./localDocuments";
import { serverDoc, settleRefusal } from "./refusedPush";
import { SENT_KEY, SentPushes } from "./sentPushes";
import type { SyncRetry } from "./syncRetry";
import type { SyncSession } from "./syncSession";
import {
  type CloudDoc,
  type PutAnswer,
  type RemoteTransport,
  type StudioDocRow,
  SyncError,
  type Unsent,
} from "./syncTypes";

interface PushOptions {
  documents: LocalDocuments;
  session: SyncSession;
  blobs: BlobSync;
  transport: RemoteTransport;
  retry: SyncRetry;
  signal: AbortSignal;
  /** False without a network. */
  isReachable(): boolean;
  /** Sets the status to offline and schedules a retry. */
  outOfReach(): void;
  now(): string;
  /** Called when the server lacks a document that it had accepted: others may be lost too. */
  onLoss(doc: CloudDoc): void;
}

export interface DocumentPush {
  /** Takes over what an earlier run noted beside the documents. */
  load(notes: Record<string, string>): void;
  /** Sends the changed documents that still wait. */
  flush(): Promise<void>;
  /** Call it when the user has changed the document: earlier failures to send it don't count any more. */
  changed(key: string): void;
  /** Sends documents once more that the server had and has lost. */
  sendAgain(docs: readonly CloudDoc[]): Promise<void>;
}

const PUSHES_PER_PASS = 1000;
/** A service that has taken everything by then isn't worth a word. */
const PATIENCE_MS = 3000;

export function createPush(options: PushOptions): DocumentPush {
  const { documents, session, blobs, transport, retry, signal, isReachable, outOfReach, now, onLoss } =
    options;
  const failures = new Map<string, Unsent>();
  const sent = new SentPushes((text) => documents.note(SENT_KEY, text));
  /** Unchanged documents that are sent only because the server had lost them. */
  const resent = new Set<string>();
  const flush = oneAtATime(async () => {
    const waiting = setTimeout(() => session.setUnsent(session.unsent ?? "waiting"), PATIENCE_MS);
    await pushPass().finally(() => clearTimeout(waiting));
  });

  async function pushPass() {
    if (!(await session.isOwnAccount()) || !isReachable()) return;
    const areBlobsSent = await blobs.flush();
    let isRetryWanted = !areBlobsSent;
    for (let count = 0; ; count++) {
      if (signal.aborted || session.status !== "active" || !isReachable()) return;
      const next = documents
        .all()
        .find((doc) => doc.dirty && doc.ownerId === null && !failures.has(documentKey(doc)));
      if (!next) break;
      if (count === PUSHES_PER_PASS) {
        void flush();
        return;
      }
      const outcome = await push(documentKey(next), next);
      if (outcome === "stopped") return;
      if (outcome === "failed") isRetryWanted = true;
    }
    const kinds = new Set(failures.values());
    session.setUnsent(
      kinds.has("refused") || !areBlobsSent ? "refused" : kinds.has("too-large") ? "too-large" : null,
    );
    for (const [key, failure] of failures) if (failure === "refused") failures.delete(key);
    if (isRetryWanted) retry.later();
    else retry.reset();
  }

  async function push(key: string, doc: CloudDoc): Promise<"done" | "failed" | "stopped"> {
    const count = documents.writeCount(key); // before the first wait: a save during it isn't part of `doc`
    if (!(await session.isOwnAccount())) return "stopped";
    await sent.note(key, doc);
    let answer: PutAnswer;
    try {
      answer = await transport.put(doc.kind, doc.id, doc.data, doc.rev, doc.teamId, doc.deletedAt !== null);
    } catch (error) {
      return signal.aborted ? "stopped" : pushFailed(key, doc, error);
    }
    if (signal.aborted) return "stopped";

    const current = documents.get(key) ?? doc;
    if (answer.ok) {
      retry.reset();
      const { rev, updated_at: updatedAt } = answer;
      resent.delete(key);
      const { base, ...accepted } = current;
      const isChanged = documents.writeCount(key) !== count;
      await documents.replace({
        ...accepted,
        rev,
        updatedAt,
        dirty: isChanged,
        ...(isChanged && documents.conflictRule(doc.kind) === "lww" && { base: doc.data }),
      });
    } else if (!(await settle(key, current, answer.row))) {
      failures.set(key, "refused");
      return "failed";
    }
    // Only now: a page that ends before the new revision is stored must still know the row as its own.
    sent.answered(key);
    documents.takeHeldRow(key);
    return "done";
  }

  async function pushFailed(key: string, doc: CloudDoc, error: unknown): Promise<"failed" | "stopped"> {
    const code = error instanceof SyncError ? error.code : "other";
    if (code === "too-large") {
      failures.set(key, "too-large");
      sent.answered(key);
      documents.failures.emit(doc.kind, doc.id, "too-large");
      return "failed";
    }
    if (code === "other") {
      console.warn(`[cloud] ${doc.kind} ${doc.id} can't be sent:`, error);
      failures.set(key, "refused");
      return "failed";
    }
    // Refused although the account is still signed in: as good as a lost connection, and tried again like one.
    if (code === "signed-out" && !(await session.isOwnAccount())) return "stopped";
    outOfReach();
    return "stopped";
  }

  /** Returns false when the only thing left is to retry later. */
  async function settle(key: string, doc: CloudDoc, row: StudioDocRow | null): Promise<boolean> {
    if (!row && doc.rev > 0) onLoss(doc);
    const wasSentFromHere = row !== null && sent.has(key, serverDoc(row, null));
    const rule = documents.conflictRule(doc.kind);
    const settled = settleRefusal(doc, row, { rule, wasSentFromHere, isResent: resent.has(key), now: now() });
    if (settled.doc.dirty && settled.doc.rev === doc.rev) return false;
    // The copy is stored first, so that the user's version survives an interruption.
    if (settled.copy) void documents.replace(settled.copy);
    const kept = documents.replace(settled.doc);
    if (settled.copy) documents.announce(settled.copy);
    if (row && (!settled.doc.dirty || settled.doc.data !== doc.data)) documents.announce(settled.doc);
    await kept;
    return true;
  }

  return {
    load: (notes) => sent.load(notes[SENT_KEY]),
    flush,
    changed(key) {
      failures.delete(key);
      resent.delete(key);
    },
    async sendAgain(docs) {
      await blobs.sendAgain([...new Set(docs.flatMap(({ data }) => referredBlobs(data)))]);
      for (const doc of docs) {
        const key = documentKey(doc);
        const current = documents.get(key) ?? doc;
        if (current.rev !== doc.rev) continue;
        if (!current.dirty) resent.add(key);
        void documents.replace({ ...current, rev: 0, dirty: true });
      }
    },
  };
}
