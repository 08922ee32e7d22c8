import { growRect, type Point, type Rect, rectsOverlap } from "../../base/rect";
import { TIGHT_PAD_X } from "../labels/labelGeometry";
import type { Viewport } from "../layout/renderModel";
import { type DonutSlice, pointAtAngle } from "./donutSlices";

// Where the labels of slices stand inside a donut. Places are relative to its centre.

export interface DonutRing {
  outerRadius: number;
  innerRadius: number;
}

export interface InsideLabel extends Viewport {
  slice: DonutSlice;
  /** Prefers the middle of the ring to a place near the rim. */
  wantsMiddle: boolean;
  fontSize: number;
}

export interface InsidePlace extends Point {
  /** The label covers another one wherever it stands. */
  isCrowded: boolean;
}

/** Distance from the rim to the middle of a label near it. */
const RIM_DEPTH_EM = 16 / 14;
const RIM_GAP_PX = 2;
const LABEL_GAP_PX = 2;
const RADIAL_STEP_PX = 1;
const ANGULAR_STEP = 0.004;
/** Total angle, in radians, through which a label may be moved. */
const MAX_TURN = 0.6;

/** The widest slices choose first; the others move along their slice, and then a little around the centre. */
export function placeInsideLabels(labels: readonly InsideLabel[], ring: DonutRing): InsidePlace[] {
  const places: InsidePlace[] = labels.map(() => ({ x: 0, y: 0, isCrowded: false }));
  const placed: Rect[] = [];
  const spanOf = ({ slice }: InsideLabel) => slice.endAngle - slice.startAngle;
  const order = labels.map((_, index) => index);
  order.sort((a, b) => spanOf(labels[b]) - spanOf(labels[a]) || a - b);

  for (const index of order) {
    const label = labels[index];
    const isClear = (point: Point) => {
      const box = growRect(coveredBox(label, point, ring), LABEL_GAP_PX);
      return !placed.some((other) => rectsOverlap(box, other));
    };
    const home = pointAtAngle(label.slice.midAngle, radiusBand(label, ring, label.slice.midAngle).preferred);
    const free = isClear(home)
      ? home
      : (freeAlongSlice(label, ring, isClear) ?? freeAround(label, ring, isClear));
    places[index] = { ...(free ?? home), isCrowded: !free };
    if (free) placed.push(coveredBox(label, free, ring));
  }
  return places;
}

/** Whether a box around this point lies within a slice. */
export function labelFitsInSlice(
  { startAngle, endAngle }: Pick<DonutSlice, "startAngle" | "endAngle">,
  { x, y }: Point,
  { width, height }: Viewport,
  { outerRadius, innerRadius }: DonutRing,
): boolean {
  const span = endAngle - startAngle;
  const isFullTurn = span >= 2 * Math.PI - 1e-6;
  return [-1, 1].every((across) =>
    [-1, 1].every((down) => {
      const cornerX = x + across * (width / 2 - 1);
      const cornerY = y + down * (height / 2 - 1);
      const distance = Math.hypot(cornerX, cornerY);
      if (distance < innerRadius || distance > outerRadius) return false;
      const turn = Math.atan2(cornerX, -cornerY) - startAngle;
      return isFullTurn || ((turn % (2 * Math.PI)) + 2 * Math.PI) % (2 * Math.PI) <= span;
    }),
  );
}

/** A label that reaches beyond its slice stands on a box. */
function coveredBox(label: InsideLabel, at: Point, ring: DonutRing): Rect {
  const isBare = labelFitsInSlice(label.slice, at, label, ring);
  const width = label.width + (isBare ? 0 : 2 * TIGHT_PAD_X);
  return { x: at.x - width / 2, y: at.y - label.height / 2, width, height: label.height };
}

/** The distances from the centre at which a label may stand in some direction. */
function radiusBand(
  { width, height, wantsMiddle, fontSize }: InsideLabel,
  { outerRadius, innerRadius }: DonutRing,
  angle: number,
) {
  const halfExtent = (Math.abs(Math.sin(angle)) * width + Math.abs(Math.cos(angle)) * height) / 2;
  const outermost = outerRadius - halfExtent - RIM_GAP_PX;
  const wanted = wantsMiddle ? (outerRadius + innerRadius) / 2 : outerRadius - RIM_DEPTH_EM * fontSize;
  const preferred = Math.max(0, Math.min(wanted, outermost));
  return {
    preferred,
    min: innerRadius > 0 ? Math.min(preferred, innerRadius + halfExtent) : 0,
    max: wantsMiddle ? Math.max(preferred, outermost) : preferred,
  };
}

function freeAlongSlice(
  label: InsideLabel,
  ring: DonutRing,
  isClear: (point: Point) => boolean,
): Point | undefined {
  const { midAngle } = label.slice;
  const { preferred, min, max } = radiusBand(label, ring, midAngle);
  for (
    let step = RADIAL_STEP_PX;
    preferred + step <= max || preferred - step >= min;
    step += RADIAL_STEP_PX
  ) {
    for (const radius of [preferred + step, preferred - step]) {
      const point = pointAtAngle(midAngle, radius);
      if (radius >= min && radius <= max && isClear(point)) return point;
    }
  }
  return undefined;
}

function freeAround(
  label: InsideLabel,
  ring: DonutRing,
  isClear: (point: Point) => boolean,
): Point | undefined {
  for (let turn = ANGULAR_STEP; 2 * turn <= MAX_TURN; turn += ANGULAR_STEP) {
    for (const angle of [label.slice.midAngle + turn, label.slice.midAngle - turn]) {
      const point = pointAtAngle(angle, radiusBand(label, ring, angle).preferred);
      if (isClear(point)) return point;
    }
  }
  return undefined;
}
