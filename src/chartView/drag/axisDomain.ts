import type { ValueDomain } from "../../chart/layout/renderModel";

export type ValueAxisEnd = "max" | "base";

/**
 * The domain that puts the grabbed value at this pixel of the axis and keeps the other end. Nothing where the pixel
 * lies at or beyond that other end.
 */
export function axisDomainFromGrip(
  [low, high]: ValueDomain,
  [startPx, endPx]: readonly number[],
  end: ValueAxisEnd,
  grabbed: number,
  pointerPx: number,
): ValueDomain | undefined {
  const share = (pointerPx - startPx) / (endPx - startPx);
  if (!Number.isFinite(share)) return undefined;
  if (end === "max") return share > 0 ? [low, low + (grabbed - low) / share] : undefined;
  return share < 1 ? [(grabbed - share * high) / (1 - share), high] : undefined;
}
