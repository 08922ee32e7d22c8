// The page's single agent connection, for code that needs an agent but doesn't own the chat.

import { isProviderReady, type RelayStatus, type RunConnection } from "../../agent/protocol";
import { Listeners } from "../../base/listeners";
import { preferredProvider } from "../../chat/panel/agentChoice";
import { type AgentAsker, agentAsker } from "./agentAsker";

export { isAgentReady, setAgentReady } from "./agentReadiness";

interface Registration {
  readonly connection: RunConnection;
  readonly subscriptions: readonly ((() => void) | undefined)[];
}

const listeners = new Listeners("agent registry");
let registration: Registration | null = null;

export function setAgentConnection(connection: RunConnection | null): void {
  for (const unsubscribe of registration?.subscriptions ?? []) unsubscribe?.();
  registration = connection && {
    connection,
    subscriptions: [connection.onState(notifyAgentChange), connection.onStatus?.(notifyAgentChange)],
  };
  notifyAgentChange();
}

export function agentConnection(): RunConnection | null {
  return registration?.connection ?? null;
}

/** A new object after each `setAgentConnection`: the key for what is kept only until the next one. */
export function agentRegistration(): object | null {
  return registration;
}

/** Hears each registration, each change of the connection's state or status, and `notifyAgentChange`. */
export function onAgentConnectionChange(listener: () => void): () => void {
  return listeners.add(listener);
}

export function notifyAgentChange(): void {
  listeners.emit();
}

/** Null unless the connection is ready. */
export function agentForJudging(): { agent: AgentAsker; label: string } | null {
  const connection = agentConnection();
  if (connection?.state !== "ready") return null;
  const preferred = preferredProvider(connection);
  const label = connection.status?.providers.find(({ id }) => id === preferred)?.label ?? "Agent";
  return { agent: agentAsker(connection), label };
}

export function hasReadyProvider(status: RelayStatus | null): boolean {
  return status?.providers.some(isProviderReady) ?? false;
}
