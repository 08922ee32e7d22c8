/** A value that is loaded with its first use. */
export interface OnDemand<T> {
  /** Undefined until it is loaded. */
  readonly loaded: T | undefined;
  /** Runs at once when it is loaded, else after loading, unless `signal` has been aborted by then. */
  use(signal: AbortSignal, run: (value: T) => void): void;
}

/** After a failure, the next use tries again. */
export function onDemand<T>(load: () => Promise<T>, onFailure: (error: unknown) => void): OnDemand<T> {
  let loaded: T | undefined;
  let loading: Promise<void> | undefined;
  const start = async () => {
    try {
      loaded = await load();
    } catch (error) {
      onFailure(error);
    }
  };
  return {
    get loaded() {
      return loaded;
    },
    use(signal, run) {
      if (loaded) return run(loaded);
      loading ??= start().finally(() => {
        loading = undefined;
      });
      void loading.then(() => loaded && !signal.aborted && run(loaded));
    },
  };
}
