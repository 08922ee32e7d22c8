import type { LocalProviderId, ProviderInfo, SetupJob } from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { COMMAND_MISSING, realSteps, type SetupStep, type SetupSteps } from "./setupSteps";

export interface SetupJobsOptions {
  /** Detects the installed agents anew. */
  detect(): Promise<ProviderInfo[]>;
  onChange(): void;
  onReady?(provider: LocalProviderId): void;
  steps?: Partial<Record<LocalProviderId, SetupSteps>>;
}

/** Installs an agent that is missing and signs it in; one job at a time for each agent. */
export class SetupJobs {
  readonly #jobs = new Map<LocalProviderId, SetupJob>();
  readonly #running = new Map<LocalProviderId, AbortController>();

  constructor(private readonly options: SetupJobsOptions) {}

  get(provider: LocalProviderId): SetupJob {
    return this.#jobs.get(provider) ?? { provider, phase: "idle" };
  }

  running(provider: LocalProviderId): boolean {
    return this.#running.has(provider);
  }

  start(provider: LocalProviderId): SetupJob {
    if (this.running(provider)) throw new Error("running");
    const controller = new AbortController();
    this.#running.set(provider, controller);
    this.#record({ provider, phase: "installing" });
    void this.#run(provider, controller.signal);
    return this.get(provider);
  }

  cancel(provider: LocalProviderId): void {
    this.#running.get(provider)?.abort();
  }

  closeAll(): void {
    for (const controller of this.#running.values()) controller.abort();
  }

  async #run(provider: LocalProviderId, signal: AbortSignal) {
    const error = await this.#setUp(provider, signal).catch(errorMessage);
    this.#running.delete(provider);
    if (error === undefined) {
      this.#record({ provider, phase: "done" });
      this.options.onReady?.(provider);
    } else this.#record(signal.aborted ? { provider, phase: "idle" } : { provider, phase: "failed", error });
  }

  async #setUp(provider: LocalProviderId, signal: AbortSignal): Promise<undefined> {
    const steps = this.options.steps?.[provider] ?? realSteps(provider);
    const detect = async () => (await this.options.detect()).find(({ id }) => id === provider);
    const perform = async (step: SetupStep, onLine: (line: string) => void) => {
      signal.throwIfAborted();
      const error = await step({ onLine, signal });
      if (error !== undefined) throw new Error(error);
      return detect();
    };

    let agent = await detect();
    if (!agent?.installed) {
      agent = await perform(steps.install, (line) => this.#record({ provider, phase: "installing", line }));
      if (!agent?.installed) throw new Error(COMMAND_MISSING);
    }
    if (agent.loggedIn) return;
    this.#record({ provider, phase: "signing-in" });
    agent = await perform(steps.signIn, () => undefined);
    if (!agent?.loggedIn) throw new Error("Sign-in did not finish");
  }

  #record(job: SetupJob) {
    this.#jobs.set(job.provider, job);
    this.options.onChange();
  }
}
