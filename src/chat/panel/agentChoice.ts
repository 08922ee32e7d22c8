// Which agent and model the next run takes, from the saved choices and the connection's status.

import {
  isProviderReady,
  type LocalProviderId,
  type ModelChoice,
  type ProviderId,
  type ProviderInfo,
  type RunConnection,
} from "../../agent/protocol";
import { readStored, writeStored } from "../../platform/storedValue";
import type { AgentPrefsStore } from "../../platform/userState";

export type AgentPrefs = Pick<AgentPrefsStore, "get" | "set"> & Partial<Pick<AgentPrefsStore, "onChange">>;
type HasStatus = Pick<RunConnection, "status">;

export const LOGIN_COMMAND: Readonly<Record<LocalProviderId, string>> = {
  claude: "claude auth login",
  codex: "codex login",
};

export const CLAUDE_MODEL_CHOICES: readonly ModelChoice[] = [
  { id: "", label: "Default" },
  { id: "sonnet", label: "Sonnet" },
  { id: "opus", label: "Opus" },
  { id: "haiku", label: "Haiku" },
];

const LOCAL_PREFIX = "plovinta:agent:";

const localAgentPrefs: AgentPrefs = {
  get: (name) => readStored(LOCAL_PREFIX + name),
  set: (name, value) => writeStored(LOCAL_PREFIX + name, value),
};

let installedPrefs = localAgentPrefs;

/** Replaces the store of all callers that name none. */
export function setAgentPrefsStore(store: AgentPrefs): void {
  installedPrefs = store;
}

export function agentPrefsStore(): AgentPrefs {
  return installedPrefs;
}

/** Returns, of the ready providers, the saved one, else the status's default, else the first. */
export function preferredProvider({ status }: HasStatus, prefs = installedPrefs): ProviderId | undefined {
  const ready = status?.providers.filter(isProviderReady).map(({ id }) => id) ?? [];
  const saved = prefs.get("provider");
  return ready.find((id) => id === saved) ?? ready.find((id) => id === status?.defaultProvider) ?? ready[0];
}

/** The provider for the chat. A saved one stays chosen while it is listed, ready or not. */
export function chosenProvider(connection: HasStatus, prefs: AgentPrefs): ProviderInfo | undefined {
  const listed = (wanted: string | null | undefined) =>
    connection.status?.providers.find(({ id }) => id === wanted);
  return listed(prefs.get("provider")) ?? listed(preferredProvider(connection, prefs));
}

export function modelsOf(provider: ProviderInfo): readonly ModelChoice[] {
  return provider.id === "claude" ? CLAUDE_MODEL_CHOICES : (provider.models ?? []);
}

/** Empty for the provider's default, and for a saved model that is no longer offered. */
export function chosenModel(provider: ProviderInfo, prefs: AgentPrefs): string {
  const saved = prefs.get(`model:${provider.id}`);
  return modelsOf(provider).find(({ id }) => id === saved)?.id ?? "";
}

/** Why a provider isn't ready, in two or three words. */
export function providerTrouble({ note, installed }: ProviderInfo): string {
  return note ?? (installed ? "Signed out" : "Not installed");
}

/** Returns a status's address only if it is a web page, as any local program can pose as the relay. */
export function webAddress(url: string | undefined): string | undefined {
  return url && /^https?:\/\//i.test(url) ? url : undefined;
}
