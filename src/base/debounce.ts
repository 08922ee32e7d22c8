export interface Debounced {
  (): void;
  /** Runs a pending call at once; does nothing when none is pending. */
  flush(): void;
}

/** Returns a function that calls `run` once it has not been called itself for `delayMs`. */
export function debounce(run: () => void, delayMs = 300): Debounced {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const flush = () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    run();
  };
  const call = () => {
    clearTimeout(timer);
    timer = setTimeout(flush, delayMs);
  };
  return Object.assign(call, { flush });
}
