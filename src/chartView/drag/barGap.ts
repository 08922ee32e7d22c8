// The gap between two groups of bars has two measures: its ratio is its share of a category's slot, its width counts
// bar widths. `barsPerGap` is the width of a group in bar widths, and links the two.

import { clamp } from "../../base/clamp";
import { roundToStep } from "../../base/roundToStep";

/** A group keeps this share of its slot. */
const MIN_GROUP_SHARE = 0.1;

/** Half the width of a group. */
export const barHalfWidth = (slot: number, gapRatio: number) =>
  (clamp(1 - gapRatio, MIN_GROUP_SHARE, 1) * slot) / 2;

/** The ratio that puts an edge of the group around `centre` at `position`. */
export function gapRatioFromPointer(position: number, centre: number, slot: number): number {
  const share = (2 * Math.abs(position - centre)) / slot;
  return slot > 0 && Number.isFinite(share) ? 1 - clamp(share, MIN_GROUP_SHARE, 1) : 0;
}

export const gapRatioToGapWidth = (ratio: number, barsPerGap: number) =>
  ratio >= 1 ? Number.POSITIVE_INFINITY : (ratio * barsPerGap) / (1 - ratio);

export const gapWidthToGapRatio = (width: number, barsPerGap: number) =>
  width > 0 ? width / (barsPerGap + width) : 0;

export const roundGapWidth = (width: number, isFine: boolean) =>
  Math.max(0, roundToStep(width, isFine ? 0.01 : 0.1));
