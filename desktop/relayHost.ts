import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { PendingPairing } from "../src/agent/protocol";
import { errorMessage } from "../src/base/errorMessage";
import { Listeners } from "../src/base/listeners";
import type { HostNotices, RelayHandle, RelayOptions } from "../src/relay/server/relayOptions";
import { siteOrigins } from "./productSite";
import type { Settings } from "./settings";

/** After a restart, the old process can hold the ports for a few seconds more. */
const RETRIES = 10;
const RETRY_PAUSE_MS = 1000;
const REFRESH_DELAY_MS = 80;

export interface RelayHostOptions {
  settings: Settings;
  /** Origin of the application's own pages. */
  appOrigin: string;
  /** The address of the web service. */
  apiBase(): Promise<string>;
  /** The access token of the signed-in user, for the team model. */
  accessToken(): Promise<string | null>;
  retryPauseMs?: number;
}

/** Keeps the agent relay running in this process. What it reports outlasts a pause: subscribe once. */
export class RelayHost {
  /** The relay's state or snapshot may have changed. At most once in 80 ms. */
  readonly refreshes = new Listeners("relay");
  readonly pairingRequests = new Listeners<[PendingPairing]>("relay");
  readonly analyticsEvents = new Listeners<Parameters<HostNotices["onEvent"]>>("relay");
  readonly identities = new Listeners<[userId: string]>("relay");

  #relay: RelayHandle | null = null;
  #error: string | null = null;
  #isPaused = false;
  #isClosed = false;
  /** One for the life of the process: open pages keep using it after a pause. */
  #ownerToken: string | undefined;
  /** Settles when the start, pause or resume under way has ended. Never rejects. */
  #settled: Promise<void> | undefined;
  #refreshTimer: NodeJS.Timeout | undefined;

  constructor(private readonly options: RelayHostOptions) {}

  /** Null while it starts, after a failed start, and while it is paused. */
  get relay(): RelayHandle | null {
    return this.#relay;
  }

  /** Why the last start failed; null once one has succeeded. */
  get error(): string | null {
    return this.#error;
  }

  get isPaused(): boolean {
    return this.#isPaused;
  }

  /** Starts the relay unless that has been done, and resolves when it runs or has been given up. */
  launchRelay(): Promise<void> {
    this.#settled ??= this.#startWithRetries();
    return this.#settled;
  }

  /**
   * The port and token with which the application's own pages reach the relay. After a failed start, each call tries
   * once more.
   */
  async info(): Promise<{ port: number; token: string }> {
    await this.launchRelay();
    if (!this.#relay && !this.#isPaused) {
      this.#settled = this.launchRelay().then(() => this.#startWithRetries(0));
      await this.#settled;
    }
    if (!this.#relay) throw new Error(this.#error ?? "Relay is not running");
    return { port: this.#relay.port, token: this.#relay.ownerToken };
  }

  setRelayPaused(paused: boolean): Promise<void> {
    this.#settled = this.launchRelay().then(async () => {
      if (paused === this.#isPaused) return;
      this.#isPaused = paused;
      await (paused ? this.#stop() : this.#startWithRetries());
      this.scheduleMenuRefresh();
    });
    return this.#settled;
  }

  scheduleMenuRefresh(): void {
    this.#refreshTimer ??= setTimeout(() => {
      this.#refreshTimer = undefined;
      this.refreshes.emit();
    }, REFRESH_DELAY_MS);
  }

  /** Closes the relay for good. It doesn't wait for a running start, which then closes what it has started. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await (this.#isPaused ? this.#settled : this.#stop());
  }

  async #startWithRetries(retries = RETRIES) {
    const isWanted = () => !this.#relay && !this.#isPaused && !this.#isClosed;
    for (let attempt = 0; attempt <= retries && isWanted(); attempt++) {
      if (attempt > 0) await wait(this.options.retryPauseMs ?? RETRY_PAUSE_MS);
      await this.#start();
    }
    if (this.#isClosed) await this.#stop();
    else if (this.#error && retries > 0) console.error("[relay] not started:", this.#error);
    this.scheduleMenuRefresh();
  }

  async #start() {
    try {
      // Loaded late, so that no window waits for it.
      const { startRelay } = await import("../src/relay/server/relayServer");
      this.#relay = await startRelay(await this.#relayOptions());
      this.#ownerToken = this.#relay.ownerToken;
      this.#error = null;
    } catch (error) {
      this.#error = errorMessage(error);
    }
  }

  async #stop() {
    const relay = this.#relay;
    this.#relay = null;
    await relay?.close();
  }

  async #relayOptions(): Promise<RelayOptions> {
    const { settings, appOrigin, accessToken } = this.options;
    // The user's own agents work without the web service, which reports its failure itself.
    const apiBase = await this.options.apiBase().catch(() => null);
    return {
      dataDir: join(settings.userFolder, "relay"),
      version: settings.version,
      origins: [appOrigin, ...(settings.apiBase ? siteOrigins(settings.apiBase) : [])],
      devOrigins: settings.dev,
      ports: settings.relayPorts,
      mock: settings.relayMock,
      mockSetup: settings.relayMockSetup,
      ownerToken: this.#ownerToken,
      team: apiBase ? { url: `${apiBase}/api/relay/messages`, getAuthToken: accessToken } : undefined,
      onChange: () => this.scheduleMenuRefresh(),
      onEvent: (name, params) => this.analyticsEvents.emit(name, params),
      onIdentity: (userId) => this.identities.emit(userId),
      onPairingRequest: (pairing) => this.pairingRequests.emit(pairing),
    };
  }
}
