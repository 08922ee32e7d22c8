import { Listeners } from "../../base/listeners";
import type { DesktopRelay } from "../../platform/desktopBridge";
import { type RelayReply, relayRequest } from "../connection/relayRequest";

export const NOT_RUNNING_MESSAGE = "Plovinta is not running";
const REQUEST_TIMEOUT_MS = 8_000;

/** The desktop application's way to the routes that only the relay's owner may use. */
export class OwnerAccess {
  /** Emitted when the relay is found, lost or found again. */
  readonly changes = new Listeners<[{ isBack: boolean }]>("agent setup");
  /** Undefined until the desktop process has replied, null while it runs no relay. */
  #port: number | null | undefined;
  #wasKnown = false;

  constructor(readonly desktopRelay: DesktopRelay | null) {
    if (!desktopRelay) this.#port = null;
  }

  get isKnown(): boolean {
    return typeof this.#port === "number";
  }

  /** The desktop process replies only after its relay has started. */
  get isPending(): boolean {
    return this.#port === undefined;
  }

  get wasLost(): boolean {
    return this.#wasKnown && !this.isKnown;
  }

  /** Null when no reply came. */
  async request(
    method: string,
    path: string,
    body?: object,
    timeoutMs = REQUEST_TIMEOUT_MS,
  ): Promise<RelayReply | null> {
    // Read each time: during a pause another program may take the port, and must not get the token.
    const access = await this.read();
    return access && relayRequest({ method, path, body, timeoutMs, ...access }).catch(() => null);
  }

  async read(): Promise<{ port: number; token: string } | null> {
    const access = (await this.desktopRelay?.info().catch(() => null)) ?? null;
    const [before, port] = [this.#port, access?.port ?? null];
    this.#port = port;
    this.#wasKnown ||= this.isKnown;
    if (port !== before) this.changes.emit({ isBack: this.isKnown && before !== undefined });
    return access;
  }
}
