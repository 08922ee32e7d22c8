import { growRect, type Rect, rectsOverlap } from "../../base/rect";
import { type Axis, sizeOn, spreadBoxes } from "./spreadBoxes";

/** The farthest that a crowded label may be moved along its axis. */
export const MAX_LABEL_DRIFT = 40;

/** More labels than this on top of each other can't be read anywhere, and separating them takes cubic time. */
export const MAX_LABEL_CROWD = 200;

const GRID_STEP_PX = 4;
const CLEARANCE_PX = 1;
const ALONG_WEIGHT = 4;
const LEFT_FOOTPRINT_COST = 12;
const AVOIDED_SIDE_COST = 3;

export interface NudgeOptions {
  /** The label stays inside. */
  bounds: Rect;
  /** The mark that the label belongs to; leaving it costs. */
  footprint: Rect;
  /** The axis on which the shift is limited to `maxDrift`. */
  axis: Axis;
  maxDrift: number;
  /** Sign of the cross shifts to avoid. */
  avoidSign?: -1 | 1;
}

/** The smallest shift along one axis that takes a box off all obstacles. */
export function separateFromObstacles(box: Rect, obstacles: readonly Rect[], axis: Axis): number {
  const back = pushClear(box, obstacles, axis, -1);
  const forth = pushClear(box, obstacles, axis, 1);
  return Math.abs(back) <= forth ? back : forth;
}

/** The cheapest shift that gives a label a clear place near its mark; nothing when there is none. */
export function nudgeLabelClear(
  box: Rect,
  obstacles: readonly Rect[],
  { bounds, footprint, axis, maxDrift, avoidSign }: NudgeOptions,
): { dx: number; dy: number } | undefined {
  const isClear = (place: Rect) => {
    const needed = growRect(place, CLEARANCE_PX);
    return !obstacles.some((obstacle) => rectsOverlap(needed, obstacle));
  };
  if (rectsOverlap(box, footprint) && isClear(box)) return { dx: 0, dy: 0 };
  const crossAxis = axis === "x" ? "y" : "x";
  const acrossSteps = gridSteps(box, bounds, crossAxis, Number.POSITIVE_INFINITY);
  const alongSteps = gridSteps(box, bounds, axis, maxDrift);
  let best: { dx: number; dy: number } | undefined;
  let leastCost = Number.POSITIVE_INFINITY;
  for (const across of acrossSteps) {
    for (const along of alongSteps) {
      const distanceCost = Math.abs(across) + ALONG_WEIGHT * Math.abs(along);
      if (distanceCost >= leastCost) continue;
      const dx = axis === "y" ? across : along;
      const dy = axis === "y" ? along : across;
      const moved = { x: box.x + dx, y: box.y + dy, width: box.width, height: box.height };
      const cost =
        distanceCost +
        (rectsOverlap(moved, footprint) ? 0 : LEFT_FOOTPRINT_COST) +
        (avoidSign && Math.sign(across) === avoidSign ? AVOIDED_SIDE_COST : 0);
      if (cost >= leastCost || !isClear(moved)) continue;
      best = { dx, dy };
      leastCost = cost;
    }
  }
  return best;
}

/** Indexes of boxes that could meet when they move along the axis, group by group. */
function groupByCrossOverlap(boxes: readonly Rect[], axis: Axis): number[][] {
  const cross = axis === "x" ? "y" : "x";
  const order = boxes.map((_, index) => index).sort((a, b) => boxes[a][cross] - boxes[b][cross]);
  const groups: number[][] = [];
  let groupEnd = Number.NEGATIVE_INFINITY;
  for (const index of order) {
    const start = boxes[index][cross];
    const end = start + boxes[index][sizeOn(cross)];
    const group = groups.at(-1);
    if (group && start < groupEnd) {
      group.push(index);
      groupEnd = Math.max(groupEnd, end);
    } else {
      groups.push([index]);
      groupEnd = end;
    }
  }
  return groups;
}

/**
 * The shift along the axis that each box needs so that no two boxes and no box and obstacle overlap. Boxes in
 * each other's way spread around their mean place. NaN for a box that finds no place within `maxShift`, and for
 * all of a group of more than `maxCrowd`.
 */
export function separateBoxes(
  boxes: readonly Rect[],
  obstacles: readonly Rect[],
  axis: Axis,
  { maxShift = Number.POSITIVE_INFINITY, maxCrowd = Number.POSITIVE_INFINITY } = {},
): number[] {
  const shifts = boxes.map(() => Number.NaN);
  for (const group of groupByCrossOverlap(boxes, axis)) {
    if (group.length > maxCrowd) continue;
    let placed = group.sort((a, b) => a - b);
    const inTheWay = obstacles.filter((obstacle) =>
      placed.some((index) => meetAcross(boxes[index], obstacle, axis)),
    );
    while (placed.length > 0) {
      const spread = spreadClear(
        placed.map((index) => boxes[index]),
        inTheWay,
        axis,
      );
      placed.forEach((index, position) => {
        shifts[index] = spread[position];
      });
      // The box that would have to move farthest is dropped, which leaves room for the others.
      const farthest = placed.reduce((a, b) => (Math.abs(shifts[b]) > Math.abs(shifts[a]) ? b : a));
      if (Math.abs(shifts[farthest]) <= maxShift) break;
      shifts[farthest] = Number.NaN;
      placed = placed.filter((index) => index !== farthest);
    }
  }
  return shifts;
}

/** Whether boxes can meet when one moves along the axis. */
function meetAcross(a: Rect, b: Rect, axis: Axis): boolean {
  const cross = axis === "x" ? "y" : "x";
  return a[cross] < b[cross] + b[sizeOn(cross)] && b[cross] < a[cross] + a[sizeOn(cross)];
}

/** Boxes that don't fit between two obstacles are moved past them. */
function spreadClear(boxes: readonly Rect[], obstacles: readonly Rect[], axis: Axis): number[] {
  const shifts = spreadBoxes(boxes, obstacles, axis);
  const moved = boxes.map((box, index) => ({ ...box, [axis]: box[axis] + shifts[index] }));
  boxes.forEach((box, index) => {
    const others = [...obstacles, ...moved.filter((_, other) => other !== index)];
    if (!others.some((other) => rectsOverlap(moved[index], other))) return;
    shifts[index] = separateFromObstacles(box, others, axis);
    moved[index] = { ...box, [axis]: box[axis] + shifts[index] };
  });
  return shifts;
}

/** Past one obstacle after the other, until there is room between two. */
function pushClear(box: Rect, obstacles: readonly Rect[], axis: Axis, direction: -1 | 1): number {
  const size = sizeOn(axis);
  const ahead = obstacles
    .filter((obstacle) => meetAcross(box, obstacle, axis))
    .sort((a, b) => (direction > 0 ? a[axis] - b[axis] : b[axis] + b[size] - a[axis] - a[size]));
  const moved = { ...box };
  for (const obstacle of ahead) {
    if (!rectsOverlap(moved, obstacle)) continue;
    moved[axis] = direction > 0 ? obstacle[axis] + obstacle[size] : obstacle[axis] - box[size];
  }
  return moved[axis] - box[axis];
}

/** Multiples of the grid step by which a box may move on an axis; 0 is always one of them. */
function gridSteps(box: Rect, bounds: Rect, axis: Axis, limit: number): number[] {
  const size = sizeOn(axis);
  const low = Math.min(0, Math.max(bounds[axis] - box[axis], -limit));
  const high = Math.max(0, Math.min(bounds[axis] + bounds[size] - box[axis] - box[size], limit));
  const steps: number[] = [];
  for (let step = Math.ceil(low / GRID_STEP_PX); step * GRID_STEP_PX <= high; step++)
    steps.push(step * GRID_STEP_PX);
  return steps;
}
