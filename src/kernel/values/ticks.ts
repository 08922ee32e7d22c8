export const TICK_OVERHEAD_PX = 40;
const TICK_SPACING_PX = 40;
const MIN_TICK_COUNT = 3;
const MAX_TICK_COUNT = 8;

/** No axis has more ticks: a tiny step would otherwise stop the page. */
const MAX_MULTIPLES = 1000;

/** How many ticks an axis of this length should have. */
export function tickCountForLength(
  lengthPx: number,
  { overheadPx = TICK_OVERHEAD_PX, targetSpacingPx = TICK_SPACING_PX } = {},
): number {
  const count = Math.round(Math.max(0, lengthPx - overheadPx) / targetSpacingPx);
  return Math.min(MAX_TICK_COUNT, Math.max(MIN_TICK_COUNT, count));
}

/**
 * The nice step at or below a raw one. With `integer`, ticks times `scale` are whole numbers: `scale` is 100
 * where a share of 1 is printed as 100 %.
 */
export function niceStep(raw: number, integer = false, scale = 1): number {
  const power = 10 ** Math.floor(Math.log10(raw));
  const mantissa = raw / power;
  const nice = mantissa >= 5 ? 5 : mantissa >= 2.5 ? 2.5 : mantissa >= 2 ? 2 : 1;
  if (!integer) return nice * power;
  const isBroken = nice === 2.5 && !Number.isInteger(round12(2.5 * power * scale));
  const whole = isBroken ? (mantissa >= Math.sqrt(10) ? 5 : 2) : nice;
  return Math.max(whole * power, 1 / scale);
}

/** About `count` round values from lo to hi; lo alone where the range holds none. */
export function niceTicks(lo: number, hi: number, count = 5, integer = false, scale = 1): number[] {
  const ticks = stepMultiples(lo, hi, niceStep((hi - lo) / Math.max(1, count), integer, scale));
  return ticks?.length ? ticks : [lo];
}

/** The multiples of a fixed step, or nothing when the step can't be used: then the caller takes its own. */
export function stepMultiples(lo: number, hi: number, step: number): number[] | undefined {
  if (!(step > 0) || !Number.isFinite(hi - lo)) return undefined;
  const first = Math.ceil(lo / step - 1e-9);
  const last = Math.floor(hi / step + 1e-9);
  if (!(last - first < MAX_MULTIPLES)) return undefined;
  const result: number[] = [];
  for (let k = first; k <= last; k++) result.push(round12(k * step));
  return result;
}

/** Widens a range to whole steps. */
export function snapDomainToStep(lo: number, hi: number, step: number): [number, number] {
  if (!(step > 0) || lo === hi) return [lo, hi];
  const from = round12(Math.floor(lo / step + 1e-9) * step);
  return [from, round12(Math.ceil(hi / step - 1e-9) * step)];
}

/** The smallest of 1, 2, 5, 10, 20, … whose ticks stand far enough apart; the whole span without room. */
export function pixelNiceStep(
  span: number,
  lengthPx: number,
  minSpacingPx: number,
  integer = false,
  scale = 1,
): number {
  if (!hasRoom(span, lengthPx, minSpacingPx)) return span > 0 ? span : 1;
  const smallest = (minSpacingPx / lengthPx) * span;
  const least = integer ? Math.max(smallest, 1 / scale) : smallest;
  const power = 10 ** Math.floor(Math.log10(least));
  // Rounding may leave the power of ten just above or below the value it was taken from.
  return [1, 2, 5, 10, 20].map((factor) => factor * power).find((step) => step >= least) ?? least;
}

/** The values call for whole ticks. */
export function allIntegers(values: readonly number[]): boolean {
  const finite = values.filter(Number.isFinite);
  return finite.length > 0 && finite.every(Number.isInteger);
}

function hasRoom(span: number, lengthPx: number, minSpacingPx: number): boolean {
  return span > 0 && lengthPx > 0 && minSpacingPx > 0 && Number.isFinite(span);
}

/** Rounds to 12 decimals, which removes floating-point noise; never −0. */
function round12(value: number): number {
  return Number(value.toFixed(12)) + 0;
}
