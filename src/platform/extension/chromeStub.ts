/*
 * Gives a page a `chrome` object of its own, whose messages and storage work inside the page. A
 * message goes to the listeners registered on the same object, in a later task. Each storage area
 * reads from a Map in memory; when values are to be kept, the area also writes its Map to
 * localStorage and follows what other pages write there. The persist flag is read during
 * installation, so it has to be set before that.
 */
import { version } from "../../../package.json";
import type {
  ExtensionMessage,
  ListenerList,
  MessageListener,
  StorageArea,
  StorageChanges,
  StorageListener,
} from "./extensionRuntime";

declare global {
  /** Set before the page's scripts run to keep the storage areas in the browser's storage. */
  var __pvPersistChromeStorage: boolean | undefined;
}

type Values = Map<string, unknown>;

const STUB_ID = "plovinta-playground";

/**
 * Stands in for the extension runtime where there is none: messages sent in the page come back to the page's
 * own listeners, and two storage areas keep values, for the page's life unless they are to be kept.
 */
export function installChromeStub(): void {
  // Tests the mark and not just the object, since some browsers define a `chrome` of their own.
  // Installing again would drop the listeners and the values held in memory.
  if (globalThis.chrome?.__plovintaPlaygroundStub) return;
  const messages = new Listeners<MessageListener>("onMessage");
  const changes = new Listeners<StorageListener>("storage.onChanged");

  async function sendMessage(message: ExtensionMessage, callback?: (reply?: unknown) => void) {
    // The sender gets an empty reply at once, so a caller that waits for the callback doesn't run
    // into its time limit.
    callback?.();
    // Listeners run in a later task, after the sender has gone on. Their `respond` does nothing,
    // so they can't answer.
    setTimeout(() => messages.tell((listener) => listener(message, { id: STUB_ID }, () => undefined)), 0);
  }

  globalThis.chrome = {
    __plovintaPlaygroundStub: true,
    runtime: {
      id: STUB_ID,
      lastError: undefined,
      getManifest: () => ({ version }),
      getURL: (path) => `/${path}`,
      sendMessage,
      onMessage: messages,
    },
    storage: { ...storageAreas(changes), onChanged: changes },
  };
}

function storageAreas(listeners: Listeners<StorageListener>): { local: StorageArea; sync: StorageArea } {
  if (!globalThis.__pvPersistChromeStorage) {
    // Both names lead to one area here, so a value set in `local` is also found in `sync`. The
    // empty callback means that `onChanged` reports nothing in this mode.
    const shared = storageArea(new Map(), () => undefined);
    return { local: shared, sync: shared };
  }
  return { local: persistentArea("local", listeners), sync: persistentArea("sync", listeners) };
}

function persistentArea(name: "local" | "sync", listeners: Listeners<StorageListener>): StorageArea {
  const storageKey = `pvpg:chrome.storage.${name}:v1`;
  const values: Values = new Map(Object.entries(readRecord(localStorage.getItem(storageKey))));
  const tell = (changes: StorageChanges) => {
    if (Object.keys(changes).length) listeners.tell((listener) => listener(changes, name));
  };

  // Browsers send this event to the other pages of the origin, not to the one that wrote. A null
  // key means that the whole storage was cleared; `newValue` is null too then, which reads as an
  // empty record, so every value is reported as removed.
  window.addEventListener("storage", ({ key, newValue }) => {
    if (key !== storageKey && key !== null) return;
    const before = new Map(values);
    values.clear();
    for (const [field, value] of Object.entries(readRecord(newValue))) values.set(field, value);
    tell(changesBetween(before, values));
  });

  return storageArea(values, (before) => {
    try {
      localStorage.setItem(storageKey, JSON.stringify(Object.fromEntries(values)));
    } catch (error) {
      // A failed write, as with a full storage, leaves the new values in memory and the change is
      // still reported.
      console.warn("Plovinta playground: could not persist chrome.storage", error);
    }
    const changes = changesBetween(before, values);
    // The difference is worked out at once, so a later write can't mix into it. Listeners hear of
    // it after the caller's callback has run.
    queueMicrotask(() => tell(changes));
  });
}

function storageArea(values: Values, changed: (before: Values) => void): StorageArea {
  async function change(work: () => void, callback?: () => void) {
    // The copy has to be taken before the work, or there would be nothing to compare with. It is
    // shallow: a stored object that is altered in place looks the same on both sides.
    const before = new Map(values);
    work();
    changed(before);
    callback?.();
  }
  return {
    async get(keys, callback) {
      const found = pick(values, keys ?? null);
      callback?.(found);
      return found;
    },
    set: (record, callback) =>
      change(() => {
        for (const [key, value] of Object.entries(record)) values.set(key, value);
      }, callback),
    remove: (keys, callback) =>
      change(() => {
        for (const key of [keys].flat()) values.delete(key);
      }, callback),
    clear: (callback) => change(() => values.clear(), callback),
  };
}

function pick(
  values: Values,
  keys: string | string[] | Record<string, unknown> | null,
): Record<string, unknown> {
  if (keys === null) return Object.fromEntries(values);
  if (typeof keys === "string" || Array.isArray(keys))
    return Object.fromEntries([...values].filter(([key]) => [keys].flat().includes(key)));
  // A record names the keys and their defaults: with a = 1 stored, asking for { a: 0, b: 2 } gives
  // { a: 1, b: 2 }.
  return Object.fromEntries(
    Object.entries(keys).map(([key, otherwise]) => [key, values.has(key) ? values.get(key) : otherwise]),
  );
}

function changesBetween(before: Values, after: Values): StorageChanges {
  const changes: StorageChanges = {};
  for (const key of new Set([...before.keys(), ...after.keys()])) {
    // Values are compared by their JSON text, so writing an equal object again is no change. The
    // test with `has` tells a key stored as undefined from one that is absent.
    if (
      JSON.stringify(before.get(key)) === JSON.stringify(after.get(key)) &&
      before.has(key) === after.has(key)
    )
      continue;
    // An added key carries only `newValue` and a removed one only `oldValue`.
    changes[key] = {
      ...(before.has(key) && { oldValue: before.get(key) }),
      ...(after.has(key) && { newValue: after.get(key) }),
    };
  }
  return changes;
}

function readRecord(text: string | null): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text ?? "{}");
    return typeof value === "object" && value !== null && !Array.isArray(value) ? { ...value } : {};
  } catch {
    return {};
  }
}

class Listeners<T> implements ListenerList<T> {
  private readonly all = new Set<T>();

  constructor(private readonly name: string) {}

  /**
   * Arrow fields keep `this` when a method is passed around on its own. Adding the same listener
   * twice keeps it once.
   */
  addListener = (listener: T) => void this.all.add(listener);
  removeListener = (listener: T) => void this.all.delete(listener);
  hasListener = (listener: T) => this.all.has(listener);

  tell(call: (listener: T) => void): void {
    // Goes through a copy, so a listener added during the round waits for the next one.
    for (const listener of [...this.all]) {
      try {
        call(listener);
      } catch (error) {
        console.warn(`Plovinta playground: ${this.name} listener threw`, error);
      }
    }
  }
}
