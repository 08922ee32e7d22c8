import type { RunConnection, RunErrorCode, RunRequest } from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { followRun } from "./followRun";

export interface AgentRunHooks {
  onStart?(runId: string): void;
  onTool?(name: string): void;
  onText?(text: string): void;
  /** Aborting cancels the run, even before its id is known. The result still waits for the run's end. */
  signal?: AbortSignal;
}

export interface AgentRunResult {
  ok: boolean;
  /** The final answer; empty after a failure. */
  text: string;
  error?: string;
  code?: RunErrorCode;
}

/** One run to its end. Never rejects, and has no time-out of its own. */
export async function runAgentOnce(
  connection: RunConnection,
  request: RunRequest,
  hooks: AgentRunHooks = {},
): Promise<AgentRunResult> {
  try {
    const end = await followRun(connection, request, {
      signal: hooks.signal,
      onStart: ({ runId }) => hooks.onStart?.(runId),
      onEvent(event) {
        if (event.type === "run.tool") hooks.onTool?.(event.name);
        else if (event.type === "run.text") hooks.onText?.(event.text);
      },
    });
    if (end.type === "run.done") return { ok: true, text: end.text };
    return { ok: false, text: "", error: end.message, ...(end.code && { code: end.code }) };
  } catch (error) {
    return { ok: false, text: "", error: errorMessage(error) };
  }
}
