/** Waits a moment when much time has passed without one, so that the page can draw and answer. */
export function createPause(busyMs = 16, endTask = nextTask): () => Promise<void> {
  let last = performance.now();
  return async () => {
    if (performance.now() - last < busyMs) return;
    await endTask();
    last = performance.now();
  };
}

/** Ends the running task, so that the page can draw and answer. */
export const nextTask = () => new Promise<void>((resume) => setTimeout(resume));
