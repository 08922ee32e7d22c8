interface SyncRetryOptions {
  run(): void;
  isOnline(): boolean;
  /** Delay before the n-th retry, n from 0. */
  backoffMs(n: number): number;
  signal: AbortSignal;
}

export interface SyncRetry {
  /** Runs the work again after a pause, which grows until `reset`. */
  later(): void;
  reset(): void;
}

export function createRetry({ run, isOnline, backoffMs, signal }: SyncRetryOptions): SyncRetry {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let retries = 0;
  signal.addEventListener("abort", () => clearTimeout(timer));

  function later() {
    if (timer !== undefined || signal.aborted) return;
    timer = setTimeout(() => {
      timer = undefined;
      if (isOnline()) run();
      else later();
    }, backoffMs(retries++));
  }

  return {
    later,
    reset() {
      retries = 0;
    },
  };
}
