// Converts the pointer's position on a doughnut's grips to settings. Angles are degrees, clockwise from 12 o'clock,
// unless named radians.

import type { Point } from "../../base/rect";
import { roundToStep } from "../../base/roundToStep";
import { MAX_HOLE_PERCENT, pointAtAngle } from "../../chart/marks/donutSlices";
import type { DonutRotation } from "../../kernel/model/chartModel";

export const PIE_SNAP_ANGLES = [0, 90, 180, 270];

const DEFAULT_HOLE_PERCENT = 50;
const MIN_HOLE_PERCENT = 10;
const HOLE_STEP_PERCENT = 5;

export type SliceEdge = DonutRotation["edge"];

export function polarPoint(centre: Point, radians: number, radius: number): Point {
  const { x, y } = pointAtAngle(radians, radius);
  return { x: centre.x + x, y: centre.y + y };
}

export function pointerAngle(centre: Point, { x, y }: Point): number {
  return withinTurn((Math.atan2(x - centre.x, centre.y - y) * 180) / Math.PI);
}

/** Which edge of a slice to put on which quarter, so that its dragged edge comes nearest to `angle`. */
export function snapPieRotation(
  slice: Record<SliceEdge, number>,
  dragged: SliceEdge,
  angle: number,
): Pick<DonutRotation, "edge" | "angle"> {
  let best = { edge: dragged, angle: 0 };
  let leastMiss = Number.POSITIVE_INFINITY;
  for (const edge of ["start", "end"] as const) {
    for (const quarter of PIE_SNAP_ANGLES) {
      const miss = angleDistance(slice[dragged] + quarter - slice[edge], angle);
      if (!(miss < leastMiss - 1e-9)) continue;
      best = { edge, angle: quarter };
      leastMiss = miss;
    }
  }
  return best;
}

/**
 * The hole in percent of the outer radius. The first drag on a full pie gives it the usual hole, whatever its length.
 */
export function doughnutHoleFromRadius(distance: number, outerRadius: number, hasNoHole: boolean): number {
  if (!(outerRadius > 0)) return 0;
  if (hasNoHole) return DEFAULT_HOLE_PERCENT;
  const percent = roundToStep((100 * distance) / outerRadius, HOLE_STEP_PERCENT);
  return percent < MIN_HOLE_PERCENT ? 0 : Math.min(MAX_HOLE_PERCENT, percent);
}

export function doughnutHoleLabel(percent: number): string {
  const note = { [DEFAULT_HOLE_PERCENT]: " (default)", [MAX_HOLE_PERCENT]: " (max.)" }[percent] ?? "";
  return `Doughnut Hole Size ${percent}%${note}`;
}

function angleDistance(a: number, b: number): number {
  const clockwise = withinTurn(a - b);
  return Math.min(clockwise, 360 - clockwise);
}

const withinTurn = (degrees: number) => ((degrees % 360) + 360) % 360;
