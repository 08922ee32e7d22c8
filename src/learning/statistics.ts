// How measurements become one value. Ties are settled by fixed rules, so that runs repeat.

import { clamp } from "../base/clamp";
import { sumOf } from "../base/lists";

/** The middle value, the smaller one of two; undefined values are left out. */
export function lowerMedian(values: readonly (number | undefined)[]): number | undefined {
  const sorted = values.filter((value) => value !== undefined).sort((a, b) => a - b);
  return sorted[Math.floor((sorted.length - 1) / 2)];
}

/** The lower median as a whole number within bounds. */
export function wholeMedian(
  values: readonly (number | undefined)[],
  min: number,
  max: number,
): number | undefined {
  const middle = lowerMedian(values);
  return middle === undefined ? undefined : clamp(Math.round(middle), min, max);
}

/** The middle value, or the mean of the two middle ones. The list must not be empty. */
export function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return (sorted[Math.floor(middle)] + sorted[Math.ceil(middle)]) / 2;
}

/** The first seen wins a tie; undefined values are left out. */
export function mostCommon<T>(values: Iterable<T | undefined>): T | undefined {
  return byFrequency(values)[0];
}

/** Each value once, the most common first; undefined values are left out. */
export function byFrequency<T>(values: Iterable<T | undefined>): T[] {
  const counter = new WeightedCounter<T>();
  for (const value of values) if (value !== undefined) counter.add(value);
  return counter.ranked();
}

/** A tie is no majority. Undefined without any flag. */
export function majority(flags: readonly (boolean | undefined)[]): boolean | undefined {
  const given = flags.filter((flag) => flag !== undefined);
  return given.length > 0 ? shareWhere(given, (flag) => flag) > 0.5 : undefined;
}

/** The share of the items that pass the test; 0 for an empty list. */
export function shareWhere<T>(items: readonly T[], test: (item: T) => boolean): number {
  return items.filter((item) => test(item)).length / (items.length || 1);
}

export function meanOf(values: readonly number[]): number {
  return sumOf(values) / (values.length || 1);
}

/** At most `count` items, spread over the whole list. */
export function sampleEvenly<T>(items: readonly T[], count: number): T[] {
  if (items.length <= count) return [...items];
  return Array.from({ length: count }, (_, i) => items[Math.floor((i * items.length) / count)]);
}

export function percentText(share: number): string {
  return `${Math.round(share * 100)}%`;
}

export class WeightedCounter<T> {
  readonly #weights = new Map<T, number>();

  add(value: T, weight = 1): void {
    this.#weights.set(value, this.weightOf(value) + weight);
  }

  weightOf(value: T): number {
    return this.#weights.get(value) ?? 0;
  }

  /** The heaviest first; values of equal weight in the order in which they were first added. */
  ranked(): T[] {
    return [...this.#weights].sort((a, b) => b[1] - a[1]).map(([value]) => value);
  }
}
