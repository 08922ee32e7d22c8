/*
 * Keeps pairing requests in memory from the first call to the fetched token. The client calls add
 * and then asks pairState repeatedly, which holds each call until something changes or its wait
 * ends. The user's decision arrives through resolvePairing, and sweep expires and later forgets
 * old requests. State changes go through #settle, which wakes the waiting calls.
 */
import { randomBytes, randomUUID } from "node:crypto";
import type { PairingState, PairingStatus, PendingPairing } from "../../agent/protocol";
import { clamp } from "../../base/clamp";
import { HttpError } from "../httpError";
import { asText, type Fields } from "../outsideData";
import { newToken } from "../tokens";
import { parseSurface } from "./clients";
import { ParkedPolls, POLL_WAIT_MS } from "./longPolls";
import type { HostNotices } from "./relayOptions";
import type { RelayState } from "./stateFile";

/** How long a request waits for the user, and how long after that its outcome can be fetched. */
const PAIR_TTL_MS = 5 * 60_000;
/**
 * Counts only requests that still await a decision, so settled or expired ones don't block new
 * ones.
 */
const MAX_PENDING_PAIRINGS = 10;
const MAX_NAME_LENGTH = 80;

interface PairingRecord {
  readonly request: PendingPairing;
  readonly expiresAt: number;
  readonly polls: ParkedPolls;
  state: PairingState;
  /** Set from the approval on, while the state stays pending until the token is saved. */
  token?: string;
}

/** An outside client requests access, the user decides on the desktop, and the client fetches its token. */
export class Pairings {
  readonly #byId = new Map<string, PairingRecord>();

  constructor(
    private readonly state: RelayState,
    private readonly notices: HostNotices,
  ) {}

  pendingPairings(): PendingPairing[] {
    return [...this.#byId.values()].filter(awaitsDecision).map(({ request }) => request);
  }

  add({ surface, clientName }: Fields, origin = "local"): PendingPairing {
    // The code always has four digits: a random 12345 gives "2345", and 42 gives "0042".
    const request = {
      pairingId: randomUUID(),
      code: String(randomBytes(2).readUInt16BE() % 10_000).padStart(4, "0"),
      clientName: asText(clientName ?? "Plovinta").slice(0, MAX_NAME_LENGTH),
      surface: parseSurface(surface),
      origin,
      createdAt: new Date().toISOString(),
    };
    if (this.pendingPairings().length >= MAX_PENDING_PAIRINGS)
      throw new HttpError(429, "Too many pending pairing requests");
    const expiresAt = Date.now() + PAIR_TTL_MS;
    this.#byId.set(request.pairingId, { request, expiresAt, polls: new ParkedPolls(), state: "pending" });
    this.notices.onChange();
    return request;
  }

  async pairState(pairingId: string, connectionLost: AbortSignal): Promise<PairingStatus> {
    const pairing = this.#byId.get(pairingId);
    if (!pairing) throw new HttpError(404, "No such pairing");
    if (pairing.state === "pending") {
      // Waits for the shorter of 25 seconds and the time left. With 8 seconds left it wakes after
      // 8, and the next line settles the request as expired. After a full wait the reply can still
      // be "pending", and the client asks again.
      await pairing.polls.park(clamp(pairing.expiresAt - Date.now(), 0, POLL_WAIT_MS), connectionLost);
      this.#expireIfDue(pairing);
    }
    return { status: pairing.state, ...(pairing.state === "approved" && { token: pairing.token }) };
  }

  async resolvePairing(pairingId: string, approve: boolean): Promise<void> {
    const pairing = this.#byId.get(pairingId);
    if (!pairing || !awaitsDecision(pairing)) throw new HttpError(404, "No pending pairing");
    if (!approve) return this.#settle(pairing, "denied");

    const { clientName, surface } = pairing.request;
    const token = newToken();
    // Set before the save, so that meanwhile a second decision is refused and the request can't
    // expire. pairState goes on reporting "pending", without the token.
    pairing.token = token;
    this.state.paired.set(token, { token, clientName, surface, createdAt: new Date().toISOString() });
    try {
      await this.state.save();
    } catch (error) {
      // Undoes both steps, so that no unsaved token stays paired and the user can decide again
      // while time is left.
      pairing.token = undefined;
      this.state.paired.delete(token);
      throw error;
    }
    this.#settle(pairing, "approved");
    this.notices.onEvent("relay_paired", { client_surface: surface });
  }

  sweep(): void {
    for (const [id, pairing] of this.#byId) {
      this.#expireIfDue(pairing);
      // A request is forgotten ten minutes after it was made: five to decide and five to fetch the
      // outcome.
      if (Date.now() - pairing.expiresAt > PAIR_TTL_MS) this.#byId.delete(id);
    }
  }

  /**
   * Changes no state; each waiting call returns early with the status it finds.
   */
  wakeAll(): void {
    for (const { polls } of this.#byId.values()) polls.wake();
  }

  #expireIfDue(pairing: PairingRecord) {
    if (isUndecided(pairing) && Date.now() >= pairing.expiresAt) this.#settle(pairing, "expired");
  }

  #settle(pairing: PairingRecord, state: PairingState) {
    pairing.state = state;
    pairing.polls.wake();
    this.notices.onChange();
  }
}

function isUndecided({ state, token }: PairingRecord): boolean {
  return state === "pending" && token === undefined;
}

/**
 * Also looks at the clock, so an overdue request is refused even before it has been marked as
 * expired.
 */
function awaitsDecision(pairing: PairingRecord): boolean {
  return isUndecided(pairing) && Date.now() < pairing.expiresAt;
}
