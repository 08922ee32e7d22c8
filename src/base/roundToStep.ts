/** The nearest multiple of `step`, without the tail that 3 × 0.1 has in binary. */
export const roundToStep = (value: number, step: number) =>
  Number((Math.round(value / step) * step).toPrecision(12));
