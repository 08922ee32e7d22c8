import { whenAborted } from "../whenAborted";

export const POLL_WAIT_MS = 25_000;

/** Requests that wait for a change. Each reads the state anew when it wakes. */
export class ParkedPolls {
  readonly #wakers = new Set<() => void>();

  get isEmpty(): boolean {
    return this.#wakers.size === 0;
  }

  async park(limitMs: number, connectionLost: AbortSignal): Promise<void> {
    let wake!: () => void;
    const woken = new Promise<void>((resolve) => (wake = resolve));
    const timer = setTimeout(wake, limitMs);
    const unsubscribe = whenAborted(connectionLost, wake);
    this.#wakers.add(wake);
    await woken;
    this.#wakers.delete(wake);
    unsubscribe();
    clearTimeout(timer);
  }

  wake(): void {
    for (const wake of this.#wakers) wake();
  }
}
