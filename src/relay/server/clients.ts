import { randomUUID } from "node:crypto";
import { setMaxListeners } from "node:events";
import {
  AGENT_SURFACES,
  type AgentSurface,
  type PollReply,
  type RelayEvent,
  type RelayEventBody,
} from "../../agent/protocol";
import { listOf } from "../../base/fieldsOf";
import { HttpError } from "../httpError";
import { asText, type Fields, oneOf } from "../outsideData";
import { safeEqual } from "../tokens";
import { whenAborted } from "../whenAborted";
import { ParkedPolls, POLL_WAIT_MS } from "./longPolls";

const QUEUE_KEEP = 500;
const CLIENT_IDLE_MS = 90_000;
const POLL_LOST_MS = 10_000;

/** A registered page or add-on, with its queue of events. */
export class Client {
  readonly id = randomUUID();
  readonly surface: AgentSurface;
  readonly label: string;
  /** Services that it provides to other clients, through dispatch. */
  readonly capabilities: readonly string[];
  readonly #polls = new ParkedPolls();
  readonly #connection = new AbortController();
  readonly #queue: RelayEvent[] = [];
  #seq = 0;
  /** Events up to this one have left in a reply, and stay as they are. */
  #lastSent = 0;
  #lastSeen = Date.now();
  #pollLostAt: number | undefined;

  constructor(
    { surface, label, capabilities }: Fields,
    readonly token: string,
  ) {
    this.surface = parseSurface(surface);
    this.label = asText(label ?? this.surface);
    this.capabilities = listOf(capabilities).map(asText);
    setMaxListeners(0, this.gone);
  }

  /** Aborts when the client is dropped or the relay closes; its runs and dispatches end with it. */
  get gone(): AbortSignal {
    return this.#connection.signal;
  }

  push(event: RelayEventBody): void {
    if (this.gone.aborted) return;
    const last = this.#queue.at(-1);
    // Waiting text is joined to one event. Otherwise fast text would push older events out of the queue before a busy
    // page has read them.
    const isWaiting = last?.type === "run.text" && last.seq > this.#lastSent;
    if (isWaiting && event.type === "run.text" && event.runId === last.runId) last.text += event.text;
    else this.#queue.push({ ...event, seq: ++this.#seq });
    if (this.#queue.length > QUEUE_KEEP) this.#queue.shift();
    this.#polls.wake();
  }

  /** Doesn't remove events, so that a client whose reply was lost gets them again. */
  async poll(since: number, connectionLost: AbortSignal): Promise<PollReply> {
    this.#lastSeen = Date.now();
    this.#pollLostAt = undefined;
    if (this.#seq <= since) await this.#polls.park(POLL_WAIT_MS, connectionLost);
    this.#lastSeen = Date.now();
    whenAborted(connectionLost, () => {
      if (this.#polls.isEmpty) this.#pollLostAt = Date.now();
    });
    const events = this.#queue.filter(({ seq }) => seq > since);
    this.#lastSent = this.#seq;
    return { events, next: events.at(-1)?.seq ?? since };
  }

  /** A waiting poll proves that the client exists, however long the machine has slept. */
  hasVanished(now: number): boolean {
    const isSilent = now - this.#lastSeen > CLIENT_IDLE_MS || now - (this.#pollLostAt ?? now) > POLL_LOST_MS;
    return isSilent && this.#polls.isEmpty;
  }

  disconnect(): void {
    this.#connection.abort();
    this.#polls.wake();
  }
}

export class Clients {
  readonly #byId = new Map<string, Client>();

  constructor(private readonly onChange: () => void) {}

  /** Sorted by registration. */
  all(): Client[] {
    return [...this.#byId.values()];
  }

  get(id: string): Client | undefined {
    return this.#byId.get(id);
  }

  /** Throws the same error for a client of another token as for an unknown one. */
  ownClient(id: string, token: string): Client {
    const client = this.#byId.get(id);
    if (!client || !safeEqual(client.token, token)) throw new HttpError(404, "No such client");
    return client;
  }

  add(client: Client): void {
    this.#byId.set(client.id, client);
  }

  dropClient(client: Client): void {
    this.#byId.delete(client.id);
    client.disconnect();
    this.onChange();
  }

  sweep(): void {
    for (const client of this.all()) if (client.hasVanished(Date.now())) this.dropClient(client);
  }
}

export function parseSurface(value: unknown): AgentSurface {
  const surface = oneOf(AGENT_SURFACES, value);
  if (!surface) throw new HttpError(400, "surface must be studio, slides, docs or sheets");
  return surface;
}
