// Tools live in the clients. A call travels there as an "action" event, and waits for the result to be posted back.
import { randomUUID } from "node:crypto";
import { type ActionResult, type ContentPart, resultSummary } from "../../agent/tools/toolTypes";
import { fieldsOf, listOf } from "../../base/fieldsOf";
import { HttpError } from "../httpError";
import { asText } from "../outsideData";
import type { Client } from "../server/clients";
import type { Run } from "./run";

const ACTION_TIMEOUT_MS = 3 * 60_000;
const DISPATCH_TIMEOUT_MS = 5 * 60_000;

const TIMED_OUT = "Timed out waiting for Plovinta to run the tool";
const RUN_CANCELLED = "Run cancelled";
const WINDOW_GONE = "The Plovinta window that started this run is no longer connected";
const CLIENT_GONE = "The Plovinta client disconnected";

export interface PendingAction {
  readonly clientId: string;
  /** Takes the body that the client has posted. If it isn't a result, throws and keeps the action open. */
  answer(body: unknown): void;
}

interface Wait {
  timeoutMs: number;
  /** Ends the wait with `abortError`. */
  signal: AbortSignal;
  abortError: string;
  onResult(result: ActionResult): void;
}

export class Actions {
  readonly #pending = new Map<string, PendingAction>();

  get(actionId: string): PendingAction | undefined {
    return this.#pending.get(actionId);
  }

  /** Has the run's client perform a tool, and announces the call and its result among the run's events. */
  async callTool(run: Run, tool: string, args: unknown): Promise<ActionResult> {
    if (run.client.gone.aborted) return { ok: false, error: WINDOW_GONE };
    if (run.signal.aborted) return { ok: false, error: RUN_CANCELLED };
    const callId = randomUUID();
    run.emitTool(callId, tool, args);
    return new Promise((resolve) => {
      this.#awaitAction(callId, run.client, {
        timeoutMs: ACTION_TIMEOUT_MS,
        signal: run.signal,
        abortError: RUN_CANCELLED,
        onResult(result) {
          run.emit({ type: "run.tool_result", callId, ok: result.ok, summary: resultSummary(result) });
          resolve(result);
        },
      });
      run.client.push({ type: "action", runId: run.id, actionId: callId, tool, args });
    });
  }

  /** Has the first client that offers a capability perform a tool for another. */
  dispatch(body: unknown, clients: readonly Client[]): Promise<ActionResult> {
    const { capability, tool, args } = fieldsOf(body);
    if (typeof capability !== "string" || typeof tool !== "string")
      throw new HttpError(400, "capability and tool required");
    const target = clients.find(({ capabilities }) => capabilities.includes(capability));
    if (!target) throw new HttpError(404, "No connected client offers that capability");
    const actionId = randomUUID();
    return new Promise((onResult) => {
      const wait = { timeoutMs: DISPATCH_TIMEOUT_MS, signal: target.gone, abortError: CLIENT_GONE, onResult };
      this.#awaitAction(actionId, target, wait);
      target.push({ type: "action", runId: `dispatch-${actionId}`, actionId, tool, args });
    });
  }

  #awaitAction(actionId: string, client: Client, { timeoutMs, signal, abortError, onResult }: Wait) {
    const settle = (result: ActionResult) => {
      clearTimeout(timer);
      signal.removeEventListener("abort", abort);
      this.#pending.delete(actionId);
      onResult(result);
    };
    const abort = () => settle({ ok: false, error: abortError });
    const timer = setTimeout(() => settle({ ok: false, error: TIMED_OUT }), timeoutMs);
    signal.addEventListener("abort", abort);
    this.#pending.set(actionId, { clientId: client.id, answer: (body) => settle(parseActionResult(body)) });
  }
}

/** Further fields are kept: the result of a dispatch is parsed by the client that asked for it. */
function parseActionResult(body: unknown): ActionResult {
  const fields = fieldsOf(body);
  if (typeof fields.ok !== "boolean") throw new HttpError(400, "Body must be an ActionResult");
  return fields.ok
    ? { ...fields, ok: true, content: listOf(fields.content).filter(isContentPart) }
    : { ...fields, ok: false, error: asText(fields.error) };
}

function isContentPart(part: unknown): part is ContentPart {
  const { type, text, data } = fieldsOf(part);
  return (type === "text" && typeof text === "string") || (type === "image" && typeof data === "string");
}
