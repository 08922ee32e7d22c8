/** Where the limits contradict each other, the lower one wins. */
export const clamp = (value: number, low: number, high: number): number =>
  Math.max(low, Math.min(high, value));

/** Whatever isn't finite gives 0. */
export const clamp01 = (value: number): number => (Number.isFinite(value) ? clamp(value, 0, 1) : 0);
