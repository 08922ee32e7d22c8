import { Listeners } from "../../base/listeners";
import { oneAtATime } from "../../base/oneAtATime";
import { referredBlobs } from "./blobRefs";
import { createBlobSync, PENDING_BLOBS_KEY } from "./blobSync";
import { createMemoryCache, documentKey } from "./localCache";
import { lostDocuments } from "./lostDocuments";
import { forkedCopy, serverDoc, settleRefusal } from "./refusedPush";
import { SENT_KEY, SentPushes } from "./sentPushes";
import {
  type CloudDoc,
  type CloudDocView,
  type CloudStore,
  type CloudSyncOptions,
  type ConflictRule,
  type PutAnswer,
  type StudioDocRow,
  SyncError,
  type SyncFailure,
  type SyncStatus,
} from "./syncTypes";

type ChangeListener = (change: { id: string; doc: CloudDocView | null }) => void;

const PUSHES_PER_PASS = 1000;
const CURSOR_KEY = "cursor";

/**
 * Keeps a user's documents in step with the server and with this browser profile. Reads answer from memory,
 * writes are kept here at once and sent behind them, for as long as it takes.
 */
export function createCloudSync({
  transport,
  makeCache,
  lastUser,
  isOnline = () => true,
  now = () => new Date().toISOString(),
  backoffMs = (n) => Math.min(60_000, 1000 * 2 ** n),
  ...options
}: CloudSyncOptions): CloudStore {
  const docs = new Map<string, CloudDoc>();
  /** Local writes by key: a push in flight learns from it that the document was written again. */
  const writes = new Map<string, number>();
  const failures = new Map<string, "too-large" | "other">();
  /** Server rows that came while a local change waited; the change may turn out to be older than they are. */
  const heldRows = new Map<string, StudioDocRow>();
  const sent = new SentPushes((text) => noteMeta(SENT_KEY, text));
  /** Unchanged documents that are sent only because the server had lost them. */
  const resent = new Set<string>();
  const rules = new Map<string, ConflictRule>();
  const changeListeners = new Map<string, Listeners<Parameters<ChangeListener>>>();
  const statusListeners = new Listeners<[status: SyncStatus]>("cloud");
  const failureListeners = new Listeners<[kind: string, id: string, failure: SyncFailure]>("cloud");
  const releases: (() => void)[] = [];

  let cache = createMemoryCache();
  /** Whose documents are loaded. */
  let cacheUser: string | null = null;
  /** Who is signed in, as far as this store works for them. */
  let user: string | null = null;
  let status: SyncStatus = "signed-out";
  let cursor = "";
  let hasSynced = false;
  let mayHaveLost = false;
  let deviceNotes: Record<string, string> = {};
  let starting: Promise<SyncStatus> | undefined;
  /** Settles once the stored documents are read; until then there is nowhere to keep others. */
  let loading: Promise<void> | undefined;
  let isLoaded: () => void = () => undefined;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let retries = 0;
  let isDisposed = false;

  const blobs = createBlobSync({ cache: () => cache, userId: () => user, transport });
  const flush = oneAtATime(pushPass);
  const pull = oneAtATime(pullPass);

  // --- start and account

  async function start(): Promise<SyncStatus> {
    const current = await options.userId();
    const shown = current ?? lastUser?.get() ?? null;
    if (shown) await openCache(shown);
    isLoaded();
    if (current) {
      status = "active";
      await begin(current);
    }
    if (options.onSession && !isDisposed) releases.push(options.onSession(() => void accountChanged()));
    return status;
  }

  async function openCache(userId: string) {
    cacheUser = userId;
    cache = makeCache(userId);
    const stored = await cache.loadAll().catch((error) => {
      console.warn("[cloud] this device's copy of the documents can't be read:", error);
      return { docs: [], meta: {} as Record<string, string> };
    });
    const writtenBefore = [...docs.values()];
    for (const doc of stored.docs) docs.set(documentKey(doc), doc);
    for (const doc of writtenBefore) keepEarlyWrite(doc);
    blobs.load(stored.meta[PENDING_BLOBS_KEY]);
    sent.load(stored.meta[SENT_KEY]);
    cursor = stored.meta[CURSOR_KEY] ?? "";
    deviceNotes = stored.meta;
    hasSynced = cursor !== "";
  }

  /** What was written before the stored documents were read doesn't replace them. */
  function keepEarlyWrite(doc: CloudDoc) {
    const rule = rules.get(doc.kind) ?? "lww";
    if (docs.get(documentKey(doc)) === doc) void keepNow(doc, false);
    else if (rule !== "lww" && doc.deletedAt === null) {
      const copy = forkedCopy(doc, rule, now());
      docs.set(documentKey(copy), copy);
      void keepNow(copy, false);
      announce(copy);
    }
  }

  async function begin(userId: string) {
    user = userId;
    lastUser?.set(userId);
    await pull();
    if (isDisposed) return;
    releases.push(transport.subscribe(heardRow, () => void sync()));
    if (options.onOnline) {
      const back = () => {
        if (status === "offline") setStatus("active");
        void sync();
      };
      releases.push(options.onOnline(back));
    }
    void flush();
  }

  /** Someone signed in or out: a store without a user begins to work, one that was signed out goes on. */
  const accountChanged = oneAtATime(async () => {
    const current = await options.userId();
    if (isDisposed) return;
    if (user === null && current !== null && (cacheUser === null || cacheUser === current)) {
      if (cacheUser === null) await openCache(current);
      user = current;
      setStatus("active");
      await begin(current);
    } else if (user !== null) {
      const wasSignedOut = status === "signed-out";
      if ((await isOwnAccount()) && wasSignedOut) await sync();
    }
  });

  /** Asked before anything is sent or taken over: documents stay with the account that they belong to. */
  async function isOwnAccount(): Promise<boolean> {
    const isOwn = user !== null && (await options.userId()) === user;
    if (isDisposed) return false;
    if (!isOwn) setStatus("signed-out");
    else if (status === "signed-out") setStatus("active");
    return isOwn;
  }

  function setStatus(next: SyncStatus) {
    if (next === status) return;
    status = next;
    statusListeners.emit(next);
  }

  // --- from the server

  async function sync() {
    await pull();
    await flush();
  }

  async function pullPass() {
    if (!isOnline() || !(await isOwnAccount())) return;
    try {
      const rows = await pullRows();
      if (!(await isOwnAccount())) return;
      const kept = await Promise.all(rows.map(applyRow));
      for (const { updated_at } of rows) if (updated_at > cursor) cursor = updated_at;
      // A document that couldn't be stored has to be read again after a restart.
      if (cursor && kept.every(Boolean)) noteMeta(CURSOR_KEY, cursor);
      hasSynced = true;
      if (status === "offline") setStatus("active");
    } catch (error) {
      if (isDisposed) return;
      if (!isNetworkFailure(error)) console.warn("[cloud] documents can't be read from the server:", error);
      setStatus("offline");
      retryLater();
    }
  }

  /** The documents that changed last must come again with each pull. Where they don't, everything is compared. */
  async function pullRows(): Promise<StudioDocRow[]> {
    const known = [...docs.values()];
    const latest = known.filter(({ dirty, updatedAt }) => !dirty && updatedAt >= cursor);
    const changed = await transport.pull(cursor || null);
    if (!mayHaveLost && lostDocuments(latest, changed, user).length === 0) return changed;
    const rows = cursor ? await transport.pull(null) : changed;
    if (!(await isOwnAccount())) return [];
    mayHaveLost = false;
    cursor = "";
    const lost = lostDocuments(known, rows, user);
    await blobs.sendAgain([...new Set(lost.flatMap(({ data }) => referredBlobs(data)))]);
    for (const doc of lost) {
      const key = documentKey(doc);
      const current = docs.get(key) ?? doc;
      if (current.rev !== doc.rev) continue;
      if (!current.dirty) resent.add(key);
      void replace(key, { ...current, rev: 0, dirty: true });
    }
    return rows;
  }

  function heardRow(row: StudioDocRow) {
    if (!isDisposed && status !== "signed-out") void applyRow(row);
  }

  /** Answers whether this device has kept the row. A local change that waits stays as it is. */
  async function applyRow(row: StudioDocRow): Promise<boolean> {
    const doc = serverDoc(row, row.owner_id === user ? null : row.owner_id);
    const key = documentKey(doc);
    const known = docs.get(key);
    if (known?.dirty) {
      if ((heldRows.get(key)?.rev ?? 0) < row.rev) heldRows.set(key, row);
      return true;
    }
    if (known && known.rev >= doc.rev) return true;
    docs.set(key, doc);
    announce(doc);
    return keep(doc, true);
  }

  // --- to the server

  async function pushPass() {
    if (!(await isOwnAccount())) return;
    let isRetryWanted = isOnline() && !(await blobs.flush());
    for (let count = 0; ; count++) {
      if (isDisposed || status !== "active" || !isOnline()) return;
      const next = [...docs].find(([key, doc]) => doc.dirty && doc.ownerId === null && !failures.has(key));
      if (!next) break;
      if (count === PUSHES_PER_PASS) {
        void flush();
        return;
      }
      const outcome = await push(...next);
      if (outcome === "stopped") return;
      if (outcome === "failed") isRetryWanted = true;
    }
    for (const [key, failure] of failures) if (failure === "other") failures.delete(key);
    if (isRetryWanted) retryLater();
    else retries = 0;
  }

  async function push(key: string, doc: CloudDoc): Promise<"done" | "failed" | "stopped"> {
    if (!(await isOwnAccount())) return "stopped";
    const count = writes.get(key);
    await sent.note(key, doc);
    let answer: PutAnswer;
    try {
      answer = await transport.put(doc.kind, doc.id, doc.data, doc.rev, doc.teamId, doc.deletedAt !== null);
    } catch (error) {
      return isDisposed ? "stopped" : pushFailed(key, doc, error);
    }
    if (isDisposed) return "stopped";

    const current = docs.get(key) ?? doc;
    if (answer.ok) {
      retries = 0;
      const { rev, updated_at: updatedAt } = answer;
      resent.delete(key);
      await replace(key, { ...current, rev, updatedAt, dirty: writes.get(key) !== count });
    } else if (!(await settle(key, current, answer.row))) {
      failures.set(key, "other");
      return "failed";
    }
    // Only now: a page that ends before the new revision is stored must still know the row as its own.
    sent.answered(key);
    takeHeldRow(key);
    return "done";
  }

  async function pushFailed(key: string, doc: CloudDoc, error: unknown): Promise<"failed" | "stopped"> {
    const code = error instanceof SyncError ? error.code : "other";
    if (code === "too-large") {
      failures.set(key, "too-large");
      sent.answered(key);
      failureListeners.emit(doc.kind, doc.id, "too-large");
      return "failed";
    }
    if (code === "other") {
      console.warn(`[cloud] ${doc.kind} ${doc.id} can't be sent:`, error);
      failures.set(key, "other");
      return "failed";
    }
    // Refused although the account is still signed in: as good as a lost connection, and tried again like one.
    if (code === "signed-out" && !(await isOwnAccount())) return "stopped";
    setStatus("offline");
    retryLater();
    return "stopped";
  }

  /** Answers false when the refusal leaves nothing to do but to ask again later. */
  async function settle(key: string, doc: CloudDoc, row: StudioDocRow | null): Promise<boolean> {
    if (!row && doc.rev > 0) {
      mayHaveLost = true;
      void blobs.sendAgain(referredBlobs(doc.data)).then(sync);
    }
    const wasSentFromHere = row !== null && sent.has(key, serverDoc(row, null));
    const rule = rules.get(doc.kind) ?? "lww";
    const settled = settleRefusal(doc, row, { rule, wasSentFromHere, isResent: resent.has(key), now: now() });
    if (settled.doc.dirty && settled.doc.rev === doc.rev) return false;
    // The copy is kept first: whatever interrupts this, the user's version is somewhere.
    if (settled.copy) replace(documentKey(settled.copy), settled.copy);
    const kept = replace(key, settled.doc);
    if (settled.copy) announce(settled.copy);
    if (!settled.doc.dirty && row) announce(settled.doc);
    await kept;
    return true;
  }

  function takeHeldRow(key: string) {
    const row = heldRows.get(key);
    if (!row || docs.get(key)?.dirty) return;
    heldRows.delete(key);
    void applyRow(row);
  }

  function retryLater() {
    if (retryTimer !== undefined || isDisposed) return;
    retryTimer = setTimeout(() => {
      retryTimer = undefined;
      if (isOnline()) void sync();
      else retryLater();
    }, backoffMs(retries++));
  }

  // --- on this device

  function write(doc: CloudDoc): Promise<boolean> {
    const key = documentKey(doc);
    failures.delete(key);
    resent.delete(key);
    writes.set(key, (writes.get(key) ?? 0) + 1);
    const kept = replace(key, doc);
    void flush();
    return kept;
  }

  function replace(key: string, doc: CloudDoc): Promise<boolean> {
    docs.set(key, doc);
    return keep(doc, false);
  }

  async function keep(doc: CloudDoc, isFromServer: boolean): Promise<boolean> {
    await loading;
    return keepNow(docs.get(documentKey(doc)) ?? doc, isFromServer);
  }

  async function keepNow(doc: CloudDoc, isFromServer: boolean): Promise<boolean> {
    try {
      await (isFromServer ? cache.putServerDoc(doc) : cache.putDoc(doc));
      return true;
    } catch (error) {
      if (isDisposed) return false;
      console.warn(`[cloud] ${doc.kind} ${doc.id} can't be stored on this device:`, error);
      if (doc.dirty) failureListeners.emit(doc.kind, doc.id, "not-kept");
      return false;
    }
  }

  async function noteMeta(name: string, value: string): Promise<void> {
    try {
      await cache.changeMeta(name, () => value);
    } catch (error) {
      if (!isDisposed) console.warn(`[cloud] "${name}" can't be stored on this device:`, error);
    }
  }

  function announce(doc: CloudDoc) {
    const change = { id: doc.id, doc: doc.deletedAt === null ? viewOf(doc) : null };
    changeListeners.get(doc.kind)?.emit(change);
  }

  function putOwn(kind: string, id: string, data: unknown, teamId?: string | null): Promise<boolean> {
    const known = docs.get(documentKey({ kind, id }));
    return write({
      kind,
      id,
      ownerId: null,
      data,
      rev: known?.rev ?? 0,
      updatedAt: now(),
      deletedAt: null,
      teamId: teamId === undefined ? (known?.teamId ?? null) : teamId,
      dirty: true,
    });
  }

  function ready() {
    loading ??= new Promise((resolve) => {
      isLoaded = resolve;
    });
    starting ??= start();
    return starting;
  }

  return {
    ready,
    async loaded() {
      void ready();
      await loading;
    },
    status: () => status,
    userId: () => user,
    onStatus: (listener) => statusListeners.add(listener),
    onFailure: (listener) => failureListeners.add(listener),
    synced: () => hasSynced,
    get(kind, id) {
      const doc = docs.get(documentKey({ kind, id }));
      return doc?.deletedAt === null ? viewOf(doc) : undefined;
    },
    list: (kind) =>
      [...docs.values()].filter((doc) => doc.kind === kind && doc.deletedAt === null).map(viewOf),
    isDeleted: (kind, id) => (docs.get(documentKey({ kind, id }))?.deletedAt ?? null) !== null,
    put: (kind, id, data, { teamId } = {}) => putOwn(kind, id, data, teamId),
    remove(kind, id) {
      const doc = docs.get(documentKey({ kind, id }));
      if (doc?.deletedAt === null) void write({ ...doc, deletedAt: now(), updatedAt: now(), dirty: true });
    },
    subscribe(kind, listener) {
      const listeners = changeListeners.get(kind) ?? new Listeners("cloud");
      changeListeners.set(kind, listeners);
      return listeners.add(listener);
    },
    onConflict: (kind, rule) => void rules.set(kind, rule),
    importLocal(kind, items) {
      if (user === null || !hasSynced) return null;
      const unknown = items.filter(({ id }) => !docs.has(documentKey({ kind, id })));
      for (const { id, data, teamId } of unknown) void putOwn(kind, id, data, teamId);
      return unknown.length;
    },
    deviceNote: (name) => deviceNotes[`note:${name}`],
    setDeviceNote(name, text) {
      if (deviceNotes[`note:${name}`] === text) return;
      deviceNotes[`note:${name}`] = text;
      void noteMeta(`note:${name}`, text);
    },
    pending: () => [...docs.values()].filter((doc) => doc.dirty && doc.ownerId === null).length,
    flush,
    pull,
    async putBlob(content) {
      const stored = await blobs.put(content);
      void flush();
      return stored;
    },
    getBlob: (hash, ownerId) => blobs.get(hash, ownerId),
    dispose() {
      isDisposed = true;
      clearTimeout(retryTimer);
      for (const release of releases.splice(0)) release();
    },
  };
}

function viewOf(doc: CloudDoc): CloudDocView {
  const { id, rev, updatedAt, teamId, ownerId, dirty } = doc;
  return {
    ...{ id, rev, updatedAt, teamId, ownerId, dirty },
    get data() {
      return doc.data; // which may have to be parsed first
    },
  };
}

/** Being offline is nothing to report: the status tells it. */
function isNetworkFailure(error: unknown): boolean {
  return error instanceof SyncError && error.code === "network";
}
