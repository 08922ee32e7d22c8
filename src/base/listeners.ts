/** A set of listeners. If one throws, the error is logged, and the others and the caller continue. */
export class Listeners<Args extends unknown[] = []> {
  readonly #listeners = new Set<(...args: Args) => void>();
  readonly #logTag: string;

  constructor(logTag: string) {
    this.#logTag = logTag;
  }

  get size(): number {
    return this.#listeners.size;
  }

  /** Returns the function that unsubscribes; so does aborting `signal`. */
  add(listener: (...args: Args) => void, signal?: AbortSignal): () => void {
    const remove = () => {
      this.#listeners.delete(listener);
      signal?.removeEventListener("abort", remove);
    };
    if (signal?.aborted) return remove;
    this.#listeners.add(listener);
    signal?.addEventListener("abort", remove);
    return remove;
  }

  /** Calls those that are subscribed now, in the order in which they subscribed. */
  emit(...args: Args): void {
    for (const listener of [...this.#listeners]) {
      try {
        if (this.#listeners.has(listener)) listener(...args);
      } catch (error) {
        console.error(`[${this.#logTag}] a listener failed:`, error);
      }
    }
  }

  clear(): void {
    this.#listeners.clear();
  }
}
