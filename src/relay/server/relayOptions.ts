import type { PendingPairing, ProviderId, ProviderInfo, RelaySnapshot } from "../../agent/protocol";
import type { AgentProvider } from "../runs/providerContract";

/** Notifications of the relay to its host. A callback that throws is only logged. */
export interface HostNotices {
  /** Something that a snapshot shows has changed. */
  onChange(): void;
  /** A usage-analytics event. */
  onEvent(name: string, params: Record<string, string | number>): void;
  /** A client has reported who is signed in. */
  onIdentity(userId: string): void;
  onPairingRequest(pairing: PendingPairing): void;
}

export interface RelayOptions extends Partial<HostNotices> {
  /** Holds the state file and the agents' working folder. */
  dataDir: string;
  version?: string;
  /** The browser origins that are admitted beside extensions: the application's own, and the product site's. */
  origins?: readonly string[];
  /** Also admits pages on any port of this machine. */
  devOrigins?: boolean;
  /** Used in place of `RELAY_PORTS`. */
  ports?: readonly number[];
  /** Offers the mock agent, as the default while none is saved. */
  mock?: boolean;
  /** Scripted detection and setup steps; a number is their pause in milliseconds. */
  mockSetup?: boolean | number;
  team?: TeamService;
  /** Replace built-in providers. */
  providers?: Partial<Record<ProviderId, AgentProvider>>;
  /** Replaces the detection of command-line agents. */
  detect?(): Promise<ProviderInfo[]>;
  ownerToken?: string;
}

/** The web service's endpoint for the team model. */
export interface TeamService {
  url: string;
  /** The access token of the application's signed-in user. */
  getAuthToken(): Promise<string | null>;
  fetch?: typeof fetch;
}

export interface RelayHandle {
  readonly port: number;
  readonly ownerToken: string;
  snapshot(): Promise<RelaySnapshot>;
  /** Returns whether there was such a run. */
  stopRun(runId: string): boolean;
  /** Like `POST /v1/actions/:id` with the owner token. Returns false where that responds with 404. */
  answerAction(actionId: string, result: unknown): boolean;
  /** Rejects with "No pending pairing" when it was decided elsewhere or has expired. */
  decidePairing(pairingId: string, approve: boolean): Promise<void>;
  close(): Promise<void>;
}

export function hostNotices(options: Partial<HostNotices>): HostNotices {
  const guarded =
    <Args extends unknown[]>(callback?: (...args: Args) => void) =>
    (...args: Args) => {
      try {
        callback?.(...args);
      } catch (error) {
        console.error("[relay] a callback of the host failed:", error);
      }
    };
  return {
    onChange: guarded(options.onChange),
    onEvent: guarded(options.onEvent),
    onIdentity: guarded(options.onIdentity),
    onPairingRequest: guarded(options.onPairingRequest),
  };
}
