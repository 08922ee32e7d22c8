// The local stand-in for a hosted database project: Postgres on a thread of its own (`databaseWorker.mjs`), which this
// file calls. `tables.ts`, `blobs.ts` and `changeFeed.ts` answer pages as the hosted project does. Rights are the
// database's own policies (`schema.sql`): pass the caller's claims, and check nothing here.

import { existsSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { Worker } from "node:worker_threads";
import { errorMessage } from "../../src/base/errorMessage";
import { Listeners } from "../../src/base/listeners";
import type { Claims } from "../accounts";
import { checkRoom, setAside } from "../files";

export interface DocumentChange {
  type: "INSERT" | "UPDATE";
  key: [ownerId: string, kind: string, id: string];
}

/** A Postgres error, or one without a code when the database itself doesn't run. */
export class DatabaseError extends Error {
  constructor(
    message: string,
    readonly code?: string,
    readonly detail?: string,
    readonly hint?: string,
  ) {
    super(message);
  }
}

export interface Database {
  /** Starts opening the database. Statements wait until it is open. */
  open(): void;
  /** False once anything may have been stored. A caller that only reads needn't wait for a new database. */
  isNew(): boolean;
  /** Runs one statement with the rights of the caller with these claims; null for a caller who isn't signed in. */
  run(claims: Claims | null, sql: string, parameters?: (string | null)[]): Promise<Record<string, unknown>[]>;
  onChange(listener: (change: DocumentChange) => void): void;
  close(): Promise<void>;
}

type WorkerMessage =
  | { answer: number | "close"; rows?: Record<string, unknown>[]; error?: DatabaseError }
  | { change: DocumentChange }
  | { failed: string }
  | { unopened: string };

interface Waiting {
  /** Sent again to the next worker when the database doesn't open. */
  message: object;
  resolve(rows: Record<string, unknown>[]): void;
  reject(error: Error): void;
}

export function localDatabase(folder: string): Database {
  const waiting = new Map<number | "close", Waiting>();
  const listeners = new Listeners<[change: DocumentChange]>("service");
  let worker: Worker | undefined;
  let calls = 0;
  let failedOpenings = 0;
  /** There while the database is being made: a process that ends meanwhile leaves one that can't be opened. */
  const unfinishedMark = `${folder}.unfinished`;
  let isNew = !existsSync(folder) || existsSync(unfinishedMark);

  function open(): Worker {
    if (worker) return worker;
    const started = new Worker(pathToFileURL(workerFile()), { workerData: { folder, unfinishedMark } });
    const fail = (reason: string) => {
      if (worker === started) worker = undefined; // the next call tries again
      void started.terminate();
      const error = new DatabaseError(`The local database doesn't run: ${reason}`);
      for (const { reject } of waiting.values()) reject(error);
      waiting.clear();
    };
    /**
     * A folder that fails twice is damaged, unless the disk is full. The application's pages fill the new one from
     * their own copies.
     */
    const openAgain = (reason: string) => {
      try {
        checkRoom(dirname(folder));
      } catch (error) {
        return fail(`${reason} (${errorMessage(error)})`);
      }
      failedOpenings += 1;
      if (failedOpenings > 2 || existsSync(unfinishedMark) || waiting.has("close")) return fail(reason);
      void started
        .terminate()
        .then(() => {
          if (worker !== started) return;
          if (failedOpenings === 2) setAside(folder);
          worker = undefined;
          const next = open();
          for (const { message } of waiting.values()) next.postMessage(message);
        })
        .catch((error) => fail(String(error)));
    };
    started.on("message", (message: WorkerMessage) => {
      if ("change" in message) listeners.emit(message.change);
      else if ("failed" in message) fail(message.failed);
      else if ("unopened" in message) openAgain(message.unopened);
      else settle(message.answer, message.rows ?? [], message.error);
    });
    started.on("error", (error) => fail(String(error)));
    worker = started;
    return started;
  }

  function settle(call: number | "close", rows: Record<string, unknown>[], error?: DatabaseError) {
    failedOpenings = 0;
    const caller = waiting.get(call);
    waiting.delete(call);
    if (error) caller?.reject(new DatabaseError(error.message, error.code, error.detail, error.hint));
    else caller?.resolve(rows);
  }

  return {
    open: () => void open(),
    isNew: () => isNew,
    run(claims, sql, parameters = []) {
      isNew = false;
      const call = ++calls;
      return new Promise((resolve, reject) => {
        const message = { call, claims, sql, parameters };
        waiting.set(call, { message, resolve, reject });
        open().postMessage(message);
      });
    },
    onChange: (listener) => void listeners.add(listener),
    async close() {
      const closing = worker;
      if (!closing) return;
      const closed = new Promise((resolve) => {
        const message = { call: "close" };
        waiting.set("close", { message, resolve, reject: resolve });
        closing.postMessage(message);
        setTimeout(resolve, 2000).unref();
      });
      await closed;
      const last = worker ?? closing;
      worker = undefined;
      await last.terminate();
    },
  };
}

/** Found by walking up, because the service runs from its source as well as from a bundle. */
function workerFile(): string {
  for (let folder = dirname(fileURLToPath(import.meta.url)); ; folder = dirname(folder)) {
    const file = join(folder, "service", "database", "databaseWorker.mjs");
    if (existsSync(file)) return file;
    if (folder === dirname(folder))
      throw new DatabaseError("service/database is missing from this installation");
  }
}
