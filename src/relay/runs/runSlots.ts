import { whenAborted } from "../whenAborted";

const MAX_CLI_RUNS = 4;

/** Lets a few agents work at once; the others wait, first come first served. */
export class RunSlots {
  #taken = 0;
  readonly #waiting = new Set<() => void>();

  get isFull(): boolean {
    return this.#taken >= MAX_CLI_RUNS;
  }

  /** Runs `work` in a slot. Rejects, without having taken one, when the signal aborts during the wait. */
  async use<T>(signal: AbortSignal, work: () => Promise<T>): Promise<T> {
    if (this.isFull) await this.#awaitTurn(signal);
    else this.#taken++;
    try {
      return await work();
    } finally {
      // Handed on directly, so that a newcomer can't slip in between.
      const [next] = this.#waiting;
      if (next) next();
      else this.#taken--;
    }
  }

  #awaitTurn(signal: AbortSignal): Promise<void> {
    return new Promise((resolve, reject) => {
      const admit = () => {
        this.#waiting.delete(admit);
        unsubscribe();
        resolve();
      };
      this.#waiting.add(admit);
      const unsubscribe = whenAborted(signal, () => {
        this.#waiting.delete(admit);
        reject(signal.reason);
      });
    });
  }
}
