/** Adds a listener and answers how to remove it. */
export function added<T>(listeners: Set<T>, listener: T): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** One listener's failure keeps neither the others nor the caller from going on. */
export function tell<T>(listeners: Iterable<T>, call: (listener: T) => void): void {
  for (const listener of [...listeners]) {
    try {
      call(listener);
    } catch (error) {
      console.error("[cloud] a listener failed:", error);
    }
  }
}
