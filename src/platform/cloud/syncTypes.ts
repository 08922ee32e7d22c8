/**
 * "offline": documents are read and written here and wait for the server. "signed-out": nobody is signed in,
 * or someone else than the account that the documents belong to.
 */
export type SyncStatus = "signed-out" | "active" | "offline";

/** A document as this device knows it. */
export interface CloudDoc {
  kind: string;
  id: string;
  /** Null for the user's own document, else the user who shares it. */
  ownerId: string | null;
  data: unknown;
  /** The server's revision that this copy is based on; 0 when the server never had it. */
  rev: number;
  updatedAt: string;
  deletedAt: string | null;
  teamId: string | null;
  /** Changed here, and not yet accepted by the server. */
  dirty: boolean;
  /** What the server held before the changes that it hasn't accepted yet; kept under the rule "lww". */
  base?: unknown;
}

/** What readers get. `data` is shared with the store: read it, never change it. */
export type CloudDocView = Readonly<Omit<CloudDoc, "kind" | "deletedAt" | "base">>;

/** A row of the hosted table. */
export interface StudioDocRow {
  owner_id: string;
  kind: string;
  id: string;
  team_id: string | null;
  data: unknown;
  rev: number;
  updated_at: string;
  deleted_at: string | null;
}

export type PutAnswer =
  | { ok: true; rev: number; updated_at: string }
  /** Refused because the document has changed on the server; `row` is what it holds now. */
  | { ok: false; row: StudioDocRow | null };

export type SyncErrorCode = "network" | "signed-out" | "too-large" | "other";

export class SyncError extends Error {
  constructor(
    readonly code: SyncErrorCode,
    message: string = code,
  ) {
    super(message);
  }
}

/** The user's database in this browser profile. Several windows may use it at once. */
export interface LocalCache {
  loadAll(): Promise<{ docs: CloudDoc[]; meta: Record<string, string> }>;
  putDoc(doc: CloudDoc): Promise<void>;
  /** Keeps what is stored when it's newer or holds a change that still has to be sent. */
  putServerDoc(doc: CloudDoc): Promise<void>;
  changeMeta(name: string, change: (value: string | undefined) => string): Promise<void>;
  getBlob(hash: string): Promise<Blob | null>;
  putBlob(hash: string, blob: Blob): Promise<void>;
}

export interface RemoteTransport {
  put(
    kind: string,
    id: string,
    data: unknown,
    baseRev: number,
    teamId: string | null,
    isDeleted: boolean,
  ): Promise<PutAnswer>;
  /** Every row that the user may read and that changed since the given time, some of them again. */
  pull(cursor: string | null): Promise<StudioDocRow[]>;
  /** `onGap` is called when changes may have been missed, also while the server can't be reached: pull them. */
  subscribe(onRow: (row: StudioDocRow) => void, onGap: () => void): () => void;
  upload(path: string, blob: Blob): Promise<void>;
  /** Null when there is no such blob or it can't be had now. */
  download(path: string): Promise<Blob | null>;
}

/**
 * What happens to a document that was changed here and elsewhere: "lww" sends the local fields on top;
 * a fork keeps both, the local one under the id and data that `fork` gives it.
 */
export type ConflictRule =
  "lww" | { fork(doc: { id: string; data: unknown }): { id: string; data: unknown } };

/** Why the server lacks something of this device: "waiting" for its answer, or "refused", which is tried again. */
export type Unsent = "waiting" | "refused" | "too-large";

/** "too-large": the server refuses the document. "not-kept": this device can't store it, so it's lost on closing. */
export type SyncFailure = "too-large" | "not-kept";

export interface StoredBlob {
  /** SHA-256 of the content, as 64 lower-case hexadecimal digits. */
  hash: string;
  /** Whether this device has it, also after a restart. */
  isKept: boolean;
}

export interface CloudSyncOptions {
  userId(): Promise<string | null>;
  makeCache(userId: string): LocalCache;
  transport: RemoteTransport;
  isOnline?(): boolean;
  /** Whose documents to show while nobody is signed in. */
  lastUser?: { get(): string | null; set(userId: string): void };
  onOnline?(callback: () => void): () => void;
  /** Calls back when someone signs in or out. */
  onSession?(callback: () => void): () => void;
  now?(): string;
  /** Delay before the n-th retry, n from 0. */
  backoffMs?(n: number): number;
}

export interface CloudStore {
  /** Starts the store. Settles once the server has been asked for what is new. */
  ready(): Promise<SyncStatus>;
  /** Starts the store. Settles once what this device has of the documents can be read. */
  loaded(): Promise<void>;
  status(): SyncStatus;
  userId(): string | null;
  /** Also calls back when `unsent` changes. */
  onStatus(listener: (status: SyncStatus) => void): () => void;
  /** Null while all documents and pictures are sent or about to be. */
  unsent(): Unsent | null;
  onFailure(listener: (kind: string, id: string, failure: SyncFailure) => void): () => void;
  /** Whether the server's documents have been read, now or in an earlier run. */
  synced(): boolean;
  get(kind: string, id: string): CloudDocView | undefined;
  list(kind: string): CloudDocView[];
  isDeleted(kind: string, id: string): boolean;
  /** Resolves to whether this device has stored the document. It is sent in the background. */
  put(kind: string, id: string, data: unknown, options?: { teamId?: string | null }): Promise<boolean>;
  remove(kind: string, id: string): void;
  /** Changes from elsewhere and conflict copies; `doc` is null for a deleted document. */
  subscribe(kind: string, listener: (change: { id: string; doc: CloudDocView | null }) => void): () => void;
  onConflict(kind: string, rule: ConflictRule): void;
  /** Returns how many of the documents were new, or null while the server's documents aren't known. */
  importLocal(kind: string, items: { id: string; data: unknown; teamId?: string | null }[]): number | null;
  /** A small text that stays on this device, and is on its disk at once; local storage is written late. */
  deviceNote(name: string): string | undefined;
  setDeviceNote(name: string, text: string): void;
  /** Own documents that the server hasn't accepted yet. */
  pending(): number;
  flush(): Promise<void>;
  pull(): Promise<void>;
  /** Resolves once the blob is stored on this device, or can't be. It is uploaded in the background. */
  putBlob(content: Blob | Uint8Array<ArrayBuffer>): Promise<StoredBlob>;
  getBlob(hash: string, ownerId?: string | null): Promise<Blob | null>;
  dispose(): void;
}
