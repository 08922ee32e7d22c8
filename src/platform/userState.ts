// A user's small choices and chats: in the cloud for signed-in users, else in this page's storage.

import { fieldsOf } from "../base/fieldsOf";
import { parseJson } from "../base/parseJson";
import { plainCopy } from "../base/plainCopy";
import { cloud as applicationCloud } from "./cloud/cloud";
import type { CloudStore } from "./cloud/syncTypes";

/**
 * In the cloud this is a single document, written whole at each update; in storage it is spread
 * over one key per choice, with the settings together under one.
 */
export interface UserState {
  settings: Record<string, unknown>;
  agent: { provider?: string /** By provider. */; models: Record<string, string> };
  /**
   * Null stands for a cleared choice on its way through an update: storage then loses the key, and
   * reading from the cloud leaves the entry out.
   */
  export: Record<string, string | null>;
}

/** The chats of each panel, as JSON text under the panel's key. */
export interface ChatSessionStorage {
  /**
   * `raw` comes from the cloud if it has the chat, else from storage; `legacy` comes from storage
   * alone.
   */
  get(key: string, legacyKey: string): Promise<{ raw: string | null; legacy: string | null }>;
  set(key: string, value: string): Promise<void>;
  /** Calls back with chats that another device has changed. */
  subscribe(callback: (key: string, value: string) => void): () => void;
}

/** The agent that chats talk to: "provider", and "model:" followed by a provider. */
export interface AgentPrefsStore {
  get(name: string): string | null;
  set(name: string, value: string | null): void;
  onChange(callback: () => void): () => void;
}

/** What new decks look like without a company style. `getStudioSettings` and `setStudioSettings` name each field. */
export interface StudioSettings {
  font?: string;
  accent?: string;
}

const SETTINGS_KEY = "pvs:settings:v1";
const AGENT_PROVIDER_KEY = "plovinta:agent:provider";
const AGENT_MODEL_KEY_PREFIX = "plovinta:agent:model:";
const EXPORT_KEY_PREFIX = "pvs:export:";
const CHAT_SESSIONS_KEY_PREFIX = "plovinta:agent:sessions:";
/** "1" once what this page's storage held has reached the cloud. */
const USER_STATE_SYNCED_KEY = "pvs:cloud:user-state-synced";

const ACCENT = /^#[0-9a-f]{6}$/i;

/**
 * Chooses between cloud and storage at each call and keeps no copy of the state. Signed out, it
 * uses storage only; signed in but not yet synced, it writes to both; once synced, it writes to
 * the cloud only. Reads prefer the cloud's document and fall back to storage when there is none.
 */
export class UserStateStore {
  readonly chats: ChatSessionStorage;

  constructor(
    private readonly cloud: CloudStore,
    private readonly storage: Storage,
  ) {
    this.chats = {
      get: async (key, legacyKey) => {
        const doc = this.isCloudUsed() ? cloud.get("chat", chatId(key)) : undefined;
        return { raw: doc ? JSON.stringify(doc.data) : this.stored(key), legacy: this.stored(legacyKey) };
      },
      set: async (key, value) => {
        // With the cloud in use, text that isn't JSON rejects here, before storage is touched.
        if (this.isCloudUsed()) await cloud.put("chat", chatId(key), JSON.parse(value));
        if (this.isStorageUsed()) this.store(key, value);
      },
      subscribe: (callback) =>
        cloud.subscribe("chat", ({ id, doc }) => {
          // A deleted chat isn't reported. The prefix is put back so that the callback gets the
          // same key that `get` and `set` take.
          if (doc) callback(CHAT_SESSIONS_KEY_PREFIX + id, JSON.stringify(doc.data));
        }),
    };
  }

  read(): UserState {
    const doc = this.isCloudUsed() ? this.cloud.get("state", "user") : undefined;
    return doc ? stateOf(doc.data) : this.storedState();
  }

  update(change: (state: UserState) => void): void {
    const before = this.read();
    // The change works on a copy, because `storeState` needs the old state to find the keys that
    // have to go.
    const after = plainCopy(before);
    change(after);
    if (this.isCloudUsed()) void this.cloud.put("state", "user", after);
    if (this.isStorageUsed()) this.storeState(before, after);
  }

  /** Calls back for changes from other devices. */
  onChange(callback: () => void): () => void {
    return this.cloud.subscribe("state", ({ id }) => id === "user" && callback());
  }

  /** Takes what was chosen without an account along into it, once. What the account has stays. */
  async start(): Promise<void> {
    await this.cloud.ready();
    // Stricter than `isCloudUsed`, which accepts every status but "signed-out": the import needs
    // an active cloud.
    if (this.cloud.status() !== "active" || this.isSynced()) return;
    const chats = this.keys(CHAT_SESSIONS_KEY_PREFIX).flatMap((key) => {
      const data = parseJson(this.stored(key));
      return data === undefined || data === null ? [] : [{ id: chatId(key), data }];
    });
    const state = this.storedState();
    // The merge only serves to count: names that occur in two of the records collide, but that
    // can't make a filled state look empty.
    const isEmpty = Object.keys({ ...state.settings, ...state.agent.models, ...state.export }).length === 0;
    const states = isEmpty && !state.agent.provider ? [] : [{ id: "user", data: state }];
    // When the chats aren't taken, the state isn't tried. Without the mark, a later start repeats
    // both.
    const isTaken =
      this.cloud.importLocal("chat", chats) !== null && this.cloud.importLocal("state", states) !== null;
    if (!isTaken) return;
    await this.cloud.flush();
    // The mark stops further writes to storage, so it waits until nothing is pending. If something
    // still is, storage goes on being written and a later start imports again.
    if (this.cloud.pending() === 0) this.store(USER_STATE_SYNCED_KEY, "1");
  }

  private isCloudUsed(): boolean {
    return this.cloud.status() !== "signed-out";
  }

  private isStorageUsed(): boolean {
    return !this.isCloudUsed() || !this.isSynced();
  }

  private isSynced(): boolean {
    return this.stored(USER_STATE_SYNCED_KEY) === "1";
  }

  private storedState(): UserState {
    // Gives the entries under a prefix by the rest of their key: "plovinta:agent:model:claude"
    // holding "opus" becomes `{ claude: "opus" }`.
    const under = (prefix: string) =>
      Object.fromEntries(
        this.keys(prefix).map((key) => [key.slice(prefix.length), this.stored(key) ?? ""] as const),
      );
    const provider = this.stored(AGENT_PROVIDER_KEY);
    return {
      settings: fieldsOf(parseJson(this.stored(SETTINGS_KEY))),
      agent: { ...(provider && { provider }), models: under(AGENT_MODEL_KEY_PREFIX) },
      export: under(EXPORT_KEY_PREFIX),
    };
  }

  private storeState(before: UserState, after: UserState): void {
    const hasSettings = Object.keys(after.settings).length > 0;
    this.store(SETTINGS_KEY, hasSettings ? JSON.stringify(after.settings) : null);
    this.store(AGENT_PROVIDER_KEY, after.agent.provider || null);
    // Goes through the names of both states: a model only in `before` has no value in `after`,
    // becomes null and loses its key. An empty model does too.
    for (const id of Object.keys({ ...before.agent.models, ...after.agent.models }))
      this.store(AGENT_MODEL_KEY_PREFIX + id, after.agent.models[id] || null);
    // Unlike a model, an empty text is kept here; only null or a missing entry removes the key.
    for (const key of Object.keys({ ...before.export, ...after.export }))
      this.store(EXPORT_KEY_PREFIX + key, after.export[key] ?? null);
  }

  private stored(key: string): string | null {
    try {
      return this.storage.getItem(key);
    } catch {
      // Storage that can't be read looks like a missing key, so the sync mark counts as not set.
      return null;
    }
  }

  private store(key: string, value: string | null): void {
    try {
      if (value === null) this.storage.removeItem(key);
      else this.storage.setItem(key, value);
    } catch {
      // Without the cloud, the choice is lost: the next read won't find it.
    }
  }

  private keys(prefix: string): string[] {
    try {
      const keys = Array.from({ length: this.storage.length }, (_, index) => this.storage.key(index) ?? "");
      return keys.filter((key) => key.startsWith(prefix));
    } catch {
      return [];
    }
  }
}

export const userState = new UserStateStore(applicationCloud, localStorage);
export const chatStorage = userState.chats;

/**
 * Stored settings can have any shape, so each field is checked here and left out when it doesn't
 * fit.
 */
export function getStudioSettings(): StudioSettings {
  const { font, accent } = userState.read().settings;
  return {
    ...(typeof font === "string" && font && { font }),
    ...(typeof accent === "string" && ACCENT.test(accent) && { accent }),
  };
}

/**
 * Replaces the settings as a whole: a field that isn't passed, or is empty, is cleared. The form
 * of the accent is checked on reading, not here.
 */
export function setStudioSettings({ font, accent }: StudioSettings): void {
  userState.update((state) => {
    state.settings = { ...(font && { font }), ...(accent && { accent }) };
  });
}

/** Empty when none was chosen. */
export function getAgentProvider(): string {
  return userState.read().agent.provider ?? "";
}

export function setAgentProvider(id: string): void {
  userState.update(({ agent }) => {
    if (id) agent.provider = id;
    else delete agent.provider;
  });
}

/** Empty for the provider's default. */
export function getAgentModel(provider: string): string {
  return userState.read().agent.models[provider] ?? "";
}

export function setAgentModel(provider: string, model: string): void {
  userState.update(({ agent }) => {
    if (model) agent.models[provider] = model;
    else delete agent.models[provider];
  });
}

export const agentPrefs: AgentPrefsStore = {
  get(name) {
    const provider = providerOf(name);
    // The getters give an empty text for no choice, which callers of this store get as null.
    return (provider === undefined ? getAgentProvider() : getAgentModel(provider)) || null;
  },
  set(name, value) {
    const provider = providerOf(name);
    if (provider === undefined) setAgentProvider(value ?? "");
    else setAgentModel(provider, value ?? "");
  },
  onChange: (callback) => userState.onChange(callback),
};

/** The choices of the export dialog. */
export const exportPrefs = {
  get: (key: string): string | null => userState.read().export[key] ?? null,
  set(key: string, value: string | null): void {
    userState.update((state) => {
      state.export[key] = value;
    });
  },
};

/**
 * "model:claude" gives "claude". "model:" gives an empty text, which is still a model's name and
 * not the provider choice, so callers compare with undefined.
 */
function providerOf(name: string): string | undefined {
  return name.startsWith("model:") ? name.slice("model:".length) : undefined;
}

/**
 * Takes for granted that the key starts with the prefix:
 * "plovinta:agent:sessions:studio:deck-1:deck" gives "studio:deck-1:deck".
 */
function chatId(key: string): string {
  return key.slice(CHAT_SESSIONS_KEY_PREFIX.length);
}

/**
 * Brings a cloud document of any shape into a full state, so that callers can read `models` and
 * `export` without checking that they exist.
 */
function stateOf(data: unknown): UserState {
  const { settings, agent, export: choices } = fieldsOf(data);
  const { provider, models } = fieldsOf(agent);
  return {
    settings: fieldsOf(settings),
    agent: { ...(typeof provider === "string" && { provider }), models: textsOf(models) },
    export: textsOf(choices),
  };
}

/**
 * Drops each entry that isn't text: `{ notes: "0", size: null }` becomes `{ notes: "0" }`.
 */
function textsOf(value: unknown): Record<string, string> {
  const texts = Object.entries(fieldsOf(value)).filter((entry): entry is [string, string] => {
    return typeof entry[1] === "string";
  });
  return Object.fromEntries(texts);
}
