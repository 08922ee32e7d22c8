/** Waits a moment when much time has passed without one, so that the page can draw and answer. */
export function createPause(): () => Promise<void> {
  let last = performance.now();
  return async () => {
    if (performance.now() - last < 16) return;
    await new Promise((resume) => setTimeout(resume));
    last = performance.now();
  };
}
