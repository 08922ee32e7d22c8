import { fieldsOf } from "../../base/fieldsOf";
import { Listeners } from "../../base/listeners";
import { plainCopy } from "../../base/plainCopy";
import { type Collection, type MirrorOptions, mirrorToCloud } from "../../platform/cloud/cloudMirror";
import { importIntoCloud } from "../../platform/cloud/importLocal";
import { localCollection } from "../../platform/cloud/localCollection";
import { readStored, writeStored } from "../../platform/storedValue";
import { loadProfile } from "../storedProfile";
import { newStyle } from "../style/newStyle";
import { parseStyle, type Style } from "../style/styleSchema";

/** The company styles of the user and of their team, and which one new decks follow. */
export interface StyleStore {
  all(): Promise<Style[]>;
  get(id: string): Promise<Style | undefined>;
  put(style: Style): Promise<void>;
  /**
   * Stores and returns the result of `change`, unless the style was deleted. No other update or deletion happens in
   * between.
   */
  update(id: string, change: (stored: Style) => Style): Promise<Style | undefined>;
  remove(id: string): Promise<void>;
  activeId(): string | null;
  setActive(id: string | null): void;
  /** Returns a style that was read before, without waiting; undefined for any other. */
  peek(id: string | undefined): Style | undefined;
  peekActive(): Style | undefined;
  /** Calls back after any change of the styles or of the active one, from here or elsewhere. */
  subscribe(listener: () => void): () => void;
}

interface StyleStoreOptions {
  local?: Collection<Style>;
  activeKey?: string;
  getCloud?: MirrorOptions<Style>["getCloud"];
}

const LOCAL_STYLES = { database: "pvs-styles", objectStore: "styles", storageKey: "pvs:styles:v1" };
const ACTIVE_KEY = "pvs:styles:active";
const ACTIVE_DOC = "activeStyle";

let shared: StyleStore | undefined;
const ensuring = new WeakMap<StyleStore, Promise<Style>>();

/** The page's one style store. */
export function styleStore(): StyleStore {
  shared ??= createStyleStore();
  return shared;
}

export function createStyleStore({
  local = localCollection(LOCAL_STYLES),
  activeKey = ACTIVE_KEY,
  getCloud,
}: StyleStoreOptions = {}): StyleStore {
  const localActive = storedText(activeKey);
  const listeners = new Listeners("styles");
  let known: Style[] = [];

  const styles = mirrorToCloud("style", local, {
    ...(getCloud && { getCloud }),
    parse: parseStyle,
    changedAt: (data) => String(fieldsOf(data).updatedAt ?? ""),
    conflictCopy: (data, id) => ({
      ...fieldsOf(data),
      id,
      name: `${fieldsOf(data).name || "Untitled style"} (conflicted copy)`,
    }),
    onMoved(cloud) {
      const id = localActive.get();
      if (id === null) return;
      const cleanUp = () => localActive.set(null);
      void importIntoCloud(cloud, "state", [{ id: ACTIVE_DOC, data: { id } }], { cleanUp });
    },
  });

  async function changed(): Promise<void> {
    known = await styles.all();
    listeners.emit();
  }

  function changedElsewhere() {
    changed().catch((error) => console.warn("[styles] the changed styles can't be read:", error));
  }

  let isFollowing = false;
  function followChanges() {
    if (isFollowing) return;
    isFollowing = true;
    styles.onChange(changedElsewhere);
    styles.whenCloud((cloud) => {
      cloud.subscribe("state", ({ id }) => id === ACTIVE_DOC && changedElsewhere());
      changedElsewhere(); // the account's own active style may be another one
    });
  }

  let lastTurn: Promise<unknown> = Promise.resolve();
  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = lastTurn.then(work);
    lastTurn = turn.catch(() => undefined); // its caller hears of the failure
    return turn;
  }

  const store: StyleStore = {
    async all() {
      followChanges();
      known = await styles.all();
      return known;
    },
    get: async (id) => (await store.all()).find((style) => style.id === id),
    async put(style) {
      await styles.put([style]);
      await changed();
    },
    update: (id, change) =>
      inTurn(async () => {
        const stored = await store.get(id);
        if (!stored) return undefined;
        // Reading leaves out a style that fails this.
        const style = parseStyle(change(stored));
        await store.put(style);
        return style;
      }),
    remove: (id) =>
      inTurn(async () => {
        await styles.remove([id]);
        await changed();
      }),
    activeId() {
      const cloud = styles.cloud();
      if (!cloud) return localActive.get();
      const { id } = fieldsOf(cloud.get("state", ACTIVE_DOC)?.data);
      return typeof id === "string" ? id : null;
    },
    setActive(id) {
      const cloud = styles.cloud();
      if (cloud) void cloud.put("state", ACTIVE_DOC, { id });
      else localActive.set(id);
      listeners.emit();
    },
    peek: (id) => known.find((style) => style.id === id),
    peekActive: () => store.peek(store.activeId() ?? undefined),
    subscribe(listener) {
      followChanges();
      return listeners.add(listener);
    },
  };
  return store;
}

/** The style for new decks. An account without a style gets one, made from the company profile. */
export function ensureActiveStyle(store: StyleStore = styleStore()): Promise<Style> {
  const present = ensuring.get(store);
  if (present) return present;
  const ensured = findActiveStyle(store).finally(() => ensuring.delete(store));
  ensuring.set(store, ensured);
  return ensured;
}

async function findActiveStyle(store: StyleStore): Promise<Style> {
  const styles = await store.all();
  const activeId = store.activeId();
  const found = styles.find(({ id }) => id === activeId) ?? styles[0];
  if (found) {
    if (found.id !== activeId) store.setActive(found.id);
    return found;
  }
  const { rules, ...company } = loadProfile();
  const empty = newStyle({ name: "Default", company });
  const style = { ...empty, writing: { ...empty.writing, rules: plainCopy(rules) } };
  await store.put(style);
  store.setActive(style.id);
  return style;
}

/** A text of the page's storage, remembered for pages that may not use it. */
function storedText(key: string) {
  let remembered: string | null = null;
  return {
    get: () => readStored(key) ?? remembered,
    set(text: string | null): void {
      remembered = text || null;
      writeStored(key, remembered);
    },
  };
}
