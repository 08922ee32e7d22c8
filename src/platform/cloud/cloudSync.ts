/*
 * Wires local documents, session, blobs, push, pull and retry into one store. `ready` opens the
 * user's cached documents and then starts the session, which is handed `open`, `begin` and `sync`
 * to call back. A user's change goes through `write` into memory and the cache, then to a push;
 * server rows come in through pulls and the subscription. Documents, session, retry, push and pull
 * share one abort signal, which `dispose` fires.
 */
import { referredBlobs } from "./blobRefs";
import { createBlobSync, PENDING_BLOBS_KEY } from "./blobSync";
import { documentKey } from "./localCache";
import { LocalDocuments, viewOf } from "./localDocuments";
import { createPull } from "./pullDocuments";
import { createPush } from "./pushDocuments";
import { createRetry } from "./syncRetry";
import { SyncSession } from "./syncSession";
import type { CloudDoc, CloudStore, CloudSyncOptions, SyncStatus } from "./syncTypes";

/**
 * Synchronises a user's documents with the server and with this browser profile. Reads come from memory. Writes are
 * stored here at once and sent in the background, with retries until the server accepts them.
 */
export function createCloudSync({
  transport,
  makeCache,
  userId,
  lastUser,
  onOnline,
  onSession,
  isOnline = () => true,
  now = () => new Date().toISOString(),
  backoffMs = (n) => Math.min(60_000, 1000 * 2 ** n),
}: CloudSyncOptions): CloudStore {
  const disposal = new AbortController();
  const { signal } = disposal;
  const documents = new LocalDocuments({ makeCache, now, signal });
  const session = new SyncSession({
    currentUser: userId,
    documents,
    lastUser,
    onSession,
    signal,
    open,
    begin,
    resume: sync,
  });
  const blobs = createBlobSync({
    // Asked for at each use, because `documents.open` replaces the initial memory cache with the
    // user's own.
    cache: () => documents.cache,
    userId: () => session.userId,
    transport,
  });
  const retry = createRetry({ run: () => void sync(), isOnline, backoffMs, signal });
  const outOfReach = () => {
    session.setStatus("offline");
    retry.later();
  };
  // Has a side effect: without a network it also sets the status to offline and schedules a retry.
  const isReachable = () => {
    const hasNetwork = isOnline();
    if (!hasNetwork) outOfReach();
    return hasNetwork;
  };
  const shared = { documents, session, transport, signal, isReachable, outOfReach };
  const push = createPush({
    ...shared,
    blobs,
    retry,
    now,
    // `pull` is declared further down, so this callback may run only after that declaration;
    // reading it earlier would throw.
    onLoss({ data }) {
      pull.compareAll();
      void blobs.sendAgain(referredBlobs(data)).then(sync);
    },
  });
  const pull = createPull({ ...shared, sendAgain: push.sendAgain });
  let deviceNotes: Record<string, string> = {};
  let starting: Promise<SyncStatus> | undefined;

  async function open(user: string) {
    deviceNotes = await documents.open(user);
    blobs.load(deviceNotes[PENDING_BLOBS_KEY]);
    push.load(deviceNotes);
    pull.load(deviceNotes);
  }

  async function begin() {
    await pull.run();
    // The store may be disposed during the pull. Subscribing after that would leave a subscription
    // open, since the abort event has already fired.
    if (signal.aborted) return;
    const heard = transport.subscribe(
      (row) => {
        if (!signal.aborted && session.status !== "signed-out") void documents.takeRow(row);
      },
      () => void sync(),
    );
    signal.addEventListener("abort", heard);
    const back = () => {
      // Only "offline" is lifted here; another status, such as "signed-out", outlasts the
      // network's return.
      if (session.status === "offline") session.setStatus("active");
      void sync();
    };
    if (onOnline) signal.addEventListener("abort", onOnline(back));
    void push.flush();
  }

  async function sync() {
    await pull.run();
    await push.flush();
  }

  function ready() {
    // Both promises are created once, so repeated calls share one start. `documents.loading` has
    // to be set here, as early writes wait for it before they touch the cache.
    documents.loading ??= session.open();
    starting ??= documents.loading.then(() => session.start());
    return starting;
  }

  function write(doc: CloudDoc): Promise<boolean> {
    push.changed(documentKey(doc));
    // Memory is updated before this call first waits, so the flush below already sees the new
    // document. The returned promise tells only whether this device kept it, not whether the
    // server did.
    const kept = documents.write(doc);
    void push.flush();
    return kept;
  }

  function put(kind: string, id: string, data: unknown, teamId?: string | null): Promise<boolean> {
    const known = documents.get(documentKey({ kind, id }));
    // The base is the content that the local edits started from. If A is stored clean at rev 4,
    // putting B gives rev 4 with base A; putting C before B is sent keeps base A, because the
    // known document is dirty by then. An undefined `teamId` keeps the known team, while null
    // removes it.
    const keepsBase = known && documents.conflictRule(kind) === "lww";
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
      ...(keepsBase && { base: known.dirty ? known.base : known.data }),
    });
  }

  return {
    ready,
    async loaded() {
      // Waits only for this device's documents, not for the session to start; `ready` sets
      // `documents.loading` before it returns.
      void ready();
      await documents.loading;
    },
    status: () => session.status,
    unsent: () => session.unsent,
    userId: () => session.userId,
    onStatus: (listener) => session.statusListeners.add(listener),
    onFailure: (listener) => documents.failures.add(listener),
    synced: pull.hasSynced,
    get(kind, id) {
      const doc = documents.get(documentKey({ kind, id }));
      return doc?.deletedAt === null ? viewOf(doc) : undefined;
    },
    list: (kind) =>
      documents
        .all()
        .filter((doc) => doc.kind === kind && doc.deletedAt === null)
        .map(viewOf),
    // An unknown document counts as not deleted.
    isDeleted: (kind, id) => (documents.get(documentKey({ kind, id }))?.deletedAt ?? null) !== null,
    put: (kind, id, data, { teamId } = {}) => put(kind, id, data, teamId),
    remove(kind, id) {
      const doc = documents.get(documentKey({ kind, id }));
      // A deletion is a write like others: the document stays in memory with its rev and a
      // `deletedAt`, so that it can be pushed. Unknown or already deleted documents are left
      // alone.
      if (doc?.deletedAt === null) void write({ ...doc, deletedAt: now(), updatedAt: now(), dirty: true });
    },
    subscribe: (kind, listener) => documents.subscribe(kind, listener),
    onConflict: (kind, rule) => documents.setConflictRule(kind, rule),
    importLocal(kind, items) {
      // Null means that it isn't known yet what the server has, as opposed to 0 for nothing new.
      // An empty list can therefore serve as a probe.
      if (session.userId === null || !pull.hasSynced()) return null;
      // Deleted documents are still in memory and count as known, so an import doesn't revive
      // them.
      const unknown = items.filter(({ id }) => !documents.get(documentKey({ kind, id })));
      for (const { id, data, teamId } of unknown) void put(kind, id, data, teamId);
      return unknown.length;
    },
    deviceNote: (name) => deviceNotes[`note:${name}`],
    setDeviceNote(name, text) {
      if (deviceNotes[`note:${name}`] === text) return;
      deviceNotes[`note:${name}`] = text;
      void documents.note(`note:${name}`, text);
    },
    // Counts the user's own unsent documents, deletions included; other users' copies have an
    // `ownerId`.
    pending: () => documents.all().filter((doc) => doc.dirty && doc.ownerId === null).length,
    flush: push.flush,
    pull: pull.run,
    async putBlob(content) {
      const stored = await blobs.put(content);
      void push.flush();
      return stored;
    },
    getBlob: (hash, ownerId) => blobs.get(hash, ownerId),
    dispose: () => disposal.abort(),
  };
}
