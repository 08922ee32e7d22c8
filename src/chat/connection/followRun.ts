import type { RunConnection, RunEvent, RunHandle, RunRequest } from "../../agent/protocol";

export type RunEnd = Extract<RunEvent, { type: "run.done" | "run.error" }>;

export interface RunFollower {
  onStart?(handle: RunHandle): void;
  /** Hears this run's events in order, the last one included, and none before `onStart`. */
  onEvent?(event: RunEvent): void;
  /** Aborting cancels the run: at once, or as soon as its id is known. */
  signal?: AbortSignal;
}

/** Starts a run and resolves with its last event. Rejects when the run can't be started. */
export async function followRun(
  connection: RunConnection,
  request: RunRequest,
  { onStart, onEvent, signal }: RunFollower,
): Promise<RunEnd> {
  // Events can overtake the reply that names the run.
  const early: RunEvent[] = [];
  let receive = (event: RunEvent) => void early.push(event);
  const unsubscribe = connection.on((event) => "runId" in event && receive(event));
  const following = new AbortController();
  try {
    const handle = await connection.startRun(request);
    const cancel = () => void connection.cancel(handle.runId);
    onStart?.(handle);
    return await new Promise<RunEnd>((resolve) => {
      receive = (event) => {
        if (event.runId !== handle.runId || following.signal.aborted) return;
        if (event.type === "run.done" || event.type === "run.error") {
          following.abort();
          resolve(event);
        }
        onEvent?.(event);
      };
      for (const event of early) receive(event);
      if (following.signal.aborted) return;
      if (signal?.aborted) cancel();
      else signal?.addEventListener("abort", cancel, { signal: following.signal });
    });
  } finally {
    unsubscribe();
  }
}
