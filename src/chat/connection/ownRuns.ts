/** The runs that a relay client has started and not seen end. A run's events can overtake the reply that names it. */
export class OwnRuns {
  readonly #running = new Set<string>();
  /** Runs that ended while a start was in flight. */
  readonly #endedEarly = new Set<string>();
  readonly #cancelled = new Set<string>();
  #startsInFlight = 0;

  async track<Handle extends { runId: string }>(start: () => Promise<Handle>): Promise<Handle> {
    this.#startsInFlight++;
    try {
      const handle = await start();
      if (!this.#endedEarly.has(handle.runId)) this.#running.add(handle.runId);
      return handle;
    } finally {
      if (--this.#startsInFlight === 0) this.#endedEarly.clear();
    }
  }

  /** While a start is in flight, any run may turn out to be ours. */
  mayOwn(runId: string): boolean {
    return this.#startsInFlight > 0 || this.#running.has(runId);
  }

  cancel(runId: string): void {
    if (this.#running.has(runId)) this.#cancelled.add(runId);
  }

  /** Until its end has arrived. */
  isCancelled(runId: string): boolean {
    return this.#cancelled.has(runId);
  }

  end(runId: string): void {
    this.#cancelled.delete(runId);
    if (!this.#running.delete(runId) && this.#startsInFlight > 0) this.#endedEarly.add(runId);
  }

  ids(): string[] {
    return [...this.#running];
  }
}
