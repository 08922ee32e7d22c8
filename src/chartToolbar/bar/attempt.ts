/** One item or host query that fails must not take the bar with it. */
export function attempt<T>(read: () => T, fallback: T): T {
  try {
    return read();
  } catch (error) {
    console.error("[format bar] a state could not be read:", error);
    return fallback;
  }
}
