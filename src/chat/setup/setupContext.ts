import { isProviderReady, type RelayStatus } from "../../agent/protocol";
import type { RelayClient } from "../connection/relayClient";
import type { AgentPrefs } from "../panel/agentChoice";
import type { OwnerAccess } from "./ownerAccess";

export interface AgentSetupOptions {
  /** The panel may start it and have it pair, but never stops it. */
  connection?: RelayClient | null;
  /** The page runs in the desktop application, whose bridge gives owner access to the relay. */
  desktop?: boolean;
  /** The model that the signed-in account offers. */
  team?: { label: string; prefs: AgentPrefs } | null;
  account?: AgentSetupAccount;
  /** If given, the title is the product's name. */
  brandMarkUrl?: string;
}

export interface AgentSetupAccount {
  email: string | null;
  /** A sign-in is under way in the browser. */
  pending: boolean;
  signIn(): void;
  cancel(): void;
  signOut(): void;
}

/** The data that the parts of one panel share. */
export interface SetupContext extends AgentSetupOptions {
  readonly owner: OwnerAccess;
  /** Aborted when the panel is disposed. */
  readonly signal: AbortSignal;
  /** Shows the state as it is now. */
  render(): void;
}

export function isReachable({ connection, owner }: SetupContext): boolean {
  return connection?.state === "ready" || owner.isKnown;
}

/** Null after the relay was lost: the connection still has its last status, which is out of date. */
export function currentStatus({ connection, owner }: SetupContext): RelayStatus | null {
  const isGone = !owner.isKnown && (owner.wasLost || connection?.state === "offline");
  return isGone ? null : (connection?.status ?? null);
}

export function isAnyProviderReady(context: SetupContext): boolean {
  return currentStatus(context)?.providers.some(isProviderReady) ?? false;
}
