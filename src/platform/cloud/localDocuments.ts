import { Listeners } from "../../base/listeners";
import { createMemoryCache, documentKey } from "./localCache";
import { forkedCopy, serverDoc } from "./refusedPush";
import type {
  CloudDoc,
  CloudDocView,
  ConflictRule,
  LocalCache,
  StudioDocRow,
  SyncFailure,
} from "./syncTypes";

type ChangeListener = (change: { id: string; doc: CloudDocView | null }) => void;

interface LocalDocumentsOptions {
  makeCache(userId: string): LocalCache;
  now(): string;
  /** Aborted when the store is disposed: what can't be stored after that is no failure. */
  signal: AbortSignal;
}

/** A user's documents on this device. Reads answer from memory; the browser's database keeps what is written. */
export class LocalDocuments {
  readonly failures = new Listeners<[kind: string, id: string, failure: SyncFailure]>("cloud");
  /** Settles once the stored documents are read; until then there is nowhere to keep others. */
  loading: Promise<void> | undefined;

  /** False after an attempt that failed: there may be documents that nobody else has. */
  isReadable = true;

  private readonly docs = new Map<string, CloudDoc>();
  private readonly writes = new Map<string, number>();
  /** Server rows that came while a local change waited; the change may turn out to be older than they are. */
  private readonly heldRows = new Map<string, StudioDocRow>();
  private readonly rules = new Map<string, ConflictRule>();
  private readonly listeners = new Map<string, Listeners<Parameters<ChangeListener>>>();
  private openedFor: string | null = null;
  private openCache = createMemoryCache();

  constructor(private readonly options: LocalDocumentsOptions) {}

  /** Whose documents these are. */
  get userId(): string | null {
    return this.openedFor;
  }

  get cache(): LocalCache {
    return this.openCache;
  }

  /** Reads what is stored for the user, and returns the notes that are kept beside the documents. */
  async open(userId: string): Promise<Record<string, string>> {
    this.openedFor = userId;
    this.openCache = this.options.makeCache(userId);
    const stored = await this.cache.loadAll().catch((error) => {
      console.warn("[cloud] this device's copy of the documents can't be read:", error);
      this.isReadable = false;
      return { docs: [], meta: {} };
    });
    const writtenBefore = this.all();
    for (const doc of stored.docs) this.docs.set(documentKey(doc), doc);
    for (const doc of writtenBefore) this.keepEarlyWrite(doc);
    return stored.meta;
  }

  /** What was written before the stored documents were read doesn't replace them. */
  private keepEarlyWrite(doc: CloudDoc) {
    const rule = this.conflictRule(doc.kind);
    if (this.docs.get(documentKey(doc)) === doc) void this.store(doc);
    else if (rule !== "lww" && doc.deletedAt === null) {
      const copy = forkedCopy(doc, rule, this.options.now());
      this.docs.set(documentKey(copy), copy);
      void this.store(copy);
      this.announce(copy);
    }
  }

  all(): CloudDoc[] {
    return [...this.docs.values()];
  }

  get(key: string): CloudDoc | undefined {
    return this.docs.get(key);
  }

  /** How often the document was written here: a push in flight learns from it that it was written again. */
  writeCount(key: string): number {
    return this.writes.get(key) ?? 0;
  }

  /** Takes the user's change. Returns, as the methods below do, whether this device has kept the document. */
  write(doc: CloudDoc): Promise<boolean> {
    const key = documentKey(doc);
    this.writes.set(key, this.writeCount(key) + 1);
    return this.replace(doc);
  }

  replace(doc: CloudDoc): Promise<boolean> {
    this.docs.set(documentKey(doc), doc);
    return this.keep(doc, false);
  }

  /** Takes over what the server holds. A local change that waits stays as it is. */
  async takeRow(row: StudioDocRow): Promise<boolean> {
    const doc = serverDoc(row, row.owner_id === this.userId ? null : row.owner_id);
    const key = documentKey(doc);
    const known = this.docs.get(key);
    if (known?.dirty) {
      if ((this.heldRows.get(key)?.rev ?? 0) < row.rev) this.heldRows.set(key, row);
      return true;
    }
    if (known && known.rev >= doc.rev) return true;
    this.docs.set(key, doc);
    this.announce(doc);
    return this.keep(doc, true);
  }

  /** Takes over the row that came while the document waited to be sent. */
  takeHeldRow(key: string): void {
    const row = this.heldRows.get(key);
    if (!row || this.docs.get(key)?.dirty) return;
    this.heldRows.delete(key);
    void this.takeRow(row);
  }

  private async keep(doc: CloudDoc, isFromServer: boolean): Promise<boolean> {
    await this.loading;
    return this.store(this.docs.get(documentKey(doc)) ?? doc, isFromServer);
  }

  private async store(doc: CloudDoc, isFromServer = false): Promise<boolean> {
    try {
      await (isFromServer ? this.cache.putServerDoc(doc) : this.cache.putDoc(doc));
      return true;
    } catch (error) {
      if (this.options.signal.aborted) return false;
      console.warn(`[cloud] ${doc.kind} ${doc.id} can't be stored on this device:`, error);
      if (doc.dirty) this.failures.emit(doc.kind, doc.id, "not-kept");
      return false;
    }
  }

  /** Keeps a text beside the documents; the next `open` returns it. */
  async note(name: string, value: string): Promise<void> {
    try {
      await this.cache.changeMeta(name, () => value);
    } catch (error) {
      if (!this.options.signal.aborted)
        console.warn(`[cloud] "${name}" can't be stored on this device:`, error);
    }
  }

  conflictRule(kind: string): ConflictRule {
    return this.rules.get(kind) ?? "lww";
  }

  setConflictRule(kind: string, rule: ConflictRule): void {
    this.rules.set(kind, rule);
  }

  /** Calls back for changes that aren't the user's own on this device. */
  subscribe(kind: string, listener: ChangeListener): () => void {
    const listeners = this.listeners.get(kind) ?? new Listeners("cloud");
    this.listeners.set(kind, listeners);
    return listeners.add(listener);
  }

  announce(doc: CloudDoc): void {
    const change = { id: doc.id, doc: doc.deletedAt === null ? viewOf(doc) : null };
    this.listeners.get(doc.kind)?.emit(change);
  }
}

export function viewOf(doc: CloudDoc): CloudDocView {
  const { id, rev, updatedAt, teamId, ownerId, dirty } = doc;
  return {
    ...{ id, rev, updatedAt, teamId, ownerId, dirty },
    get data() {
      return doc.data; // which may have to be parsed first
    },
  };
}
