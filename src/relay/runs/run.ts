import { randomUUID } from "node:crypto";
import { setMaxListeners } from "node:events";
import type { ProviderId, RunEventBody, RunSummary } from "../../agent/protocol";
import type { Client } from "../server/clients";
import { newToken } from "../tokens";
import { whenAborted } from "../whenAborted";

const ACTIVITY_LENGTH = 90;

type WithoutRunId<Event> = Event extends unknown ? Omit<Event, "runId"> : never;
type RunNews = WithoutRunId<RunEventBody>;
export type LastEvent = Extract<RunNews, { type: "run.done" | "run.error" }>;

/** One run from its acceptance to its last event: its token, its signal, and its events for the client. */
export class Run {
  readonly id = randomUUID();
  /** Opens this run's MCP endpoint, and nothing else. */
  readonly token = newToken();
  readonly startedAt = Date.now();
  /** Null until it is chosen. */
  provider: ProviderId | null = null;
  /** Time from the call of the provider to its first text. */
  ttftMs: number | undefined;
  /** Why the signal was aborted, if that was during the run. */
  stoppedBy: "cancel" | "timeout" | undefined;
  readonly #abort = new AbortController();
  readonly #unwatchClient: () => void;
  #activity = "Starting";
  #calledAt = 0;
  #hasEnded = false;

  constructor(
    readonly client: Client,
    readonly threadId: string,
    private readonly onChange: () => void,
  ) {
    setMaxListeners(0, this.signal);
    this.#unwatchClient = whenAborted(client.gone, () => this.cancel());
  }

  /** Aborted when the run ends in any way, which stops its agent and ends its open tool calls. */
  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  cancel(): void {
    this.stoppedBy = "cancel";
    this.#abort.abort();
  }

  timeOut(): void {
    this.stoppedBy ??= "timeout";
    this.#abort.abort();
  }

  emit(event: RunNews): void {
    if (!this.#hasEnded) this.client.push({ ...event, runId: this.id });
  }

  setActivity(activity: string): void {
    if (activity === this.#activity) return;
    this.#activity = activity;
    this.onChange();
  }

  noteProviderCall(): void {
    this.#calledAt = Date.now();
    this.setActivity("Starting");
  }

  emitText(text: string): void {
    if (this.ttftMs === undefined) {
      this.ttftMs = Date.now() - this.#calledAt;
      this.onChange();
    }
    const piece = text.trim();
    if (piece)
      this.setActivity(
        piece
          .slice(piece.lastIndexOf("\n") + 1)
          .trim()
          .slice(0, ACTIVITY_LENGTH),
      );
    this.emit({ type: "run.text", text });
  }

  emitTool(callId: string, name: string, args: unknown): void {
    this.setActivity(humanTool(name));
    this.emit({ type: "run.tool", callId, name, args });
  }

  /** Open tool calls get their results first, and nothing follows the last event. */
  end(event: LastEvent): void {
    this.#unwatchClient();
    this.#abort.abort();
    this.emit(event);
    this.#hasEnded = true;
  }

  summary(): RunSummary {
    const { id, provider, startedAt, ttftMs } = this;
    const { surface, label, gone } = this.client;
    return {
      id,
      surface,
      clientLabel: gone.aborted ? surface : label,
      provider,
      startedAt,
      activity: this.#activity,
      ttftMs,
    };
  }
}

/** "mcp__plovinta__add_chart" reads "Add chart". */
function humanTool(name: string): string {
  const words = name
    .replace(/^mcp__[^_]+__/, "")
    .replaceAll("_", " ")
    .trim();
  return words ? words[0].toUpperCase() + words.slice(1) : "Working";
}
