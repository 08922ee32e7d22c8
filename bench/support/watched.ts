/** How long the work takes, and how long the page was busy at a stretch. Below 50 ms the browser doesn't say. */
export async function watched<T>(
  work: () => Promise<T>,
): Promise<{ result: T; ms: number; longestMs: number }> {
  let longestMs = 50;
  const observer = new PerformanceObserver((list) => {
    longestMs = Math.max(longestMs, ...list.getEntries().map(({ duration }) => duration));
  });
  // Lets the browser clean up after earlier work.
  await new Promise((resolve) => setTimeout(resolve, 500));
  observer.observe({ type: "longtask" });
  const start = performance.now();
  const result = await work();
  const ms = performance.now() - start;
  // The last long task is reported with a delay.
  await new Promise((resolve) => setTimeout(resolve, 100));
  observer.disconnect();
  return { result, ms, longestMs };
}
