export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** An upright box; y grows downwards. */
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The same as a `Rect`, by its edges. */
export interface Extent {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

export const extentOf = ({ x, y, width, height }: Rect): Extent => ({
  minX: x,
  minY: y,
  maxX: x + width,
  maxY: y + height,
});

export const rectOf = ({ minX, minY, maxX, maxY }: Extent): Rect => ({
  x: minX,
  y: minY,
  width: maxX - minX,
  height: maxY - minY,
});

/** The smallest extent around all of these; nothing for none. */
export function unionExtent(extents: readonly Extent[]): Extent | undefined {
  const [first, ...others] = extents;
  if (!first) return undefined;
  const union = { ...first };
  for (const extent of others) {
    union.minX = Math.min(union.minX, extent.minX);
    union.minY = Math.min(union.minY, extent.minY);
    union.maxX = Math.max(union.maxX, extent.maxX);
    union.maxY = Math.max(union.maxY, extent.maxY);
  }
  return union;
}

export function unionRect(rects: readonly Rect[]): Rect | undefined {
  const union = unionExtent(rects.map(extentOf));
  return union && rectOf(union);
}

export const growRect = ({ x, y, width, height }: Rect, by: number): Rect => ({
  x: x - by,
  y: y - by,
  width: width + 2 * by,
  height: height + 2 * by,
});

export const rectCentre = ({ x, y, width, height }: Rect): Point => ({ x: x + width / 2, y: y + height / 2 });

/** A copy of a box, or of anything else that has a place, moved by a distance. */
export const movedBy = <Placed extends Point>(placed: Placed, by: Point): Placed => ({
  ...placed,
  x: placed.x + by.x,
  y: placed.y + by.y,
});

/** How far it is from one point to another, in x and in y. */
export const deltaBetween = (from: Point, to: Point): Point => ({ x: to.x - from.x, y: to.y - from.y });

export const distanceBetween = (a: Point, b: Point) => Math.hypot(b.x - a.x, b.y - a.y);

export const containsPoint = ({ x, y, width, height }: Rect, point: Point) =>
  point.x >= x && point.x <= x + width && point.y >= y && point.y <= y + height;

/** The upright box around a transformed one. */
export const transformRect = (
  { x, y, width, height }: Rect,
  { a, b, c, d, e, f }: Record<"a" | "b" | "c" | "d" | "e" | "f", number>,
): Rect => ({
  x: a * x + c * y + e + Math.min(0, a * width) + Math.min(0, c * height),
  y: b * x + d * y + f + Math.min(0, b * width) + Math.min(0, d * height),
  width: Math.abs(a * width) + Math.abs(c * height),
  height: Math.abs(b * width) + Math.abs(d * height),
});

const OVERLAP_TOLERANCE = 1e-6;

/** Boxes that only touch do not overlap. */
export const rectsOverlap = (a: Rect, b: Rect) =>
  a.x < b.x + b.width - OVERLAP_TOLERANCE &&
  b.x < a.x + a.width - OVERLAP_TOLERANCE &&
  a.y < b.y + b.height - OVERLAP_TOLERANCE &&
  b.y < a.y + a.height - OVERLAP_TOLERANCE;

/** The whole of a viewport as a box. */
export const frameRect = (size: Size): Rect => ({
  x: 0,
  y: 0,
  width: size.width,
  height: size.height,
});

export const sameRect = (a: Rect, b: Rect, tolerance = 0.5) =>
  Math.abs(a.x - b.x) <= tolerance &&
  Math.abs(a.y - b.y) <= tolerance &&
  Math.abs(a.width - b.width) <= tolerance &&
  Math.abs(a.height - b.height) <= tolerance;
