// A shape's outline is path text in a box of 1000 × 1000 units, which the shape's own box stretches: "M0 0
// L1000 0 L1000 1000 Z". Only absolute M, L, C, Q and Z occur. Points may lie outside the box.
import type { ShapeElement } from "../../deck/model/schemas";

export type ShapePath = string;

export type PathCommand =
  | { c: "M" | "L"; x: number; y: number }
  | { c: "Q"; x1: number; y1: number; x: number; y: number }
  | { c: "C"; x1: number; y1: number; x2: number; y2: number; x: number; y: number }
  | { c: "Z" };

export type PathPoint = readonly [x: number, y: number];

/** An end of a line: where it is, and the unit direction in which the path runs there. */
export type PathEnd = [x: number, y: number, dx: number, dy: number];

const BOX = 1000;

/** Draws in any unit, from the top left of a box of w × h, and writes the result as a `ShapePath`. */
export class PathBuilder {
  /** The current point. */
  pen: PathPoint = [0, 0];
  private start: PathPoint = [0, 0];
  private readonly commands: PathCommand[] = [];

  constructor(
    readonly w: number,
    readonly h: number,
  ) {}

  M(x: number, y: number): this {
    this.start = [x, y];
    return this.add({ c: "M", x, y }, this.start);
  }

  L(x: number, y: number): this {
    return this.add({ c: "L", x, y }, [x, y]);
  }

  C(x1: number, y1: number, x2: number, y2: number, x: number, y: number): this {
    return this.add({ c: "C", x1, y1, x2, y2, x, y }, [x, y]);
  }

  Q(x1: number, y1: number, x: number, y: number): this {
    return this.add({ c: "Q", x1, y1, x, y }, [x, y]);
  }

  Z(): this {
    return this.add({ c: "Z" }, this.start);
  }

  poly(points: readonly PathPoint[], close = true): this {
    for (const [i, [x, y]] of points.entries()) {
      if (i === 0) this.M(x, y);
      else this.L(x, y);
    }
    return close ? this.Z() : this;
  }

  rect(left: number, top: number, right: number, bottom: number): this {
    return this.poly([
      [left, top],
      [right, top],
      [right, bottom],
      [left, bottom],
    ]);
  }

  /** A reversed ellipse inside another outline is a hole. */
  ellipse(cx: number, cy: number, rx: number, ry: number, reverse = false): this {
    return this.M(cx + rx, cy)
      .arc(cx, cy, rx, ry, 0, reverse ? -2 * Math.PI : 2 * Math.PI)
      .Z();
  }

  /**
   * Part of an ellipse, in radians; a positive sweep runs clockwise. The pen has to stand at its first point.
   */
  arc(cx: number, cy: number, rx: number, ry: number, startAngle: number, sweep: number): this {
    const pieces = Math.max(1, Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-9));
    const step = sweep / pieces;
    const handle = (4 / 3) * Math.tan(step / 4);
    for (let i = 0; i < pieces; i++) {
      const from = startAngle + i * step;
      const to = from + step;
      const x = cx + rx * Math.cos(to);
      const y = cy + ry * Math.sin(to);
      this.C(
        cx + rx * (Math.cos(from) - handle * Math.sin(from)),
        cy + ry * (Math.sin(from) + handle * Math.cos(from)),
        x + handle * rx * Math.sin(to),
        y - handle * ry * Math.cos(to),
        x,
        y,
      );
    }
    return this;
  }

  /**
   * Part of an ellipse from the pen on. The angles, in radians, are directions from its centre, as files write them.
   */
  arcTo(rx: number, ry: number, startAngle: number, sweep: number): this {
    if (rx <= 0 || ry <= 0) return this;
    const start = ellipseParamAngle(startAngle, rx, ry);
    let turn = ellipseParamAngle(startAngle + sweep, rx, ry) - start;
    if (Math.abs(sweep) >= 2 * Math.PI - 1e-6) turn = sweep;
    else if (sweep > 0 && turn < 0) turn += 2 * Math.PI;
    else if (sweep < 0 && turn > 0) turn -= 2 * Math.PI;
    const [x, y] = this.pen;
    return this.arc(x - rx * Math.cos(start), y - ry * Math.sin(start), rx, ry, start, turn);
  }

  done(w = this.w, h = this.h, flipX = false, flipY = false): ShapePath {
    const scaleX = w > 0 ? BOX / w : 0;
    const scaleY = h > 0 ? BOX / h : 0;
    const normal = (value: number, scale: number, flip: boolean) => {
      const scaled = Number.isFinite(value) ? value * scale : 0;
      return flip ? BOX - scaled : scaled;
    };
    return writePath(
      mapPath(this.commands, (x, y) => [normal(x, scaleX, flipX), normal(y, scaleY, flipY)]),
      1,
    );
  }

  private add(command: PathCommand, pen: PathPoint): this {
    this.commands.push(command);
    this.pen = pen;
    return this;
  }
}

/** Files give the direction in which a point of an ellipse lies; arcs are drawn by the parameter of that point. */
export function ellipseParamAngle(direction: number, rx: number, ry: number): number {
  return Math.atan2(rx * Math.sin(direction), ry * Math.cos(direction));
}

const PATH_ARITY = { M: 2, L: 2, C: 6, Q: 4, Z: 0 } as const;

/** Commands that lack numbers are left out. */
export function parsePath(text: string): PathCommand[] {
  return [...text.matchAll(/([MLCQZ])([^MLCQZ]*)/g)].flatMap(([, letter, rest]): PathCommand[] => {
    const c = letter as PathCommand["c"];
    const n = (rest.match(/-?\d+(?:\.\d+)?/g) ?? []).map(Number);
    if (n.length < PATH_ARITY[c]) return [];
    if (c === "Z") return [{ c }];
    if (c === "C") return [{ c, x1: n[0], y1: n[1], x2: n[2], y2: n[3], x: n[4], y: n[5] }];
    if (c === "Q") return [{ c, x1: n[0], y1: n[1], x: n[2], y: n[3] }];
    return [{ c, x: n[0], y: n[1] }];
  });
}

/** The path in a box of w × h, for the `d` attribute of an SVG path. */
export function scalePath(path: ShapePath, w: number, h: number): string {
  return writePath(
    mapPath(parsePath(path), (x, y) => [(x * w) / BOX, (y * h) / BOX]),
    2,
  );
}

/** The path with its axes exchanged, then mirrored across the middle of the box. */
export function transformPath(path: ShapePath, swap: boolean, flipX: boolean, flipY: boolean): ShapePath {
  const place = (x: number, y: number): PathPoint => [flipX ? BOX - x : x, flipY ? BOX - y : y];
  return writePath(
    mapPath(parsePath(path), (x, y) => (swap ? place(y, x) : place(x, y))),
    1,
  );
}

/** Both ends of a path in a box of w × h; undefined when it has fewer than two points. */
export function pathEndTangents(
  path: ShapePath,
  w: number,
  h: number,
): { start: PathEnd; end: PathEnd } | undefined {
  const points = parsePath(path)
    .flatMap(pathPoints)
    .map(([x, y]): PathPoint => [(x * w) / BOX, (y * h) / BOX]);
  const first = points.at(0);
  const last = points.at(-1);
  if (!first || !last || points.length < 2) return undefined;
  const isElsewhere =
    (from: PathPoint) =>
    ([x, y]: PathPoint) =>
      x !== from[0] || y !== from[1];
  const second = points.find(isElsewhere(first)) ?? first;
  const beforeLast = points.findLast(isElsewhere(last)) ?? last;
  return {
    start: [...first, ...direction(first, second)],
    end: [...last, ...direction(beforeLast, last)],
  };
}

/** Whether a point of the 1000 × 1000 box lies inside, by the even-odd rule. */
export function pointInPath(path: ShapePath, x: number, y: number): boolean {
  let inside = false;
  for (const polygon of flattenPath(path)) {
    let [lastX, lastY] = polygon[polygon.length - 1];
    for (const [nextX, nextY] of polygon) {
      const crosses = nextY > y !== lastY > y;
      if (crosses && x < ((lastX - nextX) * (y - nextY)) / (lastY - nextY) + nextX) inside = !inside;
      [lastX, lastY] = [nextX, nextY];
    }
  }
  return inside;
}

/** How far strokes, line ends and shadows may reach beyond a shape's box. */
export function shapeStrokeMargin(
  shape: Pick<ShapeElement, "strokeWidth" | "headEnd" | "tailEnd" | "shadow">,
): number {
  const { strokeWidth, shadow } = shape;
  const lineEnd = shape.headEnd || shape.tailEnd ? Math.max(6, strokeWidth * 4) : 0;
  return Math.ceil(Math.max(2, strokeWidth, lineEnd) + (shadow ? shadowReach(shadow) : 0));
}

export function shadowReach({ dx, dy, blur }: NonNullable<ShapeElement["shadow"]>): number {
  return Math.max(Math.abs(dx), Math.abs(dy)) + blur * 1.5;
}

/** The points of a path command, control points included. */
export function pathPoints(command: PathCommand): PathPoint[] {
  const points: PathPoint[] = [];
  mapPath([command], (x, y) => {
    points.push([x, y]);
    return [x, y];
  });
  return points;
}

export function clampValue(low: number, value: number, high: number): number {
  return Math.max(low, Math.min(high, value));
}

function mapPath(
  commands: readonly PathCommand[],
  place: (x: number, y: number) => PathPoint,
): PathCommand[] {
  return commands.map((command) => {
    if (command.c === "Z") return command;
    const mapped = { ...command };
    if (mapped.c === "C" || mapped.c === "Q") [mapped.x1, mapped.y1] = place(mapped.x1, mapped.y1);
    if (mapped.c === "C") [mapped.x2, mapped.y2] = place(mapped.x2, mapped.y2);
    [mapped.x, mapped.y] = place(mapped.x, mapped.y);
    return mapped;
  });
}

function writePath(commands: readonly PathCommand[], decimals: number): string {
  const unit = 10 ** decimals;
  const write = (value: number) => String(Math.round(value * unit) / unit);
  return commands.map((command) => command.c + pathPoints(command).flat().map(write).join(" ")).join(" ");
}

function direction([fromX, fromY]: PathPoint, [toX, toY]: PathPoint): PathPoint {
  const length = Math.hypot(toX - fromX, toY - fromY) || 1;
  return [(toX - fromX) / length, (toY - fromY) / length];
}

function flattenPath(path: ShapePath): PathPoint[][] {
  const polygons: PathPoint[][] = [];
  let pen: PathPoint = [0, 0];
  for (const command of parsePath(path)) {
    if (command.c === "Z") continue;
    if (command.c === "M") polygons.push([]);
    else if (polygons.length === 0) polygons.push([pen]);
    polygons[polygons.length - 1].push(...curvePoints([pen, ...pathPoints(command)]));
    pen = [command.x, command.y];
  }
  return polygons;
}

/** Points along a Bézier curve from its first to its last point; the last alone where it is a straight line. */
function curvePoints(controls: readonly PathPoint[], steps = 8): PathPoint[] {
  if (controls.length === 2) return [controls[1]];
  return Array.from({ length: steps }, (_, i) => bezierPoint(controls, (i + 1) / steps));
}

function bezierPoint(controls: readonly PathPoint[], t: number): PathPoint {
  let points = controls;
  while (points.length > 1) {
    points = points.slice(1).map(([x, y], i): PathPoint => {
      const [fromX, fromY] = points[i];
      return [fromX + (x - fromX) * t, fromY + (y - fromY) * t];
    });
  }
  return points[0];
}
