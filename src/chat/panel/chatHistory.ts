// The sessions that a panel shows, kept in step with its storage.

import type { AgentSurface } from "../../agent/protocol";
import { samePlain } from "../../base/plainCopy";
import { readStored, writeStored } from "../../platform/storedValue";
import type { ChatSessionStorage } from "../../platform/userState";
import {
  activeSession,
  type ChatSession,
  type ChatSessionList,
  newSessionList,
  parseChatSessions,
  trimSessions,
} from "./chatSessions";

export type ChatStorage = Pick<ChatSessionStorage, "get" | "set"> &
  Partial<Pick<ChatSessionStorage, "subscribe">>;

export const localChatStorage: ChatStorage = {
  get: async (key, legacyKey) => ({ raw: readStored(key), legacy: readStored(legacyKey) }),
  set: async (key, value) => void writeStored(key, value),
};

export class ChatHistory {
  list: ChatSessionList = newSessionList();

  readonly #storage: ChatStorage;
  readonly #unsubscribe: (() => void) | undefined;
  /** The key that `list` was read from. It changes together with the list, so that no save lands under another document. */
  #key: string | null = null;
  #loadCount = 0;
  #latestLoad: Promise<void> = Promise.resolve();

  /** `onMerge` is called when another device has changed the sessions. The same one stays active. */
  constructor(storage: ChatStorage, onMerge: (isActiveChanged: boolean) => void) {
    this.#storage = storage;
    this.#unsubscribe = storage.subscribe?.((key, value) => {
      if (key !== this.#key) return;
      const { active } = this;
      const { sessions } = parseChatSessions(value, null);
      // A chat that was only just begun here isn't stored yet.
      const isStored = sessions.some(({ id }) => id === active.id);
      this.list = trimSessions({ active: active.id, sessions: isStored ? sessions : [active, ...sessions] });
      onMerge(!samePlain(this.active, active));
    });
  }

  get active(): ChatSession {
    return activeSession(this.list);
  }

  /** If several loads overlap, only the latest calls `onLoaded`. */
  load(surface: AgentSurface, documentId: string, scopeId: string, onLoaded: () => void): void {
    const place = `${surface}:${documentId}:${scopeId}`;
    const key = `plovinta:agent:sessions:${place}`;
    const loadNumber = ++this.#loadCount;
    this.#latestLoad = this.#storage
      .get(key, `plovinta:agent:chat:${place}`)
      .catch((error) => {
        console.warn("[chat] the chats can't be read:", error);
        return { raw: null, legacy: null };
      })
      .then(({ raw, legacy }) => {
        if (loadNumber !== this.#loadCount) return;
        this.#key = key;
        this.list = parseChatSessions(raw, legacy);
        onLoaded();
      });
  }

  /** Waits for loads that start meanwhile too. */
  async loaded(): Promise<void> {
    const load = this.#latestLoad;
    await load;
    if (load !== this.#latestLoad) await this.loaded();
  }

  save(): void {
    if (this.#key === null) return;
    this.#storage
      .set(this.#key, JSON.stringify(trimSessions(this.list)))
      .catch((error) => console.warn("[chat] the chats can't be saved:", error));
  }

  dispose(): void {
    this.#loadCount++;
    this.#unsubscribe?.();
  }
}

/** The id in the address of a Google document. */
export function documentIdFromPath(path: string): string | undefined {
  return /\/d\/([\w-]+)/.exec(path)?.[1];
}
