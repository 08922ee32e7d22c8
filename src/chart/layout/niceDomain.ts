import type { AxisSpec } from "../../kernel/model/chartModel";
import { niceStep } from "../../kernel/values/ticks";
import type { ValueDomain } from "./renderModel";

/** Data that end this close to a tick, in parts of the step, get one more step of room. */
const DOMAIN_HEADROOM_RATIO = 0.05;

/** Mends ends that are missing, equal or in the wrong order. */
export function sanitizeDomain([first, second]: ValueDomain): ValueDomain {
  const a = Number.isFinite(first) ? first : 0;
  const b = Number.isFinite(second) ? second : a + 1;
  if (a === b) return [a - 1, a + 1];
  return a < b ? [a, b] : [b, a];
}

/** Ends that the user fixed win over computed ones. */
export function applyAxisRange([low, high]: ValueDomain, axis: AxisSpec | undefined): ValueDomain {
  return sanitizeDomain([axis?.min ?? low, axis?.max ?? high]);
}

export interface NiceDomainOptions {
  /** About how many ticks the axis gets. */
  readonly count: number;
  readonly wholeNumbers: boolean;
  /** 100 for an axis that shows percents. */
  readonly displayScale: number;
  readonly hasHeadroom: boolean;
  /** Length of the shown range, without axis breaks. */
  readonly span?: number;
}

/** Widens a range to multiples of the step that gives this many ticks. */
export function niceDomainForCount([low, high]: ValueDomain, options: NiceDomainOptions): ValueDomain {
  const { count, wholeNumbers, displayScale, hasHeadroom, span = high - low } = options;
  const step = niceStep(span / Math.max(1, count), wholeNumbers, displayScale);
  if (!Number.isFinite(high - low) || low === high || !(step > 0)) return [low, high];

  const roomPerEnd = step * DOMAIN_HEADROOM_RATIO;
  let niceLow = Math.floor(low / step) * step;
  let niceHigh = Math.ceil(high / step) * step;
  if (hasHeadroom && high !== 0 && niceHigh - high < roomPerEnd) niceHigh += step;
  if (hasHeadroom && low !== 0 && low - niceLow < roomPerEnd) niceLow -= step;
  return [withoutNoise(niceLow), withoutNoise(niceHigh)];
}

const withoutNoise = (value: number) => Number(value.toFixed(12));
