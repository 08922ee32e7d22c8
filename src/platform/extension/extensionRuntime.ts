// Parts of Plovinta also run in the pages of a browser extension. Elsewhere `chromeStub.ts` stands in for the
// extension's `chrome` object, and `hostBridge.ts` answers the messages that the extension's background page would
// answer.

/** A message as a browser extension's pages send it: "QD_" and what is asked, with that message's own fields. */
export interface ExtensionMessage {
  type: string;
  [field: string]: unknown;
}

export type MessageListener = (
  message: ExtensionMessage,
  sender: { id: string },
  respond: (reply?: unknown) => void,
) => void;

export interface ListenerList<T> {
  addListener(listener: T): void;
  removeListener(listener: T): void;
  hasListener(listener: T): boolean;
}

export interface ExtensionRuntime {
  id?: string;
  lastError?: { message?: string };
  getManifest(): { version: string };
  getURL(path: string): string;
  sendMessage(message: ExtensionMessage, callback?: (reply?: unknown) => void): Promise<unknown>;
  onMessage: ListenerList<MessageListener>;
}

export interface StorageArea {
  get(
    keys?: string | string[] | Record<string, unknown> | null,
    callback?: (found: Record<string, unknown>) => void,
  ): Promise<Record<string, unknown>>;
  set(values: Record<string, unknown>, callback?: () => void): Promise<void>;
  remove(keys: string | string[], callback?: () => void): Promise<void>;
  clear(callback?: () => void): Promise<void>;
}

export type StorageChanges = Record<string, { oldValue?: unknown; newValue?: unknown }>;
export type StorageListener = (changes: StorageChanges, areaName: string) => void;

export interface ExtensionObject {
  __plovintaPlaygroundStub?: true;
  runtime: ExtensionRuntime;
  storage: { local: StorageArea; sync: StorageArea; onChanged: ListenerList<StorageListener> };
}

declare global {
  /** The extension's own object in an extension page, the stand-in's elsewhere. */
  var chrome: ExtensionObject | undefined;
}

const CONTEXT_INVALIDATED = "plovinta:context-invalidated";

/** False once the extension was updated or removed under the page. */
export function extensionContextAlive(): boolean {
  try {
    return Boolean(globalThis.chrome?.runtime.id);
  } catch {
    return false;
  }
}

/** Sends a request and resolves to its reply, or to undefined if there is no listener for it. */
export function sendToExtensionWorker<Reply = unknown>(
  message: ExtensionMessage,
  { timeoutMs = 20_000, timeoutMessage }: { timeoutMs?: number; timeoutMessage: string },
): Promise<Reply | undefined> {
  return new Promise((resolve, reject) => {
    const runtime = extensionContextAlive() && globalThis.chrome?.runtime;
    if (!runtime) {
      reject(new Error(CONTEXT_INVALIDATED));
      return;
    }
    const timer = setTimeout(() => reject(new Error(timeoutMessage)), timeoutMs);
    const fail = (error: unknown) => {
      clearTimeout(timer);
      reject(error instanceof Error ? error : new Error(CONTEXT_INVALIDATED));
    };
    try {
      const sent = runtime.sendMessage(message, (reply) => {
        clearTimeout(timer);
        if (runtime.lastError) reject(new Error(runtime.lastError.message));
        else resolve(reply as Reply | undefined);
      });
      Promise.resolve(sent).catch(fail);
    } catch (error) {
      fail(error);
    }
  });
}
