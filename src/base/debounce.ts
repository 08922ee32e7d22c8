export interface Debounced {
  (): void;
  /** Runs a pending call at once; does nothing when none is pending. */
  flush(): void;
}

/**
 * Returns a function that calls `run` once it has not been called itself for `delayMs`, or at the latest after
 * `longestMs` of calls without such a pause.
 */
export function debounce(run: () => void, delayMs = 300, longestMs = Number.POSITIVE_INFINITY): Debounced {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latestAt = 0;
  const flush = () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    run();
  };
  const call = () => {
    if (timer === undefined) latestAt = Date.now() + longestMs;
    clearTimeout(timer);
    timer = setTimeout(flush, Math.min(delayMs, latestAt - Date.now()));
  };
  return Object.assign(call, { flush });
}
