import type { LocalProviderId } from "../../agent/protocol";
import { oneAtATime } from "../../base/oneAtATime";
import { NOT_RUNNING_MESSAGE } from "./ownerAccess";
import { readJob, type ShownJob } from "./ownerReplies";
import type { SetupContext } from "./setupContext";

const AGENTS: readonly LocalProviderId[] = ["claude", "codex"];
const POLL_MS = 1_000;

export function isRunning(job: ShownJob | undefined): boolean {
  return job?.phase === "installing" || job?.phase === "signing-in";
}

/** Starts the relay's jobs that install an agent and sign it in, and follows them while they run. */
export class SetupJobs {
  readonly #jobs = new Map<LocalProviderId, ShownJob>();
  readonly #poll = oneAtATime(() => this.#update(AGENTS.filter((id) => isRunning(this.#jobs.get(id)))));
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly context: SetupContext) {
    context.signal.addEventListener("abort", () => clearInterval(this.#timer));
  }

  get(id: LocalProviderId): ShownJob | undefined {
    return this.#jobs.get(id);
  }

  /** Takes up the jobs that were started before this panel. */
  load(): Promise<void> {
    return this.#update(AGENTS);
  }

  start(id: LocalProviderId): Promise<void> {
    return this.#post(id, `/v1/setup/${id}`);
  }

  cancel(id: LocalProviderId): Promise<void> {
    return this.#post(id, `/v1/setup/${id}/cancel`);
  }

  async #post(id: LocalProviderId, path: string) {
    const reply = await this.context.owner.request("POST", path, {});
    const failure: ShownJob = { phase: "failed", error: reply ? "Could not start" : NOT_RUNNING_MESSAGE };
    this.#jobs.set(id, readJob(reply) ?? (reply?.status === 409 ? { phase: "installing" } : failure));
    this.#show();
  }

  async #update(ids: readonly LocalProviderId[]) {
    const { owner, connection } = this.context;
    for (const id of ids) {
      const before = this.#jobs.get(id);
      const job = readJob(await owner.request("GET", `/v1/setup/${id}`));
      if (!job) continue;
      // Before the job is shown, so that its button doesn't come back for a moment. One that failed or
      // was cancelled may still have installed the agent.
      if (before && job.phase !== before.phase) await connection?.refreshStatus(true);
      if (this.#jobs.get(id) === before) this.#jobs.set(id, job);
    }
    this.#show();
  }

  #show() {
    const { signal, render } = this.context;
    if (!signal.aborted && [...this.#jobs.values()].some(isRunning))
      this.#timer ??= setInterval(() => void this.#poll(), POLL_MS);
    else {
      clearInterval(this.#timer);
      this.#timer = undefined;
    }
    render();
  }
}
